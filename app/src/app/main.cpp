/// Tendora, the shop's till.
///
///     tendora                     opens the till
///     tendora --sin-cambiar       the same, without handing over to a downloaded version
///     tendora --screenshot FILE   draws a picture (png or bmp) of an invented shop (see escenas.h) and ends
#include "actualizacion/actualizacion.h"
#include "actualizacion/relevo.h"
#include "app/arranque.h"
#include "app/escenas.h"
#include "app/icono.h"
#include "app/marco.h"
#include "app/pagina.h"
#include "app/salida.h"
#include "comun/archivos.h"
#include "comun/tarea.h"
#include "db/base/lecturas.h"
#include "db/base/vigia.h"
#include "gui/picture.h"
#include "gui/window.h"
#include "plataforma/acceso_directo.h"
#include "plataforma/carpeta_datos.h"
#include "plataforma/reinicio.h"
#include "servicios/respaldo.h"
#include "web/avisos/notas.h"
#include "web_admin/arranque.h"
#include "widgets/galeria.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <malloc.h>
#include <span>

using namespace tendora;

namespace {

int fail(const AppError& error)
{
    fmt::print(stderr, "Error: {}\n", display_app_error(error));
    return EXIT_FAILURE;
}

/// The store opens in a thread of its own, so that the window need not wait for it.
class Starter {
public:
    Starter(const std::filesystem::path& data_dir, bool on_trial)
        : m_running(this_program(data_dir)), m_on_trial(on_trial)
    {
        const auto open = [data_dir] { return open_store(data_dir); };
        auto task = Task<Result<OpenedStore>>::start(open, wake);
        if (task)
            m_opening = std::move(*task);
        else
            finish(open());
    }

    /// Null while the store is being opened.
    App* app()
    {
        if (auto store = m_opening.poll())
            finish(std::move(*store));
        return m_app.get();
    }
    const std::optional<AppError>& error() const { return m_error; }

    /// The window was closed in good order.
    void close()
    {
        if (m_app ? m_app->update.on_trial : m_on_trial)
            leave_trial(m_running, m_error || (m_app && m_app->db_error));
    }

private:
    void finish(Result<OpenedStore> store)
    {
        if (!store) {
            m_error = store.error();
            return;
        }
        m_app = init_app(std::move(*store));
        m_app->db.memory().wake = wake;
        if (!m_app->db.file().empty())
            m_watch = watch_store(m_app->db.file(), wake);
        m_app->update = start_update_checker(m_running, wake, !m_app->db_error);
        m_app->update.on_trial = m_on_trial;
        open_to_the_phones();
        start_daily_backups(*m_app);
        refresh_desktop_shortcut(find_installed_program(m_running), m_app->data_dir, program_icon());
    }

    void open_to_the_phones()
    {
        if (m_app->mode != Mode::Till || m_app->db_error)
            return;
        m_web = start_web_part(m_app->data_dir, m_app->db.file());
        web::set_repaint_hook(*m_web.hub, wake);
        attach_alert_sink(m_app->db,
                          [hub = m_web.hub](const std::string& text) { web::enqueue_admin_alert(*hub, text); });
        m_app->notice_hub = m_web.hub;
    }

    Running m_running;
    bool m_on_trial;
    Task<Result<OpenedStore>> m_opening;
    std::unique_ptr<App> m_app;
    std::jthread m_watch;
    WebPart m_web;
    std::optional<AppError> m_error;
};

void draw_opening_page(Ui& ui)
{
    draw_page(ui, 90, [](Ui& page) { page_heading(page, 40, "Abriendo tus datos…"); });
}

enum class Afterwards { End, StartAgain };

Result<Afterwards> run_till(const std::filesystem::path& data_dir, bool on_trial)
{
    Starter starter(data_dir, on_trial);
    const auto window = Window::open({.title = "Tendora", .maximised = true, .icon_png = program_icon()});
    if (!window)
        return std::unexpected(window.error());

    const auto draw = [&](Ui& ui) {
        App* const app = starter.app();
        if (app)
            update_app(*app, ui);
        else
            draw_opening_page(ui);
        if (starter.error() || (app && app->closing))
            (*window)->close();
    };
    (*window)->run(draw, [&] { return !starter.app() || may_close(*starter.app()); });

    starter.close();
    if (starter.error())
        return std::unexpected(*starter.error());
    if (!starter.app())
        std::_Exit(EXIT_SUCCESS); // the thread that opens the store would run on among things taken down
    return starter.app()->update.restarting ? Afterwards::StartAgain : Afterwards::End;
}

/// "1100x680"
Vec picture_size()
{
    Vec size{1366, 800};
    if (const char* wanted = std::getenv("TENDORA_TAMANO"))
        std::sscanf(wanted, "%fx%f", &size.x, &size.y);
    return size;
}

float picture_scale()
{
    const char* wanted = std::getenv("TENDORA_ESCALA");
    const float scale = wanted ? std::strtof(wanted, nullptr) : 1;
    return std::clamp(scale, 1.f, 4.f);
}

int take_picture(const std::filesystem::path& file)
{
    if (!is_picture_file(file))
        return fail(make_invalid_error("La imagen debe terminar en .png o .bmp."));
    const auto app = open_demo_shop();
    if (!app)
        return fail(app.error());
    stage_screenshot_scene(**app);
    if (file.has_parent_path())
        (void)create_folders(file.parent_path());
    Gallery gallery;
    const auto draw = [&](Ui& ui) {
        if (std::getenv("TENDORA_GALERIA"))
            draw_gallery(ui, gallery);
        else
            update_app(**app, ui);
    };
    const auto saved = save_picture(file, {.size = picture_size(), .scale = picture_scale()}, draw);
    return saved ? EXIT_SUCCESS : fail(saved.error());
}

} // namespace

int main(int count, char** texts)
{
    // Else each thread keeps a pool of its own, which grows with every rush of requests and is never given back.
    mallopt(M_ARENA_MAX, 2);
    const std::span arguments(texts, static_cast<std::size_t>(count));
    const auto picture = std::ranges::find(arguments, std::string_view("--screenshot"));
    if (picture != arguments.end() && picture + 1 != arguments.end())
        return take_picture(*(picture + 1));
    const std::filesystem::path data_dir = resolve_data_dir();
    const auto afterwards = run_till(data_dir, run_startup_update_step(data_dir, arguments));
    wait_for_tasks(); // the window is gone by now
    // A phone's request may still be at work: nothing is taken down under it.
    if (!afterwards)
        std::_Exit(fail(afterwards.error()));
    std::_Exit(*afterwards == Afterwards::StartAgain ? fail(restart_program()) : EXIT_SUCCESS);
}
