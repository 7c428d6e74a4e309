/// Uses a screen as a person would, without a window: finds what is shown by its text, clicks, types, reads.
#pragma once

#include "gui/ui.h"

#include <functional>

namespace tendora {

class TestDriver {
public:
    /// Draws the first picture. All drivers of a process share their letters.
    explicit TestDriver(std::function<void(Ui&)> draw, Vec screen = {1366, 800});
    /// Drives a context that somebody else shows, such as a Camera's.
    TestDriver(Context& context, std::function<void(Ui&)> draw);
    ~TestDriver();

    /// Draws a picture, that many seconds after the last. Returns the number of passes it took.
    int picture(double seconds = .016);
    /// False: the last picture was shown although something in it still moved.
    bool rests() const;

    // --- What is shown. Texts match whole, or without the icon before them.

    bool shows(std::string_view text) const;      ///< in full
    bool shows_part(std::string_view part) const; ///< within any text
    /// Something that answers is preferred to a plain text; `nth` counts from 0. Null when it isn't shown.
    const Drawn* find(std::string_view text, int nth = 0) const;
    /// Fields of the topmost layer, by position or by name.
    const Drawn* field(int nth = 0) const;
    const Drawn* field(std::string_view name) const;
    bool enabled(std::string_view text) const;
    bool selected(std::string_view text) const;
    /// Every text from top to bottom, a line each: for messages of failed tests.
    std::string everything() const;

    // --- What the user does. Each is followed by a picture. When there is nothing like that to click, the test
    // fails with a list of what is shown, and the result is false.

    bool click(std::string_view text, int nth = 0); ///< scrolls there first
    void click(Vec at);
    void double_click(Vec at);
    bool click_field(int nth = 0);
    bool click_field(std::string_view name);
    void type(std::string_view text);    ///< as one burst
    void press(Key key, Mods mods = {}); ///< and looks at what it did, before anything else
    /// Clicks the field, and types `text` in place of what it holds.
    bool fill(int nth, std::string_view text);
    bool fill(std::string_view name, std::string_view text);
    void move(Vec to);
    void wheel(Vec at, float steps); ///< negative: downward
    void drop_files(std::vector<std::string> paths);
    void wait(double seconds); ///< on the fake clock

    // --- Events without a picture, for bursts.

    void push(InputEvent event);
    void push_text(std::string_view text);
    void push_key(Key key, Mods mods = {}, bool repeat = false);

    Context& context() const { return *m_context; }

private:
    bool click_drawn(const Drawn& found);
    bool fail_to_click(std::string_view what) const;
    void replace_text(std::string_view text);

    std::unique_ptr<Context> m_own;
    Context* m_context;
    std::function<void(Ui&)> m_draw;
};

} // namespace tendora
