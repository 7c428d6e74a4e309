/// `Ui`, the region: a rectangle that is filled in one direction. Every drawing function takes one first, asks it
/// for room and draws there. Regions nest; sizes that are not known beforehand come from the previous pass.
#pragma once

#include "gui/color.h"
#include "gui/context.h"
#include "gui/function_ref.h"
#include "gui/geometry.h"

#include <limits>
#include <optional>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

/// For `TextStyle::fit`: cut the text where its region ends.
inline constexpr float to_the_edge = std::numeric_limits<float>::max();

struct TextStyle {
    float pt = 17;
    bool semi = false;
    Color color = color::dark;
    float fit = 0;      ///< cut with "…" at this width, the whole text as hover text; 0: where its room ends
    bool whole = false; ///< never cut; in a table its column stays at least this wide
    bool right = false; ///< in a table: at the right edge of its column
    bool mono = false;  ///< all letters equally wide, as the printer's; 11 to 14 points
};

/// What happened to a widget in this pass.
struct Response {
    Rect rect;
    WidgetId id = 0;
    bool hovered = false;
    bool held = false;
    bool clicked = false; ///< or pressed with Enter or the space bar
    bool double_clicked = false;
    bool changed = false;    ///< fields: the text is another
    bool focused = false;    ///< has the keyboard
    bool lost_focus = false; ///< fields: had it until now
    bool submitted = false;  ///< fields with `submits`: Enter
    std::string typed;       ///< fields: what came from the keyboard, also what was refused
};

/// Options of a nested region.
struct Area {
    enum Align { start, center, end };

    Align align = start; ///< across the direction; the items of a row are always centred unless it says `end`
    Vec pad{};
    float width = 0;  ///< of its room; 0: as wide as its contents
    float height = 0; ///< at least; 0: as high as its contents
    float max_width = 0;
    bool wrap = false; ///< rows: items that don't fit start a new line
    std::optional<Vec> gap{};
    std::uint64_t key = 0; ///< tells equal regions apart in a list whose order changes: an id of what they show
};

struct PanelStyle {
    Color fill = color::clear; ///< the ground below is `color::panel` already
    Vec pad{12, 12};
    Color line = color::clear;
};

struct TableStyle {
    Vec between{14, 6};
    float min_column = 0;
    float row_height = 0;       ///< at least
    float head_height = 0;      ///< likewise; 0: as the rows
    std::size_t stretch = none; ///< column that gets the room that is left: its cells may be `cell_width()` wide
    bool spread = false;        ///< as wide as its room: what is left over goes between the columns
    float margin = 0;           ///< between the edges of a row and its outer cells
    float smaller = 0;          ///< points by which its texts are smaller than their style says
    std::uint32_t right = 0;    ///< a bit for each column whose cells stand at its right edge
    std::uint32_t whole = 0;    ///< a bit for each column whose texts are never cut

    static constexpr std::size_t none = static_cast<std::size_t>(-1);
};

class Ui {
public:
    enum class Side { top, bottom, left, right };

    Context& context;
    const WidgetId id;
    Vec gap{10, 8};      ///< between items
    bool enabled = true; ///< false: everything in it is faded and answers nothing
    /// Keypads, steppers and tiles: quick clicks on one of them all count. Anywhere else the second half of a
    /// double click presses nothing.
    bool repeats = false;

    // --- Room

    /// What is left for the next item.
    Vec avail() const;
    /// The whole region, filled or not.
    Rect bounds() const { return m_room; }
    /// What it covered in the previous pass, margins included: for painting a background before the contents.
    Rect outline() const { return m_outline; }
    /// Takes room for an item of that size.
    Rect take(Vec size);
    /// The width for an item that would like to be that wide: less where its room is narrower. 0: all there is.
    float fitting(float width) const;
    /// Takes room for a text and `more` beside it. The room may be narrower than the text.
    Rect take_text(std::string_view text, const TextStyle& style, Vec more = {});
    /// Leaves room empty, in the region's direction.
    void space(float points);
    /// Whether items stand side by side, and how high their line is.
    bool is_row() const { return m_direction == Direction::right || m_direction == Direction::left; }
    float line_height() const { return known_line(); }
    /// Makes the region as wide as it may be, or at least that high, whatever it holds.
    void fill_width();
    void fill_height(float height);

    // --- Regions in regions. The drawing function gets the new region.

    Rect column(Draw draw, std::source_location at = std::source_location::current());
    Rect column(const Area& area, Draw draw, std::source_location at = std::source_location::current());
    /// Side by side, centred on one line.
    Rect row(Draw draw, std::source_location at = std::source_location::current());
    Rect row(const Area& area, Draw draw, std::source_location at = std::source_location::current());
    /// In a row: items from the right edge leftward. They start a new line when they would cover what stands there.
    /// Called first, it leaves the rest of the row to what follows.
    void right_side(Draw draw, std::source_location at = std::source_location::current());
    /// In a column: items from the bottom edge upward; right below the rest when there is no room.
    void bottom_side(Draw draw, std::source_location at = std::source_location::current());
    /// Columns of equal width; `draw` is called once for each.
    void columns(int count, FunctionRef<void(int, Ui&)> draw, float between = 10,
                 std::source_location at = std::source_location::current());
    /// Cuts a panel off one edge of this region; what follows gets the rest. Size 0: as large as its contents.
    void panel(Side side, float size, const PanelStyle& style, Draw draw,
               std::source_location at = std::source_location::current());
    /// Scrolls what doesn't fit, downward and sideways. At most `max_height` high.
    void scroll(float max_height, Draw draw, std::source_location at = std::source_location::current());

    // --- Tables: each item is a cell, `end_row` ends a row. Columns are as wide as their widest cell. A table too
    // wide for its room cuts its longest texts; what still doesn't fit is reached by scrolling. Screens use
    // `data_table` (widgets/tabla.h), which is built on these.

    Rect table(int columns, const TableStyle& style, Draw draw,
               std::source_location at = std::source_location::current());
    /// Before the first cell of a row that a click may take away: an id of what it shows. Without it a row is known
    /// by its place, and a second click takes the next one for the same.
    void begin_row(std::uint64_t key);
    void end_row();
    /// A first row that stays in sight while the others scroll away under it.
    void head_and_body(Draw head, Draw body);
    /// For long tables: draws only the rows that can be seen. `draw_row` ends each with `end_row`.
    void rows(std::size_t count, FunctionRef<void(std::size_t)> draw_row);
    /// The style a text has in this cell (`TableStyle::smaller`), and the width of the cell's column.
    TextStyle in_cell(TextStyle style) const;
    float cell_width() const;
    /// The row being drawn, from edge to edge: for a background, or to make it answer as a whole.
    Rect row_rect() const;

    // --- Painting, on whole pixels. Nothing takes room.

    void fill(Rect rect, Color color, float radius = 0);
    void stroke(Rect rect, Color color, float radius = 0, float width = 1);
    void line(Vec from, Vec to, Color color, float width = 1);
    void fill_triangle(Vec a, Vec b, Vec third, Color color);
    void fill_circle(Vec center, float radius, Color color);
    void shadow(Rect rect, float radius, Vec offset, float blur, Color color);
    void paint_text(Vec corner, std::string_view text, const TextStyle& style = {}, float wrap_width = 0);
    /// In the middle of `rect`.
    void paint_centered(Rect rect, std::string_view text, const TextStyle& style = {});
    Vec measure(std::string_view text, const TextStyle& style = {}, float wrap_width = 0) const;
    /// The text itself when it fits that width (and is not broken into more rows than that), else its beginning
    /// and "…".
    std::string cut_to_fit(std::string_view text, const TextStyle& style, float width, int rows = 1) const;
    /// The same text with line ends in the place of some blanks, where `paint_text` breaks it.
    std::string break_to_fit(std::string_view text, const TextStyle& style, float width) const;
    /// Whether any of it can be seen; skip painting what can't.
    bool visible(Rect rect) const;

    // --- Answering

    /// An id for a widget of this region: `salt` tells it from its neighbours.
    WidgetId child(std::uint64_t salt);
    WidgetId child(std::string_view salt);
    WidgetId child(const std::source_location& at);

    /// Makes an area answer to the pointer, and to Enter and the space bar once Tab has brought the focus there.
    /// Where areas overlap, the one drawn last answers.
    Response sense(Rect rect, WidgetId id, bool on = true, bool tab_stop = true);
    /// True once for a key press, for the topmost layer only, never for a key held down. Ctrl+Z stays with the text
    /// field that has the focus, as do the keys it edits with, and Enter with the focused button. Shift must be
    /// held when `mods` asks for it, and doesn't matter otherwise.
    bool key(Key key, Mods mods = {});
    /// The same, and true again while the key is held down: for walking through lists.
    bool key_repeating(Key key, Mods mods = {});
    /// What was typed while no text field had the focus; the first to ask gets it.
    std::string typed_text();
    /// The files that were dropped on the window; the first to ask gets them.
    std::vector<std::string> dropped_files();
    /// Shows a text beside the pointer after it has rested on the widget for a moment.
    void hint(const Response& response, std::string_view text);
    /// Whether this is the picture in which it appears; asked in each. `what` tells it from what stood there
    /// before.
    bool appears(std::string_view what);
    /// Scrolls there in that picture.
    void reveal_when_new(Rect rect, std::string_view what);
    /// This region is a window: a hasty second Enter does not answer it when the first one has opened it.
    void note_window();
    /// Lists something that was drawn by `paint_text` and the like, for tests.
    void report(DrawnKind kind, std::string_view text, const Response& response, bool on = true,
                bool selected = false);
    void report(DrawnKind kind, std::string_view text, Rect rect, bool on = true, bool selected = false);

    /// Regions are made by regions; the outermost one by `Context`.
    enum class Direction : std::uint8_t { down, up, right, left, cells };
    Ui(Context& in, WidgetId id, Rect room, Direction direction = Direction::down);

    struct Table; ///< what a table remembers (gui/inside.h)

private:
    Rect region(Direction direction, const Area& area, Draw draw, const std::source_location& at);
    Ui inner(WidgetId inner_id, Rect room, Direction direction) const;
    Rect place(Vec size);
    void commit(Rect rect);
    void commit_cell(Rect rect);
    Rect clip() const;
    void start_line();
    void end_line();
    float known_line() const;
    float widest_item() const;

    Direction m_direction;
    Area::Align m_align = Area::start;
    Rect m_room;
    Rect m_used;
    Rect m_outline;
    Vec m_next;             ///< where the next item goes
    float m_far_edge;       ///< of the room, before `right_side` took its part
    float m_tallest = 0;    ///< item of the current line
    float m_least_line = 0; ///< height of a line
    float m_may_grow = 0;   ///< to this width, in a region that is moved to where its contents have room
    bool m_wraps = false;
    bool m_line_empty = true;
    std::vector<float>* m_lines = nullptr; ///< heights of the lines, from the previous pass where not yet reached
    std::size_t m_line = 0;
    Table* m_table = nullptr;
};

} // namespace tendora
