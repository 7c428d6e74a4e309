#include "servicios/sesion.h"

#include "db/usuarios/usuarios.h"
#include "servicios/lectura.h"
#include "servicios/turno.h"

#include <array>
#include <optional>
#include <utility>

namespace tendora {

namespace {

struct ScreenRule {
    std::string_view name;
    std::optional<Permission> permission; ///< none: everybody may enter
};

/// In the order of `Screen`.
constexpr std::array<ScreenRule, 13> screen_rules{{
    {"Cobrar", {}},
    {"Avisos", {}},
    {"Tickets", {}},
    {"Apartados", {}},
    {"Créditos", {}},
    {"Clientes", {}},
    {"Caja y corte", {}},
    {"Inventario", Permission::Inventory},
    {"Reportes", Permission::Reports},
    {"Usuarios", Permission::Users},
    {"Configuración", {}},
    {"Pagos", Permission::Users},
    {"Papelera", {}},
}};

const ScreenRule& rule_of(Screen screen)
{
    return screen_rules.at(static_cast<std::size_t>(screen));
}

void set_status_line(App& app, std::string text, bool is_error)
{
    app.status = StatusLine{.text = std::move(text), .is_error = is_error};
}

/// Whether somebody would walk away from a shift without its cash cut.
bool cut_is_missing(App& app)
{
    reload_shift(app);
    return app.shift.has_value();
}

} // namespace

User get_acting_user(const App& app)
{
    if (app.temp_auth && app.temp_auth->screen == app.screen)
        return app.temp_auth->admin;
    return app.user.value_or(User{.role = "ninguno", .active = false});
}

std::string_view role_word(const User& user)
{
    if (user.is_admin())
        return user.male ? "Administrador" : "Administradora";
    return user.male ? "Empleado" : "Empleada";
}

std::string_view screen_name(Screen screen)
{
    return rule_of(screen).name;
}

bool may_open(App& app, Screen screen)
{
    const std::optional<Permission> permission = rule_of(screen).permission;
    if (!permission || (app.temp_auth && app.temp_auth->screen == screen))
        return true;
    return app.user && look_up(app, has_permission, *app.user, *permission);
}

void open_screen(App& app, Screen screen)
{
    if (may_open(app, screen))
        go_to_screen(app, screen);
    else
        app.modal = AuthorizationDialog{.target = screen};
}

void go_to_screen(App& app, Screen screen)
{
    if (app.temp_auth && app.temp_auth->screen != screen)
        app.temp_auth.reset();
    app.screen = screen;
}

void request_logout(App& app)
{
    if (cut_is_missing(app))
        app.modal = CutMissingDialog{.closing_app = false};
    else
        reset_session(app);
}

void reset_session(App& app)
{
    app.user.reset();
    app.temp_auth.reset();
    app.locked = false;
    app.login = {};
    app.modal = NoDialog{};
    app.shift_prompt = false;
    app.drawer_confirm.reset();
    app.drawer_reason.reset();
    app.cash.cut = {};
    app.cash.amounts_visible_until.reset();
    app.screen = Screen::Cobrar;
}

bool may_close(App& app)
{
    const bool at_work = app.mode == Mode::Till && !app.db_error && app.user && !app.locked;
    if (!at_work || app.closing || !cut_is_missing(app))
        return true;
    app.modal = CutMissingDialog{.closing_app = true};
    return false;
}

void reload_settings(App& app)
{
    if (auto settings = load_general_settings(app.db, (app.data_dir / "respaldos").string()))
        app.settings = std::move(*settings);
    else
        report_failed_read(app, settings.error());
}

void set_status(App& app, std::string text)
{
    set_status_line(app, std::move(text), false);
}

void set_status_error(App& app, std::string text)
{
    set_status_line(app, std::move(text), true);
}

} // namespace tendora
