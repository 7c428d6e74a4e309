/*
 * Prepares the settings screen for pictures, with a chosen tab and, on request, the salary dialog
 * of the first paid employee.
 */
#include "servicios/escenas.h"

#include "config/pantalla.h"
#include "config/sueldos.h"
#include "estado/config.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "servicios/sueldo.h"

#include <algorithm>

namespace tendora {

void stage_settings_scenes(App& app)
{
    // The number is capped, so one that is too large lands on Bitacora and not outside the enum.
    if (const std::optional<std::size_t> tab = wanted_tab())
        app.config.settings_tab =
            static_cast<SettingsTab>(std::min(*tab, static_cast<std::size_t>(SettingsTab::Bitacora)));
    if (const auto& staff = look_up_quietly(app, list_paid_staff);
        scene_wanted("TENDORA_SUELDO") && !staff.empty()) {
        // A copy is changed and saved before the dialog opens with it.
        PayProfileRow by_the_day = staff.front().profile;
        by_the_day.frequency = "diaria";
        (void)save_pay_profile(app.db, get_acting_user(app), by_the_day);
        open_salary_dialog(app, make_salary_editor(staff.front().user.name, by_the_day));
    }
}

} // namespace tendora
