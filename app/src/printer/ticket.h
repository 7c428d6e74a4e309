/// A printed document: lines that say what is printed, laid out for paper of 32 or 48 characters, and shown as
/// text. Widths and lengths count characters, never bytes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tendora {

enum class Bold { No, Yes };

struct TicketLine {
    enum class Kind {
        Title, ///< the shop's name: centred, bold, twice as large
        CenteredText,
        LeftText,
        LabelValue, ///< `text` on the left, `value` flush with the right edge
        Separator,  ///< a row of dashes
    };

    Kind kind = Kind::LeftText;
    std::string text;
    std::string value;
    Bold bold = Bold::No;

    bool operator==(const TicketLine&) const = default;
};

/// Texts are wrapped between words; "\n" starts a new line, other white space becomes single blanks and none is
/// kept at the start of a line.
struct TicketDoc {
    std::vector<TicketLine> lines;

    void push_title(std::string text);
    void push_centered_text(std::string text, Bold bold = Bold::No);
    void push_text_line(std::string text, Bold bold = Bold::No);
    void push_label_value(std::string label, std::string value, Bold bold = Bold::No);
    void push_separator();

    bool operator==(const TicketDoc&) const = default;
};

/// One line on paper.
struct PrintLine {
    std::string text;
    bool bold = false;
    bool double_size = false;
    bool centered = false;

    bool operator==(const PrintLine&) const = default;
};

std::vector<PrintLine> layout_ticket(const TicketDoc& doc, int width);

/// At least one line for each paragraph; words longer than a line are cut.
std::vector<std::string> wrap_text(std::string_view text, int width);

/// For previews and messages: each printed line followed by "\n", centred ones with blanks before them.
std::string render_ticket_text(const TicketDoc& doc, int width);

} // namespace tendora
