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

constexpr std::size_t most_rows = 500;
constexpr float roomy_list = 720; // in less, its two dates would leave little of the names

/// Finding out who owes takes long in an old shop: it is done in the background, and once for every search.
struct Debts {
    std::string counts;
    std::vector<CustomerRow> accounts; ///< some below 0
};

Result<Debts> read_debts(Db& db)
{
    auto accounts = TRY(list_open_accounts(db));
    return Debts{describe_credit_counts(db, accounts), std::move(accounts)};
}

using Accounts = std::optional<std::vector<CustomerRow>>; ///< none while they are being read, or cannot be

/// All that the search and the check box choose, however many rows the table shows.
Accounts choose_accounts(const CreditsState& state, const Debts* debts)
{
    if (!debts)
        return std::nullopt;
    auto chosen = filter_customers(debts->accounts, state.credit_search, std::ssize(debts->accounts));
    if (state.credit_only_debtors)
        std::erase_if(chosen, [](const CustomerRow& account) { return account.balance < 0; });
    return chosen;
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

/// The table's rows.
Accounts list_accounts(App& app, Accounts chosen)
{
    const CreditsState& state = app.credits;
    Accounts rows;
    if (state.credit_only_debtors && chosen) {
        rows = std::move(chosen);
        rows->resize(std::min(rows->size(), most_rows));
    }
    if (!state.credit_only_debtors)
        if (const auto* everybody =
                try_look_up(app, list_customers, state.credit_search, std::int64_t{most_rows}, false))
            rows = *everybody;
    if (rows)
        sort_rows(*rows, state.credit_sort, credit_sort_key);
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

void draw_account_row(CreditsState& state, Ui& row, const CustomerRow& account, std::int64_t credit_days,
                      bool narrow)
{
    if (selectable_row(row, account.name, state.credit_selected == account.id).clicked)
        state.credit_selected = account.id;
    label(row, account.name);
    if (!narrow)
        label(row, account.phone);
    label(row, format_money(account.balance),
          {.semi = true, .color = account.balance > 0 ? color::red : color::dark});
    draw_term_cells(row, account, credit_days);
    if (!narrow)
        label(row, describe_credit_limit(account.credit_limit));
}

void draw_total(Ui& ui, const Accounts& chosen)
{
    std::string amount;
    if (chosen) {
        Cents total = 0;
        for (const CustomerRow& account : *chosen)
            total = add_money(total, account.balance);
        amount = format_money(total);
    }
    label(ui, fmt::format("Total por cobrar: {}", amount), {.pt = 20, .semi = true, .color = color::primary});
}

void draw_credits_list(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{{"Cliente"},
                                           {.title = "Teléfono", .kind = TableColumn::whole, .spare = true},
                                           {"Saldo", TableColumn::amount},
                                           {"Debe desde", TableColumn::whole},
                                           {"Vence", TableColumn::whole},
                                           {.title = "Límite", .kind = TableColumn::amount, .spare = true}};
    CreditsState& state = app.credits;
    const Debts* debts = look_up_in_background(app, read_debts);
    list_header(ui, "Créditos", debts ? debts->counts : "");
    search_row(ui, state.credit_search, 240,
               [&](Ui& row) { check_box(row, "Solo con saldo", state.credit_only_debtors); });

    Accounts chosen = choose_accounts(state, debts);
    draw_total(ui, chosen);
    const Accounts accounts = list_accounts(app, std::move(chosen));
    const std::int64_t credit_days = look_up(app, load_credit_day_settings).credit_days;
    const DataTable table{.columns = columns,
                          .rows = accounts ? accounts->size() : 0,
                          .empty = accounts ? "No hay clientes con saldo." : "",
                          .sort = &state.credit_sort,
                          .small = ui.avail().x < roomy_list,
                          .narrow = is_narrow_list(ui)};
    table_card(ui, table, [&](Ui& row, std::size_t i) {
        draw_account_row(state, row, (*accounts)[i], credit_days, table.narrow);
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
