/*
 * Runs the real web thread with a 5 ms tick and a made-up network address, and follows it through
 * the hub, the log and a phone client. The fixture first occupies the port with another server, so
 * the tests that need no busy port free it before launching. The thread works on its own time, so
 * the tests poll for the expected state instead of expecting it at once.
 */
#include "comun/archivos.h"
#include "pruebas/red/telefono.h"
#include "pruebas/web/web.h"
#include "web/avisos/notas.h"
#include "web/datos/bitacora.h"
#include "web/rutas/arranque.h"
#include "web/servidor/direccion.h"
#include "web/servidor/servidor.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

using namespace std::chrono_literals;

/// The whole web part on loopback. At first its port is somebody else's.
class StartTest : public WebTest {
protected:
    StartTest()
    {
        set_network_for_tests(Network{.route_address = "192.168.1.50"});
        EXPECT_TRUE(create_folders(config.folder));
        const Certificate certificate = prepare_certificate(folder.path(), "127.0.0.1", "").value();
        squatter = Server::start({.certificate = certificate}, [](Request, Respond) {}).value();
        port = squatter->port();
        EXPECT_TRUE(write_file(config.folder / "config.toml", fmt::format("puerto = {}\n", port)));
    }

    ~StartTest() override
    {
        // The thread looks at the test network for as long as it runs, so it has to end before
        // that is taken away.
        thread.reset();
        set_network_for_tests({});
    }

    void launch() { thread = launch_web_thread({config.folder, config.ruta_base, backends, hub, 5ms}); }

    static bool soon(const std::function<bool()>& holds)
    {
        // At most 4000 waits of 5 ms, some 20 seconds, then a last check whose result counts.
        for (int tries = 0; tries < 4000 && !holds(); ++tries)
            std::this_thread::sleep_for(5ms);
        return holds();
    }

    bool comes_up_at(std::string_view address)
    {
        return soon([&] { return get_page_url(*hub) == fmt::format("https://{}:{}", address, port); });
    }

    std::unique_ptr<Server> squatter;
    std::uint16_t port = 0;
    std::unique_ptr<WebThread> thread;
};

TEST_F(StartTest, ABusyPortIsTriedAgainUntilItIsFree)
{
    launch();
    ASSERT_TRUE(soon([&] { return get_page_error(*hub).has_value(); }));
    EXPECT_EQ(get_page_error(*hub),
              (AppError{.text = fmt::format("No se pudo abrir el puerto {}", port), .code = EADDRINUSE}));
    EXPECT_EQ(get_page_url(*hub), std::nullopt);
    const auto count_notices = [&] { return list_recent_notices(config.ruta_bitacora)->size(); };
    // Sent while no server runs: the pause between tries has to store it.
    enqueue_admin_alert(*hub, "Retiro");
    EXPECT_TRUE(soon([&] { return count_notices() == 1; })) << "nobody knows whether it ever will be free";

    squatter.reset();
    EXPECT_TRUE(comes_up_at("192.168.1.50"));
    wait_for_tasks();
    // The server that came up in the meantime has not stored it a second time.
    EXPECT_EQ(count_notices(), 1);
    EXPECT_EQ(get_page_error(*hub), std::nullopt);
}

TEST_F(StartTest, AnotherAddressRestartsTheServerAndEndsTheSessions)
{
    squatter.reset();
    launch();
    ASSERT_TRUE(comes_up_at("192.168.1.50"));
    tendora::Phone phone(port, Http::Two);
    ASSERT_EQ(
        phone.call({"/api/entrar", "POST", {"content-type: application/json"}, R"(["rosa","123456"])"}).status,
        200);
    EXPECT_EQ(phone.call({"/api/yo"}).status, 200);
    EXPECT_TRUE(soon([&] { return get_page_viewers(*hub) == Texts{"Rosa"}; }));

    set_network_for_tests(Network{.route_address = "192.168.1.51"});
    ASSERT_TRUE(comes_up_at("192.168.1.51"));
    // 401 and not 0: a server answers at the same port, but it no longer knows the session.
    EXPECT_EQ(phone.call({"/api/yo"}).status, 401);

    ASSERT_TRUE(change_page_ip(*hub, "10.0.0.7"));
    EXPECT_TRUE(comes_up_at("10.0.0.7"));
    EXPECT_EQ(read_page_ip(*hub), "10.0.0.7");

    thread.reset();
    EXPECT_EQ(phone.call({"/api/yo"}).status, 0);
}

TEST_F(StartTest, TheLogWarnsBeforeTheCertificateEnds)
{
    squatter.reset();
    // Moved before the launch, so the first look already sees the later day. "vence" is logged
    // when the certificate's last day lies 812 to 826 days from today, and further ticks must not
    // repeat it.
    set_clock_for_tests(DateTime{add_days(local_today(), 812), 9});
    launch();
    EXPECT_TRUE(comes_up_at("192.168.1.50"));
    thread.reset();
    set_clock_for_tests(std::nullopt);
    EXPECT_EQ(logged("El certificado de la página del celular vence el ").size(), 1u);
}

TEST_F(StartTest, AnUnreadableConfigurationIsAFailureThatTheTillCanMend)
{
    squatter.reset();
    ASSERT_TRUE(write_file(config.folder / "config.toml", fmt::format("ip = \"caja\"\npuerto = {}", port)));
    launch();
    ASSERT_TRUE(soon([&] {
        return get_page_error(*hub).value_or(AppError()).text.starts_with("No se pudo leer config.toml: ");
    }));
    // The page is expected at the fixture's port again, so the change of address has to leave the
    // file's `puerto` as it was.
    ASSERT_TRUE(change_page_ip(*hub, "10.0.0.7"));
    EXPECT_TRUE(comes_up_at("10.0.0.7"));
}

} // namespace
} // namespace tendora::web
