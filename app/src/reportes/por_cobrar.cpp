// "Por cobrar": what is owed today, and how the period's layaways ended.
#include "db/reportes/por_cobrar.h"

#include "db/reportes/estadisticas.h"
#include "reportes/pestanas.h"
#include "widgets/graficas.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// The first tile is the sum of credits and layaway rests. The two overdue amounts are parts of
// those same sums, so adding them to the total would count them twice.
void draw_receivable_tiles(Ui& ui, const Receivables& owed)
{
    const Figure figures[]{
        {"Te deben en total", format_money(add_money(owed.credits, owed.layaway_rest)), color::primary},
        {"En créditos", format_money(owed.credits)},
        {"Créditos vencidos", format_money(owed.overdue_credits), color::red},
        {"Falta de apartados", format_money(owed.layaway_rest)},
        {"Apartados vencidos", format_money(owed.overdue_layaway_rest), color::red}};
    figure_cards(ui, figures);
}

void draw_debtors_card(Ui& ui, const std::vector<DebtorRow>& debtors)
{
    // The rows are taken in the order given, so the largest debts have to come first in `debtors`;
    // from the eleventh on they are left out here but still counted in the sentence under the
    // tiles.
    constexpr std::size_t debtors_shown = 10;
    static constexpr TableColumn columns[]{
        {"Cliente", TableColumn::stretch}, {"Debe", TableColumn::amount}, {"Vence", TableColumn::whole}};
    const auto draw_row = [&](Ui& row, std::size_t i) {
        const DueDateText& due = debtors[i].due;
        name_cell(row, debtors[i].name);
        label(row, format_money(debtors[i].balance), {.semi = true});
        const Rect day = label(row, due.due_text, {.color = due.overdue ? color::red : color::dark}).rect;
        hover_text(row, day, due.relative_text);
    };
    wide_card(ui, "Quién debe más (créditos)", [&](Ui& card) {
        data_table(
            card,
            {.columns = columns, .rows = std::min(debtors.size(), debtors_shown), .empty = "Nadie debe crédito."},
            draw_row);
    });
}

void draw_layaways_made(Ui& ui, const LayawayStats& stats)
{
    // Also keeps with_share from dividing by zero.
    if (stats.layaways_created == 0)
        return empty_note(ui, "No se hicieron apartados en estas fechas.");
    // A share of all layaways made in the period: 1 of 2 gives "1 (50 %)".
    const auto with_share = [&](std::int64_t count) {
        return fmt::format("{} ({:.0f} %)", count,
                           static_cast<double>(count) * 100 / static_cast<double>(stats.layaways_created));
    };
    value_line(ui, "Apartados hechos",
               fmt::format("{} · {}", stats.layaways_created, format_money(stats.layaways_created_total)),
               {.semi = true});
    value_line(ui, "Ya liquidados", with_share(stats.layaways_delivered), {.color = color::green});
    value_line(ui, "Cancelados", with_share(stats.layaways_cancelled), {.color = color::red});
    value_line(ui, "Siguen pendientes", with_share(stats.layaways_active));
    // Empty when there is no average to tell. It concerns layaways settled in the period, which
    // may have been made before it, so it does not belong to the counts above.
    if (!stats.avg_days_to_settle)
        return;
    separator(ui);
    label_wrapped(ui,
                  fmt::format("Los que se liquidaron en estas fechas tardaron {:.0f} días en promedio en pagarse.",
                              *stats.avg_days_to_settle));
}

} // namespace

void draw_receivables_tab(App& app, Ui& ui, const ReportQuestion& asked)
{
    // Takes no dates: debts are those of today, whatever period is chosen. It is worked out in the
    // background even for a short period, so the first pictures may show just the waiting note.
    const Receivables* owed = figures_or_reason(ui, remembered_in_background(app.db, build_receivables));
    if (!owed)
        return;
    draw_receivable_tiles(ui, *owed);
    label_wrapped(ui,
                  fmt::format("{} cliente(s) con crédito, {} vencido(s). {} apartado(s) pendiente(s): {} "
                              "vencido(s) y {} vence(n) en los próximos 3 días.",
                              owed->debtors.size(), owed->overdue_credit_count, owed->open_layaways,
                              owed->overdue_layaway_count, owed->due_soon_count),
                  {.color = color::muted});
    const auto draw_layaways_made_card = [&](Ui& right) {
        wide_card(right, "Apartados hechos en estas fechas", [&](Ui& card) {
            // Read at once, not in the background, so there is an answer here at any time, though
            // it may be an error. That error is drawn inside this card and leaves the debtors
            // beside it in place.
            const auto& answer = remembered(app.db, count_layaways_by_status, asked.user, asked.from, asked.to);
            if (const LayawayStats* stats = figures_or_reason(card, &answer))
                draw_layaways_made(card, *stats);
        });
    };
    side_by_side(ui, [&](Ui& left) { draw_debtors_card(left, owed->debtors); }, draw_layaways_made_card);
}

} // namespace tendora
