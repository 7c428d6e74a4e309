/*
 * Draws the catalogue as a grid of tiles, first the categories and behind them buttons for prices
 * often charged by hand, and keeps those prices up to date. A click puts pieces on the ticket
 * through the cart's functions, as many as the typed count says. `refresh_price_suggestions` reads
 * in the background and stores its result in `app.sale`, from which the grid takes a copy on each
 * drawing, so a slow read never holds up the window.
 */
#include "venta/catalogo.h"

#include "db/base/lecturas.h"
#include "estado/venta.h"
#include "servicios/categoria.h"
#include "venta/carrito.h"
#include "venta/entrada.h"
#include "widgets/fichas.h"
#include "widgets/kit.h"
#include "widgets/teclas_catalogo.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace tendora {

namespace {

// Used for the query and for the hint's text, so that the two cannot disagree.
constexpr std::int64_t suggestion_days = 7;
constexpr float between = 8;

/// The count only tells the question from an earlier one, whose answer would be given meanwhile.
Result<std::vector<PriceSuggestion>> read_suggestions(Db& db, std::int64_t /*pieces_sold*/)
{
    return suggest_free_prices(db, suggestion_days, 5, 3);
}

// One running place covers both kinds: with 12 categories, places 0 to 11 are theirs and 12 is the
// first suggestion. The categories are only a view, so the caller's list must outlive the drawing.
struct Tiles {
    std::span<const Category> categories;
    std::vector<PriceSuggestion> suggestions; ///< behind them

    std::size_t count() const { return categories.size() + suggestions.size(); }
};

Tiles build_catalogue_tiles(std::span<const Category> categories, std::vector<PriceSuggestion> suggestions)
{
    // A price that a category already has needs no second button.
    std::erase_if(suggestions, [&](const PriceSuggestion& suggestion) {
        return std::ranges::find(categories, suggestion.price, &Category::price) != categories.end();
    });
    return {categories, std::move(suggestions)};
}

/// One size for all: the largest in which every name fits a line.
float fit_letters(const Ui& ui, const Tiles& tiles, float tile_width)
{
    // The style is handed on from name to name, so it can shrink but not grow again, and the
    // longest name decides for all tiles.
    TextStyle style{.pt = 26};
    for (const Category& category : tiles.categories)
        style = shrink_to_fit(ui, category.name, style, tile_width - 16);
    if (!tiles.suggestions.empty())
        style = shrink_to_fit(ui, amount_tile_caption, style, tile_width - 16);
    return style.pt;
}

std::string describe_tile(const Category& category, std::size_t place)
{
    // The key follows from the place in the grid, so reordering the categories also changes their
    // keys. Without a key, the text speaks of low stock or stays empty.
    const std::string key = format_catalogue_key(place);
    const bool runs_low = is_stock_low(category);
    if (key.empty())
        return runs_low ? fmt::format("Quedan {}", category.stock) : "";
    return runs_low ? fmt::format("Tecla {} · quedan {}", key, category.stock) : fmt::format("Tecla {}", key);
}

std::string describe_tile(const PriceSuggestion& suggestion)
{
    return fmt::format("Botón provisional: {} se cobró {} veces con precio libre en los últimos {} días. Para "
                       "dejarlo fijo, créalo como categoría en Inventario.",
                       format_money_short(suggestion.price), suggestion.pieces_sold, suggestion_days);
}

void draw_tile(App& app, Ui& ui, const Tiles& tiles, std::size_t place, Vec size, float pt)
{
    if (place < tiles.categories.size()) {
        const Category& category = tiles.categories[place];
        const std::string price = format_money_short(category.price);
        // The typed count is taken inside the click's branch, so merely drawing the tiles does not
        // use it up.
        if (draw_category_tile(ui, size, pt, category.name, price, describe_tile(category, place)).clicked)
            add_category_piece(app, category, take_typed_count(app));
        return;
    }
    const PriceSuggestion& suggestion = tiles.suggestions[place - tiles.categories.size()];
    const Response tile = draw_amount_tile(ui, size, pt, format_money_short(suggestion.price));
    if (tile.hovered)
        ui.hint(tile, describe_tile(suggestion));
    if (tile.clicked)
        add_free_price_piece(app, suggestion.price, take_typed_count(app));
}

/// Five columns; fewer in a window where they would have to scroll sideways.
void draw_catalogue_rows(App& app, Ui& ui, const Tiles& tiles)
{
    constexpr float least_width = 100;
    // One gap is added because every tile is reckoned with a gap behind it, and the last has none.
    // For a width of 640 this gives 648; 648 / 108 is 6, held to 5 columns, each 129 - 8 = 121
    // wide.
    const Vec room = ui.avail() + Vec{between, between};
    const float columns = std::clamp(std::floor(room.x / (least_width + between)), 1.f, 5.f);
    // Twelve tiles in five columns make three rows. There is at least one, since the caller
    // returns early when there are no tiles.
    const float rows = std::ceil(static_cast<float>(tiles.count()) / columns);
    // Three rows in a height of 400 get 408 / 3 - 8 = 128 each. With many rows the height stops at
    // 92 and the surrounding view scrolls.
    const Vec size{std::floor(room.x / columns) - between,
                   std::clamp(std::floor(room.y / rows) - between, 92.f, 140.f)};
    const float pt = fit_letters(ui, tiles, size.x);
    ui.row({.wrap = true, .gap = Vec{between, between}}, [&](Ui& grid) {
        grid.repeats = true;
        for (std::size_t place = 0; place < tiles.count(); ++place)
            draw_tile(app, grid, tiles, place, size, pt);
    });
}

} // namespace

void draw_catalogue_grid(App& app, Ui& ui, std::span<const Category> categories)
{
    // Filtering works on a copy, so a suggestion hidden by a category of the same price comes back
    // once that category is gone.
    const Tiles tiles = build_catalogue_tiles(categories, app.sale.price_suggestions);
    if (tiles.count() == 0)
        return;
    wide_card(ui, [&](Ui& card) {
        card.row([](Ui& row) {
            section_heading(row, "Categorías");
            key_badge(row, "Alt + tecla");
        });
        card.scroll(card.avail().y, [&](Ui& view) { draw_catalogue_rows(app, view, tiles); });
    });
}

void refresh_price_suggestions(App& app)
{
    constexpr std::int64_t every = 20;
    std::optional<std::int64_t>& mark = app.sale.suggestions_mark;
    // Null means that the answer is still on its way. Then, as after a failed read, the mark stays
    // and a later call tries again.
    const Result<std::int64_t>* counted = remembered_in_background(app.db, count_pieces_sold);
    if (!counted || !*counted)
        return;
    const std::int64_t sold = **counted;
    // Without a mark, 21 pieces or more lead to a reading at once; with 5 sold the mark becomes 5
    // and the next reading waits for 25. If the count falls below the mark, the mark follows it
    // down, or the wait would grow longer.
    if (sold < mark.value_or(1) + every) {
        mark = std::min(sold, mark.value_or(sold));
        return;
    }
    const auto* fresh = remembered_in_background(app.db, read_suggestions, sold);
    // The mark is not moved yet, so the next call asks for the same answer again.
    if (!fresh)
        return;
    // A failed read keeps the old suggestions, but the mark still moves: the next attempt comes
    // after twenty more pieces.
    if (*fresh)
        app.sale.price_suggestions = **fresh;
    mark = sold;
}

} // namespace tendora
