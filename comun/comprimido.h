/// ZIP archives in memory, unpacked one entry at a time and within a limit.
#pragma once

#include <cstddef>
#include <expected>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct zip;

namespace tendora {

class ZipArchive {
public:
    enum class Failure {
        Unreadable, ///< damaged, encrypted, or packed in an unknown way
        TooLarge,
    };

    /// Nothing when the bytes are no archive. They must outlive it.
    static std::optional<ZipArchive> open(std::string_view bytes);

    std::size_t entry_count() const;

    /// With "/" between its folders, also where the archive has "\". A folder's name ends with it.
    std::string name(std::size_t entry) const;

    std::expected<std::string, Failure> unpack(std::size_t entry, std::size_t most_bytes);

private:
    struct Close {
        void operator()(zip* archive) const;
    };

    explicit ZipArchive(zip* archive) : m_archive(archive) {}

    std::unique_ptr<zip, Close> m_archive;
};

} // namespace tendora
