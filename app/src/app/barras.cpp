/*
 * Draws the strips above and below the screens and ends the message shown in the lower one. Both
 * strips fill their right end first, and the left end is fitted to what remains, so texts are
 * shortened or left out according to the room measured at that moment. Clicks are acted on in the
 * same pass that draws the button. What is shown lives in App: the status message and the sale's
 * undo snapshot outlast the picture, and expire_status clears the two together.
 */
#include "app/barras.h"

#include "app/celular.h"
#include "app/conexion.h"
#include "app/salida.h"
#include "avisos/notas.h"
#include "avisos/resumen.h"
#include "comun/fechas.h"
#include "db/caja/caja.h"
#include "estado/remoto.h"
#include "estado/venta.h"
#include "servicios/actualizacion.h"
#include "servicios/calculadora.h"
#include "servicios/efectivo.h"
#include "servicios/impresion.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "widgets/barra.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr Color pale = rgb(196, 207, 222);

void draw_logout_button(App& app, Ui& ui)
{
    constexpr std::string_view name = "Cerrar sesión";
    if (bar_button(ui, icon_text(ui, icon::exit, name),
                   {.look = {rgb(255, 255, 255, 16), color::white}, .name = name})
            .clicked)
        request_logout(app);
}

void draw_calculator_button(App& app, Ui& ui)
{
    constexpr float drop = 14;
    CalculatorWindow& calculator = app.calculator;
    const Response button = icon_button(ui, icon::calculator, "Calculadora", calculator.open);
    ui.hint(button, calculator.open ? "Cerrar calculadora" : "Calculadora");
    if (!button.clicked)
        return;
    // The place is written before the toggle: 14 below the button's lower right corner, wherever
    // the calculator stood before.
    calculator.position = button.rect.max + Vec{0, drop};
    calculator.above_position = false;
    toggle_calculator(app, ui.context);
}

/// From the right edge leftward, like everything at this end of the bar.
void draw_toolbar(App& app, Ui& ui)
{
    if (app.screen == Screen::Cobrar && get_acting_user(app).is_admin()) {
        const Response drawer = icon_button(ui, icon::unlock, "Abrir cajón", false);
        ui.hint(drawer, "Abrir cajón");
        // The click opens nothing here: it only sets the reason to an empty text.
        if (drawer.clicked)
            app.drawer_reason = "";
    }
    if (app.screen == Screen::Cobrar || app.screen == Screen::Caja)
        draw_calculator_button(app, ui);
}

/// Whole where there is room for it. It never reaches the program's own name at the other end.
void draw_name(Ui& ui, std::string_view name, Color ink)
{
    constexpr float program_name = 112;
    constexpr float shop_and_page = 270;
    // With less than 152 available the floor of 40 applies, so the width given to the label never
    // reaches zero or below.
    const float room = std::max(ui.avail().x - program_name, 40.f);
    // With 700 available, room is 588 and wanted 318, which is what the name may take. With 300
    // available, room is 188 and wanted is raised to 220, so the smaller 188 decides below.
    const float wanted = std::clamp(room - shop_and_page, 220.f, 340.f);
    label(ui, name, {.semi = true, .color = ink, .fit = std::min(room, wanted)});
}

void draw_authorization(App& app, Ui& ui)
{
    // An authorization is shown only on the screen it was given for. On another screen it is left
    // as it is, not ended.
    if (!app.temp_auth || app.temp_auth->screen != app.screen)
        return;
    // The name is copied into this text before the button is drawn, because a click resets
    // temp_auth and the label below still needs it.
    const std::string authorizer = "Autorizó: " + app.temp_auth->admin.name;
    if (bar_button(ui, "Terminar autorización", {}).clicked) {
        app.temp_auth.reset();
        go_to_screen(app, Screen::Cobrar);
    }
    draw_name(ui, authorizer, color::amber);
}

void draw_user_menu(App& app, Ui& ui)
{
    // app.user must be set. The copy keeps the labels below independent of what the buttons do to
    // app.user when they are clicked.
    const User user = *app.user;
    // The calls run from the edge inward: logout stands outermost, and the name comes last because
    // it is fitted to what the others have left.
    draw_logout_button(app, ui);
    draw_notify_admin_button(app, ui);
    draw_toolbar(app, ui);
    draw_authorization(app, ui);
    label(ui, role_word(user), {.pt = 15, .color = pale});
    draw_name(ui, user.name, color::white);
}

void draw_shop(const App& app, Ui& ui, float room)
{
    constexpr float narrowest_part = 100; // less of it says nothing
    const std::string& name = app.settings.business_name;
    // A name 60 wide needs a room of 60 and is then whole; one 300 wide is cut to fit, but from a
    // room of 100 on. A negative room shows nothing.
    if (room >= std::min(narrowest_part, ui.measure(name).x))
        label(ui, name, {.color = pale, .fit = room});
}

/// Where the room is short, the shop's name gives way to the connection or the address, and then that to a word.
void draw_shop_and_page(App& app, Ui& ui, float whole_room)
{
    constexpr float between = 8;
    if (app.remote) {
        const float room = whole_room - 2 * between;
        // draw_connection below must get the same room as connection_width here: both choose the
        // text by it, and a different value could make the drawn text wider than the space kept
        // for it.
        draw_shop(app, ui, room - connection_width(app, ui, room) - 2 * between);
        ui.space(between);
        return draw_connection(app, ui, room);
    }
    std::optional<PageLabel> page = describe_page(app, ui);
    // Reads the label anew at each call, so the checks below measure whichever text is current;
    // without a label the width is 0 and the shop gets the whole room.
    const auto page_width = [&] { return page ? page_label_width(ui, *page) + 4 * between : 0; };
    // First the full label is tried, then the short one with its text moved into the hint, and if
    // that is still too wide, none at all.
    if (page && page_width() > whole_room)
        page = PageLabel{"📱 Celular", page->text + "\n" + page->hint, page->is_failure};
    if (page_width() > whole_room)
        page.reset();
    draw_shop(app, ui, whole_room - page_width());
    if (!page)
        return;
    ui.space(between);
    draw_page_label(app, ui, *page);
}

/// Between the program's name and the user's.
void draw_middle(App& app, Ui& ui)
{
    constexpr std::string_view advice = "Se recomienda hacer un retiro";
    constexpr BarButton style{.look = look::notice, .name = advice, .semi = true};
    constexpr float around = 28;
    const float room = ui.avail().x;
    const AlertSummary* const alerts = look_up_alerts(app);
    // A null summary is treated like one without the advice.
    if (!alerts || !alerts->too_much_cash)
        return draw_shop_and_page(app, ui, room);
    // If the full button is 250 wide, it needs 278: a room of 278 keeps the sentence, one of 277
    // gets the single word.
    const std::string_view text = bar_button_width(ui, advice, style) + around <= room ? advice : "Retiro";
    const float rest = room - bar_button_width(ui, text, style) - around;
    draw_shop_and_page(app, ui, rest);
    // A negative rest means that not even the short button fits, so it is left out.
    if (rest < 0)
        return;
    ui.space(8);
    if (bar_button(ui, text, style).clicked)
        open_withdrawal_dialog(app);
}

/// No higher than the bar: the screen must not move under the pointer when it appears.
void draw_undo_button(App& app, Ui& ui)
{
    const std::string_view offer = name_undo(app);
    if (!offer.empty() && small_button(ui, fmt::format("Deshacer: {} (Ctrl+Z)", offer)).clicked)
        apply_undo(app);
}

/// A message is only there for some seconds: meanwhile the shift gives way to it.
void draw_shift(App& app, Ui& ui)
{
    constexpr float narrowest = 96; // "Turno 1284"
    constexpr float between = 40;
    const std::optional<Shift>& shift = look_up_quietly(app, get_open_shift); // a phone may have closed it
    if (!shift) {
        label(ui, "Sin turno abierto", {.semi = true, .color = color::red});
        return;
    }
    const float message = app.status ? ui.measure(app.status->text, {.semi = true}).x + between : 0;
    // With 500 available and a message 300 wide, 340 are set aside and the shift gets 160. The
    // floor keeps room for its number however long the message is.
    const float room = std::max(ui.avail().x - message, narrowest);
    const std::string number = fmt::format("Turno {}", shift->id);
    const std::string whole =
        fmt::format("{} · abrió {} · {}", number, shift->opener, timestamp_to_display(shift->opened_at));
    label(ui, ui.measure(whole).x <= room ? whole : number, {.fit = room});
}

} // namespace

void draw_top_bar(App& app, Ui& ui)
{
    ui.panel(Ui::Side::top, top_bar_height, {.fill = color::navy, .pad = {18, 8}}, [&](Ui& panel) {
        panel.row({.height = bar_button_height}, [&](Ui& bar) {
            bar.right_side([&](Ui& end) { draw_user_menu(app, end); });
            label(bar, "Tendora", {.pt = 24, .semi = true, .color = color::white});
            bar.space(6);
            draw_middle(app, bar);
        });
    });
}

void draw_status_bar(App& app, Ui& ui)
{
    ui.panel(Ui::Side::bottom, 0, {.fill = color::white, .pad = {18, 2}, .line = color::border}, [&](Ui& panel) {
        panel.row({.height = 36}, [&](Ui& bar) {
            bar.right_side([&](Ui& end) {
                draw_status_clock(end);
                draw_print_failure_note(app, end);
                draw_undo_button(app, end);
            });
            draw_shift(app, bar);
            if (app.status) {
                separator(bar);
                label(
                    bar, app.status->text,
                    {.semi = true, .color = app.status->is_error ? color::red : color::green, .fit = to_the_edge});
            }
            draw_update_note(app, bar);
        });
    });
}

void expire_status(App& app, Ui& ui)
{
    // A message that comes with something to undo stays longer, since the offer ends with it.
    const double shown_for = app.sale.undo_snapshot ? 10 : 6; // seconds
    if (!app.status || app.mode == Mode::Screenshot)
        return;
    const double now = ui.context.now();
    // The time starts with the first call that finds the message, not when the message was set.
    if (!app.status->shown_since)
        app.status->shown_since = now;
    // Shown since 100 for 6 seconds, at 103 there are 3 left. The repaint asked for then is needed
    // because without input nothing else might draw the picture that removes it.
    const double left = *app.status->shown_since + shown_for - now;
    if (left > 0)
        return ui.context.repaint_after(left);
    app.status.reset();
    // The undo goes with its message; otherwise the button would stay on offer with nothing to
    // time it.
    app.sale.undo_snapshot.reset();
}

} // namespace tendora
