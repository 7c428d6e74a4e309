/*
 * Layaways are read from the till and turned into texts that the pages show as they are. The list
 * and the detail both go through `query_layaway_views`, which adds up what was paid, has
 * `read_layaway_view` work out the balance and due state, and lets `name_garments` fill in the
 * garments. The page functions sit on top and limit an employee to her own layaways. Reads that
 * must agree with each other share one read transaction.
 */
#include "web/datos/apartados.h"

#include "comun/codigos.h"
#include "comun/texto.h"
#include "web/base/textos.h"
#include "web/datos/alcance.h"
#include "web/datos/ventas.h"

#include <fmt/core.h>

#include <map>

namespace tendora::web {
namespace {

// The day itself still counts: on 9 January with 3 days ahead it is 12 January.
std::string last_day_due_soon(const DueWindow& window)
{
    return to_stored_day(add_days(window.today, window.dias_por_vencer));
}

// Columns are taken by position, so their order must match the SELECT in `query_layaway_views`.
LayawayView read_layaway_view(const Row& row, const DueWindow& window)
{
    const std::string due_date = row.text(5);
    const Cents total = row.integer(6);
    const Cents paid = row.integer(7);
    // Paying 520 on a total of 500 leaves 0, not -20.
    const Cents left = std::max<Cents>(0, subtract_money(total, paid));
    const std::string stored_status = row.text(8);
    const DueState status = layaway_status_text(stored_status, due_date, window);
    // `huella` joins the stored status and the paid amount, so a new payment or a change of status
    // makes the one a phone holds out of date.
    return {.id = row.integer(0),
            .cliente = row.text(1),
            .telefono = row.text(2),
            .registro = row.text(3),
            .total_texto = format_money(total),
            .abonado_texto = format_money(paid),
            .saldo = left,
            .saldo_texto = format_money(left),
            .creado = day_text_to_display(row.text(4)),
            .limite = day_text_to_display(due_date),
            .estado = status.code,
            .estado_texto = status.text,
            .dias = status.days,
            .estado_base = stored_status,
            .huella = fmt::format("{}|{}", stored_status, format_money(paid)),
            .paid = paid,
            .user_id = row.integer(9)};
}

/// No index leads from a layaway to its lines, so those of the whole list are read in one pass.
Result<void> name_garments(TillReader& till, std::vector<LayawayView>& views)
{
    // The range below is taken from the first and last key, which an empty map does not have.
    if (views.empty())
        return {};
    // Sorted by id, so its two ends are the bounds of the query whatever the order of the list.
    std::map<std::int64_t, std::vector<std::string>> garments;
    // Gives each listed layaway an entry, even one without lines; the reader uses the entries to
    // tell which rows it wants.
    for (const LayawayView& view : views)
        garments[view.id];
    // The range also covers layaways that are not in the list: for 12 and 40 it reads the lines of
    // 13 as well, and these are dropped here.
    const auto add = [&](const Row& row) {
        if (const auto listed = garments.find(row.integer(0)); listed != garments.end()) {
            const std::int64_t pieces = row.integer(2);
            listed->second.push_back(pieces > 1 ? fmt::format("{} ×{}", row.text(1), pieces) : row.text(1));
        }
    };
    TRY(till.each_row("SELECT layaway_id, description, qty FROM layaway_items WHERE layaway_id BETWEEN ?1 AND ?2"
                      " ORDER BY id",
                      add, garments.begin()->first, garments.rbegin()->first));
    for (LayawayView& view : views)
        view.prendas = join(garments[view.id], ", ");
    return {};
}

/// `clauses` is a text of the code over layaways `l` and their customers `c`.
template <class... Args>
Result<std::vector<LayawayView>> query_layaway_views(TillReader& till, const DueWindow& window,
                                                     std::string_view clauses, const Args&... args)
{
    // Keeps the layaways and their garments from the same state of the till. It is also reached
    // with a caller's read transaction already begun.
    const auto reading = TRY(ReadTransaction::begin(till));
    // `clauses` becomes part of the SQL, so typed text may only come in through `args`. Paid is
    // the imported amount plus the movements of kind 'apartado': 100 imported and two payments of
    // 50 make 200. Refunds have another kind and are not subtracted. The outer joins keep a
    // layaway whose customer or user is gone, with a dash for the name.
    auto views = TRY(till.rows(
        fmt::format(
            "SELECT l.id, COALESCE(c.name,'—'), COALESCE(c.phone,''), COALESCE(u.name,'—'), l.created_at,"
            " l.due_date, l.total, l.imported_paid"
            " + COALESCE((SELECT SUM(amount) FROM movements m WHERE m.kind='apartado' AND m.ref_id=l.id),0),"
            " l.status, l.user_id FROM layaways l LEFT JOIN customers c ON c.id=l.customer_id"
            " LEFT JOIN users u ON u.id=l.user_id WHERE {}",
            clauses),
        [&](const Row& row) { return read_layaway_view(row, window); }, args...));
    TRY(name_garments(till, views));
    return views;
}

// The clauses end in their ORDER BY, so only a LIMIT can follow them.
struct Listing {
    std::string_view clauses; ///< ?4 is the last day that counts as due soon
    bool is_whole = false;
};

/// The oldest active ones are those that nobody fetches: a limit would leave out the ones that are due.
Listing choose_listing(std::string_view filtro)
{
    if (filtro == "todos")
        return {"TRUE ORDER BY l.id DESC"};
    // There is no lower bound, so those already overdue are included and come first.
    if (filtro == "avisos")
        return {"l.status='activo' AND l.due_date<=?4 ORDER BY l.due_date, l.id", true};
    if (filtro == "liquidados")
        return {"l.status='liquidado' ORDER BY l.id DESC"};
    if (filtro == "cancelados")
        return {"l.status='cancelado' ORDER BY l.id DESC"};
    return {"l.status='activo' ORDER BY l.due_date, l.id", true};
}

Result<std::vector<LayawayView>> list_layaways_for_web(TillReader& till, std::string_view filtro,
                                                       std::string_view search,
                                                       std::optional<std::int64_t> only_user,
                                                       const DueWindow& window, std::int64_t most)
{
    // SQLite takes a negative LIMIT as none.
    constexpr std::int64_t no_limit = -1;
    const Listing listing = choose_listing(filtro);
    std::string_view number = trim(search); // "A-12" is layaway 12
    // When nothing but those characters was typed, the search finds no position and `min` cuts the
    // whole text, leaving an empty number. A name such as "Ana" becomes "na", which equals no id
    // and so does no harm.
    number.remove_prefix(std::min(number.find_first_not_of("Aa-"), number.size()));
    // The alternatives of the search are in parentheses so that the user and status conditions
    // apply to each of them. A null ?3 lets everybody's layaways through. The test on ?4 holds for
    // every row; it names the parameter also in the listings whose clauses do not use it. The
    // percent signs mean nothing to `fmt` and reach SQL doubled.
    return query_layaway_views(till, window,
                               fmt::format("(?1='%%' OR c.name LIKE ?1 ESCAPE '\\' OR digits(c.phone) LIKE ?1 "
                                           "ESCAPE '\\' OR CAST(l.id AS TEXT)=?2)"
                                           " AND (?3 IS NULL OR l.user_id=?3) AND ?4 IS NOT NULL AND {} LIMIT ?5",
                                           listing.clauses),
                               like_pattern(search), number, only_user, last_day_due_soon(window),
                               listing.is_whole ? no_limit : most);
}

LayawayPaymentRow read_payment(const Row& row)
{
    const std::string at = row.text(0);
    const std::string note = row.text(5);
    // A refund is named as such even if it has a note; for a payment, the note takes the place of
    // "Abono".
    const bool is_refund = row.text(2) == MovementKind::layaway_refund;
    return {.fecha = day_text_to_display(at),
            .hora = time_text_12h(at),
            .quien = row.text(1),
            .tipo = is_refund ? "Devolución" : (note.empty() ? "Abono" : note),
            .forma = std::string(payment_method_label(row.text(3))),
            .monto_texto = format_money(row.integer(4))};
}

} // namespace

// The order of the tests matters: a closed layaway is never reported as overdue, however old its
// date. With 3 days ahead, a due date 1 day ago is "vencido", today up to 3 days ahead is
// "por_vencer", and 4 days ahead is "activo".
DueState layaway_status_text(std::string_view status, std::string_view due_date, const DueWindow& window)
{
    const auto due = parse_stored_day(due_date.substr(0, 10));
    // A date that cannot be read gives 0, the same as today, so `due` has to be tested before the
    // texts for today and tomorrow.
    const std::int64_t days = due ? days_from_epoch(*due) - days_from_epoch(window.today) : 0;
    if (status == LayawayStatus::delivered)
        return {"liquidado", "Entregado", days};
    if (status == LayawayStatus::cancelled)
        return {"cancelado", "Cancelado", days};
    if (days < 0)
        return {"vencido", fmt::format("Vencido hace {} día{}", -days, days == -1 ? "" : "s"), days};
    if (!due || days > window.dias_por_vencer)
        return {"activo", "Activo", days};
    // Only 0 and 1 get here, because negative days have returned above.
    if (days < 2)
        return {"por_vencer", days == 0 ? "Vence hoy" : "Vence mañana", days};
    return {"por_vencer", fmt::format("Vence en {} días", days), days};
}

ReadResult<std::optional<LayawayDetail>> load_layaway_detail(TillReader& till, std::int64_t id,
                                                             const DueWindow& window)
{
    // Covers all the reads below, so that the balance and the listed payments match.
    const auto reading = TRY(ReadTransaction::begin(till));
    auto found = TRY(query_layaway_views(till, window, "l.id=?1", id));
    if (found.empty())
        return std::nullopt;
    LayawayDetail detail{.apartado = std::move(found.front())};
    detail.renglones = TRY(till.rows(
        "SELECT description, qty, price FROM layaway_items WHERE layaway_id=?1 ORDER BY id",
        [](const Row& row) { return LayawayLine(row.text(0), row.integer(1), format_money(row.integer(2))); }, id));
    // Takes refunds too, so the amounts listed here need not add up to the paid amount of the
    // view.
    detail.abonos =
        TRY(till.rows("SELECT m.created_at, COALESCE(u.name,'—'), m.kind, m.method, m.amount, m.note"
                      " FROM movements m LEFT JOIN users u ON u.id=m.user_id"
                      " WHERE m.ref_id=?1 AND m.kind IN ('apartado','devolucion_apartado') ORDER BY m.id",
                      read_payment, id));
    // The view has this amount only as part of the sum, so it is read again to be shown apart. It
    // is no movement and would otherwise be absent from the payments.
    const Cents imported = TRY(till.value<Cents>("SELECT imported_paid FROM layaways WHERE id=?1", id));
    if (imported > 0)
        detail.importado_texto = format_money(imported);
    return detail;
}

ReadResult<DueLayawayCounts> count_due_layaways(TillReader& till, std::optional<std::int64_t> only_user,
                                                const DueWindow& window)
{
    // Uses the same limits as `layaway_status_text`: on 9 January with 3 days ahead, the 8th is
    // overdue, the 9th to the 12th are due soon and the 13th is in neither count. With no layaways
    // the query still gives a row, of zeros.
    return till.row(
        "SELECT COUNT(*) FILTER (WHERE due_date<?1), COUNT(*) FILTER (WHERE due_date BETWEEN ?1 AND ?2)"
        " FROM layaways WHERE status='activo' AND (?3 IS NULL OR user_id=?3)",
        [&](const Row& row) { return DueLayawayCounts{row.integer(0), row.integer(1), window.dias_por_vencer}; },
        to_stored_day(window.today), last_day_due_soon(window), only_user);
}

ReadResult<std::optional<LayawayDetail>> load_layaway_page(TillReader& till, const ActiveUser& user,
                                                           std::int64_t id, const DueWindow& window)
{
    auto detail = TRY(load_layaway_detail(till, id, window));
    // Another employee's layaway gets the same answer as an id that does not exist.
    if (detail && !user.is_admin() && detail->apartado.user_id != user.id)
        return std::nullopt;
    return detail;
}

ReadResult<LayawaysPage> load_layaways_page(TillReader& till, const ActiveUser& user, std::string_view filtro,
                                            std::string_view search, const DueWindow& window, std::int64_t most)
{
    // Without it, a payment or delivery between the two reads could make the counts disagree with
    // the list.
    const auto reading = TRY(ReadTransaction::begin(till));
    LayawaysPage page{.solo_mios = !user.is_admin()};
    // Counts all the layaways this user may see, whatever the filter, the search or the limit of
    // the list.
    page.avisos = TRY(count_due_layaways(till, user_filter(user), window));
    page.lista = TRY(list_layaways_for_web(till, filtro, search, user_filter(user), window, most));
    return page;
}

} // namespace tendora::web
