/// Excel's new binary workbooks (xlsb): the archive of an xlsx whose parts are records instead of XML.
#include "comun/hojas/binario.h"
#include "comun/hojas/excel.h"

#include <optional>

namespace tendora::hojas {
namespace {

// read_cells compares these numbers as ranges, so their values and order matter: 1 to 11 are cells
// that name their column, 12 to 18 repeat 1 to 7 without it.
enum RecordType : std::uint32_t {
    row_header = 0,
    cell_blank = 1,
    cell_packed = 2,
    cell_error = 3,
    cell_flag = 4,
    cell_number = 5,
    cell_text = 6,
    cell_shared_text = 7,
    formula_text = 8,
    formula_number = 9,
    formula_flag = 10,
    formula_error = 11,
    next_blank = 12, ///< from here on, the same cells right behind the one before
    next_shared_text = 18,
    shared_string = 19,
    number_format = 44,
    cell_style = 47,
    cell_rich_text = 62,
    sheet_data = 145,
    sheet_data_end = 146,
    workbook_properties = 153,
    sheet_entry = 156,
    cell_styles = 617,
    cell_styles_end = 618,
};

// The reader looks into the bytes of the part, so a record must not outlive the string that the
// part was read into.
struct Record {
    std::uint32_t type = 0;
    ByteReader data{{}};
};

// Walks through a part from front to back: a type of one or two bytes, a length of one to four,
// then that many bytes of data. Types that the caller doesn't know can be passed over, since the
// length is read for all of them.
class RecordReader {
public:
    explicit RecordReader(std::string_view bytes) : m_bytes(bytes) {}

    std::optional<Record> next()
    {
        const std::uint32_t type = read_compact(2);
        const std::string_view data = m_bytes.take(read_compact(4));
        // Asked once, after both numbers and the data. The end of the part and a record that is
        // cut off look the same to the caller, so whoever needs to tell them apart has to wait for
        // a closing record, as read_cells does.
        if (m_bytes.failed())
            return std::nullopt;
        return Record{type, ByteReader(data)};
    }

private:
    /// Seven bits a byte, the lowest first; the eighth says that more follow.
    std::uint32_t read_compact(int most_bytes)
    {
        // The bytes E9 04 give 0x69 + (4 << 7) = 105 + 512 = 617, which is cell_styles. Four bytes
        // make 28 bits at most, so the shift stays inside the number.
        std::uint32_t number = 0;
        for (int i = 0; i < most_bytes; ++i) {
            const std::uint32_t byte = m_bytes.read<std::uint8_t>();
            number |= (byte & 0x7F) << (7 * i);
            if ((byte & 0x80) == 0)
                break;
        }
        return number;
    }

    ByteReader m_bytes;
};

std::string read_text(ByteReader& data)
{
    // The length counts UTF-16 units of two bytes. It is widened to std::size_t before it is
    // doubled, so that on a 64-bit machine a huge length cannot wrap round to a small one.
    const std::size_t length = data.read<std::uint32_t>();
    return utf16_to_utf8(data.take(length * 2));
}

/// A text whose formatting and pronunciation follow it.
std::string read_rich_text(ByteReader& data)
{
    data.skip(1);
    return read_text(data);
}

// Supplies the four part readers that ExcelPackage asks for. Cells name their style and their
// shared text by position, so the styles and shared strings have to be read before the cells.
class Xlsb : public ExcelPackage {
public:
    using ExcelPackage::ExcelPackage;

private:
    Result<void> read_workbook(const std::string& part) override;
    Result<void> read_styles(const std::string& part) override;
    Result<void> read_shared_strings(const std::string& part) override;
    Result<Rows> read_cells(const std::string& part) override;
    Result<Cell> read_cell(std::uint32_t type, ByteReader& data, std::size_t style) const;
};

Result<void> Xlsb::read_workbook(const std::string& part)
{
    // An XML workbook would otherwise be taken for records and yield nonsense.
    if (!part.ends_with(".bin"))
        return damaged();
    const std::string workbook = TRY(m_package.read(part));
    RecordReader records(workbook);
    while (auto record = records.next()) {
        if (record->type == workbook_properties) {
            // Only the lowest bit tells which year dates are counted from; the others are flags
            // for other things.
            m_formats.counts_from_1904 = record->data.read<std::uint32_t>() & 1;
        } else if (record->type == sheet_entry) {
            record->data.skip(8); // visibility, number
            note_sheet(read_text(record->data));
        }
    }
    return {};
}

Result<void> Xlsb::read_styles(const std::string& part)
{
    const std::string styles = TRY(m_package.read(part));
    RecordReader records(styles);
    // Style records also occur outside the section between 617 and 618. Adding those too would
    // shift the positions by which cells name their styles.
    bool is_of_cells = false;
    while (auto record = records.next()) {
        if (record->type == number_format) {
            const auto format = record->data.read<std::uint16_t>();
            m_formats.define(format, read_text(record->data));
        } else if (record->type == cell_styles || record->type == cell_styles_end) {
            is_of_cells = record->type == cell_styles;
        } else if (record->type == cell_style && is_of_cells) {
            record->data.skip(2);
            m_formats.add_style(record->data.read<std::uint16_t>());
        }
    }
    return {};
}

Result<void> Xlsb::read_shared_strings(const std::string& part)
{
    const std::string strings = TRY(m_package.read(part));
    RecordReader records(strings);
    // Empty texts are added as well, because a cell finds its text by counting.
    while (auto record = records.next())
        if (record->type == shared_string)
            TRY(m_shared_strings.add(read_rich_text(record->data)));
    return {};
}

// Expects the data right behind the column and style, and a type already brought back to the range
// 1 to 11, or 62. Data that is too short goes unreported here; the caller has to ask data.failed()
// afterwards. For formulas the stored result is read, and the formula behind it is left alone.
Result<Cell> Xlsb::read_cell(std::uint32_t type, ByteReader& data, std::size_t style) const
{
    switch (type) {
    case cell_packed:
        return m_formats.to_cell(unpack_number(data.read<std::uint32_t>()), style);
    case cell_number:
    case formula_number:
        return m_formats.to_cell(data.read<double>(), style);
    case cell_error:
    case formula_error:
        return std::string(error_name(data.read<std::uint8_t>()));
    case cell_flag:
    case formula_flag:
        return data.read<std::uint8_t>() != 0;
    case cell_text:
    case formula_text:
        return read_text(data);
    case cell_rich_text:
        return read_rich_text(data);
    case cell_shared_text:
        return m_shared_strings.at(data.read<std::uint32_t>());
    default:
        return {};
    }
}

Result<Rows> Xlsb::read_cells(const std::string& part)
{
    const std::string sheet = TRY(m_package.read(part));
    RecordReader records(sheet);
    // Everything ahead of the cells, such as column widths, is passed over.
    auto record = records.next();
    while (record && record->type != sheet_data)
        record = records.next();

    Grid grid;
    // Cells don't name their row: it holds from one row header to the next.
    std::size_t row = 0;
    std::size_t next_column = 0;
    for (record = records.next(); record && record->type != sheet_data_end; record = records.next()) {
        std::uint32_t type = record->type;
        if (type == row_header) {
            row = record->data.read<std::uint32_t>();
            next_column = 0;
            continue;
        }
        // Records of other kinds may stand between the cells; among the numbers above 18, 62 alone
        // is a cell.
        if (type > next_shared_text && type != cell_rich_text)
            continue;
        // Such a record has no column field, so next_column still holds, one past the previous
        // cell. Taking off 11 gives the plain type: 18 becomes 7, cell_shared_text. In the other
        // branch the column has to be read first, since it stands before the style.
        if (type >= next_blank && type <= next_shared_text)
            type -= next_blank - cell_blank;
        else
            next_column = record->data.read<std::uint32_t>();
        // The style shares its four bytes with flags in the highest one.
        constexpr std::uint32_t style_bits = 0xFFFFFF;
        const std::size_t style = record->data.read<std::uint32_t>() & style_bits;
        const Cell cell = TRY(read_cell(type, record->data, style));
        // Comes before the cell is stored, so that a value made from missing bytes doesn't reach
        // the grid.
        if (record->data.failed())
            return damaged();
        TRY(grid.set(row, next_column, cell));
        // Blank cells move the column on too, or the cells behind them would slip to the left.
        ++next_column;
    }
    // The part ran out before sheet_data_end, so rows may be missing.
    if (!record)
        return damaged();
    return std::move(grid).take_rows();
}

} // namespace

Result<std::unique_ptr<Workbook>> open_xlsb(std::string_view file)
{
    return open_package<Xlsb>(file);
}

} // namespace tendora::hojas
