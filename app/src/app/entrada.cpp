/*
 * Draws the entrance to the till: a form that creates the first administrator when the store has
 * no users, and otherwise the tiles of staff with a PIN field. What is typed lives in
 * app.first_run and app.login between frames. Both ways in set app.user and then call
 * handle_login_success, which loads the shift, opens the sales screen and decides what to ask for
 * next. Errors are kept in the forms and drawn beneath their buttons.
 */
#include "app/entrada.h"

#include "app/pagina.h"
#include "comun/fechas.h"
#include "comun/nip.h"
#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/base/lecturas.h"
#include "db/usuarios/usuarios.h"
#include "servicios/cajon.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "servicios/turno.h"
#include "widgets/campos.h"
#include "widgets/fichas.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <cmath>

namespace tendora {

namespace {

std::string greet(const User& user)
{
    return fmt::format("{}, {}", user.male ? "Bienvenido" : "Bienvenida", user.name);
}

/// What every login does, once `app.user` is set.
void handle_login_success(App& app, std::size_t pin_digits)
{
    // Needs app.user to be set; an empty one must not get this far.
    const User& user = *app.user;
    // Wipes the whole form, with the chosen person, the error and the inactivity notice. The
    // length of the PIN therefore comes in as a parameter.
    app.login = {};
    app.last_activity.reset();
    (void)write_audit(app.db, user.id, "entrada", user.name); // no reason to keep them out

    reload_shift(app);
    // Relies on the reload just above: without an open shift the opening cash is asked for, and
    // the drawer is offered for counting it.
    app.shift_prompt = !app.shift;
    app.shift_start = {};
    if (app.shift_prompt)
        ask_to_open_drawer(app, "Para contar el dinero inicial.");
    go_to_screen(app, Screen::Cobrar);
    set_status(app, greet(user));
    announce_recovered_ticket(app);
    // Only the length is compared, and only for administrators: if the minimum were 6, one who
    // came in with 4 digits would have to change it.
    app.must_change_pin = user.is_admin() && pin_digits < pin_length(user.role).fewest;
}

// On a mismatch or a refused user the form keeps what was typed and shows the error. Only success
// empties it.
void create_first_admin(App& app)
{
    FirstRunForm& form = app.first_run;
    if (form.pin != form.pin_again) {
        form.error = "Los NIP no coinciden.";
        return;
    }
    // The acting user is empty, since nobody exists yet who could create this one.
    const Result<Id> id = create_user(app.db, {}, form.admin_name, form.pin, "admin");
    if (!id) {
        form.error = display_app_error(id.error());
        return;
    }
    // A view into the form's text, so it must be used before the form is emptied below. A name of
    // blanks only becomes "Tendora".
    const std::string_view business = trim(form.business_name);
    (void)set_business_name(app.db, business.empty() ? "Tendora" : business); // both can be set again later
    if (const auto admin = find_user(app.db, *id); admin && *admin)
        (void)set_user_male(app.db, **admin, *id, form.male);
    reload_settings(app);
    // Read again after the gender is stored, because the greeting depends on it.
    app.user = find_user(app.db, *id).value_or(std::nullopt);
    // Taken before the next line empties the form.
    const std::size_t pin_digits = form.pin.size();
    form = {};
    if (app.user)
        handle_login_success(app, pin_digits);
}

void draw_first_admin_fields(Ui& ui, FirstRunForm& form)
{
    constexpr float name_width = 280;
    constexpr float pin_width = 200;
    constexpr float pt = 20; // as in the PIN fields
    form_row(ui, "Nombre del negocio:", [&](Ui& cell) {
        const Response field =
            text_field(cell, form.business_name, {.width = name_width, .pt = pt, .name = "Nombre del negocio"});
        // Asks for the focus once and lowers the flag; asking in every frame would keep pulling
        // the cursor back to this field.
        if (std::exchange(form.focus, false))
            cell.context.request_focus(field.id);
    });
    form_row(ui, "Tu nombre:", [&](Ui& cell) {
        text_field(cell, form.admin_name, {.width = name_width, .pt = pt, .name = "Tu nombre"});
    });
    form_row(ui, "Género:", [&](Ui& cell) {
        constexpr std::string_view genders[] = {"Mujer", "Hombre"};
        // The position in `genders` is the value: 0 is false and 1 is true for `male`, so the two
        // words cannot be swapped alone.
        if (const std::optional<int> chosen = radio_buttons(cell, form.male, genders))
            form.male = *chosen == 1;
    });
    form_row(ui, fmt::format("NIP ({} números o más):", pin_length("admin").fewest),
             [&](Ui& cell) { pin_field(cell, form.pin, {.width = pin_width, .name = "NIP"}); });
    form_row(ui, "Repite el NIP:", [&](Ui& cell) {
        pin_field(cell, form.pin_again, {.width = pin_width, .name = "Repite el NIP"});
    });
}

void draw_first_admin_panel(App& app, Ui& ui)
{
    draw_page(ui, 60, [&](Ui& page) {
        label(page, "Tendora", {.pt = 44, .semi = true, .color = color::primary});
        label(page, "Te damos la bienvenida. Vamos a preparar tu punto de venta.", {.pt = 19});
        page.space(16);
        page_card(page, 560, [&](Ui& card) {
            draw_first_admin_fields(card, app.first_run);
            card.space(8);
            if (action_button(card, "Comenzar", look::primary, 0, 48).clicked || card.key(Key::enter))
                create_first_admin(app);
            error_text(card, app.first_run.error);
        });
    });
}

constexpr TextStyle person_name{.pt = 18, .semi = true};
constexpr float person_margin = 16;
constexpr float person_line = 24;

/// One for all, as the longest name wants it. Full names take several lines.
Vec person_size(const Ui& ui, std::span<const User> staff)
{
    constexpr float narrowest = 170;
    constexpr float widest = 296; // three fill the wide card
    constexpr float without_name = 40;
    Vec size{narrowest, 0};
    for (const User& user : staff) {
        // Text width rounded up plus both margins: a name 200.4 wide wants 201 + 32 = 233. The
        // result is held between 170 and 296.
        const float wanted = std::ceil(ui.measure(user.name, person_name).x) + 2 * person_margin;
        const auto lines = break_name(ui, user.name, person_name, widest - 2 * person_margin);
        size.x = std::max(size.x, std::min(wanted, widest));
        // The name with the most lines sets the height for all: two lines give 40 + 2 * 24 = 88.
        size.y = std::max(size.y, without_name + person_line * static_cast<float>(lines.size()));
    }
    return size;
}

/// The name's lines and the role, as one block in the middle.
void paint_person(Ui& ui, Rect tile, const User& user, Color ink)
{
    constexpr float role_height = 22;
    // One more than the 264 that person_size allows in the widest tile, so that rounding does not
    // break a name into more lines than the height was made for.
    std::vector<std::string> lines = break_name(ui, user.name, person_name, tile.width() - 2 * person_margin + 1);
    const float height = person_line * static_cast<float>(lines.size()) + role_height;
    // The first line starts half the block above the centre: two lines and the role are 48 + 22 =
    // 70 high, so 35 above it.
    Rect line = Rect::at({tile.min.x, tile.center().y - height / 2}, {tile.width(), person_line});
    for (const std::string& text : lines) {
        ui.paint_centered(line, text, {.pt = person_name.pt, .semi = true, .color = ink});
        line = line.moved({0, person_line});
    }
    // After the loop `line` lies just below the last line of the name, which is where the role
    // goes.
    ui.paint_centered(Rect::at(line.min, {tile.width(), role_height}), role_word(user), {.pt = 15, .color = ink});
}

void draw_person(Ui& ui, Vec size, const User& user, LoginForm& login)
{
    constexpr float radius = 8;
    const bool selected = login.selected_user == user.id;
    const Rect rect = ui.take(size);
    // The id comes from the user and not from the place in the row, so focus stays with the person
    // if the list changes.
    const Response button = ui.sense(rect, ui.child(static_cast<std::uint64_t>(user.id)));
    ui.report(DrawnKind::button, user.name, button, true, selected);

    ui.fill(rect, selected ? color::primary : color::light, radius);
    if (!selected)
        ui.stroke(rect, button.hovered ? color::hover_border : color::border, radius);
    if (button.focused)
        ui.stroke(rect.expanded(-2), selected ? color::white : color::primary, radius - 2, 2);
    paint_person(ui, rect, user, selected ? color::white : color::dark);

    // Choosing somebody drops the last error and sends the cursor to the PIN field, which
    // draw_login_card draws later in the same frame.
    if (button.clicked) {
        login.selected_user = user.id;
        login.error.clear();
        login.focus = true;
    }
}

void draw_login_pin(Ui& ui, LoginForm& login)
{
    ui.row([&](Ui& row) {
        label(row, "NIP:", {.pt = 20});
        const Response field = pin_field(row, login.pin, {.width = 220, .focus = true, .name = "NIP"});
        if (std::exchange(login.focus, false))
            row.context.request_focus(field.id);
    });
}

void login_with_pin(App& app)
{
    LoginForm& login = app.login;
    if (!login.selected_user) {
        login.error = "Elige tu nombre.";
        return;
    }
    // Has three outcomes: an error when the check itself could not be done, an empty user when the
    // PIN is wrong, and the user when it is right.
    auto user = verify_pin(app.db, *login.selected_user, login.pin);
    if (!user) {
        login.error = display_app_error(user.error());
        return;
    }
    // Counted before the PIN is cleared, and without blanks around it, as handle_login_success
    // compares this length with the minimum.
    const std::size_t pin_digits = trim(login.pin).size();
    // Cleared whether the PIN was right or wrong. After an error it stays in the field, so the
    // person can simply try again.
    login.pin.clear();
    if (!*user) {
        login.error = "NIP incorrecto.";
        login.focus = true;
        return;
    }
    app.user = std::move(*user);
    handle_login_success(app, pin_digits);
}

void draw_login_card(App& app, Ui& ui)
{
    LoginForm& login = app.login;
    // Stays up through failed attempts, until a login resets the form.
    if (login.inactivity_notice) {
        caution_text(ui, fmt::format("La caja se bloqueó porque no se usó en {} minuto{}. El ticket en curso sigue "
                                     "guardado.",
                                     app.settings.lock_minutes, app.settings.lock_minutes == 1 ? "" : "s"));
        ui.space(4);
    }
    section_heading(ui, "¿Quién va a usar la caja?");
    ui.space(4);
    const auto& staff = remembered(app.db, list_active_staff);
    if (staff)
        ui.row({.wrap = true}, [&](Ui& people) {
            const Vec size = person_size(people, *staff);
            for (const User& user : *staff)
                draw_person(people, size, user, login);
        });
    else
        error_text(ui, display_app_error(staff.error()));
    ui.space(8);
    draw_login_pin(ui, login);
    ui.space(4);
    if (action_button(ui, "Entrar (Enter)", look::primary, 0, 48).clicked || ui.key(Key::enter))
        login_with_pin(app);
    // Drawn after the button is handled, so an error from this attempt shows in the same frame.
    error_text(ui, login.error);
}

std::string describe_shift(const std::optional<Shift>& shift)
{
    if (!shift)
        return "No hay turno abierto: al entrar se registra el dinero inicial.";
    return fmt::format("Turno abierto por {} desde {}", shift->opener, timestamp_to_display(shift->opened_at));
}

/// Wider for many people or long names, or "Entrar" would lie below the edge of a low window.
float login_card_width(const Ui& ui, App& app)
{
    constexpr float narrow = 600;
    constexpr float wide = 940;
    constexpr std::size_t most_rows = 2;
    const auto& staff = remembered(app.db, list_active_staff);
    if (!staff)
        return narrow;
    // How many tiles fit in a row of the narrow card, rounded down. With tiles of 170 and a gap of
    // 8, 600 / 178 gives 3, so a seventh person widens the card; with tiles of 296 only one fits,
    // and the third person does.
    const auto beside_each_other = static_cast<std::size_t>(narrow / (person_size(ui, *staff).x + ui.gap.x));
    return staff->size() > most_rows * beside_each_other ? wide : narrow;
}

void draw_login_panel(App& app, Ui& ui)
{
    draw_page(ui, 50, [&](Ui& page) {
        page_heading(page, 46, app.settings.business_name);
        page.space(16);
        page_card(page, login_card_width(page, app), [&](Ui& card) { draw_login_card(app, card); });
        page.space(16);
        muted_label(page, describe_shift(look_up_quietly(app, get_open_shift)));
    });
}

} // namespace

void draw_entrance(App& app, Ui& ui)
{
    // A store that cannot be read just now is no new shop.
    const auto& users = remembered(app.db, count_users);
    if (users && *users == 0)
        draw_first_admin_panel(app, ui);
    else
        draw_login_panel(app, ui);
}

} // namespace tendora
