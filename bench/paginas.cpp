// The phones' pages on the five-year shop, from the request to its JSON. The home page and a layaway are to take
// less than 15 ms, a cut 25, a ticket 60, the customers 100, other lists and a month's report 50, a year's 300.
#include "bench/tienda_grande.h"
#include "comun/fechas.h"
#include "comun/json.h"
#include "db/caja/caja.h"
#include "db/ventas/ventas.h"
#include "web/rutas/enrutador.h"
#include "web/rutas/vivo.h"
#include "web_admin/backend.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <future>
#include <numeric>
#include <thread>

namespace tendora::web {
namespace {

constexpr Id admin = 1;
constexpr Id employee = 2;

double milliseconds_since(Instant start)
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Takes a copy, so sorting leaves the caller's order alone. The list must not be empty and
// `percent` must be below 100, or the index falls outside: 200 times at 99 give index 198, the
// second largest.
double percentile(std::vector<double> times, std::size_t percent)
{
    std::ranges::sort(times);
    return times[times.size() * percent / 100];
}

// The members are initialised in the order they are declared, and later ones use earlier ones: the
// state needs the folder, the service needs the state and the pool.
struct Phones {
    std::filesystem::path folder = big_shop_file().parent_path() / "web";
    std::shared_ptr<WebState> state =
        new_web_state({.folder = folder, .ruta_base = big_shop_file(), .ruta_bitacora = folder / "bitacora.db"},
                      new_backend_factory(), new_notice_hub());
    Pool pool;
    Service service = build_router(state, LivePages::watch(state), pool);

    /// Gives the milliseconds until the answer.
    std::future<double> ask(const std::string& token, std::string path, std::string query = "")
    {
        // The caller gets a future at once, so many requests can be under way together. The
        // callback shares the promise, which must outlive this function.
        const auto took = std::make_shared<std::promise<double>>();
        service({.method = "GET",
                 .path = std::move(path),
                 .query = std::move(query),
                 .headers = {{"cookie", "tnw_sesion=" + token}}},
                [took, start = std::chrono::steady_clock::now()](const Answer& answer) {
                    // The time of an error page must not pass for a good one, and no benchmark
                    // state is at hand here to report it to.
                    if (answer.status != 200)
                        std::abort();
                    // The time is fixed when the answer arrives, so a caller who collects it late
                    // does not lengthen it.
                    took->set_value(milliseconds_since(start));
                });
        return took->get_future();
    }
};

// Both ends count, hence the 1: for 31 days the range starts 30 days before today.
std::string last_days(std::int64_t days)
{
    return "periodo=rango&desde=" + date_in_days(1 - days) + "&hasta=" + today_text();
}

struct Page {
    Id user;
    std::string path;
    std::string query = "";
};

// The position here is the benchmark's argument, so a page inserted in the middle renumbers those
// behind it.
const Page pages[] = {
    {admin, "/api/inicio"},
    {employee, "/api/inicio"},
    {admin, "/api/apartado/100"},
    {admin, "/api/corte/100"},
    {admin, "/api/corte/3599"},
    {admin, "/api/ticket/100"},
    {admin, "/api/clientes"},
    {admin, "/api/cliente/40"},
    {admin, "/api/inventario"},
    {admin, "/api/cortes"},
    {employee, "/api/cortes"},
    {admin, "/api/avisos"},
    {admin, "/api/apartados"},
    {admin, "/api/apartados", "filtro=todos"},
    {admin, "/api/apartados", "filtro=cancelados&q=mar"},
    {admin, "/api/cancelaciones", last_days(365)},
    {employee, "/api/cancelaciones"},
    {employee, "/api/reporte"},
    {admin, "/api/reporte", last_days(31)},
    {admin, "/api/reporte", last_days(365)},
};

// Makes the session from the stored PIN hash without passing through a login page. The user must
// exist, or value() fails.
std::string log_in(Phones& phones, Db& till, Id user)
{
    return phones.state->auth.create_session(
        user, till.value<std::string>("SELECT pin_hash FROM users WHERE id=?1", user).value());
}

void phone_page(benchmark::State& state)
{
    Db till = open_big_shop();
    const Page& page = pages[state.range(0)];
    Phones phones;
    const std::string token = log_in(phones, till, page.user);
    state.SetLabel((page.user == admin ? "" : "employee ") + page.path + " " + page.query);
    // The milliseconds from ask are dropped, since the benchmark itself times the wait.
    for (auto _ : state)
        phones.ask(token, page.path, page.query).wait();
}
// DenseRange includes its upper end, hence the - 1. The processor time is that of the whole
// process, because this thread mostly waits for the answer.
BENCHMARK(phone_page)
    ->DenseRange(0, std::size(pages) - 1)
    ->Iterations(20)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

struct AdminList {
    const char* operation;
    const char* body;
};

/// Each searches and counts over everything, and is to take less than 150 ms.
const AdminList admin_lists[] = {
    {"ver_clientes", R"({"cuantos":300})"},
    {"ver_clientes", R"({"cuantos":300,"solo_deuda":true})"},
    {"ver_clientes", R"({"cuantos":300,"solo_monedero":true})"},
    {"ver_clientes", R"({"cuantos":300,"buscar":"zuniga"})"},
    {"ver_config", R"({"cuantos":201,"buscar":"lo que nadie hizo"})"},
};

void phone_admin_list(benchmark::State& state)
{
    // Calls the backend directly, without router, session or pool. Parsing the body is part of the
    // time.
    TillBackend till(open_big_shop());
    const auto& [operation, body] = admin_lists[state.range(0)];
    state.SetLabel(std::string(operation) + " " + body);
    for (auto _ : state)
        if (!till.run_admin_operation(admin, operation, Json::parse(body)))
            state.SkipWithError("nothing was read");
}
BENCHMARK(phone_admin_list)->DenseRange(0, std::size(admin_lists) - 1)->Unit(benchmark::kMillisecond);

/// The till sells twenty times a second. Every other second begins with twenty phones reloading, as they do when
/// the ticker has seen a change. `home_99_ms` is to stay below 150, `sale_slowed` below 1.2; `met_sale_slowed` is
/// of the one sale that starts together with the phones.
void twenty_phones_while_the_till_sells(benchmark::State& state)
{
    Db db = open_big_shop();
    const User cashier{.id = admin, .name = "Nerea", .role = "admin"};
    const Id shift = get_open_shift(db).value().value().id;
    // Each sale starts 50 ms after the start of the one before, so twenty fill a second. The time
    // is noted before the sleep; a sale longer than 50 ms makes the sleep return at once.
    const auto sell_for_a_second = [&](std::vector<double>& times) {
        for (int sale = 0; sale < 20; ++sale) {
            const Instant start = std::chrono::steady_clock::now();
            register_simple_sale(db, cashier, shift, {{{3, "Blusa", 2, 15000, 0}}}, 30000, 0).value();
            times.push_back(milliseconds_since(start));
            std::this_thread::sleep_until(start + std::chrono::milliseconds(50));
        }
    };
    Phones phones;
    const std::string token = log_in(phones, db, admin);
    std::vector<double> alone, watched, met, homes;
    // Each pass first sells for a second undisturbed, then sends the reloads without waiting for
    // them and sells for another second while they are answered.
    for (auto _ : state) {
        sell_for_a_second(alone);
        std::vector<std::future<double>> reloads;
        for (int phone = 0; phone < 20; ++phone)
            reloads.push_back(phones.ask(token, "/api/inicio"));
        sell_for_a_second(watched);
        // The last twenty times belong to the second just finished, so this is its first sale. The
        // 20 must match the count in sell_for_a_second.
        met.push_back(watched.end()[-20]);
        for (auto& reload : reloads)
            homes.push_back(reload.get());
    }
    state.counters["home_99_ms"] = percentile(homes, 99);
    state.counters["sale_alone_ms"] = percentile(alone, 50);
    // Both lists hold equally many sales, 200 after ten passes, so the ratio of the sums is also
    // that of the averages.
    state.counters["sale_slowed"] =
        std::reduce(watched.begin(), watched.end()) / std::reduce(alone.begin(), alone.end());
    // Medians here, since `met` gets only one sale per pass: of ten, the one at index 5 is taken.
    state.counters["met_sale_slowed"] = percentile(met, 50) / percentile(alone, 50);
}
BENCHMARK(twenty_phones_while_the_till_sells)
    ->Iterations(10)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
} // namespace tendora::web
