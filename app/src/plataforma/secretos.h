/// Secrets that must be kept in a file. They are sealed under a key that only this user can read and that lies
/// outside the data folder: a copy of that folder gives nothing away.
#pragma once

#include "comun/error.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

/// A text without blanks, quotes or line breaks. The first call makes the user's key.
Result<std::string> seal_secret(std::string_view secret);

bool is_sealed_secret(std::string_view text); ///< by its form alone

/// None when it was sealed by another user or on another computer, or was changed since.
std::optional<std::string> unseal_secret(std::string_view sealed);

} // namespace tendora
