/*
 * Goes through a fixed list of folders, one level deep, and gathers spreadsheets and Olmeda
 * backups by their paths.
 */
#include "db/importar/buscar.h"

#include "comun/hojas/hojas.h"
#include "db/importar/olmeda.h"

#include <set>

namespace tendora {
namespace {

using std::filesystem::path;

std::vector<path> searched_folders(const path& home, const path& disk_root)
{
    const path backups = "OlmedaRespaldos";
    std::vector<path> folders = {home / backups, disk_root / backups};
    // Both languages are tried, with and without OneDrive, each folder along with its backup
    // folder: 6 x 2 x 2 = 24, plus the two above.
    for (const char* name : {"Desktop", "Escritorio", "Downloads", "Descargas", "Documents", "Documentos"})
        for (const path& folder : {home / name, home / "OneDrive" / name})
            folders.insert(folders.end(), {folder, folder / backups});
    return folders;
}

} // namespace

std::vector<path> find_import_files(const std::optional<path>& home, const path& disk_root)
{
    if (!home)
        return {};
    // The set sorts the paths and drops repetitions, as when `home` and `disk_root` are the same
    // folder.
    std::set<path> found;
    for (const path& folder : searched_folders(*home, disk_root)) {
        std::error_code error;
        // With the error code, a folder that is missing or cannot be read ends the loop instead of
        // throwing.
        for (std::filesystem::directory_iterator entry(folder, error), end; entry != end; entry.increment(error))
            if (has_spreadsheet_extension(entry->path()) || is_olmeda_backup(entry->path()))
                found.insert(entry->path());
    }
    return {found.begin(), found.end()};
}

} // namespace tendora
