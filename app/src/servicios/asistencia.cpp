/*
 * Notes who worked on a day and registers the pay of those who get it on the spot. Opening the
 * window reads the day's stored sheet into editable lines; each picture first merges what was
 * stored meanwhile, then draws the lines and acts on the answer. Saving sends all lines in one
 * call to mark_attendance. A refused save leaves the window open, and the next picture picks up
 * whatever it did store.
 */
#include "servicios/asistencia.h"

#include "comun/origen_dinero.h"
#include "comun/texto.h"
#include "db/caja/caja.h"
#include "db/pagos/asistencia.h"
#include "db/pagos/sueldos.h"
#include "db/usuarios/usuarios.h"
#include "estado/seguir.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/origen_dinero.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

// `row` is the stored state on which the edits in the other fields are based. follow_stored_sheet
// needs both to tell a cashier's change from one made elsewhere.
struct AttendanceDialogRow {
    AttendanceRow row; ///< as it was read
    std::string pay_text;
    bool worked = true;
    bool pay_now = false;
};

struct AttendanceDialog {
    static constexpr Right needs = Permission::Users;

    Date day;
    std::vector<AttendanceDialogRow> rows;
    std::string source;
    std::string error;
};

AttendanceDialogRow make_dialog_row(const AttendanceRow& row)
{
    // The pay box starts ticked only for a day not yet noted. If the day was noted without pay, it
    // comes up as owed, and paying it takes a deliberate click.
    return {.row = row,
            .pay_text = row.day_pay ? format_cents_plain(*row.day_pay) : "",
            .worked = row.worked,
            .pay_now = !row.recorded && !row.paid && row.day_pay};
}

/// Whoever was only switched off has worked, and is paid.
bool is_deleted(App& app, Id user)
{
    const std::optional<User>* found = try_look_up(app, find_user, user);
    // Two levels: a null pointer means that the lookup gave no answer, an empty optional that the
    // user does not exist. Only the second counts as deleted, so a failed read never drops a line.
    return found && !*found;
}

/// A phone may have noted the day, or paid somebody, since the sheet was opened. A refused save has noted it too,
/// and whom it did not pay is still to be paid.
void follow_stored_sheet(App& app, AttendanceDialog& dialog)
{
    const auto* sheet = try_look_up(app, get_attendance_sheet, to_stored_day(dialog.day));
    if (!sheet)
        return;
    const auto find_row = [&](const AttendanceDialogRow& line) {
        return std::ranges::find(*sheet, line.row.user_id, &AttendanceRow::user_id);
    };
    // Missing from the sheet is not enough to lose the line; the user must be deleted as well.
    std::erase_if(dialog.rows, [&](const AttendanceDialogRow& line) {
        return find_row(line) == sheet->end() && is_deleted(app, line.row.user_id);
    });
    for (AttendanceDialogRow& line : dialog.rows) {
        const auto row = find_row(line);
        if (row == sheet->end() || *row == line.row)
            continue;
        // Both states go through make_dialog_row, so the stored values are compared in the form in
        // which the dialog shows them.
        const AttendanceDialogRow before = make_dialog_row(line.row);
        const AttendanceDialogRow now = make_dialog_row(*row);
        follow_row(line.worked, before.worked, now.worked);
        follow_row(line.pay_text, before.pay_text, now.pay_text);
        // Not followed like the other two fields: once the day is recorded, make_dialog_row gives
        // false here, and a refused save that had noted the day would untick everybody still to be
        // paid. Only a payment that was really made clears the tick.
        line.pay_now = line.pay_now && !row->paid;
        // Comes last, because `before` is built from the old row. From here on the new row is the
        // base for the next comparison.
        line.row = *row;
    }
}

// The tick alone does not decide: it may still be set on a line whose answer was changed to "No",
// and such a line is not paid.
bool is_paid_now(const AttendanceDialogRow& line)
{
    return line.worked && line.pay_now && !line.row.paid && line.row.day_pay;
}

/// Returns what the status line says of it.
Result<std::string> save_attendance(App& app, const AttendanceDialog& dialog)
{
    std::vector<AttendanceMark> marks;
    for (const AttendanceDialogRow& line : dialog.rows) {
        AttendanceMark& mark = marks.emplace_back(line.row.user_id, line.worked);
        // `pay` stays empty for whoever is not paid now. An amount that cannot be read, such as
        // ".", returns before anything is stored for anybody.
        if (is_paid_now(line) && !(mark.pay = parse_money(line.pay_text)))
            return invalid(fmt::format("El pago de {} no es válido.", line.row.name));
    }
    const std::int64_t payments =
        TRY(mark_attendance(app.db, get_acting_user(app), to_stored_day(dialog.day), marks, dialog.source));
    const auto worked = std::ranges::count(marks, true, &AttendanceMark::worked);
    if (payments == 0)
        return fmt::format("Asistencia guardada: {} trabajaron.", worked);
    return fmt::format("Asistencia guardada: {} trabajaron; {} pagos registrados.", worked, payments);
}

// Reads day_pay without a check, so the caller must have made sure that it is set.
void draw_pay_choice(Ui& ui, AttendanceDialogRow& line)
{
    check_box(ui, "Se le pagó", line.pay_now);
    if (line.pay_now)
        money_field(ui, line.pay_text, {.width = 130, .select_all = true, .name = line.row.name});
    else
        label(ui, "Queda a deber " + format_money(*line.row.day_pay), {.pt = 15, .color = color::muted});
}

// The order of the cases matters: a paid day must be caught before day_pay is looked at, or it
// would be offered for payment again. Without a day's pay, the frequency label tells a person with
// no wage from one who is paid at other times.
void draw_attendance_pay_cell(Ui& ui, AttendanceDialogRow& line)
{
    if (!line.worked)
        muted_label(ui, "—");
    else if (line.row.paid)
        label(ui, "Pagado", {.semi = true, .color = color::green});
    else if (line.row.day_pay)
        draw_pay_choice(ui, line);
    else if (line.row.frequency_label.empty())
        muted_label(ui, "Sin sueldo configurado");
    else
        muted_label(ui, "Se le paga " + to_lower(line.row.frequency_label));
}

void draw_attendance_grid(Ui& ui, std::span<AttendanceDialogRow> lines)
{
    static constexpr TableColumn columns[]{
        {"Persona", TableColumn::stretch}, {"¿Trabajó?", TableColumn::whole}, {"Pago del día", TableColumn::whole}};
    static constexpr std::string_view answers[]{"Sí", "No"};
    constexpr float around_the_table = 310; // the buttons stay in sight, however many people there are
    constexpr float pay_column = 320;       // whatever it shows, so that "Sí" and "No" stay under the pointer
    const DataTable table{.columns = columns,
                          .rows = lines.size(),
                          .max_height = ui.context.screen().y - around_the_table,
                          .roomy = true};
    data_table(ui, table, [&](Ui& row, std::size_t i) {
        AttendanceDialogRow& line = lines[i];
        name_cell(row, line.row.name, {.semi = true});
        if (const auto answer = tab_selector(row, line.worked ? 0 : 1, answers, 70))
            line.worked = *answer == 0;
        row.row({.width = pay_column, .key = static_cast<std::uint64_t>(line.row.user_id)},
                [&](Ui& cell) { draw_attendance_pay_cell(cell, line); });
    });
}

Answer show_attendance_popup(Ui& ui, AttendanceDialog& dialog, std::optional<Date>& day)
{
    ui.row([&](Ui& row) {
        label(row, "Día:");
        date_picker_button(row, "asis_dia", day, 220);
    });
    draw_attendance_grid(ui, dialog.rows);
    // The source of the money is asked only while at least one line would be paid by this save.
    if (std::ranges::any_of(dialog.rows, is_paid_now))
        form_row(ui, "Los pagos salen de:", [&](Ui& cell) { money_source_selector(cell, dialog.source); });
    error_text(ui, dialog.error);
    ui.space(4);
    return form_buttons(ui, "Guardar", 180, "Ahora no", 150);
}

bool draw_dialog(AttendanceDialog& dialog, App& app, Ui& ui)
{
    // Runs before the window is drawn, so that a save in this same picture works on the merged
    // lines.
    follow_stored_sheet(app, dialog);
    // The picker changes this copy; a difference from dialog.day afterwards means that another day
    // was chosen.
    std::optional<Date> day = dialog.day;
    Answer answer = Answer::None;
    const bool stays = closable_modal(ui, "Quién trabajó", 740,
                                      [&](Ui& body) { answer = show_attendance_popup(body, dialog, day); });
    if (day && day != dialog.day) {
        // The other day is read afresh into a dialog of its own, and marks not saved for the old
        // day are dropped.
        open_attendance_dialog(app, *day);
        return false;
    }
    if (answer != Answer::Yes)
        return stays && answer == Answer::None;
    const Result<std::string> saved = save_attendance(app, dialog);
    if (saved)
        set_status(app, *saved);
    else
        set_status_error(app, dialog.error = display_app_error(saved.error()));
    return !saved;
}

} // namespace

void open_attendance_dialog(App& app, Date day)
{
    const auto sheet = get_attendance_sheet(app.db, to_stored_day(day));
    if (!sheet)
        return set_status_error(app, display_app_error(sheet.error()));
    if (sheet->empty())
        return set_status_error(app, "No hay personal activo para anotar.");
    AttendanceDialog dialog{.day = day, .source = std::string(default_money_source)};
    std::ranges::transform(*sheet, std::back_inserter(dialog.rows), make_dialog_row);
    app.modal = std::move(dialog);
}

// For a shift opened on 11 March and cut on the 12th, the sheet is that of the 11th if nobody was
// noted then, else that of the 12th. When the shift, its date or the note cannot be read,
// was_noted comes out true and today is used.
void offer_attendance_of_shift(App& app, Id shift_id)
{
    if (!get_acting_user(app).is_admin())
        return;
    const auto staff = list_paid_staff(app.db);
    if (!staff || staff->empty())
        return;
    const auto shift = get_shift(app.db, shift_id);
    const auto opened = shift && *shift ? parse_stored_day((*shift)->opened_at) : std::nullopt;
    const bool was_noted = !opened || is_attendance_noted(app.db, *opened).value_or(true);
    open_attendance_dialog(app, was_noted ? local_today() : *opened);
}

} // namespace tendora
