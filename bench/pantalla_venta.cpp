// "Cobrar" with 60 categories and 40 lines. The times are those of the window's thread: what is read in the
// background, and the wait for the disk, keep nobody from typing.
#include "bench/pantalla.h"
#include "db/caja/caja.h"
#include "db/ventas/ventas.h"
#include "estado/venta.h"
#include "servicios/comprobante.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"
#include "venta/cobro.h"

#include <fmt/format.h>

namespace tendora {

namespace {

struct Counter : BenchTill {
    Counter() : BenchTill(Screen::Cobrar)
    {
        for (std::size_t count = list_categories(app.db, false)->size(); count < 60; ++count)
            (void)save_category(app.db, *app.user,
                                {.name = fmt::format("Prenda surtida {}", count), .price = 90'00});
        reload_settings(app);
        app.settings.printer.clear();
        app.settings.print_ticket = false;
        reload_shift(app);
        const std::vector<Category> categories = list_categories(app.db, false).value();
        for (const Category& category : std::span(categories).first(40))
            full_cart.items.push_back(new_cart_line(category.id, category.name, category.price));
        app.sale.cart = full_cart;
        draw();
    }

    void press(Key key)
    {
        context.push({.kind = InputEvent::Kind::key, .code = static_cast<int>(key), .down = true});
    }

    /// `prepare(picture)` is not measured.
    void measure(benchmark::State& state, FunctionRef<void(int)> prepare)
    {
        std::vector<double> times;
        for (auto _ : state) {
            prepare(static_cast<int>(times.size()));
            const double start = processor_ms();
            draw();
            times.push_back(processor_ms() - start);
            state.SetIterationTime(times.back() / 1e3);
        }
        std::ranges::sort(times);
        state.counters["p95_ms"] = times[times.size() * 95 / 100];
        state.counters["worst_ms"] = times.back();
    }

    Cart full_cart;
};

/// Below 4 ms.
void sale_screen(benchmark::State& state)
{
    Counter till;
    till.measure(state, [&](int picture) { till.use(picture); });
}
BENCHMARK(sale_screen)->Iterations(2000)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A digit, and the Enter that adds the piece and writes the draft: each below 8 ms.
void sale_screen_after_a_key(benchmark::State& state)
{
    Counter till;
    till.measure(state, [&](int picture) {
        if (picture % 2 == 0)
            till.context.push({.kind = InputEvent::Kind::character, .code = '7'});
        else
            till.press(Key::enter);
    });
    if (count_pieces(till.app.sale.cart.items) != 40 + state.iterations() / 2)
        state.SkipWithError("pieces were lost");
}
BENCHMARK(sale_screen_after_a_key)->Iterations(600)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The catalogue is read again, and the price suggestions are considered: below 8 ms.
void sale_screen_after_a_phones_sale(benchmark::State& state)
{
    Counter till;
    Db phone = open_big_shop();
    till.measure(state, [&](int) {
        (void)register_simple_sale(phone, *till.app.user, till.app.shift.value().id, till.full_cart, highest_amount,
                                   0);
    });
}
BENCHMARK(sale_screen_after_a_phones_sale)->Iterations(200)->UseManualTime()->Unit(benchmark::kMillisecond);

/// From the Enter that charges a customer to the picture of the change: below 30 ms.
void sale_charged(benchmark::State& state)
{
    Counter till;
    till.measure(state, [&](int picture) {
        if (picture > 0 && !till.app.modal.get<PostSaleDialog>())
            std::abort();
        till.app.sale.cart = till.full_cart;
        till.app.sale.sale_customer = WalletSummary{.customer_id = 1};
        open_charge_dialog(till.app);
        till.draw(.3); // or the next Enter would count as the last one
        till.press(Key::enter);
    });
}
BENCHMARK(sale_charged)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
