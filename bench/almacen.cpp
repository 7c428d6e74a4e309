/// The store: opening it, writing to it, and the reads that screens repeat in every picture.
#include "bench/escritura.h"
#include "bench/tienda_grande.h"
#include "comun/fechas.h"
#include "db/base/abrir.h"
#include "db/base/ajustes.h"
#include "db/base/lecturas.h"
#include "db/caja/caja.h"
#include "db/inventario/inventario.h"
#include "db/usuarios/usuarios.h"

#include <benchmark/benchmark.h>

namespace tendora {

namespace {

// The path is fetched before the loop. The opened store is a temporary, so each pass also pays for
// destroying it.
void open_store(benchmark::State& state)
{
    const auto& path = big_shop_file();
    for (auto _ : state)
        benchmark::DoNotOptimize(open_database(path));
}
BENCHMARK(open_store)->Unit(benchmark::kMillisecond);

// -- writing

void audited_write(benchmark::State& state)
{
    Db db = open_big_shop();
    const User admin{.id = 1, .name = "Nerea", .role = "admin"};
    // These rows must match the arguments of the call measured below: category 7, 5 pieces, lot
    // "Paca 1", and a unit cost of 8500 in cents, which the audit text spells as $85.00. If only
    // one side is changed, the ratio compares different work.
    BareWrite bare(db, {
                           "UPDATE categories SET stock=stock+5 WHERE id=7",
                           "INSERT INTO stock_entries(created_at,user_id,category_id,pieces,unit_cost,lot,note)"
                           " VALUES('2026-01-02 03:04:05',1,7,5,8500,'Paca 1','')",
                           "INSERT INTO audit(at,user_id,action,detail)"
                           " VALUES('2026-01-02 03:04:05',1,'entrada','Categoría 7: 5 piezas a $85.00')",
                       });
    // The lambda turns the result into a bool, because compare_with_bare stops the benchmark with
    // an error on false.
    compare_with_bare(state, bare,
                      [&] { return register_stock_entry(db, admin, 7, 5, 8500, "Paca 1", "").has_value(); });
}
// Manual time, because compare_with_bare reports only our write as the iteration's time; the bare
// one shows up in the counters alone.
BENCHMARK(audited_write)->UseManualTime()->MinTime(2)->Unit(benchmark::kMicrosecond);

// -- reading

/// The query itself, as after a change in the same program.
template <class Read>
void read_store(benchmark::State& state, Read read)
{
    // One connection serves the whole run, so opening it is not part of the time.
    Db db = open_big_shop();
    for (auto _ : state)
        benchmark::DoNotOptimize(read(db));
}

// This and the next four functions fix the arguments of a read, so that read_store can call each
// with the store alone.
auto business_name(Db& db)
{
    return get_setting(db, "business_name");
}
auto open_shift_summary(Db& db)
{
    return get_shift_summary(db, 3600);
}
auto today_totals(Db& db)
{
    return day_cash_totals(db, today_text());
}
auto past_cuts(Db& db)
{
    return list_closed_shifts(db, 60);
}
auto catalogue(Db& db)
{
    return list_categories(db, false);
}
BENCHMARK_CAPTURE(read_store, setting, business_name)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(read_store, users, list_users)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(read_store, shift_summary, open_shift_summary)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(read_store, day_cash_totals, today_totals)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(read_store, closed_shifts, past_cuts)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(read_store, categories, catalogue)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(read_store, auto_categories_sold, list_auto_categories_sold)->Unit(benchmark::kMillisecond);

/// What a picture pays for its categories: right after a change made by a phone, or as a rule.
void categories_in_a_picture(benchmark::State& state)
{
    Db db = open_big_shop();
    // A second connection, so that the change reaches `db` from outside, as a phone's would.
    Db phone = open_big_shop();
    (void)phone.run_batch("PRAGMA synchronous=OFF"); // only its change matters here
    const bool changed = state.range(0) != 0;
    int change = 0;
    for (auto _ : state) {
        if (changed) {
            // The write stays out of the time. The growing number gives the setting a different
            // value in each pass, so there is something to notice every time.
            state.PauseTiming();
            if (!set_setting(phone, "ticket_footer", std::to_string(++change)))
                state.SkipWithError("the change failed");
            state.ResumeTiming();
        }
        // Starting the picture is timed together with the read, since a screen pays for both.
        db.memory().start_picture(db);
        benchmark::DoNotOptimize(remembered(db, list_categories, false));
    }
}
BENCHMARK(categories_in_a_picture)->ArgName("changed")->Arg(1)->Arg(0)->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace tendora
