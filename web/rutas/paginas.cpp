/*
 * Answers the GET requests of the pages: home, tickets, stock, reports, cuts, layaways, customers
 * and the action log. The table at the end ties each path to its guards and its handler. A handler
 * turns the query into a period, a search text or a number of rows, and hands these with the
 * till's reader to a loading function that does the work. What differs by role comes from
 * `call.user`, so the session has to be known before a handler runs.
 */
#include "comun/texto.h"
#include "web/datos/apartados.h"
#include "web/datos/cancelaciones.h"
#include "web/datos/catalogo.h"
#include "web/datos/clientes.h"
#include "web/datos/cortes.h"
#include "web/datos/inicio.h"
#include "web/datos/reporte.h"
#include "web/datos/ticket.h"
#include "web/rutas/entradas.h"
#include "web/rutas/ruta.h"

namespace tendora::web {
namespace {

// Longer text is cut, not refused: of 61 characters the last is dropped.
constexpr std::size_t longest_search = 60;

/// Of a list that may be long. The pages ask for one row more than they show, and so know whether there are others;
/// who doesn't ask gets `usual`.
std::int64_t rows_wanted(std::string_view cuantos, std::int64_t usual)
{
    // Empty, zero or negative gives `usual`. There is no upper limit here: 1000 asks for 1000
    // rows.
    const auto wanted = parse_signed_int(cuantos);
    return wanted && *wanted > 0 ? *wanted : usual;
}

/// What is missing and what is not the user's to see get the same answer.
template <class Page>
ApiResult<Page> found_or(ReadResult<std::optional<Page>> read, std::string refusal)
{
    // A failed read stays an error of its own and doesn't become a 404.
    auto page = TRY(std::move(read));
    if (!page)
        return not_found_error(std::move(refusal));
    return std::move(*page);
}

/// An employee chooses none, whatever she sends.
ApiResult<std::optional<ReportPeriod>> chosen_period(const Call& call, const PeriodQuery& query)
{
    // None isn't an error: with it the reports keep to her open shift. A bad period from her is
    // thereby ignored, while from an administrator it is a 400.
    if (!call.user.is_admin())
        return std::nullopt;
    const auto period = parse_report_period(query.periodo, query.desde, query.hasta, local_today());
    if (!period)
        return status_error(400, period.error().text);
    return *period;
}

DueWindow due_window(const Call& call)
{
    // Shared by the list, the single layaway and the count of notices, so that the three agree on
    // what is due.
    return {local_today(), call.state.config.dias_por_vencer};
}

ApiResult<HomeData> handle_home(const Call& call)
{
    return load_home_data(call.till(), call.user, local_today());
}

ApiResult<TicketDetail> handle_ticket(const Call& call)
{
    return found_or(load_ticket_page(call.till(), call.user, call.id),
                    "No se encontró ese ticket, o no tienes permiso para verlo.");
}

ApiResult<std::vector<InventoryRow>> handle_inventory(const Call& call)
{
    return list_inventory(call.till(), call.state.config.stock_bajo);
}

ApiResult<ReportAnswer> handle_report(const Call& call, const PeriodQuery& query)
{
    const auto period = TRY(chosen_period(call, query));
    // Without a period, the id is what tells whose sales to count.
    return load_sales_report_answer(call.till(), period, call.user.id);
}

ApiResult<CancellationsPage> handle_cancellations(const Call& call, const PeriodListQuery& query)
{
    const auto period = TRY(chosen_period(call, query));
    return list_cancellations(call.till(), period, call.user.id, rows_wanted(query.cuantos, 500));
}

ApiResult<CashCutsPage> handle_cash_cuts(const Call& call, const ListQuery& query)
{
    // The cuts come from the till's file, their later corrections from the action log, which is a
    // second file.
    return load_cash_cuts_page(call.till(), call.user, call.state.bitacora_path, rows_wanted(query.cuantos, 90));
}

ApiResult<CashCutPage> handle_cash_cut(const Call& call)
{
    return found_or(load_cash_cut_page(call.till(), call.user, call.state.bitacora_path, call.id),
                    "No se encontró ese corte, o no tienes permiso para verlo.");
}

ApiResult<LayawaysPage> handle_layaways(const Call& call, const LayawayListQuery& query)
{
    return load_layaways_page(call.till(), call.user, query.filtro, first_characters(query.q, longest_search),
                              due_window(call), rows_wanted(query.cuantos, 500));
}

ApiResult<LayawayDetail> handle_layaway(const Call& call)
{
    return found_or(load_layaway_page(call.till(), call.user, call.id, due_window(call)),
                    "No se encontró ese apartado, o no tienes permiso para verlo.");
}

ApiResult<DueLayawayCounts> handle_due_layaways(const Call& call)
{
    return count_due_layaways(call.till(), user_filter(call.user), due_window(call));
}

ApiResult<CustomerWalletPage> handle_customers(const Call& call, const SearchQuery& query)
{
    return list_customers_with_wallet(call.till(), first_characters(query.q, longest_search),
                                      rows_wanted(query.cuantos, 300));
}

ApiResult<CustomerDetail> handle_customer(const Call& call, const ListQuery& query)
{
    // The limit is on the customer's purchases; the customer is found by id.
    return found_or(load_customer_detail(call.till(), call.id, rows_wanted(query.cuantos, 100)),
                    "No se encontró ese cliente.");
}

ApiResult<std::vector<ActionLogRow>> handle_action_log(const Call& call, const ListQuery& query)
{
    // Bound to ?1; with the descending id, the newest entries are the ones kept.
    const SqlValue most[]{rows_wanted(query.cuantos, 300)};
    return list_action_entries(call.state.bitacora_path, "ORDER BY id DESC LIMIT ?1", most);
}

} // namespace

Routes page_routes()
{
    using namespace guard;
    // The handlers of stock, customers and action log don't pass the user on to the query, so
    // `admin` is what keeps employees out. The other routes leave it to the loading functions to
    // narrow the answer by user. A new route needs one or the other.
    return {
        {"GET", "/api/inicio", session, handle_home},
        {"GET", "/api/ticket/{id}", session, handle_ticket},
        {"GET", "/api/inventario", session | admin, handle_inventory},
        {"GET", "/api/reporte", session | recent_pin, handle_report},
        {"GET", "/api/cancelaciones", session | recent_pin, handle_cancellations},
        {"GET", "/api/cortes", session | recent_pin, handle_cash_cuts},
        {"GET", "/api/corte/{id}", session | recent_pin, handle_cash_cut},
        {"GET", "/api/apartados", session, handle_layaways},
        {"GET", "/api/apartado/{id}", session, handle_layaway},
        {"GET", "/api/avisos", session, handle_due_layaways},
        {"GET", "/api/clientes", session | admin, handle_customers},
        {"GET", "/api/cliente/{id}", session | admin, handle_customer},
        {"GET", "/api/bitacora", session | admin, handle_action_log, "Algo falló."},
    };
}

} // namespace tendora::web
