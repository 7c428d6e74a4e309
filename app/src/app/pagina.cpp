/*
 * Lays out the pages that stand in for the screens. draw_page centres its content and chooses the
 * space above it from the height that the content had when it was last drawn; page_heading,
 * page_card and access_key_fields are pieces to put inside.
 */
#include "app/pagina.h"

#include "widgets/kit.h"

#include <algorithm>
#include <utility>

namespace tendora {

void draw_page(Ui& ui, float top, Draw draw)
{
    constexpr float least_above = 12;
    ui.panel(Ui::Side::top, ui.avail().y, {}, [&](Ui& panel) {
        const float room = panel.avail().y;
        float& height = ui.context.mem<float>(panel.id); // of what was drawn, without the space above it
        // With 800 points of room and a `top` of 90, content of 600 gets 90 above it, 740 gets 60,
        // and 795 gets the least, 12, and has to scroll. `top` must not be below 12, as std::clamp
        // needs its bounds in order.
        const float above = std::clamp(room - height, least_above, top);
        panel.scroll(room, [&](Ui& view) {
            const Rect page = view.column({.align = Area::center, .width = view.avail().x}, [&](Ui& inside) {
                inside.space(above);
                draw(inside);
            });
            if (std::exchange(height, page.height() - above) != height)
                ui.context.draw_again();
        });
    });
}

void page_heading(Ui& ui, float pt, std::string_view below)
{
    label(ui, "Tendora", {.pt = pt, .semi = true, .color = color::primary});
    label(ui, below, {.pt = 20, .color = color::muted, .fit = to_the_edge});
}

void page_card(Ui& ui, float width, Draw draw)
{
    ui.column({.width = width}, [&](Ui& column) {
        show_card(column, [&](Ui& card) {
            card.fill_width();
            draw(card);
        });
    });
}

void access_key_fields(Ui& ui, std::string& id, std::string& secret)
{
    text_field(ui, id, {.width = 0, .hint = "Client ID", .name = "Client ID"});
    text_field(ui, secret, {.width = 0, .password = true, .hint = "Client Secret", .name = "Client Secret"});
}

} // namespace tendora
