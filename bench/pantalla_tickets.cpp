/// "Tickets" with its longest list and a ticket open, and "Papelera" full.
#include "bench/pantalla.h"
#include "db/base/lecturas.h"
#include "db/papelera/papelera.h"
#include "db/ventas/ventas.h"
#include "estado/papelera.h"
#include "estado/tickets.h"
#include "servicios/enlaces.h"

namespace tendora {

namespace {

// Opens the first of the latest sales, so the shop must have one: `at(0)` throws on an empty list.
// The lists are waited for here, and the benchmarks can measure from their first picture on.
struct TicketHistory : BenchTill {
    TicketHistory() : BenchTill(Screen::Tickets)
    {
        app.tickets.show_all = true;
        select_ticket(app, list_latest_sales(app.db, 1).value().at(0).id);
        wait_for_lists(*this);
    }
};

void tickets_all(benchmark::State& state)
{
    TicketHistory till;
    measure_pictures(state, till);
}
BENCHMARK(tickets_all)->Iterations(2000)->Unit(benchmark::kMillisecond);

void tickets_after_a_phones_change(benchmark::State& state)
{
    TicketHistory till;
    // The constructor has already loaded the list of all tickets. With 0 the switch comes after
    // that, and the unmeasured picture in `measure_pictures` is the first to ask for the other
    // list.
    till.app.tickets.show_all = state.range(0) != 0;
    Db phone = open_big_shop();
    measure_pictures(state, till, [&](int picture) {
        // Reads begun by the picture before must end first, or they would overlap with the new
        // change and its picture.
        wait_for_tasks();
        change_something(phone, picture);
    });
}
BENCHMARK(tickets_after_a_phones_change)
    ->ArgName("all")
    ->Arg(0)
    ->Arg(1)
    ->Iterations(100)
    ->Unit(benchmark::kMillisecond);

/// Nothing is remembered of an order that was shown before. What sorts all tickets is not the window's thread.
void tickets_sorted(benchmark::State& state)
{
    TicketHistory till;
    measure_pictures(state, till, [&](int picture) {
        wait_for_tasks();
        till.app.db.memory().forget();
        // Picture 1 sorts by column 1 ascending, picture 2 by column 2 descending, picture 7 by
        // column 0 ascending. As 7 is odd, all 14 pairs of column and direction come up before one
        // repeats; from picture 15 on they do, which is why the memory is emptied each time.
        till.app.tickets.sort = {.column = picture % 7, .descending = picture % 2 == 0};
    });
}
BENCHMARK(tickets_sorted)->Iterations(100)->Unit(benchmark::kMillisecond);

void tickets_searched(benchmark::State& state)
{
    TicketHistory till;
    // 97, 194, 291 and so on: no text is searched for twice.
    measure_pictures(state, till, [&](int picture) { till.app.tickets.search = std::to_string(picture * 97); });
}
BENCHMARK(tickets_searched)->Iterations(100)->Unit(benchmark::kMillisecond);

struct FullBin : BenchTill {
    FullBin() : BenchTill(Screen::Papelera)
    {
        app.trash.trash_filter = TrashFilter::All;
        // One transaction for all 500 entries, so that they are not committed one by one. It has
        // to be committed before the first picture is drawn.
        auto tx = Transaction::begin(app.db).value();
        for (int entry = 0; entry < 500; ++entry)
            create_trash_entry(app.db, *app.user, "ticket", "Ticket 1234 · Venta · $349.00").value();
        if (!tx.commit())
            std::abort();
    }
};

void trash_full(benchmark::State& state)
{
    FullBin till;
    measure_pictures(state, till);
}
BENCHMARK(trash_full)->Iterations(2000)->Unit(benchmark::kMillisecond);

void trash_after_a_phones_change(benchmark::State& state)
{
    FullBin till;
    Db phone = open_big_shop();
    measure_pictures(state, till, [&](int picture) { change_something(phone, picture); });
}
BENCHMARK(trash_after_a_phones_change)->Iterations(100)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
