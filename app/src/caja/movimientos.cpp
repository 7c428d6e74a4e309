#include "caja/movimientos.h"

#include "caja/cifras.h"
#include "comun/fechas.h"
#include "db/base/lecturas.h"
#include "db/usuarios/usuarios.h"
#include "servicios/aspecto.h"
#include "servicios/efectivo.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace tendora {

namespace {

Result<std::vector<Movement>> list_withdrawals_and_deposits(Db& db, Id shift_id)
{
    const SqlValue shift = shift_id;
    auto found = TRY(list_movements(db, "m.shift_id=?1 AND m.kind IN ('retiro','ingreso')", {&shift, 1}));
    std::ranges::reverse(found);
    return found;
}

// -- withdrawals and deposits

constexpr std::array<std::string_view, 6> movement_headings{"Hora", "Quién", "Cantidad", "Motivo", "Autorizó", ""};
constexpr std::size_t amount_column = 2;
constexpr float room_for_all = 760; // heading, sums and buttons beside each other

std::string totals_line(const App& app, const Ui& ui, const std::vector<Movement>& movements)
{
    Cents withdrawn = 0;
    Cents deposited = 0;
    for (const Movement& movement : movements)
        (movement.kind == "retiro" ? withdrawn : deposited) += movement.amount;
    const std::string taken = format_hidden_money(app, ui, withdrawn);
    if (deposited <= 0)
        return "Total retirado: " + taken;
    return fmt::format("Retirado: {} · Ingresado: {}", taken, format_hidden_money(app, ui, deposited));
}

/// At the right edge beside the heading, or below it where there is little room.
void draw_cash_movements_header(App& app, Ui& ui, const std::vector<Movement>& movements)
{
    const bool narrow = ui.avail().x < room_for_all;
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
    if (narrow)
        ui.columns(2, [&](int column, Ui& half) { column == 0 ? deposit(half) : withdraw(half); });
}

void draw_delete_movement_confirm(App& app, Ui& ui)
{
    ui.row({.gap = Vec{6, 0}}, [&](Ui& row) {
        if (action_button(row, "Sí, borrar", look::danger, 110).clicked)
            delete_chosen_movement(app);
        if (action_button(row, "No", look::secondary, 60).clicked)
            app.cash.cut.movement_to_delete.reset();
    });
}

void draw_cash_movements_rows(App& app, Ui& table, const std::vector<Movement>& movements)
{
    std::optional<Id>& chosen = app.cash.cut.movement_to_delete;
    const bool may_delete = has_permission(app.db, get_acting_user(app), Permission::Settings);
    heading_row(table, movement_headings, {amount_column});
    for (const Movement& movement : movements) {
        const bool comes_in = movement.kind == "ingreso";
        label(table, time_of_day(movement.created_at), {.whole = true});
        label(table, movement.user_name);
        label(table, (comes_in ? "+ " : "− ") + format_hidden_money(app, table, movement.amount),
              {.semi = true, .color = comes_in ? color::green : color::dark, .whole = true, .right = true});
        label(table, movement.note);
        label(table, movement.authorizer);
        if (may_delete && chosen == movement.id)
            draw_delete_movement_confirm(app, table);
        else if (may_delete && action_button(table, "Borrar", look::secondary, 90).clicked)
            chosen = movement.id;
        table.end_row();
    }
}

// -- everything that moved

std::string describe_movement(const Movement& movement)
{
    const bool is_cancellation = movement.kind == "cancelacion";
    std::string text(movement_kind_label(movement.kind));
    if (!movement.customer_name.empty())
        text += " · " + movement.customer_name;
    if (movement.ref_id && (movement.kind == "venta" || is_cancellation))
        text += fmt::format(" · ticket {}", *movement.ref_id);
    if (!movement.note.empty() && (movement.kind == "retiro" || is_cancellation))
        text += " · " + movement.note;
    return text;
}

void draw_shift_movement(Ui& table, const Movement& movement)
{
    const bool goes_out = is_money_out(movement.kind);
    label(table, time_of_day(movement.created_at), {.whole = true});
    label(table, movement.user_name);
    label(table, describe_movement(movement));
    label(table, payment_method_label(movement.method));
    label(table, (goes_out ? "−" : "") + format_money(movement.amount),
          {.semi = true, .color = goes_out ? color::red : color::dark, .whole = true, .right = true});
    table.end_row();
}

} // namespace

void draw_cash_movements_card(App& app, Ui& ui, Id shift_id)
{
    const auto& found = remembered(app.db, list_withdrawals_and_deposits, shift_id);
    const std::vector<Movement> movements = found.value_or(std::vector<Movement>{});
    show_card(ui, [&](Ui& card) {
        card.fill_width();
        draw_cash_movements_header(app, card, movements);
        const float between = card.avail().x < room_for_all ? 12 : 20;
        card.table(movement_headings.size(), {.between = {between, 6}, .striped = true},
                   [&](Ui& table) { draw_cash_movements_rows(app, table, movements); });
    });
}

void draw_shift_movements_table(App& app, Ui& ui, Id shift_id)
{
    static constexpr std::array<std::string_view, 5> headings{"Hora", "Quién", "Concepto", "Forma", "Cantidad"};
    const auto& found = remembered(app.db, list_shift_movements, shift_id);
    show_card(ui, [&](Ui& card) {
        card.fill_width();
        label(card, "Movimientos de dinero del turno", {.semi = true});
        card.table(headings.size(), {.between = {12, 6}, .striped = true}, [&](Ui& table) {
            heading_row(table, headings, {headings.size() - 1});
            if (found)
                table.rows(found->size(), [&](std::size_t i) { draw_shift_movement(table, (*found)[i]); });
        });
    });
}

void delete_chosen_movement(App& app)
{
    std::optional<Id>& chosen = app.cash.cut.movement_to_delete;
    if (!chosen)
        return;
    const auto deleted = delete_cash_movement(app.db, get_acting_user(app), *chosen);
    chosen.reset();
    if (deleted)
        set_status(app, "Movimiento borrado; el efectivo esperado se ajustó.");
    else
        set_status_error(app, display_app_error(deleted.error()));
}

} // namespace tendora
