#include "db/pagos/reglas.h"

#include "comun/origen_dinero.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"

namespace tendora {

Result<void> require_payments_admin(const User& user)
{
    if (!user.is_admin() || !user.active)
        return invalid("Solo administración puede ver y hacer pagos.");
    return {};
}

Result<User> get_payee(Db& db, Id user_id)
{
    auto user = TRY(find_user(db, user_id));
    if (!user)
        return not_found("la persona");
    return std::move(*user);
}

Result<std::optional<Id>> require_open_shift_for_cash(Db& db, const User& user, std::string_view source,
                                                      Cents amount, std::string_view note)
{
    if (source != drawer_source)
        return std::nullopt;
    const auto shift = TRY(get_open_shift(db));
    if (!shift)
        return invalid("Para sacar el dinero de la caja tiene que haber un turno abierto.");
    return insert_withdrawal(db, user, shift->id, amount, note);
}

} // namespace tendora
