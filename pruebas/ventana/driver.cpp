#include "pruebas/ventana/driver.h"

#include "comun/texto.h"
#include "gui/inside.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>

namespace tendora {

namespace {

constexpr double between_presses = .3; // seconds

Fonts& shared_fonts()
{
    static Fonts fonts(1, test_font_sizes);
    return fonts;
}

/// The text without the icon and the spaces before it.
std::string_view without_icon(std::string_view text)
{
    constexpr char private_leads[] = {'\xEE', '\xEF'}; // of U+E000 to U+FFFF
    if (text.size() > 3 && (text[0] == private_leads[0] || text[0] == private_leads[1]))
        text.remove_prefix(3);
    while (text.starts_with(' '))
        text.remove_prefix(1);
    return text;
}

bool matches(const Drawn& drawn, std::string_view text)
{
    return drawn.text == text || without_icon(drawn.text) == text;
}

bool answers(const Drawn& drawn)
{
    return drawn.kind != DrawnKind::text && drawn.kind != DrawnKind::window && drawn.kind != DrawnKind::image;
}

} // namespace

TestDriver::TestDriver(std::function<void(Ui&)> draw, Vec screen)
    : m_own(std::make_unique<Context>(shared_fonts())), m_context(m_own.get()), m_draw(std::move(draw))
{
    m_context->set_screen(screen);
    picture();
}

TestDriver::TestDriver(Context& context, std::function<void(Ui&)> draw)
    : m_context(&context), m_draw(std::move(draw))
{
    picture();
}

TestDriver::~TestDriver() = default;

int TestDriver::picture(double seconds)
{
    return m_context->picture(seconds, m_draw);
}

bool TestDriver::rests() const
{
    return m_context->inside().restless == 0;
}

bool TestDriver::shows(std::string_view text) const
{
    return std::ranges::any_of(m_context->drawn(), [&](const Drawn& drawn) { return matches(drawn, text); });
}

bool TestDriver::shows_part(std::string_view part) const
{
    return std::ranges::any_of(m_context->drawn(),
                               [&](const Drawn& drawn) { return drawn.text.find(part) != std::string::npos; });
}

const Drawn* TestDriver::find(std::string_view text, int nth) const
{
    const Drawn* plain = nullptr;
    int plain_left = nth;
    for (const Drawn& drawn : m_context->drawn()) {
        if (!matches(drawn, text))
            continue;
        if (answers(drawn)) {
            if (nth-- == 0)
                return &drawn;
        } else if (plain_left-- == 0) {
            plain = &drawn;
        }
    }
    return plain;
}

const Drawn* TestDriver::field(int nth) const
{
    for (const Drawn& drawn : m_context->drawn())
        if (drawn.kind == DrawnKind::field && drawn.layer == m_context->top_layer() && nth-- == 0)
            return &drawn;
    return nullptr;
}

const Drawn* TestDriver::field(std::string_view name) const
{
    for (const Drawn& drawn : m_context->drawn())
        if (drawn.kind == DrawnKind::field && drawn.name == name)
            return &drawn;
    return nullptr;
}

bool TestDriver::enabled(std::string_view text) const
{
    const Drawn* drawn = find(text);
    return drawn && drawn->enabled;
}

bool TestDriver::selected(std::string_view text) const
{
    const Drawn* drawn = find(text);
    return drawn && drawn->selected;
}

std::string TestDriver::everything() const
{
    std::string list;
    for (const Drawn& drawn : m_context->drawn())
        list += fmt::format("{}\n", drawn.text);
    return list;
}

bool TestDriver::click(std::string_view text, int nth)
{
    const Drawn* drawn = find(text, nth);
    return (drawn && click_drawn(*drawn)) || fail_to_click(fmt::format("\"{}\" (number {})", text, nth));
}

bool TestDriver::fail_to_click(std::string_view what) const
{
    ADD_FAILURE() << "There is no way to click " << what << ". Shown:\n" << everything();
    if (!testing::UnitTest::GetInstance()->current_test_info())
        std::abort(); // a benchmark would go on and measure something else
    return false;
}

bool TestDriver::click_drawn(const Drawn& found)
{
    const WidgetId id = found.id;
    const Drawn* drawn = &found;
    if (!found.visible && id) {
        m_context->reveal(id);
        picture();
        const auto now = std::ranges::find(m_context->drawn(), id, &Drawn::id);
        drawn = now == m_context->drawn().end() ? nullptr : &*now;
    }
    if (!drawn || !drawn->visible)
        return false;
    click(drawn->seen.center());
    return true;
}

void TestDriver::click(Vec at)
{
    push({.kind = InputEvent::Kind::leave}); // or two clicks on one spot would be a double click
    push({.kind = InputEvent::Kind::move, .at = at});
    push({.kind = InputEvent::Kind::button, .down = true});
    push({.kind = InputEvent::Kind::button, .down = false});
    picture();
}

void TestDriver::double_click(Vec at)
{
    click(at);
    push({.kind = InputEvent::Kind::button, .down = true});
    push({.kind = InputEvent::Kind::button, .down = false});
    picture(.15);
}

bool TestDriver::click_field(int nth)
{
    const Drawn* drawn = field(nth);
    return (drawn && click_drawn(*drawn)) || fail_to_click(fmt::format("field number {}", nth));
}

bool TestDriver::click_field(std::string_view name)
{
    const Drawn* drawn = field(name);
    return (drawn && click_drawn(*drawn)) || fail_to_click(fmt::format("the field \"{}\"", name));
}

void TestDriver::type(std::string_view text)
{
    push_text(text);
    picture();
}

void TestDriver::press(Key key, Mods mods)
{
    push_key(key, mods);
    picture(between_presses);
}

void TestDriver::replace_text(std::string_view text)
{
    press(Key('A'), {.ctrl = true});
    press(Key::backspace);
    type(text);
}

bool TestDriver::fill(int nth, std::string_view text)
{
    if (!click_field(nth))
        return false;
    replace_text(text);
    return true;
}

bool TestDriver::fill(std::string_view name, std::string_view text)
{
    if (!click_field(name))
        return false;
    replace_text(text);
    return true;
}

void TestDriver::move(Vec to)
{
    push({.kind = InputEvent::Kind::move, .at = to});
    picture();
}

void TestDriver::wheel(Vec at, float steps)
{
    push({.kind = InputEvent::Kind::move, .at = at});
    push({.kind = InputEvent::Kind::wheel, .at = {0, steps}});
    picture();
}

void TestDriver::drop_files(std::vector<std::string> paths)
{
    push({.kind = InputEvent::Kind::files, .files = std::move(paths)});
    picture();
}

void TestDriver::wait(double seconds)
{
    picture(seconds);
}

void TestDriver::push(InputEvent event)
{
    m_context->push(std::move(event));
}

/// As a keyboard does it: the key goes down, the character follows, the key goes up.
void TestDriver::push_text(std::string_view text)
{
    for (std::size_t i = 0; i < text.size();) {
        const int character = static_cast<int>(next_character(text, i));
        const Key key = character < 0x80 ? Key(std::toupper(character)) : Key::none;
        push({.kind = InputEvent::Kind::key, .code = static_cast<int>(key), .down = true});
        push({.kind = InputEvent::Kind::character, .code = character});
        push({.kind = InputEvent::Kind::key, .code = static_cast<int>(key), .down = false});
    }
}

void TestDriver::push_key(Key key, Mods mods, bool repeat)
{
    const int code = static_cast<int>(key);
    push({.kind = InputEvent::Kind::key, .code = code, .down = true, .repeat = repeat, .mods = mods});
    if (!repeat)
        push({.kind = InputEvent::Kind::key, .code = code, .down = false, .mods = mods});
}

} // namespace tendora
