/// The lists of customers, debtors and layaways, as their screens read them after a change.
#include "db/clientes/clientes.h"

#include "bench/tienda_grande.h"
#include "db/apartados/apartados.h"
#include "db/monedero/monedero.h"

#include <benchmark/benchmark.h>

namespace tendora {

namespace {

// The question is kept by value and passed again in each pass. Any read fits whose result can be
// tested for failure and points to something with empty() and size().
template <class Read, class... Question>
void read_list(benchmark::State& state, Read read, Question... question)
{
    Db db = open_big_shop();
    for (auto _ : state) {
        const auto list = read(db, question...);
        // An empty list counts as a failure too, since a time for no rows would say nothing. After
        // SkipWithError a ranged loop has to be left by hand, hence the return.
        if (!list || list->empty()) {
            state.SkipWithError("nothing was read");
            return;
        }
        // Overwritten in each pass, not summed: it shows the size of the last list.
        state.counters["rows"] = static_cast<double>(list->size());
    }
}

// The first two are to stay below 25 ms, the debtors below 150 ms.
BENCHMARK_CAPTURE(read_list, customers, list_customers, "", 500, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(read_list, active_layaways, list_layaways, "", LayawayFilter::Active, std::nullopt)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(read_list, debtors, list_customers, "", no_limit, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(read_list, everybody, list_customers, "", no_limit, false)->Unit(benchmark::kMillisecond);
// The same call as `everybody` but for the search text, so the two times show what searching
// changes.
BENCHMARK_CAPTURE(read_list, everybody_called_marta, list_customers, "marta", no_limit, false)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(read_list, layaways_by_customer, group_layaways_by_customer, "", LayawayFilter::All)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(read_list, wallet_balances, list_wallet_balances)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(read_list, wallet_reminders, list_wallet_reminders)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
