/*
 * Times the inventory screen with a category's editor open: undisturbed, after a write on the
 * till's own connection, and after one on a second connection. The writes happen in the unmeasured
 * step of `measure_pictures`, so the picture pays only for what follows from them.
 */
#include "bench/pantalla.h"
#include "servicios/categoria.h"

namespace tendora {

namespace {

struct Inventory : BenchTill {
    Inventory() : BenchTill(Screen::Inventario)
    {
        // There must be a category: `front()` takes the first one unchecked.
        open_category_editor(app, list_categories(app.db, false)->front());
    }
};

void inventory(benchmark::State& state)
{
    Inventory till;
    measure_pictures(state, till);
}
BENCHMARK(inventory)->Iterations(2000)->Unit(benchmark::kMillisecond);

void inventory_after_a_change(benchmark::State& state)
{
    Inventory till;
    measure_pictures(state, till, [&](int picture) { change_something(till.app.db, picture); });
}
BENCHMARK(inventory_after_a_change)->Iterations(200)->Unit(benchmark::kMillisecond);

/// Another connection's change empties SQLite's memory as well.
void inventory_after_a_phones_change(benchmark::State& state)
{
    Inventory till;
    Db phone = open_big_shop();
    measure_pictures(state, till, [&](int picture) { change_something(phone, picture); });
}
BENCHMARK(inventory_after_a_phones_change)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
