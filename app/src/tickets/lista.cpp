/*
 * Draws the filters and the table of tickets and layaways, and carries out what was clicked. The
 * date is brought up to date first, then the filters may change the view, and only then are rows
 * looked up, so the table answers the filters as they stand in the same frame. Cells do not act on
 * a click themselves: they leave a Follow behind, and draw_tickets_table runs it after the last
 * row, when nothing reads the list any more.
 */
#include "tickets/lista.h"

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/conteos.h"
#include "estado/tickets.h"
#include "servicios/enlaces.h"
#include "servicios/lectura.h"
#include "tickets/filas.h"
#include "widgets/campos.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

#include <fmt/format.h>

#include <functional>

namespace tendora {

namespace {

// -- the filters

void draw_day_tabs(Ui& ui, TicketsState& view)
{
    // Positions in tabs: 0 and 1 must equal the values of Today and Yesterday, since they are cast
    // to and from Preset.
    constexpr int none = -1;
    constexpr int all = 2;
    static constexpr std::string_view tabs[]{"Hoy", "Ayer", "Todos"};

    int shown = view.show_all ? all : none;
    // The marked tab is worked out from the date itself, so typing yesterday's date marks "Ayer"
    // too.
    for (const Preset day : {Preset::Today, Preset::Yesterday})
        if (view.lists_one_day() && view.date_text == date_to_display(days_of(day).first))
            shown = std::to_underlying(day);
    const std::optional<int> chosen = tab_selector(ui, shown, tabs, 64);
    if (!chosen)
        return;
    // A number left in the search would outrank the tab in list_ticket_rows.
    view.search.clear();
    view.show_all = *chosen == all;
    // One day is both the beginning and the end here, hence the same text twice.
    if (!view.show_all)
        view.followed.choose(static_cast<Preset>(*chosen), view.date_text, view.date_text);
}

void draw_ticket_filters(Ui& ui, TicketsState& view)
{
    constexpr std::size_t most_digits = 9;
    ui.row({.wrap = true, .gap = Vec{10, 8}}, [&](Ui& row) {
        label(row, "N.º de ticket:");
        integer_field(row, view.search, most_digits, {.width = 100, .name = "N.º de ticket"});
        label(row, "Fecha:");
        if (date_field(row, "tk_fecha", view.date_text, 170)) {
            view.search.clear();
            view.show_all = false;
        }
        draw_day_tabs(row, view);
    });
}

// -- the table. What is clicked leads on once all is drawn

using Follow = std::function<void(App& app)>;

void draw_customer_cell(Ui& row, std::optional<Id> customer_id, std::string_view name, Follow& follow)
{
    // Without an id there is no profile to open, so the name stays plain text. The closure copies
    // the id, as it runs after the parameters are gone.
    if (!customer_id || name.empty())
        name_cell(row, name);
    else if (name_link(row, name).clicked)
        follow = [id = *customer_id](App& app) { open_customer_profile(app, id); };
}

/// In a small window the names need the room: the time then stands below the day, or alone where all rows have one.
enum class DateForm { Whole, Stacked, Time };

void draw_date_cell(Ui& row, std::string_view created_at, DateForm form)
{
    if (form == DateForm::Whole)
        label(row, timestamp_to_display(created_at));
    else if (form == DateForm::Stacked)
        two_line_cell(row, day_text_to_display(created_at), time_of_day(created_at));
    else
        hover_text(row, label(row, time_of_day(created_at)).rect, timestamp_to_display(created_at));
}

void draw_kind_cell(Ui& row, const Sale& sale, DateForm dates, Follow& follow)
{
    const std::string_view kind = sale_kind_label(sale.kind);
    const float longest_word = row.measure("entregado", row.in_cell({})).x;
    const float fit = dates == DateForm::Whole ? 0 : longest_word; // "Apartado entregado" in two lines
    // Just credit sales and layaway sales with a customer lead anywhere. The sale gives the
    // customer but no layaway id, so open_layaway gets nullopt for it.
    const bool on_credit = sale.kind == SaleKind::credit;
    if (!sale.customer_id || (!on_credit && sale.kind != SaleKind::layaway))
        name_cell(row, kind, {.fit = fit});
    else if (name_link(row, kind, {.color = color::primary, .fit = fit}).clicked)
        follow = [on_credit, id = *sale.customer_id](App& app) {
            on_credit ? open_credit_account(app, id) : open_layaway(app, id, std::nullopt);
        };
}

/// Returns whether the row was clicked.
bool draw_number_cell(Ui& row, const std::string& number, bool selected)
{
    const bool clicked = selectable_row(row, number, selected).clicked;
    label(row, number, {.semi = true, .color = selected ? color::primary : color::dark});
    return clicked;
}

void draw_cells(const TicketsState& view, Ui& row, const Sale& sale, DateForm dates, Follow& follow)
{
    // A link clicked in a later cell of the row replaces this choice.
    if (draw_number_cell(row, std::to_string(sale.id), view.selected_sale == sale.id))
        follow = [id = sale.id](App& app) { select_ticket(app, id); };
    draw_date_cell(row, sale.created_at, dates);
    name_cell(row, sale.cashier_name);
    draw_kind_cell(row, sale, dates, follow);
    draw_customer_cell(row, sale.customer_id, sale.customer_name, follow);
    label(row, format_money(sale.total), {.semi = true});
    label(row, sale.is_cancelled() ? "Cancelado" : "", {.semi = true, .color = color::red});
}

void draw_cells(const TicketsState& view, Ui& row, const Layaway& layaway, DateForm dates, Follow& follow)
{
    // Layaways and sales are numbered separately; the prefix tells layaway 1 from ticket 1.
    if (draw_number_cell(row, fmt::format("A-{}", layaway.id), view.selected_layaway == layaway.id))
        follow = [id = layaway.id](App& app) {
            app.tickets.clear_selection();
            app.tickets.selected_layaway = id;
        };
    draw_date_cell(row, layaway.created_at, dates);
    name_cell(row, layaway.user_name);
    if (link(row, "Apartado").clicked)
        follow = [customer = layaway.customer_id, id = layaway.id](App& app) { open_layaway(app, customer, id); };
    draw_customer_cell(row, layaway.customer_id, layaway.customer_name, follow);
    label(row, format_money(layaway.total), {.semi = true});
    label(row, layaway.is_active() ? "Activo" : get_layaway_status_label(layaway));
}

Searched<TicketList> find_rows(App& app)
{
    const TicketsState& view = app.tickets;
    if (view.search.empty() && view.show_all) // all that there ever was takes long to sort
        return search_in_background(app, list_ticket_rows, "", "", true, view.sort);
    // A number or a single day is looked up directly.
    return {try_look_up(app, list_ticket_rows, view.search, view.date_text, view.show_all, view.sort)};
}

void draw_tickets_table(App& app, Ui& ui)
{
    static const TicketList none;
    constexpr float roomy = 720; // with less, a full name would be cut for the date's sake
    const TicketsState& view = app.tickets;
    const DateForm short_form = view.lists_one_day() ? DateForm::Time : DateForm::Stacked;
    const DateForm dates = ui.avail().x < roomy ? short_form : DateForm::Whole;
    const std::string asked = fmt::format("{} {}", view.search, view.show_all ? "" : view.date_text);
    const Searched<TicketList> found = find_rows(app);
    const TicketList& list = found.answer ? *found.answer : none;
    // While no answer has come, the text for an empty table stays blank, so it does not claim that
    // nothing was found.
    const DataTable table{.columns = ticket_columns,
                          .rows = list.rows.size(),
                          .empty = found.answer ? "No hay tickets con esa búsqueda." : "",
                          .sort = &app.tickets.sort,
                          .of = asked};
    Follow follow;
    // With 1,000 rows of 1,100 this says how many are seen.
    const std::string cut = describe_cut(table.rows, static_cast<std::size_t>(list.count));
    table_card(ui, cut, table, [&](Ui& row, std::size_t i) {
        std::visit([&](const auto& record) { draw_cells(view, row, record, dates, follow); }, list.rows[i]);
    });
    if (follow && !found.is_last_one) // else the one that was meant is about to take that place
        follow(app);
}

/// Counts all that was ever sold.
Result<std::string> read_counts(Db& db)
{
    return describe_ticket_counts(db);
}

} // namespace

void draw_tickets_list(App& app, Ui& ui)
{
    TicketsState& view = app.tickets;
    std::string same_day = view.date_text;
    // The copy takes the place of an end date, which this screen lacks; what is written to it is
    // dropped.
    view.followed.keep_up(view.date_text, same_day);
    const std::string* counts = look_up_in_background(app, read_counts);
    list_header(ui, "Tickets", counts ? *counts : "");
    draw_ticket_filters(ui, view);
    // The table is empty as well then, for list_ticket_rows finds no day to read; 31/02/2026
    // counts as unreadable.
    if (view.lists_one_day() && !parse_display_date(trim(view.date_text)))
        error_text(ui, "Escribe la fecha como dd/mm/aaaa (05/12/2026).");
    draw_tickets_table(app, ui);
}

} // namespace tendora
