// When the shop sells, and who does: "Días y horas" and "Por empleado".
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/reportes/estadisticas.h"
#include "db/reportes/ventas.h"
#include "reportes/pestanas.h"
#include "widgets/graficas.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {

namespace {

/// Places in `by_weekday` and `by_hour`.
struct Highlights {
    // Counted from Sunday as 0, the order of `by_weekday`; from_monday turns it into a place on
    // the chart.
    std::size_t best_day = 0;
    std::size_t weakest_day = 0;
    // A place in the list, not an hour of the day: the hour itself is by_hour[best_hour].hour.
    std::size_t best_hour = 0;
};

/// Of equals the later one is the best, the earlier one the weakest.
Highlights find_highlights(const SalesStats& stats)
{
    // One pass finds both days, each starting from Sunday, place 0. With sales on a lone Wednesday
    // both end at 3, which is how the caller knows there is no weakest day to speak of.
    const auto& days = stats.by_weekday;
    Highlights found;
    for (std::size_t day = 0; day < days.size(); ++day) {
        const WeekdaySales& weakest = days[found.weakest_day];
        if (days[day].average() >= days[found.best_day].average())
            found.best_day = day;
        // Weekdays that do not occur in the period are passed over, or their empty average would
        // win. The test for weakest.days == 0 lets the first weekday that does occur replace a
        // starting Sunday that does not. A day that occurred without sales counts, with an average
        // of zero.
        if (days[day].days > 0 && (weakest.days == 0 || days[day].average() < weakest.average()))
            found.weakest_day = day;
    }
    // An empty list leaves best_hour at 0, which is then no valid place; check by_hour before
    // using it.
    for (std::size_t i = 0; i < stats.by_hour.size(); ++i)
        if (stats.by_hour[i].total >= stats.by_hour[found.best_hour].total)
            found.best_hour = i;
    return found;
}

std::size_t from_monday(std::size_t day)
{
    // Sunday 0 becomes 6 and Monday 1 becomes 0. Adding 6 stands for subtracting 1, which would
    // wrap around for an unsigned 0.
    return (day + 6) % 7;
}

std::string_view name_of(std::size_t day)
{
    return weekday_name(static_cast<int>(from_monday(day)));
}

void draw_best_day_insight(Ui& ui, const SalesStats& stats, const Highlights& found)
{
    const auto average = [&](std::size_t day) { return format_money(stats.by_weekday[day].average()); };
    // Without hours the sentence ends after the day, and best_hour is not looked up.
    const std::string hour = stats.by_hour.empty() ? ""
                                                   : " y la hora que más vende es de " +
                                                         format_hour_range(stats.by_hour[found.best_hour].hour);
    label_wrapped(ui,
                  fmt::format("Tu mejor día es el {} ({} en promedio){}.", name_of(found.best_day),
                              average(found.best_day), hour),
                  {.pt = 20, .semi = true, .color = color::primary});
    // Equal when just one weekday occurred; calling the best day the weakest too would make no
    // sense.
    if (found.weakest_day != found.best_day)
        label_wrapped(ui,
                      fmt::format("El día más flojo es el {} ({} en promedio): buen día para remates o para "
                                  "acomodar mercancía.",
                                  name_of(found.weakest_day), average(found.weakest_day)),
                      {.color = color::muted});
}

void draw_weekday_chart(Ui& ui, const SalesStats& stats, std::size_t best)
{
    wide_card(ui, "Por día de la semana (promedio por día)", [&](Ui& card) {
        bar_chart(card, {.bars = 7, .highest = from_monday(best), .name_width = 76}, [&](std::size_t i) {
            // The way back from from_monday: bar 0 is Monday, day 1, and bar 6 is Sunday, day 0.
            // `highest` counts bars and needs from_monday, while `best` below is compared with
            // `day`, both counted from Sunday.
            const std::size_t day = (i + 1) % 7;
            const WeekdaySales& sales = stats.by_weekday[day];
            return Bar{capitalize_first(name_of(day)), sales.average(),
                       fmt::format("{} · {} ticket(s) en {} día(s)", format_money(sales.average()), sales.count,
                                   sales.days),
                       day == best};
        });
    });
}

void draw_hour_chart(Ui& ui, const std::vector<HourSales>& hours, std::size_t best)
{
    wide_card(ui, "Por hora", [&](Ui& card) {
        // Bars stand in the order of `hours`, so `best` serves as the bar's place without
        // conversion.
        bar_chart(card, {.bars = hours.size(), .highest = best, .name_width = 120, .in_sight = 24},
                  [&](std::size_t i) {
                      return Bar{format_hour_range(hours[i].hour), hours[i].total,
                                 fmt::format("{} ({})", format_money(hours[i].total), hours[i].count), i == best};
                  });
    });
}

} // namespace

void draw_days_and_hours_tab(App& app, Ui& ui, const ReportQuestion& asked)
{
    constexpr float narrowest_card = 540;
    const SalesStats* stats = read_period(app, ui, asked, build_sales_statistics);
    if (!stats)
        return;
    // Goes before find_highlights, which names a best day even when nothing was sold.
    if (stats->tickets == 0)
        return wide_card(ui, [](Ui& card) { empty_note(card, nothing_sold); });
    const Highlights found = find_highlights(*stats);
    wide_card(ui, [&](Ui& card) { draw_best_day_insight(card, *stats, found); });
    side_by_side(
        ui, [&](Ui& left) { draw_weekday_chart(left, *stats, found.best_day); },
        [&](Ui& right) { draw_hour_chart(right, stats->by_hour, found.best_hour); }, narrowest_card);
}

void draw_employees_card(App& app, Ui& ui, const ReportQuestion& asked)
{
    static constexpr TableColumn columns[]{{"Empleado"},
                                           {"Ventas", TableColumn::amount},
                                           {"Total", TableColumn::amount},
                                           {"Descuentos dados", TableColumn::amount},
                                           {"Cancelaciones", TableColumn::amount},
                                           {"Importe cancelado", TableColumn::amount}};
    // The same read for any period; a long one leaves `report` null while it is worked out, with
    // the note already drawn by read_period.
    const SalesReport* report = read_period(app, ui, asked, build_sales_report);
    if (!report)
        return;
    const auto draw_row = [&](Ui& row, std::size_t i) {
        const EmployeeSales& seller = report->by_employee[i];
        label(row, seller.name);
        label(row, std::to_string(seller.tickets));
        label(row, format_money(seller.total), {.semi = true});
        label(row, format_money(seller.discounts));
        label(row, std::to_string(seller.cancellations));
        label(row, format_money(seller.cancelled_amount));
    };
    table_card(ui, "Ventas, descuentos y cancelaciones por empleada",
               {.columns = columns, .rows = report->by_employee.size(), .empty = nothing_sold}, draw_row);
}

} // namespace tendora
