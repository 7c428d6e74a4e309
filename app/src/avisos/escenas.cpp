/*
 * Fills the notice hub and the notice dialog with made-up content when the scene TENDORA_AVISO is
 * wanted, and does nothing without a hub.
 */
#include "servicios/escenas.h"

#include "avisos/pantalla.h"
#include "comun/fechas.h"
#include "estado/avisos.h"
#include "web/avisos/central.h"

#include <fmt/format.h>

namespace tendora {
namespace {

DateTime minutes_ago(int minutes)
{
    constexpr int day = 24 * 60;
    const DateTime now = local_now();
    // The added day keeps the number positive for up to a day back. At 00:05, 14 minutes ago is 5
    // - 14 + 1440 = 1431: 1431 / 1440 - 1 gives yesterday, and the rest 23:51.
    const int minute = now.hour * 60 + now.minute - minutes + day;
    return {add_days(now.date, minute / day - 1), minute % day / 60, minute % 60, now.second};
}

web::Notice make_demo_notice(std::int64_t id, int minutes, std::string text)
{
    return {.id = id,
            .hora = fmt::format("hace {} min", minutes),
            .de = "Ivet",
            .texto = std::move(text),
            .en = to_stored_timestamp(minutes_ago(minutes)),
            .vencida = minutes >= web::overdue_minutes};
}

} // namespace

void stage_alerts_scenes(App& app)
{
    if (!scene_wanted("TENDORA_AVISO") || !app.notice_hub)
        return;
    if (scene_wanted("TENDORA_AVISO_VENCIDO"))
        web::set_notices(*app.notice_hub, {make_demo_notice(2, 2, "Vino el proveedor de ropa"),
                                           make_demo_notice(1, 14, "Se acabaron las bolsas grandes")});
    // When a certain screen is wanted the dialog stays closed, so that it doesn't cover it.
    app.alerts.notice_dialog_open = !wanted_screen();
    app.alerts.notice_text = "Se acabaron las bolsas medianas";
}

} // namespace tendora
