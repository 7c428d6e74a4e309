/*
 * Reads the till's `users` for the phones, and only the active ones, so whoever is deactivated
 * drops out of the login list and of the lookups by id.
 */
#include "web/datos/usuarios.h"

#include "web/base/textos.h"

namespace tendora::web {

ReadResult<std::vector<LoginUser>> list_login_users(TillReader& till)
{
    const auto read = [](const Row& row) { return LoginUser{row.integer(0), row.text(1), row.text(2)}; };
    return TRY(till.rows("SELECT id, name, pin_hash FROM users WHERE active=1 ORDER BY id", read));
}

ReadResult<std::optional<ActiveUser>> load_active_user(TillReader& till, std::int64_t id)
{
    const auto read = [](const Row& row) {
        return ActiveUser{row.integer(0), row.text(1), row.text(2), role_text(row.text(2), row.integer(3) == 1),
                          row.text(4)};
    };
    // Both queries must give the same five columns in the same order, because `read` takes them by
    // position.
    return TRY(till.maybe_row(till.has_user_male
                                  ? "SELECT id, name, role, male, pin_hash FROM users WHERE id=?1 AND active=1"
                                  : "SELECT id, name, role, 0, pin_hash FROM users WHERE id=?1 AND active=1",
                              read, id));
}

std::vector<std::string> collect_admin_names(std::span<const std::int64_t> ids, TillReader& till)
{
    std::vector<std::string> names;
    // A failed read and an inactive user both end up empty here, so neither stops the loop. A
    // repeated id repeats its name.
    for (const std::int64_t id : ids)
        if (const auto user = load_active_user(till, id).value_or(std::nullopt); user && user->is_admin())
            names.push_back(user->name);
    return names;
}

} // namespace tendora::web
