// Choosing among a few: tabs, boxes to tick, options, drop-down lists.
#include "comun/codigos.h"
#include "widgets/kit.h"

#include <array>
#include <cmath>

namespace tendora {

namespace {

constexpr float option_height = 36;
constexpr float radius = 8;

/// A sign (a box, a circle) and its label, which answer as one.
Response marked_option(Ui& ui, std::string_view text, bool selected, WidgetId id,
                       FunctionRef<void(Rect)> paint_mark)
{
    constexpr float mark_size = 20;
    constexpr float gap = 8;
    // What is left beside the mark, but at least 80: a region 300 wide gives 300 - 20 - 8 = 272.
    // Measuring and painting must use the same width, or the lines would break differently.
    const float text_width = std::max(ui.avail().x - mark_size - gap, 80.f);
    const Vec size = ui.measure(text, {}, text_width);
    // Mark and label are taken as one rectangle, so a click on either counts. A label 20 high gets
    // the 36 of an option, one 60 high gets 68.
    const Rect rect = ui.take({mark_size + gap + size.x, std::max(option_height, size.y + 8)});
    const Response option = ui.sense(rect, id);
    const Vec mark{rect.min.x + mark_size / 2, rect.center().y};
    paint_mark(Rect::around(mark, {mark_size, mark_size}));
    if (option.focused)
        ui.stroke(Rect::around(mark, {mark_size + 6, mark_size + 6}), color::primary.faded(.5f), radius, 2);
    ui.paint_text({rect.min.x + mark_size + gap, rect.center().y - size.y / 2}, text, {}, text_width);
    ui.report(DrawnKind::option, text, option, true, selected);
    return option;
}

void paint_tick(Ui& ui, Rect box)
{
    // The lowest point, where both strokes meet. With the centre at (0, 0) it is (-1.5, 4) and the
    // ends are (-5.5, 0) and (5.5, -4), so the tick is centred both ways.
    const Vec bend = box.center() + Vec{-1.5f, 4};
    ui.line(bend - Vec{4, 4}, bend, color::white, 2);
    ui.line(bend, bend + Vec{7, -8}, color::white, 2);
}

/// Where the arrow keys have walked in an open list; the pointer, when it moves, leads as well.
struct ListWalk {
    // The row that is lit and that Enter takes; -1 when there is none.
    int at = -1;
    // Where the pointer was last found, kept apart from the lit row so that a resting pointer does
    // not undo what the keys did.
    int under_pointer = -1;
};

// Returns the row chosen by Enter or a click in this picture, if any. The keys are read before the
// rows are drawn, so a step lights its new row at once.
std::optional<int> draw_choices(Ui& ui, int selected, std::span<const std::string> labels, ListWalk& walk)
{
    const int count = static_cast<int>(labels.size());
    const int step = (ui.key_repeating(Key::down) ? 1 : 0) - (ui.key_repeating(Key::up) ? 1 : 0);
    // The walk stops at both ends. From -1 either key leads to the first row, since -1 - 1 = -2 is
    // raised to 0.
    if (step != 0)
        walk.at = std::clamp(walk.at + step, 0, count - 1);
    std::optional<int> choice;
    if (walk.at >= 0 && ui.key(Key::enter))
        choice = walk.at;
    for (int i = 0; i < count; ++i) {
        const std::string& text = labels[static_cast<std::size_t>(i)];
        const Rect rect = ui.take({ui.avail().x, option_height});
        const Response option = ui.sense(rect, ui.child(static_cast<std::uint64_t>(i)), true, i == walk.at);
        // Scrolls to the lit row only after a step of the keys. Done in every picture, it would
        // pull the list back whenever the wheel moved it away.
        if (step != 0 && i == walk.at)
            ui.context.reveal(option.id);
        // The pointer leads only when it reaches another row. While it rests on row 3 and the keys
        // walk to 5, under_pointer is still 3 and 5 stays lit; on row 4 it sets both to 4.
        if (option.hovered && walk.under_pointer != i)
            walk = {i, i};
        if (i == walk.at)
            ui.fill(rect, color::light_blue, radius);
        const TextStyle style{.semi = i == selected, .color = i == selected ? color::primary : color::dark};
        const std::string shown = ui.cut_to_fit(text, style, rect.width() - 20);
        ui.paint_text({rect.min.x + 10, rect.center().y - ui.measure(shown, style).y / 2}, shown, style);
        if (shown != text)
            ui.hint(option, text);
        ui.report(DrawnKind::option, text, option, true, i == selected);
        if (option.clicked)
            choice = i;
    }
    return choice;
}

/// In two small rows where one is too short. Returns what could be shown.
std::string paint_choice(Ui& ui, Rect box, std::string_view text, Color ink)
{
    constexpr float margin = 10;
    constexpr float arrow = 34;
    const float room = box.width() - margin - arrow;
    // Measured on one line in the normal letters. A box 200 wide has 200 - 10 - 34 = 156 of room,
    // so a text of 180 goes into two lines of 14 points, and is cut if these are too short as
    // well.
    const bool is_long = ui.measure(text).x > room;
    const TextStyle style = is_long ? TextStyle{.pt = 14, .color = ink} : TextStyle{.color = ink};
    std::string shown = ui.cut_to_fit(text, style, room, is_long ? 2 : 1);
    const float height = ui.measure(shown, style, room).y;
    ui.paint_text({box.min.x + margin, box.center().y - height / 2}, shown, style, room);
    return shown;
}

/// As wide as the longest entry: what tells two of them apart may stand at their ends.
float list_width(const Ui& ui, std::span<const std::string> labels)
{
    constexpr float around = 60; // the frame, the margins and the scroll bar
    // Measured with `semi`, as draw_choices paints the chosen entry, so the width is enough
    // whichever one is chosen.
    float widest = 0;
    for (const std::string& text : labels)
        widest = std::max(widest, ui.measure(text, {.semi = true}).x);
    return std::min(widest + around, ui.context.screen().x - around);
}

struct TabSizes {
    float pt = 17;
    std::vector<float> widths;
};

/// As wide as with the letters of a chosen one, or the bar would change its width with every click. In a room too
/// narrow for all, first the margins get smaller, then the letters.
TabSizes tab_sizes(const Ui& ui, std::span<const std::string_view> labels, float min_width, float pt = 17)
{
    constexpr float margins = 32;
    constexpr float least_margins = 8;
    constexpr float least_pt = 14;
    constexpr float between = 4;
    const auto count = static_cast<float>(labels.size());
    // Takes off the gaps between the tabs and the padding at both ends: for three tabs 2 + 2 = 4
    // times 4. This must agree with `gap` and `pad` in tab_selector.
    const float room = ui.fitting(to_the_edge) - between * (count + 1);
    TabSizes sizes{.pt = pt, .widths = {}};
    float texts = 0;
    float wanted = 0;
    for (const std::string_view text : labels) {
        texts += sizes.widths.emplace_back(std::ceil(ui.measure(text, {.pt = pt, .semi = true}).x));
        wanted += std::max(sizes.widths.back() + margins, min_width);
    }
    // Begins anew one point smaller while even the least margins do not fit, down to 14. Four
    // labels that measure 280 together need 280 + 4 * 8 = 312, too much for a room of 300.
    if (texts + count * least_margins > room && pt > least_pt)
        return tab_sizes(ui, labels, min_width, pt - 1);
    // What the texts leave is shared out evenly and rounded down, so that the sum stays within the
    // room: (300 - 240) / 3 = 20. If 14 points are still too wide, the least margins hold and the
    // bar exceeds the room.
    const float narrow_margins = std::max(std::floor((room - texts) / count), least_margins);
    // Either all tabs get their full margins or none does, and then min_width no longer counts.
    for (float& width : sizes.widths)
        width = wanted <= room ? std::max(width + margins, min_width) : width + narrow_margins;
    return sizes;
}

} // namespace

std::optional<int> tab_selector(Ui& ui, int selected, std::span<const std::string_view> labels, float min_width,
                                std::source_location at)
{
    std::optional<int> clicked;
    const FrameStyle bar{
        .fill = color::light, .line = color::clear, .radius = 10, .pad = {4, 4}, .shadow = color::clear};
    const TabSizes sizes = tab_sizes(ui, labels, min_width);
    const auto draw_option = [&](Ui& row, int i) {
        const std::string_view text = labels[static_cast<std::size_t>(i)];
        const bool on = i == selected;
        const TextStyle style{.pt = sizes.pt, .semi = on, .color = on ? color::dark : color::muted};
        const Rect rect = row.take({sizes.widths[static_cast<std::size_t>(i)], option_height});
        const Response option = row.sense(rect, row.child(static_cast<std::uint64_t>(i)));
        if (on) {
            row.fill(rect.moved({0, 1}), rgb(0, 0, 0, 14), radius);
            row.fill(rect, color::white, radius);
        } else if (option.hovered) {
            row.fill(rect, rgb(255, 255, 255, 120), radius);
        }
        if (option.focused)
            row.stroke(rect, color::primary, radius, 2);
        row.paint_centered(rect, text, style);
        row.report(DrawnKind::option, text, option, true, on);
        // A click on the tab that is already chosen is returned as well; `selected` changes only
        // when the caller stores the result.
        if (option.clicked)
            clicked = i;
    };
    framed(
        ui, bar,
        [&](Ui& frame) {
            frame.row({.gap = Vec{4, 4}}, [&](Ui& row) {
                for (int i = 0; i < std::ssize(labels); ++i)
                    draw_option(row, i);
            });
        },
        at);
    return clicked;
}

void payment_method_selector(Ui& ui, std::string& method, float min_width)
{
    static constexpr std::array<std::string_view, 3> codes{PaymentMethod::cash, PaymentMethod::card,
                                                           PaymentMethod::transfer};
    static constexpr std::array<std::string_view, 3> labels{
        payment_method_label(codes[0]), payment_method_label(codes[1]), payment_method_label(codes[2])};
    // A method that is none of the three shows the first tab as chosen, but the string stays as it
    // was until a tab is clicked.
    const int selected = method == codes[1] ? 1 : method == codes[2] ? 2 : 0;
    if (const std::optional<int> clicked = tab_selector(ui, selected, labels, min_width))
        method = codes[static_cast<std::size_t>(*clicked)];
}

bool check_box(Ui& ui, std::string_view text, bool& on, std::source_location at)
{
    // The mark is painted with `on` as it was before the click, because the value is turned around
    // only after this call. The new mark comes with the next picture.
    const Response box = marked_option(ui, text, on, ui.child(at), [&](Rect mark) {
        ui.fill(mark, on ? color::primary : color::white, 5);
        if (on)
            paint_tick(ui, mark);
        else
            ui.stroke(mark, color::hover_border, 5, 1.5f);
    });
    if (box.clicked)
        on = !on;
    return box.clicked;
}

std::optional<int> radio_buttons(Ui& ui, int selected, std::span<const std::string_view> labels,
                                 std::source_location at)
{
    std::optional<int> clicked;
    ui.row(
        {.wrap = true, .gap = Vec{20, 4}},
        [&](Ui& row) {
            for (int i = 0; i < std::ssize(labels); ++i) {
                const bool on = i == selected;
                const auto paint_circle = [&](Rect mark) {
                    // Two discs make the sign. Chosen, a white dot of radius 4 lies in a coloured
                    // disc of 10; otherwise a white disc of 8.5 leaves a ring 1.5 wide.
                    row.fill_circle(mark.center(), 10, on ? color::primary : color::hover_border);
                    row.fill_circle(mark.center(), on ? 4 : 8.5f, color::white);
                };
                const WidgetId id = row.child(static_cast<std::uint64_t>(i));
                if (marked_option(row, labels[static_cast<std::size_t>(i)], on, id, paint_circle).clicked)
                    clicked = i;
            }
        },
        at);
    return clicked;
}

std::optional<int> combo_box(Ui& ui, int selected, std::span<const std::string> labels, float width,
                             std::string_view hint, std::source_location at)
{
    // With a `selected` out of range, such as -1, the box shows the hint in the muted colour.
    const bool chosen = selected >= 0 && selected < std::ssize(labels);
    const std::string_view text = chosen ? std::string_view(labels[static_cast<std::size_t>(selected)]) : hint;
    width = ui.fitting(width);
    const Rect rect = ui.take({width, 44});
    const Response box = ui.sense(rect, ui.child(at));
    // Read before the click is dealt with, so the frame, the arrow and the report show the state
    // from before it.
    const bool open = ui.context.popup_open(box.id);
    const bool active = open || box.focused;
    ui.fill(rect, color::white, radius);
    ui.stroke(rect,
              active        ? color::primary
              : box.hovered ? color::field_hover_border
                            : color::field_border,
              radius, active ? 1.5f : 1);
    const std::string shown = paint_choice(ui, rect, text, chosen ? color::dark : color::muted);
    if (shown != text && !open)
        ui.hint(box, text);
    const Vec arrow{rect.max.x - 18, rect.center().y};
    ui.line(arrow + Vec{-4.5f, -2}, arrow + Vec{0, 2.5f}, color::muted, 1.75f);
    ui.line(arrow + Vec{0, 2.5f}, arrow + Vec{4.5f, -2}, color::muted, 1.75f);
    ui.report(DrawnKind::button, text, box, true, open);

    ListWalk& walk = ui.context.mem<ListWalk>(box.id);
    if (box.clicked) {
        // A click on the box starts the walk at the chosen entry and forgets the pointer's row;
        // with -1 no row is lit.
        walk = {.at = selected};
        ui.context.toggle_popup(box.id);
    }
    std::optional<int> choice;
    // The labels are measured only while the list is open, which spares a closed box that work in
    // each picture.
    drop_down(ui, box, std::max(width, open ? list_width(ui, labels) : 0), [&](Ui& list) {
        list.gap.y = 2;
        // Room for eight rows with their gaps, 8 * 38 = 304; a longer list scrolls.
        list.scroll(8 * (option_height + 2),
                    [&](Ui& view) { choice = draw_choices(view, selected, labels, walk); });
    });
    if (choice)
        ui.context.close_popup();
    return choice;
}

} // namespace tendora
