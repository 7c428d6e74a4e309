#include "db/importar/olmeda.h"

#include "comun/archivos.h"
#include "comun/comprimido.h"
#include "comun/hojas/delimitado.h"
#include "comun/texto.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

namespace tendora {
namespace {

constexpr std::size_t largest_entry = std::size_t{1} << 30;

std::string decode(std::string_view dump)
{
    return hojas::decode_text(dump, hojas::Alphabet::Iso8859_1);
}

Result<OlmedaSheets> read_olmeda_sheets(const std::filesystem::path& path)
{
    const auto bytes = read_file(path);
    if (!bytes)
        return invalid(fmt::format("No se pudo abrir el archivo: {}", bytes.error().text));
    const std::string dump = TRY(read_olmeda_container(*bytes));
    return map_olmeda_tables(parse_sql_dump(dump));
}

} // namespace

bool is_olmeda_backup(const std::filesystem::path& path)
{
    return to_lower(path.extension().string()) == ".olm";
}

Result<std::string> import_olmeda_backup(Db& db, const User& user, const std::filesystem::path& path)
{
    TRY(require_permission(db, user, Permission::Settings));
    const OlmedaSheets sheets = TRY(read_olmeda_sheets(path));
    const ImportResult customers = TRY(import_sheet_rows(db, user, sheets.customers, ImportKind::Customers));
    ImportResult layaways;
    if (sheets.layaways.size() > 1)
        layaways = TRY(import_sheet_rows(db, user, sheets.layaways, ImportKind::Layaways));
    return fmt::format("Respaldo de Olmeda. Clientes: {} nuevos, {} con información agregada, {} ya estaban sin "
                       "cambios{}. Apartados pendientes: {} nuevos, {} ya estaban. {}",
                       customers.created, customers.updated, customers.unchanged, count_debts_left_out(customers),
                       layaways.created, layaways.unchanged,
                       describe_doubles(customers.sharing_phone + layaways.sharing_phone));
}

Result<std::string> read_olmeda_container(std::string_view bytes)
{
    if (!bytes.starts_with("PK"))
        return decode(bytes);
    auto archive = ZipArchive::open(bytes);
    if (!archive)
        return invalid("El archivo .olm está dañado (no se pudo abrir).");
    for (std::size_t entry = 0; entry < archive->entry_count(); ++entry) {
        if (archive->name(entry).ends_with('/'))
            continue;
        const auto content = archive->unpack(entry, largest_entry);
        if (content && find_end_of_keyword(*content, "insert into"))
            return decode(*content);
    }
    return invalid("El archivo .olm no trae datos que se puedan leer.");
}

} // namespace tendora
