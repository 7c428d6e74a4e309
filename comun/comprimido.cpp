/*
 * Reads ZIP archives from memory through libzip. Opening wraps the bytes in a source and hands it
 * to an archive, which a smart pointer then owns; entries are addressed by index. Unpacking checks
 * the declared size against the caller's limit, then reads in pieces and holds the entry to that
 * size.
 */
#include "comun/comprimido.h"

#include <zip.h>

#include <algorithm>
#include <array>

namespace tendora {
namespace {

struct CloseEntry {
    void operator()(zip_file_t* entry) const { zip_fclose(entry); }
};

} // namespace

void ZipArchive::Close::operator()(zip* archive) const
{
    // Discarding frees the archive without trying to write anything back.
    zip_discard(archive);
}

std::optional<ZipArchive> ZipArchive::open(std::string_view bytes)
{
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, nullptr);
    if (source == nullptr)
        return std::nullopt;
    zip_t* archive = zip_open_from_source(source, ZIP_RDONLY, nullptr);
    if (archive == nullptr) {
        // A failed open leaves the source with the caller; after a successful one the archive
        // frees it.
        zip_source_free(source);
        return std::nullopt;
    }
    return ZipArchive(archive);
}

std::size_t ZipArchive::entry_count() const
{
    return static_cast<std::size_t>(zip_get_num_entries(m_archive.get(), 0));
}

std::string ZipArchive::name(std::size_t entry) const
{
    // libzip returns null for a name it cannot give, which becomes an empty one here.
    const char* stored = zip_get_name(m_archive.get(), entry, 0);
    std::string name = stored != nullptr ? stored : "";
    std::ranges::replace(name, '\\', '/');
    return name;
}

std::expected<std::string, ZipArchive::Failure> ZipArchive::unpack(std::size_t entry, std::size_t most_bytes)
{
    zip_stat_t declared;
    const std::unique_ptr<zip_file_t, CloseEntry> file(zip_fopen_index(m_archive.get(), entry, 0));
    if (!file || zip_stat_index(m_archive.get(), entry, 0, &declared) != 0)
        return std::unexpected(Failure::Unreadable);
    if (declared.size > most_bytes)
        return std::unexpected(Failure::TooLarge);

    // The declared size may be a lie: memory is taken as the bytes come, and no more of them than it says.
    std::string content;
    std::array<char, 65536> buffer;
    for (;;) {
        const zip_int64_t count = zip_fread(file.get(), buffer.data(), buffer.size());
        if (count == 0)
            return content;
        // An entry that declares 10 bytes and yields 11 is refused before the piece is appended,
        // so the content never outgrows the caller's limit.
        if (count < 0 || content.size() + static_cast<std::size_t>(count) > declared.size)
            return std::unexpected(Failure::Unreadable);
        content.append(buffer.data(), static_cast<std::size_t>(count));
    }
}

} // namespace tendora
