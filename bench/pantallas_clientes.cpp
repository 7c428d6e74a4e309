/// "Clientes", "Créditos" and "Apartados", each with its longest detail open.
#include "bench/pantalla.h"
#include "estado/apartados.h"
#include "estado/clientes.h"
#include "estado/creditos.h"
#include "servicios/enlaces.h"

namespace tendora {

namespace {

// `rows` is a table name, with a WHERE if needed, and goes into the query as it stands: pass only
// fixed text. The customer with the most rows comes first; among equals the choice is SQLite's.
// There must be at least one row, as the result is taken without a check.
Id busiest_customer(Db& db, std::string_view rows)
{
    const std::string query =
        "SELECT customer_id FROM " + std::string(rows) + " GROUP BY 1 ORDER BY COUNT(*) DESC LIMIT 1";
    return db.value<Id>(query).value();
}

struct Customers : BenchTill {
    Customers() : BenchTill(Screen::Clientes)
    {
        // Sales without a customer would form a group of their own under NULL, which could be the
        // largest.
        open_customer_profile(app, busiest_customer(app.db, "sales WHERE customer_id IS NOT NULL"));
        search.clear();
    }
    // These refer into the till's own state, so writing to them changes what the next picture
    // shows. The three tills use the same two names, `search` and `sort`, which is all the
    // templates below need to work with each of them. The base class is built first, so `app`
    // exists by now.
    std::string& search = app.customers.customer_search;
    SortState& sort = app.customers.customer_sort;
};

struct Credits : BenchTill {
    Credits() : BenchTill(Screen::Creditos)
    {
        open_credit_account(app, busiest_customer(app.db, "sales WHERE kind='credito'"));
    }
    std::string& search = app.credits.credit_search;
    SortState& sort = app.credits.credit_sort;
};

struct Layaways : BenchTill {
    Layaways() : BenchTill(Screen::Apartados)
    {
        open_layaway(app, busiest_customer(app.db, "layaways"), std::nullopt);
    }
    std::string& search = app.layaways.layaway_search;
    SortState& sort = app.layaways.layaway_sort;
};

template <class Till>
void in_use(benchmark::State& state)
{
    Till till;
    wait_for_lists(till);
    measure_pictures(state, till);
}

template <class Till>
void after_a_change(benchmark::State& state)
{
    Till till;
    wait_for_lists(till);
    measure_pictures(state, till, [&](int picture) {
        wait_for_tasks();
        change_something(till.app.db, picture);
    });
}

// Differs from `after_a_change` only in who writes: here it is a second connection, as when a
// phone uses the shop.
template <class Till>
void after_a_phones_change(benchmark::State& state)
{
    Till till;
    wait_for_lists(till);
    Db phone = open_big_shop();
    measure_pictures(state, till, [&](int picture) {
        wait_for_tasks();
        change_something(phone, picture);
    });
}

// No order and no search is asked for twice: its answer would be remembered.

template <class Till>
void after_a_sort(benchmark::State& state)
{
    Till till;
    wait_for_lists(till);
    // Picture 1 asks for column 0 descending, pictures 2 and 3 for column 1 ascending and
    // descending, and picture 11 for column 5 descending.
    measure_pictures(state, till, [&](int picture) { till.sort = {picture / 2, picture % 2 == 1}; });
}

template <class Till>
void after_a_letter(benchmark::State& state)
{
    Till till;
    wait_for_lists(till);
    // Picture 1 searches for "a" and picture 26 for "z". A 27th would search for "{", so the
    // iterations below must stay at 26 or fewer.
    measure_pictures(state, till,
                     [&](int picture) { till.search = std::string(1, static_cast<char>('a' + picture - 1)); });
}

// The last line has no semicolon: the one after each use ends it.
#define MEASURE_SCREEN(Till)                                                                                       \
    BENCHMARK(in_use<Till>)->Iterations(2000)->Unit(benchmark::kMillisecond);                                      \
    BENCHMARK(after_a_change<Till>)->Iterations(40)->Unit(benchmark::kMillisecond);                                \
    BENCHMARK(after_a_phones_change<Till>)->Iterations(40)->Unit(benchmark::kMillisecond);                         \
    BENCHMARK(after_a_sort<Till>)->Iterations(11)->Unit(benchmark::kMillisecond);                                  \
    BENCHMARK(after_a_letter<Till>)->Iterations(26)->Unit(benchmark::kMillisecond)

MEASURE_SCREEN(Customers);
MEASURE_SCREEN(Credits);
MEASURE_SCREEN(Layaways);

} // namespace

} // namespace tendora
