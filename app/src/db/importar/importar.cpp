#include "db/importar/importar.h"

#include "db/importar/celdas.h"
#include "db/importar/filas.h"
#include "db/usuarios/usuarios.h"

namespace tendora {

Result<ImportResult> import_sheet_rows(Db& db, const User& user, const ImportSheet& rows, ImportKind kind)
{
    if (rows.empty())
        return invalid("El archivo está vacío.");
    if (kind == ImportKind::Detect)
        kind = classify_sheet(rows.front());
    TRY(require_permission(db, user, Permission::Settings));

    const auto import_rows = kind == ImportKind::Customers  ? import_customer_rows
                             : kind == ImportKind::Layaways ? import_layaway_rows
                                                            : import_catalogue_rows;
    auto tx = TRY(Transaction::begin(db));
    const ImportResult result = TRY(import_rows(db, user, rows));
    TRY(tx.commit());
    return result;
}

} // namespace tendora
