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
    double refused_at = -warning_time;
};

/// Between the border and the text.
Vec margin_in(const Ui& ui, const FieldOptions& options)
{
    const float line = std::round(ui.measure(" ", {.pt = options.pt}).y);
    const float upright = options.rows > 1 ? 0 : std::floor((least_height - line) / 2);
    return {least_margin.x, std::max(least_margin.y, upright)};
}

/// What the toolkit calls back with while it edits.
struct Editing {
    const FieldOptions& options;
    bool refused = false;
};

/// The toolkit keeps a copy of its own while it edits, which only this callback can change.
int check_edit(ImGuiInputTextCallbackData* data)
{
    Editing& editing = *static_cast<Editing*>(data->UserData);
    const std::string typed = from_stand_ins({data->Buf, static_cast<std::size_t>(data->BufTextLen)});
    std::string kept = typed;
    if (editing.options.filter)
        if (std::optional<std::string> cleaned = editing.options.filter(typed)) {
            kept = std::move(*cleaned);
            editing.refused = true;
        }
    if (editing.options.max_length > 0)
        kept = first_characters(kept, editing.options.max_length);
    if (kept == typed)
        return 0;
    std::string buffer;
    const std::string shown(to_stand_ins(kept, buffer));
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

/// Runs the toolkit's editor over `rect`. Returns whether the text was changed.
bool edit(Ui& ui, Rect rect, std::string& text, const FieldOptions& options, Editing& editing)
{
    const Context::Inside& in = ui.context.inside();
    const ToolkitFont face(ui.context, options.pt);
    std::string buffer;
    std::string edited(to_stand_ins(text, buffer));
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
    if (options.rows > 1)
        ImGui::InputTextMultiline(editor_name, &edited, size, flags, check_edit, &editing);
    else
        ImGui::InputText(editor_name, &edited, flags, check_edit, &editing);
    ImGui::EndDisabled();
    ImGui::PopStyleVar();
    if (edited == before)
        return false;
    text = from_stand_ins(edited);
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
    const bool begins = given || replaced || undone;
    const bool select_all = given && (options.select_all || in.by_tab);
    if (given) {
        in.wanted_focus = 0;
        in.by_tab = false;
    }
    if (begins)
        begin_editing(in, editor);
    if (had_focus && options.rows > 1 && in.take_key(Key::enter, {}, true))
        ImGui::GetIO().AddInputCharacter('\n');

    Editing editing{options};
    response.changed = edit(ui, response.rect, text, options, editing) || undone;
    ImGui::PopID();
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
    const Vec size = ui.measure(text, {.pt = options.pt}) + margin_in(ui, options) * 2;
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
