/// What the screen "Configuración" remembers.
#pragma once

#include "comun/tarea.h"
#include "db/base/reglas_ajustes.h"
#include "db/importar/importar.h"
#include "db/respaldos/lista.h"
#include "plataforma/lugares.h"
#include "plataforma/selector.h"

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

enum class SettingsTab { General, Permisos, Categorias, Sueldos, Importar, Respaldos, Bitacora };

/// One batch, whose fields lie on three tabs.
struct SettingsForm {
    bool loaded = false; ///< false: it is filled from the store, and what was typed is lost
    SettingTexts stored;
    SettingTexts typed;
    std::string error;
};

struct PrinterChoices {
    std::optional<Result<std::vector<std::string>>> names; ///< none: to be asked for
    Task<Result<std::vector<std::string>>> asking;
};

struct PageAddressForm {
    std::string stored; ///< empty: the address is found by itself
    std::string typed;
};

struct LettersForm {
    std::map<Id, std::string> typed; ///< only those that were touched
    std::string error;

    std::string new_name;
    std::string new_price;
    std::string new_letter;
    std::string new_error;
};

struct ImportOutcome {
    std::string summary;
    std::string next_step{};
    bool needs_care = false;
    bool is_empty = false; ///< no row of the file was of any use
};

struct ImportForm {
    std::string file;
    std::optional<ImportKind> kind; ///< the user's choice for this file; a wrong one books debts that nobody owes
    std::optional<std::vector<std::filesystem::path>> found; ///< by "Buscar archivos"
    std::optional<FileDialog> chooser;
    Task<Result<ImportOutcome>> importing;
    std::optional<ImportOutcome> outcome;
    std::string error;
};

/// What lies on the disks.
struct BackupSurvey {
    std::vector<CloudFolderCandidate> cloud_folders;
    std::vector<BackupEntry> backups;
};

struct BackupsForm {
    std::optional<BackupSurvey> survey;
    Task<BackupSurvey> surveying;
    std::optional<double> surveyed_at; ///< on the window's clock; none: look again at once

    std::string new_folder;
    std::string folder_error;

    std::optional<std::string> manual_folder; ///< none: not filled in yet
    Task<Result<std::filesystem::path>> copying;
    std::optional<Result<std::filesystem::path>> manual_copy;

    std::optional<FileDialog> chooser;
    std::string restore_error;
};

/// While one of them is there, the till shows nothing else.
struct RestoreState {
    Task<Result<std::filesystem::path>> restoring;
    std::optional<std::filesystem::path> former_data; ///< the copy made before, until the user has read where
    std::optional<std::int64_t> data_number;          ///< of the data that the screens stand for
};

struct SettingsState {
    SettingsTab settings_tab = SettingsTab::General;
    SettingsForm form;
    PrinterChoices printers;
    std::optional<PageAddressForm> page_address; ///< none: not read yet
    LettersForm letters;
    ImportForm import;
    BackupsForm backups;
    RestoreState restore;
    std::optional<GeneralSettings> stored; ///< as last taken over into `App::settings`

    void clear_at_logout()
    {
        form = {};
        printers = {};
        page_address.reset();
        letters = {};
        import = {};
        backups = {};
    }
};

} // namespace tendora
