/*
 * Renders cash cuts and compares them with the expected paper: a closed shift with every section,
 * an open one without a count, and counts at the edge of the tolerance. The fixture fixes the
 * clock, because the header prints the present time, and holds a small open shift that tests
 * adjust as needed. The last test compares TicketLine values instead of text, since it also checks
 * which lines are bold.
 */
#include "comun/fechas.h"
#include "printer/corte.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tendora {
namespace {

class Corte : public testing::Test {
protected:
    Corte() { set_clock_for_tests(DateTime{{2026, 3, 5}, 20, 30, 0}); }
    ~Corte() override { set_clock_for_tests(std::nullopt); }

    std::string text() const
    {
        return render_ticket_text(
            build_cash_cut_ticket({.business_name = "Moños"}, "Begoña", shift, summary, withdrawals), 32);
    }

    Shift shift{.id = 7, .opener = "Ana", .opened_at = "2026-03-05 09:00:12"};
    // Amounts are in cents: 500.00 in the drawer and 500.00 of sales make the 1,000.00 expected in
    // the two smaller tests.
    CashSummary summary{.opening_cash = 50000, .sales_cash = 50000};
    std::vector<Movement> withdrawals;
};

TEST_F(Corte, EverySection)
{
    shift.closed_at = "2026-03-05 20:29:59";
    shift.closer = "Begoña";
    shift.counted_cash = 118000;
    shift.recounts = {95000, 99000};
    shift.fondo_left = 50000;
    shift.notes = "Faltó cambio";
    // The amounts within each section differ, so that a swap of two would show. Cards make 700 +
    // 10 + 20 - 5 = 725 and transfers 300 + 4 + 3 - 2 = 305.
    summary = {.opening_cash = 50000,
               .sales_cash = 100000,
               .sales_card = 70000,
               .credit_payments_cash = 10000,
               .credit_payments_card = 1000,
               .layaway_payments_cash = 5000,
               .layaway_payments_card = 2000,
               .withdrawals = 40000,
               .deposits = 3000,
               .layaway_refunds = 2000,
               .cancellations_cash = 6000,
               .cancellations_card = 500,
               .sales_transfer = 30000,
               .credit_payments_transfer = 400,
               .layaway_payments_transfer = 300,
               .cancellations_transfer = 200,
               .cancelled_count = 3,
               .discounts = 1234,
               .credit_sales_total = 8000,
               .cash_sales_count = 12,
               .cash_sales_total = 200000};
    // Newest first, as build_cash_cut_ticket expects, while the receipt shows 11:00 before 15:07.
    // Together they make the 400.00 of withdrawals in the summary. The second has no authorizer
    // and so no line for one.
    withdrawals = {
        {.created_at = "2026-03-05 15:07:31",
         .user_name = "Ana",
         .amount = 30000,
         .note = "Depósito",
         .authorizer = "Begoña"},
        {.created_at = "2026-03-05 11:00:00", .user_name = "Ana", .amount = 10000, .note = "Agua"},
    };

    // At 32 columns "Fondo que se queda en caja" (26) and "$500.00" (7) do not fit on one line, so
    // the label wraps and the amount stands on its last line.
    EXPECT_EQ(text(), R"(             Moños
--------------------------------
         CORTE DE CAJA
Fecha: 05/03/2026 20:30
Atendió: Begoña
Turno 7 de Ana
Inicio: 05/03/2026 09:00
Cierre: 05/03/2026 20:29 por
Begoña
--------------------------------
Efectivo obtenido      $1,070.00
(sin el dinero inicial)
Vendido con tarjeta      $725.00
Por transferencia        $305.00
--------------------------------
            EFECTIVO
Dinero inicial           $500.00
+ Ventas               $1,000.00
+ Abonos crédito         $100.00
+ Apartados               $50.00
+ Ingresos                $30.00
- Retiros                $400.00
- Devoluciones            $20.00
- Cancelaciones           $60.00
Esperado               $1,200.00
Contado                $1,180.00
Faltante                  $20.00
Se volvió a contar. Conteos
antes:
1o conteo                $950.00
2o conteo                $990.00
--------------------------------
Fondo que se queda en
caja                     $500.00
Efectivo que se entrega  $680.00
--------------------------------
            TARJETA
Ventas                   $700.00
Abonos crédito            $10.00
Apartados                 $20.00
- Cancelaciones            $5.00
Total tarjeta            $725.00
--------------------------------
         TRANSFERENCIA
Ventas                   $300.00
Abonos crédito             $4.00
Apartados                  $3.00
- Cancelaciones            $2.00
Total transferencia      $305.00
--------------------------------
Ventas contado (12)    $2,000.00
Descuentos                $12.34
Cancelaciones (3)         $67.00
Crédito otorgado          $80.00
--------------------------------
            RETIROS
11:00 Ana                $100.00
Agua
15:07 Ana                $300.00
Depósito
Autorizó: Begoña
--------------------------------
Notas: Faltó cambio

Firma: ______________________
)");
}

TEST_F(Corte, AnOpenShiftHasNoCount)
{
    const std::string printed = text();
    // The dashes matter: the sales section still prints "Cancelaciones (0)", which must not pass
    // for the line of the drawer.
    for (const char* absent : {"Cierre", "Contado", "Cuadró", "conteo", "Fondo", "RETIROS", "Notas", "+ Ingresos",
                               "- Devoluciones", "- Cancelaciones"})
        EXPECT_EQ(printed.find(absent), std::string::npos) << absent;
    // The separator right after "Esperado" shows that nothing of a count was printed. Withdrawals
    // appear even at zero.
    EXPECT_NE(printed.find("- Retiros                  $0.00\nEsperado               $1,000.00\n---"),
              std::string::npos);
}

TEST_F(Corte, UpToTenPesosCountAsExact)
{
    // Against 1,000.00 expected: no difference; 10.00 over, which still counts as exact but is
    // printed; and 10.01 short, which is bold and loses "Cuadró exacto".
    const struct {
        Cents counted;
        std::vector<TicketLine> lines;
    } cases[] = {
        {100000, {{.text = "Cuadró exacto"}}},
        {101000, {{.text = "Cuadró exacto"}, {TicketLine::Kind::LabelValue, "Sobrante", "$10.00", Bold::No}}},
        {98999, {{TicketLine::Kind::LabelValue, "Faltante", "$10.01", Bold::Yes}}},
    };
    for (const auto& [counted, lines] : cases) {
        shift.counted_cash = counted;
        const TicketDoc doc = build_cash_cut_ticket({}, "", shift, summary, {});
        // Takes the lines between "Contado" and the next separator. The shift has no recounts and
        // leaves no cash behind, so just the verdict stands there.
        const auto after_count = std::ranges::find(doc.lines, "Contado", &TicketLine::text) + 1;
        const auto end =
            std::ranges::find(after_count, doc.lines.end(), TicketLine::Kind::Separator, &TicketLine::kind);
        EXPECT_EQ(std::vector(after_count, end), lines) << counted;
    }
}

} // namespace
} // namespace tendora
