/// For tests of what phones change: a shop with an open shift, a ticket and a layaway, whose clock stands still.
#pragma once

#include "comun/fechas.h"
#include "db/apartados/apartados.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "db/ventas/cancelacion.h"
#include "pruebas/web/filas.h"
#include "pruebas/web/web.h"
#include "web/datos/bitacora.h"

namespace tendora::web {

class ChangesTest : public WebTest {
protected:
    ChangesTest()
    {
        set_clock_for_tests(DateTime{{2026, 3, 5}, 10, 0, 0});
        shift = open_shift(db, ana, 50000).value();
        blouse = save_category(db, rosa, {.name = "Blusa", .price = 15000, .stock = 10}).value();
        marta = register_customer_by_phone(db, rosa, "Marta", "6141234567").value();
        ticket = register_simple_sale(db, ana, shift, blouses(3), 50000, 0).value().sale_id;
        layaway = create_layaway(db, ana, shift, marta, blouses(2), "2026-04-01", 10000, "efectivo").value();
    }
    ~ChangesTest() override { set_clock_for_tests(std::nullopt); }

    Cart blouses(std::int64_t pieces) const { return {.items = {{blouse, "Blusa", pieces, 15000}}}; }
    std::int64_t number(std::string_view query) { return db.value<std::int64_t>(query).value(); }

    /// Oldest first: "accion | objeto | antes | despues | resultado".
    Texts change_log()
    {
        Texts lines;
        const auto rows = list_action_entries(config.ruta_bitacora, "ORDER BY id").value();
        for (const ActionLogRow& row : rows)
            lines.push_back(row.accion + " | " + row.objeto + " | " + row.antes + " | " + row.despues + " | " +
                            row.resultado);
        return lines;
    }

    Id shift = 0;  ///< $1,050.00 in its drawer
    Id blouse = 0; ///< $150.00, 5 left
    Id marta = 0;
    Id ticket = 0;  ///< 3 blouses, paid with $500.00
    Id layaway = 0; ///< 2 blouses for Marta, $100.00 paid
};

} // namespace tendora::web
