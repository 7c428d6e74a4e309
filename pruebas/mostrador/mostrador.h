/// For tests of screens: a till on an empty shop in memory, with an administrator logged in.
///
///     class CashScreenTest : public TillTest {
///     protected:
///         TestDriver screen{[this](Ui& ui) { draw_cash_screen(app, ui); }};
///     };
#pragma once

#include "comun/nip.h"
#include "db/base/abrir.h"
#include "db/caja/caja.h"
#include "db/inventario/inventario.h"
#include "estado/app.h"
#include "pruebas/ventana/driver.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace tendora {

inline const User nerea{.id = 1, .name = "Nerea", .role = "admin"};
inline const User ivet{.id = 2, .name = "Ivet", .role = "empleada"};
inline constexpr std::string_view everybodys_pin = "123456";

class TillTest : public testing::Test {
protected:
    TillTest()
    {
        static const std::string hash = hash_pin(everybodys_pin).value(); // slow on purpose
        for (const User& user : {nerea, ivet})
            EXPECT_TRUE(app.db.run("INSERT INTO users(id,name,pin_hash,role) VALUES(?1,?2,?3,?4)", user.id,
                                   user.name, hash, user.role));
        app.user = nerea;
    }

    void begin_shift(Cents cash = 500'00)
    {
        EXPECT_TRUE(open_shift(app.db, nerea, cash));
        app.shift = get_open_shift(app.db).value();
    }

    Id add_category(std::string name, Cents price, std::int64_t pieces = 0)
    {
        const Id id = save_category(app.db, nerea, {.name = std::move(name), .price = price}).value();
        if (pieces > 0) {
            EXPECT_TRUE(register_stock_entry(app.db, nerea, id, pieces, 0, "", ""));
        }
        return id;
    }

    /// What the bottom bar says.
    std::string status() const { return app.status ? app.status->text : ""; }

    /// The details of the audit rows of one action, oldest first.
    std::vector<std::string> audited(std::string_view action)
    {
        const auto detail = [](const Row& row) { return row.text(0); };
        return app.db.rows("SELECT detail FROM audit WHERE action=?1 ORDER BY id", detail, action).value();
    }

    App app{open_memory_database().value()};
};

} // namespace tendora
