#include "db/ventas/claves.h"

namespace tendora {

Result<void> keep_repeat_key(Db& db, std::string_view key, Id sale_id)
{
    TRY(db.run("INSERT OR REPLACE INTO settings(key,value) VALUES('cobro:'||?1,?2)", key, sale_id));
    return db.run("DELETE FROM settings WHERE key IN"
                  " (SELECT key FROM settings WHERE key GLOB 'cobro:*' ORDER BY rowid DESC LIMIT -1 OFFSET 50)");
}

Result<std::optional<Id>> find_sale_by_repeat_key(Db& db, std::string_view key)
{
    return db.maybe_value<Id>(
        "SELECT s.id FROM settings k JOIN sales s ON s.id=CAST(k.value AS INTEGER) WHERE k.key='cobro:'||?1", key);
}

} // namespace tendora
