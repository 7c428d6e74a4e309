/// For tests of the second computer: the whole program at the owner's home, and the till's page that it talks to,
/// over TLS on loopback.
///
///     ServedTill page(folder / "tendora.db");
///     HomeComputer home(page.url());
///     home.log_in(rosa);
///     home.window.click("Clientes");
#pragma once

#include "estado/app.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"
#include "pruebas/ventana/driver.h"

#include <atomic>
#include <chrono>

namespace tendora {

/// The real router and server before that store. The HTTP client trusts its certificate while it lives.
class ServedTill {
public:
    explicit ServedTill(const std::filesystem::path& store);
    ~ServedTill();

    std::string url() const;
    void switch_off();
    void switch_on(); ///< at the same address; its sessions are gone

    /// Of the next lists of changes. The tunnel says only that it has lost the till; by then it may have them.
    void lose_changes(int before_the_till, int after)
    {
        m_lost->before = before_the_till;
        m_lost->after = after;
    }

    void pass(std::chrono::milliseconds time) { *m_elapsed += time.count(); } ///< for its sessions and NIPs

private:
    struct Running;
    struct Lost {
        std::atomic<int> before = 0;
        std::atomic<int> after = 0;
    };

    TestFolder m_folder;
    std::filesystem::path m_store;
    std::shared_ptr<Lost> m_lost = std::make_shared<Lost>();
    std::shared_ptr<std::atomic<std::int64_t>> m_elapsed = std::make_shared<std::atomic<std::int64_t>>(0);
    std::uint16_t m_port = 0;
    std::unique_ptr<Running> m_running;
};

/// Started as the program starts, from a data folder that holds only the connection file.
class HomeComputer {
    TestFolder m_folder;
    std::unique_ptr<App> m_app;

public:
    explicit HomeComputer(const std::string& url);
    ~HomeComputer();

    void log_in(const User& user, std::string_view pin = everybodys_pin); ///< on its page; it may be refused

    /// A change has reached the till when its click returns. This draws until the fresh copy is in place too.
    void finish_download();
    void refresh(); ///< "Actualizar", and the same

    std::string status() const { return app.status ? app.status->text : ""; } ///< what the bottom bar says

    App& app;
    TestDriver window;
};

} // namespace tendora
