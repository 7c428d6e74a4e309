/*
 * Prepares the payments screen for staged scenes. Each wanted scene sets up its part of the app's
 * state: sample records, an open overtime form, the attendance dialog or a chosen tab. The records
 * come first, because the overtime form needs somebody with a wage to belong to.
 */
#include "servicios/escenas.h"

#include "comun/codigos.h"
#include "db/pagos/horas_extra.h"
#include "db/pagos/nomina.h"
#include "db/pagos/pacas.h"
#include "db/pagos/sueldos.h"
#include "db/usuarios/usuarios.h"
#include "estado/pagos.h"
#include "pagos/horas_extra.h"
#include "pagos/pantalla.h"
#include "servicios/asistencia.h"
#include "servicios/lectura.h"

#include <algorithm>

namespace tendora {
namespace {

std::vector<User> non_admin_users(std::vector<User> users)
{
    std::erase_if(users, [](const User& user) { return user.is_admin(); });
    return users;
}

Result<void> record_sample_payments(Db& db, const User& admin)
{
    // Weekdays count from Monday as 0.
    constexpr int saturday = 5;
    const std::vector<User> staff = non_admin_users(TRY(list_active_staff(db)));
    // A shop with no staff besides admins skips the wages and gets only the two packs; a second
    // employee is optional too.
    if (!staff.empty()) {
        const Id id = staff[0].id;
        TRY(save_pay_profile(db, admin, {id, 2'800'00, 46, "semanal", saturday, true, "2025-03-01"}));
        TRY(add_overtime(db, admin, id, today_text(), 240, 0, "Inventario"));
        // With the 240 minutes above this makes 390. If both days fall in one week and the cap is
        // 540, the card shows its caution, which starts at 378.
        TRY(add_overtime(db, admin, id, date_in_days(-1), 150, 0, ""));
    }
    if (staff.size() > 1) {
        const Id id = staff[1].id;
        TRY(save_pay_profile(db, admin, {id, 2'600'00, 46, "semanal", saturday, false, "2026-06-15"}));
        TRY(add_overtime(db, admin, id, date_in_days(-1), 60, 0, ""));
        // The 150.00 is an agreed price; the 0 in the other entries leaves the price to the law.
        TRY(add_overtime(db, admin, id, date_in_days(-2), 120, 150'00, "Acomodo"));
        // Seven days, both ends included, the last of them a week ago.
        const PayrollPayment wage{.user_id = id,
                                  .kind = PayrollKind::wage,
                                  .period_from = date_in_days(-13),
                                  .period_to = date_in_days(-7),
                                  .base = 2'600'00,
                                  .source = "bolsa"};
        TRY(pay_employee(db, admin, wage));
    }
    TRY(buy_pack_from_supplier(
        db, admin, {date_in_days(-3), 3'200'00, 3'200'00, "Paca de blusas", "Bodega El Puente", 180, "cuenta"}));
    TRY(buy_pack_from_supplier(db, admin,
                               {date_in_days(-10), 2'500'00, 1'000'00, "Chamarras", "Don Efraín", 90, "bolsa"}));
    return {};
}

} // namespace

void stage_payments_scenes(App& app)
{
    // Only while nobody has a wage, so that staging the scene again does not record everything
    // twice.
    if (scene_wanted("TENDORA_PAGOS") && app.user && look_up_quietly(app, list_paid_staff).empty())
        (void)record_sample_payments(app.db, *app.user);
    // Read after the step above, so that wages just recorded count.
    if (const auto& staff = look_up_quietly(app, list_paid_staff);
        scene_wanted("TENDORA_EXTRA") && !staff.empty()) {
        open_overtime_form(app, staff.front().user.id);
        // Three half hours, 90 minutes. The form exists here because the call before has just made
        // it.
        app.payments.overtime_form->half_hours = 3;
    }
    if (scene_wanted("TENDORA_ASISTENCIA"))
        open_attendance_dialog(app, local_today());
    // A tab number above 2 becomes 2, which keeps the cast within 0 to 2.
    if (const std::optional<std::size_t> tab = wanted_tab())
        app.payments.payments_tab = static_cast<PaymentsTab>(std::min<std::size_t>(*tab, 2));
}

} // namespace tendora
