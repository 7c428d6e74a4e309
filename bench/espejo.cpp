/// A second computer's copy of the shop of five years. Both ends run in this one process, so its memory is their
/// sum.
#include "web/datos/espejo.h"

#include "bench/pantalla.h"
#include "comun/archivos.h"
#include "db/base/abrir.h"
#include "db/cambios/registro.h"
#include "muestra/surtido.h"
#include "pruebas/mostrador/casa.h"
#include "remoto/cliente.h"

#include <fstream>
#include <future>

namespace tendora {
namespace {

using namespace std::chrono_literals;

double clock_ms()
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// "VmRSS" is what the process holds now, "VmHWM" the most that it has held.
double memory_mib(const std::string& field)
{
    const std::string status = read_file("/proc/self/status").value();
    return std::stod(status.substr(status.find(field) + field.size() + 1)) / 1024;
}

/// `peak_mib` is what the till needs beyond its usual memory: the image once, and little else.
void export_the_copy(benchmark::State& state)
{
    const std::filesystem::path& shop = big_shop_file();
    std::ofstream("/proc/self/clear_refs") << 5; // forgets the peak so far
    const double before = memory_mib("VmRSS");
    for (auto _ : state)
        state.counters["image_mib"] = static_cast<double>(web::export_mirror(shop).value().image.size() >> 20);
    state.counters["peak_mib"] = memory_mib("VmHWM") - before;
}
BENCHMARK(export_the_copy)->Iterations(3)->Unit(benchmark::kMillisecond);

/// Made, sent and in place within 3 s, while the till, which is in use and writes, never takes 100 ms by the clock
/// for a picture. `grown_mib`, over ten copies, is to stay near 0.
void copy_to_a_second_computer(benchmark::State& state)
{
    BenchTill till(Screen::Cobrar);
    const ServedTill page(big_shop_file());
    const RemoteConfig config{page.url()};
    const std::string cookie = remote_login(config, sample_staff[0].name, sample_staff[0].pin).value();
    Db at_home = open_memory_database().value();
    double worst_trip = 0, worst_picture = 0, worst_swap = 0;
    int picture = 0;

    const auto take_a_copy = [&] {
        const double start = clock_ms();
        auto download = std::async(std::launch::async, [&] {
            return open_received_copy(download_mirror(config, cookie).value().bytes, install_change_log).value();
        });
        while (download.wait_for(16ms) != std::future_status::ready) {
            const double picture_start = clock_ms();
            if (++picture % 30 == 0)
                change_something(till.app.db, picture);
            till.use(picture);
            till.draw();
            worst_picture = std::max(worst_picture, clock_ms() - picture_start);
        }
        const double arrival = clock_ms();
        at_home = download.get();
        worst_swap = std::max(worst_swap, clock_ms() - arrival);
        worst_trip = std::max(worst_trip, clock_ms() - start);
    };

    till.draw();
    take_a_copy();
    const double before = memory_mib("VmRSS");
    for (auto _ : state)
        take_a_copy();
    state.counters["worst_trip_ms"] = worst_trip;
    state.counters["till_worst_ms"] = worst_picture;
    state.counters["home_swap_ms"] = worst_swap;
    state.counters["grown_mib"] = memory_mib("VmRSS") - before;
}
BENCHMARK(copy_to_a_second_computer)
    ->Iterations(10)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
} // namespace tendora
