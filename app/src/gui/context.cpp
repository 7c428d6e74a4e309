/*
 * Runs the passes that make up one picture and keeps the state that outlives them. picture()
 * repeats begin_pass(), the caller's drawing and end_pass() until no pass asks for another and no
 * input is left, with a limit for screens that never settle. Requests such as a moved focus or an
 * opened popup set fields and the `again` flag, for the next pass to act on.
 */
#include "gui/context.h"

#include "comun/texto.h"
#include "gui/inside.h"
#include "gui/region.h"
#include "gui/signs.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <limits>
#include <utility>

namespace tendora {

namespace {

constexpr double never = std::numeric_limits<double>::infinity();
constexpr int most_restless_passes = 10; // then a picture is shown although something still moves
constexpr double hint_delay = .45;
constexpr float hint_width = 420;
constexpr std::size_t most_remembered = 20'000; // sizes of regions that may no longer exist
constexpr int long_unseen = 2'000;              // passes
constexpr WidgetId root_id = 0x7e4d;

void set_toolkit_style()
{
    ImGui::StyleColorsLight();
    ImGuiStyle& style = ImGui::GetStyle();
    style.WindowPadding = {0, 0};
    style.WindowBorderSize = 0;
    style.WindowMinSize = {1, 1};
    style.WindowRounding = 0;
    style.ChildBorderSize = 0;
    style.FrameBorderSize = 0;
    style.ItemSpacing = {0, 0};
    style.ScrollbarSize = 8;
    style.ScrollbarRounding = 4;
    style.CurveTessellationTol = .6f;
    style.CircleTessellationMaxError = .15f;
    // The parts made clear let through what was painted beforehand: a field fills its own
    // background and may paint its text at rest before the toolkit's turn.
    const auto set = [&](ImGuiCol which, Color color) {
        style.Colors[which] = ImGui::ColorConvertU32ToFloat4(to_toolkit(color));
    };
    set(ImGuiCol_Text, color::dark);
    set(ImGuiCol_FrameBg, color::clear);
    set(ImGuiCol_ChildBg, color::clear);
    set(ImGuiCol_Border, color::clear);
    set(ImGuiCol_ScrollbarBg, color::clear);
    set(ImGuiCol_TextSelectedBg, rgb(186, 214, 244));
}

/// Enter, Escape and Tab are never handed to the toolkit: its fields would undo the typed text on Escape. Nor is
/// Ctrl+Z (gui/field.cpp).
void map_editing_keys(ImGuiIO& io)
{
    const auto map = [&](ImGuiKey theirs, Key ours) { io.KeyMap[theirs] = static_cast<int>(ours); };
    map(ImGuiKey_LeftArrow, Key::left);
    map(ImGuiKey_RightArrow, Key::right);
    map(ImGuiKey_UpArrow, Key::up);
    map(ImGuiKey_DownArrow, Key::down);
    map(ImGuiKey_PageUp, Key::page_up);
    map(ImGuiKey_PageDown, Key::page_down);
    map(ImGuiKey_Home, Key::home);
    map(ImGuiKey_End, Key::end);
    map(ImGuiKey_Insert, Key::insert);
    map(ImGuiKey_Delete, Key::del);
    map(ImGuiKey_Backspace, Key::backspace);
    map(ImGuiKey_A, Key('A'));
    map(ImGuiKey_C, Key('C'));
    map(ImGuiKey_V, Key('V'));
    map(ImGuiKey_X, Key('X'));
}

/// Line breaks and tabs between words become a blank. The toolkit would drop them, and join the words.
std::string on_one_line(std::string_view text)
{
    std::string line;
    bool broken = false;
    for (const char character : text) {
        if (character == '\n' || character == '\r' || character == '\t') {
            // Only notes that a blank is due; it is written before the next character. So breaks
            // at either end vanish and a run of them gives one blank: "ab", a line end, a tab and
            // "cd" become "ab cd".
            broken = !line.empty();
            continue;
        }
        if (std::exchange(broken, false))
            line += ' ';
        line += character;
    }
    return line;
}

} // namespace

Context::Context(Fonts& fonts) : m_inside(std::make_unique<Inside>())
{
    Inside& in = *m_inside;
    in.fonts = &fonts;
    // The atlas is shared and not destroyed with the toolkit's context, so `fonts` must outlive
    // this object.
    in.toolkit = ImGui::CreateContext(&fonts.atlas());
    ImGui::SetCurrentContext(in.toolkit);
    ImGuiIO& io = ImGui::GetIO();
    io.IniFilename = nullptr;
    io.LogFilename = nullptr;
    io.ConfigInputTextCursorBlink = false;                     // an idle program draws nothing
    io.BackendFlags |= ImGuiBackendFlags_RendererHasVtxOffset; // or a crowded screen would abort the program
    io.ClipboardUserData = &in;
    io.SetClipboardTextFn = [](void* user, const char* text) {
        Inside& self = *static_cast<Inside*>(user);
        self.clipboard = from_stand_ins(text);
        // Lets the field, once its editor returns, put back the blanks that were shown as line
        // ends.
        self.copied = true;
        if (self.write_clipboard)
            self.write_clipboard(self.clipboard);
    };
    io.GetClipboardTextFn = [](void* user) {
        Inside& self = *static_cast<Inside*>(user);
        if (self.read_clipboard)
            self.clipboard = self.read_clipboard();
        std::string buffer;
        // Kept in a member, because the toolkit reads the returned pointer after this function has
        // ended.
        self.pasted = to_stand_ins(self.clipboard, buffer);
        if (self.focus.several_lines) {
            std::ranges::replace(self.pasted, '\t', ' ');
            self.pasted = join(split(self.pasted, '\n'), new_line_end);
        } else {
            self.pasted = on_one_line(self.pasted);
        }
        return self.pasted.c_str();
    };
    map_editing_keys(io);
    set_toolkit_style();
}

Context::~Context()
{
    ImGui::DestroyContext(m_inside->toolkit);
}

int Context::picture(double seconds, Draw draw)
{
    Inside& in = *m_inside;
    ImGui::SetCurrentContext(in.toolkit);
    in.due = never;
    in.again = false;
    in.restless = 0;
    ++in.pictures;
    int passes = 0;
    do {
        // The clock moves once for each picture, so repeated passes see the same time.
        in.begin_pass(passes == 0 ? seconds : 0);
        // The exception waits until the window is closed and end_pass() has finished the toolkit's
        // frame; otherwise the next picture would begin inside a half-finished one.
        std::exception_ptr thrown;
        {
            const ToolkitWindow shell(*this, root_id, {{0, 0}, in.screen});
            Ui root(*this, root_id, {{0, 0}, in.screen});
            try {
                draw(root);
            } catch (...) {
                thrown = std::current_exception();
            }
        }
        in.end_pass();
        ++passes;
        if (thrown)
            std::rethrow_exception(thrown);
        // Counts passes in a row that asked for another. If a widget asks each time and no events
        // wait, this reaches 10 after the tenth pass and the picture is shown. Waiting events keep
        // the loop going beyond that, and begin_pass() then feeds them in spite of the unrest.
        in.restless = in.again ? in.restless + 1 : 0;
    } while (!in.input.events.empty() ||
             ((in.again || !in.input.carried.empty()) && in.restless < most_restless_passes));
    in.wanted_focus = in.reveal = 0; // also of widgets that are not there
    return passes;
}

void Context::Inside::begin_pass(double seconds)
{
    now += seconds;
    ++passes;
    // What was pressed, typed or turned counts for one pass; a repeated one would answer it twice.
    input.keys.clear();
    input.typed.clear();
    input.files.clear();
    input.wheel = {};
    pointer.released = 0;
    pointer.double_click = pointer.went_down = false;
    if (drop_focus) // asked for since the last pass
        focus = {};
    if (!again || restless >= most_restless_passes) {
        tab_target = 0;
        feed(); // only a screen that has come to rest gets input, so that a key never meets a half-changed one
    }
    again = false;
    drawn.clear();
    tab_stops.clear();
    pointer.found = {};
    pointer.next_window = 0;
    next_focus = {};
    next_top = 0;
    layer = 0;
    window = windows = 0;
    revealed.reset();
    pushed_down = 0;

    if (drop_focus) // by a click elsewhere
        focus = {};
    // NewFrame() reads the input, size and time step, so they are set first. It insists on a step
    // above 0, which repeated passes do not have of their own.
    tell_toolkit();
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = pixels(screen);
    io.DeltaTime = static_cast<float>(std::max(seconds, 1e-6));
    ImGui::NewFrame();
    // Otherwise the toolkit could go on editing a field that has lost the focus.
    if (!focus.field)
        ImGui::ClearActiveID();
    drop_focus = false;
}

void Context::Inside::end_pass()
{
    if (!focus.field && !input.typed.empty() && input.typed != " ")
        input.unseen_since = now; // the Enter behind a text that nobody took answers nothing either
    settle_layers();
    settle_pointer();
    settle_focus();
    // While this is set, no other text field is given the focus. Clearing it once nothing else
    // asks for a pass lets the next one give the focus to a field that wants it by default.
    if (wanted_focus && !again) { // by a widget that is not there
        wanted_focus = 0;
        again = true;
    }
    draw_hint();
    // To stay open, a popup needs `popup_pass` renewed in each pass; toggle_popup() sets it for
    // the pass that opens it.
    if (popup && popup_pass < passes)
        popup = 0; // whoever opened it is no longer shown
    ImGui::Render();
    // In pass 5,000, for example, entries from before pass 3,000 go.
    if (measured.size() > most_remembered)
        std::erase_if(measured, [&](const auto& entry) { return entry.second.pass < passes - long_unseen; });
    if (ordinals.size() > most_remembered)
        ordinals.clear();
}

void Context::Inside::draw_hint()
{
    // Nobody asked for a hint in this pass, so the waiting time starts over with the next one.
    if (hint.pass != passes) {
        hint = {};
        return;
    }
    const double rested = now - hint.since;
    if (rested < hint_delay) {
        // With the pointer at rest since 10.0 and the clock at 10.2, the next picture is due at
        // 10.451. The extra thousandth keeps rounding from landing just short of the delay.
        due = std::min(due, now + hint_delay - rested + .001);
        return;
    }
    constexpr Vec pad{10, 6};
    constexpr float gap = 6;
    ImFont* face = fonts->face(15, false);
    std::string buffer;
    const std::string_view shown = to_stand_ins(hint.text, buffer);
    const char* end = shown.data() + shown.size();
    const float wrap = hint_width * scale();
    const Vec text = points(face->CalcTextSizeA(face->FontSize, FLT_MAX, wrap, shown.data(), end));
    const Vec box = text + pad * 2;
    // The inner max keeps the upper bound from falling below the lower, which std::clamp forbids,
    // when the box is wider than the screen. On a screen 1000 wide, a box of 300 for something at
    // 900 moves to 696.
    Vec at{std::clamp(hint.rect.min.x, 4.f, std::max(4.f, screen.x - box.x - 4)), hint.rect.max.y + gap};
    if (at.y + box.y > screen.y)
        at.y = hint.rect.min.y - box.y - gap;
    ImDrawList* front = ImGui::GetForegroundDrawList();
    front->AddRectFilled(pixels(at), pixels(at + box), to_toolkit(color::navy), 6 * scale());
    front->AddText(face, face->FontSize, pixels(at + pad), to_toolkit(color::white), shown.data(), end, wrap);
    drawn.push_back({.text = hint.text, .name = {}, .rect = Rect::at(at, box), .seen = Rect::at(at, box)});
}

void Context::push(InputEvent event, double after)
{
    event.time = m_inside->now + after;
    m_inside->input.events.push_back(std::move(event));
}

bool Context::input_waits() const
{
    return !m_inside->input.events.empty();
}

Vec Context::screen() const
{
    return m_inside->screen;
}

void Context::set_screen(Vec size)
{
    m_inside->screen = size;
}

const Fonts& Context::fonts() const
{
    return *m_inside->fonts;
}

double Context::now() const
{
    return m_inside->now;
}

double Context::last_input() const
{
    return m_inside->input.last_at;
}

void Context::repaint_after(double seconds)
{
    // The earliest request wins; a later one cannot put it off.
    m_inside->due = std::min(m_inside->due, m_inside->now + seconds);
}

double Context::seconds_to_next_picture() const
{
    // Counted from the last picture, since `now` stands still between pictures.
    return m_inside->due - m_inside->now;
}

void Context::draw_again()
{
    m_inside->again = true;
}

bool Context::field_focused() const
{
    return m_inside->focus.field;
}

void Context::request_focus(WidgetId id, bool select)
{
    m_inside->wanted_focus = m_inside->reveal = id; // out of sight, a field takes no keys
    // The field reads this flag as an order to select its text, and clears it when it gets the
    // focus.
    m_inside->by_tab = select;
    m_inside->again = true;
}

void Context::release_focus()
{
    // The focus itself goes when the next pass begins; the rest of this one still sees it.
    m_inside->drop_focus = m_inside->again = true;
    m_inside->covered_focus.erase(m_inside->layer); // nor does it come back when a drop-down closes
}

void Context::reveal(WidgetId id)
{
    m_inside->reveal = id;
    m_inside->again = true;
}

void Context::toggle_popup(WidgetId id)
{
    m_inside->popup = m_inside->popup == id ? 0 : id;
    m_inside->popup_pass = m_inside->passes;
    m_inside->again = true;
}

void Context::close_popup()
{
    m_inside->popup = 0;
    m_inside->again = true;
}

bool Context::popup_open(WidgetId id) const
{
    return m_inside->popup == id;
}

void Context::set_clipboard(std::string text)
{
    m_inside->clipboard = std::move(text);
    if (m_inside->write_clipboard)
        m_inside->write_clipboard(m_inside->clipboard);
}

const std::vector<Drawn>& Context::drawn() const
{
    return m_inside->drawn;
}

WidgetId Context::top_layer() const
{
    return m_inside->top_layer;
}

} // namespace tendora
