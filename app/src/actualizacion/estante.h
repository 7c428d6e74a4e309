/// The folder "actualizaciones": an executable for each downloaded version, and one file that tells how far each
/// has come.
#pragma once

#include "actualizacion/version.h"
#include "comun/archivos.h"

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace tendora {

enum class Stage {
    Pending,   ///< the next start tries it
    InTrial,   ///< it was started and has not proved itself yet
    Confirmed, ///< it has run on the shop's data
    Bad,       ///< it failed its trial: never fetched or started again
};

/// A version that was downloaded and verified.
struct Descargada {
    Version version;
    std::string notes;
    std::string sha256;
    Stage stage = Stage::Pending;
    std::filesystem::path before; ///< the executable to fall back to
    std::string tried_in;         ///< the computer's run in which its trial began (relevo.cpp)
};

/// The program that is running.
struct Running {
    std::filesystem::path data_dir;
    std::filesystem::path program;
    Version version; ///< as built
};

/// While one lives, other threads and programs wait for theirs. A state file that can't be read holds no version.
class Shelf {
public:
    explicit Shelf(Running running);

    // What these give is valid until a version is added or forgotten. Null: there is none.
    Descargada* find(const Version& version);
    Descargada* find_file(const std::filesystem::path& program);
    Descargada* own(); ///< the one that is running
    Descargada* newest(Stage stage);
    /// The newest of that stage above `floor` whose file is still what was signed. Those that aren't are forgotten.
    Descargada* newest_sound(Stage stage, const Version& floor);

    /// A downloaded program counts as the version it was published as, whatever it was built as.
    Version running_version();

    std::filesystem::path file_of(const Descargada& version) const;
    bool is_sound(const Descargada& version) const;

    /// In place of an older pending one.
    Result<void> add(Descargada version, std::string_view program);
    Result<void> set_stage(Descargada& version, Stage stage);
    /// Of the older versions only the newest confirmed one stays.
    Result<void> confirm(Descargada& version);
    /// Deletes it, so that it is fetched again.
    void forget(Version version);

private:
    void drop(const std::function<bool(const Descargada&)>& is_dropped);
    Result<void> save();

    Running m_running;
    std::filesystem::path m_folder;
    FolderLock m_lock;
    std::vector<Descargada> m_versions; ///< the newest first
};

} // namespace tendora
