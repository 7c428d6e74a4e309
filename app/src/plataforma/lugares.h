/// Where backups can go on this computer, and what those places are called.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

std::optional<std::filesystem::path> find_home_folder();

struct CloudFolderCandidate {
    std::string label;          ///< "OneDrive", "Google Drive" or "Dropbox"
    std::filesystem::path path; ///< a folder of our own inside the service's; it need not exist

    bool operator==(const CloudFolderCandidate&) const = default;
};

/// One for each folder that a cloud service keeps in step. Asks every drive: not for every picture.
std::vector<CloudFolderCandidate> find_cloud_backup_folders();

/// "OneDrive", "Esta computadora", "Unidad KINGSTON" …
std::string describe_backup_place(const std::filesystem::path& folder);

} // namespace tendora
