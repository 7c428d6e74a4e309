#include "clientes/pantalla.h"

#include "clientes/perfil.h"
#include "db/base/conteos.h"
#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "estado/clientes.h"
#include "servicios/lectura.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

namespace tendora {

namespace {

constexpr std::int64_t most_rows = 500;

struct ListedCustomer : CustomerRow {
    Cents wallet = 0;
};

SortKey customer_sort_key(const ListedCustomer& row, int column)
{
    switch (column) {
    case 0:
        return sort_text_key(row.name);
    case 1:
        return sort_text_key(row.phone);
    case 2:
        return row.balance;
    case 3:
        return row.credit_limit;
    case 4:
        return row.active_layaways;
    default:
        return row.wallet;
    }
}

/// Its two reads are remembered apart: a new search keeps the wallets, a new order both.
Result<std::vector<ListedCustomer>> list_rows(Db& db, std::string_view search, bool with_wallet, SortState sort)
{
    auto customers =
        TRY(Result<std::vector<CustomerRow>>(remembered(db, list_customers, search, most_rows, false)));
    WalletBalances wallets;
    if (with_wallet)
        wallets = TRY(Result<WalletBalances>(remembered(db, list_wallet_balances)));
    std::vector<ListedCustomer> rows;
    for (CustomerRow& customer : customers) {
        const Cents wallet = wallets[customer.id];
        rows.push_back({std::move(customer), wallet});
    }
    sort_rows(rows, sort, customer_sort_key);
    return rows;
}

std::span<const TableColumn> customer_columns(bool with_wallet)
{
    static constexpr TableColumn six[]{{"Nombre"},
                                       {"Teléfono", TableColumn::whole},
                                       {"Debe", TableColumn::amount},
                                       {"Límite", TableColumn::amount},
                                       {"Apartados", TableColumn::amount},
                                       {"Monedero", TableColumn::amount}};
    static constexpr TableColumn five[]{{"Nombre"},
                                        {"Teléfono", TableColumn::whole},
                                        {"Saldo de crédito", TableColumn::amount},
                                        {"Límite", TableColumn::amount},
                                        {"Apartados activos", TableColumn::amount}};
    if (with_wallet)
        return six;
    return five;
}

void draw_customer_row(CustomersState& state, Ui& row, const ListedCustomer& customer, bool with_wallet)
{
    if (selectable_row(row, customer.name, state.customer_form && state.customer_form->id == customer.id).clicked)
        state.show_profile(customer);
    label(row, customer.name);
    label(row, customer.phone);
    label(row, format_money(customer.balance), {.color = customer.balance > 0 ? color::red : color::dark});
    label(row, describe_credit_limit(customer.credit_limit));
    label(row, std::to_string(customer.active_layaways));
    if (with_wallet)
        label(row, format_money(customer.wallet), {.color = customer.wallet > 0 ? color::green : color::muted});
}

void draw_customers_list(App& app, Ui& ui)
{
    CustomersState& state = app.customers;
    list_header(ui, "Clientes", remembered(app.db, describe_customer_counts));
    search_row(ui, state.customer_search, 260, [&](Ui& row) {
        if (action_button(row, "+ Nuevo cliente", look::primary, 200).clicked)
            state.show_profile({});
    });

    const bool with_wallet = look_up(app, load_wallet_config).on;
    const auto& rows = look_up(app, list_rows, state.customer_search, with_wallet, state.customer_sort);
    const DataTable table{.columns = customer_columns(with_wallet),
                          .rows = rows.size(),
                          .empty = "No hay clientes todavía.",
                          .sort = &state.customer_sort};
    table_card(ui, table, [&](Ui& row, std::size_t i) { draw_customer_row(state, row, rows[i], with_wallet); });
}

} // namespace

void draw_customers_screen(App& app, Ui& ui)
{
    const std::optional<CustomerForm>& form = app.customers.customer_form;
    list_and_detail(
        ui, {.width = 460, .open = form.has_value(), .of = form ? form->id : 0},
        [&](Ui& list) { draw_customers_list(app, list); },
        [&](Ui& side) { draw_customer_profile_panel(app, side); });
}

} // namespace tendora
