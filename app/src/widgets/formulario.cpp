/*
 * Lays out one row of a form: the caption at the left, level with the first line of fields, and
 * the fields in a breaking row beside it. Rows share the width of the widest caption through
 * memory kept under the region's id. A caption that widens it asks for another drawing, since the
 * rows above have already used the smaller width.
 */
#include "widgets/formulario.h"

#include <cmath>

namespace tendora {

namespace {

constexpr float field_height = 44;
constexpr float between = 12;
constexpr float widest_captions = .45f; // of the form; longer ones break into lines

/// The widest caption that this region has shown. It never gets less, or fields would jump as rows come and go.
float caption_width(Ui& ui, std::string_view caption, const FormRow& style)
{
    struct Captions {
        float widest = 0;
    };
    const float most = std::floor(ui.avail().x * widest_captions);
    // A width given by the caller neither reads nor changes the remembered one.
    if (style.caption_width > 0)
        return std::min(style.caption_width, most);
    float& widest = ui.context.mem<Captions>(ui.id).widest;
    const float width = std::ceil(ui.measure(caption, {.pt = style.pt}).x);
    if (width > widest) {
        widest = width;
        ui.context.draw_again();
    }
    // The limit applies to the result only, so the remembered width counts again once the form
    // gets wider.
    return std::min(widest, most);
}

void draw_note(Ui& row, std::string_view note)
{
    const TextStyle style{.pt = 15, .color = color::muted};
    const float width = row.fitting(std::ceil(row.measure(note, style).x));
    row.column({.width = width}, [&](Ui& place) { label_wrapped(place, note, style); });
}

} // namespace

void form_row(Ui& ui, std::string_view caption, Draw field)
{
    form_row(ui, caption, {}, field);
}

void form_row(Ui& ui, std::string_view caption, const FormRow& style, Draw field)
{
    const TextStyle text{.pt = style.pt};
    const float captions = caption_width(ui, caption, style);
    const Vec size = ui.measure(caption, text, captions);
    const float drop = std::floor((field_height - size.y) / 2);
    const Area whole{
        .width = ui.avail().x, .height = size.y, .gap = Vec{0, 0}, .key = std::hash<std::string_view>{}(caption)};
    ui.column(whole, [&](Ui& line) {
        // A caption 20 high starts 12 down, in the middle of a field; one 60 high would start at
        // -8 and is held at -2.
        const Rect place = Rect::at(line.bounds().min + Vec{0, std::max(drop, -2.f)}, size);
        if (line.visible(place))
            line.paint_text(place.min, caption, text, captions);
        line.report(DrawnKind::text, caption, place);
        line.row([&](Ui& beside) {
            beside.space(captions + between);
            const Area fields{.width = beside.avail().x, .height = field_height, .wrap = true, .gap = Vec{10, 4}};
            beside.row(fields, [&](Ui& row) {
                field(row);
                if (!style.note.empty())
                    draw_note(row, style.note);
            });
        });
    });
}

} // namespace tendora
