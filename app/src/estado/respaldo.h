/// The daily backups that are under way.
#pragma once

#include "comun/tarea.h"

#include <optional>
#include <string>
#include <vector>

namespace tendora {

struct BackupState {
    std::optional<double> last_backup_check; ///< on the window's clock
    std::vector<Task<std::string>> runs;     ///< each answers with the folders that failed
    std::string failures;                    ///< of the last run, until they are shown
    std::string failure_shown_on;            ///< the day
    std::string other_data_shown_on;         ///< the day
};

} // namespace tendora
