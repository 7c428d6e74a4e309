/*
 * Lays out the sale screen, with price entry and catalogue on the left and the cart panel on the
 * right, and handles its keys. Keys come before drawing, so what they change shows in the same
 * frame. Keys and grid share one list of categories, so a place means the same garment in both.
 */
#include "venta/pantalla.h"

#include "estado/calculadora.h"
#include "estado/venta.h"
#include "servicios/lectura.h"
#include "venta/apartado.h"
#include "venta/carrito.h"
#include "venta/catalogo.h"
#include "venta/cobro.h"
#include "venta/credito.h"
#include "venta/descuento.h"
#include "venta/entrada.h"
#include "venta/panel.h"
#include "widgets/teclas_catalogo.h"

#include <optional>
#include <utility>

namespace tendora {

namespace {

void handle_catalogue_keys(App& app, Ui& ui, std::span<const Category> categories)
{
    // The exchange clears the pick, so it adds its piece only once. A pick goes before a key
    // pressed in the same frame.
    std::optional<std::size_t> place = std::exchange(app.sale.picked_place, std::nullopt);
    if (!place)
        place = take_catalogue_key(ui);
    // A place beyond the list is ignored, and the typed count is then not taken either.
    if (place && *place < categories.size())
        add_category_piece(app, categories[*place], take_typed_count(app));
}

/// Not while it may be meant for a text or for the calculator.
bool delete_key_is_free(const App& app, const Ui& ui)
{
    if (ui.context.field_focused())
        return app.sale.price_entry.empty() && !app.sale.renaming_line;
    return !app.calculator.open;
}

void handle_sale_keys(App& app, Ui& ui, std::span<const Category> categories)
{
    if (ui.key(Key::f2))
        app.focus_price_entry = true;
    if (ui.key(Key::f9))
        open_discount_dialog(app);
    if (ui.key(Key::f10))
        open_credit_sale_dialog(app);
    if (ui.key(Key::f11))
        open_layaway_dialog(app);
    if (ui.key(Key::f12))
        open_charge_dialog(app);
    handle_catalogue_keys(app, ui, categories);
    // Counted after the catalogue keys, which may just have added a line. It has to be above 0
    // before lines - 1 is formed, as the type is unsigned.
    const std::size_t lines = app.sale.cart.items.size();
    if (lines > 0 && delete_key_is_free(app, ui) && ui.key(Key::del))
        remove_cart_line(app, lines - 1);
}

} // namespace

void draw_sale_screen(App& app, Ui& ui)
{
    constexpr float cart_width = 456;
    constexpr float between = 12;
    const std::vector<Category>& categories = look_up(app, list_categories, false);
    refresh_price_suggestions(app);
    handle_sale_keys(app, ui, categories);
    ui.row({.gap = Vec{between, between}}, [&](Ui& sides) {
        const Vec room = sides.avail();
        // The cart keeps its width and the left side takes the rest: of 1280 points, 1280 − 456 −
        // 12 = 812.
        sides.column({.width = room.x - cart_width - between, .height = room.y}, [&](Ui& left) {
            draw_price_entry_card(app, left);
            draw_catalogue_grid(app, left, categories);
        });
        sides.column({.width = cart_width, .height = room.y, .gap = Vec{10, 8}},
                     [&](Ui& right) { draw_cart_panel(app, right); });
    });
}

} // namespace tendora
