/*
 * Keeps the downloaded versions in a vector that is read from a JSON file on construction and
 * written back after each change. The folder's lock is taken before the reading and held as long
 * as the Shelf lives, so two programs can't overwrite each other's changes. The vector runs from
 * the newest version to the oldest, and searches by stage rely on that. Dropping an entry first
 * redirects the fallbacks that named it; saving then deletes executables without an entry.
 */
#include "actualizacion/estante.h"

#include "comun/json.h"
#include "comun/nip.h"
#include "plataforma/carpeta_datos.h"

#include <algorithm>
#include <sys/stat.h>

namespace tendora {

namespace {

namespace fs = std::filesystem;

// Older and newer versions of the program read the same file: its names never change.
constexpr std::string_view state_file = "estado.json";
constexpr std::string_view program_prefix = "tendora-";
// In the order of Stage, since positions are cast to it and back: "en_prueba" at index 1 is
// InTrial.
constexpr std::array<std::string_view, 4> stage_names{"pendiente", "en_prueba", "confirmada", "mala"};

std::optional<Descargada> read_version(const Json& entry)
{
    const auto version = parse_version(text_member(entry, "version").value_or(""));
    const auto stage = std::ranges::find(stage_names, text_member(entry, "estado").value_or(""));
    // An entry that can't be understood is skipped, so it is gone from the file after the next
    // save.
    if (!version || stage == stage_names.end())
        return std::nullopt;
    return Descargada{.version = *version,
                      .notes = text_member(entry, "notas").value_or(""),
                      .sha256 = text_member(entry, "sha256").value_or(""),
                      .stage = static_cast<Stage>(stage - stage_names.begin()),
                      .before = text_member(entry, "anterior").value_or(""),
                      .tried_in = text_member(entry, "encendido").value_or("")};
}

std::vector<Descargada> read_versions(const fs::path& file)
{
    std::vector<Descargada> versions;
    if (const auto entries = parse_json(read_file(file).value_or("")))
        for (const Json& entry : *entries)
            if (auto version = read_version(entry))
                versions.push_back(std::move(*version));
    return versions;
}

std::string format_versions(const std::vector<Descargada>& versions)
{
    Json entries = Json::array();
    for (const Descargada& version : versions)
        entries.push_back({{"version", format_version(version.version)},
                           {"notas", version.notes},
                           {"sha256", version.sha256},
                           {"estado", stage_names[static_cast<std::size_t>(version.stage)]},
                           {"anterior", version.before.string()},
                           {"encendido", version.tried_in}});
    return format_json(entries);
}

bool is_same_file(const fs::path& one, const fs::path& other)
{
    std::error_code missing;
    // Equal paths match even when no such file exists, where fs::equivalent reports an error; that
    // call adds different spellings and links of one file.
    return one == other || fs::equivalent(one, other, missing);
}

template <class Test>
Descargada* first_that(std::vector<Descargada>& versions, Test test)
{
    const auto found = std::ranges::find_if(versions, test);
    return found == versions.end() ? nullptr : &*found;
}

} // namespace

Shelf::Shelf(Running running)
    : m_running(std::move(running)), m_folder(m_running.data_dir / updates_folder), m_lock(m_folder),
      m_versions(read_versions(m_folder / state_file))
{
}

Descargada* Shelf::find(const Version& version)
{
    return first_that(m_versions, [&](const Descargada& one) { return one.version == version; });
}

Descargada* Shelf::find_file(const fs::path& program)
{
    return first_that(m_versions, [&](const Descargada& one) { return is_same_file(file_of(one), program); });
}

Descargada* Shelf::own()
{
    return find_file(m_running.program);
}

Descargada* Shelf::newest(Stage stage)
{
    // The first match is the newest only because the vector is sorted downwards.
    return first_that(m_versions, [&](const Descargada& one) { return one.stage == stage; });
}

Descargada* Shelf::newest_sound(Stage stage, const Version& floor)
{
    // Each pass either returns or removes the entry it looked at, so the loop ends.
    for (Descargada* found; (found = newest(stage)) && found->version > floor; forget(found->version))
        if (is_sound(*found))
            return found;
    return nullptr;
}

Version Shelf::running_version()
{
    const Descargada* const downloaded = own();
    return downloaded ? downloaded->version : m_running.version;
}

fs::path Shelf::file_of(const Descargada& version) const
{
    // Version 1.10 gives "tendora-1.10.0".
    return m_folder / (std::string(program_prefix) + format_version(version.version));
}

bool Shelf::is_sound(const Descargada& version) const
{
    // Reads and hashes the whole file on each call; one that can't be read is not sound.
    const auto program = read_file(file_of(version));
    return program && sha256_hex(*program) == version.sha256;
}

Result<void> Shelf::add(Descargada version, std::string_view program)
{
    const fs::path file = file_of(version);
    // Written before it is listed: if the program dies in between, the file has no entry and a
    // later save deletes it.
    TRY(write_file(file, program));
    if (::chmod(file.c_str(), 0755) != 0)
        return file_error(errno);
    // Must come before push_back, or the new version, which is Pending as well, would be dropped
    // too.
    drop([](const Descargada& one) { return one.stage == Stage::Pending; });
    m_versions.push_back(std::move(version));
    std::ranges::sort(m_versions, std::greater{}, &Descargada::version);
    return save();
}

Result<void> Shelf::set_stage(Descargada& version, Stage stage)
{
    // If saving fails, the change stays in memory; begin_trial undoes it for that reason.
    version.stage = stage;
    return save();
}

Result<void> Shelf::confirm(Descargada& version)
{
    // Copied because `version` refers into the vector, whose elements move when drop erases some.
    const Version confirmed = version.version;
    // Looked up before the stage changes, or the version would find itself. With 3 and 2
    // confirmed, confirming 6 keeps 3 and drops 2; with none confirmed, every older version goes.
    const Descargada* const last = newest(Stage::Confirmed);
    const Version kept = last ? last->version : confirmed;
    version.stage = Stage::Confirmed;
    drop([&](const Descargada& one) { return one.version < confirmed && one.version != kept; });
    return save();
}

// Taken by value: callers pass the version of the very entry that is erased here.
void Shelf::forget(Version version)
{
    drop([&](const Descargada& one) { return one.version == version; });
    (void)save(); // if it stays listed, it fails the same check the next time
}

/// Whoever would have fallen back to one of them now falls back further.
void Shelf::drop(const std::function<bool(const Descargada&)>& is_dropped)
{
    // If 3 falls back to 2 and 2 to the installed program, dropping 2 points 3 at the installed
    // program. Going from newest to oldest settles a chain of dropped versions in one pass.
    for (const Descargada& dropped : m_versions)
        for (Descargada& other : m_versions)
            if (is_dropped(dropped) && is_same_file(other.before, file_of(dropped)))
                other.before = dropped.before;
    std::erase_if(m_versions, is_dropped);
}

/// Also clears away the executables that are no longer listed, and what a killed program left half written.
Result<void> Shelf::save()
{
    // Saved before any deletion, so that the state on disk does not list a file just removed.
    TRY(write_file(m_folder / state_file, format_versions(m_versions)));
    for (const std::string& name : list_file_names(m_folder).value_or(std::vector<std::string>{})) {
        const fs::path file = m_folder / name;
        const bool is_ours = name.starts_with(program_prefix) || name.ends_with(".tmp");
        // The running program's file stays even without an entry.
        if (is_ours && !find_file(file) && !is_same_file(file, m_running.program))
            (void)remove_file(file);
    }
    return {};
}

} // namespace tendora
