/*
 * Draws the customers screen: a searchable, sortable list and, beside it, the profile of the
 * chosen customer. Searches and wallet sums are read in the background, so the list is drawn with
 * what has arrived so far and fills up in later passes. A click puts a new form into
 * app.customers.customer_form, and the detail panel shows whatever form is there. The list is
 * drawn from at most 500 rows, but reports how many were found.
 */
#include "clientes/pantalla.h"

#include "clientes/perfil.h"
#include "db/base/conteos.h"
#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "estado/clientes.h"
#include "servicios/enlaces.h"
#include "servicios/lectura.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

namespace tendora {

namespace {

constexpr std::size_t most_rows = 500;
// The place of "Monedero" in the table of six. It must agree with the order in customer_columns
// and with the last case of sort_key.
constexpr int wallet_column = 5;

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

Cents wallet_of(const WalletBalances& wallets, Id customer)
{
    const auto found = wallets.find(customer);
    // A customer without an entry has a balance of zero.
    return found == wallets.end() ? 0 : found->second;
}

// The column numbers follow customer_columns; moving a column there means moving its case here.
// Names and phones are compared as text, the rest as numbers.
SortKey sort_key(const CustomerRow& customer, int column, const WalletBalances& wallets)
{
    switch (column) {
    case 0:
        return sort_text_key(customer.name);
    case 1:
        return sort_text_key(customer.phone);
    case 2:
        return customer.balance;
    case 3:
        return customer.credit_limit;
    case 4:
        return customer.active_layaways;
    // Reached by the wallet column. If no balances were read, every customer gets 0 here.
    default:
        return wallet_of(wallets, customer.id);
    }
}

struct FoundCustomers {
    std::vector<CustomerRow> first; ///< of all that were found, in the order asked for
    std::size_t count = 0;
};

Result<FoundCustomers> find_customers(Db& db, std::string_view search, const SortState& sort)
{
    FoundCustomers found;
    if (!sort.column) { // by name: nobody else's account is needed
        // The database does the ordering and the cutting here, so at most 500 rows are read and
        // the full number takes a query of its own.
        found.first = TRY(list_customers(db, search, most_rows, false));
        found.count = static_cast<std::size_t>(TRY(count_customers(db, search)));
        return found;
    }
    // All matches are needed: cut to 500 by name first, the list could miss the customer who owes
    // the most.
    found.first = TRY(list_customers(db, search, no_limit, false));
    WalletBalances wallets;
    // Balances are read only when they decide the order. The configuration is asked too, since the
    // chosen column may outlast a wallet that was switched off.
    if (sort.column == wallet_column && TRY(load_wallet_config(db)).on)
        wallets = TRY(list_wallet_balances(db));
    sort_rows(found.first, sort,
              [&](const CustomerRow& customer, int column) { return sort_key(customer, column, wallets); });
    // Taken before the cut: with 1200 found, 500 rows stay and 1200 is reported.
    found.count = found.first.size();
    found.first.resize(std::min(found.count, most_rows));
    return found;
}

std::span<const TableColumn> customer_columns(bool with_wallet)
{
    // Static, because the returned span points into these tables after the function has ended.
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
bool draw_customer_row(const CustomersState& state, Ui& row, const CustomerRow& customer, bool narrow)
{
    // Marks the row whose profile is open. A new customer has a form without a stored row, so
    // nothing is marked then.
    const bool is_shown = state.customer_form && state.customer_form->id == customer.id;
    const Response whole = selectable_row(row, customer.name, is_shown);
    name_cell(row, customer.name);
    label(row, customer.phone);
    label(row, format_money(customer.balance), {.color = customer.balance > 0 ? color::red : color::dark});
    // These are the two columns marked as spare in customer_columns. Cells are filled in order, so
    // both places must leave out the same ones, or the wallet would land under the wrong title.
    if (!narrow) {
        label(row, describe_credit_limit(customer.credit_limit));
        label(row, std::to_string(customer.active_layaways));
    }
    return whole.clicked;
}

/// Empty until the wallets are read.
void draw_wallet_cell(Ui& row, const Overview* overview, Id customer)
{
    // The empty cell still takes its place in the row.
    if (!overview)
        return void(label(row, ""));
    const Cents balance = wallet_of(overview->wallets, customer);
    label(row, format_money(balance), {.color = balance > 0 ? color::green : color::muted});
}

void draw_customers_list(App& app, Ui& ui)
{
    // Stands in until the first answer arrives; static, so the reference to it below stays valid.
    static const FoundCustomers none;
    CustomersState& state = app.customers;
    const Overview* overview = look_up_in_background(app, read_overview);
    list_header(ui, "Clientes", overview ? overview->counts : "");
    search_row(ui, state.customer_search, is_narrow_list(ui) ? 220 : 260, [&](Ui& row) {
        // The empty customer opens a blank form.
        if (action_button(row, "+ Nuevo cliente", look::primary, 200).clicked)
            show_profile(app, {});
    });

    const bool with_wallet = look_up(app, load_wallet_config).on;
    const auto found = search_in_background(app, find_customers, state.customer_search, state.customer_sort);
    const FoundCustomers& customers = found.answer ? *found.answer : none;
    // Until there is an answer the text for an empty list is blank, so a running search does not
    // claim that there are no customers.
    const DataTable table{.columns = customer_columns(with_wallet),
                          .rows = customers.first.size(),
                          .empty = found.answer ? "No hay clientes todavía." : "",
                          .sort = &state.customer_sort,
                          .narrow = is_narrow_list(ui),
                          .of = state.customer_search};
    table_card(ui, describe_cut(table.rows, customers.count), table, [&](Ui& row, std::size_t i) {
        const CustomerRow& customer = customers.first[i];
        const bool clicked = draw_customer_row(state, row, customer, table.narrow);
        if (with_wallet)
            draw_wallet_cell(row, overview, customer.id);
        if (clicked && !found.is_last_one) // else the one who was meant is about to take that place
            show_profile(app, customer);
    });
}

} // namespace

void draw_customers_screen(App& app, Ui& ui)
{
    std::optional<CustomerForm>& form = app.customers.customer_form;
    // Notes whose profile was open before the list is drawn. If 7 is open and 9 is clicked, of
    // stays 7 while the form already holds 9, and that difference marks the form as just opened.
    // With no form it is 0.
    const DetailPanel panel{.width = 460, .open = form.has_value(), .of = form ? form->id : 0};
    const auto draw_profile = [&](Ui& side) {
        // A button in here can delete the customer and with it the form, so the form is checked
        // again afterwards.
        draw_customer_profile_panel(app, side);
        // The list has just put it in the place of another: its own fields, and the cursor, come with the next
        // pass.
        if (form && form->id != panel.of)
            form->just_opened = true;
    };
    list_and_detail(ui, panel, [&](Ui& list) { draw_customers_list(app, list); }, draw_profile);
}

} // namespace tendora
