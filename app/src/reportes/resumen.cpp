// The period against the days before it: "Resumen" and "Categorías".
#include "db/reportes/estadisticas.h"
#include "db/reportes/ventas.h"
#include "estado/reportes.h"
#include "reportes/pestanas.h"
#include "widgets/graficas.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

#include <cmath>
#include <utility>

namespace tendora {

namespace {

// What both tabs are drawn from: the report holds the period's own sales, while the days before it
// come from the previous_ figures in the stats.
struct Comparison {
    SalesReport report;
    SalesStats stats;
};

/// Both of the same moment, so that they agree.
Result<Comparison> compare_period(Db& db, const User& user, std::string_view from, std::string_view to)
{
    // Has to stay a named variable until the return: the transaction lasts as long as it does.
    // Ended sooner, a sale stored between the two reads could be in the stats but not in the
    // report.
    const auto reading = TRY(ReadTransaction::begin(db));
    // A failure in either read leaves through TRY, so a Comparison is complete or not there at
    // all.
    SalesReport report = TRY(build_sales_report(db, user, from, to));
    SalesStats stats = TRY(build_sales_statistics(db, user, from, to));
    return Comparison{std::move(report), std::move(stats)};
}

/// A category that was made anew goes on from its namesake, unless the name leaves doubt about which is meant.
Cents amount_before(const Comparison& period, const CategorySales& category)
{
    const std::vector<CategoryAmount>& previous = period.stats.previous_by_category;
    // The id decides whenever it is found, even if the name has changed since.
    auto before = std::ranges::find(previous, category.id, &CategoryAmount::id);
    // The name must occur exactly once on both sides. If "Blusa" was id 1 before and is id 5 now,
    // id 5 takes over its amount. With two called "Blusa" in the period, the one without an
    // earlier amount gets 0, as otherwise both would be compared with the same sales.
    if (before == previous.end() && std::ranges::count(previous, category.name, &CategoryAmount::name) == 1 &&
        std::ranges::count(period.report.by_category, category.name, &CategorySales::name) == 1)
        before = std::ranges::find(previous, category.name, &CategoryAmount::name);
    return before == previous.end() ? 0 : before->amount;
}

void describe_change_vs_before(Ui& ui, double current, double previous, float pt = 17)
{
    // Falling from 20000 to 15000 gives −25. Without a previous amount there is nothing to divide
    // by, so the percent is set to 0 and the branch below tells the two kinds of zero apart by
    // `previous`.
    const double percent = previous > 0 ? (current - previous) / previous * 100 : 0;
    // Less than half a percent would be printed as "0 %": 100400 against 100000 is 0.4 and reads
    // as unchanged.
    if (std::abs(percent) < .5)
        label(ui, previous > 0 ? "igual que antes" : "sin datos de antes", {.pt = pt, .color = color::muted});
    else
        label(ui, fmt::format("{}{:.0f} % contra antes", percent > 0 ? "+" : "−", std::abs(percent)),
              {.pt = pt, .semi = true, .color = percent > 0 ? color::green : color::red});
}

// -- the tiles

struct Measure {
    // The text is for reading and the value for comparing; for money the value is in cents.
    std::string text;
    double value = 0;
};

/// Sold, tickets, the average ticket, pieces for each ticket.
std::array<Measure, 4> measure_period(Cents total, std::int64_t tickets, std::int64_t pieces)
{
    // Whole cents, with the rest dropped: 10000 over 3 tickets gives 3333. No tickets give 0 here
    // and below instead of a division by zero.
    const Cents average = tickets > 0 ? total / tickets : 0;
    const double per_ticket = tickets > 0 ? static_cast<double>(pieces) / static_cast<double>(tickets) : 0;
    // draw_summary_tiles picks these by place, so a change of order has to be made there as well.
    return {{{format_money(total), static_cast<double>(total)},
             {std::to_string(tickets), static_cast<double>(tickets)},
             {format_money(average), static_cast<double>(average)},
             {fmt::format("{:.1f}", per_ticket), per_ticket}}};
}

void draw_summary_tiles(Ui& ui, const SalesStats& stats)
{
    // Both periods go through the same function, so place i means the same measure in `now` and
    // `before`.
    const auto now = measure_period(stats.total, stats.tickets, stats.pieces);
    const auto before = measure_period(stats.previous_total, stats.previous_tickets, stats.previous_pieces);
    const Figure figures[]{{"Vendido", now[0].text, color::primary},
                           {"Tickets", now[1].text},
                           {"Ticket promedio", now[2].text},
                           {"Piezas por ticket", now[3].text}};
    figure_cards(ui, figures, [&](Ui& card, std::size_t i) {
        describe_change_vs_before(card, now[i].value, before[i].value, 16);
        // With nothing before, the line above already says there is no data, and "antes $0.00"
        // would only repeat it.
        if (before[i].value != 0)
            label(card, "antes " + before[i].text, {.pt = 14, .color = color::muted});
    });
}

void draw_money_tiles(Ui& ui, const SalesReport& report)
{
    const CashSummary& sums = report.summary;
    // The amounts that came in before cancellations are taken off; draw_money_in_rows subtracts
    // them for its last line.
    const MoneyIn came_in = money_in(sums);
    const Cents profit = total_profit(report);
    // Discounts and cancellations take a warning colour only when there are some. A profit of
    // exactly zero still counts as green.
    const Figure figures[]{
        {"En efectivo", format_money(came_in.cash)},
        {"Con tarjeta", format_money(came_in.card)},
        {"Transferencia", format_money(came_in.transfer)},
        {"Retiros", format_money(sums.withdrawals)},
        {"Descuentos", format_money(sums.discounts), sums.discounts > 0 ? color::caution : color::dark},
        {"Cancelado", format_money(report.cancelled_total), report.cancelled_total > 0 ? color::red : color::dark},
        {"Ganancia", format_money(profit), profit < 0 ? color::red : color::green}};
    figure_cards(ui, figures, 24);
}

// -- the left card

void draw_sales_by_kind_rows(Ui& ui, const SalesReport& report)
{
    struct Kind {
        std::string_view name;
        std::int64_t count;
        Cents total;
    };
    static constexpr TableColumn columns[]{{""}, {"", TableColumn::amount}, {"", TableColumn::amount}};
    // Cancellations have to stay last: the row below knows them by their place, writes their count
    // without "venta(s)" and colours the amount red.
    const Kind kinds[]{{"Contado", report.summary.cash_sales_count, report.summary.cash_sales_total},
                       {"A crédito", report.credit_sales_count, report.summary.credit_sales_total},
                       {"Apartados entregados", report.delivered_layaways_count, report.delivered_layaways_total},
                       {"Cancelaciones", report.summary.cancelled_count, report.cancelled_total}};
    data_table(ui, {.columns = columns, .rows = std::size(kinds)}, [&](Ui& row, std::size_t i) {
        const bool cancelled = i + 1 == std::size(kinds);
        label(row, kinds[i].name);
        label(row, cancelled ? std::to_string(kinds[i].count) : fmt::format("{} venta(s)", kinds[i].count));
        label(row, format_money(kinds[i].total),
              cancelled ? TextStyle{.color = color::red} : TextStyle{.semi = true});
    });
}

void draw_money_in_rows(Ui& ui, const CashSummary& sums)
{
    static constexpr TableColumn columns[]{{""},
                                           {"Efectivo", TableColumn::amount},
                                           {"Tarjeta", TableColumn::amount},
                                           {"Transferencia", TableColumn::amount}};
    const MoneyIn gross = money_in(sums);
    // Cancellations are negated for display only. The total takes them from the gross sums with
    // subtract_money: $500.00 in cash with $100.00 cancelled shows −$100.00 and then $400.00.
    const std::pair<std::string_view, MoneyIn> lines[]{
        {"Ventas de contado", {sums.sales_cash, sums.sales_card, sums.sales_transfer}},
        {"Abonos a créditos",
         {sums.credit_payments_cash, sums.credit_payments_card, sums.credit_payments_transfer}},
        {"Abonos a apartados",
         {sums.layaway_payments_cash, sums.layaway_payments_card, sums.layaway_payments_transfer}},
        {"− Cancelaciones", {-sums.cancellations_cash, -sums.cancellations_card, -sums.cancellations_transfer}},
        {"Total",
         {subtract_money(gross.cash, sums.cancellations_cash), subtract_money(gross.card, sums.cancellations_card),
          subtract_money(gross.transfer, sums.cancellations_transfer)}}};
    data_table(ui, {.columns = columns, .rows = std::size(lines), .dense = true}, [&](Ui& row, std::size_t i) {
        const auto& [name, money] = lines[i];
        // The last line is the total and stands out, so new lines go above it.
        const TextStyle style{.semi = i + 1 == std::size(lines)};
        label(row, name, style);
        // In the order of the columns: cash, card, transfer.
        for (const Cents amount : {money.cash, money.card, money.transfer})
            label(row, format_money(amount), style);
    });
}

void draw_money_breakdown_card(Ui& ui, const SalesReport& report)
{
    wide_card(ui, "Ventas por tipo", [&](Ui& card) {
        draw_sales_by_kind_rows(card, report);
        separator(card);
        label(card, "Dinero que entró", {.semi = true});
        draw_money_in_rows(card, report.summary);
        separator(card);
        // Bales and profit stand side by side because the first is already taken off in the
        // second.
        label_wrapped(card, fmt::format("Pacas compradas: {} · Ganancia: {}", format_money(report.packs_total),
                                        format_money(total_profit(report))));
    });
}

// -- the right card

void draw_series_unit_selector(Ui& ui, SeriesUnit& unit)
{
    // In the order of SeriesUnit, whose number marks the chosen button and is cast back from it.
    static constexpr std::string_view units[]{"día", "semana", "mes"};
    ui.row([&](Ui& row) {
        label(row, "Ventas por", {.semi = true});
        // `unit` refers to the screen's own state, so the choice outlasts this picture.
        if (const std::optional<int> chosen = tab_selector(row, std::to_underlying(unit), units, 70))
            unit = static_cast<SeriesUnit>(*chosen);
    });
}

void draw_sales_series_card(Ui& ui, const SalesReport& report, SeriesUnit& unit)
{
    wide_card(ui, [&](Ui& card) {
        // Before the series is picked, so that a click changes the chart in the same picture.
        draw_series_unit_selector(card, unit);
        const bool weeks = unit == SeriesUnit::Week;
        const auto& series = unit == SeriesUnit::Day ? report.by_day : weeks ? report.by_week : report.by_month;
        // Leaves the selector in place, and keeps the search for the highest bar from running on
        // an empty series.
        if (series.empty())
            return empty_note(card, nothing_sold);
        // The first of equal totals, unlike the best day and hour in "Días y horas", where the
        // later one wins.
        const auto highest = std::ranges::max_element(series, {}, &SeriesPoint::total) - series.begin();
        bar_chart(card, {series.size(), static_cast<std::size_t>(highest), weeks ? 120.f : 110.f},
                  [&](std::size_t i) {
                      const SeriesPoint& point = series[i];
                      // A week's key is the day it starts on, so it is shown as "sem. 30/03/2026";
                      // the prefix also needs the wider column of names.
                      return Bar{(weeks ? "sem. " : "") + day_text_to_display(point.key), point.total,
                                 fmt::format("{} ({})", format_money(point.total), point.count)};
                  });
    });
}

} // namespace

void draw_summary_tab(App& app, Ui& ui, const ReportQuestion& asked)
{
    constexpr float narrowest_card = 500;
    // Null also while a long period is being worked out; the reason has then been drawn and
    // nothing else may be.
    const Comparison* period = read_period(app, ui, asked, compare_period);
    if (!period)
        return;
    const auto& [report, stats] = *period;
    // The earlier days come from the stats and are not worked out again here: for 01/04/2026 alone
    // they are 31/03/2026 to 31/03/2026.
    muted_label(ui, fmt::format("Comparado con los mismos días justo antes ({} al {}):",
                                day_text_to_display(stats.previous_from), day_text_to_display(stats.previous_to)));
    draw_summary_tiles(ui, stats);
    draw_money_tiles(ui, report);
    muted_label(ui, "Ganancia = lo vendido menos lo que pagaste por pacas en estas fechas (pestaña Ganancia).");
    side_by_side(
        ui, [&](Ui& left) { draw_money_breakdown_card(left, period->report); },
        [&](Ui& right) { draw_sales_series_card(right, period->report, app.reports.series_unit); }, narrowest_card);
}

void draw_categories_card(App& app, Ui& ui, const ReportQuestion& asked)
{
    static constexpr TableColumn columns[]{{"Categoría"},
                                           {"Piezas", TableColumn::amount},
                                           {"", TableColumn::whole},
                                           {"Importe", TableColumn::amount},
                                           {"% de la venta", TableColumn::amount},
                                           {"Contra antes", TableColumn::amount}};
    const Comparison* period = read_period(app, ui, asked, compare_period);
    if (!period)
        return;
    const std::vector<CategorySales>& categories = period->report.by_category;
    // Starts at 1, not 0, so the bars have a length to be measured against even if no category has
    // pieces.
    std::int64_t most_pieces = 1;
    Cents sum = 0;
    for (const CategorySales& category : categories) {
        most_pieces = std::max(most_pieces, category.pieces);
        // Shares are taken from the sum of the rows themselves, so that they add up to the whole
        // apart from rounding.
        sum = add_money(sum, category.amount);
    }
    const auto draw_row = [&](Ui& row, std::size_t i) {
        const CategorySales& category = categories[i];
        const auto amount = static_cast<double>(category.amount);
        name_cell(row, category.name);
        label(row, std::to_string(category.pieces));
        bar_cell(row, category.pieces, most_pieces, 200);
        label(row, format_money(category.amount), {.semi = true});
        // 20000 of 30000 gives "67 %". The least divisor of 1 turns an empty or zero sum into 0 %
        // instead of a division by zero.
        label(row, fmt::format("{:.0f} %", amount * 100 / static_cast<double>(std::max<Cents>(sum, 1))));
        // An earlier amount of 0, which is also what a category without a match gets, reads as no
        // data and not as endless growth.
        describe_change_vs_before(row, amount, static_cast<double>(amount_before(*period, category)));
    };
    table_card(ui, "Categorías más vendidas",
               {.columns = columns,
                .rows = categories.size(),
                .empty = nothing_sold,
                .uneven = true,
                .of = asked.from + asked.to},
               draw_row);
}

} // namespace tendora
