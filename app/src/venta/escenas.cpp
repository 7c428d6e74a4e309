#include "servicios/escenas.h"

#include "db/inventario/inventario.h"
#include "printer/recibos.h"
#include "servicios/comprobante.h"
#include "venta/pantalla.h"

namespace tendora {

namespace {

std::vector<SaleItem> sample_pieces(Db& db)
{
    std::vector<SaleItem> items;
    for (const Category& category : list_categories(db, false).value_or(std::vector<Category>{}))
        if (items.size() < 2)
            items.push_back({.category_id = category.id, .description = category.name, .price = category.price});
    return items;
}

void show_sold_ticket(App& app)
{
    constexpr Id ticket = 128;
    const std::vector<SaleItem> items = sample_pieces(app.db);
    show_post_sale_dialog(app, {.title = "Venta registrada",
                                .lines = {"Ticket 128 · Total $290.00"},
                                .highlight = std::pair(std::string("Cambio: $210.00"), color::green),
                                .receipt = new_sale_ticket_doc(app.settings, app.user ? app.user->name : "",
                                                               "VENTA", ticket, items, 0)});
}

} // namespace

void stage_sale_scenes(App& app)
{
    if (scene_wanted("TENDORA_WHATSAPP"))
        show_sold_ticket(app);
}

} // namespace tendora
