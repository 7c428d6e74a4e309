/// A card sale from a phone, through the router, on the shop of five years.
#include "bench/tienda_grande.h"
#include "db/caja/caja.h"
#include "db/ventas/ventas.h"
#include "web/datos/bitacora.h"
#include "web/rutas/enrutador.h"
#include "web/rutas/vivo.h"
#include "web_admin/backend.h"

#include <benchmark/benchmark.h>

#include <ctime>
#include <future>

namespace tendora::web {
namespace {

// Running sums: each call of measure adds to both, and the averages are made at the end.
struct Spent {
    double clock = 0; ///< milliseconds
    double processor = 0;

    void measure(const std::function<void()>& work)
    {
        // The clock is started first and read last, so it encloses the processor's measurement.
        // std::clock counts the whole process, so work done by the pool's threads is included.
        const auto start = std::chrono::steady_clock::now();
        const std::clock_t processor_start = std::clock();
        work();
        processor += 1000.0 * static_cast<double>(std::clock() - processor_start) / CLOCKS_PER_SEC;
        clock += std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
};

// Makes a blocking call of the service's callback. The promise is shared so that the callback can
// be copied and keeps it alive; the service has to answer exactly once, as a second set_value
// would throw.
int status_of(const Service& service, const Request& request)
{
    const auto status = std::make_shared<std::promise<int>>();
    service(request, [status](Answer answer) { status->set_value(answer.status); });
    return status->get_future().get();
}

/// `extra_ms`, what it takes beyond twice the till's own sale and the writes to the change log, is to stay
/// below 10.
void card_sale_from_a_phone(benchmark::State& state)
{
    Db db = open_big_shop();
    const User admin = require_active_admin(db, 1).value();
    const Id shift = get_open_shift(db).value().value().id;
    // The same goods as in the request's body. 2 x 15000 + 25000 + 35000 makes 90000, the last
    // amount given to register_simple_sale below.
    const Cart cart{{{3, "Blusa", 2, 15000, 0}, {7, "Falda", 1, 25000, 0}, {11, "Vestido", 1, 35000, 0}}};

    const std::filesystem::path log = big_shop_file().string() + ".bitacora";
    const auto web = new_web_state({.ruta_base = big_shop_file(), .ruta_bitacora = log}, new_backend_factory(),
                                   new_notice_hub());
    // Declared before the service built with it, and therefore destroyed after it.
    Pool pool;
    const Service service = build_router(web, LivePages::watch(web), pool);
    // The session is made directly from the stored PIN hash, so no login request is needed and
    // none is timed.
    const std::string token = web->auth.create_session(
        admin.id, db.value<std::string>("SELECT pin_hash FROM users WHERE id=?1", admin.id).value());
    const Request request{.method = "POST",
                          .path = "/api/cobrar",
                          .headers = {{"content-type", "application/json"}, {"cookie", "tnw_sesion=" + token}},
                          .body = R"({"lineas": [[3, 2], [7, 1], [11, 1]]})",
                          .peer = "192.168.1.20"};

    Spent phone, till, change_log;
    for (auto _ : state) {
        // Phone, till and log take turns within each pass, so that a slow spell of the disk
        // touches all three sums.
        phone.measure([&] {
            if (status_of(service, request) != 200)
                state.SkipWithError("the phone's sale failed");
        });
        till.measure([&] { register_simple_sale(db, admin, shift, cart, 0, 90000).value(); });
        // The entry comes first because its id is needed to set the result.
        change_log.measure([&] { set_action_result(log, insert_action_entry(log, {}).value(), "hecho"); });
    }
    // kAvgIterations divides the sum by the number of passes, giving milliseconds per sale.
    const auto each = [](double sum) { return benchmark::Counter(sum, benchmark::Counter::kAvgIterations); };
    state.counters["phone_ms"] = each(phone.clock);
    state.counters["till_ms"] = each(till.clock);
    // With 30 ms for the phone, 8 for the till and 4 for the log, this gives 30 - 16 - 4 = 10.
    state.counters["extra_ms"] = each(phone.clock - 2 * till.clock - change_log.clock);
    state.counters["extra_cpu_ms"] = each(phone.processor - 2 * till.processor - change_log.processor);
    std::filesystem::remove(log);
}
// The number of passes is fixed because each one adds sales to the shop.
BENCHMARK(card_sale_from_a_phone)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace tendora::web
