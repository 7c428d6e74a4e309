// The toolkit edits the text; when a field has the focus, what it shows and which keys it gets is decided here.
#include "gui/field.h"

#include "comun/texto.h"
#include "gui/inside.h"
#include "gui/layers.h"
#include "gui/signs.h"
#include "gui/text.h"

#include <imgui_stdlib.h>

#include <cmath>

namespace tendora {

namespace {

constexpr Vec least_margin{10, 8};
constexpr float least_height = 44; // as high as the buttons beside it
constexpr float radius = 8;
constexpr double warning_time = 3; // seconds
constexpr double warning_check = .5;
constexpr Color hint_color = rgb(150, 157, 168);
constexpr const char* editor_name = "##text";

struct FieldMemory {
    int pass = 0; // last drawn in
    bool focused = false;
    std::string shown; // to the toolkit, while it edits
    double refused_at = -warning_time;
};

/// Between the border and the text.
Vec margin_in(const Ui& ui, const FieldOptions& options)
{
    const float line = std::round(ui.measure(" ", {.pt = options.pt}).y);
    const float upright = options.rows > 1 ? 0 : std::floor((least_height - line) / 2);
    return {least_margin.x, std::max(least_margin.y, upright)};
}

/// The toolkit breaks no line, so a note is shown to it with line ends in the place of some blanks.
std::string break_note(const Ui& ui, const std::string& text, const FieldOptions& options, float width)
{
    constexpr std::size_t longest = 10'000; // bytes; more of it would not come back
    if (options.rows == 1 || text.size() > longest)
        return text;
    const auto broken_at = [&](float room) { return ui.break_to_fit(text, {.pt = options.pt}, room); };
    const std::string shown = broken_at(width);
    const bool has_bar = std::ranges::count(shown, '\n') >= options.rows;
    return has_bar ? broken_at(width - ImGui::GetStyle().ScrollbarSize) : shown;
}

/// What becomes of the text when what is shown of it was edited. Each has its characters in the same places; of two
/// line ends side by side, `cursor` tells which one is gone.
std::string follow_edit(std::string_view text, std::string_view shown, std::string_view edited, std::size_t cursor)
{
    const std::size_t shorter = std::min(shown.size(), edited.size());
    const std::size_t most_after = std::min(shorter, edited.size() - cursor);
    std::size_t after = 0;
    while (after < most_after && shown[shown.size() - after - 1] == edited[edited.size() - after - 1])
        ++after;
    std::size_t before = 0;
    while (before < shorter - after && shown[before] == edited[before])
        ++before;
    std::string followed(text.substr(0, before));
    followed += edited.substr(before, edited.size() - before - after);
    followed += text.substr(text.size() - after);
    for (std::size_t at = 0; (at = followed.find(new_line_end, at)) != std::string::npos;)
        followed.replace(at, new_line_end.size(), "\n");
    return followed;
}

/// What the toolkit calls back with while it edits.
struct Editing {
    const Ui& ui;
    const FieldOptions& options;
    float width; ///< of a line
    std::string text;
    std::string shown;
    bool refused = false;
};

/// The toolkit keeps a copy of its own while it edits, which only this callback can change.
int check_edit(ImGuiInputTextCallbackData* data)
{
    Editing& editing = *static_cast<Editing*>(data->UserData);
    const std::string typed = from_stand_ins({data->Buf, static_cast<std::size_t>(data->BufTextLen)});
    const std::string before_cursor = from_stand_ins({data->Buf, static_cast<std::size_t>(data->CursorPos)});
    std::string kept =
        editing.options.rows == 1 ? typed : follow_edit(editing.text, editing.shown, typed, before_cursor.size());
    if (editing.options.filter)
        if (std::optional<std::string> cleaned = editing.options.filter(kept)) {
            kept = std::move(*cleaned);
            editing.refused = true;
        }
    if (editing.options.max_length > 0)
        kept = first_characters(kept, editing.options.max_length);
    editing.text = std::move(kept);
    editing.shown = break_note(editing.ui, editing.text, editing.options, editing.width);
    if (editing.shown == typed)
        return 0;
    std::string buffer;
    const std::string shown(to_stand_ins(editing.shown, buffer));
    const int after_cursor = data->BufTextLen - data->CursorPos;
    data->DeleteChars(0, data->BufTextLen);
    data->InsertChars(0, shown.data(), shown.data() + shown.size());
    data->CursorPos = std::max(0, data->BufTextLen - after_cursor);
    data->SelectionStart = data->SelectionEnd = data->CursorPos;
    return 0;
}

/// Whether the field gets the focus in this pass. The toolkit edits nothing that is out of sight.
bool is_given_focus(Ui& ui, const Response& field, const FieldOptions& options)
{
    Context::Inside& in = ui.context.inside();
    const WidgetId id = field.id;
    if (!ui.enabled || !in.takes_keys() || in.focus.id == id ||
        !ImGui::IsRectVisible(in.pixels(field.rect.min), in.pixels(field.rect.max)))
        return false;
    if (in.wanted_focus)
        return in.wanted_focus == id;
    // Somebody who types or scans while a button has the focus means the field.
    const bool typing = !in.input.typed.empty() && in.input.typed != " ";
    const bool is_free = !in.focus.id && !in.next_focus.id;
    return options.focus && (is_free || (typing && !in.focus.field && !in.next_focus.field));
}

/// Answers Ctrl+Z and Ctrl+Y, when there is something to go back or forward to. The toolkit is never asked: its
/// records outlive the text that they were made for, and would delete past the end of another.
bool walk_history(Context::Inside& in, std::string& text)
{
    Context::Inside::History& history = in.history;
    const auto pressed = [&](char key, bool shift) {
        return in.take_key(Key(key), {.ctrl = true, .shift = shift}, true);
    };
    const bool has_undo = !in.focus.leaves_undo;
    std::size_t to = history.at;
    if (pressed('Y', false) || (has_undo && pressed('Z', true)))
        ++to;
    else if (has_undo && pressed('Z', false))
        --to; // before the first there is none, as after the last
    if (to == history.at || to >= history.steps.size())
        return false;
    history.at = to;
    text = history.steps[to].text;
    return true;
}

/// The toolkit selects the text of a field that gets the focus by any other way than a click.
void place_cursor(ImGuiInputTextState& state, int at)
{
    state.Stb.cursor = state.Stb.select_start = state.Stb.select_end = at;
    state.CursorFollow = true;
}

/// Has the toolkit take the text anew: it edits a copy, and would overwrite what the program put there meanwhile.
void begin_editing(Context::Inside& in, ImGuiID field)
{
    ImGui::ClearActiveID();
    in.toolkit->NavActivateInputId = field;
    ImGui::GetIO().InputQueueCharacters.resize(0);
    in.input.carried +=
        std::exchange(in.input.typed, {}); // it takes no characters in the pass that begins the editing
    in.again = true;
}

void note_focus(Context::Inside& in, WidgetId id, const FieldOptions& options, const ImGuiInputTextState& state)
{
    in.next_focus = {.id = id,
                     .field = true,
                     .takes_enter = options.submits || options.rows > 1,
                     .takes_delete = state.HasSelection() || state.Stb.cursor < state.CurLenW,
                     .leaves_undo = options.shares_undo && state.CurLenW == 0,
                     .several_lines = options.rows > 1};
}

bool runs_out(const Ui& ui, Rect rect, std::string_view text, const FieldOptions& options)
{
    return !options.password &&
           ui.measure(text, {.pt = options.pt}).x > rect.width() - 2 * margin_in(ui, options).x;
}

/// Where a text at rest runs out of its field, it ends in "…". The toolkit would cut through a letter.
void paint_at_rest(Ui& ui, Rect rect, std::string_view text, const FieldOptions& options)
{
    const TextStyle style{.pt = options.pt};
    const Vec margin = margin_in(ui, options);
    const float width = rect.width() - 2 * margin.x;
    ui.paint_text(rect.min + margin, ui.cut_to_fit(text, style, width, options.rows), style, width);
}

/// What is painted of a text at rest is its beginning, and that is what a click means.
void begin_at_top(const Context::Inside& in)
{
    ImGui::SetNextWindowScroll({0, 0});
    if (in.toolkit->InputTextState.ID == ImGui::GetID(editor_name))
        in.toolkit->InputTextState.ScrollX = 0;
}

/// What was copied out of a note has the blanks again.
void copy_unbroken(Context& context, std::string_view text, std::string_view shown)
{
    const std::string& copied = context.inside().clipboard;
    const std::size_t at = shown.find(copied);
    if (at != std::string_view::npos && text.substr(at, copied.size()) != copied)
        context.set_clipboard(std::string(text.substr(at, copied.size())));
}

/// Runs the toolkit's editor over `rect`. Returns whether the text was changed.
bool edit(Ui& ui, Rect rect, Editing& editing)
{
    const Context::Inside& in = ui.context.inside();
    const FieldOptions& options = editing.options;
    const ToolkitFont face(ui.context, options.pt);
    std::string buffer;
    std::string edited(to_stand_ins(editing.shown, buffer));
    const std::string before = edited;
    int flags = ImGuiInputTextFlags_CallbackEdit;
    if (options.password)
        flags |= ImGuiInputTextFlags_Password;
    if (options.select_all)
        flags |= ImGuiInputTextFlags_AutoSelectAll; // on a click too
    if (!ui.enabled)
        flags |= ImGuiInputTextFlags_ReadOnly;
    const ImVec2 corner = in.pixels(rect.min);
    const ImVec2 size = {in.pixels(rect.max).x - corner.x, in.pixels(rect.max).y - corner.y};
    ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, in.pixels(margin_in(ui, options)));
    ImGui::BeginDisabled(!ui.enabled);
    ImGui::SetCursorScreenPos(corner);
    ImGui::SetNextItemWidth(size.x);
    const bool rests = in.toolkit->ActiveId != ImGui::GetID(editor_name);
    const bool painted = rests && (options.rows > 1 || runs_out(ui, rect, editing.text, options));
    if (painted)
        paint_at_rest(ui, rect, editing.shown, options);
    if (rests)
        begin_at_top(in);
    constexpr float no_bar = .001f; // the toolkit refuses 0
    ImGui::PushStyleVar(ImGuiStyleVar_ScrollbarSize, rests ? no_bar : ImGui::GetStyle().ScrollbarSize);
    const auto hide = [](ImGuiCol part, bool hidden) {
        ImGui::PushStyleColor(part, hidden ? ImVec4() : ImGui::GetStyleColorVec4(part));
    };
    hide(ImGuiCol_ScrollbarGrab, rests);
    hide(ImGuiCol_Text, painted);
    if (options.rows > 1)
        ImGui::InputTextMultiline(editor_name, &edited, size, flags, check_edit, &editing);
    else
        ImGui::InputText(editor_name, &edited, flags, check_edit, &editing);
    in.toolkit->NextWindowData.ClearFlags(); // only a note in sight has used them
    ImGui::PopStyleColor(2);
    ImGui::EndDisabled();
    ImGui::PopStyleVar(2);
    if (edited == before)
        return false;
    if (const std::string now = from_stand_ins(edited); now != editing.shown) // taken back
        editing.text = follow_edit(editing.text, std::exchange(editing.shown, now), now, 0);
    return true;
}

/// Gives the field the focus, keeps it, or notices that it is gone.
void edit_with_focus(Ui& ui, Response& response, std::string& text, const FieldOptions& options,
                     FieldMemory& memory)
{
    Context::Inside& in = ui.context.inside();
    ImGui::PushOverrideID(response.id);
    const ImGuiID editor = ImGui::GetID(editor_name);
    const bool had_focus = in.focus.id == response.id;
    const bool given = is_given_focus(ui, response, options);
    const bool edits = had_focus && memory.focused && in.history.field == response.id;
    const bool replaced = edits && !in.history.holds(response.id, text);
    const bool undone = edits && !replaced && walk_history(in, text);
    const float width = response.rect.width() - 2 * margin_in(ui, options).x;
    const bool begins = given || replaced || undone;
    const bool select_all = given && (options.select_all || in.by_tab);
    if (given) {
        in.wanted_focus = 0;
        in.by_tab = false;
    }
    if (begins)
        begin_editing(in, editor);
    if (had_focus && options.rows > 1 && in.take_key(Key::enter, {}, true))
        ImGui::GetIO().AddInputCharacter(U'\u2028'); // `new_line_end`

    const bool goes_on = in.toolkit->ActiveId == editor;
    const std::string shown = goes_on ? memory.shown : break_note(ui, text, options, width);
    Editing editing{ui, options, width, text, shown};
    in.copied = false;
    const ImGuiWindow* wheeled = in.toolkit->WheelingWindow;
    const float scrolled = wheeled ? wheeled->Scroll.y : 0;
    response.changed = edit(ui, response.rect, editing) || undone;
    if (had_focus)
        response.typed = in.input.typed;
    ImGui::PopID();
    if (in.input.wheel.y != 0 && wheeled && wheeled->Scroll.y != scrolled) { // or the page would move as well
        in.input.wheel = {};
        in.last_turn = {response.id, in.now, in.pointer.at};
    }
    if (in.copied && options.rows > 1)
        copy_unbroken(ui.context, text, shown);
    text = std::move(editing.text);
    memory.shown = std::move(editing.shown);
    if (editing.refused)
        memory.refused_at = in.now;

    response.focused = ui.enabled && in.toolkit->ActiveId == editor && (given || !in.next_focus.id);
    if (!response.focused)
        return;
    ImGuiInputTextState& state = in.toolkit->InputTextState;
    if (begins && !select_all)
        place_cursor(state, undone ? in.history.steps[in.history.at].cursor : state.CurLenW);
    if (options.password && text.empty())
        in.history = {}; // a deleted NIP shall not come back for the next person
    in.history.note(response.id, text, state.Stb.cursor, response.changed && !replaced);
    note_focus(in, response.id, options, state);
    if (had_focus && options.submits && in.take_key(Key::enter, {}, false)) {
        response.submitted = in.drop_focus = true;
        response.focused = false;
        in.next_focus = {};
    }
}

void paint_border(Ui& ui, const Response& field, bool invalid)
{
    Color line = field.hovered ? color::field_hover_border : color::field_border;
    if (field.focused)
        line = color::primary;
    if (invalid)
        line = color::red;
    ui.stroke(field.rect, line, radius, field.focused ? 1.5f : 1);
}

/// What runs out of the field shows beside the pointer, unless somebody is editing it.
void show_whole(Ui& ui, const Response& field, std::string_view text, const FieldOptions& options)
{
    if (options.password || field.focused || !field.rect.contains(ui.context.inside().pointer.at))
        return;
    const Vec margins = margin_in(ui, options) * 2;
    const float line = options.rows > 1 ? field.rect.width() - margins.x : 0;
    const Vec size = ui.measure(text, {.pt = options.pt}, line) + margins;
    if (size.x > field.rect.width() || size.y > field.rect.height() + 1)
        hover_text(ui, field.rect, text);
}

} // namespace

void Context::Inside::History::note(WidgetId id, const std::string& text, int cursor, bool typed)
{
    constexpr std::size_t most_letters = 1'000'000; // in all of them
    if (!holds(id, text)) {
        if (!typed || field != id)
            *this = {.field = id};
        else
            steps.resize(at + 1);
        steps.push_back({text});
        while (steps.size() > 2 && steps.size() * (text.size() + 1) > most_letters)
            steps.erase(steps.begin());
        at = steps.size() - 1;
    }
    steps[at].cursor = cursor;
}

Response text_field(Ui& ui, std::string& text, const FieldOptions& options, std::source_location at)
{
    Context::Inside& in = ui.context.inside();
    const TextStyle style{.pt = options.pt};
    const float lines = std::round(ui.measure(" ", style).y) * static_cast<float>(options.rows);
    const float width = ui.fitting(options.width);
    const Vec margin = margin_in(ui, options);
    Response response{.rect = ui.take({width, lines + 2 * margin.y}), .id = ui.child(at)};

    FieldMemory& memory = ui.context.mem<FieldMemory>(response.id);
    if (memory.pass < in.passes - 1)
        memory.focused = false; // it was not shown for a while
    memory.pass = in.passes;
    if (ui.enabled) {
        using Answer = Context::Inside::Answer;
        in.add_tab_stop(response.id, response.rect);
        in.offer(response.id, response.rect, options.rows > 1 ? Answer::text_area : Answer::text);
    }
    ui.fill(response.rect, color::white, radius);
    edit_with_focus(ui, response, text, options, memory);
    response.hovered = in.pointer.hovered == response.id;
    response.lost_focus = memory.focused && !response.focused;
    memory.focused = response.focused;
    if (response.changed || response.lost_focus)
        ui.context.draw_again();

    if (text.empty() && !options.hint.empty())
        ui.paint_text(response.rect.min + margin, ui.cut_to_fit(options.hint, style, width - 2 * margin.x),
                      {.pt = options.pt, .color = hint_color});
    show_whole(ui, response, text, options);
    paint_border(ui, response, options.invalid);
    ui.report(DrawnKind::field, options.password ? std::string(text.size(), '*') : text, response);
    in.drawn.back().name = options.name.empty() ? options.hint : options.name;

    if (!options.warning.empty() && in.now - memory.refused_at < warning_time) {
        note_below(ui, response.rect, options.warning);
        ui.context.repaint_after(warning_check);
    }
    return response;
}

} // namespace tendora
