/// "Inventario" on the five-year shop: building a picture of it is to take less than 4 ms of processor time in 95
/// of 100 cases (`p95_ms`), and less than 50 ms right after a change.
#include "app/marco.h"
#include "bench/tienda_grande.h"
#include "db/ajustes.h"
#include "db/usuarios.h"
#include "gui/fonts.h"
#include "servicios/categoria.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>

namespace tendora {

namespace {

double processor_ms()
{
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

/// The pointer wanders over the screen and turns the wheel; `change` happens before each picture and is not
/// measured.
template <class Change>
void draw_inventory(benchmark::State& state, Change change)
{
    Fonts fonts{1, window_font_sizes};
    Context context{fonts};
    context.set_screen({1366, 800});
    App app{open_big_shop()};
    app.user = find_user(app.db, 1).value();
    open_category_editor(app, list_categories(app.db, false)->front());
    const auto draw = [&] { context.picture(.016, [&](Ui& ui) { update_app(app, ui); }); };
    draw();

    std::vector<double> times;
    int picture = 0;
    for (auto _ : state) {
        state.PauseTiming();
        change(app.db, ++picture);
        const Vec place{static_cast<float>(picture * 37 % 1366), static_cast<float>(picture * 23 % 800)};
        context.push({.kind = InputEvent::Kind::move, .at = place});
        context.push({.kind = InputEvent::Kind::wheel, .at = {0, picture % 40 < 20 ? -1.f : 1.f}});
        state.ResumeTiming();
        const double start = processor_ms();
        draw();
        times.push_back(processor_ms() - start);
    }
    std::ranges::sort(times);
    state.counters["p95_ms"] = times[times.size() * 95 / 100];
    state.counters["worst_ms"] = times.back();
}

void inventory(benchmark::State& state)
{
    draw_inventory(state, [](Db&, int) {});
}
BENCHMARK(inventory)->Iterations(2000)->Unit(benchmark::kMillisecond);

void write_something(Db& db, int picture)
{
    if (!set_setting(db, "ticket_footer", std::to_string(picture)))
        std::abort();
}

/// Everything on the screen is read again.
void inventory_after_a_change(benchmark::State& state)
{
    draw_inventory(state, write_something);
}
BENCHMARK(inventory_after_a_change)->Iterations(200)->Unit(benchmark::kMillisecond);

/// Another connection's change empties SQLite's memory as well.
void inventory_after_a_phones_change(benchmark::State& state)
{
    Db phone = open_big_shop();
    draw_inventory(state, [&](Db&, int picture) { write_something(phone, picture); });
}
BENCHMARK(inventory_after_a_phones_change)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
