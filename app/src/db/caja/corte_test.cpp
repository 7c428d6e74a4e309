/*
 * Tests the cash cut from the stored row to the audit texts and alerts. The first test traces one
 * cut with every extra: float, notes, recounts and a shortage. The others try the limit at which a
 * shortage raises an alert, and the refusals that must leave the shift open.
 */
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

TEST_F(CashTest, ACutStoresTheCountAndTellsOfWhatIsMissing)
{
    const Id shift = open_shift(db, ana, 50000).value();
    move_money(shift, "venta", "efectivo", 100000);
    move_money(shift, "venta", "tarjeta", 7000);
    move_money(shift, "venta", "transferencia", 3000);
    EXPECT_EQ(last_fondo(db).value(), std::nullopt);

    // Counted 148000, of which 20000 stay as float; before that, two other counts. Expected are
    // 50000 + 100000 = 150000, since card and transfer do not go into the drawer.
    ASSERT_TRUE(close_shift(db, ana, "123456", {shift, 148000, 20000, "  Se contó dos veces ", {150000, 149000}}));

    const Shift cut = get_shift(db, shift).value().value();
    EXPECT_EQ(cut.closer, "Ana");
    EXPECT_EQ(cut.counted_cash, 148000);
    EXPECT_EQ(cut.expected_cash, 150000);
    EXPECT_EQ(cut.notes, "Se contó dos veces");
    EXPECT_EQ(cut.recounts, (std::vector<Cents>{150000, 149000}));
    EXPECT_EQ(db.value<std::string>("SELECT card_total||' '||transfer_total||' '||recounts FROM shifts").value(),
              "7000 3000 150000,149000");
    EXPECT_EQ(audited("corte"), Texts{"Turno 1: esperado $1,500.00 · contado $1,480.00 · diferencia -$20.00"});
    EXPECT_EQ(audited("corte_reconteo"),
              Texts{"Turno 1: se volvió a contar. Conteos anteriores: $1,500.00, $1,490.00 · final $1,480.00"});
    // Handed over are 148000 - 20000 = 128000.
    EXPECT_EQ(audited("corte_fondo"), Texts{"Turno 1: se dejó $200.00 de fondo en caja; se entrega $1,280.00"});
    // The shortage alone raises an alert; the rows for the recount and the float do not.
    EXPECT_EQ(alerts, Texts{"Corte con faltante · Ana: Turno 1: faltan $20.00"});

    EXPECT_EQ(list_closed_shifts(db, 60).value(), std::vector{cut});
    EXPECT_EQ(last_fondo(db).value(), 20000);
    ASSERT_TRUE(open_shift(db, ana, 20000));
    EXPECT_EQ(last_fondo(db).value(), std::nullopt) << "the float is in use";
}

TEST_F(CashTest, OnlyMoreThanTenPesosMissingRaisesAnAlert)
{
    // Against an expected 50000, 49000 is short by exactly 1000 and passes, 48999 is short by 1001
    // and does not. The 90000 are a surplus.
    for (const auto& [counted, alerts_raised] : {std::pair<Cents, std::size_t>{49000, 0}, {48999, 1}, {90000, 0}}) {
        const Id shift = open_shift(db, ana, 50000).value();
        ASSERT_TRUE(close_shift(db, ana, "123456", {.shift_id = shift, .counted = counted}));
        EXPECT_EQ(alerts.size(), alerts_raised) << counted;
        // Alerts pile up across the rounds otherwise, and the next size would be off.
        alerts.clear();
    }
    EXPECT_EQ(audited("corte").size(), 3u);
    EXPECT_TRUE(audited("corte_fondo").empty());
    EXPECT_TRUE(audited("corte_reconteo").empty());
}

// Each case fails one check, except the first: its PIN is wrong as well, and the answer shows that
// the float is checked before it. The last names a shift that does not exist and is answered like
// a closed one.
TEST_F(CashTest, ARefusedCutLeavesTheShiftOpen)
{
    const Id shift = open_shift(db, ana, 0).value();
    const std::string_view float_too_large = "El fondo que se deja no puede ser más que el efectivo contado.";
    const struct {
        std::string_view pin;
        CashCut cut;
        std::string_view answer;
    } cases[] = {
        {"wrong", {.shift_id = shift, .counted = 0, .fondo = 1}, float_too_large},
        {"123456", {.shift_id = shift, .counted = 5, .fondo = -1}, float_too_large},
        {"123456", {.shift_id = shift, .counted = -1}, float_too_large},
        {"654321", {.shift_id = shift}, "Tu NIP no es correcto; el corte no se hizo."},
        {"123456", {.shift_id = shift, .counted = 1'000'000'000}, "El efectivo contado no es válido."},
        {"123456", {.shift_id = shift + 1}, shift_is_closed},
    };
    for (const auto& c : cases)
        EXPECT_EQ(message(close_shift(db, ana, c.pin, c.cut)), c.answer);
    // All the cases used the same shift, so none of them closed it.
    EXPECT_TRUE(get_open_shift(db).value());
    EXPECT_TRUE(audited("corte").empty());
}

} // namespace
} // namespace tendora
