/*
 * Draws the audit log as a table of the latest entries, above a bar with the export to Excel. The
 * table is limited, while the export takes in the whole log. The button is disabled while an
 * export is running, so a second one can't be started on top of it.
 */
#include "config/bitacora.h"

#include "comun/fechas.h"
#include "db/base/bitacora.h"
#include "servicios/exportar.h"
#include "servicios/lectura.h"
#include "widgets/ajustes.h"
#include "widgets/kit.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// Serves both as the limit of the query and as the number in the note, so the two can't disagree.
constexpr std::int64_t most_rows = 500;

// Works on its own copy of the text, so the entry itself stays unchanged.
std::string with_blanks(std::string text, char instead_of)
{
    std::ranges::replace(text, instead_of, ' ');
    return text;
}

void draw_audit_row(Ui& row, const AuditRow& entry)
{
    label(row, timestamp_to_display(entry.at), {.color = color::muted});
    name_cell(row, entry.user);
    // Actions are stored with underscores: a_b is shown as "a b". Line breaks in the detail are
    // replaced likewise, so that they don't break up the row.
    label(row, with_blanks(entry.action, '_'));
    name_cell(row, with_blanks(entry.detail, '\n'));
}

} // namespace

void draw_audit_tab(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{{"Fecha", TableColumn::whole},
                                           {"Quién"},
                                           {"Acción", TableColumn::whole},
                                           {"Detalle", TableColumn::stretch}};
    bottom_bar(ui, [&](Ui& row) {
        if (action_button(row, "Exportar a Excel", look::primary, 200, 44, !export_is_running(app)).clicked)
            start_audit_export(app);
        muted_label(row, fmt::format("Aquí se ven los últimos {} registros; en Excel van todos.", most_rows));
    });
    const std::vector<AuditRow>& entries = look_up(app, list_audit, most_rows);
    table_card(ui, {.columns = columns, .rows = entries.size(), .empty = "Sin registros.", .uneven = true},
               [&](Ui& row, std::size_t i) { draw_audit_row(row, entries[i]); });
}

} // namespace tendora
