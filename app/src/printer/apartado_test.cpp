/*
 * Checks the layaway section line by line, once with a real due date and once with a text that is
 * no date.
 */
#include "comun/fechas.h"
#include "printer/apartado.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(ReciboDeApartado, SaysWhatIsMissingAndUntilWhen)
{
    // Fixed at 5 March, so that 10 March is five days away.
    set_clock_for_tests(DateTime{{2026, 3, 5}, 9, 41, 0});
    TicketDoc doc;
    push_layaway_section(doc, 145'000, 30'050, "2026-03-10");
    TicketDoc undated;
    push_layaway_section(undated, 145'000, 30'050, "pronto");
    set_clock_for_tests(std::nullopt);

    EXPECT_EQ(render_ticket_text(doc, 40), R"(----------------------------------------
              TU APARTADO
Total del apartado             $1,450.00
Llevas abonado                   $300.50
TE FALTA                       $1,149.50
   Liquida a más tardar el 10/03/2026
            (faltan 5 días)
----------------------------------------
)");
    // The deadline right before the closing separator shows that no line of days was added.
    EXPECT_EQ(undated.lines.end()[-2].text, "Liquida a más tardar el pronto");
}

} // namespace
} // namespace tendora
