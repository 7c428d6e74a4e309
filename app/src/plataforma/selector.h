/// Choosing a file, to open or to save, in the desktop's own chooser: kdialog, zenity or yad, whichever is there.
#pragma once

#include "comun/error.h"
#include "comun/tarea.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

struct FileQuestion {
    enum Purpose { Open, Save }; ///< whoever saves asks before replacing a file: not every chooser does

    Purpose purpose = Open;
    std::string title;
    std::filesystem::path folder{};        ///< where it starts; empty: anywhere
    std::string name{};                    ///< proposed, for saving
    std::string filter_name{};             ///< "Excel"
    std::vector<std::string> extensions{}; ///< "xlsx"; none: every file
};

/// No path: the user cancelled. An error: there is no chooser, or it failed.
using ChosenFile = Result<std::optional<std::filesystem::path>>;

/// An open chooser. The window lives on meanwhile; dropping this closes the chooser, as does the program's end.
class FileDialog {
public:
    /// `wake` is called from another thread when the answer lies ready. For the window's thread only.
    FileDialog(const FileQuestion& question, std::function<void()> wake);

    std::optional<ChosenFile> poll() { return m_answer.poll(); } ///< the answer, once

private:
    struct Process;
    std::shared_ptr<Process> m_process;
    Task<ChosenFile> m_answer;
};

/// Answers instead, at once, until the next call with nothing.
void set_file_dialog_for_tests(std::function<ChosenFile(const FileQuestion&)> stand_in);

} // namespace tendora
