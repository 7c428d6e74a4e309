/*
 * Edits or creates one user on the form kept in app.users.editor. In each frame what the database
 * now holds is taken into the form, the fields are drawn, and only then are saving or deleting
 * carried out. An id of 0 marks a new user and decides on the wording, the fields on offer and the
 * call that stores. If something fails, the form stays open with its error; otherwise the editor
 * is reset.
 */
#include "usuarios/editor.h"

#include "comun/nip.h"
#include "db/pagos/pendientes.h"
#include "db/usuarios/usuarios.h"
#include "estado/seguir.h"
#include "estado/usuarios.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"

#include <fmt/format.h>

namespace tendora {
namespace {

constexpr std::size_t longest_name = 40;

Result<void> store_user(App& app, UserForm& form)
{
    // Checked before anything is written, so a mistyped NIP leaves no half-made user.
    if (form.pin != form.pin_again)
        return invalid("Los NIP no coinciden.");
    const User actor = get_acting_user(app);
    User& user = form.user;
    if (user.id == 0) {
        const Id id = TRY(create_user(app.db, actor, user.name, form.pin, user.role));
        user.id = id; // should the next step fail, saving again makes no second user
    } else {
        const auto new_pin = form.pin.empty() ? std::nullopt : std::optional(form.pin);
        const UserChanges changes{.name = user.name, .new_pin = new_pin, .role = user.role, .active = user.active};
        TRY(update_user(app.db, actor, user.id, changes));
    }
    // Neither call above takes this setting, so it is stored for both cases in a step of its own.
    return set_user_male(app.db, actor, user.id, user.male);
}

void follow_stored_user(UserForm& form, const User& now)
{
    follow_row(form.user.name, form.stored.name, now.name);
    follow_row(form.user.role, form.stored.role, now.role);
    follow_row(form.user.active, form.stored.active, now.active);
    follow_row(form.user.male, form.stored.male, now.male);
    // Comes last: the calls above still need the row as it was last seen.
    form.stored = now;
}

/// These two return whether the editor's work is done.
bool save_edited(App& app, UserForm& form)
{
    // Both are read before store_user, which gives a new user its id; afterwards the creation
    // would be reported as "Usuario guardado."
    const bool is_new = form.user.id == 0;
    const bool leaves = !is_new && form.stored.active && !form.user.active;
    const Result<void> stored = store_user(app, form);
    if (stored && leaves)
        set_status(app, name_unpaid_wages(app.db, form.user.id, "Usuario guardado."));
    else if (stored)
        set_status(app, is_new ? "Usuario creado." : "Usuario guardado.");
    else {
        form.error = display_app_error(stored.error());
        app.status.reset(); // "guardado", of an earlier time
    }
    return stored.has_value();
}

bool delete_edited(App& app, UserForm& form)
{
    // False is success too: with movements on record the user is only deactivated, and the editor
    // closes just as after a real deletion.
    const Result<bool> deleted = delete_user(app.db, get_acting_user(app), form.user.id);
    if (!deleted)
        form.error = display_app_error(deleted.error());
    else if (*deleted)
        set_status(app, "Usuario borrado. Puedes recuperarlo desde la papelera.");
    else
        set_status(app, name_unpaid_wages(app.db, form.user.id,
                                          "El usuario tiene movimientos registrados, así que se desactivó en "
                                          "lugar de borrarse."));
    return deleted.has_value();
}

void draw_person_fields(Ui& ui, UserForm& form)
{
    User& user = form.user;
    form_row(ui, "Nombre:", [&](Ui& cell) {
        const Response field =
            text_field(cell, user.name, {.width = 0, .max_length = longest_name, .name = "Nombre"});
        // The flag is cleared in the first frame, or the name of a new user would take the focus
        // back in every later one.
        if (std::exchange(form.just_opened, false) && user.id == 0)
            cell.context.request_focus(field.id);
    });
    form_row(ui, "Tipo de usuario:", [&](Ui& cell) {
        const std::string_view roles[]{role_word({.role = "empleada", .male = user.male}),
                                       role_word({.role = "admin", .male = user.male})};
        if (const std::optional<int> chosen = radio_buttons(cell, user.is_admin(), roles))
            user.role = *chosen == 1 ? "admin" : "empleada";
    });
    form_row(ui, "Cómo se le nombra:", [&](Ui& cell) {
        static constexpr std::string_view genders[]{"Femenino", "Masculino"};
        if (const std::optional<int> chosen = radio_buttons(cell, user.male, genders))
            user.male = *chosen == 1;
    });
}

void draw_access_fields(Ui& ui, UserForm& form)
{
    constexpr float pin_width = 150;
    const bool is_new = form.user.id == 0;
    // Taken from the role on the form, not the stored one, so switching it changes the note in the
    // same frame.
    const PinLength length = pin_length(form.user.role);
    const std::string note = fmt::format("{} a {} números", length.fewest, length.most);
    form_row(ui, "NIP:", {.note = note}, [&](Ui& cell) {
        pin_field(cell, form.pin, {.width = pin_width, .hint = is_new ? "" : "No cambia", .name = "NIP"});
    });
    form_row(ui, "Repite el NIP:", [&](Ui& cell) {
        pin_field(cell, form.pin_again, {.width = pin_width, .name = "Repite el NIP"});
    });
    // create_user takes no such flag, so the choice is there for stored users alone.
    if (!is_new)
        form_row(ui, "Activo:", [&](Ui& cell) { check_box(cell, "Puede entrar a la caja", form.user.active); });
}

} // namespace

void draw_user_editor(App& app, Ui& ui)
{
    UserForm& form = *app.users.editor;
    if (const std::optional<User>& now = look_up(app, find_user, form.user.id))
        follow_stored_user(form, *now);
    Answer answer = Answer::None;
    bool deletes = false;
    wide_card(ui, [&](Ui& card) {
        label(card, form.user.id == 0 ? "Nuevo usuario" : "Editar usuario", {.pt = 22, .semi = true});
        draw_person_fields(card, form);
        draw_access_fields(card, form);
        error_text(card, form.error);
        answer = save_close_buttons(card);
        // Returns from the card's function only: a new user gets no delete button, but the answer
        // is still acted on below.
        if (form.user.id == 0)
            return;
        separator(card);
        deletes = delete_button(card, "Borrar usuario",
                                "¿Borrar este usuario? Si ya tiene movimientos registrados, solo se desactiva "
                                "para no perder el historial.",
                                form.confirm_delete);
    });
    // The reset waits until here because form refers into the editor and is gone afterwards. "No"
    // closes without storing anything; a failed save or deletion returns false and keeps the form
    // open.
    if (answer == Answer::No || (answer == Answer::Yes && save_edited(app, form)) ||
        (deletes && delete_edited(app, form)))
        app.users.editor.reset();
}

} // namespace tendora
