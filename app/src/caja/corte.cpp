/*
 * Carries a cash cut from the first count to the closed shift, with all its state in app.cash.cut.
 * A count is tied to the cash expected when it was typed, and each step compares the two again, so
 * money that moved in between leads back to counting. confirm_cash_cut closes the shift when the
 * count fits and otherwise freezes it as `mismatch`; from there it is either closed as it is or
 * counted again, the latter with an administrator's leave.
 */
#include "caja/corte.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/caja/corte.h"
#include "db/usuarios/usuarios.h"
#include "printer/corte.h"
#include "servicios/actualizacion.h"
#include "servicios/asistencia.h"
#include "servicios/cajon.h"
#include "servicios/impresion.h"
#include "servicios/respaldo.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"
#include "widgets/campos.h"

#include <fmt/format.h>

#include <cstdlib>

namespace tendora {

namespace {

/// The receipt of a shift as it stands in the store now.
Result<TicketDoc> read_cut_receipt(App& app, Id shift_id)
{
    // One transaction around the three readings keeps a sale or withdrawal made meanwhile from
    // giving a receipt whose figures do not match.
    const auto reading = TRY(ReadTransaction::begin(app.db));
    const auto shift = TRY(get_shift(app.db, shift_id));
    if (!shift)
        return not_found("el turno");
    const CashSummary summary = TRY(get_shift_summary(app.db, shift_id));
    const auto withdrawals = TRY(list_shift_withdrawals(app.db, shift_id));
    return build_cut_receipt(app, *shift, summary, withdrawals);
}

void print_partial_cash_cut(App& app, Id shift_id)
{
    if (const auto receipt = read_cut_receipt(app, shift_id))
        print_on_request(app, *receipt);
    else
        set_status_error(app, display_app_error(receipt.error()));
}

// Remembers what was expected when the present text of the count first turned up. While the text
// stays the same, `expected` is not renewed, and that is how callers notice that cash has moved:
// 450 typed at $500.00 keeps $500.00 even after a cash sale of $200.00 raises the real figure to
// $700.00. After a verdict it is frozen, whatever is typed.
void note_expected_cash(CashCutForm& form, Cents expected)
{
    if (form.mismatch || form.expected_for == form.counted)
        return;
    form.expected_for = form.counted;
    form.expected = expected;
}

/// Back to counting; the earlier count stays on record.
void begin_recount(App& app, Cents counted)
{
    // The float and the notes stay as typed. Clearing the count also unties it from the old
    // expected cash, because the next text is noted afresh.
    CashCutForm& form = app.cash.cut;
    form.recounts.push_back(counted);
    form.counted.clear();
    form.mismatch.reset();
    form.confirming = false;
    form.pin.clear();
    ask_to_open_drawer(app, "Para volver a contar el dinero del corte.");
}

/// The count that did not fit goes on record.
void record_recount(App& app, Id shift_id, Cents counted, std::string_view approver)
{
    // The cut itself records every count once more, so a failure here need not stop anybody.
    (void)write_audit(app.db, get_acting_user(app).id, "corte_reconteo_autorizado",
                      fmt::format("Turno {}: no cuadró con {}; {} autorizó volver a contar", shift_id,
                                  format_money(counted), approver));
    begin_recount(app, counted);
}

void count_what_is_there_now(App& app, Cents counted)
{
    // Used when cash moved after the count. No leave is needed, and no approval is written to the
    // audit, because the difference is not the counter's doing.
    CashCutForm& form = app.cash.cut;
    if (form.pending_action == CashCutAction::Recount)
        form.drop_pending_action(); // needs nobody's leave any more
    begin_recount(app, counted);
    form.error = "Entró o salió efectivo después de contar. Cuenta otra vez.";
}

/// Closes the shift and does what follows: receipt, drawer, the cut's detail.
void close_shift_and_print(App& app, Id shift_id, Cents counted, Cents fondo)
{
    CashCutForm& form = app.cash.cut;
    const CashCut cut{shift_id, counted, fondo, form.notes, form.recounts};
    // The store gets the expected cash that the count was judged against. A closing that fails is
    // an error; one that goes through but answers false means that the cash has moved since.
    const auto closed = close_shift_as_seen(app.db, get_acting_user(app), form.pin, cut, form.expected);
    if (!closed) {
        form.error = display_app_error(closed.error());
        form.pin.clear();
        // Without the mismatch the form is back at the PIN question, with count, float and notes
        // still typed.
        form.mismatch.reset();
        return;
    }
    if (!*closed)
        return count_what_is_there_now(app, counted);
    bool printed = false;
    // Read after the closing, so that the receipt shows the closed shift. If it cannot be read or
    // printed, the shift is closed all the same and the status line just does not mention a
    // printout.
    if (app.settings.print_ticket)
        if (const auto receipt = read_cut_receipt(app, shift_id))
            printed = print_document(app, *receipt);
    ask_to_open_drawer(app, "Para sacar el dinero del corte.");
    // Empties the whole form and leaves only the cut to show. Count and float came in as copies,
    // so the sentence below can still use them.
    form = {.closed_shift_to_show = shift_id};
    reload_shift(app);
    set_status(app,
               fmt::format("{} Contado {}.{}", printed ? "Turno cerrado; el corte se imprimió." : "Turno cerrado.",
                           format_money(counted),
                           fondo > 0 ? fmt::format(" Se quedan {} de fondo.", format_money(fondo)) : ""));
    run_daily_backup(app, true);
    offer_ready_update(app);
    offer_attendance_of_shift(app, shift_id);
}

} // namespace

std::optional<CutAmounts> read_cut_amounts(const CashCutForm& form)
{
    // A judged count wins over the field, so typing after the verdict changes nothing. The float
    // is always read from its field.
    const std::optional<Cents> counted =
        form.mismatch ? form.mismatch : parse_money(form.counted, DecimalComma::Ignored);
    const std::optional<Cents> fondo = parse_optional_money(form.fondo, DecimalComma::Ignored);
    if (!counted || !fondo)
        return std::nullopt;
    return CutAmounts{*counted, *fondo};
}

bool makes_a_cut(const CashCutForm& form)
{
    const std::optional<CutAmounts> amounts = read_cut_amounts(form);
    // The whole count may stay as float, but not a cent more.
    return amounts && amounts->fondo <= amounts->counted;
}

void keep_to_shift(CashCutForm& form, Id shift_id)
{
    // A form without a shift number is taken over as it is. That includes the one left by a
    // finished cut, which is why the shown cut is dropped separately below.
    if (form.shift_id && form.shift_id != shift_id)
        form = {};
    form.shift_id = shift_id;
    form.closed_shift_to_show.reset(); // or it would pass for this shift's cut, should a phone make that
}

void start_cash_cut(App& app)
{
    app.cash.cut.started = true;
    app.cash.cut.counted.clear();
    app.cash.cut.error.clear();
    ask_to_open_drawer(app, "Para contar el dinero del corte.");
}

void cancel_cash_cut(CashCutForm& form)
{
    form.started = false;
    form.counted.clear();
    form.fondo.clear();
    form.recounts.clear();
}

void follow_expected_cash(App& app, Cents expected)
{
    CashCutForm& form = app.cash.cut;
    note_expected_cash(form, expected);
    const bool pin_half_typed = form.pending_action == CashCutAction::Recount && !form.admin_pin.empty();
    // A half-typed PIN only puts this off: the comparison comes again with the next call, once the
    // field is empty or the request is gone.
    if (form.mismatch && form.expected != expected && !pin_half_typed) // its rest would land in the count
        count_what_is_there_now(app, *form.mismatch);
}

void ask_for_cut_pin(App& app, Cents expected)
{
    CashCutForm& form = app.cash.cut;
    note_expected_cash(form, expected);
    // A count that is already out of date goes back before anybody types a PIN for it.
    if (const auto amounts = read_cut_amounts(form); amounts && form.expected != expected)
        return count_what_is_there_now(app, amounts->counted);
    form.confirming = true;
    form.has_grown = true;
    form.pin.clear();
    // Only shown here; confirm_cash_cut checks the same again and stops there.
    form.error = refuse_decimal_comma({form.counted, form.fondo});
}

void confirm_cash_cut(App& app, Id shift_id)
{
    CashCutForm& form = app.cash.cut;
    // Also guarantees that read_cut_amounts has a value when it is dereferenced below.
    if (!makes_a_cut(form))
        return;
    if (form.error = refuse_decimal_comma({form.counted, form.fondo}); !form.error.empty())
        return;
    const CutAmounts amounts = *read_cut_amounts(form);
    // The PIN comes before the comparison, so nobody learns how far off the count is without
    // giving it.
    const auto confirmed = verify_pin(app.db, get_acting_user(app).id, form.pin);
    if (!confirmed || !*confirmed) {
        form.error =
            confirmed ? "Tu NIP no es correcto; el corte no se hizo." : display_app_error(confirmed.error());
        form.pin.clear();
        return;
    }
    // Read anew from the store, since the figure of the last picture may be older than the last
    // sale.
    const auto summary = get_shift_summary(app.db, shift_id);
    if (!summary) {
        form.error = display_app_error(summary.error());
        return;
    }
    const Cents expected = expected_cash(*summary);
    note_expected_cash(form, expected);
    if (form.expected != expected)
        return count_what_is_there_now(app, amounts.counted);
    // With $500.00 expected and a tolerance of $10.00, a count of $490.00 closes the shift and
    // $489.99 stops here. The PIN is left in the form, because close_with_mismatch closes with it.
    if (std::abs(amounts.counted - expected) > cut_tolerance) {
        form.mismatch = amounts.counted;
        form.has_grown = true;
        form.error.clear();
        return;
    }
    close_shift_and_print(app, shift_id, amounts.counted, amounts.fondo);
}

void close_with_mismatch(App& app, Id shift_id)
{
    CashCutForm& form = app.cash.cut;
    if (!form.mismatch || !makes_a_cut(form))
        return;
    // Only the float is checked for a comma, as the count was fixed by the verdict.
    if (form.error = refuse_decimal_comma({form.fondo}); !form.error.empty())
        return;
    form.drop_pending_action();
    const CutAmounts amounts = *read_cut_amounts(form);
    close_shift_and_print(app, shift_id, amounts.counted, amounts.fondo);
}

void open_next_shift(App& app)
{
    if (app.db.is_remote())
        return void(ensure_shift_started(app)); // it says where shifts are opened
    app.shift_prompt = true;
    ask_to_open_drawer(app, "Para contar el dinero inicial.");
}

void request_cash_cut_action(App& app, CashCutAction action, Id shift_id)
{
    const User user = get_acting_user(app);
    if (user.is_admin()) {
        run_cash_cut_action(app, action, shift_id, user);
        return;
    }
    CashCutForm& form = app.cash.cut;
    // An approval by phone belongs to the action it was asked for. Another action discards it,
    // while pressing the same button again keeps it.
    if (std::exchange(form.pending_action, action) != action)
        form.phone_approval = {};
    form.has_grown = true;
    form.admin_pin.clear();
    form.error.clear();
}

void authorize_cash_cut_action(App& app, Id shift_id)
{
    CashCutForm& form = app.cash.cut;
    // With no administrator chosen, the number 0 is passed. The typed PIN is emptied whatever the
    // outcome.
    const auto admin = authorize_admin_pin(app.db, form.chosen_admin.value_or(0), form.admin_pin);
    form.admin_pin.clear();
    if (admin)
        run_cash_cut_action(app, form.pending_action, shift_id, *admin);
    else
        form.error = display_app_error(admin.error());
}

void run_cash_cut_action(App& app, CashCutAction action, Id shift_id, const User& approver)
{
    CashCutForm& form = app.cash.cut;
    // The request is dropped before it is carried out. `action` is a copy, so it outlives the
    // pending one it may have come from.
    form.drop_pending_action();
    form.error.clear();
    switch (action) {
    case CashCutAction::None:
        break;
    case CashCutAction::PrintPartialCut:
        print_partial_cash_cut(app, shift_id);
        // Leave to print the partial cut also opens the information on screen, since the paper
        // says the same.
        form.informer = approver;
        break;
    case CashCutAction::ViewInformation:
        form.informer = approver;
        break;
    case CashCutAction::Recount:
        // The mismatch may have been cleared before the leave arrived, and then there is nothing
        // to count again.
        if (form.mismatch)
            record_recount(app, shift_id, *form.mismatch, approver.name);
        break;
    }
}

TicketDoc build_cut_receipt(const App& app, const Shift& shift, const CashSummary& summary,
                            std::span<const Movement> withdrawals)
{
    return build_cash_cut_ticket(app.settings, app.user ? app.user->name : "", shift, summary, withdrawals);
}

} // namespace tendora
