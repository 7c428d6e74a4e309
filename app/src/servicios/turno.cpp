/*
 * Gets a cash shift open before money moves, and draws the window that asks for the opening cash.
 * Code that needs a shift calls ensure_shift_started, which returns the open shift's id or, on a
 * till with its own store, raises app.shift_prompt; while that flag is up, draw_shift_start_window
 * draws. Its button or Enter leads to start_shift, which opens the shift in the store and then
 * lets reload_shift read app.shift back and lower the flag. An administrator may lower it without
 * a shift, until the next call that needs one.
 */
#include "servicios/turno.h"

#include "comun/texto.h"
#include "servicios/cajon.h"
#include "servicios/calculadora.h"
#include "servicios/lectura.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/kit.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// make_room_for_calculator reckons with this width too, so the two change together.
constexpr float window_width = 556;

/// What the last cut left in the drawer is a first guess of what lies there now.
void suggest_fondo(ShiftStartForm& form, std::optional<Cents> fondo)
{
    // Only the first frame may fill the field. The flag is set even when there is no fondo, so an
    // amount that the user deletes does not come back a frame later.
    if (fondo && !form.fondo_suggested && form.opening_cash.empty())
        form.opening_cash = format_cents_plain(*fondo);
    form.fondo_suggested = true;
}

void start_shift(App& app)
{
    ShiftStartForm& form = app.shift_start;
    // An empty field counts as zero and opens the shift with nothing in the drawer; a text such as
    // "." is refused.
    const std::optional<Cents> cash = parse_optional_money(form.opening_cash);
    if (!cash) {
        form.error = "Cantidad no válida.";
        return;
    }
    const auto opened = open_shift(app.db, get_logged_in_user(app), *cash);
    reload_shift(app); // after a failure, too: somebody else may have been faster
    // What decides is whether a shift is open now, not whether this call opened it. If somebody
    // else was faster, open_shift fails but the reload finds their shift and closes the window, so
    // the error has to go to the status line. With no shift at all the window stays, and the form
    // keeps the amount beside its error.
    if (!app.shift) {
        form.error = opened ? "" : display_app_error(opened.error());
        return;
    }
    app.calculator.open = false;
    form = {}; // the next shift begins with another amount
    if (opened)
        set_status(app, "Turno iniciado con " + format_money(*cash));
    else
        set_status_error(app, display_app_error(opened.error()));
}

void enter_without_shift(App& app)
{
    // app.shift stays empty, so the next ensure_shift_started raises the window again. The drawer
    // question that came with the window goes too, and the fondo may be suggested anew.
    app.shift_prompt = false;
    app.calculator.open = false;
    app.shift_start.fondo_suggested = false;
    app.drawer_confirm.reset();
}

void draw_opening_cash_row(Ui& ui, App& app)
{
    // Read once, before the button below can toggle it, so that the focus and the caption agree
    // within a frame.
    const bool calculator_open = app.calculator.open;
    ui.row([&](Ui& row) {
        label(row, "Dinero inicial:", {.pt = 19});
        // What is typed replaces an amount that was suggested.
        money_field(row, app.shift_start.opening_cash,
                    {.width = 180, .focus = !calculator_open, .select_all = true, .name = "Dinero inicial"});
        row.right_side([&](Ui& end) {
            if (action_button(end, calculator_open ? "Cerrar calculadora" : "Calculadora", look::secondary, 170)
                    .clicked)
                toggle_calculator(app, end.context);
        });
    });
}

void draw_buttons(Ui& ui, App& app)
{
    bool start = false;
    bool leave = false;
    ui.columns(2, [&](int column, Ui& side) {
        if (column == 0)
            start = action_button(side, "Iniciar turno (Enter)", look::primary).clicked;
        else
            leave = action_button(side, "Cerrar sesión", look::secondary).clicked;
    });
    // With the calculator open, Enter belongs to the calculator and must not start a shift with a
    // half-finished amount; the button works either way.
    if (start || (!app.calculator.open && ui.key(Key::enter)))
        start_shift(app);
    if (leave) {
        app.calculator.open = false;
        begin_logout(app);
    }
}

void draw_shift_start_body(Ui& ui, App& app)
{
    // Suggested before the row is drawn, so the first frame already shows the amount.
    const std::optional<Cents> fondo = look_up(app, last_fondo);
    suggest_fondo(app.shift_start, fondo);

    draw_question(ui, "Iniciar turno", "Hola, " + (app.user ? app.user->name : ""));
    label_wrapped(ui, "Registra el dinero inicial con el que empieza la caja.");
    if (fondo)
        label_wrapped(
            ui,
            fmt::format("El corte anterior dejó {} de fondo. Cuéntalo y, si está completo, inicia el turno.",
                        format_money(*fondo)),
            {.color = color::primary});
    ui.space(4);
    draw_opening_cash_row(ui, app);
    ui.space(4);
    draw_buttons(ui, app);
    // Goes by who is logged in, not by get_acting_user as the ticket actions do.
    if (get_logged_in_user(app).is_admin()) {
        ui.space(4);
        if (action_button(ui, "Entrar sin abrir turno", look::secondary).clicked)
            enter_without_shift(app);
        muted_label(ui, "Para cobrar o mover dinero se pedirá el dinero inicial.");
    }
    window_error(ui, app.shift_start.error, "Esa prenda no está en el ticket: primero inicia el turno.");
}

/// Beside this window, which stands in the middle and in a narrow screen moves aside.
void make_room_for_calculator(CalculatorWindow& calculator, Ui& row)
{
    // The window stands in the middle, so the free space is split between both sides and the
    // calculator's width counts twice. On a screen 1100 wide, 2 * 336 + 556 - 1100 = 128 is
    // missing, and a blank of that width after the window pushes it aside. From 1228 on nothing is
    // missing.
    constexpr float width = 336; // with its margins
    const Vec screen = row.context.screen();
    calculator.position = screen / 2 + Vec{300, 260};
    calculator.above_position = true;
    if (const float missing = 2 * width + window_width - screen.x; missing > 0)
        row.take({missing, 1});
}

} // namespace

void reload_shift(App& app)
{
    // Lowers the prompt but does not raise it: a reload alone brings up no window.
    app.shift = get_open_shift(app.db).value_or(std::nullopt);
    if (app.shift)
        app.shift_prompt = false;
}

std::optional<Id> ensure_shift_started(App& app)
{
    // Asks the store again, since another user may have opened or closed a shift after app.shift
    // was last read.
    reload_shift(app);
    if (app.shift)
        return app.shift->id;
    // With a remote store neither the window nor the drawer question comes up here: the shift has
    // to be opened at the till itself.
    if (app.db.is_remote()) {
        set_status_error(app, "La caja no tiene un turno abierto. Abre el turno en la caja y vuelve a intentar.");
        return std::nullopt;
    }
    app.shift_prompt = true;
    ask_to_open_drawer(app, "Para contar el dinero inicial.", get_logged_in_user(app).id);
    set_status_error(app, "Primero registra el dinero inicial de la caja.");
    return std::nullopt;
}

void draw_shift_start_window(App& app, Ui& ui)
{
    if (!app.shift_prompt)
        return;
    ui.space(16);
    ui.row([&](Ui& row) {
        row.column({.width = window_width}, [&](Ui& column) {
            if (!app.drawer_confirm) // that question lies over it
                column.note_window();
            const Response window = framed(column, window_frame, [&](Ui& body) {
                body.fill_width();
                draw_shift_start_body(body, app);
            });
            column.report(DrawnKind::window, "Iniciar turno", window.rect);
        });
        if (app.calculator.open)
            make_room_for_calculator(app.calculator, row);
    });
}

} // namespace tendora
