#include "servicios/comprobante.h"

#include "servicios/impresion.h"
#include "widgets/kit.h"

namespace tendora {
namespace {

constexpr float paper_text = 14;

void draw_receipt_line(Ui& ui, const TicketLine& line)
{
    const bool bold = line.bold == Bold::Yes;
    const TextStyle style{.pt = line.kind == TicketLine::Kind::Title ? 20 : paper_text, .semi = bold};
    switch (line.kind) {
    case TicketLine::Kind::Title:
    case TicketLine::Kind::CenteredText:
        ui.column({.align = Area::center}, [&](Ui& middle) {
            middle.fill_width();
            label_wrapped(middle, line.text, style);
        });
        break;
    case TicketLine::Kind::LeftText:
        label_wrapped(ui, line.text.empty() ? " " : line.text, style);
        break;
    case TicketLine::Kind::LabelValue:
        ui.row([&](Ui& row) {
            row.right_side([&](Ui& end) { label(end, line.value, style); });
            label_wrapped(row, line.text, style);
        });
        break;
    case TicketLine::Kind::Separator:
        separator(ui, 3);
        break;
    }
}

} // namespace

void draw_receipt_preview(Ui& ui, const TicketDoc& receipt)
{
    constexpr float paper_width = 380;
    constexpr FrameStyle paper{.fill = rgb(252, 252, 246), .radius = 4, .pad = {16, 12}};
    ui.column({.width = std::min(ui.avail().x, paper_width)}, [&](Ui& column) {
        framed(column, paper, [&](Ui& sheet) {
            sheet.fill_width();
            sheet.gap.y = 2;
            for (const TicketLine& line : receipt.lines)
                draw_receipt_line(sheet, line);
        });
    });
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
                            [&](Ui& middle) { draw_receipt_preview(middle, *dialog.receipt); });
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
