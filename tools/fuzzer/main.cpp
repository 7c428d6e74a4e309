/// Feeds the readers of foreign files and the import with damaged ones. Started by tools/fuzz, which names the
/// target in TENDORA_FUZZ.
#include "comun/comprimido.h"
#include "comun/fechas.h"
#include "comun/hojas/delimitado.h"
#include "comun/hojas/libro.h"
#include "db/base/abrir.h"
#include "db/importar/olmeda.h"
#include "pruebas/mundo/comprimido.h"
#include "tools/fuzzer/exigir.h"

#include <cstdint>
#include <cstdlib>
#include <random>

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t max_size);

namespace {

using namespace tendora;

const std::string target = std::getenv("TENDORA_FUZZ");

ImportSheet read_delimited_text(std::string_view file)
{
    const std::string text = hojas::decode_text(file, hojas::Alphabet::Windows1252);
    return hojas::parse_delimited_text(text, hojas::detect_delimiter(text));
}

void read_workbook(std::string_view file)
{
    const auto open = target == "xlsx"   ? hojas::open_xlsx
                      : target == "xlsb" ? hojas::open_xlsb
                      : target == "xls"  ? hojas::open_xls
                                         : hojas::open_ods;
    const auto workbook = open(file);
    for (std::size_t sheet = 0; workbook && sheet < (*workbook)->sheet_count(); ++sheet)
        (void)(*workbook)->read_sheet(sheet);
}

void read_backup(std::string_view file)
{
    if (const auto dump = read_olmeda_container(file))
        (void)map_olmeda_tables(parse_sql_dump(*dump));
}

/// Whatever its cells hold, a sheet fails only for a missing column, and the second time it adds nothing.
void import_twice(const ImportSheet& sheet)
{
    static Db db = open_memory_database().value();
    const User admin{.id = 1, .role = "admin"};
    set_clock_for_tests(DateTime{{2026, 3, 5}});
    for (const ImportKind kind :
         {ImportKind::Detect, ImportKind::Customers, ImportKind::Layaways, ImportKind::Catalogue}) {
        if (const auto first = import_sheet_rows(db, admin, sheet, kind); !first) {
            require(sheet.empty() || first.error().text.starts_with("No encontré"), first.error().text);
            continue;
        }
        const auto second = import_sheet_rows(db, admin, sheet, kind);
        require(second && second->created == 0 && second->updated == 0, "the second import added something");
    }
    db.run_batch("DELETE FROM customers; DELETE FROM layaways; DELETE FROM layaway_items; DELETE FROM categories;"
                 "DELETE FROM stock_entries; DELETE FROM audit")
        .value();
}

/// The readers open no other entries, and damage to them would be lost time.
bool is_read(std::string_view entry)
{
    return target == "olm" || entry == "content.xml" || entry.ends_with(".rels") ||
           (entry.starts_with("xl/") && !entry.contains("theme"));
}

std::vector<ZipEntry> unpack(std::string_view file)
{
    std::vector<ZipEntry> entries;
    auto archive = ZipArchive::open(file);
    for (std::size_t entry = 0; archive && entry < archive->entry_count(); ++entry)
        if (auto content = archive->unpack(entry, 1 << 20); content && is_read(archive->name(entry)))
            entries.push_back({archive->name(entry), std::move(*content)});
    return entries;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    const std::string_view file(reinterpret_cast<const char*>(data), size);
    if (target == "csv")
        read_delimited_text(file);
    else if (target == "txt")
        import_twice(read_delimited_text(file));
    else if (target == "sql" || target == "olm")
        read_backup(file);
    else
        read_workbook(file);
    return 0;
}

/// Damages what is packed in an archive, which checksums would otherwise keep from being read at all.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t max_size,
                                               unsigned seed)
{
    std::minstd_rand random(seed);
    const std::string_view file(reinterpret_cast<const char*>(data), size);
    const bool damages_wrapping = random() % (target == "olm" ? 2 : 16) == 0;
    auto entries = file.starts_with("PK") && !damages_wrapping ? unpack(file) : std::vector<ZipEntry>();
    if (!entries.empty()) {
        std::string& content = entries[random() % entries.size()].content;
        const std::size_t old_size = content.size();
        content.resize(old_size + 1000);
        content.resize(LLVMFuzzerMutate(reinterpret_cast<std::uint8_t*>(content.data()), old_size, content.size()));
        if (const std::string packed = make_zip(entries, ZIP_CM_STORE);
            !packed.empty() && packed.size() <= max_size)
            return packed.copy(reinterpret_cast<char*>(data), packed.size());
    }
    return LLVMFuzzerMutate(data, size, max_size);
}
