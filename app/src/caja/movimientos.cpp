/*
 * Shows the money that moved in a shift in two tables: withdrawals and deposits with their
 * buttons, and every movement as a plain list. Both read their rows through a cached lookup by
 * shift id and then draw them one by one. Only the first table changes anything: its header opens
 * the dialogs for new movements, and a row can delete its own movement and report the outcome in
 * the status line. Amounts in the first table go through the hiding formatter, those in the second
 * are shown openly.
 */
#include "caja/movimientos.h"

#include "caja/cifras.h"
#include "comun/codigos.h"
#include "comun/fechas.h"
#include "db/caja/alcance.h"
#include "db/usuarios/usuarios.h"
#include "estado/caja.h"
#include "servicios/efectivo.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/dialogo.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

Result<std::vector<Movement>> list_withdrawals_and_deposits(Db& db, Id shift_id)
{
    // Kept in a named variable because the query is given its address; it has to live until the
    // call returns.
    const SqlValue shift = shift_id;
    auto found = TRY(list_movements(db, "m.shift_id=?1 AND m.kind IN ('retiro','ingreso')", {&shift, 1}));
    // The query gives the newest first, while this card reads from the oldest down.
    std::ranges::reverse(found);
    return found;
}

// -- withdrawals and deposits

constexpr TableColumn movement_columns[]{
    {"Hora", TableColumn::whole},     {"Quién"},    {"Cantidad", TableColumn::amount},
    {"Motivo", TableColumn::stretch}, {"Autorizó"}, {"", TableColumn::amount}};
constexpr float room_for_all = 760; // heading, sums and buttons beside each other

// Without deposits only the withdrawals are named. With withdrawals of 50, 20 and 10 and a deposit
// of 300, the sums are $80.00 and $300.00, each passed through the formatter that may hide it.
std::string totals_line(const App& app, const Ui& ui, const std::vector<Movement>& movements)
{
    Cents withdrawn = 0;
    Cents deposited = 0;
    for (const Movement& movement : movements)
        (movement.kind == MovementKind::withdrawal ? withdrawn : deposited) += movement.amount;
    const std::string taken = format_hidden_money(app, ui, withdrawn);
    if (deposited <= 0)
        return "Total retirado: " + taken;
    return fmt::format("Retirado: {} · Ingresado: {}", taken, format_hidden_money(app, ui, deposited));
}

/// At the right edge beside the heading, or below it where there is little room.
void draw_cash_movements_header(App& app, Ui& ui, const std::vector<Movement>& movements)
{
    const bool narrow = ui.avail().x < room_for_all;
    // Both buttons are written once as functions, since they are drawn either inside the heading's
    // row or in two columns below it.
    const auto withdraw = [&](Ui& room) {
        if (action_button(room, "Nuevo retiro (F8)", look::secondary, narrow ? 0 : 200).clicked)
            open_withdrawal_dialog(app);
    };
    const auto deposit = [&](Ui& room) {
        if (action_button(room, "Meter dinero", look::secondary, narrow ? 0 : 170).clicked)
            open_deposit_dialog(app);
    };
    ui.row({.wrap = narrow}, [&](Ui& row) {
        section_heading(row, "Retiros e ingresos");
        muted_label(row, totals_line(app, row, movements));
        if (!narrow)
            row.right_side([&](Ui& end) {
                withdraw(end);
                deposit(end);
            });
    });
    // Drawn after the row has ended, so the buttons get the full width of the card.
    if (narrow)
        ui.columns(2, [&](int column, Ui& half) { column == 0 ? deposit(half) : withdraw(half); });
}

/// Returns what is said of it afterwards.
Result<std::string> remove_movement(App& app, Id id)
{
    // Asked before deleting, while the movement is still there to be described. If this fails, TRY
    // returns the error and nothing is deleted.
    const std::string kept = TRY(describe_kept_payment(app.db, id));
    TRY(delete_cash_movement(app.db, get_acting_user(app), id));
    // A non-empty description takes the place of the usual message, which speaks of an adjusted
    // amount.
    return kept.empty() ? "Movimiento borrado; el efectivo esperado se ajustó." : kept;
}

void draw_cash_movement(App& app, Ui& row, const Movement& movement, bool may_delete)
{
    const bool comes_in = movement.kind == MovementKind::deposit;
    label(row, time_of_day(movement.created_at));
    name_cell(row, movement.user_name);
    label(row, (comes_in ? "+ " : "− ") + format_hidden_money(app, row, movement.amount),
          {.semi = true, .color = comes_in ? color::green : color::dark});
    name_cell(row, movement.note);
    name_cell(row, movement.authorizer);
    // Without the permission the delete control is not drawn at all. With it, `movement_to_delete`
    // carries the state of the question from one drawing to the next, and the code below runs only
    // once the deletion is confirmed.
    if (!may_delete || !delete_in_row(row, app.cash.cut.movement_to_delete, movement))
        return;
    // Errors do not leave the row: either outcome ends up in the status line.
    const Result<std::string> done = remove_movement(app, movement.id);
    done ? set_status(app, *done) : set_status_error(app, display_app_error(done.error()));
}

// -- everything that moved

std::string describe_movement(const Movement& movement)
{
    const bool is_cancellation = movement.kind == MovementKind::cancellation;
    std::string text(movement_kind_label(movement.kind));
    if (!movement.customer_name.empty())
        text += " · " + movement.customer_name;
    // The reference is called a ticket only for sales and cancellations; for other kinds it is
    // left out.
    if (movement.ref_id && (movement.kind == MovementKind::sale || is_cancellation))
        text += fmt::format(" · ticket {}", *movement.ref_id);
    // Notes are shown for withdrawals and cancellations alone, so a note on another kind does not
    // appear in this table.
    if (!movement.note.empty() && (movement.kind == MovementKind::withdrawal || is_cancellation))
        text += " · " + movement.note;
    return text;
}

void draw_shift_movement(Ui& table, const Movement& movement)
{
    // Sign and colour both follow from the kind, not from the sign of the amount.
    const bool goes_out = is_money_out(movement.kind);
    label(table, time_of_day(movement.created_at));
    label(table, movement.user_name);
    label(table, describe_movement(movement));
    label(table, payment_method_label(movement.method));
    label(table, (goes_out ? "−" : "") + format_money(movement.amount),
          {.semi = true, .color = goes_out ? color::red : color::dark});
}

} // namespace

void draw_cash_movements_card(App& app, Ui& ui, Id shift_id)
{
    const auto* found = try_look_up(app, list_withdrawals_and_deposits, shift_id);
    // Without a result the whole card is left out, so a failed reading is not mistaken for a shift
    // without movements.
    if (!found)
        return;
    const std::vector<Movement>& movements = *found;
    // Looked up once for the whole table, for the acting user, and passed to each row.
    const bool may_delete = look_up(app, has_permission, get_acting_user(app), Permission::Settings);
    wide_card(ui, [&](Ui& card) {
        draw_cash_movements_header(app, card, movements);
        data_table(card,
                   {.columns = movement_columns,
                    .rows = movements.size(),
                    .empty = "Sin retiros ni ingresos en este turno.",
                    .uneven = true},
                   [&](Ui& row, std::size_t i) { draw_cash_movement(app, row, movements[i], may_delete); });
    });
}

void draw_shift_movements_table(App& app, Ui& ui, Id shift_id)
{
    static constexpr TableColumn columns[]{{"Hora", TableColumn::whole},
                                           {"Quién"},
                                           {"Concepto", TableColumn::stretch},
                                           {"Forma", TableColumn::whole},
                                           {"Cantidad", TableColumn::amount}};
    const std::vector<Movement>& movements = look_up(app, list_shift_movements, shift_id);
    wide_card(ui, "Movimientos de dinero del turno", [&](Ui& card) {
        data_table(card, {.columns = columns, .rows = movements.size(), .empty = "Sin movimientos en este turno."},
                   [&](Ui& row, std::size_t i) { draw_shift_movement(row, movements[i]); });
    });
}

} // namespace tendora
