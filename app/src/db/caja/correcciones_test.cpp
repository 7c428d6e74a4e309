/*
 * Tests the corrections against a store with one shift that is opened anew for each test. They
 * follow a correction into the stored cut, the recycle bin, the audit and the alerts, and check
 * that a refused one leaves the movement as it was. Ana works the till without the right to
 * correct; Rosa has it.
 */
#include "db/papelera/papelera.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

class CorrectionTest : public CashTest {
protected:
    /// Kind and label of all entries in the recycle bin, newest first.
    Texts binned()
    {
        const auto entries = list_trash(db, 100).value();
        Texts texts;
        for (const TrashEntry& entry : entries)
            texts.push_back(entry.kind + ": " + entry.label);
        return texts;
    }

    // The figure that the cut stored with the shift, not a fresh sum. It needs a closed shift, as
    // the last `value()` expects one to be there.
    Cents stored_expected_cash() { return get_shift(db, shift).value()->expected_cash.value(); }

    // Starts with $500.00 in the drawer. It is initialised after the base class, whose `db` and
    // `ana` it uses.
    Id shift = open_shift(db, ana, 50000).value();
};

TEST_F(CorrectionTest, CorrectingAMovementBringsTheCutUpToDate)
{
    const Id cash = move_money(shift, "venta", "efectivo", 10000);
    const Id card = move_money(shift, "abono_credito", "tarjeta", 3000);
    // Expected are 50000 + 10000 = 60000, as the card payment stays out of the drawer. The count
    // agrees, so the cut raises no alert.
    ASSERT_TRUE(close_shift(db, ana, "123456", {.shift_id = shift, .counted = 60000}));

    ASSERT_TRUE(modify_movement(db, rosa, card, 4000, "efectivo", "  era efectivo "));
    // The 4000 are cash now: 60000 + 4000.
    EXPECT_EQ(stored_expected_cash(), 64000);
    EXPECT_EQ(list_shift_movements(db, shift)->front().note, "era efectivo");
    ASSERT_TRUE(delete_movement(db, rosa, cash));
    // Without the sale, 64000 - 10000. What was counted is a fact and stays at 60000.
    EXPECT_EQ(stored_expected_cash(), 54000);
    EXPECT_EQ(get_shift(db, shift).value()->counted_cash, 60000);

    EXPECT_EQ(binned(), Texts{"movimiento: Venta de contado de $100.00 (Efectivo) · "});
    EXPECT_EQ(audited("modificar_reporte"),
              (Texts{"Movimiento 2 (Abono a crédito): $30.00 tarjeta → $40.00 efectivo",
                     "Borró movimiento 1 (Venta de contado): $100.00 efectivo "}));
    // One for each of the two corrections.
    EXPECT_EQ(alerts.size(), 2u);
}

TEST_F(CorrectionTest, WithdrawalsAndDepositsCanBeDeletedUntilTheCut)
{
    const Id deposit = deposit_cash(db, rosa, shift, 2000, "Cambio", {}).value();
    const Id withdrawal = withdraw_cash(db, rosa, shift, 1000, "Bolsas", {}).value();
    const Id sale = move_money(shift, "venta", "efectivo", 500);

    EXPECT_EQ(message(delete_cash_movement(db, rosa, sale)), "Solo se pueden borrar retiros e ingresos.");
    EXPECT_EQ(message(delete_cash_movement(db, rosa, 99)), "No se encontró el retiro.");
    ASSERT_TRUE(delete_cash_movement(db, rosa, deposit));
    // 50000 + 2000 - 1000 + 500 = 51500, less the deleted deposit of 2000.
    EXPECT_EQ(expected_cash(get_shift_summary(db, shift).value()), 49500);
    EXPECT_EQ(binned(), Texts{"ingreso: Ingreso de $20.00 · Cambio"});
    EXPECT_EQ(audited("borrar_retiro"), Texts{"$20.00: Cambio"});

    ASSERT_TRUE(close_shift(db, ana, "123456", {.shift_id = shift, .counted = 49500}));
    // The same withdrawal could have been deleted before the cut. The bin still holds the deposit
    // alone.
    EXPECT_EQ(message(delete_cash_movement(db, rosa, withdrawal)), shift_is_closed);
    EXPECT_EQ(binned().size(), 1u);
}

TEST_F(CorrectionTest, OnlyAdministratorsCorrectAndOnlyWithSoundValues)
{
    const Id id = move_money(shift, "retiro", "efectivo", 500);
    const std::string not_allowed =
        "No tienes permiso para cambiar la configuración. Pide autorización a administración.";
    EXPECT_EQ(message(delete_movement(db, ana, id)), not_allowed);
    // Amount and method are valid, so the refusal can come from the permission alone.
    EXPECT_EQ(message(modify_movement(db, ana, id, 1, "efectivo", "")), not_allowed);
    EXPECT_EQ(message(delete_cash_movement(db, ana, id)), not_allowed);

    EXPECT_EQ(message(modify_movement(db, rosa, id, 0, "efectivo", "")), "La cantidad debe ser mayor a $0.");
    // The codes are compared exactly, capitals included.
    EXPECT_EQ(message(modify_movement(db, rosa, id, 1, "Efectivo", "")), "Forma de pago no válida.");
    EXPECT_EQ(message(modify_movement(db, rosa, 99, 1, "efectivo", "")), "No se encontró el movimiento.");
    EXPECT_EQ(message(delete_movement(db, rosa, 99)), "No se encontró el movimiento.");
    EXPECT_EQ(list_shift_movements(db, shift)->front().amount, 500);
}

} // namespace
} // namespace tendora
