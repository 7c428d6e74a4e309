/*
 * Records bales bought from suppliers, the instalments paid on them and their deletion, as
 * requested from the admin page. The handlers turn a typed body into a call to the payments layer,
 * and TRY passes a refusal straight back, so a confirmation is written only after the change has
 * succeeded.
 */
#include "db/pagos/pacas.h"

#include "db/caja/alcance.h"
#include "db/reportes/pacas.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

namespace tendora::web_admin {

Answer add_pack(Db& db, const User& user, const PacaD& body)
{
    // The amount paid may be lower than the price: with 300,000 and 100,000, the bale is listed as
    // owing 200,000.
    const PackPurchase purchase{
        .day = body.dia,
        .price = body.total,
        .paid = body.pagado,
        .note = body.nota,
        .supplier = body.proveedor,
        .pieces = body.piezas,
        .source = body.origen,
    };
    TRY(buy_pack_from_supplier(db, user, purchase));
    return done("Paca registrada.");
}

Answer add_pack_instalment(Db& db, const User& user, const AbonoPaca& body)
{
    TRY(pay_pack_instalment(db, user, body.id, body.monto, body.origen));
    return done(fmt::format("Abono de {} registrado.", format_money(body.monto)));
}

Answer remove_pack(Db& db, const User& user, const SoloId& body)
{
    // Asked before the deletion, while the bale can still be looked up by its id. A text that
    // isn't empty takes the place of the usual confirmation.
    const std::string kept = TRY(describe_kept_withdrawal(db, body.id));
    TRY(delete_pack(db, user, body.id));
    return done(kept.empty() ? "Paca borrada. Puedes recuperarla desde la papelera de la caja." : kept);
}

} // namespace tendora::web_admin
