/// "Caja y corte" on the five-year shop: building a picture of it is to take less than 4 ms of processor time in 95
/// of 100 cases (`p95_ms`), and less than 50 ms right after a change.
#include "app/marco.h"
#include "bench/tienda_grande.h"
#include "db/ajustes.h"
#include "db/usuarios.h"
#include "gui/fonts.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

namespace tendora {

namespace {

double processor_ms()
{
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

class CashDesk {
public:
    CashDesk()
    {
        m_app.user = find_user(m_app.db, 1).value();
        m_app.screen = Screen::Caja;
        m_app.cash.cut.started = true;
        m_context.set_screen({1366, 800});
    }

    CashCutForm& cut() { return m_app.cash.cut; }

    void draw()
    {
        m_context.picture(.016, [&](Ui& ui) { update_app(m_app, ui); });
    }

    void move_pointer(int picture)
    {
        const Vec place{static_cast<float>(picture * 37 % 1366), static_cast<float>(picture * 23 % 800)};
        m_context.push({.kind = InputEvent::Kind::move, .at = place});
    }

private:
    Fonts m_fonts{1, window_font_sizes};
    Context m_context{m_fonts};
    App m_app{open_big_shop()};
};

/// `change` happens before each picture and is not measured.
template <class Change>
void draw_pictures(benchmark::State& state, CashDesk& desk, Change change)
{
    std::vector<double> times;
    int picture = 0;
    desk.draw();
    for (auto _ : state) {
        state.PauseTiming();
        change(++picture);
        desk.move_pointer(picture);
        state.ResumeTiming();
        const double start = processor_ms();
        desk.draw();
        times.push_back(processor_ms() - start);
    }
    std::ranges::sort(times);
    state.counters["p95_ms"] = times[times.size() * 95 / 100];
    state.counters["worst_ms"] = times.back();
}

constexpr auto no_change = [](int) {};

void cash_desk_counting(benchmark::State& state)
{
    CashDesk desk;
    draw_pictures(state, desk, no_change);
}
BENCHMARK(cash_desk_counting)->Iterations(2000)->Unit(benchmark::kMillisecond);

/// With the sums and the movements of the shift.
void cash_desk_with_information(benchmark::State& state)
{
    CashDesk desk;
    desk.cut().info_visible = true;
    draw_pictures(state, desk, no_change);
}
BENCHMARK(cash_desk_with_information)->Iterations(2000)->Unit(benchmark::kMillisecond);

void cash_desk_former_cut(benchmark::State& state)
{
    CashDesk desk;
    desk.cut().past_cut_to_show = 3000;
    draw_pictures(state, desk, no_change);
}
BENCHMARK(cash_desk_former_cut)->Iterations(2000)->Unit(benchmark::kMillisecond);

/// A phone has just written something: everything on the screen is read again.
void cash_desk_after_a_change(benchmark::State& state)
{
    CashDesk desk;
    desk.cut().info_visible = true;
    Db phone = open_big_shop();
    draw_pictures(state, desk, [&](int picture) {
        if (!set_setting(phone, "ticket_footer", std::to_string(picture)))
            state.SkipWithError("the change failed");
    });
}
BENCHMARK(cash_desk_after_a_change)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
