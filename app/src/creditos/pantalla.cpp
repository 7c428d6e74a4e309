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

#include <algorithm>
#include <iterator>
#include <memory>

namespace tendora {

namespace {

constexpr std::size_t most_rows = 500;
constexpr float roomy_list = 720; // in less, its two dates would leave little of the names

/// Finding out who owes takes long in an old shop: it is done in the background, and once for every search.
struct Accounts {
    std::string counts;
    std::vector<CustomerRow> customers; ///< everybody, by name
    std::vector<CustomerRow> debtors;   ///< the oldest debt first
};

using ReadAccounts = std::shared_ptr<const Accounts>; ///< another one each time they are read

Result<ReadAccounts> read_accounts(Db& db)
{
    Accounts accounts;
    accounts.customers = TRY(list_customers(db, "", no_limit, false));
    accounts.counts = describe_credit_counts(db, accounts.customers);
    std::ranges::copy_if(accounts.customers, std::back_inserter(accounts.debtors),
                         [](const CustomerRow& customer) { return customer.balance > 0; });
    std::ranges::stable_sort(accounts.debtors, {}, &CustomerRow::debt_since);
    return std::make_shared<const Accounts>(std::move(accounts));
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

struct ChosenAccounts {
    std::vector<CustomerRow> first; ///< of all that search and check box choose, in the order asked for
    std::size_t count = 0;
    Cents owed = 0; ///< by all of them
};

Result<ChosenAccounts> choose_accounts(Db&, const ReadAccounts& accounts, std::string_view search,
                                       bool only_debtors, const SortState& sort)
{
    const std::vector<CustomerRow>& asked = only_debtors ? accounts->debtors : accounts->customers;
    ChosenAccounts chosen{filter_customers(asked, search)};
    sort_rows(chosen.first, sort, credit_sort_key);
    for (const CustomerRow& account : chosen.first)
        chosen.owed = add_money(chosen.owed, account.balance);
    chosen.count = chosen.first.size();
    chosen.first.resize(std::min(chosen.count, most_rows));
    return chosen;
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

void draw_account_row(CreditsState& state, Ui& row, const CustomerRow& account, std::int64_t credit_days,
                      bool narrow)
{
    if (selectable_row(row, account.name, state.credit_selected == account.id).clicked)
        state.credit_selected = account.id;
    name_cell(row, account.name);
    if (!narrow)
        label(row, account.phone);
    label(row, format_money(account.balance),
          {.semi = true, .color = account.balance > 0 ? color::red : color::dark});
    draw_term_cells(row, account, credit_days);
    if (!narrow)
        label(row, describe_credit_limit(account.credit_limit));
}

void draw_credits_list(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{{"Cliente"},
                                           {.title = "Teléfono", .kind = TableColumn::whole, .spare = true},
                                           {"Saldo", TableColumn::amount},
                                           {"Debe desde", TableColumn::whole},
                                           {"Vence", TableColumn::whole},
                                           {.title = "Límite", .kind = TableColumn::amount, .spare = true}};
    static const std::vector<CustomerRow> none;
    CreditsState& state = app.credits;
    const ReadAccounts* accounts = look_up_in_background(app, read_accounts);
    list_header(ui, "Créditos", accounts ? (*accounts)->counts : "");
    search_row(ui, state.credit_search, 240,
               [&](Ui& row) { check_box(row, "Solo con saldo", state.credit_only_debtors); });

    const ChosenAccounts* chosen = nullptr; // while they are being read, or cannot be
    if (accounts)
        chosen = try_look_up(app, choose_accounts, *accounts, state.credit_search, state.credit_only_debtors,
                             state.credit_sort);
    label(ui, fmt::format("Total por cobrar: {}", chosen ? format_money(chosen->owed) : ""),
          {.pt = 20, .semi = true, .color = color::primary});
    const std::int64_t credit_days = look_up(app, load_credit_day_settings).credit_days;
    const std::vector<CustomerRow>& accounts_shown = chosen ? chosen->first : none;
    const std::string asked = fmt::format("{} {}", state.credit_only_debtors, state.credit_search);
    const DataTable table{.columns = columns,
                          .rows = accounts_shown.size(),
                          .empty = chosen ? "No hay clientes con saldo." : "",
                          .sort = &state.credit_sort,
                          .small = ui.avail().x < roomy_list,
                          .narrow = is_narrow_list(ui),
                          .of = asked};
    table_card(ui, describe_cut(table.rows, chosen ? chosen->count : 0), table, [&](Ui& row, std::size_t i) {
        draw_account_row(state, row, accounts_shown[i], credit_days, table.narrow);
    });
}

} // namespace

void draw_credits_screen(App& app, Ui& ui)
{
    list_and_detail(
        ui, {.width = 500, .of = app.credits.credit_selected.value_or(0)},
        [&](Ui& list) { draw_credits_list(app, list); }, [&](Ui& side) { draw_credit_account_panel(app, side); });
}

} // namespace tendora
