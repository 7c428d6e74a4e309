/*
 * Gathers cancelled sales, exchanges from the audit and layaway refunds from the movements into
 * one page. A scope, either the days of a period or one cashier's shift, gives each query its
 * condition and its parameters. Each query counts every row it finds but lists only the first
 * `most`, so its newest-first order decides which rows are left out. The three parts are then
 * merged by their stored time, all inside one read transaction.
 */
#include "web/datos/cancelaciones.h"

#include "comun/texto.h"
#include "web/base/textos.h"
#include "web/datos/alcance.h"

#include <fmt/core.h>

#include <algorithm>

namespace tendora::web {
namespace {

struct ExchangeDetail {
    // The amount stays as the text that the audit holds; it is not turned into cents.
    std::int64_t old_ticket;
    std::string amount;
};

/// "Ticket 15 → ticket 22: saldo a favor $350.00"
std::optional<ExchangeDetail> parse_exchange_detail(std::string_view detail)
{
    constexpr std::string_view opening = "Ticket ";
    constexpr std::string_view before_amount = "saldo a favor ";
    if (!detail.starts_with(opening))
        return std::nullopt;
    // In the example above, "15 → ticket 22: …" remains, the blank is at 2, the ticket is 15 and
    // the amount "$350.00".
    detail.remove_prefix(opening.size());
    const std::size_t blank = detail.find(' ');
    // Without a blank the search starts at npos and finds nothing, so such a text ends as nullopt
    // below.
    const std::size_t amount = detail.find(before_amount, blank);
    const auto ticket = parse_signed_int(detail.substr(0, blank));
    if (!ticket || amount == std::string_view::npos)
        return std::nullopt;
    return ExchangeDetail{*ticket, std::string(trim(detail.substr(amount + before_amount.size())))};
}

/// Each of the three queries begins with when and who.
CancellationRow& add_row(CancellationsPage& page, std::string kind, const Row& row)
{
    // The raw time is kept in `at` because the display texts cannot be sorted. The returned
    // reference holds only until the next row is added to the list.
    const std::string at = row.maybe_text(0).value_or("");
    return page.lista.emplace_back(CancellationRow{.tipo = std::move(kind),
                                                   .fecha = day_text_to_display(at),
                                                   .hora = time_text_12h(at),
                                                   .quien = row.text(1),
                                                   .at = at});
}

void name_ticket(CancellationRow& row, std::int64_t ticket, bool is_there)
{
    row.folio = fmt::format("Folio {}", ticket);
    // The number is shown in any case, but `ticket` is set only when that sale still exists.
    if (is_there)
        row.ticket = ticket;
}

/// One clause for days (?1 to ?2), one for a cashier (?1) in a shift (?2).
Filter choose_filter(const Scope& scope, std::string_view for_days, std::string_view for_cashier)
{
    if (const auto* days = std::get_if<Days>(&scope))
        return {for_days, {days->from(), days->to()}};
    const auto& [shift, cashier] = std::get<ShiftScope>(scope);
    // The cashier is always ?1 and the shift ?2, whatever order a clause names them in. Swapping
    // them would still run and give wrong rows.
    return {for_cashier, {cashier.value(), shift}};
}

Result<void> add_cancelled_tickets(TillReader& till, const Scope& scope, CancellationsPage& page, std::int64_t most)
{
    // In a shift, a sale concerns the cashier who made it and also the one who cancelled it.
    const Filter filter = choose_filter(scope, "s.cancelled_at>=?1 AND s.cancelled_at<=?2",
                                        "s.shift_id=?2 AND (s.user_id=?1 OR s.cancelled_by=?1)");
    Cents total = 0;
    const auto add = [&](const Row& row) {
        // Total and count come before the limit: with `most` at 50 and 60 cancellations, the page
        // says 60 and their full sum but lists 50.
        total = add_money(total, row.integer(4));
        if (++page.cancelaciones > most)
            return;
        CancellationRow& added = add_row(page, "Cancelación", row);
        name_ticket(added, row.integer(2), true);
        added.motivo = row.text(3);
        added.importe_texto = format_money(row.integer(4));
    };
    TRY(till.each_row(
        fmt::format("SELECT s.cancelled_at, COALESCE((SELECT name FROM users WHERE id=s.cancelled_by),'—'),"
                    " s.id, s.cancel_reason, s.total FROM sales s WHERE {} AND s.status='cancelada'"
                    " ORDER BY s.cancelled_at DESC",
                    filter.clause),
        add, filter.values));
    page.cancelaciones_texto = format_money(total);
    return {};
}

Result<void> add_exchanges(TillReader& till, const Scope& scope, CancellationsPage& page, std::int64_t most)
{
    // A cashier's exchanges are bound by the shift's opening time, not by a shift number.
    const Filter filter = choose_filter(scope, "a.at>=?1 AND a.at<=?2",
                                        "a.user_id=?1 AND a.at>=(SELECT opened_at FROM shifts WHERE id=?2)");
    const auto add = [&](const Row& row) {
        if (++page.cambios > most)
            return;
        CancellationRow& added = add_row(page, "Cambio de prendas", row);
        added.motivo =
            "Las prendas regresaron al inventario; el valor quedó como saldo a favor (no se devolvió dinero).";
        // A detail that does not parse still counts and is listed, with "—" as its folio and no
        // amount.
        if (const auto exchange = parse_exchange_detail(row.text(2))) {
            // Column 3 tells whether the old sale is still there: `substr` from 8 skips the seven
            // characters of "Ticket ", and CAST reads the digits that follow, 15 in "15 → ticket
            // 22".
            name_ticket(added, exchange->old_ticket, row.integer(3) == 1);
            added.importe_texto = exchange->amount;
        }
    };
    // A ticket made since then has only the number of the one that was exchanged and deleted.
    return till.each_row(fmt::format("SELECT a.at, COALESCE(u.name,'—'), a.detail, EXISTS(SELECT 1 FROM sales"
                                     " WHERE id=CAST(substr(a.detail,8) AS INTEGER) AND created_at<=a.at)"
                                     " FROM audit a LEFT JOIN users u ON u.id=a.user_id"
                                     " WHERE a.action='cambio' AND {} ORDER BY a.id DESC",
                                     filter.clause),
                         add, filter.values);
}

Result<void> add_layaway_refunds(TillReader& till, const Scope& scope, CancellationsPage& page, std::int64_t most)
{
    const Filter filter = movement_scope_filter(scope);
    const auto add = [&](const Row& row) {
        if (++page.devoluciones_apartado > most)
            return;
        CancellationRow& added = add_row(page, "Devolución de apartado", row);
        // A refund without a reference keeps the folio "—".
        if (const auto layaway = row.maybe_integer(2))
            added.folio = fmt::format("Apartado A-{}", *layaway);
        added.importe_texto = format_money(row.integer(3));
        added.motivo = row.text(4);
    };
    return till.each_row(fmt::format("SELECT m.created_at, COALESCE(u.name,'—'), m.ref_id, m.amount, m.note"
                                     " FROM movements m LEFT JOIN users u ON u.id=m.user_id"
                                     " WHERE m.kind='devolucion_apartado' AND {} ORDER BY m.id DESC",
                                     filter.clause),
                         add, filter.values);
}

} // namespace

ReadResult<CancellationsPage> list_cancellations(TillReader& till, const std::optional<ReportPeriod>& period,
                                                 std::int64_t user, std::int64_t most)
{
    // Held in a variable until the return, so that the three queries see the same state of the
    // till.
    const auto reading = TRY(ReadTransaction::begin(till));
    CancellationsPage page{.solo_mi_turno = !period,
                           .periodo_texto = period ? period->caption : "Lo tuyo del turno actual"};
    Scope scope;
    // With a period `user` plays no part; without one, it picks the cashier whose shift is read.
    if (period)
        scope = Days{period->start, period->end};
    else
        scope = TRY(find_cashier_scope(till, user));
    TRY(add_cancelled_tickets(till, scope, page, most));
    TRY(add_exchanges(till, scope, page, most));
    TRY(add_layaway_refunds(till, scope, page, most));
    // Compares the stored text, so it needs times whose text order is their time order. Equal
    // times keep the order of the calls above, and an empty time goes last. Up to three times
    // `most` rows remain.
    std::ranges::stable_sort(page.lista, std::greater(), &CancellationRow::at);
    return page;
}

} // namespace tendora::web
