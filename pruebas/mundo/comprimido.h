/// For tests: ZIP archives made in memory.
#pragma once

#include <zip.h>

#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

namespace tendora {

struct ZipEntry {
    std::string name;
    std::string content;
    bool is_encrypted = false;
};

/// Empty when there is no entry.
inline std::string make_zip(const std::vector<ZipEntry>& entries, zip_int32_t method = ZIP_CM_DEFLATE)
{
    // With no buffer given, libzip allocates one itself and lets it grow as the archive is
    // written.
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    // Closing the archive gives up its reference to the source; this extra one keeps the bytes
    // readable afterwards.
    zip_source_keep(target);
    zip_t* archive = zip_open_from_source(target, ZIP_TRUNCATE, nullptr);
    for (const ZipEntry& entry : entries) {
        // The content is not copied: libzip reads it from `entries` when the archive is closed.
        zip_source_t* content = zip_source_buffer(archive, entry.content.data(), entry.content.size(), 0);
        const zip_int64_t index = zip_file_add(archive, entry.name.c_str(), content, 0);
        // A source that was not added still belongs to the caller. A repeated name ends here, and
        // its entry is left out.
        if (index < 0) {
            zip_source_free(content);
            continue;
        }
        zip_set_file_compression(archive, static_cast<zip_uint64_t>(index), method, 1);
        if (entry.is_encrypted)
            zip_file_set_encryption(archive, static_cast<zip_uint64_t>(index), ZIP_EM_AES_128, "secreto");
    }
    std::string bytes;
    zip_stat_t about;
    // Compression and writing happen in this call. If it fails the archive is still open and must
    // be discarded.
    if (zip_close(archive) != 0) {
        zip_discard(archive);
    } else if (zip_source_stat(target, &about) == 0 && zip_source_open(target) == 0) {
        bytes.resize(about.size);
        zip_source_read(target, bytes.data(), bytes.size());
        zip_source_close(target);
    }
    zip_source_free(target);
    return bytes;
}

/// The archive with another unpacked size written beside its first entry.
inline std::string with_declared_size(std::string archive, std::uint32_t size)
{
    // Counted from the signature of the entry's record in the central directory, so the archive
    // needs at least one entry. The size in the local header stays as it was.
    constexpr std::size_t place_in_directory = 24;
    std::memcpy(archive.data() + archive.find("PK\1\2") + place_in_directory, &size, sizeof(size));
    return archive;
}

} // namespace tendora
