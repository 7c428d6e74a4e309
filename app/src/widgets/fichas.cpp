/*
 * Draws the tiles and rows that one picks from at the counter. Both tiles and the row take their
 * room, sense the pointer and report themselves before they ask whether they are visible, so one
 * out of sight keeps its place and still returns its response; painting comes last. The two tiles
 * share paint_tile_face, which lets the name shrink until break_name loses none of it. Whether
 * that worked decides what the category tile's hint has to say.
 */
#include "widgets/fichas.h"

#include "comun/texto.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <cmath>
#include <span>

namespace tendora {

namespace {

constexpr float text_margin = 6;
constexpr float above_price = 2;
constexpr std::size_t most_lines = 3;
constexpr float smallest_name = window_font_sizes[0];

/// The largest size up to that one in which the letters are sharp.
float crisp(float pt)
{
    // Starting from the first size gives a `pt` below the whole list a size that exists. The last
    // match wins, so the sizes have to stand in rising order.
    float found = window_font_sizes[0];
    for (const int size : window_font_sizes)
        if (static_cast<float>(size) <= pt)
            found = static_cast<float>(size);
    return found;
}

// Puts the words of the name together again instead of taking the name as it is, because
// break_name joins words with one blank too.
bool are_whole(const std::vector<std::string>& lines, std::string_view name)
{
    return join(lines, " ") == join(split_words(name), " ");
}

/// Both texts as one block in the middle of the tile. Returns whether the name is whole.
bool paint_tile_face(Ui& ui, Rect tile, std::string_view name, TextStyle name_style, std::string_view price,
                     float pt)
{
    const float width = tile.width() - 2 * text_margin;
    name_style.pt = crisp(name_style.pt);
    // The price stands 6 above the tile's size but stops at 34: 18 gives 24, and 30 gives 34, not
    // 36.
    TextStyle price_style = shrink_to_fit(ui, price, {.pt = std::min(pt + 6, 34.f), .semi = true}, width);
    price_style.pt = crisp(price_style.pt);

    std::vector<std::string> lines = break_name(ui, name, name_style, width);
    // One point less than a listed size leads to the next smaller one, so this ends at
    // smallest_name at the latest, even with a name that is still cut.
    while (!are_whole(lines, name) && name_style.pt > smallest_name) { // garments often differ in their last words
        name_style.pt = crisp(name_style.pt - 1);
        lines = break_name(ui, name, name_style, width);
    }
    // Lines stand a little closer than the font asks for, at a whole number of units.
    const float line_height = std::floor(ui.measure(" ", name_style).y * .92f);
    const float price_height = ui.measure(price, price_style).y;
    // Two lines of 18 and a price of 26 make a block of 36 + 2 + 26 = 64, which begins 32 above
    // the middle.
    float top = tile.center().y - (line_height * static_cast<float>(lines.size()) + above_price + price_height) / 2;
    for (const std::string& line : lines) {
        ui.paint_centered(Rect::at({tile.min.x, top}, {tile.width(), line_height}), line, name_style);
        top += line_height;
    }
    ui.paint_centered(Rect::at({tile.min.x, top + above_price}, {tile.width(), price_height}), price, price_style);
    return are_whole(lines, name);
}

void paint_dashed_border(Ui& ui, Rect rect, Color ink, float width)
{
    constexpr float dash = 7;
    constexpr float gap = 5;
    constexpr float corner = 4; // stays free
    // The first corner comes again at the end, so that the fourth side has somewhere to go.
    const Vec corners[] = {rect.min, {rect.max.x, rect.min.y}, rect.max, {rect.min.x, rect.max.y}, rect.min};
    for (int side = 0; side < 4; ++side) {
        const Vec way = corners[side + 1] - corners[side];
        // One part of `way` is 0 on each side of an upright rectangle, so the sum is the length,
        // but for its sign.
        const float length = std::abs(way.x + way.y);
        // The last dash needs no gap after it, hence the added one. A side of 100 gets floor(97 /
        // 12) = 8 dashes; they begin at 4.5 and end at 95.5, which leaves both corners equally
        // free.
        const float dashes = std::floor((length - 2 * corner + gap) / (dash + gap));
        for (float from = (length - dashes * (dash + gap) + gap) / 2; from + dash <= length; from += dash + gap)
            ui.line(corners[side] + way * (from / length), corners[side] + way * ((from + dash) / length), ink,
                    width);
    }
}

} // namespace

std::vector<std::string> break_name(const Ui& ui, std::string_view name, const TextStyle& style, float width)
{
    std::vector<std::string> lines;
    for (std::string& word : split_words(name)) {
        const std::string longer = lines.empty() ? "" : lines.back() + ' ' + word;
        // On the last line the width no longer counts: it takes the rest of the words, and the cut
        // below shortens it.
        if (!lines.empty() && (lines.size() == most_lines || ui.measure(longer, style).x <= width))
            lines.back() = longer;
        else
            lines.push_back(std::move(word));
    }
    // Earlier lines need this as well, since a single word can be wider than the tile.
    for (std::string& line : lines)
        line = ui.cut_to_fit(line, style, width);
    return lines;
}

Response draw_category_tile(Ui& ui, Vec size, float pt, std::string_view name, std::string_view price,
                            std::string_view note)
{
    constexpr float radius = 10;
    const Response tile = ui.sense(ui.take(size), ui.child(name));
    ui.report(DrawnKind::tile, name, tile);
    if (!ui.visible(tile.rect))
        return tile;
    ui.fill(tile.rect, tile.held ? color::border : tile.hovered ? rgb(214, 228, 245) : color::light_blue, radius);
    ui.stroke(tile.rect, tile.focused ? color::primary : rgb(208, 222, 240), radius, tile.focused ? 2 : 1);
    const bool is_whole = paint_tile_face(ui, tile.rect, name, {.pt = pt}, price, pt);
    // The return value of paint_tile_face is used here: a name that lost letters is given in full
    // above the note.
    ui.hint(tile, is_whole ? std::string(note) : fmt::format("{}\n{}", name, note));
    return tile;
}

Response draw_amount_tile(Ui& ui, Vec size, float pt, std::string_view amount)
{
    const Response tile = ui.sense(ui.take(size), ui.child(amount));
    ui.report(DrawnKind::tile, fmt::format("{} {}", amount_tile_caption, amount), tile);
    if (!ui.visible(tile.rect))
        return tile;
    ui.fill(tile.rect, tile.hovered || tile.held ? rgb(255, 233, 184) : rgb(255, 243, 214), 6);
    paint_dashed_border(ui, tile.rect.expanded(-1), color::caution, tile.focused ? 2.5f : 1.5f);
    // The caption is 4 smaller than the tile's size but starts from no less than 13: 18 gives 14,
    // and 15 gives 13.
    paint_tile_face(ui, tile.rect, amount_tile_caption, {.pt = std::max(pt - 4, 13.f), .color = color::caution},
                    amount, pt);
    return tile;
}

Response pick_row(Ui& ui, std::string_view name, std::string_view fact, std::string_view last_fact)
{
    constexpr float radius = 8;
    constexpr float margin = 10;
    constexpr float fact_width = 125;
    constexpr float last_width = 150;
    constexpr TextStyle grey{.pt = 16, .color = color::muted};
    const Rect rect = ui.take({ui.avail().x, 36});
    const Response row = ui.sense(rect, ui.child(name));
    ui.report(DrawnKind::button, fmt::format("{}   {}   {}", name, fact, last_fact), row);
    if (!ui.visible(rect))
        return row;
    ui.fill(rect, row.hovered || row.focused ? color::light_blue : color::panel, radius);
    if (row.focused)
        ui.stroke(rect, color::primary, radius, 2);
    // The height of a blank, not of the text, sets the line, so texts of one style stand equally
    // high.
    const auto paint = [&](std::string_view text, const TextStyle& style, float left, float width) {
        ui.paint_text({left, rect.center().y - ui.measure(" ", style).y / 2}, ui.cut_to_fit(text, style, width),
                      style);
    };
    const float right = rect.max.x - margin;
    // Columns are counted from the right edge. In a row 600 wide that starts at 0, `right` is 590
    // and `facts` 315, which leaves the name 295.
    const float facts = right - last_width - fact_width;
    const float last = right - ui.measure(last_fact, grey).x;
    // Without a first fact the name may use that column too, up to where the last fact begins.
    const float room = (fact.empty() ? last : facts) - rect.min.x - 2 * margin;
    const TextStyle name_style = shrink_to_fit(ui, name, {}, room);
    paint(name, name_style, rect.min.x + margin, room);
    // Measured after shrinking: only a name that is too wide even in its smallest letters is cut
    // and needs the hint.
    if (ui.measure(name, name_style).x > room)
        ui.hint(row, name);
    paint(fact, grey, facts, fact_width);
    paint(last_fact, grey, last, rect.width());
    return row;
}

void key_badge(Ui& ui, std::string_view key)
{
    constexpr TextStyle style{.pt = 13, .color = color::muted};
    const Rect badge = ui.take({std::ceil(ui.measure(key, style).x) + 12, 22});
    ui.fill(badge, rgb(0, 0, 0, 12), 5);
    ui.paint_centered(badge, key, style);
    ui.report(DrawnKind::text, key, badge);
}

} // namespace tendora
