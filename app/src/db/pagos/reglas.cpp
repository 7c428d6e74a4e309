/*
 * Holds the steps that payments share: checking who makes them, loading who receives them and
 * taking cash from the open shift. Both functions that deal with the drawer look up the shift in
 * the same way, so without an open one each fails with the same message.
 */
#include "db/pagos/reglas.h"

#include "comun/origen_dinero.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"

namespace tendora {
namespace {

Result<Id> find_paying_shift(Db& db)
{
    const auto shift = TRY(get_open_shift(db));
    if (!shift)
        return invalid("Para sacar el dinero de la caja tiene que haber un turno abierto.");
    return shift->id;
}

} // namespace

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
    // Other sources return before the shift is looked up, so they need no open one.
    if (source != drawer_source)
        return std::nullopt;
    const Id shift = TRY(find_paying_shift(db));
    return insert_withdrawal(db, user, shift, amount, note);
}

Result<void> check_drawer_can_pay(Db& db, Cents amount)
{
    const Id shift = TRY(find_paying_shift(db));
    return check_withdrawable(db, shift, amount);
}

} // namespace tendora
