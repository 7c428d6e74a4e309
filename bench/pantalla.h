/// Pictures of the whole program on the five-year shop, somebody using it all the while. Building one is to take
/// less than 4 ms of processor time in 95 of 100 cases (`p95_ms`), and less than 50 ms right after a change.
#pragma once

#include "app/marco.h"
#include "bench/tienda_grande.h"
#include "comun/tarea.h"
#include "db/base/ajustes.h"
#include "db/usuarios/usuarios.h"
#include "gui/fonts.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>

namespace tendora {

/// The till with an administrator logged in, drawn without a window.
struct BenchTill {
    explicit BenchTill(Screen screen)
    {
        app.user = find_user(app.db, 1).value();
        app.screen = screen;
        context.set_screen({1366, 800});
    }

    void draw(double seconds = .016)
    {
        context.picture(seconds, [&](Ui& ui) { update_app(app, ui); });
    }

    /// The pointer wanders over the screen and turns the wheel.
    void use(int picture)
    {
        const Vec place{static_cast<float>(picture * 37 % 1366), static_cast<float>(picture * 23 % 800)};
        context.push({.kind = InputEvent::Kind::move, .at = place});
        context.push({.kind = InputEvent::Kind::wheel, .at = {0, picture % 40 < 20 ? -1.f : 1.f}});
    }

    Fonts fonts{1, window_font_sizes};
    Context context{fonts};
    App app{open_big_shop()};
};

/// Of the window's thread: the alerts are worked out beside it after every change.
inline double processor_ms()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

/// Draws until the reads in the background are in: without them the lists would be empty.
inline void wait_for_lists(BenchTill& till)
{
    till.draw();
    wait_for_tasks();
    till.draw();
}

/// Everything on the screen is read again after it.
inline void change_something(Db& db, int picture)
{
    if (!set_setting(db, "ticket_footer", std::to_string(picture)))
        std::abort();
}

/// `change(picture)` happens before each picture and is not measured.
template <class Change>
void measure_pictures(benchmark::State& state, BenchTill& till, Change change)
{
    std::vector<double> times;
    int picture = 0;
    till.draw();
    for (auto _ : state) {
        state.PauseTiming();
        change(++picture);
        till.use(picture);
        state.ResumeTiming();
        const double start = processor_ms();
        till.draw();
        times.push_back(processor_ms() - start);
    }
    std::ranges::sort(times);
    state.counters["p95_ms"] = times[times.size() * 95 / 100];
    state.counters["worst_ms"] = times.back();
}

inline void measure_pictures(benchmark::State& state, BenchTill& till)
{
    measure_pictures(state, till, [](int) {});
}

} // namespace tendora
