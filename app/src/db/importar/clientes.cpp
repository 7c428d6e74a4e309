/// A sheet of customers: new ones are created, known ones completed, and debts from before come along.
#include "comun/telefono.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/importar/celdas.h"
#include "db/importar/filas.h"
#include "db/importar/nombres.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

namespace tendora {
namespace {

using Words = std::initializer_list<std::string_view>;

/// "Debe desde" and "Saldo a favor" are no debt, "Límite de crédito" is no charge, and nobody owes since her birth.
/// A heading with a word of `unless` stays all the same.
std::vector<std::string> without(Words words, SheetRow header, Words unless = {})
{
    std::vector<std::string> others(header.begin(), header.end());
    const auto is_left_out = [&](std::string_view cell) {
        const std::string heading = fold_accents(cell);
        const auto has = [&](std::string_view word) { return heading.contains(word); };
        return std::ranges::any_of(words, has) && std::ranges::none_of(unless, has);
    };
    // Blanked, not erased: a `SheetColumn` keeps the index of its heading and uses it on the data
    // rows, so each heading must stay in its place.
    std::ranges::replace_if(others, is_left_out, "");
    return others;
}

/// Without other people's names and phones, which say whose they are: "Aval celular", "Nombre del agente".
std::vector<std::string> only_own(SheetRow header)
{
    // These go first because the test of endings below would let them through: "Aval celular" does
    // end in "celular".
    std::vector<std::string> own = without({"vend", "aval", "sucursal"}, header);
    const auto is_somebody_elses = [](std::string_view cell) {
        const std::string heading = fold_accents(trim(cell));
        const Words endings = {"nombre", "celular", "movil", "cliente", "completo", "comercial"};
        // The end of a heading tells whose it is: "Nombre del agente" ends in "agente" and is
        // blanked.
        return std::ranges::none_of(endings, [&](std::string_view end) { return heading.ends_with(end); });
    };
    std::ranges::replace_if(own, is_somebody_elses, "");
    return own;
}

// Finds each column once, from the header, for use on all rows. `header` must stay the first
// member, since the initialisers after it read it. The filtered headers are temporaries, which is
// fine because a column keeps an index and no view of them.
struct CustomerColumns {
    SheetRow header;
    NameColumns name{header, {"razon", "nombre", "cliente"}};
    SheetColumn phone{header, {"tel", "celular", "movil"}};
    SheetColumn address{header, {"direc", "domicilio", "calle"}};
    SheetColumn notes{header, {"nota", "coment", "observ"}};
    SheetColumn credit_limit{header, {"limite"}};
    SheetColumn balance{without({"desde", "favor", "monedero", "puntos"}, header),
                        {"saldo", "insoluto", "adeudo", "deuda", "debe"}};
    SheetColumn charges{without({"limite", "favor"}, header), {"credito", "cargos"}};
    SheetColumn payments{header, {"abonado", "abonos", "pagado"}};
    // The third list rescues headings that the first would drop: "falta" contains "alta", and
    // "Fecha de alta del crédito" is about a debt after all.
    SheetColumn debt_date{
        without({"nac", "cumple", "alta", "ingreso", "registro"}, header, {"deud", "credito", "falta"}),
        {"ultimadeuda", "ultima deuda", "debe desde", "fecha"}};

    // For who has no "Razón social" or no "Teléfono".
    SheetColumn first_name{only_own(header), {"nombre"}};
    SheetColumn mobile{only_own(header), {"celular", "movil"}};

    // Charges need the payments beside them; alone they do not say what is still owed.
    bool tell_debts() const { return balance.exists() || (charges.exists() && payments.exists()); }
};

struct Contact {
    std::string phone;
    std::string address;
    std::string notes;

    // Lets `add_contact` see whether anything changed and spare the write if not.
    bool operator==(const Contact&) const = default;
};

void append_note_line(std::string& notes, std::string_view line)
{
    // Every text contains the empty one, so an empty line adds nothing. A line that is already
    // there is not repeated, which keeps a second import of the same sheet from growing the notes.
    if (!notes.contains(line))
        notes.append(notes.empty() ? "" : "\n").append(line);
}

/// Fills what is empty. Nothing is overwritten: what differs goes into the notes.
Contact complete_contact(Contact known, const Contact& told)
{
    // A differing phone goes into the notes only if they do not hold that number yet, under
    // whatever words. The stored phone is passed through `keep_phone_digits` for the comparison,
    // since it may be written in another way than the imported one.
    if (known.phone.empty())
        known.phone = told.phone;
    else if (keep_phone_digits(known.phone) != told.phone && !told.phone.empty() &&
             !known.notes.contains(told.phone))
        append_note_line(known.notes, fmt::format("Otro teléfono: {}", told.phone));
    if (known.address.empty())
        known.address = told.address;
    else if (known.address != told.address && !told.address.empty())
        append_note_line(known.notes, fmt::format("Otra dirección: {}", told.address));
    append_note_line(known.notes, told.notes);
    return known;
}

/// Whether it added anything.
Result<bool> add_contact(Db& db, Id customer, const Contact& told)
{
    // Read afresh for each row, so that a second row of the same customer builds on what the first
    // one wrote.
    const Contact stored = TRY(db.row(
        "SELECT phone,address,notes FROM customers WHERE id=?1",
        [](const Row& row) { return Contact{row.text(0), row.text(1), row.text(2)}; }, customer));
    const Contact completed = complete_contact(stored, told);
    if (completed == stored)
        return false;
    TRY(db.run("UPDATE customers SET phone=?2,address=?3,notes=?4 WHERE id=?1", customer, completed.phone,
               completed.address, completed.notes));
    return true;
}

Cents read_balance(const CustomerColumns& columns, SheetRow row)
{
    // A balance column decides alone: where its cell cannot be read the balance is 0, and charges
    // and payments are not tried.
    if (columns.balance.exists())
        return columns.balance.amount(row).value_or(0);
    if (!columns.tell_debts())
        return 0;
    const auto charges = columns.charges.amount(row);
    // An empty cell means nothing was paid, but an unreadable one leaves the balance unknown.
    // Charges of 500 give 500 with an empty cell and 0 with "?".
    const auto payments = columns.payments.text(row).empty() ? 0 : columns.payments.amount(row);
    return charges && payments ? *charges - *payments : 0;
}

// Takes over old debts, at most one for each customer, and counts those it had to leave out. One
// object must serve the whole sheet, since it remembers which customers already came with a debt.
class Debts {
public:
    /// Whether it was added: with a credit history here, the customer may have paid it already.
    Result<bool> add(Db& db, Id customer, Cents balance, std::optional<Date> since)
    {
        // False if an earlier row brought a debt for this customer, whether or not that one was
        // stored.
        const bool is_first = m_customers.insert(customer).second;
        // The conditions stand in the UPDATE itself, so `changes` tells whether the debt was
        // taken. A balance already imported, a credit payment or a credit sale blocks it. Without
        // a date the debt counts from now.
        TRY(db.run("UPDATE customers SET imported_balance=?2,imported_since=?3 WHERE id=?1 AND imported_balance=0"
                   " AND NOT EXISTS(SELECT 1 FROM movements WHERE customer_id=?1 AND kind='abono_credito')"
                   " AND NOT EXISTS(SELECT 1 FROM sales WHERE customer_id=?1 AND kind='credito')",
                   customer, balance, since ? to_stored_timestamp({*since}) : now_timestamp()));
        if (db.changes() > 0)
            return true;
        // An earlier import of the same sheet may have brought it in.
        const bool is_known =
            TRY(db.value<bool>("SELECT imported_balance=?2 FROM customers WHERE id=?1", customer, balance));
        // Two rows of one name with 300 each: the first is stored, and the second is counted here
        // although the stored balance equals it, because it is another debt. When the sheet is
        // imported again, the first row finds its own 300 and is not counted.
        if (!is_first || !is_known)
            ++m_left_out;
        return false;
    }

    std::uint64_t left_out() const { return m_left_out; }

private:
    std::set<Id> m_customers; ///< to this import, all of one name are one
    std::uint64_t m_left_out = 0;
};

Result<RowOutcome> import_customer(Db& db, CustomerNames& names, Debts& debts, const CustomerColumns& columns,
                                   SheetRow row)
{
    std::string name = columns.name.text(row);
    // Surnames alone do not make a name here; the fallback is a heading of the person's own that
    // has "nombre" in it.
    if (name.empty())
        name = columns.first_name.text(row);
    if (name.empty() || is_total(name))
        return RowOutcome::Skipped;
    const std::string phone = parse_import_phone(columns.phone.text(row));
    const Contact told{phone.empty() ? parse_import_phone(columns.mobile.text(row)) : phone,
                       std::string(columns.address.text(row)), std::string(columns.notes.text(row))};
    // The customer must exist before the steps below, which all update by id.
    const NamedCustomer customer = TRY(names.find_or_create_customer_by_name(db, name, told.phone));

    bool is_changed = TRY(add_contact(db, customer.id, told));
    // A known customer keeps the limit set here. Zero or an unreadable cell leaves a new one as
    // created.
    if (const Cents limit = columns.credit_limit.amount(row).value_or(0); customer.is_new && limit > 0)
        TRY(db.run("UPDATE customers SET credit_limit=?2 WHERE id=?1", customer.id, limit));
    // Zero and negative balances never reach `debts`, so they are not counted as left out either.
    if (const Cents balance = read_balance(columns, row); balance > 0) {
        const bool owes = TRY(debts.add(db, customer.id, balance, parse_import_date(columns.debt_date.text(row))));
        is_changed = is_changed || owes;
    }
    // Being new outweighs the rest: a created customer with a debt counts once, as created. For a
    // known one, a debt that was left out is no change.
    if (customer.is_new)
        return RowOutcome::Created;
    return is_changed ? RowOutcome::Updated : RowOutcome::Unchanged;
}

} // namespace

bool is_customer_header(SheetRow header)
{
    const CustomerColumns columns{header};
    // A name alone is too little, as other tables have one too. The last test accepts "Saldo a
    // favor", which `balance` leaves out: it is no debt but still marks a sheet of customers.
    return columns.name.exists() &&
           (columns.name.has_surnames() || columns.tell_debts() || columns.phone.exists() ||
            columns.address.exists() || columns.notes.exists() || columns.credit_limit.exists() ||
            SheetColumn(without({"desde"}, header), {"saldo"}).exists());
}

bool tells_debts(std::span<const std::string> header)
{
    return CustomerColumns{header}.tell_debts();
}

Result<ImportResult> import_customer_rows(Db& db, const User& user, const ImportSheet& rows)
{
    const CustomerColumns columns{rows.front()};
    if (!columns.name.exists())
        return invalid("No encontré la columna del nombre del cliente.");
    // Loaded once and handed to every row, so that rows can find customers made earlier in the
    // sheet.
    CustomerNames names = TRY(CustomerNames::load(db));
    Debts debts;
    ImportResult result = TRY(import_each_row(rows, ImportKind::Customers, [&](SheetRow row) {
        return import_customer(db, names, debts, columns, row);
    }));
    // Filled in after the walk, because `import_each_row` counts outcomes and knows nothing of
    // debts.
    result.debts_left_out = debts.left_out();
    TRY(write_audit(
        db, user.id, "importar_clientes",
        fmt::format("{} nuevos, {} actualizados, {} omitidos", result.created, result.updated, result.skipped)));
    return result;
}

} // namespace tendora
