/*
 * Asks on the first start whether this computer is the till or connects to it, and keeps the
 * answer in the data folder. Both buttons go through start_as, which writes the choice by way of
 * choose_till or choose_connection and then starts the program again. What goes wrong comes back
 * as text, kept in App::install and shown in the card it belongs to. The two cards are drawn side
 * by side, and the left one is fitted to the height of the right one.
 */
#include "app/instalacion.h"

#include "actualizacion/actualizacion.h"
#include "actualizacion/relevo.h"
#include "app/pagina.h"
#include "comun/archivos.h"
#include "comun/texto.h"
#include "plataforma/carpeta_datos.h"
#include "plataforma/reinicio.h"
#include "remoto/conexion.h"
#include "widgets/kit.h"

#include <algorithm>

namespace tendora {

namespace {

AppError not_saved(const AppError& error)
{
    return make_invalid_error("No se pudo guardar: " + error.text);
}

/// Comes back only with what went wrong.
std::string start_as(App& app, Result<void> (*choose)(const App&))
{
    // In a picture the buttons do nothing: no file is written and the program is not started
    // again.
    if (app.mode == Mode::Screenshot)
        return "";
    // The choice has to be on disk before the restart, since what is in memory does not outlive
    // it.
    if (const Result<void> chosen = choose(app); !chosen)
        return display_app_error(chosen.error());
    if (app.update.on_trial) // else the new start would take the trial for dead
        leave_trial(app.update.running, false);
    return display_app_error(restart_program());
}

void describe_choice(Ui& card, std::string_view heading, std::string_view text)
{
    section_heading(card, heading);
    label_wrapped(card, text, {.color = color::muted});
    card.space(4);
}

/// Fills the card down to where its neighbour has its button.
void draw_emblem(Ui& card, float bottom)
{
    constexpr float radius = 52;
    const float top = card.take({}).min.y + card.gap.y;
    // The gap is taken off so that the button below begins at bottom. With top 200, gap 8 and
    // bottom 400 the room is 192 high; with bottom 0 the sum is negative and the circle's own 104
    // is used.
    const Rect room = card.take({card.avail().x, std::max(bottom - top - card.gap.y, 2 * radius)});
    card.fill_circle(room.center(), radius, color::light_blue);
    card.paint_centered(room, icon_text(card, icon::cart), {.pt = 40, .color = color::primary});
}

void draw_register_choice(App& app, Ui& card, float buttons_top)
{
    describe_choice(card, "En la caja del negocio",
                    "Aquí se guardan todos los datos: ventas, inventario, cortes y pagos. Solo debe haber una.");
    draw_emblem(card, buttons_top);
    if (action_button(card, "Es la caja del negocio", look::primary, 0, 52).clicked)
        app.install.till_error = start_as(app, choose_till);
    error_text(card, app.install.till_error);
}

/// Returns where its button begins.
float draw_connect_choice(App& app, Ui& card)
{
    InstallForm& form = app.install;
    describe_choice(card, "En otra computadora",
                    "Se conecta por internet a la caja del negocio para consultar y modificar los datos. No guarda "
                    "nada en este equipo.");
    label(card, "Dirección de la página del negocio:", {.pt = 15});
    const Response address = text_field(
        card, form.address, {.width = 0, .submits = true, .hint = "Ej. caja.minegocio.com", .name = "Dirección"});
    label(card, "Si Cloudflare pide correo, la llave de servicio:", {.pt = 15});
    access_key_fields(card, form.key_id, form.key_secret);
    // Stands above the button, so an error that appears moves the button down and with it the
    // position returned to the other card.
    error_text(card, form.error);
    card.space(4);
    const Response connect = action_button(card, "Conectar al negocio", look::secondary, 0, 52);
    if (connect.clicked || address.submitted)
        form.error = start_as(app, choose_connection);
    return connect.rect.min.y;
}

void draw_choices(App& app, Ui& ui)
{
    // The left card is drawn before the right one has been laid out, so it uses the position
    // remembered from the last drawing. If that proves wrong, another drawing is asked for, until
    // both agree.
    float& buttons_top = ui.context.mem<float>(ui.id);
    const float assumed = buttons_top;
    side_by_side(
        ui, [&](Ui& side) { wide_card(side, [&](Ui& card) { draw_register_choice(app, card, assumed); }); },
        [&](Ui& side) { wide_card(side, [&](Ui& card) { buttons_top = draw_connect_choice(app, card); }); });
    if (buttons_top != assumed)
        ui.context.draw_again();
}

} // namespace

Result<void> choose_till(const App& app)
{
    const Result<void> written = write_file(app.data_dir / till_marker, "caja");
    return written ? written : std::unexpected(not_saved(written.error()));
}

Result<void> choose_connection(const App& app)
{
    constexpr std::size_t shortest_address = 4;
    const InstallForm& form = app.install;
    // "a.mx" just passes, "a.b" is too short and "localhost" has no dot. Trimming serves only this
    // measurement: the address is written as it was typed.
    if (trim(form.address).size() < shortest_address || !form.address.contains('.'))
        return invalid("Escribe la dirección de la página del negocio.");
    const Result<void> written = write_remote_config(app.data_dir, {form.address, form.key_id, form.key_secret});
    return written ? written : std::unexpected(not_saved(written.error()));
}

void draw_install_choice(App& app, Ui& ui)
{
    draw_page(ui, 50, [&](Ui& page) {
        label(page, "Tendora", {.pt = 46, .semi = true, .color = color::primary});
        page.space(16);
        label(page, "¿Dónde se está instalando?", {.pt = 26, .semi = true});
        page.space(16);
        page.column({.width = 760}, [&](Ui& choices) { draw_choices(app, choices); });
    });
}

} // namespace tendora
