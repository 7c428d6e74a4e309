/*
 * Draws the list of users beside the card that edits one of them. Both sides share
 * `app.users.editor`: a click on a row or on the button for a new user fills it through
 * `open_form`, its presence opens the side panel, and its user id marks the chosen row. The list
 * is drawn first, so the card may find another user there than the panel was opened for.
 */
#include "usuarios/pantalla.h"

#include "db/base/conteos.h"
#include "estado/usuarios.h"
#include "servicios/formularios.h"
#include "servicios/lectura.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"
#include "usuarios/editor.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

namespace tendora {
namespace {

enum Column { Name, Role, State };
constexpr TableColumn columns[]{{"Nombre"}, {"Tipo", TableColumn::whole}, {"Estado", TableColumn::whole}};

SortKey sort_key(const User& user, int column)
{
    // Active users get 0 and the others 1, so an ascending order lists the active ones first.
    if (column == State)
        return user.active ? 0 : 1;
    return sort_text_key(column == Role ? role_word(user) : user.name);
}

void draw_user_row(App& app, Ui& row, const User& user)
{
    std::optional<UserForm>& editor = app.users.editor;
    if (selectable_row(row, user.name, editor && editor->user.id == user.id).clicked)
        open_form(app, editor, {.user = user});
    const Color text = user.active ? color::dark : color::muted;
    name_cell(row, user.name, {.color = user.active ? color::primary : color::muted});
    label(row, role_word(user), {.color = text});
    label(row, user.active ? "Activo" : "Desactivado", {.color = text});
}

void draw_user_list(App& app, Ui& ui)
{
    UsersState& state = app.users;
    // A vector of its own, because sorting reorders it in place; `users[i]` below is then the row
    // at place i after sorting.
    std::vector<User> users = look_up(app, list_users);
    sort_rows(users, state.table_sort, sort_key);
    list_header(ui, screen_name(Screen::Usuarios), remembered(app.db, describe_user_counts));
    if (action_button(ui, "+ Nuevo usuario", look::primary, 200).clicked)
        open_form(app, state.editor, {});
    table_card(ui, {.columns = columns, .rows = users.size(), .sort = &state.table_sort},
               [&](Ui& row, std::size_t i) { draw_user_row(app, row, users[i]); });
}

} // namespace

void draw_users_screen(App& app, Ui& ui)
{
    std::optional<UserForm>& editor = app.users.editor;
    // Built before the list is drawn: `of` keeps the id from the start of the pass, and
    // `draw_editor` compares with it to notice a click that swapped the user.
    const DetailPanel panel{
        .width = 580, .least_width = 492, .open = editor.has_value(), .of = editor ? editor->user.id : 0};
    const auto draw_editor = [&](Ui& side) {
        draw_user_editor(app, side);
        // The list has just put it in the place of another: its own fields come with the next pass.
        if (editor && editor->user.id != panel.of)
            editor->just_opened = true;
    };
    list_and_detail(ui, panel, [&](Ui& list) { draw_user_list(app, list); }, draw_editor);
}

} // namespace tendora
