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

/// What is summed over all wallets, and is the same for every search.
struct Overview {
    std::string counts;
    WalletBalances wallets;
};

Result<Overview> read_overview(Db& db)
{
    auto wallets = TRY(list_wallet_balances(db));
    return Overview{describe_customer_counts(db), std::move(wallets)};
}

struct ListedCustomer {
    const CustomerRow* customer;
    std::optional<Cents> wallet; ///< none until the wallets are read
};

SortKey customer_sort_key(const ListedCustomer& row, int column)
{
    switch (column) {
    case 0:
        return sort_text_key(row.customer->name);
    case 1:
        return sort_text_key(row.customer->phone);
    case 2:
        return row.customer->balance;
    case 3:
        return row.customer->credit_limit;
    case 4:
        return row.customer->active_layaways;
    default:
        return row.wallet.value_or(0);
    }
}

std::vector<ListedCustomer> list_rows(App& app, std::span<const CustomerRow> found, const WalletBalances* wallets)
{
    std::vector<ListedCustomer> rows;
    for (const CustomerRow& customer : found) {
        rows.push_back({&customer});
        if (wallets)
            rows.back().wallet = wallets->contains(customer.id) ? wallets->at(customer.id) : 0;
    }
    sort_rows(rows, app.customers.customer_sort, customer_sort_key);
    return rows;
}

std::span<const TableColumn> customer_columns(bool with_wallet)
{
    static constexpr TableColumn six[]{{"Nombre"},
                                       {"Teléfono", TableColumn::whole},
                                       {"Debe", TableColumn::amount},
                                       {.title = "Límite", .kind = TableColumn::amount, .spare = true},
                                       {.title = "Apartados", .kind = TableColumn::amount, .spare = true},
                                       {"Monedero", TableColumn::amount}};
    static constexpr TableColumn five[]{{"Nombre"},
                                        {"Teléfono", TableColumn::whole},
                                        {"Saldo de crédito", TableColumn::amount},
                                        {.title = "Límite", .kind = TableColumn::amount, .spare = true},
                                        {.title = "Apartados activos", .kind = TableColumn::amount, .spare = true}};
    if (with_wallet)
        return six;
    return five;
}

/// Returns whether it was clicked.
bool draw_customer_row(const CustomersState& state, Ui& row, const ListedCustomer& listed, bool with_wallet,
                       bool narrow)
{
    const CustomerRow& customer = *listed.customer;
    const bool is_shown = state.customer_form && state.customer_form->id == customer.id;
    const Response whole = selectable_row(row, customer.name, is_shown);
    label(row, customer.name);
    label(row, customer.phone);
    label(row, format_money(customer.balance), {.color = customer.balance > 0 ? color::red : color::dark});
    if (!narrow) {
        label(row, describe_credit_limit(customer.credit_limit));
        label(row, std::to_string(customer.active_layaways));
    }
    if (with_wallet)
        label(row, listed.wallet ? format_money(*listed.wallet) : "",
              {.color = listed.wallet > 0 ? color::green : color::muted});
    return whole.clicked;
}

void draw_customers_list(App& app, Ui& ui)
{
    CustomersState& state = app.customers;
    const Overview* overview = look_up_in_background(app, read_overview);
    list_header(ui, "Clientes", overview ? overview->counts : "");
    search_row(ui, state.customer_search, is_narrow_list(ui) ? 220 : 260, [&](Ui& row) {
        if (action_button(row, "+ Nuevo cliente", look::primary, 200).clicked)
            state.show_profile({});
    });

    const bool with_wallet = look_up(app, load_wallet_config).on;
    const auto found = search_in_background(app, list_customers, state.customer_search, most_rows, false);
    std::vector<ListedCustomer> rows;
    if (found.answer)
        rows = list_rows(app, *found.answer, with_wallet && overview ? &overview->wallets : nullptr);
    const DataTable table{.columns = customer_columns(with_wallet),
                          .rows = rows.size(),
                          .empty = found.answer ? "No hay clientes todavía." : "",
                          .sort = &state.customer_sort,
                          .narrow = is_narrow_list(ui)};
    table_card(ui, table, [&](Ui& row, std::size_t i) {
        const bool clicked = draw_customer_row(state, row, rows[i], with_wallet, table.narrow);
        if (clicked && !found.is_last_one) // else the one who was meant is about to take that place
            state.show_profile(*rows[i].customer);
    });
}

} // namespace

void draw_customers_screen(App& app, Ui& ui)
{
    std::optional<CustomerForm>& form = app.customers.customer_form;
    const DetailPanel panel{.width = 460, .open = form.has_value(), .of = form ? form->id : 0};
    const auto draw_profile = [&](Ui& side) {
        draw_customer_profile_panel(app, side);
        // The list has just put it in the place of another: its own fields, and the cursor, come with the next
        // pass.
        if (form && form->id != panel.of)
            form->just_opened = true;
    };
    list_and_detail(ui, panel, [&](Ui& list) { draw_customers_list(app, list); }, draw_profile);
}

} // namespace tendora
