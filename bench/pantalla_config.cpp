/*
 * Times the settings screen one tab at a time, the argument 0 to 6 being cast to the tab, with a
 * second connection writing before each measured picture.
 */
#include "bench/pantalla.h"
#include "estado/config.h"

namespace tendora {

namespace {

void settings_tab_after_a_phones_change(benchmark::State& state)
{
    BenchTill till(Screen::Configuracion);
    till.app.config.settings_tab = static_cast<SettingsTab>(state.range(0));
    Db phone = open_big_shop();
    measure_pictures(state, till, [&](int picture) { change_something(phone, picture); });
}
BENCHMARK(settings_tab_after_a_phones_change)->DenseRange(0, 6)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
