/*
 * Turns the till's print jobs into text that a test can read. The constructor sets a function on
 * the app's printer door; while the printer is on, that function splits a job into letters and
 * commands and fills `papers`, `pulses` and `received` at once. It holds a pointer to this object,
 * which must outlive the till's printing.
 */
#include "pruebas/mostrador/impresora.h"

#include "estado/impresion.h"

#include <algorithm>

namespace tendora {

namespace {

std::string decode_letter(std::uint8_t byte)
{
    if (byte < 0x80)
        return std::string(1, static_cast<char>(byte));
    // Encodes each candidate and compares bytes, so the encoder stays the one source of the code
    // page.
    for (const char* letter : {"á", "é", "í", "ó", "ú", "ü", "ñ", "É", "Ü", "Ñ", "¡", "¿", "°"})
        if (encode_cp437(letter).front() == byte)
            return letter;
    return "?";
}

/// With its arguments.
std::size_t command_length(std::uint8_t command)
{
    return command == '@' ? 2 : command == 'V' ? 4 : command == 'p' ? 5 : 3;
}

void receive(StandInPrinter& printer, const PrinterBytes& bytes)
{
    constexpr std::uint8_t esc = 0x1b;
    constexpr std::uint8_t gs = 0x1d;
    printer.received.push_back(bytes);
    std::string paper;
    for (std::size_t i = 0; i < bytes.size();) {
        if (bytes[i] != esc && bytes[i] != gs) {
            paper += decode_letter(bytes[i++]);
            continue;
        }
        const std::uint8_t command = bytes.at(i + 1);
        if (command == 'p')
            ++printer.pulses;
        // A cut finishes a paper and empties `paper`; text after the last cut reaches none.
        if (command == 'V')
            printer.papers.push_back(std::exchange(paper, ""));
        i += command_length(command);
    }
}

} // namespace

StandInPrinter::StandInPrinter(App& app)
{
    app.printer_door.stand_in = [this](PrinterBytes bytes) {
        Result<void> result = invalid("La impresora está apagada.");
        if (is_on) {
            receive(*this, bytes);
            result = {};
        }
        // The result is known already, but the till still has to collect it from a task, as from a
        // real printer.
        return PrintJob{.task = Task<Result<void>>::start([result] { return result; }).value(),
                        .bytes = std::move(bytes),
                        .deadline = std::chrono::steady_clock::now() + longest_print_job};
    };
}

bool StandInPrinter::printed(std::string_view text) const
{
    return std::ranges::any_of(papers, [&](const std::string& paper) { return paper.contains(text); });
}

} // namespace tendora
