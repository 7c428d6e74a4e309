/*
 * Turns the state of the phones' page into a label for the top bar. describe_page asks the hub and
 * decides between no label, a failure and an address, in full or hidden. The caller measures the
 * label, may shorten it, and hands it to draw_page_label, which notes whether the pointer is on
 * it. The address, the time it appeared and that note stay in App from one picture to the next.
 */
#include "app/celular.h"

#include "servicios/escenas.h"
#include "web/avisos/central.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <cerrno>

namespace tendora {
namespace {

constexpr double seconds_in_full = 60;

TextStyle style_of(const PageLabel& page)
{
    return {.pt = 18, .semi = true, .color = page.is_failure ? rgb(255, 190, 180) : rgb(255, 226, 160)};
}

std::string explain_failure(const AppError& error)
{
    if (error.code == EADDRINUSE)
        return "La página del celular no pudo arrancar porque su puerto está ocupado. Casi siempre es porque hay "
               "otra ventana de la caja abierta: ciérrala. Se vuelve a intentar sola cada minuto.";
    std::string text = display_app_error(error);
    // Another sentence follows the reason, so it must end with a full stop.
    if (!text.ends_with('.'))
        text += '.';
    return fmt::format("La página del celular no pudo arrancar: {} Se vuelve a intentar sola cada minuto.", text);
}

} // namespace

std::optional<PageLabel> describe_page(App& app, Ui& ui)
{
    if (!app.notice_hub)
        return std::nullopt;
    const std::optional<std::string> url = web::get_page_url(*app.notice_hub);
    // Forgetting the address here gives it a new minute when it returns, even if it is the same
    // one. Without an error either, the result is empty and no label appears.
    if (!url) {
        app.page_url_shown.reset();
        app.page_url_hovered = false;
        return web::get_page_error(*app.notice_hub).transform([](const AppError& error) {
            return PageLabel{"📱 Celular: no disponible", explain_failure(error), true};
        });
    }
    // The exchange stores the current address and yields the former one; only a difference
    // restarts the minute.
    if (std::exchange(app.page_url_shown, url) != url)
        app.page_url_since = ui.context.now();
    const double left = app.page_url_since + seconds_in_full - ui.context.now();
    if (left > 0)
        ui.context.repaint_after(left);
    return PageLabel{left > 0 || app.page_url_hovered ? fmt::format("📱 Celular: {}", *url) : "📱 Celular",
                     "Escribe esta dirección en el navegador del celular (mismo wifi)."};
}

float page_label_width(Ui& ui, const PageLabel& page)
{
    return ui.measure(page.text, style_of(page)).x;
}

void draw_page_label(App& app, Ui& ui, const PageLabel& page)
{
    const Rect rect = label(ui, page.text, style_of(page)).rect;
    const Response pointer = ui.sense(rect, ui.child("celular"), true, false);
    ui.hint(pointer, page.hint);
    // The text was chosen before the pointer was known, so a change asks for another picture at
    // once.
    if (!page.is_failure && std::exchange(app.page_url_hovered, pointer.hovered) != pointer.hovered)
        ui.context.repaint_after(0);
}

void stage_page_scenes(App& app)
{
    if (!scene_wanted("TENDORA_AVISO"))
        return;
    const std::string url = "https://192.168.1.50:8443";
    app.notice_hub = web::new_notice_hub();
    web::NoticeHub& hub = *app.notice_hub;
    web::set_page_viewers(hub, {"Maite"});
    web::set_page_started(hub, std::filesystem::temp_directory_path() / "tendora_web_muestra", url);
    // At time 0 this leaves -61 + 60 = -1 seconds, so the address is already hidden. It must also
    // count as shown before, or its minute would begin now.
    if (scene_wanted("TENDORA_CELULAR_ESCONDIDO")) {
        app.page_url_shown = url;
        app.page_url_since = -seconds_in_full - 1;
    }
    if (scene_wanted("TENDORA_CELULAR_FALLA")) {
        web::set_page_stopped(hub);
        web::set_page_error(hub, {.text = "No se pudo abrir el puerto 8443", .code = EADDRINUSE});
    }
}

} // namespace tendora
