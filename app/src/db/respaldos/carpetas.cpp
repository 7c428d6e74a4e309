/*
 * Checks that a backup folder is given by its whole path, and keeps the store's own folder right
 * in the list of backup folders when the store moves.
 */
#include "db/respaldos/carpetas.h"

#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/respaldos/lista.h"

#include <string>
#include <vector>

namespace tendora {

namespace fs = std::filesystem;

Result<void> check_whole_path(std::string_view folder)
{
    if (fs::path(folder).is_absolute())
        return {};
    return invalid("Escribe la ruta completa de la carpeta, por ejemplo /media/usb/respaldos.");
}

fs::path own_backup_folder(const Db& db)
{
    return fs::path(db.file()).parent_path() / "respaldos";
}

Result<bool> follow_data_folder(Db& db, const fs::path& own_folder)
{
    constexpr std::string_view note = "respaldos_propios";
    const std::string own = to_valid_utf8(own_folder.string());
    const std::string former = TRY(get_setting(db, note));
    if (former == own)
        return false;

    auto tx = TRY(Transaction::begin(db));
    const std::string stored = TRY(get_setting(db, "backup_dirs", ""));
    const std::vector<std::string> listed = split_folders(stored);
    const bool moves = !former.empty() && has_folder(listed, former);
    if (moves) {
        std::vector<std::string> folders;
        // Puts the new path where the former one stood and drops repeats: with /a/respaldos noted,
        // "/b/respaldos;/a/respaldos" becomes "/b/respaldos" alone.
        for (const std::string& folder : listed)
            if (const std::string& present = has_folder({&folder, 1}, former) ? own : folder;
                !has_folder(folders, present))
                folders.push_back(present);
        TRY(set_setting(db, "backup_dirs", join(folders, ";")));
    }
    // Noted even when the list stays as it was, in the same transaction, so that list and note
    // can't disagree after a failure.
    TRY(set_setting(db, note, own));
    TRY(tx.commit());
    return moves;
}

} // namespace tendora
