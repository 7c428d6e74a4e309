/*
 * Takes a named stream out of a compound file held in memory by following chains of sector
 * numbers. CompoundFile::open reads the header, then the sector table, then the directory through
 * that table, and last the small sectors, which lie in a stream of their own; each step needs the
 * one before. Only after it has succeeded may a stream be read, since find uses the first entry
 * without a check. Reading looks up the names in turn and picks the kind of sector by the stream's
 * size. Chains and trees come from the file and may run in circles, so the walks through them are
 * bounded.
 */
#include "comun/hojas/ole.h"

#include "comun/hojas/binario.h"
#include "comun/hojas/celda.h"
#include "comun/texto.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace tendora::hojas {
namespace {

constexpr std::string_view signature = "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1";
constexpr std::size_t header_size = 512;
constexpr std::size_t entry_size = 128;
constexpr std::uint32_t no_entry = 0xFFFFFFFF;
constexpr std::uint32_t first_mark = 0xFFFFFFFA; ///< from here on, a sector number is a mark: end of chain, free …

// `left`, `right` and `child` are positions in the directory. `first_sector` counts in small or in
// normal sectors, depending on `size`.
struct Entry {
    std::string name;
    bool is_stream = false;
    std::uint32_t left = no_entry;
    std::uint32_t right = no_entry;
    std::uint32_t child = no_entry;
    std::uint32_t first_sector = 0;
    std::uint32_t size = 0;
};

Entry parse_entry(std::string_view bytes)
{
    constexpr std::size_t name_size = 64;
    constexpr std::uint8_t stream_type = 2;
    Entry entry;
    ByteReader reader(bytes);
    const std::string_view name = reader.take(name_size);
    const std::size_t used = std::min<std::size_t>(reader.read<std::uint16_t>(), name_size);
    // The stored length is in bytes and includes the closing zero of two bytes: "Book" has 10, of
    // which 8 are kept.
    entry.name = to_lower(utf16_to_utf8(name.substr(0, used > 2 ? used - 2 : 0)));
    entry.is_stream = reader.read<std::uint8_t>() == stream_type;
    reader.skip(1);
    entry.left = reader.read<std::uint32_t>();
    entry.right = reader.read<std::uint32_t>();
    entry.child = reader.read<std::uint32_t>();
    reader.skip(36); // class, flags, times
    entry.first_sector = reader.read<std::uint32_t>();
    entry.size = reader.read<std::uint32_t>();
    return entry;
}

/// Sectors of one size and the table that chains them.
struct Sectors {
    std::string_view bytes;
    std::size_t size = 0;
    std::vector<std::uint32_t> next;

    /// The last sector of a file may be cut short.
    std::string_view at(std::uint32_t sector) const
    {
        const std::size_t start = sector * size;
        return start < bytes.size() ? bytes.substr(start, size) : std::string_view();
    }

    /// Nothing if the chain runs in circles or out of the file.
    std::optional<std::string> read_chain(std::uint32_t sector) const
    {
        std::string content;
        // A chain that begins with a mark is empty, which is not a failure.
        while (sector < first_mark) {
            // Content longer than all the bytes there are means that some sector came up twice, so
            // the chain is a circle.
            if (sector >= next.size() || at(sector).empty() || content.size() > bytes.size())
                return std::nullopt;
            content += at(sector);
            sector = next[sector];
        }
        return content;
    }
};

void append_numbers(std::vector<std::uint32_t>& numbers, std::string_view bytes)
{
    // A remainder of fewer than four bytes is left out.
    for (ByteReader reader(bytes); reader.rest().size() >= sizeof(std::uint32_t);)
        numbers.push_back(reader.read<std::uint32_t>());
}

class CompoundFile {
public:
    Result<void> open(std::string_view file);
    Result<std::string> read(std::initializer_list<std::string_view> names) const;

private:
    void read_sector_table(ByteReader& header, std::uint32_t extension);
    const Entry* find(std::string_view name) const;
    std::optional<std::string> read(const Entry& entry) const;

    Sectors m_sectors;
    std::string m_small_stream_bytes;
    Sectors m_small_sectors;
    std::size_t m_small_limit = 0;
    std::vector<Entry> m_entries;
};

/// The table's own sectors are listed at the end of the header, and further ones in a chain of extensions.
void CompoundFile::read_sector_table(ByteReader& header, std::uint32_t extension)
{
    // One more than the whole sectors, for a last one that is cut short. It bounds both loops
    // below, however many numbers a damaged file lists.
    const std::size_t sector_count = m_sectors.bytes.size() / m_sectors.size + 1;
    std::vector<std::uint32_t> table_sectors;
    // The reader stands at byte 76 of the header by now, so 436 bytes remain, which are 109 sector
    // numbers.
    append_numbers(table_sectors, header.rest());
    while (extension < first_mark && table_sectors.size() < sector_count) {
        append_numbers(table_sectors, m_sectors.at(extension));
        if (m_sectors.at(extension).size() < m_sectors.size)
            break;
        // The last number of an extension is no table sector but leads to the next extension. With
        // sectors of 512 bytes that makes 127 table sectors and one link, so the link has to come
        // off the list again.
        extension = table_sectors.back();
        table_sectors.pop_back();
    }
    for (const std::uint32_t sector : table_sectors)
        if (sector < first_mark && m_sectors.next.size() < sector_count)
            append_numbers(m_sectors.next, m_sectors.at(sector));
}

Result<void> CompoundFile::open(std::string_view file)
{
    if (file.size() < header_size || !file.starts_with(signature))
        return damaged();
    ByteReader header(file.substr(0, header_size));
    header.skip(30);
    const auto sector_bits = header.read<std::uint16_t>();
    const auto small_sector_bits = header.read<std::uint16_t>();
    // Allows sectors of 512 to 4096 bytes, and small ones from 64 bytes up to half a normal
    // sector.
    if (sector_bits < 9 || sector_bits > 12 || small_sector_bits < 6 || small_sector_bits >= sector_bits)
        return damaged();
    header.skip(14);
    const auto directory = header.read<std::uint32_t>();
    header.skip(4);
    m_small_limit = header.read<std::uint32_t>();
    const auto small_table = header.read<std::uint32_t>();
    header.skip(4);
    const auto table_extension = header.read<std::uint32_t>();
    header.skip(4);

    m_sectors.size = std::size_t{1} << sector_bits;
    // Sector 0 is the one behind the header. With sectors of 4096 bytes it starts at byte 4096,
    // although only 512 bytes of the header are read.
    m_sectors.bytes = file.substr(std::min(m_sectors.size, file.size())); // the header fills a sector
    read_sector_table(header, table_extension);

    const auto entries = m_sectors.read_chain(directory);
    if (!entries)
        return damaged();
    // Unused entries are kept too, because the entries refer to one another by position.
    for (std::size_t i = 0; i + entry_size <= entries->size(); i += entry_size)
        m_entries.push_back(parse_entry(std::string_view(*entries).substr(i, entry_size)));
    if (m_entries.empty())
        return damaged();

    // A small table that can't be read is no error yet: the large streams can still be read
    // without it.
    if (const auto table = m_sectors.read_chain(small_table))
        append_numbers(m_small_sectors.next, *table);
    // The first entry is the root, and its stream is the storage for all small sectors.
    m_small_stream_bytes = m_sectors.read_chain(m_entries.front().first_sector).value_or("");
    // A view into the member above, so that string must have its final content first and must not
    // change or move afterwards.
    m_small_sectors.bytes = m_small_stream_bytes;
    m_small_sectors.size = std::size_t{1} << small_sector_bits;
    return {};
}

/// The entries of a folder form a binary tree. Embedded sheets have streams of the same name in other folders.
const Entry* CompoundFile::find(std::string_view name) const
{
    std::vector<std::uint32_t> open = {m_entries.front().child};
    // A tree of n entries has n + 1 empty ends, so a full walk takes at most 2n + 1 steps. A
    // longer one runs in circles and is given up.
    for (std::size_t visited = 0; !open.empty() && visited <= 2 * m_entries.size(); ++visited) {
        const std::uint32_t index = open.back();
        open.pop_back();
        // Also catches no_entry, the mark for an empty branch.
        if (index >= m_entries.size())
            continue;
        const Entry& entry = m_entries[index];
        if (entry.is_stream && entry.name == name)
            return &entry;
        // Both sides are searched, so the result doesn't depend on how the file sorted its names.
        open.push_back(entry.left);
        open.push_back(entry.right);
    }
    return nullptr;
}

std::optional<std::string> CompoundFile::read(const Entry& entry) const
{
    // With a limit of 4096, a stream of 4095 bytes lies in small sectors and one of 4096 in normal
    // ones.
    auto content = (entry.size < m_small_limit ? m_small_sectors : m_sectors).read_chain(entry.first_sector);
    // A chain gives whole sectors: 1000 bytes in sectors of 64 come as 1024, and the last 24 are
    // cut off.
    if (content && content->size() > entry.size)
        content->resize(entry.size);
    return content;
}

Result<std::string> CompoundFile::read(std::initializer_list<std::string_view> names) const
{
    // A stream that is found but can't be read doesn't end the search; the next name gets its
    // turn.
    for (const std::string_view name : names)
        if (const Entry* entry = find(name))
            if (auto content = read(*entry))
                return std::move(*content);
    return damaged();
}

} // namespace

Result<std::string> read_ole_stream(std::string_view file, std::initializer_list<std::string_view> names)
{
    CompoundFile compound_file;
    TRY(compound_file.open(file));
    return compound_file.read(names);
}

} // namespace tendora::hojas
