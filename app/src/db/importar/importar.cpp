/*
 * Runs the import of one sheet from start to end and words parts of its report. The kind is
 * settled first, then the permission is checked, and one transaction holds the rows, their audit
 * entry and the count of shared phones. An error on the way returns before the commit.
 */
#include "db/importar/importar.h"

#include "db/clientes/clientes.h"
#include "db/importar/celdas.h"
#include "db/importar/filas.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

Result<std::uint64_t> count_sharing_phone(Db& db, Id last_known)
{
    std::ptrdiff_t count = 0;
    const auto groups = TRY(find_customers_sharing_phone(db));
    // Ids above `last_known` belong to customers of this import. New ones that share a phone only
    // with each other count as well.
    for (const SharedPhoneGroup& group : groups)
        count += std::ranges::count_if(group.members, [&](const CustomerName& one) { return one.id > last_known; });
    return static_cast<std::uint64_t>(count);
}

/// Customers have phones and amounts, which no heading is.
bool holds_a_number(std::span<const std::string> row)
{
    // Needs a digit and nothing but number signs: "$1,250.00" is a number, while "Precio 2", "-"
    // and an empty cell are not.
    return std::ranges::any_of(row, [](std::string_view cell) {
        return cell.find_first_of("0123456789") != cell.npos &&
               cell.find_first_not_of("0123456789.,$+-() ") == cell.npos;
    });
}

} // namespace

bool is_import_header(std::span<const std::string> row, ImportKind kind)
{
    if (holds_a_number(row))
        return false;
    // `classify_sheet` gives customers when nothing else fits, so the default branch still has to
    // check the columns.
    switch (kind == ImportKind::Detect ? classify_sheet(row) : kind) {
    case ImportKind::Layaways:
        return is_layaway_header(row);
    case ImportKind::Catalogue:
        return is_catalogue_header(row);
    default:
        return is_customer_header(row);
    }
}

Result<ImportResult> import_sheet_rows(Db& db, const User& user, const ImportSheet& rows, ImportKind kind)
{
    if (rows.empty())
        return invalid("El archivo está vacío.");
    if (kind == ImportKind::Detect)
        kind = classify_sheet(rows.front());
    TRY(require_permission(db, user, Permission::Settings));

    // `Detect` has been replaced by now, so the last branch means the catalogue.
    const auto import_rows = kind == ImportKind::Customers  ? import_customer_rows
                             : kind == ImportKind::Layaways ? import_layaway_rows
                                                            : import_catalogue_rows;
    auto tx = TRY(Transaction::begin(db));
    // Must be read before the rows are imported, or the new customers could not be told from the
    // old.
    const Id last_known = TRY(db.value<Id>("SELECT COALESCE(MAX(id),0) FROM customers"));
    ImportResult result = TRY(import_rows(db, user, rows));
    result.sharing_phone = TRY(count_sharing_phone(db, last_known));
    TRY(tx.commit());
    return result;
}

std::string count_debts_left_out(const ImportResult& customers)
{
    if (customers.debts_left_out == 0)
        return {};
    // Begins with a comma because it continues a sentence of the caller's.
    return fmt::format(", saldos que no se tomaron porque ese nombre ya tenía cuenta: {}",
                       customers.debts_left_out);
}

std::string describe_doubles(std::uint64_t sharing_phone)
{
    // Zero has its own sentence; otherwise the verb follows the number, "tiene" for 1 and "tienen"
    // for more.
    if (sharing_phone == 0)
        return "Nada se duplicó ni se borró.";
    return fmt::format("{} el teléfono de otro cliente: \"Teléfonos repetidos\", en Avisos, dice quiénes.",
                       sharing_phone == 1 ? "1 cliente nuevo tiene"
                                          : fmt::format("{} clientes nuevos tienen", sharing_phone));
}

} // namespace tendora
