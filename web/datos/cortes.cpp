/*
 * Builds the cash cut pages from the till's stored shifts. A page loader first works out which
 * shifts the user may see; the stored row then comes from read_shifts, its sums from a
 * CashSummary, and the describe functions turn both into display texts. Each loader works inside
 * one ReadTransaction, and build_cash_cut_detail begins its own even when a page loader already
 * holds one. Adjustments come from a separate change log and are matched to a cut by its stored
 * closing time.
 */
#include "web/datos/cortes.h"

#include "comun/turno.h"
#include "web/base/textos.h"
#include "web/datos/alcance.h"

#include <fmt/core.h>

#include <algorithm>

namespace tendora::web {
namespace {

// One row of the query in read_shifts, filled by position, so the fields keep the order of its
// columns. A null closed_at means that the shift is still open; the amounts can be null by
// themselves.
struct StoredShift {
    std::int64_t id;
    std::string opener;
    std::string opened_at;
    std::optional<std::string> closed_at;
    std::optional<std::string> closer;
    std::optional<Cents> counted;
    std::optional<Cents> expected;
    std::string notes;
};

// The clauses are pasted in after WHERE, so they may also carry ORDER BY and LIMIT. They must be
// fixed text: values belong in args, which fill ?1 onwards. The LEFT JOIN keeps a shift whose
// opener has no user row and shows a dash for the name.
template <class... Args>
Result<std::vector<StoredShift>> read_shifts(TillReader& till, std::string_view clauses, const Args&... args)
{
    return till.rows(
        fmt::format("SELECT s.id, COALESCE(u.name,'—'), s.opened_at, s.closed_at,"
                    " (SELECT name FROM users WHERE id=s.closed_by), s.counted_cash, s.expected_cash, s.notes"
                    " FROM shifts s LEFT JOIN users u ON u.id=s.user_id WHERE {}",
                    clauses),
        [](const Row& row) {
            return StoredShift{row.integer(0),    row.text(1),          row.text(2),          row.maybe_text(3),
                               row.maybe_text(4), row.maybe_integer(5), row.maybe_integer(6), row.text(7)};
        },
        args...);
}

CutLine cut_line(std::string label, Cents amount, std::string sign)
{
    return {std::move(label), format_money(amount), std::move(sign)};
}

// The sign is only a text beside the amount. Withdrawals and cancellations therefore go in as they
// stand in the totals, and the minus tells the reader to take them off. The opening cash has no
// sign because it is the starting point.
std::vector<CutLine> cash_lines(const CashSummary& totals)
{
    return {
        cut_line("Fondo inicial", totals.opening_cash, ""),
        cut_line("Ventas en efectivo", totals.sales_cash, "+"),
        cut_line("Abonos a crédito en efectivo", totals.credit_payments_cash, "+"),
        cut_line("Abonos a apartados en efectivo", totals.layaway_payments_cash, "+"),
        cut_line("Ingresos de efectivo (cambio)", totals.deposits, "+"),
        cut_line("Retiros de efectivo", totals.withdrawals, "-"),
        cut_line("Devoluciones de apartados", totals.layaway_refunds, "-"),
        cut_line("Cancelaciones en efectivo", totals.cancellations_cash, "-"),
    };
}

// The last two lines carry no sign: they inform, and are no money received by card or transfer.
std::vector<CutLine> other_lines(const CashSummary& totals)
{
    return {
        cut_line("Ventas con tarjeta", totals.sales_card, "+"),
        cut_line("Abonos a crédito con tarjeta", totals.credit_payments_card, "+"),
        cut_line("Abonos a apartados con tarjeta", totals.layaway_payments_card, "+"),
        cut_line("Cancelaciones con tarjeta", totals.cancellations_card, "-"),
        cut_line("Ventas por transferencia", totals.sales_transfer, "+"),
        cut_line("Abonos a crédito por transferencia", totals.credit_payments_transfer, "+"),
        cut_line("Abonos a apartados por transferencia", totals.layaway_payments_transfer, "+"),
        cut_line("Cancelaciones por transferencia", totals.cancellations_transfer, "-"),
        cut_line("Vendido a crédito (sin cobrar aún)", totals.credit_sales_total, ""),
        cut_line("Descuentos dados", totals.discounts, ""),
    };
}

/// "05/03/2026, 9:41 a. m."
std::string date_time_text(std::string_view timestamp)
{
    return fmt::format("{}, {}", day_text_to_display(timestamp), time_text_12h(timestamp));
}

CashCut describe_cut(const StoredShift& shift, const CashSummary& totals)
{
    // A closed shift keeps the amount stored at its cut, even if the lines summed now give
    // another. With 150000 stored and 145000 summed, 150000 is shown. An open shift, or a closed
    // one without a stored amount, gets the fresh sum.
    const Cents expected = shift.closed_at && shift.expected ? *shift.expected : expected_cash(totals);
    CashCut cut{.id = shift.id,
                .abierto = !shift.closed_at,
                .abrio = shift.opener,
                .apertura = date_time_text(shift.opened_at),
                .esperado = expected,
                .esperado_texto = format_money(expected),
                .tarjeta_texto = format_money(card_total(totals)),
                .transferencia_texto = format_money(transfer_total(totals)),
                .notas = shift.notes,
                .efectivo = cash_lines(totals),
                .otros = other_lines(totals),
                .ventas = totals.cash_sales_count,
                .ventas_texto = format_money(totals.cash_sales_total),
                .cancelaciones = totals.cancelled_count};
    // The closer can be missing on a closed shift too; cerro then stays empty while cierre is set.
    if (shift.closed_at) {
        cut.cierre = date_time_text(*shift.closed_at);
        cut.cerro = shift.closer;
        cut.closed_at = *shift.closed_at;
    }
    // The difference is taken from the same expected amount that is shown above it, so the three
    // figures agree. Counted 147500 against 150000 gives -2500, a shortage.
    if (shift.counted) {
        cut.contado_texto = format_money(*shift.counted);
        cut.diferencia = subtract_money(*shift.counted, expected);
        cut.diferencia_texto = difference_text(*cut.diferencia);
    }
    return cut;
}

// In the order in which they were entered. A withdrawal without an authorizer gets an empty text
// there, whereas an unknown user shows as a dash.
Result<std::vector<WithdrawalRow>> list_withdrawals(TillReader& till, std::int64_t shift)
{
    return till.rows(
        "SELECT m.created_at, COALESCE(u.name,'—'), m.amount, m.note,"
        " COALESCE((SELECT name FROM users WHERE id=m.authorized_by),'')"
        " FROM movements m LEFT JOIN users u ON u.id=m.user_id"
        " WHERE m.shift_id=?1 AND m.kind='retiro' ORDER BY m.id",
        [](const Row& row) {
            const std::string at = row.text(0);
            return WithdrawalRow{day_text_to_display(at),      time_text_12h(at), row.text(1),
                                 format_money(row.integer(2)), row.text(3),       row.text(4)};
        },
        shift);
}

// Works from the stored row alone, without summing the shift's movements, which keeps a long list
// cheap. With 50000 counted and nothing stored as expected, the difference is therefore 50000.
ShiftRow describe_closed_shift(const StoredShift& shift)
{
    const Cents expected = shift.expected.value_or(0);
    const Cents counted = shift.counted.value_or(0);
    const Cents difference = subtract_money(counted, expected);
    return {.id = shift.id,
            .abrio = shift.opener,
            .apertura = date_time_text(shift.opened_at),
            .cierre = date_time_text(shift.closed_at.value_or("")),
            .cerro = shift.closer.value_or("—"),
            .esperado_texto = format_money(expected),
            .contado_texto = format_money(counted),
            .diferencia = difference,
            .diferencia_texto = difference_text(difference),
            .closed_at = shift.closed_at.value_or("")};
}

/// The newest closed shift that she opened, moved money in or sold in. No index leads from a shift to its tickets,
/// so those are gone through once, not once for each shift.
Result<std::optional<std::int64_t>> find_last_shift_worked(TillReader& till, std::int64_t user)
{
    const auto opened_or_moved = TRY(till.maybe_value<std::int64_t>(
        "SELECT s.id FROM shifts s WHERE s.closed_at IS NOT NULL AND (s.user_id=?1"
        " OR EXISTS(SELECT 1 FROM movements m WHERE m.shift_id=s.id AND m.user_id=?1)) ORDER BY s.id DESC LIMIT 1",
        user));
    // Looks only at shifts newer than the one found above, or at all of them when there was none,
    // as ids start above 0. MAX gives one row even without a match, holding null, hence the
    // optional inside value. CROSS JOIN makes SQLite keep sales as the outer loop.
    const auto only_sold = TRY(till.value<std::optional<std::int64_t>>(
        "SELECT MAX(x.shift_id) FROM sales x CROSS JOIN shifts s ON s.id=x.shift_id"
        " WHERE x.shift_id>?2 AND x.user_id=?1 AND s.closed_at IS NOT NULL",
        user, opened_or_moved.value_or(0)));
    // A shift found by sales has the higher id by the condition above, so it wins. Having opened
    // shift 12 and sold in 15, she gets 15; without sales after 12, she gets 12.
    return only_sold ? only_sold : opened_or_moved;
}

Result<std::vector<StoredShift>> read_visible_shifts(TillReader& till, std::optional<std::int64_t> only_user,
                                                     std::int64_t most)
{
    if (!only_user)
        return read_shifts(till, "s.closed_at IS NOT NULL ORDER BY s.id DESC LIMIT ?1", most);
    const auto last = TRY(find_last_shift_worked(till, *only_user));
    // One id gives at most one row, so the limit plays no part here.
    return read_shifts(till, "s.id=?1", last);
}

/// The newest `most`; of one user, only the last in which she worked.
ReadResult<std::vector<ShiftRow>> list_shifts(TillReader& till, std::optional<std::int64_t> only_user,
                                              std::int64_t most)
{
    const auto shifts = TRY(read_visible_shifts(till, only_user, most));
    std::vector<ShiftRow> rows;
    std::ranges::transform(shifts, std::back_inserter(rows), describe_closed_shift);
    return rows;
}

} // namespace

ReadResult<std::optional<CashCut>> build_cash_cut_detail(TillReader& till, std::int64_t shift)
{
    // Held until the function returns, so that the shift, its sums and its withdrawals all come
    // from the same state of the till.
    const auto reading = TRY(ReadTransaction::begin(till));
    const auto found = TRY(read_shifts(till, "s.id=?1", shift));
    if (found.empty())
        return std::nullopt;
    CashSummary totals;
    TRY(add_shift(till, totals, shift));
    CashCut cut = describe_cut(found.front(), totals);
    cut.retiros = TRY(list_withdrawals(till, shift));
    return cut;
}

ReadResult<CashCutsPage> load_cash_cuts_page(TillReader& till, const ActiveUser& user,
                                             const std::filesystem::path& bitacora, std::int64_t most)
{
    // Read before the transaction begins, so the till's read is not held open while the change log
    // is gone through.
    const auto adjustments = list_shift_adjustments(bitacora);
    const auto reading = TRY(ReadTransaction::begin(till));
    const auto open_shift = TRY(find_open_shift_id(till));
    CashCutsPage page{.hay_turno_abierto = open_shift.has_value()};
    // An employee learns that a shift is open, but gets a note in place of its figures.
    if (!user.is_admin())
        page.nota = "Puedes ver el corte de tu último turno cuando ya se haya cerrado.";
    else if (open_shift)
        page.en_curso = TRY(build_cash_cut_detail(till, *open_shift));
    page.cerrados = TRY(list_shifts(till, user_filter(user), most));
    // Marks a shift whose latest adjustment is not earlier than its cut. Stored times are compared
    // as they are, and an equal time counts as after the cut.
    for (ShiftRow& row : page.cerrados)
        if (const auto last = adjustments.find(row.id); last != adjustments.end())
            row.con_ajustes = last->second >= row.closed_at;
    return page;
}

ReadResult<std::optional<CashCutPage>> load_cash_cut_page(TillReader& till, const ActiveUser& user,
                                                          const std::filesystem::path& bitacora, std::int64_t shift)
{
    const auto reading = TRY(ReadTransaction::begin(till));
    if (!user.is_admin()) {
        // An empty result equals no shift, so an employee without a closed shift is refused every
        // one. A refusal looks the same to the caller as a shift that does not exist.
        const auto hers = TRY(find_last_shift_worked(till, user.id));
        if (hers != shift)
            return std::nullopt;
    }
    auto cut = TRY(build_cash_cut_detail(till, shift));
    if (!cut)
        return std::nullopt;
    CashCutPage page{std::move(*cut), {}};
    // An open shift has an empty closed_at, against which every entry in the log would count as
    // later.
    if (page.abierto)
        return page;
    // The order is that of ?1 and ?2 in the clause below. The time limit is inclusive, as in
    // load_cash_cuts_page, so the mark in the list and the entries here follow the same rule.
    const SqlValue since_the_cut[]{shift, page.closed_at};
    if (auto changes = list_action_entries(
            bitacora, "WHERE turno_original=?1 AND en>=?2 AND resultado='hecho' ORDER BY id", since_the_cut))
        page.ajustes = std::move(*changes);
    return page;
}

// The size is always written without a sign; the word tells the direction. A difference of exactly
// cut_tolerance still reads as exact, but with the amount in brackets; only 0 leaves the amount
// out.
std::string difference_text(Cents difference)
{
    if (difference == 0)
        return "Cuadró exacto";
    const bool is_over = difference > 0;
    const Cents size = is_over ? difference : subtract_money(0, difference);
    if (size <= cut_tolerance)
        return fmt::format("Cuadró exacto ({} {})", is_over ? "sobraron" : "faltaron", format_money(size));
    return fmt::format("{} {}", is_over ? "Sobraron" : "Faltaron", format_money(size));
}

} // namespace tendora::web
