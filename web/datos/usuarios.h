/// The people who log in on a phone are the till's users.
#pragma once

#include "web/datos/lector.h"

namespace tendora::web {

struct LoginUser {
    std::int64_t id = 0;
    std::string name;
    std::string pin_hash;
};

struct ActiveUser {
    std::int64_t id = 0;
    std::string name;
    std::string role;      ///< as stored
    std::string role_text; ///< as shown
    std::string pin_hash;

    bool is_admin() const { return role == "admin"; }
};

ReadResult<std::vector<LoginUser>> list_login_users(TillReader& till); ///< the active ones, by id
ReadResult<std::optional<ActiveUser>> load_active_user(TillReader& till, std::int64_t id);

/// The active administrators among them, in the same order. One who cannot be read is left out.
std::vector<std::string> collect_admin_names(std::span<const std::int64_t> ids, TillReader& till);

} // namespace tendora::web
