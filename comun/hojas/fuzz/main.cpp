/// Feeds the workbook readers with damaged files. Started by tools/fuzz-hojas, which names the format in
/// HOJAS_FORMATO.
#include "comun/hojas/delimitado.h"
#include "comun/hojas/libro.h"

#include <zip.h>

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <random>

// Supplied by libFuzzer at link time, which leaves its declaration to the user.
extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t max_size);

namespace {

using namespace tendora;

const std::string format = std::getenv("HOJAS_FORMATO");

void read(std::string_view file)
{
    if (format == "csv") {
        const std::string text = hojas::decode_text(file);
        hojas::parse_delimited_text(text, hojas::detect_delimiter(text));
        return;
    }
    // Names other than these three select the ods reader.
    const auto open = format == "xlsx"   ? hojas::open_xlsx
                      : format == "xlsb" ? hojas::open_xlsb
                      : format == "xls"  ? hojas::open_xls
                                         : hojas::open_ods;
    const auto workbook = open(file);
    // An error result is a normal outcome for a damaged file, so it is ignored; what counts is
    // that reading neither crashes nor hangs.
    if (workbook && (*workbook)->has_sheet())
        (void)(*workbook)->read_first_sheet();
}

struct Part {
    std::string name;
    std::string content;
};

/// The formats' readers open no other parts, and damage to them would be lost time.
bool is_read(std::string_view part)
{
    return part == "content.xml" || part.ends_with(".rels") || (part.starts_with("xl/") && !part.contains("theme"));
}

std::vector<Part> unpack(const std::uint8_t* data, std::size_t size)
{
    std::vector<Part> parts;
    zip_source_t* source = zip_source_buffer_create(data, size, 0, nullptr);
    zip_t* archive = zip_open_from_source(source, ZIP_RDONLY, nullptr);
    if (archive == nullptr) {
        // The archive takes over the source when it opens, so it is freed by hand just on failure.
        zip_source_free(source);
        return parts;
    }
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); ++i) {
        zip_stat_t about;
        zip_file_t* entry = zip_fopen_index(archive, i, 0);
        // The size limit of 1 MiB comes before the allocation, because the size stated in a
        // damaged archive may be huge.
        if (entry != nullptr && zip_stat_index(archive, i, 0, &about) == 0 && about.size < 1 << 20 &&
            is_read(about.name)) {
            Part part{about.name, std::string(about.size, '\0')};
            // An entry that cannot be read in full is left out, and so is missing from the
            // repacked archive.
            if (zip_fread(entry, part.content.data(), about.size) == static_cast<zip_int64_t>(about.size))
                parts.push_back(std::move(part));
        }
        if (entry != nullptr)
            zip_fclose(entry);
    }
    // Closes the archive without writing anything back.
    zip_discard(archive);
    return parts;
}

// Returns the size written to data, or 0 when the archive cannot be built or exceeds max_size.
std::size_t pack(const std::vector<Part>& parts, std::uint8_t* data, std::size_t max_size)
{
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    // Keeps a second reference, since zip_close gives up the archive's own and the result is read
    // from the target afterwards.
    zip_source_keep(target);
    zip_t* archive = zip_open_from_source(target, ZIP_TRUNCATE, nullptr);
    for (const Part& part : parts) {
        // The content is borrowed, not copied, and read in zip_close, so the parts must stay
        // unchanged until then.
        zip_source_t* content = zip_source_buffer(archive, part.content.data(), part.content.size(), 0);
        const zip_int64_t index = zip_file_add(archive, part.name.c_str(), content, 0);
        // Once added, the source belongs to the archive; freeing it then would free it twice.
        if (index < 0)
            zip_source_free(content);
        else
            zip_set_file_compression(archive, index, ZIP_CM_STORE, 0);
    }
    std::size_t size = 0;
    zip_stat_t about;
    // The size is compared before reading, so the copy cannot run past the fuzzer's buffer.
    if (zip_close(archive) == 0 && zip_source_stat(target, &about) == 0 && about.size <= max_size &&
        zip_source_open(target) == 0) {
        size = zip_source_read(target, data, about.size);
        zip_source_close(target);
    }
    zip_source_free(target);
    return size;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    read({reinterpret_cast<const char*>(data), size});
    return 0;
}

/// Damages what is packed in an archive, which checksums would otherwise keep from being read at all.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t max_size,
                                               unsigned seed)
{
    // The choices depend on the seed alone, so the same input and seed pick the same part.
    std::minstd_rand random(seed);
    const bool is_archive = size > 2 && std::memcmp(data, "PK", 2) == 0;
    // About one archive in 16 is mutated as raw bytes, so that the zip structure itself gets
    // damaged as well.
    std::vector<Part> parts = is_archive && random() % 16 != 0 ? unpack(data, size) : std::vector<Part>();
    if (!parts.empty()) {
        std::string& content = parts[random() % parts.size()].content;
        const std::size_t old_size = content.size();
        // The extra 1000 bytes give the mutation room to grow the content; the second resize cuts
        // it to the size it returned.
        content.resize(old_size + 1000);
        content.resize(LLVMFuzzerMutate(reinterpret_cast<std::uint8_t*>(content.data()), old_size, content.size()));
        if (const std::size_t packed_size = pack(parts, data, max_size))
            return packed_size;
    }
    // Also the way out for input that is no archive, has no usable parts or no longer fits after
    // packing.
    return LLVMFuzzerMutate(data, size, max_size);
}
