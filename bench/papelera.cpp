/// The recycle bin at its heaviest: a shift of 300 tickets, there and back. Each is to stay below 300 ms.
#include "db/papelera/papelera.h"

#include "bench/tienda_grande.h"
#include "db/caja/caja.h"
#include "db/papelera/restaurar.h"
#include "db/ventas/cancelacion.h"
#include "muestra/surtido.h"

#include <benchmark/benchmark.h>

namespace tendora {

namespace {

const User admin{.id = 1, .name = "Nerea", .role = "admin"};

/// Today's shift stays open for the other benchmarks: this one is written beside it.
Result<Id> write_busy_shift(Db& db)
{
    TRY(db.run("INSERT INTO shifts(user_id,opened_at,opening_cash) VALUES(1,datetime('now','+2 days'),0)"));
    // Read at once, because the rows inserted by the first sale would replace it.
    const Id shift = db.last_insert_id();
    // 27'500 in all, so the 30'000 paid in cash below cover each ticket and leave 2'500 in change.
    const Cart cart{{new_cart_line(1, "Blusa", 8'000), new_cart_line(3, "Pantalón", 15'000),
                     new_cart_line({}, "Prenda", 4'500)}};
    for (Id customer = 1; customer <= 300; ++customer)
        TRY(register_cash_sale(db, admin, shift, cart, {.cash = 30'000, .customer_id = customer}));
    TRY(close_shift(db, admin, sample_staff[0].pin, {.shift_id = shift}));
    return shift;
}

// Restores the first entry of the list, so it has to follow a deletion directly: with an empty bin
// `front()` would have nothing to return.
Result<void> restore_newest(Db& db)
{
    const auto entries = TRY(list_trash(db, 1));
    TRY(restore_from_trash(db, admin, entries.front().id));
    return {};
}

// Each pass deletes the shift and brings it back, so the next one finds it again; this relies on
// the restored shift having its old id. Only one half is timed: with `times_the_restore` false the
// deletion is, and the restore runs with the clock paused.
void busy_shift(benchmark::State& state, bool times_the_restore)
{
    Db db = open_big_shop();
    const Id shift = write_busy_shift(db).value();
    const auto run = [&](bool timed, auto&& operation) {
        if (!timed)
            state.PauseTiming();
        operation().value();
        if (!timed)
            state.ResumeTiming();
    };
    for (auto _ : state) {
        run(!times_the_restore, [&] { return delete_shift(db, admin, shift); });
        run(times_the_restore, [&] { return restore_newest(db); });
    }
    // The last pass left the shift restored. It goes back to the bin, since other benchmarks open
    // the same copy of the shop.
    delete_shift(db, admin, shift).value();
}
BENCHMARK_CAPTURE(busy_shift, deleted, false)->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(busy_shift, restored, true)->Iterations(10)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
