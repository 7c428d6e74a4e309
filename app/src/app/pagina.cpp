#include "app/pagina.h"

#include "widgets/kit.h"

namespace tendora {

void draw_page(Ui& ui, float top, Draw draw)
{
    ui.panel(Ui::Side::top, ui.avail().y, {}, [&](Ui& panel) {
        panel.scroll(panel.avail().y, [&](Ui& view) {
            view.column({.align = Area::center, .width = view.avail().x}, [&](Ui& page) {
                page.space(top);
                draw(page);
            });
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
