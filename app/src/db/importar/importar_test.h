/// For the tests of the import: an empty shop on 5 March 2026, and its tables as lines of text.
#pragma once

#include "comun/fechas.h"
#include "pruebas/almacen/almacen.h"

#include <filesystem>

namespace tendora {

class ImportTest : public CashTest {
protected:
    ImportTest() { set_clock_for_tests(DateTime{{2026, 3, 5}, 10}); }
    ~ImportTest() override { set_clock_for_tests(std::nullopt); }

    Texts customers()
    {
        return lines("SELECT printf('%s|%s|%s|%s|%d|%d|%s',name,phone,address,notes,credit_limit,imported_balance,"
                     "imported_since) FROM customers ORDER BY id");
    }

    Texts layaways()
    {
        return lines("SELECT printf('%s|%s|%s|%d|%d|%s',name,l.created_at,due_date,total,imported_paid,import_ref)"
                     " FROM layaways l JOIN customers c ON c.id=customer_id WHERE status='activo' ORDER BY l.id");
    }

    Texts lines(std::string_view sql) { return db.values<std::string>(sql).value(); }

    const std::filesystem::path samples = "app/src/db/importar/muestras";
};

} // namespace tendora
