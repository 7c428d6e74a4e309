/*
 * Draws the reports screen afresh for each picture. The typed dates in app.reports are first moved
 * on with the calendar, then the heading may change them through its fields or presets, and after
 * that they are parsed into one ReportQuestion that the chosen tab draws from. Dates that cannot
 * be read leave the heading in place and put an error where the tabs would be. The correction is
 * drawn after the panel in either case.
 */
#include "reportes/pantalla.h"

#include "comun/texto.h"
#include "estado/reportes.h"
#include "reportes/correccion.h"
#include "reportes/libro.h"
#include "reportes/pestanas.h"
#include "servicios/exportar.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"

#include <utility>

namespace tendora {

namespace {

struct TabRow {
    void (*draw)(App&, Ui&, const ReportQuestion&);
    bool is_page; ///< scrolls as a whole; else it is one table, which scrolls by itself
};

constexpr std::string_view tab_names[]{"Resumen",    "Ganancia", "Por cobrar",  "Días y horas", "Por empleado",
                                       "Categorías", "Ventas",   "Movimientos", "Excel"};
// Runs parallel to tab_names: the number behind report_tab picks from both, so a tab is added or
// moved in both lists and in ReportTab alike.
constexpr TabRow tabs[]{
    {draw_summary_tab, true},        {draw_profit_tab, true},       {draw_receivables_tab, true},
    {draw_days_and_hours_tab, true}, {draw_employees_card, false},  {draw_categories_card, false},
    {draw_sales_table, false},       {draw_movements_table, false}, {draw_workbook_table, false}};

std::optional<ReportQuestion> read_question(const App& app)
{
    // Compared with the difference between the two days, not with their count: 01/03 to 31/03
    // differs by 30 and is not long, 01/03 to 01/04 differs by 31 and is.
    constexpr std::int64_t quick_days = 31;
    const std::optional<std::string> from = parse_display_date(trim(app.reports.rep_desde));
    const std::optional<std::string> to = parse_display_date(trim(app.reports.rep_hasta));
    if (!from || !to)
        return std::nullopt;
    const auto number_of = [](const std::string& day) { return days_from_epoch(parse_stored_day(day).value()); };
    return ReportQuestion{get_acting_user(app), *from, *to, number_of(*to) - number_of(*from) >= quick_days};
}

void draw_presets(ReportsState& state, Ui& ui)
{
    using enum Preset;
    static constexpr std::string_view names[]{"Hoy", "Ayer", "Esta semana", "Este mes"};
    static constexpr Preset presets[]{Today, Yesterday, ThisWeek, ThisMonth};
    const std::pair period(state.rep_desde, state.rep_hasta);
    // No match leaves the place after the last preset, 4, which has no button. Where several
    // presets cover the same days the first is marked: on the 1st of a month "Este mes" shows as
    // "Hoy".
    const auto shown = std::ranges::find(presets, period, FollowedPeriod::write_days);
    if (const std::optional<int> chosen = tab_selector(ui, static_cast<int>(shown - presets), names, 70))
        state.followed.choose(presets[*chosen], state.rep_desde, state.rep_hasta);
}

void draw_period_row(ReportsState& state, Ui& ui, float date_width)
{
    label(ui, "Desde:");
    date_field(ui, "Desde", state.rep_desde, date_width);
    label(ui, "Hasta:");
    date_field(ui, "Hasta", state.rep_hasta, date_width);
    draw_presets(state, ui);
}

void draw_export_button(App& app, Ui& ui)
{
    const std::string text = icon_text(ui, icon::download, "Exportar a Excel");
    if (!action_button(ui, text, look::primary, 210, 44, !export_is_running(app)).clicked)
        return;
    // Read anew, since the heading is drawn before the panel reads its own question; with
    // unreadable dates a click starts nothing.
    if (const std::optional<ReportQuestion> asked = read_question(app))
        start_report_export(app, asked->user, asked->from, asked->to);
}

/// In one line where there is room for it.
void draw_heading(App& app, Ui& ui)
{
    constexpr float room_for_all = 1260;
    constexpr float roomy = 900;
    const float date_width = ui.avail().x < roomy ? 150 : 160;
    const bool wide = ui.avail().x >= room_for_all;
    ui.row({.height = 44}, [&](Ui& row) {
        row.right_side([&](Ui& end) { draw_export_button(app, end); });
        page_title(row, screen_name(Screen::Reportes));
        row.space(16);
        if (wide)
            draw_period_row(app.reports, row, date_width);
    });
    if (!wide)
        ui.row([&](Ui& row) { draw_period_row(app.reports, row, date_width); });
}

void draw_reports_panel(App& app, Ui& ui)
{
    // Before the heading, so that the fields and the marked preset already show the new day.
    app.reports.followed.keep_up(app.reports.rep_desde, app.reports.rep_hasta);
    draw_heading(app, ui);
    const std::optional<ReportQuestion> asked = read_question(app);
    if (!asked)
        return error_text(ui, "Escribe las fechas como dd/mm/aaaa (05/12/2026).");
    if (const std::optional<int> chosen = tab_selector(ui, std::to_underlying(app.reports.report_tab), tab_names))
        app.reports.report_tab = static_cast<ReportTab>(*chosen);

    // Taken after the selector, so a click draws the new tab in the same picture.
    const auto index = static_cast<std::size_t>(app.reports.report_tab);
    const auto draw_tab = [&](Ui& view) {
        view.gap.y = 12;
        tabs[index].draw(app, view, *asked);
    };
    ui.column({.width = ui.avail().x, .key = index + 1}, [&](Ui& room) {
        if (tabs[index].is_page)
            room.scroll(room.avail().y, draw_tab);
        else
            draw_tab(room);
    });
}

} // namespace

void draw_reports_screen(App& app, Ui& ui)
{
    draw_reports_panel(app, ui);
    app.reports.report_correction.draw(app, ui);
}

} // namespace tendora
