/*
 * Times the payments screen's tabs, undisturbed and after another connection's write, and also the
 * building of a sales report without any screen. The argument picks the tab, 0 to 2; for the
 * report it is how many days before today the period begins.
 */
#include "bench/pantalla.h"
#include "db/reportes/ventas.h"
#include "estado/pagos.h"

namespace tendora {

namespace {

struct PaymentsDesk : BenchTill {
    explicit PaymentsDesk(std::int64_t tab) : BenchTill(Screen::Pagos)
    {
        app.payments.payments_tab = static_cast<PaymentsTab>(tab);
        app.payments.payments_months_back = 1; // a whole month
    }
};

void payments_tab(benchmark::State& state)
{
    PaymentsDesk desk(state.range(0));
    measure_pictures(state, desk);
}
BENCHMARK(payments_tab)->DenseRange(0, 2)->Iterations(2000)->Unit(benchmark::kMillisecond);

void payments_tab_after_a_phones_change(benchmark::State& state)
{
    PaymentsDesk desk(state.range(0));
    Db phone = open_big_shop();
    measure_pictures(state, desk, [&](int picture) { change_something(phone, picture); });
}
BENCHMARK(payments_tab_after_a_phones_change)->DenseRange(0, 2)->Iterations(200)->Unit(benchmark::kMillisecond);

void sales_report_of_days(benchmark::State& state)
{
    Db db = open_big_shop();
    // The first `value()` is for the read, the second for the user, who may not exist.
    const User admin = find_user(db, 1).value().value();
    for (auto _ : state)
        benchmark::DoNotOptimize(
            build_sales_report(db, admin, date_in_days(-state.range(0)), today_text()).value());
}
// No iterations are fixed here, so the library repeats each period until its timing is steady
// enough.
BENCHMARK(sales_report_of_days)->Arg(31)->Arg(365)->Arg(1826)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
