/// For tests of screens: the whole program on an empty shop in memory, with Rosa logged in and a printer chosen.
///
///     TEST_F(TillTest, ACutBeginsWithTheDrawer)
///     {
///         begin_shift();
///         show(Screen::Caja);
///         till.click("Hacer corte");
///         till.press(Key::enter);
///         EXPECT_EQ(printer.pulses, 1);
///     }
#pragma once

#include "estado/app.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mostrador/impresora.h"
#include "pruebas/ventana/driver.h"

#include <string>
#include <string_view>

namespace tendora {

class TillTest : public testing::Test {
protected:
    TillTest();
    ~TillTest() override;

    /// Goes to that screen and draws it.
    void show(Screen screen);

    /// As a person does it, after logging out whoever was there.
    void log_in(const User& user, std::string_view pin = everybodys_pin);

    /// Clicks the screen's button in the navigation, and Rosa authorises it for whoever is logged in.
    void enter_with_authorization(Screen screen);

    /// Draws until every print job has answered. What was printed is in `printer` without it.
    void finish_printing();

    void begin_shift(Cents cash = 500'00);
    Id add_category(std::string name, Cents price, std::int64_t pieces = 0);

    /// What the bottom bar says.
    std::string status() const { return app.status ? app.status->text : ""; }

    std::vector<std::string> audited(std::string_view action) { return list_audited(app.db, action); }

    App app;
    StandInPrinter printer{app};
    TestDriver till; ///< after a change behind its back, `till.picture()` shows it
};

} // namespace tendora
