/// The sales ledger on the shop of five years.
#include "bench/escritura.h"
#include "bench/tienda_grande.h"
#include "comun/fechas.h"
#include "db/caja/caja.h"
#include "db/monedero/monedero.h"
#include "db/ventas/historial.h"

namespace tendora {
namespace {

constexpr Id customers = 300;

/// Against the same rows in bare SQLite, which asks the store nothing. Each side has customers of its own.
void three_line_sale(benchmark::State& state)
{
    constexpr Id first_customer = 42;
    Db db = open_big_shop();
    if (state.range(0))
        for (Id customer = first_customer; customer < first_customer + customers; ++customer)
            get_wallet_summary(db, customer).value();
    const std::string bare_customer = std::to_string(first_customer + customers) + "+?1";
    const User cashier{.id = 1, .name = "Nerea", .role = "admin"};
    const Id shift = get_open_shift(db).value().value().id;
    const Cart cart{{{3, "Blusa", 2, 15000, 0}, {7, "Falda", 1, 25000, 0}, {11, "Vestido", 1, 35000, 0}}};
    const std::string shift_and_cashier = std::to_string(shift) + ",1";
    const std::string the_sale = "(SELECT MAX(id) FROM sales)";
    const auto line = [&](const std::string& values) {
        return "INSERT INTO sale_items(sale_id,category_id,description,qty,price,discount) VALUES(" + the_sale +
               "," + values + ",0)";
    };
    BareWrite bare(
        db, {
                "INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,cash,change_given) VALUES(" +
                    shift_and_cashier + "," + bare_customer + ",'" + now_timestamp() +
                    "','contado',90000,100000,10000)",
                line("3,'Blusa',2,15000"),
                line("7,'Falda',1,25000"),
                line("11,'Vestido',1,35000"),
                "UPDATE categories SET stock=stock-2 WHERE id=3",
                "UPDATE categories SET stock=stock-1 WHERE id=7",
                "UPDATE categories SET stock=stock-1 WHERE id=11",
                "INSERT INTO wallet(customer_id,created_at,user_id,kind,amount,base,sale_id) VALUES(" +
                    bare_customer + ",'" + now_timestamp() + "',1,'compra',0,90000," + the_sale + ")",
                "INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,ref_id) VALUES(" +
                    shift_and_cashier + ",'" + now_timestamp() + "','venta','efectivo',90000," + the_sale + ")",
            });
    Id sales = 0;
    compare_with_bare(state, bare, [&] {
        const CashPayment payment{.cash = 100000, .customer_id = first_customer + sales++};
        return register_cash_sale(db, cashier, shift, cart, payment).has_value();
    });
}
// A sale sums its customer's wallet, whose rows lie all over the file. Till and phone have read them a moment
// before, in finding the customer by phone; without that look-up the sale itself has to fetch them.
BENCHMARK(three_line_sale)
    ->ArgName("looked_up")
    ->Arg(0) // first, while the cache has no memory yet
    ->Arg(1)
    ->UseManualTime()
    ->Iterations(customers)
    ->Unit(benchmark::kMicrosecond);

/// To stay below 25 ms.
void newest_thousand_tickets(benchmark::State& state)
{
    Db db = open_big_shop();
    for (auto _ : state)
        if (list_latest_sales(db, 1000).value().size() != 1000)
            state.SkipWithError("tickets are missing");
}
BENCHMARK(newest_thousand_tickets)->Unit(benchmark::kMillisecond);

/// "Todos", in the background: by each column of the list.
void history_sorted(benchmark::State& state)
{
    Db db = open_big_shop();
    for (auto _ : state)
        if (read_history(db, {static_cast<HistoryColumn>(state.range(0)), state.range(1) != 0}, 1000)->count == 0)
            state.SkipWithError("nothing was read");
}
BENCHMARK(history_sorted)
    ->ArgNames({"column", "descending"})
    ->ArgsProduct({benchmark::CreateDenseRange(0, 6, 1), {0, 1}})
    ->Unit(benchmark::kMillisecond);

} // namespace
} // namespace tendora
