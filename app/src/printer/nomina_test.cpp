/*
 * Renders payroll receipts for paper of 32 characters and compares the text, once with each
 * optional line present and once with none.
 */
#include "comun/fechas.h"
#include "printer/nomina.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(ReciboDePago, ShowsOnlyWhatThePaymentHas)
{
    // The heading prints the current time, so the clock is fixed before a receipt is built and
    // released at the end for other tests.
    set_clock_for_tests(DateTime{{2026, 3, 7}, 9, 41, 0});
    const GeneralSettings settings{.business_name = "Ferlo", .ticket_footer = "¡Gracias!"};
    // The amounts agree with each other: 200'000 + 13'044 + 5'000 - 20'000 = 198'044.
    const PayrollEntry wage{12,    "Ana",  "sueldo", "2026-02-28", "2026-03-06",  200'000, 90,    13'044,
                            5'000, 20'000, 198'044,  "caja",       "Un adelanto", "",      "Rosa"};
    EXPECT_EQ(render_ticket_text(build_payroll_receipt(settings, "Begoña", wage), 32), R"(             Ferlo
--------------------------------
         RECIBO DE PAGO
Fecha: 07/03/2026 09:41
Atendió: Begoña
Folio de pago: 12 · Registró:
Rosa
Para: Ana
Concepto: sueldo
Periodo: 28/02/2026 al
06/03/2026
--------------------------------
Sueldo                 $2,000.00
Horas extra (1:30 h)     $130.44
Bono u otro               $50.00
Descuentos              -$200.00
TOTAL                  $1,980.44
Nota: Un adelanto
--------------------------------
Recibí de conformidad:


     ______________________
              Ana
)");
    // The minutes are set but the extra pay is zero, and it is the pay that decides whether the
    // line appears.
    const PayrollEntry bonus{.kind = "aguinaldo", .base = 100, .extra_minutes = 60, .total = 100};
    EXPECT_TRUE(render_ticket_text(build_payroll_receipt(settings, "Begoña", bonus), 32)
                    .contains("-\nMonto                      $1.00\nTOTAL                      $1.00\n-"));
    set_clock_for_tests(std::nullopt);
}

} // namespace
} // namespace tendora
