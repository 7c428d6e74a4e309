/// What every screen draws with: cards, headings, buttons, tiles, selectors.
#pragma once

#include "comun/dinero.h"
#include "gui/ui.h"

#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace tendora {

/// As wide as its contents.
void show_card(Ui& ui, Draw draw, std::source_location at = std::source_location::current());
/// As wide as the region; with a title, that is its first line.
void wide_card(Ui& ui, Draw draw, std::source_location at = std::source_location::current());
void wide_card(Ui& ui, std::string_view title, Draw draw,
               std::source_location at = std::source_location::current());

/// Two columns of cards, equally wide; one below the other where each would be narrower than `narrowest`.
void side_by_side(Ui& ui, Draw left, Draw right, float narrowest = 0,
                  std::source_location at = std::source_location::current());

void page_title(Ui& ui, std::string_view text);
void section_heading(Ui& ui, std::string_view text);
void muted_label(Ui& ui, std::string_view text);
void caution_text(Ui& ui, std::string_view text);
/// Scrolls into view when it appears. Nothing, and no room, when it is empty.
void error_text(Ui& ui, std::string_view text);
/// What stands in the middle of a list that has nothing to show.
void empty_note(Ui& ui, std::string_view text);

/// A caption, and its value at the right edge of the region. A long caption breaks into lines.
void value_line(Ui& ui, std::string_view caption, std::string_view value, const TextStyle& value_style = {},
                const TextStyle& caption_style = {});

/// A receipt as on paper: `text` is what `render_ticket_text` gives for a paper of that many characters.
void paper_preview(Ui& ui, std::string_view text, int characters);
float paper_preview_width(const Ui& ui, int characters); ///< in less room its letters get smaller

/// Fill and text colour of a button. A light fill has a border and regular letters.
struct ButtonLook {
    Color fill;
    Color text;

    bool operator==(const ButtonLook&) const = default;
};
namespace look {
inline constexpr ButtonLook primary{color::primary, color::white};
inline constexpr ButtonLook secondary{color::light, color::dark};
inline constexpr ButtonLook danger{color::red, color::white};
inline constexpr ButtonLook light_danger{color::light_red, color::red};
inline constexpr ButtonLook notice{color::amber, color::dark};
} // namespace look

/// Keys in parentheses at the end of the label are drawn as key caps: "Cobrar (F12)", "Borrar (Supr/Ctrl+Z)". The
/// caller asks for the key itself. Never lower than 44; width 0: as wide as the region.
Response action_button(Ui& ui, std::string_view label, ButtonLook look, float width = 0, float height = 44,
                       bool enabled = true, std::source_location at = std::source_location::current());

/// For the rows of a table: 36 high and as wide as its text.
Response small_button(Ui& ui, std::string_view label, ButtonLook look = look::secondary, float min_width = 0,
                      bool enabled = true, std::source_location at = std::source_location::current());

/// One of several things to choose from, as wide as its text; the chosen one is blue.
Response choice_button(Ui& ui, std::string_view label, bool selected, Vec min_size = {0, 44},
                       std::source_location at = std::source_location::current());

/// A frameless icon in a card or a row; `name` is its hover text.
Response small_icon_button(Ui& ui, char32_t icon, std::string_view name, Color color = color::muted,
                           std::source_location at = std::source_location::current());

/// For the dark top bar.
Response icon_button(Ui& ui, char32_t icon, std::string_view fallback, bool active,
                     std::source_location at = std::source_location::current());

/// To be read from afar. It takes no more height than its digits need, and shrinks rather than be cut.
void large_amount(Ui& ui, Cents amount, float pt, Color ink = color::primary);

/// A caption over a large amount.
void stat_tile(Ui& ui, std::string_view caption, Cents amount, Color value = color::dark);

struct StatTile {
    std::string_view caption;
    Cents amount = 0;
    Color color = color::dark;
};
/// Several in equal parts of the region's width; their amounts get smaller together where that is narrow.
void stat_tiles(Ui& ui, std::initializer_list<StatTile> tiles);

/// Pill-shaped options side by side, closer together where room is short. Returns the one that was clicked.
std::optional<int> tab_selector(Ui& ui, int selected, std::span<const std::string_view> labels, float min_width = 0,
                                std::source_location at = std::source_location::current());

/// `method` is a `PaymentMethod`.
void payment_method_selector(Ui& ui, std::string& method, float min_width = 100);

/// A box to tick, with its label. Returns whether it was changed.
bool check_box(Ui& ui, std::string_view label, bool& on, std::source_location at = std::source_location::current());

/// Two or more options of which one holds, side by side: ( ) Mujer  (•) Hombre. Returns the one that was clicked.
std::optional<int> radio_buttons(Ui& ui, int selected, std::span<const std::string_view> labels,
                                 std::source_location at = std::source_location::current());

/// A drop-down list. Shows `labels[selected]`, or `hint` when nothing is selected. Returns the choice.
std::optional<int> combo_box(Ui& ui, int selected, std::span<const std::string> labels, float width,
                             std::string_view hint = {}, std::source_location at = std::source_location::current());

/// Date and time of day, for the bottom bar.
void draw_status_clock(Ui& ui);

/// The style with the largest letters, down to `smallest`, in which the text is no wider than that.
TextStyle shrink_to_fit(const Ui& ui, std::string_view text, TextStyle style, float width, float smallest = 14);

/// For `label_wrapped`: "first · second", or a line for each where they have no room in one.
std::string in_whole_parts(const Ui& ui, std::string_view first, std::string_view second, const TextStyle& style);

} // namespace tendora
