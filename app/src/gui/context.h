/// What lasts from one picture to the next: input that waits, what has the focus, sizes measured before, and the
/// list of what was drawn. One for each window, one for each test.
#pragma once

#include "gui/fonts.h"
#include "gui/function_ref.h"
#include "gui/geometry.h"
#include "gui/input.h"

#include <any>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <unordered_map>
#include <vector>

namespace tendora {

/// Names one widget from picture to picture. 0 is none.
using WidgetId = std::uint32_t;

enum class DrawnKind : std::uint8_t { text, button, field, option, tile, window, image };

/// One thing that was drawn, as tests see it.
struct Drawn {
    DrawnKind kind = DrawnKind::text;
    std::string text;
    std::string name; ///< fields: what they are for
    Rect rect;
    bool enabled = true;
    bool selected = false;
    bool focused = false;
    bool visible = true; ///< false: scrolled out of sight
    Rect seen;           ///< the part that can be seen
    WidgetId id = 0;
    WidgetId layer = 0; ///< 0: the screen; else the dialog or popup it lies in
};

class Context {
public:
    explicit Context(Fonts& fonts);
    ~Context();
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    /// Draws one picture, `seconds` after the previous one: passes are repeated until no size is stale and no input
    /// is waiting. What `draw` throws is thrown on when the picture is finished. Returns the number of passes.
    int picture(double seconds, Draw draw);

    /// It happened `after` seconds from the beginning of the last picture. What comes while that one is still being
    /// drawn is as old as it: nobody has seen it yet.
    void push(InputEvent event, double after = 0);
    bool input_waits() const;

    Vec screen() const;
    void set_screen(Vec size);
    const Fonts& fonts() const;

    /// Seconds since the start, counted by `picture`; a test's clock runs as the test says.
    double now() const;
    /// When the user last touched the keys or the pointer, on the same clock.
    double last_input() const;
    /// All that the user did until now is answered by nothing: it was meant for what was shown before.
    void drop_input();
    /// Asks for another picture in `seconds`, should nothing else cause one before.
    void repaint_after(double seconds);
    /// Seconds until the next picture is due; infinite when only input can change anything.
    double seconds_to_next_picture() const;
    /// Call it after changing something that may already have been drawn: the pass is repeated before it is shown.
    /// A click, a key or a text that was answered, and a moved focus, do that by themselves.
    void draw_again();

    /// A text field has the focus.
    bool field_focused() const;
    /// Moves the focus to a field or button (its `Response::id`), even away from another field. `select`: with its
    /// text selected.
    void request_focus(WidgetId id, bool select = false);
    void release_focus();
    /// Scrolls until that widget can be seen.
    void reveal(WidgetId id);

    /// Only one popup is open in the whole window.
    void toggle_popup(WidgetId id);
    void close_popup();
    bool popup_open(WidgetId id) const;

    void set_clipboard(std::string text);

    const std::vector<Drawn>& drawn() const;
    /// The dialog or popup that gets the keys; 0 when there is none.
    WidgetId top_layer() const;

    /// A value of type T that a widget keeps between pictures, made on first use, kept until the program ends.
    template <class T>
    T& mem(WidgetId id)
    {
        std::any& slot = m_memory[(static_cast<std::uint64_t>(typeid(T).hash_code()) << 32) ^ id];
        if (!slot.has_value())
            slot = T{};
        return *std::any_cast<T>(&slot);
    }

    /// What only the layout layer itself needs (gui/inside.h).
    struct Inside;
    Inside& inside() { return *m_inside; }
    const Inside& inside() const { return *m_inside; }

private:
    std::unordered_map<std::uint64_t, std::any> m_memory;
    std::unique_ptr<Inside> m_inside;
};

} // namespace tendora
