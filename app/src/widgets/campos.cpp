/*
 * Input fields that filter what is typed, and buttons that pick a date from a calendar. The money,
 * integer and percent fields go through number_field, which has text_field apply a filter, counts
 * what was refused, and judges from that and the speed of typing whether a barcode came in and its
 * Enter must be held back. What it remembers between pictures lies in the context under the
 * field's id; one ScanWatch serves the whole context. The PIN and phone fields filter too, but
 * leave Enter alone.
 */
#include "widgets/campos.h"

#include "comun/nip.h"
#include "comun/telefono.h"
#include "comun/texto.h"
#include "widgets/calendario.h"
#include "widgets/escaner.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <utility>

namespace tendora {

namespace {

// Limits the digits before the point in money_only and tells number_field when an amount is full.
// The two must agree, or the start of a scanned code would not be recognised.
constexpr std::size_t most_peso_digits = 7;

FieldOptions field_options(const FieldLook& look, std::string_view warning, FieldFilter filter)
{
    return {.width = look.width,
            .pt = 20,
            .focus = look.focus,
            .select_all = look.select_all,
            .submits = look.submits,
            .hint = look.hint,
            .warning = warning,
            .filter = std::move(filter),
            .name = look.name};
}

FieldFilter digits_only(std::size_t most)
{
    return [most](std::string_view typed) -> std::optional<std::string> {
        std::string kept = keep_digits_max(typed, most);
        if (kept.size() == typed.size())
            return std::nullopt;
        return kept;
    };
}

// Spaces, "$" and "," are skipped without counting as refused. They do go missing once something
// else is refused, since kept then replaces the text: "$2,500.505" becomes "2500.50".
std::optional<std::string> money_only(std::string_view typed)
{
    constexpr std::size_t most_decimals = 2;
    std::string kept;
    std::optional<std::size_t> point;
    bool refused = false;
    for (const char character : typed) {
        if (character == ' ' || character == '$' || character == ',')
            continue;
        const bool is_digit = character >= '0' && character <= '9';
        // point is the index of "." in kept. For "2500.50" the difference is 7 - 4 = 3, so a third
        // decimal has no room; for "2500.5" it is 2 and one more fits.
        const bool has_room = point ? kept.size() - *point <= most_decimals : kept.size() < most_peso_digits;
        if (character == '.' && !point)
            point = kept.size();
        else if (!is_digit || !has_room) {
            refused = true;
            continue;
        }
        kept += character;
    }
    if (refused)
        return kept;
    return std::nullopt;
}

/// What came into a number lately.
struct NumberEntry {
    Burst burst;
    bool was_selected = false; // what the burst has replaced
    double refused_at = -1000;
    std::size_t refused = 0; // characters of one burst
    // True once the user has reacted to the refusal, by a correction or an Enter; from then on
    // Enter is held back for burst_time instead of warning_time.
    bool noticed = false;
};

/// A barcode scanned into a number is refused only in part, and the scanner's Enter would confirm the rest. So the
/// first Enter after a refusal goes no further; who corrects the number or presses again means it. Returns whether
/// a code was taken out.
bool hold_back_enter(Ui& ui, Response& field, std::string& text, NumberEntry& entry, std::size_t refused,
                     std::size_t most_digits)
{
    constexpr double burst_time = .25; // seconds; some scanners end with two Enters
    constexpr double warning_time = 3;
    const double now = ui.context.now();
    if (refused > 0) {
        // Has to be worked out before refused_at is overwritten. Refusals that follow each other
        // this closely add up to one count, even when they arrive over several pictures.
        const bool goes_on = now - entry.refused_at < burst_time;
        entry.refused_at = now;
        entry.refused = refused + (goes_on ? entry.refused : 0);
        entry.noticed = false;
    }
    const double since = now - entry.refused_at;
    if (field.changed && since >= burst_time)
        entry.noticed = true;
    // Asking for the key takes it away from whatever is drawn later, so that comes last, when the
    // Enter is sure to be held back.
    if (!field.focused || since >= (entry.noticed ? burst_time : warning_time) || !ui.key(Key::enter))
        return false;
    entry.noticed = true;
    // With 3 digits allowed, "0751234567890" leaves "075" and 10 refused, 13 characters in all. A
    // text that is not full, or has a point, stays and loses just its Enter.
    const bool is_full = text.size() == most_digits && !text.contains('.');
    return is_full && most_digits + entry.refused >= shortest_sure_code; // the start of a code, and no number
}

/// A short code passes for an amount, but for the speed at which it came.
bool hold_back_known_code(Ui& ui, const Response& field, NumberEntry& entry, const ScanWatch& scans)
{
    const std::string_view code = entry.burst.scanned(ui.context.now());
    // The code is empty unless the burst came quickly, so is_code is not asked about an amount
    // typed at an ordinary pace. Enter again comes last.
    if (!field.focused || code.empty() || !scans.is_code(code) || !ui.key(Key::enter))
        return false;
    entry.noticed = true;
    return true;
}

// Leaves out separators, which a filter may drop along with a refused character and which would
// make a code look longer. isalnum is undefined for negative values, hence the unsigned char.
std::size_t count_code_characters(std::string_view text)
{
    return static_cast<std::size_t>(
        std::ranges::count_if(text, [](unsigned char c) { return std::isalnum(c) != 0; }));
}

Response number_field(Ui& ui, std::string& text, std::size_t most_digits, const FieldLook& look,
                      std::string_view warning, const FieldFilter& filter, std::source_location at)
{
    std::size_t refused = 0;
    const auto count_refused = [&](std::string_view whole) {
        std::optional<std::string> kept = filter(whole);
        // At least 1: the second point in "7.2.3" costs no letter or digit, but it must still hold
        // back Enter.
        if (kept)
            refused += std::max(count_code_characters(whole) - count_code_characters(*kept), std::size_t{1});
        return kept;
    };
    const std::string before = text;
    Response field = text_field(ui, text, field_options(look, warning, count_refused), at);
    NumberEntry& entry = ui.context.mem<NumberEntry>(field.id);
    // If the new text is nothing but what was just typed, the old one was selected and got
    // replaced. This calls filter itself, because count_refused would count the refusal a second
    // time.
    if (entry.burst.note(field.typed, ui.context.now(), before))
        entry.was_selected = !before.empty() && text == filter(field.typed).value_or(field.typed);
    ScanWatch& scans = scan_watch(ui.context);
    // Calling an empty std::function throws, so is_code is checked first.
    const bool is_known = scans.is_code && hold_back_known_code(ui, field, entry, scans);
    // hold_back_enter stands before the || because it has to run in every picture to keep entry up
    // to date.
    const bool is_code = hold_back_enter(ui, field, text, entry, refused, most_digits) || is_known;
    // Between changes caught keeps its value, so the caller can still read it after the code is
    // gone from the field.
    if (scans.is_code && (is_code || field.changed))
        scans.caught = is_code;
    if (is_code) {
        const Burst burst = std::exchange(entry.burst, {});
        // While the burst still counts as quick, the text from before it comes back; otherwise the
        // field is emptied.
        text = burst.scanned(ui.context.now()).empty() ? "" : burst.before();
        field.changed = true;
        if (entry.was_selected) { // and is again
            ui.context.release_focus();
            ui.context.request_focus(field.id, true);
        }
    }
    return field;
}

/// For pictures: with this variable set, every calendar opens by itself once.
bool opens_by_itself(Context& context, WidgetId picker)
{
    static const bool wanted = std::getenv("TENDORA_CALENDARIO") != nullptr;
    struct Opened {
        bool once = false;
    };
    // The exchange marks the picker as opened, so a calendar that the user closes stays closed.
    return wanted && !std::exchange(context.mem<Opened>(picker).once, true);
}

} // namespace

ScanWatch& scan_watch(Context& context)
{
    return context.mem<ScanWatch>(0);
}

Response money_field(Ui& ui, std::string& text, const FieldLook& look, std::source_location at)
{
    const std::string_view warning = "Solo números y punto decimal (máx. 2 decimales).";
    return number_field(ui, text, most_peso_digits, look, warning, money_only, at);
}

std::string refuse_decimal_comma(std::initializer_list<std::string_view> amounts)
{
    const auto refused = std::ranges::find_if(amounts, ends_in_decimal_comma);
    if (refused == amounts.end())
        return "";
    return fmt::format("\"{}\" no es una cantidad válida: los centavos van con punto.", trim(*refused));
}

Response integer_field(Ui& ui, std::string& text, std::size_t max_digits, const FieldLook& look,
                       std::source_location at)
{
    return number_field(ui, text, max_digits, look, "Solo números enteros.", digits_only(max_digits), at);
}

Response percent_field(Ui& ui, std::string& text, const FieldLook& look, std::source_location at)
{
    constexpr std::size_t most_digits = 3;
    // For a text of nothing but signs find_last_not_of returns npos, and npos + 1 is 0, which
    // leaves an empty text.
    const auto without_sign = [](std::string_view typed) {
        return typed.substr(0, typed.find_last_not_of(" %") + 1);
    };
    const auto filter = [&](std::string_view typed) { return digits_only(most_digits)(without_sign(typed)); };
    const Response field = number_field(ui, text, most_digits, look, "Solo números enteros.", filter, at);
    // The filter lets "5 %" stand, as only digits remain without the sign; this cuts it to "5"
    // before the caller reads it.
    text.resize(without_sign(text).size());
    return field;
}

Response pin_field(Ui& ui, std::string& text, const FieldLook& look, std::source_location at)
{
    FieldOptions options = field_options(look, "El NIP solo lleva números.", digits_only(longest_pin));
    options.password = true;
    return text_field(ui, text, options, at);
}

Response phone_field(Ui& ui, std::string& text, const FieldLook& look, std::source_location at)
{
    const std::string_view warning = "El teléfono solo lleva números.";
    return text_field(ui, text, field_options(look, warning, digits_only(most_phone_digits)), at);
}

bool date_picker_button(Ui& ui, std::string_view name, std::optional<Date>& date, float width, bool allow_clear)
{
    const std::string text = icon_text(ui, icon::calendar, date ? date_to_display(*date) : "Elegir fecha");
    const ButtonLook look{color::light, date ? color::dark : color::muted};
    Response button;
    // The calendar belongs to the name, wherever the button moves.
    ui.column({.width = ui.fitting(width), .key = std::hash<std::string_view>{}(name)},
              [&](Ui& place) { button = action_button(place, text, look); });

    // Kept between pictures so that leafing through the months lasts. Each opening sets it anew,
    // to day 1 as calendar_popup requires.
    Date& month = ui.context.mem<Date>(button.id);
    if (button.clicked || opens_by_itself(ui.context, button.id)) {
        month = date.value_or(local_today());
        month.day = 1;
        ui.context.toggle_popup(button.id);
    }
    bool changed = false;
    drop_down(ui, button, std::max(width, calendar_width + 16),
              [&](Ui& popup) { changed = calendar_popup(popup, month, date, allow_clear); });
    if (changed)
        ui.context.close_popup();
    return changed;
}

bool date_field(Ui& ui, std::string_view name, std::string& text, float width)
{
    std::optional<Date> date;
    // A text that is no valid date, such as "31/02/2025", leaves date empty and stays as it is
    // until a day is chosen.
    if (const std::optional<std::string> stored = parse_display_date(trim(text)))
        date = parse_stored_day(*stored);
    if (!date_picker_button(ui, name, date, width))
        return false;
    text = date ? date_to_display(*date) : "";
    return true;
}

} // namespace tendora
