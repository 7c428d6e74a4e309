/*
 * Decides whether a user may do something: administrators always may, and an employee only when a
 * shop setting for it is on. One table gives each permission both that setting and the words of
 * its refusal, so the yes-or-no answer and the error come from the same rule. The check of an
 * earlier approval works differently: it reads the approver from the database again, because the
 * User it is handed may be out of date.
 */
#include "db/base/ajustes.h"
#include "db/usuarios/usuarios.h"

namespace tendora {

namespace {

struct PermissionRule {
    std::string_view action;  ///< follows "No tienes permiso para"
    std::string_view setting; ///< lets employees do it when it is on; none: never
};

PermissionRule rule_of(Permission permission)
{
    switch (permission) {
    case Permission::Inventory:
        return {"cambiar el inventario, las categorías o los precios", {}};
    case Permission::Users:
        return {"administrar usuarios", {}};
    case Permission::Settings:
        return {"cambiar la configuración", {}};
    case Permission::Discounts:
        return {"dar descuentos", "perm_discounts"};
    case Permission::Cancellations:
        return {"cancelar ventas o hacer cambios", "perm_cancel"};
    case Permission::Reports:
        return {"ver reportes", "perm_reports"};
    case Permission::CancelLayaways:
        return {"cancelar apartados", {}};
    case Permission::CreditLimits:
        return {"pasar o cambiar el límite de crédito", {}};
    }
    return {};
}

} // namespace

YesOrNo has_permission(Db& db, const User& user, Permission permission)
{
    if (user.is_admin())
        return true;
    const std::string_view setting = rule_of(permission).setting;
    // Without a setting, as for Users or Inventory, an employee is refused before any setting is
    // read.
    if (setting.empty())
        return false;
    return is_setting_on(db, setting);
}

Result<void> require_permission(Db& db, const User& user, Permission permission)
{
    if (!TRY(has_permission(db, user, permission)))
        return forbidden(std::string(rule_of(permission).action));
    return {};
}

Result<void> check_still_admin(Db& db, const User& approver)
{
    const auto user = TRY(find_user(db, approver.id));
    // An approver who was deleted, deactivated or demoted since is refused alike.
    if (!user || !user->active || !user->is_admin())
        return invalid("Quien autorizó ya no es de administración.");
    return {};
}

} // namespace tendora
