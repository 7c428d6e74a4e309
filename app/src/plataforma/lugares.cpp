/*
 * Collects the folders of cloud services from environment variables, the home folder and the
 * removable drives, and finds a name for a backup folder. add_cloud_candidate() filters each find,
 * so the order of asking decides the order of the list and which of two equal finds stays. Naming
 * goes by the text of the path and the drives mounted now, and does not ask whether the folder
 * exists.
 */
#include "plataforma/lugares.h"

#include "comun/texto.h"
#include "plataforma/maquina.h"

#include <fmt/format.h>

#include <algorithm>
#include <string_view>

namespace tendora {
namespace {

namespace fs = std::filesystem;

// Compares text only, without asking the disk. From "/media/KINGSTON" to "/media/KINGSTON2" the
// way is "../KINGSTON2", so that is outside; the folder itself gives "." and is inside.
bool lies_in(const fs::path& path, const fs::path& folder)
{
    const fs::path relative = path.lexically_relative(folder);
    return !relative.empty() && *relative.begin() != "..";
}

void add_cloud_candidate(std::vector<CloudFolderCandidate>& list, std::string label, const fs::path& service_folder)
{
    std::error_code unreadable;
    // A known path lies one level inside its service's folder, so finding one there means that
    // this folder is already listed.
    const auto is_inside = [&](const CloudFolderCandidate& known) { return lies_in(known.path, service_folder); };
    if (is_valid_utf8(service_folder.string()) && fs::is_directory(service_folder, unreadable) &&
        std::ranges::none_of(list, is_inside))
        list.push_back({std::move(label), service_folder / "Tendora - respaldos"});
}

} // namespace

std::optional<fs::path> find_home_folder()
{
    return environment_variable("USERPROFILE").or_else([] { return environment_variable("HOME"); });
}

std::vector<CloudFolderCandidate> find_cloud_backup_folders()
{
    std::vector<CloudFolderCandidate> list;
    for (const char* variable : {"OneDriveConsumer", "OneDriveCommercial", "OneDrive"})
        if (const auto folder = environment_variable(variable); folder && !trim(*folder).empty())
            add_cloud_candidate(list, "OneDrive", *folder);
    if (const auto home = find_home_folder()) {
        add_cloud_candidate(list, "OneDrive", *home / "OneDrive");
        add_cloud_candidate(list, "Google Drive", *home / "Google Drive");
        add_cloud_candidate(list, "Google Drive", *home / "Mi unidad");
        add_cloud_candidate(list, "Dropbox", *home / "Dropbox");
    }
    for (const fs::path& drive : list_removable_drives())
        for (const char* name : {"Mi unidad", "My Drive"})
            add_cloud_candidate(list, "Google Drive", drive / name);
    return list;
}

std::string describe_backup_place(const fs::path& folder)
{
    constexpr std::pair<std::string_view, std::string_view> services[] = {
        {"onedrive", "OneDrive"},         {"mi unidad", "Google Drive"}, {"my drive", "Google Drive"},
        {"google drive", "Google Drive"}, {"dropbox", "Dropbox"},
    };
    const std::string text = to_valid_utf8(folder.string());
    const std::string lower = to_lower(text);
    // Services come before drives: "Mi unidad" on a stick is Google Drive, not the stick's name.
    for (const auto& [word, label] : services)
        if (lower.contains(word))
            return std::string(label);
    if (text.starts_with("\\\\"))
        return "Otra computadora";
    for (const fs::path& drive : list_removable_drives())
        if (lies_in(folder, drive))
            return "Unidad " + to_valid_utf8(drive.filename().string());
    // A path such as "e:\Respaldos" is not absolute on Linux, so its first letter names the drive.
    const std::string letter = to_upper(first_characters(text, 1));
    if (text.empty() || folder.is_absolute() || letter == "C")
        return "Esta computadora";
    return fmt::format("Unidad {}:", letter);
}

} // namespace tendora
