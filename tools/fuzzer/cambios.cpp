/// Feeds the till with damaged change lists of a second computer. Started by tools/fuzz.
#include "comun/imagen.h"
#include "db/base/abrir.h"
#include "db/cambios/aplicar.h"
#include "pruebas/almacen/almacen.h"
#include "tools/fuzzer/exigir.h"

#include <cstdint>

namespace {

using namespace tendora;

Db make_shop()
{
    Db db = open_memory_database().value();
    db.run_batch("INSERT INTO users(id,name,pin_hash,role) VALUES(1,'Rosa','x','admin');"
                 "INSERT INTO shifts(id,user_id,opened_at,opening_cash) VALUES(1,1,'2026-03-05 09:00:00',0);"
                 "INSERT INTO categories(id,name,price,stock) VALUES(7,'Blusa',100,5);"
                 "INSERT INTO audit(id,at,action) VALUES(1,'2026-03-05 09:00:00','turno')")
        .value();
    return db;
}

std::string describe_untouchable(Db& db)
{
    return db
        .value<std::string>("SELECT json_array((SELECT json_group_array(id||name||pin_hash||role) FROM users),"
                            " (SELECT json_group_array(id||opening_cash) FROM shifts),"
                            " (SELECT at||action FROM audit WHERE id=1),"
                            " (SELECT COUNT(*) FROM movements WHERE kind<>'retiro'))")
        .value();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    static Db shop = make_shop();
    static Db db = make_shop();
    const std::string before = take_image(db).value();
    if (!apply_change_set(db, {.id = 1, .role = "admin"}, {reinterpret_cast<const char*>(data), size})) {
        require(take_image(db) == before, "a refused list left something behind");
        return 0;
    }
    require(describe_untouchable(db) == describe_untouchable(shop), "a list changed what only the till may");
    copy_database(shop, db).value();
    return 0;
}
