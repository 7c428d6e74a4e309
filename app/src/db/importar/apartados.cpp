/// A sheet of layaways that are still being paid off. What was paid before is no money in this till.
#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/importar/celdas.h"
#include "db/importar/filas.h"
#include "db/importar/nombres.h"

#include <fmt/format.h>

#include <set>

namespace tendora {
namespace {

// `header` must stay the first member: members are initialised in the order of their declaration,
// and each column below searches it.
struct LayawayColumns {
    SheetRow header;
    NameColumns customer{header, {"cliente", "razon", "nombre"}};
    SheetColumn total{header, {"deuda", "total", "importe", "monto"}};
    SheetColumn paid{header, {"abonado", "pagado", "anticipo", "abonos"}};
    SheetColumn remaining{header, {"insoluto", "resta", "saldo", "pendiente"}};
    SheetColumn due_date{header, {"vencimiento", "vence", "limite"}};
    SheetColumn days{header, {"dias"}};
    SheetColumn ticket{header, {"ticket", "folio"}};
    SheetColumn reference{header, {"uuid", "id_venta", "idventa"}};
    SheetColumn returned{header, {"devuelto", "cancelado"}};
    SheetColumn phone{header, {"tel", "celular"}};

    // Paid or remaining alone cannot give the total, but together they add up to it.
    bool tell_total() const { return total.exists() || (paid.exists() && remaining.exists()); }
};

// Once read_amounts has accepted them, `total` is at least 1 and `paid` lies between 0 and
// `total`.
struct Amounts {
    Cents total = 0;
    Cents paid = 0;

    auto operator<=>(const Amounts&) const = default;
};

/// What tells a layaway from another when the other program gave it no number.
struct Terms {
    Id customer = 0;
    Amounts amounts;
    std::string due_date;

    // Gives the set in KnownLayaways its order and equality: two layaways count as the same only
    // if customer, both amounts and due date agree.
    auto operator<=>(const Terms&) const = default;
};

/// The store's layaways, held in memory because it has no index to find them by.
class KnownLayaways {
public:
    static Result<KnownLayaways> load(Db& db)
    {
        // Takes `imported_paid`, the figure that insert_layaway stored from the sheet, so that
        // stored terms can be compared with those of a row.
        const auto stored = TRY(
            db.rows("SELECT import_ref,customer_id,total,imported_paid,due_date FROM layaways", [](const Row& row) {
                return std::pair(row.text(0), Terms{row.integer(1), {row.integer(2), row.integer(3)}, row.text(4)});
            }));
        KnownLayaways known;
        for (const auto& [identity, terms] : stored)
            known.add(identity, terms);
        return known;
    }

    bool contains(std::string_view identity, const Terms& terms) const
    {
        // A row with a number is judged by that number alone, even if its amounts differ from the
        // stored ones; terms decide only for a row without one. ASCII case is ignored, so "A-12"
        // and "a-12" are one layaway.
        return identity.empty() ? m_terms.contains(terms) : m_identities.contains(to_ascii_lower(identity));
    }

    void add(std::string_view identity, const Terms& terms)
    {
        // An empty identity may go in as well; `contains` does not look it up.
        m_identities.insert(to_ascii_lower(identity));
        m_terms.insert(terms);
    }

private:
    std::set<std::string> m_identities;
    std::set<Terms> m_terms;
};

// Carried from row to row through one import. `user` and `columns` are references and must outlive
// it.
struct LayawayImport {
    const User& user;
    const LayawayColumns& columns;
    std::string usual_due_date;
    CustomerNames names;
    KnownLayaways known;
};

/// Any two of total, paid and remaining give the third.
std::optional<Amounts> read_amounts(const LayawayColumns& columns, SheetRow row)
{
    const auto total = columns.total.amount(row);
    const auto paid = columns.paid.amount(row);
    const auto remaining = columns.remaining.amount(row);
    Amounts amounts;
    // A total of 1,000 with 300 remaining gives 700 paid, and a total alone gives 0 paid. If all
    // three are there, `remaining` is not consulted. Without a total, 700 paid and 300 remaining
    // give 1,000.
    if (total)
        amounts = {*total, paid.value_or(*total - remaining.value_or(*total))};
    else if (paid && remaining)
        amounts = {*paid + *remaining, *paid};
    // Also catches columns that contradict each other: a total of 1,000 with 1,200 remaining would
    // mean -200 paid. A layaway paid in full is accepted.
    if (amounts.total < 1 || amounts.paid < 0 || amounts.paid > amounts.total)
        return std::nullopt;
    return amounts;
}

/// That many days from today; nothing for what is no whole number or leads beyond the calendar.
std::optional<std::string> read_days_from_today(std::string_view text)
{
    const auto days = parse_signed_int(text);
    const std::int64_t today = days_from_epoch(local_today());
    // The bounds are worked out from today's day number and compared with `days` as it stands, so
    // a huge number is refused before anything is added to it. Negative numbers pass and give a
    // date in the past.
    if (!days || *days < days_from_epoch({1, 1, 1}) - today || *days > days_from_epoch({9999, 12, 31}) - today)
        return std::nullopt;
    return date_in_days(*days);
}

Result<std::string> load_usual_due_date(Db& db)
{
    const std::string days = TRY(get_setting(db, "layaway_days"));
    // A setting that is no usable number falls back to the default, so there is a due date in any
    // case.
    return read_days_from_today(days).value_or(date_in_days(default_number("layaway_days")));
}

std::optional<std::string> read_due_date(const LayawayColumns& columns, SheetRow row)
{
    // A date in the sheet wins over a number of days; if neither can be read, the caller puts in
    // the usual due date.
    if (const auto date = parse_import_date(columns.due_date.text(row)))
        return to_stored_day(*date);
    return read_days_from_today(columns.days.text(row));
}

Result<void> insert_layaway(Db& db, const User& user, const Terms& terms, std::string_view identity,
                            std::string_view ticket)
{
    // The layaway is dated by its ticket if a time can be read from that, otherwise by the moment
    // of the import. What was paid earlier goes into `imported_paid` and is not entered as a
    // movement.
    TRY(db.run("INSERT INTO layaways(customer_id,user_id,created_at,due_date,total,status,imported_paid,import_ref)"
               " VALUES(?1,?2,?3,?4,?5,'activo',?6,?7)",
               terms.customer, user.id, parse_ticket_timestamp(ticket).value_or(now_timestamp()), terms.due_date,
               terms.amounts.total, terms.amounts.paid, identity));
    const std::string description = ticket.empty()
                                        ? "Apartado del sistema anterior"
                                        : fmt::format("Apartado del sistema anterior (ticket {})", ticket);
    // The sheet does not say what was set aside, so a single item without category carries the
    // whole total as its price. The id is that of the layaway just inserted, so no other insert
    // may come between.
    return db.run("INSERT INTO layaway_items(layaway_id,category_id,description,qty,price) VALUES(?1,NULL,?2,1,?3)",
                  db.last_insert_id(), description, terms.amounts.total);
}

Result<RowOutcome> import_layaway(Db& db, LayawayImport& run, SheetRow row)
{
    const LayawayColumns& columns = run.columns;
    const std::string name = columns.customer.text(row);
    const auto amounts = read_amounts(columns, row);
    // These rows are left out before the customer is looked up, so that a sum line or a returned
    // layaway does not create a customer.
    if (name.empty() || is_total(name) || parse_yes_no(columns.returned.text(row)) || !amounts)
        return RowOutcome::Skipped;

    const std::string phone = parse_import_phone(columns.phone.text(row));
    // Comes before the comparison with known layaways because the terms need the customer's id.
    const NamedCustomer customer = TRY(run.names.find_or_create_customer_by_name(db, name, phone));
    const Terms terms{customer.id, *amounts, read_due_date(columns, row).value_or(run.usual_due_date)};
    const std::string_view ticket = columns.ticket.text(row);
    const std::string_view reference = columns.reference.text(row);
    // The reference has priority over the ticket; with neither, the identity is empty and the
    // terms decide.
    const std::string_view identity = reference.empty() ? ticket : reference;
    if (run.known.contains(identity, terms))
        return RowOutcome::Unchanged;
    TRY(insert_layaway(db, run.user, terms, identity, ticket));
    // Lets a later row of the same sheet with the same identity be recognised as a repetition.
    run.known.add(identity, terms);
    return RowOutcome::Created;
}

} // namespace

bool is_layaway_header(SheetRow header)
{
    // Asks for the same columns as import_layaway_rows, so a header accepted here is not refused
    // there.
    const LayawayColumns columns{header};
    return columns.customer.exists() && columns.tell_total();
}

Result<ImportResult> import_layaway_rows(Db& db, const User& user, const ImportSheet& rows)
{
    // The first row is taken as the header, so `rows` must not be empty.
    const LayawayColumns columns{rows.front()};
    if (!columns.customer.exists())
        return invalid("No encontré la columna del cliente.");
    if (!columns.tell_total())
        return invalid("No encontré el total del apartado (columna de deuda, total o importe).");

    LayawayImport run{user, columns};
    // The due date, customers and layaways are loaded once, before the first row, and then serve
    // all of them.
    run.usual_due_date = TRY(load_usual_due_date(db));
    run.names = TRY(CustomerNames::load(db));
    run.known = TRY(KnownLayaways::load(db));
    const ImportResult result = TRY(
        import_each_row(rows, ImportKind::Layaways, [&](SheetRow row) { return import_layaway(db, run, row); }));
    TRY(write_audit(
        db, user.id, "importar_apartados",
        fmt::format("{} nuevos, {} ya existían, {} omitidos", result.created, result.unchanged, result.skipped)));
    return result;
}

} // namespace tendora
