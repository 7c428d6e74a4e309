/*
 * Draws the panel from which the screens are opened and turns keys into the same moves. The rows
 * come from list_screens, and each button asks may_open whether whoever acts may enter, which
 * changes only its look: a click goes to open_screen either way. leave_forbidden_screen covers the
 * opposite case, a screen already open whose right is gone, and has to run before that screen is
 * drawn.
 */
#include "app/navegacion.h"

#include "avisos/resumen.h"
#include "db/papelera/papelera.h"
#include "servicios/lectura.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "widgets/barra.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr float between = 4;
constexpr float side_margin = 12;
constexpr Color idle_text = rgb(196, 207, 222);
constexpr Color quiet_text = rgb(120, 137, 160);
constexpr Color locked_text = rgb(252, 211, 77);

void paint_centered_at(Ui& ui, float x, float center, std::string_view text, const TextStyle& style)
{
    ui.paint_text({x, center - ui.measure(text, style).y / 2}, text, style);
}

// Counts from f1, so the F keys must have consecutive values: f8 lies 7 above f1 and gives "F8".
std::string function_key_name(Key key)
{
    return key == Key::none ? "" : fmt::format("F{}", static_cast<int>(key) - static_cast<int>(Key::f1) + 1);
}

void draw_nav_button(App& app, Ui& ui, const ScreenRow& button, float height, std::string_view note = "")
{
    const bool current = app.screen == button.screen;
    const bool locked = !may_open(app, button.screen);
    const std::string_view name = button.name;
    const Rect rect = ui.take({ui.avail().x, height});
    // The name serves as the widget's id, so two buttons of one panel may not share it.
    const Response response = ui.sense(rect, ui.child(name));
    ui.report(DrawnKind::button, name, response, true, current);
    const float center = rect.center().y;

    if (current || response.hovered || response.focused)
        ui.fill(rect, rgb(255, 255, 255, current ? 22 : 10), 8);
    if (response.focused)
        ui.stroke(rect, quiet_text, 8);
    if (current)
        ui.fill(Rect::around({rect.min.x + 2, center}, {4, 20}), rgb(96, 165, 250), 2);

    const Color color = current ? color::white : idle_text;
    const bool has_icon = icons_available(ui);
    if (has_icon)
        paint_centered_at(ui, rect.min.x + 16, center, icon_text(ui, button.icon), {.pt = 18, .color = color});
    paint_centered_at(ui, rect.min.x + (has_icon ? 48.f : 16.f), center, name, {.semi = current, .color = color});

    // One text fits on the right, the most pressing first: "NIP", then the note, then the function
    // key.
    const std::string right = locked ? "NIP" : !note.empty() ? std::string(note) : function_key_name(button.key);
    const TextStyle style{.pt = 14, .color = locked ? locked_text : current ? rgb(170, 186, 208) : quiet_text};
    paint_centered_at(ui, rect.max.x - side_margin - ui.measure(right, style).x, center, right, style);
    if (const std::size_t alerts = button.screen == Screen::Avisos ? count_alerts(app) : 0; alerts > 0)
        count_badge(ui, {rect.max.x - side_margin, center}, alerts);
    if (response.clicked)
        open_screen(app, button.screen);
}

void draw_admin_heading(Ui& ui)
{
    ui.space(8);
    ui.row([](Ui& row) {
        row.space(14);
        label(row, "ADMINISTRACIÓN", {.pt = 13, .semi = true, .color = rgb(128, 145, 168)});
    });
    ui.space(4);
}

void draw_trash_button(App& app, Ui& ui, float height)
{
    // At zero the note stays empty, and the button falls back to its function key.
    const std::int64_t waiting = look_up_quietly(app, count_unrestored_trash);
    draw_nav_button(app, ui, screen_row(Screen::Papelera), height, waiting > 0 ? fmt::format("{}", waiting) : "");
}

} // namespace

void draw_nav_panel(App& app, Ui& ui)
{
    constexpr float heading_room = 42;
    ui.gap.y = between;
    // Thirteen rows share what the heading leaves, each with its gap: of 640 points, (640 - 42) /
    // 13 - 4 makes 42. Lower windows stop at 22, higher ones at 44.
    const float height = std::clamp((ui.avail().y - heading_room) / 13 - between, 22.f, 44.f);
    for (const ScreenRow& button : list_screens()) {
        if (button.screen == Screen::Inventario)
            draw_admin_heading(ui);
        if (button.screen != Screen::Papelera)
            draw_nav_button(app, ui, button, height);
    }
    // The loop leaves this one out so that it can sit at the bottom.
    ui.bottom_side([&](Ui& bottom) { draw_trash_button(app, bottom, height); });
}

void handle_function_keys(App& app, Ui& ui)
{
    // A PIN that must be changed comes first: no key changes the screen or undoes anything until
    // then.
    if (app.must_change_pin)
        return;
    follow_function_key(app, take_function_key(ui));
    if (ui.key(Key('Z'), {.ctrl = true}))
        apply_undo(app);
}

void leave_forbidden_screen(App& app)
{
    if (!may_open(app, app.screen))
        go_to_screen(app, Screen::Cobrar);
}

} // namespace tendora
