#include "venta/entrada.h"

#include "comun/telefono.h"
#include "comun/texto.h"
#include "estado/calculadora.h"
#include "estado/venta.h"
#include "servicios/sesion.h"
#include "venta/carrito.h"
#include "venta/cobro.h"
#include "venta/precio.h"
#include "venta/telefono.h"
#include "widgets/fichas.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {

namespace {

Result<SaleItem> read_free_price(std::span<const Category> categories, std::string_view text)
{
    const std::optional<FreePrice> typed = parse_free_price(text);
    if (!typed)
        return invalid(fmt::format("\"{}\" no es un precio, código ni prenda registrada.", text));
    if (typed->price > highest_free_price)
        return invalid(fmt::format("El precio máximo por pieza es {}. Si es un teléfono, escribe los {} números.",
                                   format_money_short(highest_free_price), phone_digits));
    SaleItem pieces{.description = std::string(free_piece_name), .qty = typed->qty, .price = typed->price};
    if (!typed->letter)
        return pieces;
    const Category* category = find_category_by_letter(categories, *typed->letter);
    if (!category)
        return invalid(fmt::format("La letra \"{}\" no está asignada a ninguna categoría (Configuración > Letras).",
                                   *typed->letter));
    pieces.category_id = category->id;
    pieces.description = category->name;
    return pieces;
}

std::optional<std::string> only_name_chars(std::string_view typed)
{
    std::string kept = keep_name_chars(typed);
    return kept == typed ? std::nullopt : std::optional(std::move(kept));
}

/// The entry has the keyboard whenever nothing else needs it.
Response draw_price_entry_field(App& app, Ui& ui, float width)
{
    const bool rests_here = !app.calculator.open && !app.sale.renaming_line && app.mode != Mode::Screenshot;
    const Response field = text_field(ui, app.sale.price_entry,
                                      {.width = width,
                                       .pt = 30,
                                       .focus = rests_here,
                                       .submits = true,
                                       .shares_undo = true,
                                       .filter = only_name_chars,
                                       .name = "Precio libre"});
    if (!dialog_open(app) && std::exchange(app.focus_price_entry, false) && !field.focused)
        ui.context.request_focus(field.id);
    return field;
}

} // namespace

void parse_price_entry(App& app)
{
    const std::string text(trim(app.sale.price_entry));
    if (text.empty())
        return;
    const Result<std::vector<Category>> categories = list_categories(app.db, false);
    if (!categories) // without them a short barcode would pass for a price
        return set_status_error(app, display_app_error(categories.error()));
    const PhoneClass phone = classify_phone_entry(text);
    if (const std::optional<CategoryPieces> pieces = find_category_pieces(*categories, text))
        add_category_piece(app, *pieces->category, pieces->qty);
    else if (phone == PhoneClass::Local)
        assign_customer_by_phone(app, keep_digits(text));
    else if (phone == PhoneClass::Other)
        app.modal = PhoneCustomerDialog{.phone = keep_digits(text), .asking = true};
    else if (const Result<SaleItem> priced = read_free_price(*categories, text))
        add_typed_pieces(app, *priced);
    else
        return set_status_error(app, display_app_error(priced.error()));
    app.sale.price_entry.clear();
}

void draw_price_entry_card(App& app, Ui& ui)
{
    constexpr float button_width = 140;
    bool entered = false;
    bool clicked = false;
    wide_card(ui, [&](Ui& card) {
        card.row([](Ui& row) {
            section_heading(row, "Precio libre");
            key_badge(row, "F2");
        });
        card.row([&](Ui& row) {
            const Response field = draw_price_entry_field(app, row, row.avail().x - button_width - row.gap.x);
            entered = field.submitted;
            clicked = action_button(row, "Agregar", look::primary, button_width, field.rect.height()).clicked;
        });
    });
    if (entered && trim(app.sale.price_entry).empty() && !app.sale.cart.items.empty())
        open_charge_dialog(app);
    else if (entered || clicked)
        parse_price_entry(app);
}

} // namespace tendora
