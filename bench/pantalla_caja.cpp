/*
 * Measures pictures of the "Caja" screen with a cut already started: with nothing more set, with
 * an informer, with a past cut to show, and with another connection writing before each picture.
 * Each benchmark builds its own desk, sets what differs in the cut's state and hands the desk to
 * `measure_pictures`, whose first, unmeasured picture already shows that state.
 */
#include "bench/pantalla.h"
#include "estado/caja.h"

namespace tendora {

namespace {

struct CashDesk : BenchTill {
    CashDesk() : BenchTill(Screen::Caja) { app.cash.cut.started = true; }
};

void cash_desk_counting(benchmark::State& state)
{
    CashDesk desk;
    measure_pictures(state, desk);
}
BENCHMARK(cash_desk_counting)->Iterations(2000)->Unit(benchmark::kMillisecond);

/// With the sums and the movements of the shift.
void cash_desk_with_information(benchmark::State& state)
{
    CashDesk desk;
    desk.app.cash.cut.informer = desk.app.user;
    measure_pictures(state, desk);
}
BENCHMARK(cash_desk_with_information)->Iterations(2000)->Unit(benchmark::kMillisecond);

void cash_desk_former_cut(benchmark::State& state)
{
    CashDesk desk;
    desk.app.cash.cut.past_cut_to_show = 3000;
    measure_pictures(state, desk);
}
BENCHMARK(cash_desk_former_cut)->Iterations(2000)->Unit(benchmark::kMillisecond);

void cash_desk_after_a_phones_change(benchmark::State& state)
{
    CashDesk desk;
    desk.app.cash.cut.informer = desk.app.user;
    Db phone = open_big_shop();
    // The write is made while the clock is paused; the measured picture bears only its
    // consequences.
    measure_pictures(state, desk, [&](int picture) { change_something(phone, picture); });
}
BENCHMARK(cash_desk_after_a_phones_change)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
