// Painting, on whole pixels. What a region paints fades when the region is disabled.
#include "comun/texto.h"
#include "gui/inside.h"
#include "gui/signs.h"

#include <algorithm>
#include <cmath>

namespace tendora {

namespace {

constexpr float disabled_part = .5f;

// The colours of `fill`, `stroke`, the lines, the shapes and the text come through here, so that
// `enabled` is looked at in one place.
ImU32 ink(const Ui& ui, Color color)
{
    return to_toolkit(ui.enabled ? color : color.faded(disabled_part));
}

/// The letters of one style, in pixels.
struct Letters {
    ImFont* face;
    float size;

    // In pixels. With a wrap width of 0 only the text's own line ends begin a new line.
    ImVec2 measure(std::string_view text, float wrap_width = 0) const
    {
        return face->CalcTextSizeA(size, FLT_MAX, wrap_width, text.data(), text.data() + text.size());
    }
};

Letters letters_of(const Context::Inside& in, const TextStyle& style)
{
    // The mono face is drawn at its own size; the others are scaled to the line height for that
    // point size.
    if (style.mono) {
        ImFont* face = in.fonts->mono_face(style.pt);
        return {face, face->FontSize};
    }
    return {in.fonts->face(style.pt, style.semi), in.fonts->line_height(style.pt, style.semi)};
}

/// Lines end at blanks. Left to itself, the toolkit also breaks an amount after its comma.
std::string break_lines(const Letters& letters, std::string_view text, float width)
{
    constexpr std::size_t most_letters = 10'000; // 16,000 at once, and the toolkit ends the program
    // Owns the shortened text: `text` then points into it, so it has to outlive the loop.
    std::string beginning;
    if (text.size() > most_letters)
        text = beginning = first_characters(text, most_letters);
    std::string broken;
    std::size_t line = 0; // where the current one begins
    // One word per turn, up to the next blank, line end or the end of the text. With room for "aa
    // bb", the text "aa bb cc" gets too wide at "cc": the blank before it, at 5, becomes the line
    // end and the new line begins at 6.
    for (std::size_t from = 0;;) {
        const std::size_t to = std::min(text.find_first_of(" \n", from), text.size());
        const std::size_t word = broken.size();
        broken += text.substr(from, to - from);
        // `word > line` means that something precedes the word on its line, so the character
        // before it is a blank and may be replaced. A word too wide by itself stays whole here.
        if (word > line && letters.measure(std::string_view(broken).substr(line)).x > width) {
            broken[word - 1] = '\n';
            line = word;
        }
        if (to == text.size())
            return broken;
        broken += text[to];
        if (text[to] == '\n')
            line = broken.size();
        from = to + 1;
    }
}

} // namespace

Rect Ui::clip() const
{
    // The rectangle in force on the current paper, so the answer changes inside a `Clip` and in
    // another window.
    const Context::Inside& in = context.inside();
    const ImVec4 rect = in.paper->_CmdHeader.ClipRect;
    return {in.points({rect.x, rect.y}), in.points({rect.z, rect.w})};
}

bool Ui::visible(Rect rect) const
{
    return clip().overlaps(rect);
}

void Ui::fill(Rect rect, Color color, float radius)
{
    const Context::Inside& in = context.inside();
    if (!color.visible() || !visible(rect))
        return;
    const ImVec2 from = in.pixels(rect.min);
    ImVec2 to = in.pixels(rect.max);
    // Where a point is less than a pixel, a line could fall between two.
    if (rect.width() > .9f)
        to.x = std::max(to.x, from.x + 1);
    // At a scale of .6, a line from 1 to 2 would be rounded to 1 and 1 and vanish; it becomes 1 to
    // 2. The limit lies a little below 1 to let a line of one point pass despite rounding errors.
    if (rect.height() > .9f)
        to.y = std::max(to.y, from.y + 1);
    in.paper->AddRectFilled(from, to, ink(*this, color), radius * in.scale());
}

void Ui::stroke(Rect rect, Color color, float radius, float width)
{
    const Context::Inside& in = context.inside();
    // The width goes by half pixels and is at least one: 1 point at a scale of 1.25 gives 1.5
    // pixels.
    if (color.visible() && visible(rect))
        in.paper->AddRect(in.pixels(rect.min), in.pixels(rect.max), ink(*this, color), radius * in.scale(), 0,
                          std::max(1.f, std::round(width * in.scale() * 2) / 2));
}

void Ui::line(Vec from, Vec to, Color color, float width)
{
    const Context::Inside& in = context.inside();
    // Fractions of a pixel are kept, here and in the two shapes below: rounding the ends would
    // change the slant.
    in.paper->AddLine(in.exact_pixels(from), in.exact_pixels(to), ink(*this, color), width * in.scale());
}

void Ui::fill_triangle(Vec a, Vec b, Vec third, Color color)
{
    const Context::Inside& in = context.inside();
    in.paper->AddTriangleFilled(in.exact_pixels(a), in.exact_pixels(b), in.exact_pixels(third), ink(*this, color));
}

void Ui::fill_circle(Vec center, float radius, Color color)
{
    const Context::Inside& in = context.inside();
    in.paper->AddCircleFilled(in.exact_pixels(center), radius * in.scale(), ink(*this, color));
}

/// Rings around the rectangle, each paler than the one inside it, the corners rounded more and more.
void Ui::shadow(Rect rect, float radius, Vec offset, float blur, Color color)
{
    constexpr int arc_steps = 6;
    constexpr int ring_points = 4 * (arc_steps + 1);
    // A blur of 8 gives 4 rings, one of 28 the most, 12.
    const int rings = std::clamp(static_cast<int>(blur / 2), 2, 12);
    rect = rect.moved(offset);
    if (!color.visible() || !visible(rect.expanded(blur)))
        return;

    const Context::Inside& in = context.inside();
    ImDrawList& paper = *in.paper;
    const ImVec2 white = paper._Data->TexUvWhitePixel;
    // Has to match exactly what is written below: two triangles for each point of each ring, and a
    // fan for the middle. With 4 rings that is 672 + 78 indices and 140 vertices.
    paper.PrimReserve(rings * ring_points * 6 + (ring_points - 2) * 3, (rings + 1) * ring_points);
    // Read after reserving, which may start the count anew, and before the vertices are written,
    // which advances it.
    const auto first = paper._VtxCurrentIdx;
    for (int ring = 0; ring <= rings; ++ring) {
        const float way = static_cast<float>(ring) / static_cast<float>(rings);
        // From half the blur inside the edge to half of it outside. The strength falls smoothly
        // from 1 to 0 and is one half on the edge itself.
        const float out = (way - .5f) * blur;
        const float strength = 1 - way * way * (3 - 2 * way);
        // With radius 6 and blur 8 it goes from 2 to 10 around the same centres. Where the blur
        // reaches further in than the radius, it stays 0 and the inner rings have square corners.
        const float bend = std::max(radius + out, 0.f);
        const ImU32 shade = to_toolkit(color.faded(strength));
        const Rect edge = rect.expanded(out - bend); // the centres of the corners' arcs
        // In the order of the angles, which begin at the right and turn downwards, as y grows
        // downwards. Another order would make the outline cross itself.
        const Vec centers[] = {edge.max, {edge.min.x, edge.max.y}, edge.min, {edge.max.x, edge.min.y}};
        for (int corner = 0; corner < 4; ++corner)
            for (int step = 0; step <= arc_steps; ++step) {
                const float angle = (static_cast<float>(corner) + static_cast<float>(step) / arc_steps) * IM_PI / 2;
                const Vec point = centers[corner] + Vec{std::cos(angle), std::sin(angle)} * bend;
                paper.PrimWriteVtx(in.exact_pixels(point), white, shade);
            }
    }
    const auto index = [&](int ring, int point) {
        paper.PrimWriteIdx(static_cast<ImDrawIdx>(first + static_cast<unsigned>(ring * ring_points + point)));
    };
    // The innermost ring is convex, so a fan from its first point fills it.
    for (int point = 2; point < ring_points; ++point) {
        index(0, 0);
        index(0, point - 1);
        index(0, point);
    }
    for (int ring = 0; ring < rings; ++ring)
        for (int point = 0; point < ring_points; ++point) {
            // The last point joins the first, which closes the ring.
            const int next = (point + 1) % ring_points;
            index(ring, point);
            index(ring, next);
            index(ring + 1, next);
            index(ring, point);
            index(ring + 1, next);
            index(ring + 1, point);
        }
}

Vec Ui::measure(std::string_view text, const TextStyle& style, float wrap_width) const
{
    const Context::Inside& in = context.inside();
    const Letters letters = letters_of(in, style);
    const float wrap = wrap_width * in.scale();
    std::string buffer;
    text = to_stand_ins(text, buffer);
    // The same replacing and breaking as in `paint_text`; if they differed, text would not fit the
    // room measured for it. The toolkit gets the width too, for single words that are too wide.
    return in.points(wrap > 0 ? letters.measure(break_lines(letters, text, wrap), wrap) : letters.measure(text));
}

void Ui::paint_text(Vec corner, std::string_view text, const TextStyle& style, float wrap_width)
{
    const Context::Inside& in = context.inside();
    const Letters letters = letters_of(in, style);
    const float wrap = wrap_width * in.scale();
    std::string buffer;
    std::string broken;
    text = to_stand_ins(text, buffer);
    if (wrap > 0)
        text = broken = break_lines(letters, text, wrap);
    in.paper->AddText(letters.face, letters.size, in.pixels(corner), ink(*this, style.color), text.data(),
                      text.data() + text.size(), wrap);
}

void Ui::paint_centered(Rect rect, std::string_view text, const TextStyle& style)
{
    paint_text(rect.center() - measure(text, style) / 2, text, style);
}

std::string Ui::cut_to_fit(std::string_view text, const TextStyle& style, float width, int rows) const
{
    constexpr float rounding_error = .5f;
    const float height = measure(" ", style).y * static_cast<float>(rows) + rounding_error;
    // A single row is judged by its width, several by the height they have once wrapped.
    const auto has_room = [&](std::string_view shown) {
        return rows == 1 ? measure(shown, style).x <= width + rounding_error
                         : measure(shown, style, width).y <= height;
    };
    if (has_room(text))
        return std::string(text);
    const auto beginning = [&](std::size_t length) {
        while (length > 0 && (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80)
            --length; // not in the middle of a character
        while (length > 0 && text[length - 1] == ' ')
            --length;
        return std::string(text.substr(0, length)) + "…";
    };
    // Halves the span between a length that fits and one that does not. Of 10 bytes with room for
    // 6 it tries 5, 7 and 6. If nothing fits, the ellipsis alone is returned, however narrow the
    // room.
    std::size_t fits = 0;
    std::size_t too_long = text.size();
    while (too_long - fits > 1) {
        const std::size_t middle = (fits + too_long) / 2;
        (has_room(beginning(middle)) ? fits : too_long) = middle;
    }
    return beginning(fits);
}

std::string Ui::break_to_fit(std::string_view text, const TextStyle& style, float width) const
{
    const Context::Inside& in = context.inside();
    std::string buffer;
    // Broken in the form in which it is measured, then turned back for the caller.
    return from_stand_ins(break_lines(letters_of(in, style), to_stand_ins(text, buffer), width * in.scale()));
}

} // namespace tendora
