/*
 * Shows the active staff with their pay in a table and opens a window to edit one person's salary.
 * The button in a row makes a SalaryEditor from that person's name and profile; open_salary_dialog
 * puts it into app.modal, where it keeps its state between pictures. The table reads through
 * look_up and writes nothing itself.
 */
#include "config/sueldos.h"

#include "db/usuarios/usuarios.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "servicios/sueldo.h"
#include "widgets/dialogo.h"
#include "widgets/tabla.h"

namespace tendora {
namespace {

struct SalaryDialog {
    static constexpr Right needs = Permission::Users;

    SalaryEditor editor;
};

bool draw_dialog(SalaryDialog& dialog, App& app, Ui& ui)
{
    SalaryEditor& editor = dialog.editor;
    // The window must be drawn before open is read, because the editor may close itself while it
    // is drawn; either way of closing ends the dialog. The frame's padding is added on both sides
    // so that the editor keeps its full width.
    return closable_modal(ui, "Sueldo de " + editor.name, salary_editor_width + 2 * window_frame.pad.x,
                          [&](Ui& body) { draw_salary_editor(editor, app, body); }) &&
           editor.open;
}

/// Also those without a wage.
Result<std::vector<PaidPerson>> list_staff_profiles(Db& db)
{
    const std::vector<User> staff = TRY(list_active_staff(db));
    std::vector<PaidPerson> people;
    for (const User& user : staff) {
        // One failed profile ends the whole reading with its error, so the table never shows a
        // partial staff.
        const PayProfileRow profile = TRY(get_pay_profile(db, user.id));
        people.push_back({user, profile});
    }
    return people;
}

void draw_salary_row(App& app, Ui& row, const PaidPerson& person)
{
    const PayProfileRow& profile = person.profile;
    // A weekly wage of 0 means no salary. The cells for frequency, IMSS and hours are then drawn
    // empty instead of skipped, which keeps the later ones under their headings.
    const bool paid = profile.weekly > 0;
    two_line_cell(row, person.user.name, role_word(person.user));
    label(row, paid ? pay_frequency_label(parse_pay_frequency(profile.frequency)) : "");
    label(row, !paid ? "" : profile.imss ? "Sí" : "No");
    label(row, paid ? std::to_string(profile.hours) : "");
    label(row, paid ? format_money(profile.weekly) : "Sin sueldo",
          {.semi = paid, .color = paid ? color::dark : color::muted});
    if (small_button(row, "Editar", look::secondary, 100).clicked)
        open_salary_dialog(app, make_salary_editor(person.user.name, profile));
}

} // namespace

void open_salary_dialog(App& app, SalaryEditor editor)
{
    app.modal = SalaryDialog{std::move(editor)};
}

void draw_salaries_tab(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{{"Nombre"},
                                           {"Se le paga", TableColumn::whole},
                                           {"IMSS", TableColumn::whole},
                                           {"Horas", TableColumn::amount},
                                           {"Sueldo a la semana", TableColumn::amount},
                                           {"", TableColumn::amount}};
    const std::vector<PaidPerson>& people = look_up(app, list_staff_profiles);
    table_card(ui, {.columns = columns, .rows = people.size(), .roomy = true},
               [&](Ui& row, std::size_t i) { draw_salary_row(app, row, people[i]); });
}

} // namespace tendora
