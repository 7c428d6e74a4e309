/*
 * Draws the wallet card of a customer: balance, progress towards the next reward, a correction
 * form for administrators, recent purchases and wallet movements. The customer id leads to
 * separate lookups, and a part whose data is not there is left out without holding up the others.
 * Only the balance and the sum of purchases are needed for the card to appear at all. Typed
 * corrections live in app.customers and go to correct_wallet, which checks and stores them.
 */
#include "clientes/monedero.h"

#include "clientes/acciones.h"
#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/clientes/compras.h"
#include "db/monedero/monedero.h"
#include "servicios/enlaces.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr std::int64_t most_purchases = 50;
// Applied here and not in the lookup, because purchase entries are taken out of the history first.
constexpr std::size_t most_wallet_movements = 30;

Color signed_color(Cents amount)
{
    // Zero counts as green.
    return amount < 0 ? color::red : color::green;
}

// With a reward for each $1,000.00 and progress of $750.00, $250.00 is missing; progress beyond
// the goal gives $0.00, not a negative sum. A wallet that is on but has no positive goal or reward
// gets no line at all.
void draw_progress(Ui& ui, const WalletConfig& config, Cents progress)
{
    const TextStyle quiet{.pt = 15, .color = color::muted};
    if (!config.on)
        label_wrapped(ui, "El monedero está apagado en Configuración.", quiet);
    else if (config.every > 0 && config.reward > 0)
        label_wrapped(ui,
                      fmt::format("Le faltan {} en compras para ganar {}.",
                                  format_money(std::max<Cents>(subtract_money(config.every, progress), 0)),
                                  format_money(config.reward)),
                      quiet);
}

void draw_wallet_correction(App& app, Ui& ui)
{
    static constexpr std::string_view signs[]{"Sumar", "Quitar"};
    CustomersState& state = app.customers;
    separator(ui);
    label(ui, "Corregir monedero", {.semi = true});
    ui.row([&](Ui& row) {
        // The selector returns a value only when a tab is chosen; otherwise the sign stays as it
        // was.
        state.wallet_fix_sign = tab_selector(row, state.wallet_fix_sign, signs, 80).value_or(state.wallet_fix_sign);
        money_field(row, state.wallet_fix_amount,
                    {.width = std::min(110.f, row.avail().x), .hint = "$0.00", .name = "Corrección"});
    });
    text_field(ui, state.wallet_fix_reason,
               {.width = 0, .hint = "Motivo (queda en la bitácora)", .name = "Motivo"});
    // Empty or unreadable text becomes 0, which keeps the button disabled. The decimal comma is
    // let through at this point, and correct_wallet refuses it with a message.
    const Cents amount = parse_money(state.wallet_fix_amount, DecimalComma::Ignored).value_or(0);
    // The direction comes from the tabs alone, so the amount itself must be above zero. A reason
    // made of blanks does not count.
    const bool complete = amount > 0 && !trim(state.wallet_fix_reason).empty();
    // "Quitar" is tab 1 and turns the sign: $50.00 is passed on as -5000 cents.
    if (small_button(ui, "Guardar corrección", look::secondary, ui.avail().x, complete).clicked)
        correct_wallet(app, state.wallet_fix_sign == 1 ? -amount : amount);
}

void draw_purchase_row(App& app, Ui& row, const Sale& sale)
{
    const Response number = link(row, std::to_string(sale.id));
    row.hint(number, "Ver el ticket");
    // The ticket is selected before the screen changes, so the tickets screen opens with it.
    if (number.clicked) {
        select_ticket(app, sale.id);
        go_to_screen(app, Screen::Tickets);
    }
    label(row, day_text_to_display(sale.created_at));
    // A cancellation hides the kind of sale, and the total is greyed below.
    const std::string_view kind = sale.is_cancelled() ? "Cancelado" : sale_kind_label(sale.kind);
    if (sale.wallet_used > 0)
        two_line_cell(row, kind, fmt::format("(monedero {})", format_money(sale.wallet_used)));
    else
        label(row, kind);
    label(row, format_money(sale.total), {.color = sale.is_cancelled() ? color::muted : color::dark});
}

void draw_purchases(App& app, Ui& ui, std::span<const SaleDetail> purchases, std::int64_t count)
{
    static constexpr TableColumn columns[]{
        {"", TableColumn::whole}, {"", TableColumn::whole}, {""}, {"", TableColumn::amount}};
    separator(ui);
    label(ui, fmt::format("Compras ({})", count), {.semi = true});
    if (purchases.empty())
        label_wrapped(ui, "Todavía no tiene compras registradas.", {.color = color::muted});
    else
        data_table(ui, {.columns = columns, .rows = purchases.size(), .small = true},
                   [&](Ui& row, std::size_t i) { draw_purchase_row(app, row, purchases[i].sale); });
    // The list stops at 50 while count covers all sales: with 120, the heading says 120 and the
    // note learns that 50 are shown.
    cut_note(ui, purchases.size(), static_cast<std::size_t>(count));
}

// The note of a correction goes before a ticket number; notes of other kinds are not shown. An
// entry with neither is just the word for its kind.
std::string describe_wallet_entry(const WalletEntry& entry)
{
    const std::string_view word = wallet_kind_label(entry.kind);
    if (entry.kind == WalletKind::correction && !entry.note.empty())
        return fmt::format("{}: {}", word, entry.note);
    return entry.sale_id ? fmt::format("{} · ticket {}", word, *entry.sale_id) : std::string(word);
}

void draw_wallet_history(Ui& ui, std::span<const WalletEntry> history)
{
    static constexpr TableColumn columns[]{
        {"", TableColumn::whole}, {"", TableColumn::stretch}, {"", TableColumn::amount}};
    // Points into history instead of copying, so it must not outlive that span.
    std::vector<const WalletEntry*> shown;
    // Purchases have their own list above, so they are neither shown nor counted here.
    for (const WalletEntry& entry : history)
        if (entry.kind != WalletKind::purchase)
            shown.push_back(&entry);
    // Taken before the cut: of 45 movements 30 are shown, and the note gets both numbers.
    const std::size_t count = shown.size();
    shown.resize(std::min(count, most_wallet_movements));
    separator(ui);
    label(ui, "Movimientos del monedero", {.semi = true});
    data_table(ui, {.columns = columns, .rows = shown.size(), .small = true}, [&](Ui& row, std::size_t i) {
        const WalletEntry& entry = *shown[i];
        label(row, day_text_to_display(entry.created_at));
        label(row, describe_wallet_entry(entry));
        label(row, format_money(entry.amount), {.color = signed_color(entry.amount)});
    });
    cut_note(ui, shown.size(), count);
}

} // namespace

void draw_customer_wallet_card(App& app, Ui& ui, Id customer_id, bool is_admin)
{
    const std::optional<WalletSummary>& wallet = look_up(app, get_wallet_summary, customer_id);
    const Cents* bought = try_look_up(app, sum_wallet_purchases, customer_id);
    // Without these two there is nothing to put in the tiles, so no card is drawn.
    if (!wallet || !bought)
        return;
    wide_card(ui, [&](Ui& card) {
        stat_tiles(card, {{"Monedero", wallet->balance, signed_color(wallet->balance)}, {"Comprado", *bought}});
        if (const WalletConfig* config = try_look_up(app, load_wallet_config))
            draw_progress(card, *config, wallet->progress);
        if (is_admin)
            draw_wallet_correction(app, card);
        const auto* purchases = try_look_up(app, list_customer_recent_sales, customer_id, most_purchases);
        const std::int64_t* count = try_look_up(app, count_customer_sales, customer_id);
        // Needs both, because the heading and the closing note compare the rows with the full
        // count.
        if (purchases && count)
            draw_purchases(app, card, *purchases, *count);
        if (const auto& history = look_up(app, list_wallet_history, customer_id); !history.empty())
            draw_wallet_history(card, history);
    });
}

} // namespace tendora
