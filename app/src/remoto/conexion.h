/// The connection file: it makes this computer a second one, and says where the till's page is.
#pragma once

#include "comun/error.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct RemoteConfig {
    std::string url;       ///< with a scheme, without a "/" at the end
    std::string cf_id;     ///< the tunnel's access key; both parts empty when there is none
    std::string cf_secret; ///< in the clear here, sealed in the file

    bool operator==(const RemoteConfig&) const = default;
};

/// None without a readable file that holds an address. A secret that another user or computer sealed reads as
/// empty.
std::optional<RemoteConfig> read_remote_config(const std::filesystem::path& data_folder);

/// Takes the address and the key as they were typed.
Result<void> write_remote_config(const std::filesystem::path& data_folder, const RemoteConfig& typed);

std::string clean_key_value(std::string_view pasted); ///< without the label, blanks and quotes pasted with it

} // namespace tendora
