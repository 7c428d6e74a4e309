/*
 * Draws what depends on app.remote: the login page, the window that asks for the PIN again, the
 * connection in the top bar and the strips with doubts and problems. The forms write their input
 * into RemoteState and leave the work to the action functions; status, login_message, needs_pin
 * and download are read from there to decide what to show. Apart from the staging of scenes, the
 * functions that take App use app.remote without checking it, so a caller must know that it is
 * set.
 */
#include "app/conexion.h"

#include "app/pagina.h"
#include "estado/remoto.h"
#include "servicios/escenas.h"
#include "servicios/remoto.h"
#include "widgets/ajustes.h"
#include "widgets/barra.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"

namespace tendora {

namespace {

constexpr TextStyle connection_style{.semi = true, .color = rgb(147, 197, 253)};
constexpr std::string_view refresh = "Actualizar";
constexpr BarButton refresh_style{.look = {rgb(40, 60, 90), color::white}};

void draw_credentials(Ui& ui, RemoteState& remote)
{
    // Decides which field gets the focus: the name while it is empty, otherwise the PIN. It is
    // taken before the name field is drawn, so both fields go by the same answer even if the first
    // letter arrives in this picture.
    const bool is_named = !remote.name_input.empty();
    form_row(ui, "Nombre:", [&](Ui& cell) {
        text_field(cell, remote.name_input,
                   {.width = 300, .pt = 20, .max_length = 60, .focus = !is_named, .name = "Nombre"});
    });
    form_row(ui, "NIP:", [&](Ui& cell) {
        pin_field(cell, remote.pin_input, {.width = 220, .focus = is_named, .name = "NIP"});
    });
}

void draw_access_key(App& app, Ui& ui)
{
    RemoteState& remote = *app.remote;
    // An empty cf_id counts as no key; once there is one, the link carries a tick. Either way it
    // only opens or closes the fields.
    if (link(ui, remote.config.cf_id.empty() ? "Llave de Cloudflare (si pide correo)" : "Llave de Cloudflare ✓")
            .clicked)
        remote.show_key_fields = !remote.show_key_fields;
    if (!remote.show_key_fields)
        return;
    access_key_fields(ui, remote.key_id_input, remote.key_secret_input);
    const Response save = action_button(ui, "Guardar llave", look::secondary, 200, 40);
    ui.reveal_when_new(save.rect, "llave");
    if (save.clicked)
        save_key_action(app);
}

void draw_remote_login_form(App& app, Ui& ui)
{
    section_heading(ui, "Entrar a los datos del negocio");
    label_wrapped(ui, "Solo administración. Se usa el mismo nombre y NIP que en el celular.",
                  {.pt = 15, .color = color::muted});
    ui.space(4);
    draw_credentials(ui, *app.remote);
    ui.space(4);
    // Enter works for the whole form, whichever field is being filled.
    if (action_button(ui, "Entrar (Enter)", look::primary, 0, 48).clicked || ui.key(Key::enter)) {
        remote_login_action(app);
        ui.context.release_focus(); // for the field that is still to be filled
    }
    error_text(ui, app.remote->login_message);
    draw_access_key(app, ui);
}

std::string describe_connection(const RemoteState& remote)
{
    return "🌐 Conectada al negocio · datos de las " + remote.data_time;
}

float width_with_button(const Ui& bar, std::string_view text)
{
    // The button and the gap before it are counted in, so comparing the text alone with the room
    // would let the button run over.
    return bar.measure(text, connection_style).x + bar.gap.x + bar_button_width(bar, refresh, refresh_style);
}

std::string fit_connection(const RemoteState& remote, const Ui& bar, float room)
{
    // The longest text that fits wins. The last one, the bare time, is returned without measuring,
    // so in a very narrow bar the result may be wider than the room.
    for (const std::string& text : {describe_connection(remote), "🌐 Datos de las " + remote.data_time})
        if (width_with_button(bar, text) <= room)
            return text;
    return "🌐 " + remote.data_time;
}

/// Whoever has looked says so; until then it would be entered twice.
void draw_doubt(Ui& ui, RemoteState& remote)
{
    const std::string doubt = describe_doubt(remote);
    if (doubt.empty())
        return;
    constexpr float button_width = 150;
    ui.panel(Ui::Side::top, 0, {.fill = rgb(30, 47, 72), .pad = {18, 8}}, [&](Ui& strip) {
        strip.row([&](Ui& row) {
            // The text wraps in what the button and the gap leave: of 900, with a gap of 8, it
            // gets 742.
            row.column({.width = row.avail().x - button_width - row.gap.x}, [&](Ui& text) {
                label_wrapped(text, doubt, {.pt = 15, .semi = true, .color = rgb(253, 186, 116)});
            });
            if (action_button(row, "Ya lo revisé", look::secondary, button_width, 38).clicked)
                remote.in_doubt.clear();
        });
    });
}

} // namespace

void draw_remote_login_page(App& app, Ui& ui)
{
    draw_page(ui, 50, [&](Ui& page) {
        page_heading(page, 46, "Se conecta a " + app.remote->config.url);
        page.space(16);
        page_card(page, 560, [&](Ui& card) { draw_remote_login_form(app, card); });
        page.space(16);
        muted_label(page, "Cada cambio se guarda en la caja del negocio. En este equipo no queda ninguna copia.");
    });
}

void draw_remote_pin_window(App& app, Ui& ui)
{
    RemoteState& remote = *app.remote;
    if (!remote.needs_pin)
        return;
    Answer answer = Answer::None;
    modal(ui, "Por seguridad, escribe tu NIP", 440, [&](Ui& body) {
        // With a status to show, a blank line takes the place of this sentence, so the field below
        // does not move.
        muted_label(body, remote.status.empty() ? "Para continuar con los datos del negocio." : " ");
        pin_field(body, remote.pin_input, {.width = 220, .focus = true, .name = "NIP"});
        error_text(body, remote.status);
        body.space(8);
        answer = form_buttons(body, "Seguir (Enter)", 180, "Salir", 120);
        if (body.key(Key::enter))
            answer = Answer::Yes;
    });
    // Acted on only after the window is drawn, because both actions concern the state that its
    // body reads by reference.
    if (answer == Answer::Yes)
        send_pin_action(app);
    else if (answer == Answer::No)
        end_remote_session(app, "");
}

float connection_width(const App& app, const Ui& bar, float room)
{
    // Chooses the text just as draw_connection does, so for the same room the width measured is
    // the width drawn.
    return width_with_button(bar, fit_connection(*app.remote, bar, room));
}

void draw_connection(App& app, Ui& bar, float room)
{
    const RemoteState& remote = *app.remote;
    const std::string text = fit_connection(remote, bar, room);
    const Rect shown = label(bar, text, connection_style).rect;
    // Only a shortened text needs the full one under the pointer.
    if (const std::string whole = describe_connection(remote); text != whole)
        hover_text(bar, shown, whole);
    // The spinner takes exactly the button's place, so nothing beside it moves; and with no button
    // there, a second download cannot be started from here.
    if (remote.download) {
        const Rect place = bar.take({bar_button_width(bar, refresh, refresh_style), bar_button_height});
        paint_spinner(bar, place.center(), connection_style.color);
        bar.report(DrawnKind::image, "Actualizando", place);
    } else if (bar_button(bar, refresh, refresh_style).clicked) {
        start_mirror_sync(app);
    }
}

void draw_connection_problem(App& app, Ui& ui)
{
    // Drawn first, so the doubt lies above the problem when both are there.
    draw_doubt(ui, *app.remote);
    const std::string& problem =
        hold_still(ui, app.remote->needs_pin ? "" : app.remote->status); // else that window says it
    if (!problem.empty())
        ui.panel(Ui::Side::top, 0, {.fill = rgb(30, 47, 72), .pad = {18, 8}},
                 [&](Ui& strip) { label_wrapped(strip, problem, {.pt = 15, .color = rgb(253, 186, 116)}); });
}

void stage_connection_scenes(App& app)
{
    const bool connected = scene_wanted("TENDORA_CONECTADA");
    if (!connected && !scene_wanted("TENDORA_CONECTAR"))
        return;
    // With a remote set, the top bar shows the connection instead of the phones' page. The login
    // scene also takes the user away, whereas the connected one keeps the user and fills in a
    // session and a time for the data.
    RemoteState& remote = app.remote.emplace(RemoteConfig{.url = "https://caja.minegocio.example"});
    app.notice_hub.reset();
    if (scene_wanted("TENDORA_CONECTAR"))
        app.user.reset();
    if (connected) {
        remote.cookie = "tnw_sesion=muestra";
        remote.data_time = "19:58";
        remote.last_sync = app.picture.value_or(0);
    }
}

} // namespace tendora
