/*
 * Drives the shift window through a simulated till: the tests ask for a shift with
 * ensure_shift_started, draw a picture, then type, click or press Enter and look at app.shift and
 * the texts shown. All but the first switch off settings.open_drawer, so that no drawer question
 * takes the Enter meant for the form. They cover the suggested fondo, a shift opened by somebody
 * else, refused amounts and the administrator's way in.
 */
#include "pruebas/mostrador/mostrador.h"
#include "servicios/cajon.h"
#include "servicios/turno.h"

namespace tendora {
namespace {

using ShiftStartTest = TillTest;

TEST_F(ShiftStartTest, MoneyWaitsForTheOpeningCash)
{
    EXPECT_EQ(ensure_shift_started(app), std::nullopt);
    EXPECT_EQ(status(), "Primero registra el dinero inicial de la caja.");
    till.picture();
    EXPECT_TRUE(till.shows("Para contar el dinero inicial."));

    // The first Enter answers the drawer question; the held key and another one soon after must do
    // nothing. An empty field counts as zero, so any of them that got through would open a shift
    // with no money.
    till.push_key(Key::enter);
    till.push_key(Key::enter, {}, true); // held down
    till.picture(.15);
    till.push_key(Key::enter); // nobody has counted yet
    till.picture();
    EXPECT_EQ(audited("abrir_cajon"), std::vector<std::string>{"Para contar el dinero inicial."});
    EXPECT_EQ(app.shift, std::nullopt) << "the Enter that opens the drawer must not start the shift as well";

    till.fill("Dinero inicial", "1,250.50");
    till.press(Key::enter);
    EXPECT_EQ(status(), "Turno iniciado con $1,250.50");
    EXPECT_FALSE(till.shows("Iniciar turno"));
    ASSERT_TRUE(app.shift);
    // Cents, with the digit separator in front of the last two: 1250'50 is 125050.
    EXPECT_EQ(app.shift->opening_cash, 1250'50);
    EXPECT_EQ(ensure_shift_started(app), app.shift->id);
}

TEST_F(ShiftStartTest, SuggestsWhatTheLastCutLeft)
{
    // Closes the open shift leaving `fondo` in the drawer, then asks for a new one, so that the
    // window comes up with its suggestion.
    const auto cut = [&](Cents fondo) {
        ASSERT_TRUE(close_shift(app.db, rosa, everybodys_pin,
                                {.shift_id = app.shift->id, .counted = app.shift->opening_cash, .fondo = fondo}));
        app.settings.open_drawer = false;
        ensure_shift_started(app);
        till.picture();
    };
    begin_shift();
    cut(350'50);
    EXPECT_EQ(till.field("Dinero inicial")->text, "350.50");
    EXPECT_TRUE(till.shows_part("dejó $350.50 de fondo"));
    till.press(Key::enter);
    ASSERT_TRUE(app.shift);
    EXPECT_EQ(app.shift->opening_cash, 350'50);

    cut(200'00);
    EXPECT_EQ(till.field("Dinero inicial")->text, "200") << "not what was typed for the shift before";
    // Typed without clearing the field first: the suggested amount is selected, so "600" does not
    // become "200600".
    till.type("600");
    EXPECT_EQ(till.field("Dinero inicial")->text, "600") << "what is typed replaces it";
}

TEST_F(ShiftStartTest, SomebodyElseMayHaveBeenFaster)
{
    app.settings.open_drawer = false;
    ensure_shift_started(app);
    till.picture();
    // Goes straight to the store, so the app still shows the window and knows of no shift.
    ASSERT_TRUE(open_shift(app.db, ana, 300'00));
    till.type("500");
    till.press(Key::enter);
    EXPECT_EQ(status(), "Ya hay un turno abierto.");
    ASSERT_TRUE(app.shift);
    EXPECT_EQ(app.shift->opener, "Ana");
    EXPECT_FALSE(app.shift_prompt);
}

TEST_F(ShiftStartTest, RefusesWhatIsNoAmount)
{
    app.settings.open_drawer = false;
    ensure_shift_started(app);
    till.picture();
    till.fill("Dinero inicial", ".");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Cantidad no válida."));
    EXPECT_EQ(app.shift, std::nullopt);

    till.click("Calculadora");
    // Empty would be accepted as zero, so only the open calculator holds the shift back here.
    till.fill("Dinero inicial", "");
    till.press(Key::enter);
    EXPECT_EQ(app.shift, std::nullopt) << "with the calculator open, Enter is its own";
    till.click("Cerrar calculadora");
    till.press(Key::enter);
    ASSERT_TRUE(app.shift);
    EXPECT_EQ(app.shift->opening_cash, 0);
}

TEST_F(ShiftStartTest, OnlyAdministratorsEnterWithoutAShift)
{
    app.settings.open_drawer = false;
    app.user = ana;
    ensure_shift_started(app);
    till.picture();
    EXPECT_TRUE(till.shows("Hola, Ana"));
    EXPECT_FALSE(till.shows("Entrar sin abrir turno"));

    app.user = rosa;
    till.picture();
    till.click("Entrar sin abrir turno");
    EXPECT_FALSE(app.shift_prompt);
    // Going in without a shift lasts only until something needs one.
    EXPECT_EQ(ensure_shift_started(app), std::nullopt);
    EXPECT_TRUE(app.shift_prompt);
}

} // namespace
} // namespace tendora
