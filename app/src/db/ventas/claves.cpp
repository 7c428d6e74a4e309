/*
 * Stores the answer to a sale as JSON under its repeat key and finds it again, so a repeated
 * request can be answered without selling twice.
 */
#include "db/ventas/claves.h"

namespace tendora {

Result<void> keep_repeat_key(Db& db, std::string_view key, const AnsweredSale& sale)
{
    TRY(db.run("INSERT INTO settings(key,value) VALUES('cobro:'||?1,?2)", key, write_json(sale)));
    // Skips the fifty newest by rowid and deletes the remaining keys with this prefix; other
    // settings are not touched.
    return db.run("DELETE FROM settings WHERE key IN"
                  " (SELECT key FROM settings WHERE key GLOB 'cobro:*' ORDER BY rowid DESC LIMIT -1 OFFSET 50)");
}

Result<std::optional<AnsweredSale>> find_sale_by_repeat_key(Db& db, std::string_view key)
{
    const auto kept = TRY(db.maybe_value<std::string>("SELECT value FROM settings WHERE key='cobro:'||?1", key));
    if (!kept)
        return std::nullopt;
    auto sale = read_json<AnsweredSale>(*kept);
    if (!sale)
        return invalid("No se pudo leer la venta que ya estaba registrada. Búscala entre los tickets de hoy.");
    return std::move(*sale);
}

} // namespace tendora
