/// What the screen "Usuarios" remembers.
#pragma once

#include "db/base/tipos.h"
#include "widgets/tabla.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct UserForm {
    User user{.role = "empleada"}; ///< as typed; id 0: a new one
    User stored = user;            ///< as last read
    std::string pin;               ///< empty: it stays
    std::string pin_again;
    bool confirm_delete = false;
    bool just_opened = true; ///< a new user begins with the name
    std::string error;

    static constexpr std::string_view new_one = "el nuevo usuario";

    bool has_unsaved() const { return user != stored || !pin.empty() || !pin_again.empty(); }
};

struct UsersState {
    SortState table_sort;
    std::optional<UserForm> editor;

    void clear_at_logout() { editor.reset(); }
};

} // namespace tendora
