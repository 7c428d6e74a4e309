/// The alert summary (to stay below 225 ms), and "Avisos", no picture of which waits for it.
#include "avisos/resumen.h"
#include "bench/pantalla.h"
#include "comun/tarea.h"

namespace tendora {

namespace {

/// Everything that can be warned of is.
struct WorriedTill : BenchTill {
    WorriedTill() : BenchTill(Screen::Avisos)
    {
        const SettingPairs settings{
            {"cash_alert", "1"}, {"alert_days", "60"}, {"credit_warn_days", "365"}, {"wallet_on", "1"}};
        save_settings(app.db, *app.user, settings).value();
        draw();
        wait_for_tasks();
    }
};

void alert_summary(benchmark::State& state)
{
    WorriedTill till;
    for (auto _ : state)
        benchmark::DoNotOptimize(compute_alerts(till.app.db));
    till.draw();
    state.counters["alerts"] = static_cast<double>(count_alerts(till.app));
}
BENCHMARK(alert_summary)->Iterations(20)->Unit(benchmark::kMillisecond);

void alerts_screen(benchmark::State& state)
{
    WorriedTill till;
    measure_pictures(state, till);
}
BENCHMARK(alerts_screen)->Iterations(2000)->Unit(benchmark::kMillisecond);

void alerts_after_a_phones_change(benchmark::State& state)
{
    WorriedTill till;
    Db phone = open_big_shop();
    measure_pictures(state, till, [&](int picture) {
        wait_for_tasks();
        change_something(phone, picture);
    });
}
BENCHMARK(alerts_after_a_phones_change)->Iterations(50)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
