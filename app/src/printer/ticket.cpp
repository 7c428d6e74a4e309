/*
 * Collects the lines of a document and lays them out for a given width. The push methods record
 * what is to be printed without knowing the paper; layout_ticket then wraps each entry into one or
 * more printed lines, and render_ticket_text turns those into plain text. A document can therefore
 * be laid out again for another width.
 */
#include "printer/ticket.h"

#include "comun/texto.h"

#include <algorithm>
#include <utility>

namespace tendora {
namespace {

int length_of(std::string_view text)
{
    return static_cast<int>(count_characters(text));
}

std::string blanks(int count)
{
    return std::string(static_cast<std::size_t>(std::max(count, 0)), ' ');
}

// Fills lines greedily: a word joins the current line if it fits with a blank before it, otherwise
// that line is finished first.
void wrap_paragraph(std::string_view paragraph, int width, std::vector<std::string>& lines)
{
    std::string line;
    // The exchange also empties `line`, which the steps below rely on to start afresh.
    const auto finish_line = [&] { lines.push_back(std::exchange(line, {})); };

    for (const std::string& word : split_words(paragraph)) {
        if (!line.empty() && length_of(line) + 1 + length_of(word) > width)
            finish_line();
        std::string_view rest = word;
        // A word too long for the width has already made the check above finish any open line, so
        // assigning to `line` loses nothing. A word of 40 at width 32 gives a full line, and its
        // last 8 characters stay open for the next word.
        while (length_of(rest) > width) {
            line = first_characters(rest, static_cast<std::size_t>(width));
            // The cut was counted in characters, but the view advances in bytes, hence the size of
            // the piece.
            rest.remove_prefix(line.size());
            finish_line();
        }
        if (!line.empty())
            line += ' ';
        line += rest;
    }
    // Runs for an empty paragraph too, giving one empty line.
    finish_line();
}

// The value stands beside the last line of the label. At width 32, "$1,250.00" leaves 32 - 9 - 1 =
// 22 for the label; if its last line is "moño azul", 14 blanks go between.
std::vector<std::string> lay_out_label_value(const TicketLine& line, int width)
{
    constexpr int narrowest_label = 4;
    const int value_length = length_of(line.value);
    const int room = width - value_length - 1;

    // A very long value would leave no room, so the label keeps at least four characters per line.
    // The line can then exceed the width, but one blank still parts label and value.
    std::vector<std::string> lines = wrap_text(line.text, room <= narrowest_label ? narrowest_label : room);
    std::string& last = lines.back();
    last += blanks(std::max(width - length_of(last) - value_length, 1)) + line.value;
    return lines;
}

std::vector<std::string> lay_out_text(const TicketLine& line, int width)
{
    constexpr int narrowest_title = 8;
    switch (line.kind) {
    case TicketLine::Kind::Title:
        // Title characters take two columns each, so half as many fit.
        return wrap_text(line.text, std::max(width / 2, narrowest_title));
    case TicketLine::Kind::LabelValue:
        return lay_out_label_value(line, width);
    case TicketLine::Kind::Separator:
        return {std::string(static_cast<std::size_t>(width), '-')};
    case TicketLine::Kind::CenteredText:
    case TicketLine::Kind::LeftText:
        break;
    }
    return wrap_text(line.text, width);
}

} // namespace

void TicketDoc::push_title(std::string text)
{
    lines.push_back({TicketLine::Kind::Title, std::move(text), {}, Bold::Yes});
}

void TicketDoc::push_centered_text(std::string text, Bold bold)
{
    lines.push_back({TicketLine::Kind::CenteredText, std::move(text), {}, bold});
}

void TicketDoc::push_text_line(std::string text, Bold bold)
{
    lines.push_back({TicketLine::Kind::LeftText, std::move(text), {}, bold});
}

void TicketDoc::push_label_value(std::string label, std::string value, Bold bold)
{
    lines.push_back({TicketLine::Kind::LabelValue, std::move(label), std::move(value), bold});
}

void TicketDoc::push_separator()
{
    lines.push_back({TicketLine::Kind::Separator, {}, {}, Bold::No});
}

std::vector<std::string> wrap_text(std::string_view text, int width)
{
    std::vector<std::string> lines;
    // A width below 1 would cut off nothing from a word and loop for ever.
    for (const std::string& paragraph : split(text, '\n'))
        wrap_paragraph(paragraph, std::max(width, 1), lines);
    return lines;
}

std::vector<PrintLine> layout_ticket(const TicketDoc& doc, int width)
{
    std::vector<PrintLine> printed;
    for (const TicketLine& line : doc.lines) {
        const bool is_title = line.kind == TicketLine::Kind::Title;
        const bool centered = is_title || line.kind == TicketLine::Kind::CenteredText;
        for (std::string& text : lay_out_text(line, std::max(width, 1)))
            printed.push_back({std::move(text), line.bold == Bold::Yes, is_title, centered});
    }
    return printed;
}

std::string render_ticket_text(const TicketDoc& doc, int width)
{
    std::string text;
    for (const PrintLine& line : layout_ticket(doc, width)) {
        const int length = length_of(line.text);
        // A title of 8 on paper of 32 gets (32 - 8) / 2 = 12 blanks. One that fills its half of
        // the width fills the paper when doubled, so it gets none.
        if (line.centered && length < (line.double_size ? width / 2 : width))
            text += blanks((width - length) / 2);
        text += line.text;
        text += '\n';
    }
    return text;
}

} // namespace tendora
