/*
 * Checks against tables of cases the sentences and figures shown for periods, cash differences,
 * average tickets and layaways. The functions under test get plain values, today's date among
 * them, so no result depends on the clock or on a database.
 */
#include "web/datos/apartados.h"
#include "web/datos/cortes.h"
#include "web/datos/periodo.h"
#include "web/datos/ventas.h"

#include <gtest/gtest.h>

namespace tendora::web {
namespace {

TEST(PageWords, APeriodIsNamedOrRefused)
{
    // Today is Friday 1 March 2024: yesterday is a leap day, the week began in the month before,
    // and the month is one day long. The nonsense dates beside "mes" must be ignored.
    const struct {
        std::string_view periodo;
        std::optional<std::string> desde, hasta;
        // The caption of an accepted period, or the sentence of the error.
        std::string_view text;
    } cases[] = {
        {"", {}, {}, "Hoy, 01/03/2024"},
        {"ayer", {}, {}, "Ayer, 29/02/2024"},
        {"semana", {}, {}, "Esta semana, del 26/02/2024 al 01/03/2024"},
        {"mes", "x", "y", "Este mes, del 01/03/2024 al 01/03/2024"},
        {"Hoy", {}, {}, "Periodo no válido."},
        {"rango", "2024-01-01", "2025-01-01", "Del 01/01/2024 al 01/01/2025"},
        {"rango", "2024-01-01", "2025-01-02", "El rango puede ser de un año como máximo."},
        {"rango", "2024-01-02", "2024-01-01", "La fecha inicial debe ser antes de la final."},
        {"rango", "2024-01-01", {}, "Elige las dos fechas del rango."},
        {"rango", "2024-01-01", "2024-13-01", "Elige las dos fechas del rango."},
        {"rango", "2024-01-01 x", "2024-01-02", "Elige las dos fechas del rango."},
    };
    for (const auto& [periodo, desde, hasta, text] : cases) {
        const auto period = parse_report_period(periodo, desde, hasta, {2024, 3, 1});
        EXPECT_EQ(period ? period->caption : period.error().text, text);
    }
}

TEST(PageWords, ACutIsExactWithinTenPesos)
{
    // In cents, 1000 is the last difference that counts as exact and 1001 the first that does not,
    // whichever the sign.
    EXPECT_EQ(difference_text(0), "Cuadró exacto");
    EXPECT_EQ(difference_text(1000), "Cuadró exacto (sobraron $10.00)");
    EXPECT_EQ(difference_text(1001), "Sobraron $10.01");
    EXPECT_EQ(difference_text(-1000), "Cuadró exacto (faltaron $10.00)");
    EXPECT_EQ(difference_text(-1001), "Faltaron $10.01");
}

TEST(PageWords, AnAverageRoundsHalvesAwayFromZero)
{
    EXPECT_EQ(average_ticket(301, 3), 100);
    EXPECT_EQ(average_ticket(1005, 10), 101);
    EXPECT_EQ(average_ticket(-3, 2), -2);
    EXPECT_EQ(average_ticket(0, 0), 0);
}

TEST(PageWords, ALayawayTellsHowNearItsLastDayIs)
{
    const struct {
        std::string_view status, due, code, text;
        std::int64_t days;
    } cases[] = {
        {"activo", "2026-03-02", "vencido", "Vencido hace 3 días", -3},
        {"activo", "2026-03-04", "vencido", "Vencido hace 1 día", -1},
        {"activo", "2026-03-05", "por_vencer", "Vence hoy", 0},
        {"activo", "2026-03-06", "por_vencer", "Vence mañana", 1},
        {"activo", "2026-03-08", "por_vencer", "Vence en 3 días", 3},
        {"activo", "2026-03-09", "activo", "Activo", 4},
        {"activo", "pronto", "activo", "Activo", 0},
        {"liquidado", "2026-03-02", "liquidado", "Entregado", -3},
    };
    for (const auto& [status, due, code, text, days] : cases) {
        // Today is 5 March 2026, and 3 is the last number of days that counts as near: 3 gives
        // `por_vencer`, 4 gives `activo`. A date that cannot be read gives 0 days and no warning.
        const DueState told = layaway_status_text(status, due, {{2026, 3, 5}, 3});
        EXPECT_EQ(std::tie(told.code, told.text, told.days), std::tie(code, text, days));
    }
}

} // namespace
} // namespace tendora::web
