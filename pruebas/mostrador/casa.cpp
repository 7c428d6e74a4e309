/*
 * Runs both ends of the remote link in one test process: a web server over a store, and a program
 * that has the server's address as its remote. ServedTill keeps folder, port, clock and loss
 * counters outside Running, so they outlast a restart. Requests pass a wrapper that can answer 502
 * in the router's place. HomeComputer writes the connection before init_app, and tests then drive
 * its window.
 */
#include "pruebas/mostrador/casa.h"

#include "app/arranque.h"
#include "app/marco.h"
#include "comun/http.h"
#include "estado/remoto.h"
#include "web/avisos/estado.h"
#include "web/rutas/enrutador.h"
#include "web/rutas/pulso.h"
#include "web/servidor/servidor.h"
#include "web_admin/backend.h"

namespace tendora {

namespace {

std::unique_ptr<App> start_connected(const std::filesystem::path& data_dir, const std::string& url)
{
    EXPECT_TRUE(write_remote_config(data_dir, {.url = url}));
    return init_app(open_store(data_dir).value());
}

} // namespace

// Members are destroyed from the last up, so the server goes first, before the pool, pages and
// state that its router was built on.
struct ServedTill::Running {
    std::shared_ptr<web::WebState> state;
    std::shared_ptr<web::LivePages> live;
    web::Pool pool;
    std::unique_ptr<web::Server> server;
};

ServedTill::ServedTill(const std::filesystem::path& store) : m_store(store)
{
    switch_on();
}

ServedTill::~ServedTill()
{
    switch_off();
    wait_for_tasks();
    set_http_authority_for_tests({});
}

std::string ServedTill::url() const
{
    return "https://127.0.0.1:" + std::to_string(m_port);
}

void ServedTill::switch_off()
{
    m_running.reset();
}

void ServedTill::switch_on()
{
    const web::Config config{
        .folder = m_folder.path(), .ruta_base = m_store, .ruta_bitacora = m_folder / "bitacora.db"};
    const auto clock = [elapsed = m_elapsed] { return web::Instant(std::chrono::milliseconds(*elapsed)); };
    m_running = std::make_unique<Running>();
    auto& [state, live, pool, server] = *m_running;
    state = web::new_web_state(config, new_backend_factory(), web::new_notice_hub(clock));
    live = web::LivePages::watch(state);
    server = web::Server::start(
                 {.port = m_port, .certificate = web::prepare_certificate(config.folder, "127.0.0.1", "").value()},
                 [lost = m_lost, router = web::build_router(state, live, pool)](web::Request request,
                                                                                web::Respond respond) {
                     const bool is_change = request.path == "/api/cambios";
                     const auto lose = [&] { respond({.status = 502}); };
                     if (is_change && lost->before > 0 && lost->before-- > 0)
                         return lose();
                     // The router still does the work and only its answer is swapped for a 502, so
                     // the change may be stored though the caller sees a failure.
                     if (is_change && lost->after > 0 && lost->after-- > 0)
                         respond = [respond](const web::Answer&) { respond({.status = 502}); };
                     router(std::move(request), std::move(respond));
                 })
                 .value();
    // On the first start m_port is 0 and the system picks a free port; keeping it gives later
    // starts the same url().
    m_port = server->port();
    set_http_authority_for_tests(m_folder / "certificado.pem");
}

HomeComputer::HomeComputer(const std::string& url)
    : m_app(start_connected(m_folder.path(), url)), app(*m_app), window([this](Ui& ui) { update_app(app, ui); })
{
}

HomeComputer::~HomeComputer() = default;

void HomeComputer::log_in(const User& user, std::string_view pin)
{
    window.fill("Nombre", user.name);
    window.fill("NIP", pin);
    window.press(Key::enter);
}

void HomeComputer::finish_download()
{
    // Waiting alone would not end the loop: a frame has to be drawn for the program to take the
    // finished download in.
    while (app.remote->download) {
        app.remote->download->task.wait();
        window.picture();
    }
}

void HomeComputer::refresh()
{
    // An older download is finished first, so that the second wait is for the copy this click
    // asked for.
    finish_download();
    window.click("Actualizar");
    finish_download();
}

} // namespace tendora
