// "Ganancia": what was sold against the bales that were bought.
#include "comun/texto.h"
#include "db/caja/alcance.h"
#include "db/reportes/pacas.h"
#include "db/reportes/ventas.h"
#include "estado/reportes.h"
#include "reportes/pestanas.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/graficas.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {

namespace {

/// The day stays, for the next bale of the same purchase.
void save_pack(App& app, const User& user)
{
    ReportsState& form = app.reports;
    // Day and amount are both parsed before anything is stored, and the first that fails ends the
    // save with its own message. The form keeps its texts then, so the user corrects just the
    // wrong one.
    const std::optional<std::string> day = parse_display_date(trim(form.pack_day_text));
    if (!day)
        return set_status_error(app, "Escribe la fecha como dd/mm/aaaa.");
    const std::optional<Cents> amount = parse_money(form.pack_amount_text);
    if (!amount)
        return set_status_error(app, "Escribe cuánto pagaste por la paca.");
    // The note goes in as typed. On an error the return comes before the fields are cleared, so
    // nothing has to be typed again.
    if (const auto saved = record_pack_purchase(app.db, user, *day, *amount, form.pack_note_text); !saved)
        return set_status_error(app, display_app_error(saved.error()));
    set_status(app, fmt::format("Paca de {} guardada.", format_money(*amount)));
    form.pack_amount_text.clear();
    form.pack_note_text.clear();
}

/// Returns what is said of it afterwards.
Result<std::string> remove_pack(App& app, const User& user, Id id)
{
    // Asked before the deletion, because it goes by the id of a bale that is about to disappear. A
    // failure here returns early and leaves the bale in place.
    const std::string kept = TRY(describe_kept_withdrawal(app.db, id));
    TRY(delete_pack(app.db, user, id));
    return kept.empty() ? "Paca borrada." : kept;
}

void draw_profit(Ui& ui, const SalesReport& report)
{
    // The profit may be negative: 150.50 sold against a bale of 200.00 gives -49.50 and a red
    // figure. Zero is green, since only values below zero turn red.
    const Cents profit = total_profit(report);
    const Figure figures[]{{"Vendido", format_money(total_sold(report)), color::primary},
                           {"Pagaste por pacas", format_money(report.packs_total)},
                           {"Ganancia", format_money(profit), profit < 0 ? color::red : color::green}};
    figure_cards(ui, figures);
    label_wrapped(
        ui,
        fmt::format("{} paca(s) en estas fechas. La ganancia es lo vendido menos lo que pagaste por pacas "
                    "en las mismas fechas. Como una paca se vende poco a poco, se ve más real por mes "
                    "que por día.",
                    report.packs_count),
        {.pt = 15, .color = color::muted});
    // Without bales nothing is subtracted, so the profit equals the sales and could be misread as
    // a real gain.
    if (report.packs_count == 0)
        label_wrapped(ui, "No hay pacas registradas en estas fechas: la ganancia sale igual a lo vendido.",
                      {.color = color::caution});
}

void draw_pack_form(App& app, Ui& ui, const User& user)
{
    ReportsState& form = app.reports;
    // An empty day is filled with today on each draw, so a user who wipes the field gets today's
    // date back on the next one.
    if (form.pack_day_text.empty())
        form.pack_day_text = date_to_display(local_today());
    std::string same_day = form.pack_day_text;
    form.followed_pack_day.keep_up(form.pack_day_text, same_day);
    wide_card(ui, "Registrar una paca comprada", [&](Ui& card) {
        form_row(card, "Fecha de compra:", [&](Ui& cell) {
            date_field(cell, "Fecha de compra", form.pack_day_text, 180);
        });
        form_row(card, "Pagaste ($):", [&](Ui& cell) {
            money_field(cell, form.pack_amount_text, {.width = 160, .name = "Pagaste"});
        });
        form_row(card, "Nota:", [&](Ui& cell) {
            text_field(cell, form.pack_note_text,
                       {.width = 260, .max_length = 80, .hint = "Ej. paca de chamarras", .name = "Nota"});
        });
        // The save runs inside the draw that sees the click, after the three fields above have
        // been drawn, so it reads their current texts.
        if (action_button(card, "Guardar paca", look::primary, 200).clicked)
            save_pack(app, user);
    });
}

void draw_pack_list(App& app, Ui& ui, const ReportQuestion& asked)
{
    static constexpr TableColumn columns[]{{"Fecha", TableColumn::whole},
                                           {"Pagaste", TableColumn::amount},
                                           {"Nota", TableColumn::stretch},
                                           {"", TableColumn::amount}};
    // Null means there are no figures to show and ends the draw. A list that was read but holds no
    // bales is another case and gets its own note below.
    const auto* packs = figures_or_reason(ui, &remembered(app.db, list_packs, asked.user, asked.from, asked.to));
    if (!packs)
        return;
    if (packs->empty())
        return empty_note(ui, "Ninguna todavía.");
    data_table(ui, {.columns = columns, .rows = packs->size(), .roomy = true, .uneven = true},
               [&](Ui& row, std::size_t i) {
                   const Pack& pack = (*packs)[i];
                   label(row, day_text_to_display(pack.day));
                   label(row, format_money(pack.amount), {.semi = true});
                   hover_text(row, row.row_rect(), "Registró: " + pack.user_name); // also where there is no note
                   name_cell(row, pack.note);
                   // Nothing is deleted until the user confirms. The pending deletion is kept by
                   // bale id rather than by row number, so it still means the same bale if the
                   // list changes.
                   if (!delete_in_row(row, app.reports.pack_pending_delete, pack.id, RowButtons::whole))
                       return;
                   const Result<std::string> done = remove_pack(app, asked.user, pack.id);
                   done ? set_status(app, *done) : set_status_error(app, display_app_error(done.error()));
               });
}

} // namespace

void draw_profit_tab(App& app, Ui& ui, const ReportQuestion& asked)
{
    constexpr float narrowest_list = 500; // with "Sí, borrar" and "No" in a row
    // Without a report the whole tab stops here, the form and the list of bales included.
    const SalesReport* report = read_period(app, ui, asked, build_sales_report);
    if (!report)
        return;
    draw_profit(ui, *report);
    side_by_side(
        ui, [&](Ui& left) { draw_pack_form(app, left, asked.user); },
        [&](Ui& right) {
            wide_card(right, "Pacas compradas en estas fechas",
                      [&](Ui& card) { draw_pack_list(app, card, asked); });
        },
        narrowest_list);
}

} // namespace tendora
