/*
 * Draws the form that closes a shift, from the first button to the last question. The whole course
 * is held in app.cash.cut: `started` opens the count, then either `mismatch` or `confirming` adds
 * its question below, and `pending_action` asks for an administrator. Each drawing reads that
 * state anew, and clicks hand the decision to functions outside the panel. A mismatch goes before
 * the confirmation, and either one replaces the ordinary buttons. `has_grown` marks a question
 * that was just added, so that it is scrolled into view once.
 */
#include "caja/panel_corte.h"

#include "caja/cifras.h"
#include "caja/corte.h"
#include "servicios/autorizacion.h"
#include "servicios/calculadora.h"
#include "servicios/permiso.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <cstdlib>
#include <utility>

namespace tendora {

namespace {

constexpr float large_button = 56;
// One caption width for all rows, so that the fields stand in line under each other.
constexpr FormRow cut_row{.pt = 18, .caption_width = 236};

/// Enter belongs to the calculator while that is open and no field has the keyboard.
bool enter_pressed(const App& app, Ui& ui)
{
    return (!app.calculator.open || ui.context.field_focused()) && ui.key(Key::enter);
}

/// A question has just been added at the end of the form, perhaps below the edge of the screen.
void lead_to_question(CashCutForm& form, Ui& ui, const Response& answered_by, const Response& last_button)
{
    // The flag is cleared as it is read, so focus and scrolling move once. Doing so at every
    // drawing would pull the user back from wherever they went.
    if (!std::exchange(form.has_grown, false))
        return;
    // Typing starts at the field that answers, but the last button is what gets revealed, so that
    // the whole question comes into sight and not just its top.
    ui.context.request_focus(answered_by.id);
    ui.context.reveal(last_button.id);
}

/// Upper right in the window's contents, where it leaves the count in sight.
void open_calculator(App& app, Ui& ui)
{
    constexpr Vec from_corner{12, 66};
    // Set before opening, so it appears in its place at once. On a screen 1280 wide this gives x
    // 1268 and y 66.
    app.calculator.position = {ui.context.screen().x - from_corner.x, from_corner.y};
    app.calculator.above_position = false;
    // This opens it, because the button leading here is drawn only while the calculator is closed.
    toggle_calculator(app, ui.context);
}

// -- counting

void draw_count_line(App& app, Ui& ui)
{
    CashCutForm& form = app.cash.cut;
    // Takes the keyboard only while the count is empty and nothing else is waiting for input.
    // Otherwise it would compete with the PIN fields of the questions below or with the
    // calculator.
    const bool wants_keyboard = form.counted.empty() && !form.confirming && !app.calculator.open &&
                                form.pending_action == CashCutAction::None;
    form_row(ui, "Efectivo contado en caja:", {.pt = 20, .caption_width = cut_row.caption_width}, [&](Ui& line) {
        const Response count =
            money_field(line, form.counted, {.focus = wants_keyboard, .name = "Efectivo contado"});
        if (wants_keyboard) // the questions below have moved it out of sight when it is counted again
            line.reveal_when_new(count.rect, "Efectivo contado");
        if (!app.calculator.open &&
            action_button(line, icon_text(line, icon::calculator, "Calculadora"), look::secondary, 190).clicked)
            open_calculator(app, line);
    });
}

void draw_information(const CashCutForm& form, Ui& ui, const CashSummary& summary)
{
    const Cents expected = expected_cash(summary);
    label_wrapped(ui, fmt::format("Efectivo que debe haber en caja: {}", format_money(expected)),
                  {.pt = 22, .semi = true});
    const TextStyle others{.pt = 18};
    label_wrapped(ui,
                  in_whole_parts(ui, "Cobrado con tarjeta: " + format_money(card_total(summary)),
                                 "por transferencia: " + format_money(transfer_total(summary)), others),
                  others);
    if (form.mismatch) // its own verdict stands below
        return;
    // Follows the typing: the difference appears as soon as the text reads as money and disappears
    // while it does not. With 700 typed and 720 expected it is −$20.00.
    if (const std::optional<Cents> counted = parse_money(form.counted, DecimalComma::Ignored)) {
        const Cents difference = *counted - expected;
        label_wrapped(ui, format_cut_difference(difference),
                      {.pt = 26, .semi = true, .color = cut_difference_color(difference)});
    }
}

void draw_fondo_note(const CashCutForm& form, Ui& ui)
{
    label_wrapped(ui, "Opcional. Sale del efectivo contado y queda anotado en el ticket.",
                  {.pt = 14, .color = color::muted});
    const std::optional<CutAmounts> amounts = read_cut_amounts(form);
    // Nothing more is said while the amounts cannot be read.
    if (!amounts)
        return;
    // Leaving the entire count is allowed: 720 of 720 hands over $0.00. With 720 and 350, $370.00
    // is handed over and $350.00 stays.
    if (amounts->fondo > amounts->counted)
        error_text(ui, "El fondo no puede ser más que el efectivo contado.");
    else if (amounts->fondo > 0)
        label_wrapped(ui,
                      fmt::format("Se entrega {} y se quedan {} en caja.",
                                  format_money(amounts->counted - amounts->fondo), format_money(amounts->fondo)));
}

void draw_fondo_line(CashCutForm& form, Ui& ui)
{
    form_row(ui, "Dejar de fondo para el siguiente turno:", cut_row, [&](Ui& line) {
        money_field(line, form.fondo, {.width = 160, .name = "Fondo"});
        line.column({.width = line.bounds().width(), .gap = Vec{8, 2}},
                    [&](Ui& note) { draw_fondo_note(form, note); });
    });
}

void draw_counting_form(App& app, Ui& ui, const CashSummary& summary)
{
    CashCutForm& form = app.cash.cut;
    draw_count_line(app, ui);
    // The confirmation and the authorization show the same error beside their own fields, so it is
    // shown here only when neither is open, or it would appear twice.
    if (!form.confirming && form.pending_action == CashCutAction::None)
        error_text(ui, form.error);
    // Once there is a mismatch, the recorded count is what goes on, not the text in the field.
    // Text that no longer reads as money differs from it too and brings up the same notice.
    if (form.mismatch && parse_money(form.counted, DecimalComma::Ignored) != form.mismatch)
        caution_text(ui, "Lo que escribiste después no cuenta. Para corregirlo, toca \"Contar otra vez\".");
    // Set once somebody has approved seeing the figures; until then the count is made without
    // them.
    if (form.informer)
        draw_information(form, ui, summary);
    if (!form.recounts.empty())
        label_wrapped(ui, "Conteos anteriores: " + join_money(form.recounts), {.color = color::muted});
    draw_fondo_line(form, ui);
    form_row(ui, "Notas:", cut_row,
             [&](Ui& line) { text_field(line, form.notes, {.width = 460, .rows = 2, .name = "Notas"}); });
}

void draw_counting_buttons(App& app, Ui& ui, Cents expected)
{
    CashCutForm& form = app.cash.cut;
    ui.columns(2, [&](int column, Ui& half) {
        if (column == 1) {
            if (action_button(half, "Cancelar", look::secondary, 0, large_button).clicked)
                cancel_cash_cut(form);
        } else if (action_button(half, "Hacer corte y cerrar turno", look::primary, 0, large_button,
                                 makes_a_cut(form))
                       .clicked) {
            // Does not close the shift yet: it asks for the PIN, and the expected amount goes
            // along for comparing with the count.
            ask_for_cut_pin(app, expected);
        }
    });
}

// -- what an administrator approves

void draw_partial_cut_row(App& app, Ui& ui, Id shift_id)
{
    constexpr float height = 52;
    const bool informed = app.cash.cut.informer.has_value();
    // Once the information is showing, there is no need to ask for it again. The row then has one
    // column, and the branch for the second is not reached.
    ui.columns(informed ? 1 : 2, [&](int column, Ui& part) {
        if (column == 1) {
            if (action_button(part, "Ver información", look::secondary, 0, height).clicked)
                request_cash_cut_action(app, CashCutAction::ViewInformation, shift_id);
        } else if (action_button(part, "Imprimir corte parcial", look::secondary, 0, height).clicked) {
            request_cash_cut_action(app, CashCutAction::PrintPartialCut, shift_id);
        }
    });
}

std::string_view approval_needed(CashCutAction action)
{
    // Without a default branch, the compiler can point out an action added to the enumeration but
    // not handled here.
    switch (action) {
    case CashCutAction::PrintPartialCut:
        return "El corte parcial necesita autorización de administración.";
    case CashCutAction::ViewInformation:
        return "Ver la información antes del corte necesita autorización de administración.";
    case CashCutAction::Recount:
        return "Volver a contar necesita autorización de administración.";
    case CashCutAction::None:
        break;
    }
    return "";
}

void ask_the_phones(App& app, Ui& ui, Id shift_id)
{
    CashCutForm& form = app.cash.cut;
    // Copied first, because the call that takes the permission gets fields of the same form and
    // the action is needed again afterwards.
    const CashCutAction action = form.pending_action;
    // The last text stands for any action that is not one of the first two. That means a recount,
    // as the caller returns early when nothing is pending.
    const std::string request = action == CashCutAction::PrintPartialCut
                                    ? fmt::format("Imprimir el corte parcial del turno {}", shift_id)
                                : action == CashCutAction::ViewInformation
                                    ? fmt::format("Ver la información antes del corte del turno {}", shift_id)
                                    : fmt::format("Volver a contar el corte del turno {} (no cuadró: contó {})",
                                                  shift_id, format_money(form.mismatch.value_or(0)));
    // The action runs only when an administrator comes back from the request, and it runs in that
    // person's name.
    if (const auto admin = request_phone_permission(app, ui, form.admin_pin, form.phone_approval, request))
        run_cash_cut_action(app, action, shift_id, *admin);
}

// Two ways lead to approval in one place: a PIN typed here, or an answer from a phone. It is used
// both for the ordinary row and inside the mismatch.
void draw_cash_cut_authorization(App& app, Ui& ui, Id shift_id)
{
    CashCutForm& form = app.cash.cut;
    if (form.pending_action == CashCutAction::None)
        return;
    caution_text(ui, approval_needed(form.pending_action));
    form_row(ui, "Autoriza:", cut_row, [&](Ui& row) { draw_admin_picker(row, app, form.chosen_admin); });
    // Declared outside the row, since the field's id is needed further down to give it the focus.
    Response pin;
    form_row(ui, "NIP:", cut_row, [&](Ui& row) {
        pin = pin_field(row, form.admin_pin, {.width = 140, .focus = form.admin_pin.empty(), .name = "NIP"});
    });
    ask_the_phones(app, ui, shift_id);
    // An answer from a phone may have just carried out the action and cleared it. The buttons
    // would then belong to a question that no longer exists.
    if (form.pending_action == CashCutAction::None)
        return;
    ui.row({.wrap = true}, [&](Ui& row) {
        const bool prints = form.pending_action == CashCutAction::PrintPartialCut;
        const bool approved =
            action_button(row, prints ? "Autorizar e imprimir" : "Autorizar", look::primary, 200).clicked;
        const Response back = action_button(row, "Regresar", look::secondary, 120);
        // Comes after both the field and the last button have been drawn, because it needs the ids
        // of both.
        lead_to_question(form, row, pin, back);
        // Going back wins over approving when both happen in one drawing, and it also takes away
        // the old error.
        if (back.clicked) {
            form.drop_pending_action();
            // Enter counts only with something in the PIN field, so an Enter left over from the
            // step before does not submit an empty one.
            form.error.clear();
        } else if (approved || (!form.admin_pin.empty() && enter_pressed(app, row))) {
            authorize_cash_cut_action(app, shift_id);
        }
    });
    error_text(ui, form.error);
}

// -- closing

void draw_confirmation(App& app, Ui& ui, Id shift_id)
{
    CashCutForm& form = app.cash.cut;
    caution_text(ui,
                 fmt::format("¿Cerrar el turno? {}, confirma con tu NIP. Después nadie podrá cobrar hasta que se "
                             "registre un nuevo dinero inicial.",
                             get_acting_user(app).name));
    Response pin;
    form_row(ui, "Tu NIP:", cut_row, [&](Ui& row) {
        pin = pin_field(row, form.pin, {.width = 160, .focus = form.pin.empty(), .name = "Tu NIP"});
    });
    ui.row({.wrap = true}, [&](Ui& row) {
        // The button stands first because asking for it is what draws it. Behind the key test it
        // would be skipped in the drawing where Enter is pressed.
        const bool confirmed =
            action_button(row, "Sí, cerrar turno", look::primary, 220, 44, makes_a_cut(form)).clicked ||
            enter_pressed(app, row);
        const Response back = action_button(row, "No", look::secondary, 90);
        lead_to_question(form, row, pin, back);
        if (back.clicked) {
            form.confirming = false;
            form.error.clear();
        } else if (confirmed) {
            confirm_cash_cut(app, shift_id);
        }
    });
    error_text(ui, form.error);
}

void draw_mismatch(App& app, Ui& ui, const Shift& shift, Cents counted)
{
    CashCutForm& form = app.cash.cut;
    // Compared with the amount kept in the form beside the mismatch, not with fresh sums. A count
    // of 700 against 820 gives −120, shown as "faltan $120.00".
    const Cents difference = counted - form.expected;
    const bool missing = difference < 0;
    label_wrapped(
        ui, fmt::format("No cuadra: {} {}.", missing ? "faltan" : "sobran", format_money(std::abs(difference))),
        {.pt = 26, .semi = true, .color = missing ? color::red : color::caution});
    label_wrapped(ui,
                  fmt::format("Contaste {} y debía haber {}.", format_money(counted), format_money(form.expected)),
                  {.pt = 18});
    label_wrapped(ui, "Si vuelves a contar, el conteo anterior queda anotado en el ticket.");
    const bool asked = form.pending_action == CashCutAction::Recount;
    // Filled while the columns are drawn but acted on only at the end, so that the state does not
    // change in the middle of a drawing.
    Response again;
    Response close;
    ui.columns(2, [&](int column, Ui& half) {
        if (column == 0)
            again = action_button(half, "Contar otra vez", look::primary, 0, large_button, !asked);
        else
            close = action_button(half, "Cerrar así", look::danger, 0, large_button, makes_a_cut(form));
    });
    // With an approval pending, the authorization uses up `has_grown` and shows the error itself;
    // this branch does both when there is none.
    if (form.pending_action == CashCutAction::None) {
        // No button gets the focus: a second Enter after the NIP would press it.
        if (std::exchange(form.has_grown, false))
            ui.context.reveal(close.id);
        error_text(ui, form.error);
    } else {
        draw_cash_cut_authorization(app, ui, shift.id);
    }
    // Counting again first has to be approved, so it is only requested here. Closing with the
    // difference goes straight on.
    if (again.clicked)
        request_cash_cut_action(app, CashCutAction::Recount, shift.id);
    else if (close.clicked)
        close_with_mismatch(app, shift.id);
}

} // namespace

void draw_cash_cut_panel(App& app, Ui& ui, const Shift& shift, const CashSummary& summary)
{
    const CashCutForm& form = app.cash.cut;
    const Cents expected = expected_cash(summary);
    // Runs before anything is drawn, as it may change the form; `form` refers to that same object
    // and so shows the result.
    follow_expected_cash(app, expected);
    section_heading(ui, "Corte de caja");
    if (!form.started) {
        if (action_button(ui, "Hacer corte", look::primary, 0, 60).clicked)
            start_cash_cut(app);
    } else {
        draw_counting_form(app, ui, summary);
        if (form.mismatch) {
            // The count is passed as a copy, so it stays readable even if a click inside clears
            // the mismatch.
            draw_mismatch(app, ui, shift, *form.mismatch);
            // The mismatch draws the authorization itself, so going on from here would draw it a
            // second time.
            return;
        }
        if (form.confirming) {
            draw_confirmation(app, ui, shift.id);
            return;
        }
        draw_counting_buttons(app, ui, expected);
    }
    draw_partial_cut_row(app, ui, shift.id);
    // Also reached before the count has started, because a partial cut or the information can be
    // asked for without one.
    draw_cash_cut_authorization(app, ui, shift.id);
}

} // namespace tendora
