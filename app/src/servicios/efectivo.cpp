/*
 * Records cash that enters or leaves the drawer without a sale. The dialog keeps the typed text,
 * and its body parses the amount anew on each drawing and derives from it whether an administrator
 * has to approve. Enter with a PIN and a permission granted from a phone both end in
 * `register_movement`, which checks the input and the shift before it writes. Only once the
 * database has accepted the movement do the paper, the drawer question and the result dialog
 * follow. A refused write leaves amount and reason in place to be corrected.
 */
#include "servicios/efectivo.h"

#include "comun/texto.h"
#include "printer/recibos.h"
#include "servicios/autorizacion.h"
#include "servicios/cajon.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"
#include "servicios/lectura.h"
#include "servicios/permiso.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"

#include <fmt/format.h>

namespace tendora {
namespace {

/// Why an administrator has to approve this movement; nothing when nobody has to.
std::optional<std::string> approval_reason(App& app, const User& user, bool is_deposit, std::optional<Cents> amount)
{
    if (user.is_admin())
        return std::nullopt;
    // Decided before the policy is read, because the policy covers withdrawals only: a cashier's
    // deposit asks even with no amount typed.
    if (is_deposit)
        return "Meter dinero necesita autorización de administración (NIP aquí o desde el celular).";
    const WithdrawPolicy& policy = look_up(app, get_withdraw_policy);
    // Without a readable amount nothing is asked yet, even under the strictest policy. With a
    // limit of $500, 500 passes and 500.01 goes on to the messages below.
    if (!amount || policy.allows(*amount))
        return std::nullopt;
    if (policy.kind == WithdrawPolicy::Kind::Autorizacion)
        return "Los retiros necesitan autorización de administración.";
    return fmt::format("Los retiros mayores a {} necesitan autorización de administración.",
                       format_money(policy.limit));
}

TicketDoc build_receipt(const App& app, bool is_deposit, std::string_view amount, std::string_view reason)
{
    TicketDoc receipt = new_ticket_doc(app.settings, app.user ? app.user->name : "",
                                       is_deposit ? "INGRESO DE EFECTIVO" : "RETIRO DE EFECTIVO");
    receipt.push_separator();
    receipt.push_label_value("Cantidad", std::string(amount), Bold::Yes);
    receipt.push_text_line(fmt::format("Motivo: {}", reason));
    receipt.push_text_line("");
    receipt.push_text_line("Firma: ______________________");
    return receipt;
}

/// The money has been written down: paper, drawer, and the result on screen.
void finish_movement(App& app, const User& user, bool is_deposit, Cents cents, std::string_view reason)
{
    // Formatted once, so that receipt, drawer question and result dialog show the same text.
    const std::string amount = format_money(cents);
    // Built even when printing is off, because the result dialog offers it too.
    TicketDoc receipt = build_receipt(app, is_deposit, amount, reason);
    if (app.settings.print_ticket)
        print_document(app, receipt);
    ask_to_open_drawer(
        app, fmt::format("Para {} de {}.", is_deposit ? "meter el ingreso" : "sacar el retiro", amount), user.id);
    // `reason` is a view into the text of the dialog that this call replaces. The receipt and the
    // lines already hold their own formatted text by the time the call is made.
    show_post_sale_dialog(app,
                          {.title = is_deposit ? "Ingreso registrado" : "Retiro registrado",
                           .lines = {fmt::format("Motivo: {}", reason), fmt::format("Registró: {}", user.name)},
                           .highlight = {{amount, color::primary}},
                           .receipt = std::move(receipt)});
}

/// Returns whether the dialog stays open.
bool register_movement(CashMovementDialog& dialog, App& app, std::optional<Cents> amount, bool needs_approval,
                       const std::optional<User>& granted_by)
{
    ApprovalForm& approval = dialog.approval;
    // The assignment also wipes the message of the previous attempt when there is nothing to
    // refuse.
    if (approval.error = refuse_decimal_comma({dialog.amount}); !approval.error.empty())
        return true;
    if (!amount || *amount <= 0) {
        approval.error = "Escribe una cantidad mayor a $0.";
        return true;
    }
    // The shift may have been closed since the dialog opened. Then nothing is written and the
    // dialog goes away.
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return false;
    PinApproval pin;
    // A PIN typed for a larger amount is not sent once the amount no longer needs approval. If no
    // administrator is chosen, the write gets an empty approval and its refusal is shown.
    if (needs_approval && approval.chosen_admin)
        pin = {.admin_id = *approval.chosen_admin, .pin = approval.pin};
    const User user = get_logged_in_user(app);
    const auto write = dialog.is_deposit ? deposit_cash : withdraw_cash;
    const auto write_granted = dialog.is_deposit ? deposit_cash_approved_by : withdraw_cash_approved_by;
    // A phone permission brings the administrator as a user, so that variant takes no PIN.
    const auto written = granted_by ? write_granted(app.db, user, *shift, *amount, dialog.reason, *granted_by)
                                    : write(app.db, user, *shift, *amount, dialog.reason, pin);
    if (!written) {
        approval.error = display_app_error(written.error());
        // Only the PIN is dropped. Being empty, its field then gets the keyboard from
        // `draw_cash_dialog_body`.
        approval.pin.clear();
        return true;
    }
    // The write received the reason as typed; the receipt and the dialog get it without the outer
    // spaces.
    finish_movement(app, user, dialog.is_deposit, *amount, trim(dialog.reason));
    return false;
}

/// Only administrators are told how much the drawer should hold.
std::string describe_movement(App& app, const User& user, bool is_deposit)
{
    const std::string registered = fmt::format("Queda registrado a nombre de {}.", user.name);
    if (is_deposit)
        return "Se suma al efectivo del corte. " + registered;
    if (!user.is_admin())
        return registered;
    // No shift or no summary merely shortens the text; the movement can still be registered.
    const CashSummary* summary = app.shift ? try_look_up(app, get_shift_summary, app.shift->id) : nullptr;
    if (!summary)
        return registered;
    return fmt::format("En caja debe haber {}. {}", format_money(expected_cash(*summary)), registered);
}

void draw_fields(Ui& ui, CashMovementDialog& dialog)
{
    constexpr FormRow caption{.pt = 19};
    form_row(ui, "Cantidad:", caption, [&](Ui& cell) {
        // Both fields ask for the keyboard while they are empty. At the start the amount gets it,
        // and the reason follows once the amount is filled.
        money_field(cell, dialog.amount, {.width = 200, .focus = dialog.amount.empty(), .name = "Cantidad"});
    });
    form_row(ui, "Motivo:", caption, [&](Ui& cell) {
        text_field(cell, dialog.reason, {.width = 0, .pt = 20, .focus = dialog.reason.empty(), .name = "Motivo"});
    });
}

// Returns the administrator who granted the request from a phone, and nothing until then.
std::optional<User> ask_the_phones(CashMovementDialog& dialog, App& app, Ui& ui, Cents amount)
{
    const std::string_view reason = trim(dialog.reason);
    const std::string action = fmt::format(
        "{} de {}. Motivo: {}", dialog.is_deposit ? "Ingreso a la caja" : "Retiro", format_money(amount), reason);
    // The last argument holds back a request that is incomplete: the amount must be above zero,
    // the reason must not be blank, and the amount must not end in a decimal comma.
    return request_phone_permission(app, ui, dialog.approval.pin, dialog.approval.phone, action,
                                    amount > 0 && !reason.empty() && !ends_in_decimal_comma(dialog.amount));
}

void open_cash_dialog(App& app, bool is_deposit)
{
    // Without a shift there is nothing to book the movement on, so no dialog opens.
    if (ensure_shift_started(app))
        app.modal = CashMovementDialog{.is_deposit = is_deposit};
}

/// Returns whether the dialog stays open.
bool draw_cash_dialog_body(CashMovementDialog& dialog, App& app, Ui& ui)
{
    const User user = get_logged_in_user(app);
    label_wrapped(ui, describe_movement(app, user, dialog.is_deposit), {.color = color::muted});
    ui.space(4);
    draw_fields(ui, dialog);

    // The decimal comma is not objected to while typing; `register_movement` refuses it when the
    // movement is to be written.
    const std::optional<Cents> amount = parse_money(dialog.amount, DecimalComma::Ignored);
    const std::optional<std::string> needs_approval = approval_reason(app, user, dialog.is_deposit, amount);
    if (needs_approval) {
        ui.space(4);
        caution_text(ui, *needs_approval);
        draw_approval_row(ui, app, dialog.approval.chosen_admin, dialog.approval.pin);
    }
    // A grant registers at once, without Enter, and skips the buttons for this drawing. Without an
    // amount no phone is asked.
    if (const auto admin = needs_approval && amount ? ask_the_phones(dialog, app, ui, *amount) : std::nullopt)
        return register_movement(dialog, app, amount, true, admin);
    // Drawn before the buttons are read, so a refusal caused by this Enter appears with the next
    // drawing.
    window_error(ui, dialog.approval.error);
    switch (answer_buttons(ui, dialog.is_deposit ? "Registrar ingreso (Enter)" : "Registrar retiro (Enter)",
                           "Regresar (Esc)")) {
    case Answer::Yes:
        if (!register_movement(dialog, app, amount, needs_approval.has_value(), std::nullopt))
            return false;
        // After a wrong PIN, for example, amount and reason are filled and the PIN has been
        // cleared, so the next keys go to the PIN.
        if (dialog.amount.empty() || dialog.reason.empty() || (needs_approval && dialog.approval.pin.empty()))
            ui.context.release_focus(); // the first field that is still empty takes the keyboard
        break;
    case Answer::No:
        return false;
    case Answer::None:
        break;
    }
    return true;
}

} // namespace

void open_withdrawal_dialog(App& app)
{
    open_cash_dialog(app, false);
}

void open_deposit_dialog(App& app)
{
    open_cash_dialog(app, true);
}

bool draw_dialog(CashMovementDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, dialog.is_deposit ? "Meter dinero a la caja" : "Retiro de efectivo", 576,
                         [&](Ui& body) { return draw_cash_dialog_body(dialog, app, body); });
}

} // namespace tendora
