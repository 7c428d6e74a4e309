/*
 * Drives the trash screen through simulated clicks and checks both what it shows and what the
 * database holds afterwards. The tests cover the question before restoring, the row limit, the
 * messages and what an employee may do. Each starts with an open shift, because the sales need one
 * to belong to.
 */
#include "db/ventas/cancelacion.h"
#include "pruebas/almacen/clientela.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mostrador/reposo.h"

namespace tendora {
namespace {

class TrashScreenTest : public TillTest {
protected:
    TrashScreenTest() { begin_shift(); }

    // Registers a sale of one garment and returns the id by which it can be deleted; a failed sale
    // ends in value().
    Id sell(Cents price)
    {
        return register_simple_sale(app.db, rosa, app.shift->id, garment_of(price), price, 0).value().sale_id;
    }
};

TEST_F(TrashScreenTest, OneRowAtATimeAsksBeforeItComesBack)
{
    const Id first = sell(90'00);
    const Id second = sell(80'00);
    ASSERT_TRUE(delete_ticket(app.db, rosa, first) && delete_ticket(app.db, rosa, second));
    show(Screen::Papelera);
    till.click("Restaurar");
    till.click("No");
    till.click("Restaurar");
    // The row being asked about shows yes and no instead, so this text now finds the remaining
    // row, that of the first sale.
    till.click("Restaurar"); // the other row's
    // Index 1 asks for a second match: there must not be two open questions.
    EXPECT_FALSE(till.find("Sí, restaurar", 1));
    till.click("Sí, restaurar");
    EXPECT_EQ(status(), "Se restauró.");
    EXPECT_TRUE(require_sale(app.db, first));
    EXPECT_FALSE(require_sale(app.db, second));
    // The restored ticket has left the list of what waits.
    EXPECT_FALSE(till.shows_part("$90.00"));

    till.click("Todo");
    EXPECT_TRUE(till.shows_part("$90.00") && till.shows_part("Restaurado "));
}

TEST_F(TrashScreenTest, WhatWaitsIsNotHiddenByWhatCameBack)
{
    ASSERT_TRUE(delete_ticket(app.db, rosa, sell(90'00)));
    // Adds 600 restored entries after the one that waits, more than the 500 rows the screen draws.
    // Together they make 601.
    ASSERT_TRUE(app.db.run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<600)"
        " INSERT INTO trash(created_at,user_id,kind,label,restored_at) SELECT '',1,'ticket','','' FROM n"));
    show(Screen::Papelera);
    EXPECT_TRUE(till.shows_part("$90.00"));
    till.click("Todo");
    EXPECT_TRUE(till.shows("Se ven 500 de 601"));
}

TEST_F(TrashScreenTest, ItTellsOfANewNumberAndOfARefusal)
{
    ASSERT_TRUE(delete_ticket(app.db, rosa, sell(90'00)));
    // This sale takes number 1, which the deletion freed, so the first ticket has to come back as
    // number 2.
    sell(80'00);
    show(Screen::Papelera);
    till.click("Restaurar");
    till.click("Sí, restaurar");
    EXPECT_EQ(status(), "Se restauró. El ticket 1 regresó con el número 2.");
    EXPECT_TRUE(till.shows("La papelera está vacía."));

    const Id shift = app.shift->id;
    // Number 1 is now the second sale. Its shift is deleted after it, so the ticket has nothing to
    // return to.
    ASSERT_TRUE(delete_ticket(app.db, rosa, 1));
    ASSERT_TRUE(close_shift(app.db, rosa, everybodys_pin, {.shift_id = shift, .counted = 590'00}));
    ASSERT_TRUE(delete_shift(app.db, rosa, shift));
    till.picture();
    // The shift was deleted last and is listed first; the ticket is the second match.
    till.click("Restaurar", 1);
    till.click("Sí, restaurar");
    EXPECT_TRUE(app.status->is_error && status().starts_with("Primero restaura")) << status();
    // A refusal closes the question as well.
    EXPECT_FALSE(till.shows("Sí, restaurar"));
}

TEST_F(TrashScreenTest, AnEmployeeOnlyLooksEvenWhereAQuestionWasLeftOpen)
{
    ASSERT_TRUE(delete_ticket(app.db, rosa, sell(90'00)));
    show(Screen::Papelera);
    // The question stays open while the user changes.
    till.click("Restaurar");
    log_in(ana);
    show(Screen::Papelera);
    ASSERT_TRUE(till.shows("Restaurar"));
    EXPECT_FALSE(till.enabled("Restaurar"));
    till.move(till.find("Restaurar")->rect.center());
    till.wait(1);
    EXPECT_TRUE(till.shows("Solo un administrador puede restaurar."));
}

TEST(TrashScenes, ComeToRest)
{
    expect_scenes_to_rest({{"TENDORA_PANTALLA", "papelera"}});
}

} // namespace
} // namespace tendora
