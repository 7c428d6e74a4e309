/*
 * Sets the clock to chosen days and compares the whole description of a 30-day term, field by
 * field, through `DueDateText`'s own comparison.
 */
#include "comun/fechas.h"
#include "comun/vencimiento.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(Vencimiento, CountsWholeDaysFromToday)
{
    // From 1 January, 30 days end on the 31st; the hour in the stored text must not matter. A
    // start that is no date leaves the full 30 days and no due date.
    const struct {
        Date today;
        std::string_view start;
        DueDateText expected;
    } cases[] = {
        {{2026, 1, 26}, "2026-01-01", {"31/01/2026", "faltan 5 días", false, 5}},
        {{2026, 1, 30}, "2026-01-01 10:00:00", {"31/01/2026", "falta 1 día", false, 1}},
        {{2026, 1, 31}, "2026-01-01 23:59:59", {"31/01/2026", "vence hoy", true, 0}},
        {{2026, 2, 1}, "2026-01-01T10:00", {"31/01/2026", "venció hace 1 días", true, -1}},
        {{2026, 2, 1}, "enero", {"", "faltan 30 días", false, 30}},
    };
    for (const auto& [today, start, expected] : cases) {
        set_clock_for_tests(DateTime{today, 12, 0, 0});
        EXPECT_EQ(describe_due_date(start, 30), expected) << start;
    }
    // The clock is shared by all tests of the program, so it must not stay at the last case.
    set_clock_for_tests(std::nullopt);
}

} // namespace
} // namespace tendora
