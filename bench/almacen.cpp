/// The store: opening it, writing to it, and the reads that screens repeat in every picture.
#include "bench/tienda_grande.h"
#include "comun/fechas.h"
#include "db/base/abrir.h"
#include "db/base/ajustes.h"
#include "db/base/lecturas.h"
#include "db/caja/caja.h"
#include "db/inventario/inventario.h"
#include "db/usuarios/usuarios.h"

#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <array>
#include <chrono>

namespace tendora {

namespace {

using Clock = std::chrono::steady_clock;

void open_store(benchmark::State& state)
{
    const auto& path = big_shop_file();
    for (auto _ : state)
        benchmark::DoNotOptimize(open_database(path));
}
BENCHMARK(open_store)->Unit(benchmark::kMillisecond);

// -- writing

/// Goods received, in bare SQLite: what `register_stock_entry` cannot do without.
class BareEntry {
public:
    explicit BareEntry(Db& db)
    {
        const char* texts[] = {
            "BEGIN IMMEDIATE",
            "UPDATE categories SET stock=stock+5 WHERE id=7",
            "INSERT INTO stock_entries(created_at,user_id,category_id,pieces,unit_cost,lot,note)"
            " VALUES('2026-01-02 03:04:05',1,7,5,8500,'Paca 1','')",
            "INSERT INTO audit(at,user_id,action,detail)"
            " VALUES('2026-01-02 03:04:05',1,'entrada','Categoría 7: 5 piezas a $85.00')",
            "COMMIT",
        };
        for (std::size_t i = 0; i < m_statements.size(); ++i)
            sqlite3_prepare_v2(db.handle(), texts[i], -1, &m_statements[i], nullptr);
    }
    BareEntry(const BareEntry&) = delete;
    ~BareEntry()
    {
        for (sqlite3_stmt* statement : m_statements)
            sqlite3_finalize(statement);
    }

    bool write()
    {
        bool done = true;
        for (sqlite3_stmt* statement : m_statements) {
            done = done && sqlite3_step(statement) == SQLITE_DONE;
            sqlite3_reset(statement);
        }
        return done;
    }

private:
    std::array<sqlite3_stmt*, 5> m_statements{};
};

/// Taken in turns, since the disk is not equally fast all the time. `times_bare` is to stay below 1.2.
void audited_write(benchmark::State& state)
{
    Db db = open_big_shop();
    const User admin{.id = 1, .name = "Nerea", .role = "admin"};
    BareEntry bare(db);
    std::chrono::duration<double> audited_time{};
    std::chrono::duration<double> bare_time{};
    for (auto _ : state) {
        const auto start = Clock::now();
        const bool audited = register_stock_entry(db, admin, 7, 5, 8500, "Paca 1", "").has_value();
        const auto middle = Clock::now();
        const bool written = bare.write();
        const auto end = Clock::now();
        if (!audited || !written) {
            state.SkipWithError("a write failed");
            return;
        }
        audited_time += middle - start;
        bare_time += end - middle;
        state.SetIterationTime(std::chrono::duration<double>(middle - start).count());
    }
    state.counters["times_bare"] = audited_time / bare_time;
}
BENCHMARK(audited_write)->UseManualTime()->MinTime(2)->Unit(benchmark::kMicrosecond);

// -- reading

/// The query itself, as after a change in the same program.
template <class Read>
void read_store(benchmark::State& state, Read read)
{
    Db db = open_big_shop();
    for (auto _ : state)
        benchmark::DoNotOptimize(read(db));
}

std::string business_name(Db& db)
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
    Db phone = open_big_shop();
    (void)phone.run_batch("PRAGMA synchronous=OFF"); // only its change matters here
    const bool changed = state.range(0) != 0;
    int change = 0;
    for (auto _ : state) {
        if (changed) {
            state.PauseTiming();
            if (!set_setting(phone, "ticket_footer", std::to_string(++change)))
                state.SkipWithError("the change failed");
            state.ResumeTiming();
        }
        db.memory().start_picture(db);
        benchmark::DoNotOptimize(remembered(db, list_categories, false));
    }
}
BENCHMARK(categories_in_a_picture)->ArgName("changed")->Arg(1)->Arg(0)->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace tendora
