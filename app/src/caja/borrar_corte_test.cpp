/*
 * Checks the deletion of a cut through the screen, from a shift that was closed and is on show.
 * The tests cover the two questions, a shift deleted while the dialog is open, and a change to a
 * user without the right.
 */
#include "caja/pantalla_test.h"
#include "db/ventas/cancelacion.h"

namespace tendora {
namespace {

class DeleteCutTest : public CashScreenTest {
protected:
    DeleteCutTest()
    {
        begin_shift();
        EXPECT_TRUE(close_shift(app.db, rosa, everybodys_pin, {.shift_id = 1, .counted = 500'00}));
        app.cash.cut.closed_shift_to_show = 1;
        till.picture();
    }

    bool cut_exists() { return get_shift(app.db, 1).value().has_value(); }
};

TEST_F(DeleteCutTest, ItTakesTwoAnswersAndNoKeyGivesThem)
{
    till.click("Borrar");
    EXPECT_TRUE(till.shows("¿Borrar el corte del turno 1?"));
    till.click("Sí, continuar");
    // If Enter answered the last warning, the cut would be gone here.
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Última advertencia"));
    till.press(Key::esc);
    EXPECT_TRUE(cut_exists());

    till.click("Borrar corte");
    // The second click must not fall through to the last warning.
    till.double_click(till.find("Sí, continuar")->rect.center());
    EXPECT_TRUE(cut_exists());
    till.click("Sí, borrar");
    EXPECT_EQ(status(), "Corte del turno 1 borrado.");
    EXPECT_FALSE(cut_exists());
    EXPECT_FALSE(till.shows_part("Corte del turno 1 ·"));
}

TEST_F(DeleteCutTest, OneThatWasDeletedMeanwhileIsAnError)
{
    till.click("Borrar");
    till.click("Sí, continuar");
    // Deleted behind the dialog's back, so the last yes finds no shift.
    ASSERT_TRUE(delete_shift(app.db, rosa, 1));
    till.click("Sí, borrar");
    EXPECT_TRUE(app.status && app.status->is_error);
}

TEST_F(DeleteCutTest, ItIsForAdministratorsOnly)
{
    till.click("Borrar corte");
    // The dialog was opened by an administrator and must not outlive the change of user.
    app.user = ana;
    till.picture();
    EXPECT_FALSE(app.modal.is_open());
    EXPECT_TRUE(till.shows("Reimprimir ticket"));
    EXPECT_FALSE(till.shows("Borrar corte"));
}

} // namespace
} // namespace tendora
