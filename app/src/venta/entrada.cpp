/*
 * Turns the text of one entry field into steps of the sale. ring_up tries a text as a garment,
 * then as the code of a switched-off category, then as a phone and last as a free price, since
 * digits alone could pass for several of these. parse_price_entry empties the entry on success,
 * splits off a code that was scanned into other text, or keeps what was refused. Scanner input
 * waits in app.sale.scanned and takes the same path before the field is drawn. The entry and its
 * refused text live in app.sale, where charging and the tiles reach them too.
 */
#include "venta/entrada.h"

#include "comun/telefono.h"
#include "comun/texto.h"
#include "estado/calculadora.h"
#include "estado/venta.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "venta/carrito.h"
#include "venta/cobro.h"
#include "venta/precio.h"
#include "venta/telefono.h"
#include "widgets/fichas.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace tendora {

namespace {

/// What was pasted by accident may fill the whole screen.
std::string quote(std::string_view text)
{
    // A text of 30 characters is quoted whole; from a longer one the first 30 stay, with an
    // ellipsis.
    constexpr std::size_t longest = 30;
    std::string beginning = first_characters(text, longest);
    return beginning == text ? beginning : beginning + "…";
}

// Without a letter the pieces get the general name and no category; with one, the category gives
// name and id while the price stays as typed. "2x140" becomes two pieces at $140.00.
Result<SaleItem> read_free_price(std::span<const Category> categories, std::string_view text)
{
    const std::optional<FreePrice> typed = parse_free_price(text);
    if (!typed)
        return invalid(fmt::format("\"{}\" no es un precio, código ni prenda registrada.", quote(text)));
    // The highest price itself still passes. A phone with a digit too many or too few may end
    // here, hence the hint.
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

/// A garment's code that was scanned into another text; empty: none. What counts its pieces belongs to it.
std::string find_code_within(std::span<const Category> categories, std::string_view text)
{
    constexpr std::size_t shortest = 12; // a shorter one may as well be a part of another
    for (const Category& category : categories) {
        const std::string_view code = trim(category.barcode);
        // The code must be shorter than the text: parse_price_entry calls itself with the code
        // alone, and a match with itself would go on forever. After a count, as in
        // "3x7501031311309", nothing is split off, or one piece would be charged where three were
        // meant.
        if (code.size() >= shortest && code.size() < text.size() && text.contains(code) && !text.contains('*') &&
            !parse_count(text.substr(0, text.find(code))))
            return std::string(code);
    }
    return {};
}

std::optional<std::string> only_name_chars(std::string_view typed)
{
    std::string kept = keep_name_chars(typed);
    return kept == typed ? std::nullopt : std::optional(std::move(kept));
}

/// The entry has the keyboard whenever nothing else needs it.
Response draw_price_entry_field(App& app, Ui& ui, float width)
{
    // While a calculator is open or a line is being renamed, the keyboard belongs to them.
    const bool rests_here = !app.calculator.open && !app.sale.renaming_line && app.mode != Mode::Screenshot;
    const Response field = text_field(ui, app.sale.price_entry,
                                      {.width = width,
                                       .pt = 30,
                                       .focus = rests_here,
                                       .select_all = app.sale.entry_was_refused(),
                                       .submits = true,
                                       .shares_undo = true,
                                       .filter = only_name_chars,
                                       .name = "Precio libre"});
    // The order of the two tests matters: while a dialog is open the exchange isn't reached, so
    // the request waits until it closes.
    if (!dialog_open(app) && std::exchange(app.focus_price_entry, false)) {
        if (!field.focused)
            ui.context.request_focus(field.id);
        else if (app.sale.entry_was_refused())
            ui.context.release_focus(); // it comes back with the text selected
    }
    if (field.changed)
        app.sale.refused_entry.clear();
    return field;
}

/// Does what the entry says and empties it. What it refuses stays there to be corrected, or replaced by the next
/// text.
void parse_price_entry(App& app)
{
    SaleState& sale = app.sale;
    const std::string text(trim(sale.price_entry));
    if (text.empty())
        return;
    const Result<void> taken = ring_up(app, text);
    const std::span<const Category> categories = look_up_quietly(app, list_categories, true);
    if (taken) {
        sale.price_entry.clear();
    } else if (const std::string code = find_code_within(categories, text); !code.empty()) {
        // With "157501031311309" the garment is charged and "15" stays in the entry, to be
        // finished. With "gorra" before the code, the rest is no price, so it is parsed again to
        // be refused with its message.
        sale.price_entry = code;
        parse_price_entry(app);
        sale.price_entry = text;
        sale.price_entry.erase(text.find(code), code.size());
        if (!read_free_price(categories, sale.price_entry)) // else a price that is being typed
            parse_price_entry(app);
    } else {
        sale.refused_entry = sale.price_entry;
        app.focus_price_entry = true;
        set_status_error(app, display_app_error(taken.error()));
    }
}

/// What is half typed stays, and so does a calculator's hold on the keyboard.
void take_scanned(App& app, Ui& ui)
{
    SaleState& sale = app.sale;
    if (sale.scanned.empty())
        return;
    // A refused text counts as nothing, so the scan replaces it.
    const std::string half_typed = sale.entry_was_refused() ? "" : sale.price_entry;
    sale.price_entry = std::exchange(sale.scanned, {});
    parse_price_entry(app);
    // Without half-typed text the entry is left alone, so a refused scan stays there to be seen.
    if (!half_typed.empty())
        sale.price_entry = half_typed;
    app.focus_price_entry = !app.calculator.open;
    ui.context.draw_again(); // the bar may have been drawn already
}

} // namespace

Result<void> ring_up(App& app, std::string_view text)
{
    // Without them a short barcode would pass for a price.
    std::vector<Category> categories = TRY(list_categories(app.db, true));
    // The active ones move to the front in their old order; both ranges point into the vector and
    // end with it.
    const auto switched_off = std::ranges::stable_partition(categories, &Category::active);
    const std::span<const Category> active(categories.begin(), switched_off.begin());
    if (const std::optional<CategoryPieces> pieces = find_category_pieces(active, text)) {
        add_category_piece(app, *pieces->category, pieces->qty);
        return {};
    }
    // "2*1025" is refused here if 1025 is such a code, but "$1025" goes on to the price.
    if (const std::optional<CategoryPieces> pieces = find_coded_pieces(switched_off, text))
        return invalid(fmt::format("\"{}\" está desactivada en Inventario. Para cobrarla, escribe su precio con $.",
                                   pieces->category->name));
    // Phones come before prices, or ten digits would be refused as too high a price.
    if (const PhoneClass phone = classify_phone_entry(text); phone == PhoneClass::Local) {
        assign_customer_by_phone(app, keep_digits(text));
    } else if (phone == PhoneClass::Other) {
        // This counts as taken, so the entry is emptied and the dialog asks on.
        app.modal = PhoneCustomerDialog{.phone = keep_digits(text), .asking = true};
    } else {
        const SaleItem priced = TRY(read_free_price(active, text));
        add_typed_pieces(app, priced);
    }
    return {};
}

bool take_in_entry(App& app)
{
    const bool was_refused = app.sale.entry_was_refused();
    parse_price_entry(app);
    if (!app.sale.entry_was_refused())
        parse_price_entry(app); // the price into which a code was scanned
    // A text refused once before doesn't hold up the charge again: the second attempt goes on
    // without it.
    return !app.modal.get<PhoneCustomerDialog>() && (was_refused || !app.sale.entry_was_refused());
}

std::int64_t take_typed_count(App& app)
{
    const std::optional<std::int64_t> count = parse_count(app.sale.price_entry);
    // Cleared when it was a count; a half-typed price stays and the tile stands for one piece.
    if (count)
        app.sale.price_entry.clear();
    return count.value_or(1);
}

void draw_price_entry_card(App& app, Ui& ui)
{
    constexpr float button_width = 140;
    take_scanned(app, ui);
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
    // Enter in an empty entry goes on to the charge if the ticket has pieces; the button does
    // nothing then.
    if (entered && trim(app.sale.price_entry).empty() && !app.sale.cart.items.empty())
        open_charge_dialog(app);
    else if (entered || clicked)
        parse_price_entry(app);
}

} // namespace tendora
