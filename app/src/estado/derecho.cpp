/*
 * Works out the acting user anew on each call, so an authorization stops counting once another
 * screen is shown.
 */
#include "estado/derecho.h"

#include "db/base/lecturas.h"
#include "db/usuarios/usuarios.h"
#include "estado/app.h"

namespace tendora {

User get_acting_user(const App& app)
{
    if (app.temp_auth && app.temp_auth->screen == app.screen)
        return app.temp_auth->admin;
    return get_logged_in_user(app);
}

User get_logged_in_user(const App& app)
{
    return app.user.value_or(User{.role = "ninguno", .active = false});
}

bool has_right(App& app, Right right)
{
    // No right asked for means yes, without reading the store.
    return !right || remembered(app.db, has_permission, get_acting_user(app), *right).value_or(false);
}

} // namespace tendora
