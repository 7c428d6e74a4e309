/*
 * Gathers the first page's figures in one read. Two scopes steer it: the open shift, narrowed by
 * user_filter, and for an administrator today's date. Each query takes its WHERE clause and bound
 * values from a scope's filter, so lists and sums over the same scope choose by the same rule.
 */
#include "web/datos/inicio.h"

#include "comun/codigos.h"
#include "web/base/textos.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

// The clause uses the alias s from build_sale_row_query, and its values are bound, not pasted.
// Cancelled tickets are not excluded here, unlike in the totals.
ReadResult<std::vector<SaleRow>> list_sales_for_scope(TillReader& till, const Scope& scope)
{
    const Filter filter = TRY(sales_scope_filter(till, scope));
    return till.rows(
        fmt::format("{} WHERE {} ORDER BY s.id DESC LIMIT 500", build_sale_row_query(till), filter.clause),
        build_sale_row, filter.values);
}

Totals make_totals(Cents total, std::int64_t tickets)
{
    const Cents average = average_ticket(total, tickets);
    return {total, format_money(total), tickets, average, format_money(average)};
}

/// Of all its tickets, also those that the list leaves out.
ReadResult<Totals> sum_sales_for_scope(TillReader& till, const Scope& scope)
{
    const Filter filter = TRY(sales_scope_filter(till, scope));
    // SUM over no rows is null, hence the 0 for a scope without tickets.
    return till.row(
        fmt::format("SELECT COALESCE(SUM(s.total),0), COUNT(*) FROM sales s"
                    " WHERE {} AND s.status<>'cancelada'",
                    filter.clause),
        [](const Row& row) { return make_totals(row.integer(0), row.integer(1)); }, filter.values);
}

// Reads by position, so it must change together with the SELECT in list_incomes_for_scope. Without
// a reference there is neither a reference text nor a link. A layaway payment with reference 12
// and the note "Anticipo" becomes "Anticipo de apartado", "Apartado A-12" and "#/apartado/12"; a
// credit payment with a reference counts as the initial one and links to its ticket.
IncomeRow map_income_row(const Row& row)
{
    IncomeRow income{.id = row.integer(0),
                     .creada = row.text(1),
                     .hora = time_text_12h(row.text(1)),
                     .cajero = row.text(2),
                     .cliente = row.text(3),
                     .forma = std::string(payment_method_label(row.text(7))),
                     .monto = row.integer(8),
                     .monto_texto = format_money(row.integer(8)),
                     .turno_id = row.integer(9)};
    const bool is_layaway = row.text(4) == MovementKind::layaway_payment;
    const auto reference = row.maybe_integer(6);
    if (!reference) {
        income.concepto = is_layaway ? "Abono de apartado" : "Abono de crédito";
    } else if (is_layaway) {
        income.concepto = row.text(5) == "Anticipo" ? "Anticipo de apartado" : "Abono de apartado";
        income.referencia = fmt::format("Apartado A-{}", *reference);
        income.enlace = fmt::format("#/apartado/{}", *reference);
    } else {
        income.concepto = "Pago inicial de crédito";
        income.referencia = fmt::format("Folio {}", *reference);
        income.enlace = fmt::format("#/ticket/{}", *reference);
    }
    return income;
}

// The id settles the order of payments made at the same moment.
Result<std::vector<IncomeRow>> list_incomes_for_scope(TillReader& till, const Scope& scope)
{
    const Filter filter = movement_scope_filter(scope);
    return till.rows(
        fmt::format("SELECT m.id, m.created_at, COALESCE(u.name,'—'), COALESCE(c.name,''), m.kind, m.note,"
                    " m.ref_id, m.method, m.amount, m.shift_id"
                    " FROM movements m LEFT JOIN users u ON u.id=m.user_id"
                    " LEFT JOIN customers c ON c.id=m.customer_id"
                    " WHERE m.kind IN ('apartado','abono_credito') AND {}"
                    " ORDER BY m.created_at DESC, m.id DESC LIMIT 500",
                    filter.clause),
        map_income_row, filter.values);
}

// Cancellations are stored under their own kind and are subtracted. A sale of 50000, a credit
// payment of 20000 and a cancellation of 10000 give 60000. Withdrawals and other kinds do not
// count.
Result<Cents> sum_money_in(TillReader& till, const Scope& scope)
{
    const Filter filter = movement_scope_filter(scope);
    return till.value<Cents>(
        fmt::format("SELECT COALESCE(SUM(CASE WHEN m.kind='cancelacion' THEN -m.amount ELSE m.amount END),0)"
                    " FROM movements m WHERE m.kind IN ('venta','apartado','abono_credito','cancelacion') AND {}",
                    filter.clause),
        filter.values);
}

} // namespace

ReadResult<HomeData> load_home_data(TillReader& till, const ActiveUser& user, Date today)
{
    // Keeps the lists and the sums on one state, though a ticket may be rung up between the
    // queries.
    const auto reading = TRY(ReadTransaction::begin(till));
    HomeData home{.fecha_texto = long_date_text(today)};
    home.turno = TRY(find_open_shift_id(till));
    home.turno_abierto = home.turno.has_value();

    // Without an open shift, none_open takes the place of its id, so the same queries run.
    const ShiftScope shift{home.turno.value_or(ShiftScope::none_open), user_filter(user)};
    const Scope listed = user.is_admin() ? Scope(Days{today, today}) : shift;
    home.ventas = TRY(list_sales_for_scope(till, listed));
    home.entradas = TRY(list_incomes_for_scope(till, listed));
    home.entro = TRY(sum_money_in(till, shift));
    home.entro_texto = format_money(home.entro);
    home.resumen = TRY(sum_sales_for_scope(till, shift));
    home.alcance_texto = user.is_admin() ? "Todas las ventas de hoy" : own_sales_caption;
    // For an employee both scopes are the same, so this would only repeat resumen.
    if (user.is_admin())
        home.resumen_dia = TRY(sum_sales_for_scope(till, listed));
    return home;
}

} // namespace tendora::web
