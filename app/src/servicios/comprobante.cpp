#include "servicios/comprobante.h"

#include "servicios/impresion.h"
#include "widgets/kit.h"

namespace tendora {

void draw_receipt_preview(const App& app, Ui& ui, const TicketDoc& receipt)
{
    const int characters = app.settings.paper_chars;
    paper_preview(ui, render_ticket_text(receipt, characters), characters);
}

void show_post_sale_dialog(App& app, PostSaleDialog dialog)
{
    app.modal = std::move(dialog);
}

bool draw_post_sale_dialog(PostSaleDialog& dialog, App& app, Ui& ui)
{
    if (dialog.highlight)
        ui.column({.align = Area::center}, [&](Ui& middle) {
            middle.fill_width();
            const auto& [text, text_color] = *dialog.highlight;
            const TextStyle style{.pt = 40, .semi = true, .color = text_color};
            label(middle, text, shrink_to_fit(middle, text, style, middle.avail().x));
        });
    for (const std::string& line : dialog.lines)
        label_wrapped(ui, line, {.pt = 18});
    if (dialog.receipt) {
        check_box(ui, "Ver ticket", dialog.show_receipt);
        if (dialog.show_receipt)
            ui.scroll(320, [&](Ui& view) {
                view.column({.align = Area::center, .width = view.avail().x},
                            [&](Ui& middle) { draw_receipt_preview(app, middle, *dialog.receipt); });
            });
    }
    ui.space(8);
    bool done = false;
    ui.columns(dialog.receipt ? 2 : 1, [&](int column, Ui& side) {
        if (column == 0)
            done = action_button(side, "Listo (Enter)", look::primary).clicked;
        else if (action_button(side, "Imprimir ticket", look::secondary).clicked)
            print_on_request(app, *dialog.receipt);
    });
    return !done && !ui.key(Key::enter) && !ui.key(Key::esc);
}

} // namespace tendora
