/*
 * Lays out a list screen: the list at the left, the chosen item at the right, with headers, search
 * row and notes to go over the list. `list_and_detail` divides the width first and then hands each
 * part to its caller's function. The narrow checks look at the width a part was given, so they
 * belong inside those functions.
 */
#include "widgets/lista.h"

#include "comun/dinero.h"
#include "widgets/kit.h"

#include <fmt/format.h>

namespace tendora {

void list_and_detail(Ui& ui, const DetailPanel& panel, Draw list, Draw detail, std::source_location at)
{
    constexpr float between = 12;
    constexpr float margins = 24;
    constexpr float roomy_list = 660;
    const float wanted = panel.width - margins;
    // The list keeps 660 as long as the detail can give way. By default the detail wants 406 (430
    // - 24): at 1100 it gets that, at 1040 it gets 368, and at 1000 it stops at 330 and the list
    // shrinks to 658.
    const float width = std::min(wanted, std::max(ui.avail().x - roomy_list - between, panel.least_width));
    ui.panel(Ui::Side::left, ui.avail().x - (panel.open ? width + between : 0), {.pad = {}}, list, at);
    if (!panel.open)
        return;
    const auto draw_cards = [&](Ui& view) {
        view.gap.y = between;
        detail(view);
    };
    const auto draw_side = [&](Ui& side) {
        // The id is the key of the column, so another item gets a scroll position of its own
        // instead of the last one's.
        side.column({.key = static_cast<std::uint64_t>(panel.of)},
                    [&](Ui& shown) { shown.scroll(shown.avail().y, draw_cards); });
    };
    ui.panel(Ui::Side::right, width, {.pad = {}}, draw_side, at);
}

bool is_narrow_list(const Ui& list)
{
    return list.avail().x < 640;
}

bool is_narrow_detail(const Ui& detail)
{
    return detail.avail().x < 385;
}

void nothing_chosen(Ui& detail, char32_t icon)
{
    wide_card(detail, [&](Ui& card) {
        const Rect place = card.take({card.avail().x, 120});
        card.paint_centered(place, icon_text(card, icon), {.pt = 40, .color = color::border});
    });
}

void list_header(Ui& ui, std::string_view title, std::string_view summary)
{
    list_header(ui, title, summary, [](Ui&) {});
}

void list_header(Ui& ui, std::string_view title, std::string_view summary, Draw tools)
{
    const float width = ui.avail().x;
    ui.row({.height = 44, .wrap = true, .gap = Vec{10, 4}}, [&](Ui& row) {
        label(row, title, {.pt = 26, .semi = true});
        row.space(4);
        // The summary shrinks only until it fits the whole width, as the row can wrap and give it
        // a line to itself.
        label(row, summary, shrink_to_fit(row, summary, {.color = color::muted}, width));
        row.right_side(tools);
    });
}

std::string describe_cut(std::size_t shown, std::size_t all)
{
    return shown < all ? fmt::format("Se ven {} de {}", format_thousands(static_cast<std::int64_t>(shown)),
                                     format_thousands(static_cast<std::int64_t>(all)))
                       : "";
}

void cut_note(Ui& ui, std::size_t shown, std::size_t all)
{
    if (shown < all)
        muted_label(ui, describe_cut(shown, all));
}

Response search_row(Ui& ui, std::string& text, float width)
{
    return search_row(ui, text, width, [](Ui&) {});
}

Response search_row(Ui& ui, std::string& text, float width, Draw beside)
{
    Response field;
    ui.row({.wrap = true, .gap = Vec{10, 8}}, [&](Ui& row) {
        label(row, "Buscar:");
        field = text_field(row, text, {.width = width, .name = "Buscar"});
        beside(row);
    });
    return field;
}

} // namespace tendora
