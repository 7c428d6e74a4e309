/// Excel's old binary workbooks (xls), as written since 1993 (BIFF5) and since 1997 (BIFF8).
#include "comun/hojas/binario.h"
#include "comun/hojas/formatos.h"
#include "comun/hojas/libro.h"
#include "comun/hojas/ole.h"

#include <fmt/format.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <optional>

namespace tendora::hojas {
namespace {

// Not a scoped enumeration, so the raw number of a record compares with these names directly.
// Numbers that aren't listed can occur and are passed over.
enum RecordType : std::uint16_t {
    formula = 0x06,
    end_of_section = 0x0A,
    counts_from_1904 = 0x22,
    password = 0x2F,
    continuation = 0x3C,
    code_page = 0x42,
    sheet_entry = 0x85,
    packed_numbers = 0xBD,
    rich_text = 0xD6,
    cell_style = 0xE0,
    shared_strings = 0xFC,
    shared_text = 0xFD,
    number = 0x203,
    text = 0x204,
    flag_or_error = 0x205,
    formula_text = 0x207,
    packed_number = 0x27E,
    formula_of_1992 = 0x406, ///< some programs still write it into the later formats
    number_format = 0x41E,
    start_of_section = 0x809,
};

constexpr std::uint16_t version_of_1997 = 0x600;

// The views point into the bytes that the reader was given and are valid only as long as those
// are.
struct Record {
    std::uint16_t type = 0;
    std::string_view data;
    std::string_view continuations; ///< the records that continue it, with their headers
};

class RecordReader {
public:
    explicit RecordReader(std::string_view bytes) : m_bytes(bytes) {}

    std::optional<Record> next()
    {
        Record record = read_one(m_bytes);
        // Tells the end of the stream and a record cut short alike; callers decide whether that is
        // damage.
        if (m_bytes.failed())
            return std::nullopt;
        const std::string_view behind = m_bytes.rest();
        // Looks ahead on a copy and moves m_bytes only after a complete continuation, so the first
        // record of another type is still there for the next call.
        for (ByteReader ahead = m_bytes; read_one(ahead).type == continuation && !ahead.failed();)
            m_bytes = ahead;
        // Two continuations with 10 and 20 bytes of data give 38 bytes here, as each brings a
        // header of four.
        record.continuations = behind.substr(0, behind.size() - m_bytes.rest().size());
        return record;
    }

private:
    static Record read_one(ByteReader& bytes)
    {
        Record record;
        record.type = bytes.read<std::uint16_t>();
        record.data = bytes.take(bytes.read<std::uint16_t>());
        return record;
    }

    ByteReader m_bytes;
};

// Strips the headers and puts the data together. This suits only the older texts: in the later
// format each piece can start with a byte for the width, which would end up among the characters.
std::string join_continuations(const Record& record)
{
    std::string joined;
    for (ByteReader records(record.continuations); !records.at_end();) {
        records.skip(sizeof(std::uint16_t));
        joined += records.take(records.read<std::uint16_t>());
    }
    return joined;
}

/// Texts of 1997's format, which may run on into the records behind. The characters of the rest then may have
/// another width, told by a byte at its start.
class TextReader {
public:
    TextReader(std::string_view data, std::string_view continuations)
        : m_piece(data), m_continuations(continuations)
    {
    }

    std::string read()
    {
        constexpr std::uint8_t has_pronunciation = 4;
        constexpr std::uint8_t has_formatting = 8;
        constexpr std::size_t formatting_size = 4;
        // A piece that holds only the byte of the width starts no text.
        while (m_piece.rest().size() <= sizeof(is_wide) && !m_piece.failed())
            enter_next_piece();
        const std::size_t length = m_piece.read<std::uint16_t>();
        const auto flags = m_piece.read<std::uint8_t>();
        // The sizes of formatting and pronunciation stand before the characters, but their data
        // stands behind them. They are noted now and skipped afterwards, or the next text would
        // begin inside them: 3 formatting runs make 12 bytes.
        std::size_t extra = flags & has_formatting ? m_piece.read<std::uint16_t>() * formatting_size : 0;
        extra += flags & has_pronunciation ? m_piece.read<std::uint32_t>() : 0;
        std::string characters = read_characters(length, flags);
        skip(extra);
        return utf16_to_utf8(characters);
    }

    bool failed() const { return m_piece.failed(); }

private:
    static constexpr std::uint8_t is_wide = 1;

    /// Passes over empty pieces.
    void enter_next_piece()
    {
        do {
            m_continuations.skip(sizeof(std::uint16_t));
            m_piece = ByteReader(m_continuations.take(m_continuations.read<std::uint16_t>()));
        } while (m_piece.at_end() && !m_continuations.at_end());
        // This failure is what ends the loops in read, read_characters and skip when a length
        // promises more than the record holds.
        if (m_piece.at_end())
            m_piece.skip(1); // nothing follows: failed
    }

    std::string read_characters(std::size_t length, std::uint8_t flags)
    {
        std::string characters;
        for (std::size_t i = 0; i < length && !m_piece.failed(); ++i) {
            while (m_piece.at_end() && !m_piece.failed()) {
                enter_next_piece();
                // The new piece states its own width. "Hola" may have "Ho" in two single bytes,
                // and then, in the next piece, the byte 1 and "la" in four bytes; the length of 4
                // counts across both.
                flags = m_piece.read<std::uint8_t>();
            }
            // A narrow character is a UTF-16 unit whose upper byte is zero, so the workbook's code
            // page plays no part.
            append_utf16_unit(characters,
                              flags & is_wide ? m_piece.read<std::uint16_t>() : m_piece.read<std::uint8_t>());
        }
        return characters;
    }

    void skip(std::size_t count)
    {
        // Unlike characters, this data goes on in the next piece without a byte for the width: of
        // 12 bytes with 5 left here, 7 are skipped there.
        while (count > m_piece.rest().size() && !m_piece.failed()) {
            count -= m_piece.rest().size();
            enter_next_piece();
        }
        m_piece.skip(count);
    }

    ByteReader m_piece;
    ByteReader m_continuations;
};

// open() reads the first section of the stream, which holds what the sheets share: their
// positions, number formats, styles and texts. read_sheet relies on all of that, so open() must
// have succeeded before. Each sheet is then read from its own position in m_stream.
class Xls : public Workbook {
public:
    explicit Xls(std::string stream) : m_stream(std::move(stream)) {}

    Result<void> open();
    std::size_t sheet_count() const override { return m_sheet_positions.size(); }
    Result<Rows> read_sheet(std::size_t index) override;

private:
    void read_sheet_entry(ByteReader data);
    Result<void> read_shared_strings(const Record& record);
    std::string read_text(const Record& record, std::size_t start) const;
    std::string decode(std::string_view bytes) const;

    Result<void> read_cells(const Record& record);
    Result<void> read_packed_numbers(ByteReader data, std::size_t row, std::size_t column);
    Cell read_formula_result(ByteReader& data, std::size_t style) const;

    std::string m_stream;
    bool m_is_of_1997 = false;
    // Holds unless the workbook names another one.
    std::uint16_t m_code_page = 1252;
    std::vector<std::size_t> m_sheet_positions;
    NumberFormats m_formats;
    SharedStrings m_shared_strings;
    Grid m_grid;
    std::size_t m_formula_row = 0; ///< a text that a formula gives follows in a record of its own
    std::size_t m_formula_column = 0;
};

/// A text of 1993's format, in the alphabet that the workbook names.
std::string Xls::decode(std::string_view bytes) const
{
    const auto length = static_cast<std::int32_t>(bytes.size());
    icu::UnicodeString decoded(bytes.data(), length, fmt::format("windows-{}", m_code_page).c_str());
    // ICU gives an empty text for an alphabet that it doesn't know, and the bytes are then read as
    // windows-1252. An empty input comes this way too and stays empty.
    if (decoded.isEmpty())
        decoded = icu::UnicodeString(bytes.data(), length, "windows-1252");
    std::string text;
    return decoded.toUTF8String(text);
}

/// Reads the text that starts at that byte of a record.
std::string Xls::read_text(const Record& record, std::size_t start) const
{
    const std::string_view data = record.data.substr(std::min(start, record.data.size()));
    // TextReader needs the pieces apart to see where the width changes. The older format has no
    // such byte, so its pieces are joined first and its length counts bytes.
    if (m_is_of_1997)
        return TextReader(data, record.continuations).read();
    const std::string whole = std::string(data) + join_continuations(record);
    ByteReader reader(whole);
    return decode(reader.take(reader.read<std::uint16_t>()));
}

void Xls::read_sheet_entry(ByteReader data)
{
    constexpr std::uint8_t worksheet = 0;
    const auto position = data.read<std::uint32_t>();
    data.skip(1);
    // Other kinds of sheet, such as charts, get no position and so don't count in sheet_count or
    // in the index for read_sheet.
    if (data.read<std::uint8_t>() == worksheet && !data.failed())
        m_sheet_positions.push_back(position);
}

Result<void> Xls::read_shared_strings(const Record& record)
{
    constexpr std::size_t counts_size = 8;
    // The two counts at the start are passed over, and texts are read until the record runs out.
    TextReader reader(record.data.substr(std::min(counts_size, record.data.size())), record.continuations);
    // Empty texts are added as well, because cells refer to a text by its position. The text of a
    // failed read is dropped.
    for (std::string text = reader.read(); !reader.failed(); text = reader.read())
        TRY(m_shared_strings.add(std::move(text)));
    return {};
}

Result<void> Xls::open()
{
    RecordReader records(m_stream);
    const auto first = records.next();
    if (!first || first->type != start_of_section)
        return damaged();
    // Any other version is read by the rules of the older format.
    m_is_of_1997 = ByteReader(first->data).read<std::uint16_t>() == version_of_1997;

    // Stops at the end of the first section; the sheets behind it are left to read_sheet.
    for (auto record = records.next(); record && record->type != end_of_section; record = records.next()) {
        ByteReader data(record->data);
        switch (record->type) {
        case password:
            // The records behind this one are encrypted, so reading on would give nonsense.
            return damaged();
        case counts_from_1904:
            m_formats.counts_from_1904 = data.read<std::uint16_t>() == 1;
            break;
        case code_page:
            m_code_page = data.read<std::uint16_t>();
            break;
        case sheet_entry:
            read_sheet_entry(data);
            break;
        case number_format: {
            const auto format = data.read<std::uint16_t>();
            // The later format has a length of two bytes and flags behind the format's number, the
            // older one a length of a single byte.
            if (m_is_of_1997)
                m_formats.define(format, read_text(*record, sizeof(format)));
            else
                m_formats.define(format, data.take(data.read<std::uint8_t>()));
            break;
        }
        case cell_style:
            data.skip(2);
            // The record carries no number of its own, so each one has to be added, in the order
            // of the file, for the style numbers in cells to fit.
            m_formats.add_style(data.read<std::uint16_t>());
            break;
        case shared_strings:
            TRY(read_shared_strings(*record));
            break;
        default:
            break;
        }
    }
    return {};
}

Result<void> Xls::read_packed_numbers(ByteReader data, std::size_t row, std::size_t column)
{
    constexpr std::size_t number_size = 6;
    // Each cell takes two bytes for the style and four for the number. The last two bytes of the
    // record name the last column; being fewer than six, they end the loop.
    for (; data.rest().size() >= number_size; ++column) {
        const auto style = data.read<std::uint16_t>();
        TRY(m_grid.set(row, column, m_formats.to_cell(unpack_number(data.read<std::uint32_t>()), style)));
    }
    return {};
}

Cell Xls::read_formula_result(ByteReader& data, std::size_t style) const
{
    enum Kind : std::uint8_t { text_behind, flag, error };
    constexpr std::uint16_t is_no_number = 0xFFFF;
    const std::string_view result = data.take(sizeof(double));
    ByteReader end(result.substr(std::min<std::size_t>(result.size(), 6)));
    // The eight bytes are a double unless the upper two are 0xFFFF. A double with those bytes
    // would be no number at all, so no real result is mistaken for a mark.
    if (end.read<std::uint16_t>() != is_no_number)
        return m_formats.to_cell(ByteReader(result).read<double>(), style);
    const auto value = static_cast<std::uint8_t>(result[2]);
    // In the marked form byte 0 holds the kind and byte 2 the value. A text gives an empty cell
    // for now, which the formula_text record behind it fills.
    switch (result[0]) {
    case flag:
        return value != 0;
    case error:
        return std::string(error_name(value));
    default:
        return {};
    }
}

Result<void> Xls::read_cells(const Record& record)
{
    constexpr std::size_t header_size = 6;
    ByteReader data(record.data);
    // This record has no position of its own, so it must be handled before a row and column are
    // read. It belongs to the formula read last.
    if (record.type == formula_text)
        return m_grid.set(m_formula_row, m_formula_column, read_text(record, 0));

    const std::size_t row = data.read<std::uint16_t>();
    const std::size_t column = data.read<std::uint16_t>();
    // Leaves before the style is read, since here every number has its own.
    if (record.type == packed_numbers)
        return read_packed_numbers(data, row, column);
    const std::size_t style = data.read<std::uint16_t>();
    const auto set = [&](const Cell& cell) -> Result<void> {
        // The value has been read by the time this runs, as arguments are evaluated before the
        // call. A record that is too short therefore fails instead of storing a wrong value.
        if (data.failed())
            return damaged();
        return m_grid.set(row, column, cell);
    };
    switch (record.type) {
    case number:
        return set(m_formats.to_cell(data.read<double>(), style));
    case packed_number:
        return set(m_formats.to_cell(unpack_number(data.read<std::uint32_t>()), style));
    case flag_or_error: {
        const auto value = data.read<std::uint8_t>();
        const bool is_error = data.read<std::uint8_t>() != 0;
        return set(is_error ? Cell(std::string(error_name(value))) : Cell(value != 0));
    }
    case text:
    case rich_text:
        // read_text starts from the record itself, so it has to be told to pass over row, column
        // and style, two bytes each.
        return set(read_text(record, header_size));
    case shared_text: {
        const Cell cell = TRY(m_shared_strings.at(data.read<std::uint32_t>()));
        return set(cell);
    }
    case formula:
    case formula_of_1992:
        // Kept for every formula, whatever its result, because a text may follow.
        m_formula_row = row;
        m_formula_column = column;
        // `data` goes by reference, so that `set` notices when the result was cut short.
        return set(read_formula_result(data, style));
    default:
        return {};
    }
}

Result<Rows> Xls::read_sheet(std::size_t index)
{
    // Clears what an earlier sheet, or one that failed halfway, left behind.
    m_grid = {};
    // A position behind the end gives an empty view, and the missing first record is then reported
    // as damage.
    RecordReader records(std::string_view(m_stream).substr(std::min(m_sheet_positions.at(index), m_stream.size())));
    const auto first = records.next();
    if (!first || first->type != start_of_section)
        return damaged();
    // Charts lie as sections of their own inside the sheet.
    for (int depth = 1; depth > 0;) {
        const auto record = records.next();
        // Here, unlike in open(), the stream may not end before the section does.
        if (!record)
            return damaged();
        // A chart raises the depth to 2 and its end brings it back to 1; the end of the sheet
        // makes it 0. Records at depth 2 are skipped, as a chart's own numbers would otherwise
        // overwrite cells.
        if (record->type == start_of_section)
            ++depth;
        else if (record->type == end_of_section)
            --depth;
        else if (depth == 1)
            TRY(read_cells(*record));
    }
    return std::move(m_grid).take_rows();
}

} // namespace

Result<std::unique_ptr<Workbook>> open_xls(std::string_view file)
{
    // "workbook" is tried first, so a file that holds both streams is read in the later format.
    std::string stream = TRY(read_ole_stream(file, {"workbook", "book"}));
    auto workbook = std::make_unique<Xls>(std::move(stream));
    TRY(workbook->open());
    return workbook;
}

} // namespace tendora::hojas
