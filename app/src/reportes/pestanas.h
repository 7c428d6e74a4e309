/// The tabs of "Reportes". Each reads what it shows, and nothing else.
#pragma once

#include "db/base/lecturas.h"
#include "estado/app.h"
#include "widgets/kit.h"

#include <string>

namespace tendora {

inline constexpr std::string_view nothing_sold = "Sin ventas en estas fechas";

/// What the tabs ask the store.
struct ReportQuestion {
    User user;
    std::string from; ///< stored days, both included
    std::string to;
    bool is_long = false; ///< its figures would hold up the window
};

/// Null, with the reason drawn in its place, while it is being worked out and when it cannot be read.
template <class T>
const T* figures_or_reason(Ui& ui, const Result<T>* answer)
{
    if (!answer)
        empty_note(ui, "Calculando…");
    else if (!*answer)
        error_text(ui, display_app_error(answer->error()));
    return answer && *answer ? &**answer : nullptr;
}

/// `read(db, user, from, to)`, remembered; see `figures_or_reason`.
template <class Read>
const auto* read_period(App& app, Ui& ui, const ReportQuestion& asked, Read read)
{
    return figures_or_reason(ui, asked.is_long
                                     ? remembered_in_background(app.db, read, asked.user, asked.from, asked.to)
                                     : &remembered(app.db, read, asked.user, asked.from, asked.to));
}

void draw_summary_tab(App& app, Ui& ui, const ReportQuestion& asked);
void draw_profit_tab(App& app, Ui& ui, const ReportQuestion& asked);
void draw_receivables_tab(App& app, Ui& ui, const ReportQuestion& asked);
void draw_days_and_hours_tab(App& app, Ui& ui, const ReportQuestion& asked);
void draw_employees_card(App& app, Ui& ui, const ReportQuestion& asked);
void draw_categories_card(App& app, Ui& ui, const ReportQuestion& asked);
void draw_sales_table(App& app, Ui& ui, const ReportQuestion& asked);
void draw_movements_table(App& app, Ui& ui, const ReportQuestion& asked);
void draw_workbook_table(App& app, Ui& ui, const ReportQuestion& asked);

} // namespace tendora
