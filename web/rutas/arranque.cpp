/*
 * Keeps the phone page's server running on a thread of its own until the owner is destroyed. Each
 * turn of the thread's loop reads the configuration, prepares a certificate, starts the server and
 * ticks until a stop signal or a new address ends that run; the next turn builds everything
 * afresh. A failed run is shown through the hub and tried again after a pause, while one that
 * ended without an error is followed by the next at once.
 */
#include "web/rutas/arranque.h"

#include "web/avisos/notas.h"
#include "web/base/registro.h"
#include "web/datos/bitacora.h"
#include "web/rutas/enrutador.h"
#include "web/rutas/pulso.h"
#include "web/servidor/direccion.h"
#include "web/servidor/servidor.h"

namespace tendora::web {
namespace {

constexpr int ticks_until_retry = 60;
constexpr std::chrono::seconds time_for_last_notices{4};

Result<ServerOptions> prepare_server(const Config& config, const std::string& address)
{
    Certificate certificate = TRY(prepare_certificate(config.folder, address, config.dominio));
    if (certificate.is_new)
        log_info("Se hizo un certificado nuevo para {}.", address);
    Answer refusal;
    add_security_headers(refusal, true);
    return ServerOptions{.port = static_cast<std::uint16_t>(config.puerto),
                         .certificate = std::move(certificate),
                         .refusal_headers = std::move(refusal.headers)};
}

/// Each day. After its end no phone and no second computer connects any more, and the program renews only its own,
/// when it starts.
class CertificateWatch {
public:
    explicit CertificateWatch(Certificate certificate) : m_certificate(std::move(certificate)) {}

    void look()
    {
        constexpr std::int64_t warning_time = 14; // days
        const Date today = local_today();
        // Empty at first, so the first tick looks; later ticks of the same day return here. A
        // restarted server has a new watch and looks again.
        if (std::exchange(m_looked_on, today) == today)
            return;
        const std::optional<Date> last_day = find_last_day(m_certificate);
        // Both ends count: with 14 days left it is logged, with 15 not. A day already past passes
        // the test too and is worded "venció", while the last day itself still says "vence".
        if (last_day && *last_day <= add_days(today, warning_time))
            log_error("El certificado de la página del celular {} el {}. Renuévalo y vuelve a abrir el programa.",
                      *last_day < today ? "venció" : "vence", date_to_display(*last_day));
    }

private:
    Certificate m_certificate;
    std::optional<Date> m_looked_on;
};

/// Ticks until the server is asked to stop, or the computer's address has changed.
void watch_stop_signal(const WebSetup& setup, WebState& state, LivePages& live, const std::string& address,
                       CertificateWatch certificate)
{
    AddressWatch watch(address);
    std::int64_t count = 0;
    do {
        run_web_ticker(state, live, count);
        certificate.look();
        // `continue` in a do-while goes to the condition, so the wait below takes place on these
        // ticks too. With a fixed address in the configuration, the computer's own is not
        // compared.
        if (++count % slow_ticks != 0 || state.config.ip)
            continue;
        if (const auto other = watch.look()) {
            log_info("La dirección de esta computadora cambió de {} a {}.", address, *other);
            break;
        }
    } while (!setup.hub->stop_signal.wait_for(setup.tick));
    log_info("Deteniendo el servidor.");
}

/// One run of the server. Sessions and lock-outs end with it.
Result<void> serve_web(const WebSetup& setup)
{
    Config config = TRY(load_web_config(setup.folder));
    config.ruta_base = setup.till_db;
    init_web_logging(setup.folder, config.dias_registros);
    const std::string address = config.ip ? *config.ip : find_computer_address();
    ServerOptions options = TRY(prepare_server(config, address));
    CertificateWatch certificate(options.certificate);
    replace_damaged_bitacora(config.ruta_bitacora);

    const auto state = new_web_state(config, setup.backends, setup.hub);
    const auto live = LivePages::watch(state);
    attach_web_notifier(*state);
    Pool pool;
    // Declared after the pool, the live pages and the state that its router was built on, so it is
    // destroyed before them.
    const auto server = TRY(Server::start(std::move(options), build_router(state, live, pool)));

    const std::string url = fmt::format("https://{}:{}", address, config.puerto);
    log_info("La página del celular está en {}", url);
    set_page_started(*setup.hub, setup.folder, url);
    watch_stop_signal(setup, *state, *live, address, std::move(certificate));
    return {};
}

Result<void> serve_web_safely(const WebSetup& setup)
{
    try {
        return serve_web(setup);
    } catch (...) { // whatever happens here, the till goes on selling
        return invalid("Tuvo un error inesperado.");
    }
}

// With the usual tick of 1000 ms this lasts about a minute, and a stop signal cuts it short.
// Alerts that come in meanwhile are stored on each tick, though no server runs.
void wait_for_the_next_try(const WebSetup& setup)
{
    int ticks = 0;
    do
        store_waiting_alerts(*setup.hub, setup.folder);
    while (!setup.hub->stop_signal.wait_for(setup.tick) && ++ticks < ticks_until_retry);
}

void run_web_thread(const WebSetup& setup)
{
    NoticeHub& hub = *setup.hub;
    name_web_thread();
    // Also with an unreadable configuration there is a log, and the address can be changed.
    init_web_logging(setup.folder, std::nullopt);
    set_page_started(hub, setup.folder, std::nullopt);

    while (!hub.stop_signal.is_for_good()) {
        const Result<void> served = serve_web_safely(setup);
        set_page_stopped(hub);
        if (served)
            continue;
        log_error("{}", display_app_error(served.error()));
        set_page_error(hub, served.error());
        wait_for_the_next_try(setup);
    }
    store_waiting_alerts(hub, setup.folder);
}

} // namespace

WebThread::~WebThread()
{
    // The thread's loop ends only on a stop given for good, so waiting before that would not
    // return. The errands come last, when the thread has ended, and are given four seconds.
    set_repaint_hook(*m_hub, {});
    m_hub->stop_signal.give_for_good();
    m_task.wait();
    m_hub->errands.finish(time_for_last_notices);
}

std::unique_ptr<WebThread> launch_web_thread(WebSetup setup)
{
    // The thread gets its own copy of the setup, because this function returns while it runs.
    auto task = Task<bool>::start([setup] {
        run_web_thread(setup);
        return true;
    });
    if (task)
        return std::make_unique<WebThread>(setup.hub, std::move(*task));
    fmt::print(stderr, "No se pudo arrancar Tendora Web: {}\n", "el sistema no dio un hilo");
    return nullptr;
}

} // namespace tendora::web
