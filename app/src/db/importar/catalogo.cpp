/// A price list: each name and price that the catalogue lacks becomes a category, with its stock.
#include "db/base/bitacora.h"
#include "db/importar/celdas.h"
#include "db/importar/filas.h"
#include "db/inventario/inventario.h"

#include <fmt/format.h>

#include <set>

namespace tendora {
namespace {

struct CatalogueColumns {
    SheetRow header;
    SheetColumn name{header,
                     {"categoria", "departamento", "linea", "descripcion", "producto", "nombre", "articulo"}};
    SheetColumn price{header, {"precio venta", "precio de venta", "pventa", "precio", "venta"}};
    SheetColumn stock{header, {"exist", "inventario", "stock", "cantidad", "piezas"}};
    SheetColumn cost{header, {"costo", "compra"}};
};

Result<void> note_arrival(Db& db, const User& user, Id category, std::int64_t pieces, Cents cost)
{
    if (pieces < 1 || cost < 1)
        return {};
    return db.run("INSERT INTO stock_entries(created_at,user_id,category_id,pieces,unit_cost,lot,note)"
                  " VALUES(?1,?2,?3,?4,?5,'Importado','')",
                  now_timestamp(), user.id, category, pieces, cost);
}

/// Price lists have a row for each product, of which many may be one category: those of an earlier row, in `made`,
/// get the pieces of the later ones too.
Result<RowOutcome> import_category(Db& db, const User& user, const CatalogueColumns& columns, std::set<Id>& made,
                                   SheetRow row)
{
    const Category category{.name = std::string(columns.name.text(row)),
                            .price = columns.price.amount(row).value_or(0),
                            .stock = parse_import_stock(columns.stock.text(row))};
    const Cents cost = columns.cost.amount(row).value_or(0);
    if (category.name.empty() || category.price < 1 || is_total(category.name))
        return RowOutcome::Skipped;
    const auto known = TRY(find_category_by_name_price(db, category.name, category.price));
    if (!known) {
        const Id id = TRY(store_category(db, category)).id;
        made.insert(id);
        TRY(note_arrival(db, user, id, category.stock, cost));
        return RowOutcome::Created;
    }
    if (!made.contains(*known) || category.stock == 0)
        return RowOutcome::Unchanged;
    TRY(db.run("UPDATE categories SET stock=stock+?2 WHERE id=?1 AND stock+?2<=?3", *known, category.stock,
               highest_stock));
    if (db.changes() == 0)
        return RowOutcome::Skipped;
    TRY(note_arrival(db, user, *known, category.stock, cost));
    return RowOutcome::Updated;
}

} // namespace

bool is_catalogue_header(SheetRow header)
{
    const CatalogueColumns columns{header};
    return columns.name.exists() && columns.price.exists();
}

Result<ImportResult> import_catalogue_rows(Db& db, const User& user, const ImportSheet& rows)
{
    const CatalogueColumns columns{rows.front()};
    if (!columns.name.exists())
        return invalid("No encontré la columna de categoría o descripción.");
    if (!columns.price.exists())
        return invalid("No encontré la columna del precio.");
    // Without these, each row would read the whole catalogue twice while the sales wait. They are gone before the
    // commit, so the store's layout stays as it is.
    TRY(db.run_batch("CREATE INDEX importing_names ON categories(price,lower(name),active);"
                     "CREATE INDEX importing_sort ON categories(sort)"));
    std::set<Id> made;
    const ImportResult result = TRY(import_each_row(
        rows, ImportKind::Catalogue, [&](SheetRow row) { return import_category(db, user, columns, made, row); }));
    TRY(db.run_batch("DROP INDEX importing_names; DROP INDEX importing_sort"));
    TRY(write_audit(
        db, user.id, "importar_catalogo",
        fmt::format("{} nuevas, {} ya existían, {} omitidas", result.created, result.unchanged, result.skipped)));
    return result;
}

} // namespace tendora
