#include "creditos/pantalla.h"

#include "comun/fechas.h"
#include "comun/vencimiento.h"
#include "creditos/cuenta.h"
#include "db/base/conteos.h"
#include "db/clientes/clientes.h"
#include "db/clientes/creditos.h"
#include "estado/creditos.h"
#include "servicios/lectura.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr std::int64_t most_rows = 500;

/// Finding out who owes takes long in an old shop: it is done once, for the counts and for every search.
Result<std::vector<CustomerRow>> known_debtors(Db& db)
{
    return remembered(db, list_debtors);
}

Result<std::string> describe_debts(Db& db)
{
    const auto debtors = TRY(known_debtors(db));
    return describe_credit_counts(db, debtors);
}

Result<std::vector<CustomerRow>> search_accounts(Db& db, std::string_view search, bool only_debtors)
{
    if (!only_debtors)
        return remembered(db, list_customers, search, most_rows, false);
    const auto debtors = TRY(known_debtors(db));
    return filter_customers(debtors, search, most_rows);
}

SortKey credit_sort_key(const CustomerRow& row, int column)
{
    switch (column) {
    case 0:
        return sort_text_key(row.name);
    case 1:
        return sort_text_key(row.phone);
    case 2:
        return row.balance;
    case 3:
    case 4:
        return sort_text_key(row.debt_since.value_or(""));
    default:
        return row.credit_limit;
    }
}

Result<std::vector<CustomerRow>> list_accounts(Db& db, std::string_view search, bool only_debtors, SortState sort)
{
    auto rows = TRY(search_accounts(db, search, only_debtors));
    sort_rows(rows, sort, credit_sort_key);
    return rows;
}

/// "Debe desde" and "Vence".
void draw_term_cells(Ui& row, const CustomerRow& account, std::int64_t credit_days)
{
    if (account.balance < 1 || !account.debt_since) {
        label(row, "");
        label(row, "");
        return;
    }
    const DueDateText due = describe_due_date(*account.debt_since, credit_days);
    const Color ink = due.overdue ? color::red : color::dark;
    label(row, fmt::format("{} ({} d)", day_text_to_display(*account.debt_since), credit_days - due.days_left),
          {.color = ink});
    hover_text(row, label(row, due.due_text, {.semi = due.overdue, .color = ink}).rect, due.relative_text);
}

void draw_account_row(CreditsState& state, Ui& row, const CustomerRow& account, std::int64_t credit_days)
{
    if (selectable_row(row, account.name, state.credit_selected == account.id).clicked)
        state.credit_selected = account.id;
    label(row, account.name);
    label(row, account.phone);
    label(row, format_money(account.balance),
          {.semi = true, .color = account.balance > 0 ? color::red : color::dark});
    draw_term_cells(row, account, credit_days);
    label(row, describe_credit_limit(account.credit_limit));
}

void draw_total(Ui& ui, std::span<const CustomerRow> accounts)
{
    Cents total = 0;
    for (const CustomerRow& account : accounts)
        total = add_money(total, account.balance);
    label(ui, fmt::format("Total por cobrar: {}", format_money(total)),
          {.pt = 20, .semi = true, .color = color::primary});
}

void draw_credits_list(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{{"Cliente"},
                                           {"Teléfono"},
                                           {"Saldo", TableColumn::amount},
                                           {"Debe desde"},
                                           {"Vence", TableColumn::whole},
                                           {"Límite", TableColumn::amount}};
    CreditsState& state = app.credits;
    list_header(ui, "Créditos", look_up(app, describe_debts));
    search_row(ui, state.credit_search, 240,
               [&](Ui& row) { check_box(row, "Solo con saldo", state.credit_only_debtors); });

    const auto* accounts =
        try_look_up(app, list_accounts, state.credit_search, state.credit_only_debtors, state.credit_sort);
    if (accounts)
        draw_total(ui, *accounts);
    const std::int64_t credit_days = look_up(app, load_credit_day_settings).credit_days;
    const DataTable table{.columns = columns,
                          .rows = accounts ? accounts->size() : 0,
                          .empty = "No hay clientes con saldo.",
                          .sort = &state.credit_sort};
    table_card(ui, table,
               [&](Ui& row, std::size_t i) { draw_account_row(state, row, (*accounts)[i], credit_days); });
}

} // namespace

void draw_credits_screen(App& app, Ui& ui)
{
    list_and_detail(
        ui, {.width = 500, .of = app.credits.credit_selected.value_or(0)},
        [&](Ui& list) { draw_credits_list(app, list); }, [&](Ui& side) { draw_credit_account_panel(app, side); });
}

} // namespace tendora
