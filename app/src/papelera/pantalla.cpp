/*
 * Lists deleted things and lets an administrator bring them back. The filter and the one entry
 * being asked about live in the app's state, so they last from one drawing to the next. A first
 * click on a row only stores its id; the row then offers yes and no, and yes restores it, reports
 * the outcome and reloads the shift. Other users see the same list with the button disabled.
 */
#include "papelera/pantalla.h"

#include "comun/fechas.h"
#include "db/papelera/papelera.h"
#include "db/papelera/restaurar.h"
#include "estado/papelera.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"
#include "widgets/kit.h"
#include "widgets/lista.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// The rows to draw, together with how many there would be without the limit.
struct ListedTrash {
    std::vector<TrashEntry> newest;
    std::size_t count = 0; ///< of all that the filter lets through
};

Result<ListedTrash> list_trash_entries(Db& db, TrashFilter filter)
{
    constexpr std::size_t most_rows = 500;
    ListedTrash list;
    // Everything is read first, then filtered, then cut. A limit on the query would let many
    // restored entries push out an older one that still waits.
    list.newest = TRY(list_trash(db, no_limit));
    if (filter == TrashFilter::ToRestore)
        std::erase_if(list.newest, [](const TrashEntry& entry) { return entry.restored_at.has_value(); });
    // Counted before the cut: of 601 entries 500 are drawn, and the table can still tell the full
    // number.
    list.count = list.newest.size();
    // The minimum keeps a short list from being padded with blank entries.
    list.newest.resize(std::min(list.count, most_rows));
    return list;
}

void restore_entry(App& app, Id entry)
{
    // The question is closed whether or not the restoring succeeds, so a refusal leaves the plain
    // button again.
    app.trash.trash_confirm.reset();
    const Result<std::string> note = restore_from_trash(app.db, get_acting_user(app), entry);
    if (note)
        set_status(app, note->empty() ? "Se restauró." : "Se restauró. " + *note);
    else
        set_status_error(app, display_app_error(note.error()));
    reload_shift(app);
}

void draw_filter_row(Ui& ui, TrashFilter& filter, bool is_admin)
{
    static constexpr std::string_view tabs[]{"Por restaurar", "Todo"};
    ui.row({.gap = Vec{18, 8}}, [&](Ui& row) {
        // The tab's index is cast straight to the filter, so the tabs must stay in the order of
        // the enumerators.
        if (const std::optional<int> chosen = tab_selector(row, static_cast<int>(filter), tabs, 130))
            filter = static_cast<TrashFilter>(*chosen);
        label_wrapped(row,
                      is_admin ? "Lo que se borra queda aquí. Al restaurar, regresa tal cual estaba."
                               : "Lo que se borra queda aquí. Solo un administrador puede restaurarlo.",
                      {.color = color::muted});
    });
}

// Needs an entry that has been restored, because the time is read without a check. The separator
// appears only if there is a note to follow it.
std::string describe_restore(const TrashEntry& entry)
{
    return fmt::format("Restaurado {} por {}{}{}", timestamp_to_display(*entry.restored_at), entry.restored_by,
                       entry.restored_note.empty() ? "" : ". ", entry.restored_note);
}

/// From the right edge leftward.
void draw_restore_buttons(App& app, Ui& ui, Id entry, bool is_admin)
{
    std::optional<Id>& asking = app.trash.trash_confirm;
    // One stored id means that asking about a row withdraws the question from any other. The role
    // is tested too, since a question left open by an administrator outlives a change of user.
    if (is_admin && asking == entry) {
        if (small_button(ui, "No", look::secondary, 60).clicked)
            asking.reset();
        if (small_button(ui, "Sí, restaurar", look::primary, 130).clicked)
            restore_entry(app, entry);
        return;
    }
    const Response button = small_button(ui, "Restaurar", look::secondary, 120, is_admin);
    if (button.clicked)
        asking = entry;
    if (!is_admin)
        hover_text(ui, button.rect, "Solo un administrador puede restaurar.");
}

void draw_action_cell(App& app, Ui& row, const TrashEntry& entry, bool is_admin, float widest_note)
{
    if (entry.restored_at) {
        name_cell(row, describe_restore(entry), {.pt = 14, .color = color::muted, .fit = widest_note});
        return;
    }
    // Where the question can come, every cell has its room, so that nothing moves when it is asked.
    const Area room{
        .width = is_admin ? 200.f : 120.f, .gap = Vec{6, 0}, .key = static_cast<std::uint64_t>(entry.id)};
    // The wider room holds both answers: 60 + 6 + 130 = 196 of 200. Who cannot restore never gets
    // the question and needs only the 120 of the single button.
    row.row(room, [&](Ui& cell) {
        cell.right_side([&](Ui& end) { draw_restore_buttons(app, end, entry.id, is_admin); });
    });
}

void draw_trash_rows(App& app, Ui& ui, const ListedTrash& list, bool is_admin)
{
    static constexpr TableColumn columns[]{{"Borrado", TableColumn::whole},
                                           {"Qué", TableColumn::whole},
                                           {"Detalle", TableColumn::stretch},
                                           {"Quién lo borró"},
                                           {"", TableColumn::amount}};
    // Notes of restored entries get at most a third of the width, which leaves room for the other
    // columns.
    const float widest_note = ui.avail().x / 3;
    const DataTable table{.columns = columns,
                          .rows = list.newest.size(),
                          .empty = "La papelera está vacía.",
                          .uneven = true,
                          .of = app.trash.trash_filter == TrashFilter::ToRestore ? "por restaurar" : "todo"};
    table_card(ui, describe_cut(table.rows, list.count), table, [&](Ui& row, std::size_t i) {
        const TrashEntry& entry = list.newest[i];
        label(row, timestamp_to_display(entry.created_at));
        label(row, get_trash_kind_label(entry.kind), {.semi = true});
        name_cell(row, entry.label);
        name_cell(row, entry.deleted_by);
        draw_action_cell(app, row, entry, is_admin, widest_note);
    });
}

} // namespace

void draw_trash_screen(App& app, Ui& ui)
{
    const bool is_admin = get_acting_user(app).is_admin();
    page_title(ui, "Papelera");
    // Drawn before the lookup, so a newly chosen filter already applies to the rows below it.
    draw_filter_row(ui, app.trash.trash_filter, is_admin);
    if (const auto* list = try_look_up(app, list_trash_entries, app.trash.trash_filter))
        draw_trash_rows(app, ui, *list, is_admin);
}

} // namespace tendora
