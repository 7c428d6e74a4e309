/// The inside of the layout layer: not for screens or widgets. The toolkit draws, shapes text, edits fields and
/// stacks windows; it is told of the pointer and the keys only where they concern a text field.
#pragma once

#include "gui/region.h"

#include <imgui.h>
#include <imgui_internal.h>

#include <array>
#include <cmath>
#include <deque>
#include <functional>

namespace tendora {

inline ImU32 to_toolkit(Color c)
{
    return IM_COL32(c.r, c.g, c.b, c.a);
}

inline bool is_printable(Key key)
{
    return static_cast<int>(key) >= 32 && static_cast<int>(key) < 256;
}

/// A region's size and the heights of its lines, as the previous pass left them.
struct Measured {
    Vec size{};
    float line_room = 0; ///< in rows that wrap: how long their lines could be
    bool known = false;
    std::vector<float> lines;
    int pass = 0;
};

struct Ui::Table {
    struct Column {
        float fixed = 0; ///< widest thing that cannot be cut
        float text = 0;  ///< widest text that can
    };

    struct Fit {
        std::vector<float> widths;
        float between = 0;

        bool operator==(const Fit&) const = default;
    };

    std::vector<Column> columns; ///< of this pass
    Fit fit;                     ///< shown, decided from the previous pass
    std::vector<float> heights;  ///< of the rows, from the previous pass where not yet reached
    float height = 0;            ///< of all of it, in the previous pass
    std::size_t row_count = 0;   ///< when `rows` measured the columns
    std::vector<Column> seen;    ///< widest cells of the rows that have been in sight
    Fit former;                  ///< shown before `fit`
    std::optional<Fit> refused;  ///< wanted, but it would not last
    int turns = 0;               ///< back to the former fit, since the table last came to rest

    // While it is drawn.
    TableStyle style;
    float left = 0; ///< of the first column
    std::size_t column = 0;
    std::size_t row = 0;
    std::uint64_t row_key = 0; ///< 0: the row is known by its place
    float tallest = 0;         ///< cell so far
    bool uses_rows = false;
    bool cell_is_text = false;

    struct {
        int picture = 0;
        std::size_t row = 0;
        float top = 0;
    } clicked; ///< last

    /// Whether the current column's bit is set.
    bool says(std::uint32_t bits) const { return column < 32 && (bits >> column & 1); }
};

/// A line end on its way into a note, among those that only break its lines.
inline constexpr std::string_view new_line_end = "\u2028";

struct Context::Inside {
    /// What a widget does with the pointer.
    enum class Answer : std::uint8_t { nothing, click, text, text_area };

    /// Of all things that lie under the pointer, the one drawn last in the uppermost window has it.
    struct Pointer {
        static constexpr Vec outside{-1, -1};

        struct Found {
            WidgetId id = 0;
            int window = -1;
            Answer kind = Answer::nothing;
        };

        Vec at = outside;
        Found found;         ///< by this pass so far
        int next_window = 0; ///< that it is in, by this pass
        int window = 0;      ///< and by the previous one, as are these:
        WidgetId hovered = 0;
        Answer hovered_kind = Answer::nothing;

        bool down = false; ///< its button
        bool went_down = false;
        WidgetId pressed = 0; ///< widget, since the button went down
        Answer pressed_kind = Answer::nothing;
        WidgetId released = 0;
        bool double_click = false;   ///< went down for the second time on one widget
        bool second_half = false;    ///< the last press followed another at once, on the same spot
        WidgetId first_half = 0;     ///< the widget that began that series
        double first_half_time = 0;  ///< when it was last pressed
        std::optional<Vec> click_at; ///< of the last press, while the pointer stays there
        double click_time = 0;

        bool holds_text() const { return pressed_kind == Answer::text || pressed_kind == Answer::text_area; }
        /// In this pass a field was clicked, which takes the focus when it is drawn.
        bool presses_text() const { return went_down && holds_text(); }
    };

    struct Input {
        static constexpr double long_ago = -1e9;

        std::deque<InputEvent> events;  ///< not yet seen by any pass
        double last_at = long_ago;      ///< on the clock of `now`
        double enter_time = long_ago;   ///< of an Enter that nothing has followed yet
        double unseen_since = long_ago; ///< when the last Enter opened a window, or a text came to nothing
        double key_time = long_ago;     ///< of the last key or character
        bool dropping = false;          ///< what is typed, until the hands rest
        Mods held;
        std::string carried; ///< typed before the field had the focus that it was meant for
        // Of this pass:
        std::vector<KeyPress> keys;
        std::string typed;
        std::vector<std::string> files;
        Vec wheel{};
    };

    struct Focus {
        WidgetId id = 0;
        bool field = false;
        bool takes_enter = false;  ///< fields: a new line, or to submit
        bool takes_delete = false; ///< fields: there is something to the right of the cursor
        bool leaves_undo = false;  ///< fields: Ctrl+Z is not theirs
        bool several_lines = false;
    };

    /// What a field has held since the program last put a text there, for Ctrl+Z.
    struct History {
        struct Step {
            std::string text;
            int cursor = 0; ///< where it was last
        };

        WidgetId field = 0;
        std::vector<Step> steps;
        std::size_t at = 0; ///< the one that the field holds

        bool holds(WidgetId id, std::string_view text) const { return field == id && steps[at].text == text; }
        void note(WidgetId id, const std::string& text, int cursor, bool typed);
    };

    struct TabStop {
        WidgetId id = 0;
        WidgetId layer = 0;
    };

    struct Hint {
        std::string text;
        Rect rect; ///< of the widget it belongs to
        double since = 0;
        int pass = 0; ///< asked for in
    };

    Fonts* fonts = nullptr;
    ImGuiContext* toolkit = nullptr;
    Vec screen{1366, 800};

    // --- Passes
    double now = 0;
    double due = 0; ///< next picture
    int pictures = 0;
    int passes = 0;
    int restless = 0;   ///< passes in a row that asked for another
    bool again = false; ///< a size was stale or something changed: what this pass drew is not to be shown

    // --- What is drawn
    ImDrawList* paper = nullptr; ///< being painted on
    int window = 0;              ///< being drawn; higher ones cover lower ones
    int windows = 0;
    std::vector<Drawn> drawn;
    std::unordered_map<WidgetId, Measured> measured;
    std::unordered_map<std::uint64_t, std::pair<int, int>>
        ordinals; ///< pass, and how many equal widgets it has seen
    Hint hint;

    // --- What the user does
    Input input;
    Pointer pointer;
    struct {
        WidgetId area = 0; ///< what it scrolled
        double time = 0;
        Vec at;  ///< the pointer
    } last_turn; ///< of the wheel
    std::function<std::string()> read_clipboard;
    std::function<void(const std::string&)> write_clipboard;
    std::string clipboard;
    bool copied = false; ///< by the toolkit, since this was reset
    std::string pasted;  ///< as the toolkit gets it

    // --- Who answers. Decided by the previous pass; `next_…` is what this one finds.
    Focus focus;
    Focus next_focus;
    History history;           ///< of the field that had the focus last
    WidgetId last_focused = 0; ///< from where Tab goes on after Enter has taken the focus away
    bool drop_focus = false;
    WidgetId wanted_focus = 0;
    bool by_tab = false; ///< wanted: a field then selects its text
    std::vector<TabStop> tab_stops;
    std::vector<WidgetId> tab_order; ///< when Tab last moved on from one that was there
    WidgetId tab_target = 0;         ///< what Tab has led to, until the screen comes to rest
    bool tab_backward = false;
    WidgetId reveal = 0; ///< to be scrolled into sight
    std::optional<Rect> revealed;
    float pushed_down = 0;  ///< how far the clicked row was: the area around it scrolls along
    WidgetId layer = 0;     ///< being drawn
    WidgetId top_layer = 0; ///< gets the keys
    WidgetId next_top = 0;
    std::unordered_map<WidgetId, WidgetId> covered_focus; ///< of layers that lie under another
    WidgetId popup = 0;
    int popup_pass = 0; ///< drawn or opened in

    // The toolkit reckons in pixels, everybody else in points.
    float scale() const { return fonts->scale(); }
    ImVec2 exact_pixels(Vec v) const { return {v.x * scale(), v.y * scale()}; }
    ImVec2 pixels(Vec v) const { return {std::round(v.x * scale()), std::round(v.y * scale())}; }
    Vec points(ImVec2 v) const { return {v.x / scale(), v.y / scale()}; }

    // --- context.cpp: a pass from beginning to end
    void begin_pass(double seconds);
    void end_pass();
    void draw_hint();

    // --- input.cpp: from the queue to a pass
    void feed();
    void move_pointer(Vec to);
    void press_button(const InputEvent& event);
    bool is_hasty_enter(const InputEvent& event);
    bool is_left_over(const InputEvent& event);
    void tell_toolkit();

    // --- answer.cpp: the pointer
    /// A widget lies there; it may be the one under the pointer.
    void offer(WidgetId widget, Rect rect, Answer kind);
    void settle_pointer();

    // --- focus.cpp: the keys
    void add_tab_stop(WidgetId widget, Rect rect);
    /// Whether the widget with the focus needs that key for itself.
    bool focus_takes(Key key, Mods mods) const;
    bool take_key(Key key, Mods mods, bool repeating);
    bool takes_keys() const { return layer == top_layer; }
    void settle_layers();
    void settle_focus();
    void move_focus_by_tab(bool backward);
};

/// Nothing is painted outside of the rectangle while the scope lasts.
class Clip {
public:
    Clip(const Context& context, Rect rect, bool within_current = true)
    {
        const Context::Inside& in = context.inside();
        ImGui::PushClipRect(in.pixels(rect.min), in.pixels(rect.max), within_current);
    }
    ~Clip() { ImGui::PopClipRect(); }
    Clip(const Clip&) = delete;
    Clip& operator=(const Clip&) = delete;
};

/// A window of the toolkit above all that were opened before it; closed when the scope is left, whatever happens in
/// it.
class ToolkitWindow {
public:
    ToolkitWindow(Context& context, WidgetId id, Rect rect);
    ~ToolkitWindow();
    ToolkitWindow(const ToolkitWindow&) = delete;
    ToolkitWindow& operator=(const ToolkitWindow&) = delete;

private:
    Context::Inside& m_in;
    ImDrawList* m_paper_below;
    int m_window_below;
};

/// The face and size that the toolkit edits in.
class ToolkitFont {
public:
    ToolkitFont(const Context& context, float points)
    {
        ImFont* face = context.fonts().face(points, false);
        ImGui::PushFont(face);
        ImGui::SetWindowFontScale(context.fonts().line_height(points, false) / face->FontSize);
    }
    ~ToolkitFont()
    {
        ImGui::SetWindowFontScale(1);
        ImGui::PopFont();
    }
    ToolkitFont(const ToolkitFont&) = delete;
    ToolkitFont& operator=(const ToolkitFont&) = delete;
};

/// While the scope lasts, keys go to this layer and no longer to those below.
class KeyLayer {
public:
    KeyLayer(Context& context, WidgetId id) : m_in(context.inside()), m_below(m_in.layer)
    {
        m_in.layer = m_in.next_top = id;
    }
    ~KeyLayer() { m_in.layer = m_below; }
    KeyLayer(const KeyLayer&) = delete;
    KeyLayer& operator=(const KeyLayer&) = delete;

private:
    Context::Inside& m_in;
    WidgetId m_below;
};

} // namespace tendora
