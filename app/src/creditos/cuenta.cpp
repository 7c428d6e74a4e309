#include "creditos/cuenta.h"

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/vencimiento.h"
#include "creditos/abono.h"
#include "db/clientes/creditos.h"
#include "estado/creditos.h"
#include "estado/seguir.h"
#include "plataforma/fuentes.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/abono.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/lista.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace tendora {

namespace {

void save_limit(App& app, Id customer_id, Cents limit)
{
    if (std::string refused = refuse_decimal_comma({*app.credits.limit_edit_text}); !refused.empty())
        return set_status_error(app, std::move(refused));
    if (const auto saved = set_credit_limit(app.db, get_acting_user(app), customer_id, limit); !saved)
        return set_status_error(app, display_app_error(saved.error()));
    app.credits.limit_edit_text.reset();
    set_status(app, "Límite de crédito guardado.");
}

void draw_limit_editor(App& app, Ui& ui, Id customer_id)
{
    std::optional<std::string>& text = app.credits.limit_edit_text;
    form_row(ui, "Nuevo límite:", {.note = "0 = sin límite"}, [&](Ui& cell) {
        money_field(cell, *text, {.width = 150, .focus = true, .select_all = true, .name = "Nuevo límite"});
    });
    const std::optional<Cents> limit = parse_optional_money(*text, DecimalComma::Ignored);
    ui.row([&](Ui& row) {
        if (action_button(row, "Guardar", look::primary, 140, 44, limit.has_value()).clicked)
            save_limit(app, customer_id, *limit);
        if (action_button(row, "Cancelar", look::secondary, 120).clicked)
            text.reset();
    });
}

void draw_balance_and_limit(App& app, Ui& ui, const Customer& customer, Cents balance)
{
    CreditsState& state = app.credits;
    const bool is_admin = get_acting_user(app).is_admin();
    if (!is_admin || state.limit_edit_customer != customer.id)
        state.limit_edit_text.reset();
    ui.row({.wrap = true, .gap = Vec{16, 8}}, [&](Ui& row) {
        stat_tile(row, "Saldo", balance, balance > 0 ? color::red : color::green);
        stat_tile(row, "Límite", customer.credit_limit);
        if (is_admin && !state.limit_edit_text && choice_button(row, "Cambiar límite", false).clicked) {
            state.limit_edit_customer = customer.id;
            state.limit_edit_stored = customer.credit_limit;
            state.limit_edit_text = format_cents_plain(customer.credit_limit);
        }
    });
    if (!state.limit_edit_text)
        return;
    follow_amount(*state.limit_edit_text, std::exchange(state.limit_edit_stored, customer.credit_limit),
                  customer.credit_limit);
    draw_limit_editor(app, ui, customer.id);
}

void draw_due_date(App& app, Ui& ui, Id customer_id)
{
    const std::optional<std::string>& since = look_up(app, get_customer_debt_since, customer_id);
    const CreditDays* term = try_look_up(app, load_credit_day_settings);
    if (!since || !term)
        return;
    const DueDateText due = describe_due_date(*since, term->credit_days);
    const std::string text = fmt::format("Vence: {} ({})", due.due_text, due.relative_text);
    const TextStyle style{.pt = 20, .semi = due.overdue, .color = due.overdue ? color::red : color::muted};
    label_wrapped(ui, text, shrink_to_fit(ui, text, style, ui.avail().x));
}

void draw_credit_header_card(App& app, Ui& ui, const Customer& customer, const Cents* balance)
{
    wide_card(ui, [&](Ui& card) {
        card.column({.gap = Vec{0, 2}}, [&](Ui& head) {
            label_wrapped(head, customer.name, {.pt = 24, .semi = true});
            if (!customer.phone.empty())
                muted_label(head, fmt::format("Tel. {}", customer.phone));
        });
        if (!balance)
            return;
        separator(card);
        draw_balance_and_limit(app, card, customer, *balance);
        if (*balance > 0)
            draw_due_date(app, card, customer.id);
    });
}

void draw_credit_payment_card(App& app, Ui& ui, const Customer& customer, Cents balance)
{
    CreditsState& state = app.credits;
    wide_card(ui, [&](Ui& card) {
        const std::string whose = "de " + customer.name;
        const Debt debt{balance, "Liquidar todo", "El abono es mayor que el saldo.", whose};
        if (const auto amount = instalment_form(card, debt, state.credit_payment_text, state.credit_payment_method))
            take_credit_payment(app, customer, balance, *amount);
    });
}

std::string dotted(std::string_view first, std::string_view second)
{
    return fmt::format("{}{}{}", first, first.empty() || second.empty() ? "" : " · ", second);
}

/// The two lines of "Movimiento". A ticket's number goes into the second: in the first it would be cut off.
std::pair<std::string_view, std::string> statement_texts(const StatementLine& line)
{
    const std::string_view description = line.description;
    const std::string who = dotted(line.payment > 0 ? payment_method_label(line.method) : "", line.user_name);
    const std::size_t comma = description.find(", ");
    if (comma == std::string_view::npos)
        return {description, who};
    return {description.substr(0, comma), dotted(description.substr(comma + 2), who)};
}

/// Narrow, it takes the date into its second line, and shows a payment as a charge below zero.
void draw_statement_row(Ui& row, const StatementLine& line, Cents balance, bool narrow)
{
    const std::string day = day_text_to_display(line.date);
    const auto [what, details] = statement_texts(line);
    if (narrow) {
        two_line_cell(row, what, dotted(day, details));
        label(row, format_money(subtract_money(line.charge, line.payment)),
              {.color = line.payment > 0 ? color::green : color::dark});
    } else {
        label(row, day);
        two_line_cell(row, what, details);
        for (const Cents amount : {line.charge, line.payment})
            label(row, amount > 0 ? format_money(amount) : "");
    }
    label(row, format_money(balance), {.semi = true});
}

/// Amounts are never cut: large ones would leave "Compra a c…" of the movement.
bool fits_five_columns(const Ui& ui, std::span<const StatementLine> lines, std::span<const Cents> balances)
{
    constexpr float margins_and_gaps = 72;
    if (lines.empty())
        return true;
    const std::string figures = format_money(std::ranges::max(lines, {}, &StatementLine::charge).charge) +
                                format_money(std::ranges::max(lines, {}, &StatementLine::payment).payment);
    const float width = ui.measure("00/00/0000Compra a crédito" + figures, {.pt = 14}).x +
                        ui.measure(format_money(std::ranges::max(balances)), {.pt = 14, .semi = true}).x;
    return width + margins_and_gaps <= ui.avail().x;
}

void draw_credit_statement_card(Ui& ui, std::span<const StatementLine> lines)
{
    static constexpr TableColumn columns[]{{.title = "Fecha", .kind = TableColumn::whole, .spare = true},
                                           {"Movimiento"},
                                           {"Cargo", TableColumn::amount},
                                           {.title = "Abono", .kind = TableColumn::amount, .spare = true},
                                           {"Saldo", TableColumn::amount}};
    std::vector<Cents> balances;
    for (Cents balance = 0; const StatementLine& line : lines)
        balances.push_back(balance = subtract_money(add_money(balance, line.charge), line.payment));
    const DataTable table{.columns = columns,
                          .rows = lines.size(),
                          .empty = "Sin movimientos de crédito",
                          .max_height = all_rows,
                          .small = true,
                          .narrow = is_narrow_detail(ui) || !fits_five_columns(ui, lines, balances),
                          .dense = true};
    table_card(ui, "Estado de cuenta", table,
               [&](Ui& row, std::size_t i) { draw_statement_row(row, lines[i], balances[i], table.narrow); });
}

const Customer* chosen_customer(App& app)
{
    std::optional<Id>& selected = app.credits.credit_selected;
    if (!selected)
        return nullptr;
    if (const std::optional<Customer>& customer = look_up(app, get_customer, *selected))
        return &*customer;
    selected.reset();
    return nullptr;
}

} // namespace

void draw_credit_account_panel(App& app, Ui& ui)
{
    const Customer* customer = chosen_customer(app);
    if (!customer)
        return nothing_chosen(ui, icon::card);
    const Cents* balance = try_look_up(app, get_customer_credit_balance, customer->id);
    const auto* statement = try_look_up(app, build_customer_statement, customer->id);
    draw_credit_header_card(app, ui, *customer, balance);
    if (balance && *balance > 0)
        draw_credit_payment_card(app, ui, *customer, *balance);
    if (statement)
        draw_credit_statement_card(ui, *statement);
}

} // namespace tendora
