// Phones and till read the same file with queries of their own. Where both show a figure, it is the same.
#include "comun/fechas.h"
#include "db/apartados/apartados.h"
#include "db/monedero/monedero.h"
#include "db/reportes/estadisticas.h"
#include "db/reportes/ventas.h"
#include "db/ventas/ventas.h"
#include "muestra/tienda.h"
#include "pruebas/web/web.h"

#include <fmt/core.h>

#include <algorithm>
#include <map>

namespace tendora::web {
namespace {

using Figures = std::map<std::string, std::pair<std::int64_t, Cents>>;

// Keys the rows by label, so that comparing two results ignores their order. Rows with a zero
// count are dropped, and asking the map for a missing label gives {0, 0}: a payment method without
// sales therefore equals the till's pair of zeros.
Figures figures_of(const Json& rows)
{
    Figures figures;
    for (const Json& row : rows)
        if (row["cantidad"] != 0)
            figures[row["etiqueta"]] = {row["cantidad"], row["total"]};
    return figures;
}

// Runs the web server on a generated shop instead of the base fixture's data, and opens the same
// file for the till's own queries.
class GeneratedShopTest : public WebTest {
protected:
    GeneratedShopTest()
    {
        // The clock is fixed before the shop is generated, because the tests ask for 31 March and
        // for the month of March 2026 by date.
        set_clock_for_tests(DateTime{{2026, 3, 31}, 19, 0, 0});
        config.ruta_base = folder / "tienda.db";
        EXPECT_TRUE(generate_shop(config.ruta_base, {.days = 33, .customers = 25, .sales = 900, .layaways = 40}));
        db = open_database(config.ruta_base).value();
        // Comes last, once the configuration and db both point to the generated file.
        restart();
    }
    // The fixed clock is not part of the fixture, so it would stay set for the tests that follow.
    ~GeneratedShopTest() override { set_clock_for_tests(std::nullopt); }

    // Asks for more than 20 rows, so a loop over the ids cannot pass by having nothing to compare.
    // The table name goes into the SQL as it is: pass literals.
    std::vector<Id> ids_of(std::string_view table)
    {
        const auto ids = db.values<Id>(fmt::format("SELECT id FROM {}", table)).value();
        EXPECT_GT(ids.size(), 20U);
        return ids;
    }

    Json page(std::string_view name, Id id) { return admin.get(fmt::format("/api/{}/{}", name, id)).json(); }
};

TEST_F(GeneratedShopTest, TheDayAndTheMonthAreTheTills)
{
    Json home = admin.get("/api/inicio").json();
    const SalesReport day = build_sales_report(db, rosa, "2026-03-31", "2026-03-31").value();
    const CashSummary shift = get_shift_summary(db, get_open_shift(db).value()->id).value();
    // Without a sale that day, the comparisons below could hold between zeros.
    EXPECT_GT(total_sold(day), 0);
    EXPECT_EQ(home["resumen_dia"]["total"], total_sold(day));
    EXPECT_EQ(home["ventas"].size(), list_sales(db, "2026-03-31", "2026-03-31").value().size());
    // Layaway refunds are added back to the obtained cash. With 500 obtained, 50 refunded, 200 by
    // card and 100 by transfer, the page must say 850.
    EXPECT_EQ(home["entro"],
              obtained_cash(shift) + shift.layaway_refunds + card_total(shift) + transfer_total(shift));

    Json report = admin.get("/api/reporte?periodo=mes").json();
    const SalesReport month = build_sales_report(db, rosa, "2026-03-01", "2026-03-31").value();
    const SalesStats stats = build_sales_statistics(db, rosa, "2026-03-01", "2026-03-31").value();
    const LayawayStats layaways = count_layaways_by_status(db, rosa, "2026-03-01", "2026-03-31").value();
    EXPECT_EQ(report["total"], total_sold(month));
    EXPECT_EQ(report["tickets"], stats.tickets);
    EXPECT_EQ(report["canceladas"], month.summary.cancelled_count);
    EXPECT_EQ(report["canceladas_texto"], format_money(month.cancelled_total));
    EXPECT_EQ(report["apartados"][0]["total"], layaways.layaways_created_total);
    EXPECT_EQ(figures_of(report["por_metodo"])["Crédito"],
              std::pair(month.credit_sales_count, month.summary.credit_sales_total));
    EXPECT_EQ(figures_of(report["por_metodo"])["Apartados entregados"],
              std::pair(month.delivered_layaways_count, month.delivered_layaways_total));

    // The till's figures are rebuilt under the page's own labels. They are copied without dropping
    // zero counts, so the maps are equal only if the till lists no empty cashier, day or hour.
    Figures cashiers, days, hours;
    for (const EmployeeSales& one : month.by_employee)
        cashiers[one.name] = {one.tickets, one.total};
    for (const SeriesPoint& one : month.by_day)
        days[day_text_to_display(one.key).substr(0, 5)] = {one.count, one.total};
    // Hours go from 24 to 12: 0 gives 11 % 12 + 1 = 12 a. m., 12 gives 23 % 12 + 1 = 12 p. m., and
    // 13 gives 24 % 12 + 1 = 1 p. m.
    for (const HourSales& one : stats.by_hour)
        hours[fmt::format("{} {}. m.", (one.hour + 11) % 12 + 1, one.hour < 12 ? 'a' : 'p')] = {one.count,
                                                                                                one.total};
    EXPECT_EQ(figures_of(report["por_cajero"]), cashiers);
    EXPECT_EQ(figures_of(report["por_dia"]), days);
    EXPECT_EQ(figures_of(report["por_hora"]), hours);
    // The equal sizes catch a category the page left out; the search below checks name, pieces and
    // amount of each row without depending on the order.
    EXPECT_EQ(report["por_producto"].size(), month.by_category.size());
    for (const Json& row : report["por_producto"])
        EXPECT_TRUE(std::ranges::any_of(month.by_category, [&](const CategorySales& one) {
            return row["etiqueta"] == one.name && row["cantidad"] == one.pieces && row["total"] == one.amount;
        })) << row;
}

TEST_F(GeneratedShopTest, EachCutLayawayAndWalletIsTheTills)
{
    for (const Id id : ids_of("shifts")) {
        Json cut = page("corte", id);
        const CashSummary summary = get_shift_summary(db, id).value();
        const auto counted = get_shift(db, id).value()->counted_cash;
        EXPECT_EQ(cut["esperado"], expected_cash(summary)) << id;
        // A shift with no counted cash must give null, not zero, which would read as a cut that
        // matched. Counting 950 where 1000 was expected gives -50.
        EXPECT_EQ(cut["diferencia"], counted ? Json(*counted - expected_cash(summary)) : Json()) << id;
        EXPECT_EQ(cut["tarjeta_texto"], format_money(card_total(summary))) << id;
        EXPECT_EQ(cut["transferencia_texto"], format_money(transfer_total(summary))) << id;
        EXPECT_EQ(cut["ventas_texto"], format_money(summary.cash_sales_total)) << id;
        EXPECT_EQ(cut["retiros"].size(), list_shift_withdrawals(db, id).value().size()) << id;
        // The cash lines shown on the page have to add up to the expected cash. A line of 100.00
        // and one of 30.00 with sign "-" make 10000 - 3000 = 7000 cents.
        Cents by_lines = 0;
        for (const Json& line : cut["efectivo"])
            by_lines += parse_money(line["valor"].get<std::string>()).value() * (line["signo"] == "-" ? -1 : 1);
        EXPECT_EQ(by_lines, expected_cash(summary)) << id;
    }
    for (const Id id : ids_of("layaways")) {
        Json detail = page("apartado", id);
        const Layaway layaway = require_layaway(db, id).value();
        // The mark joins status and paid amount, so it changes when either of them does.
        EXPECT_EQ(detail["apartado"]["huella"], layaway.status + "|" + format_money(layaway.paid)) << id;
        EXPECT_EQ(detail["apartado"]["saldo"], layaway.remaining()) << id;
        // Both sides are booleans: the page must say "vencido" exactly when the till counts the
        // layaway as overdue.
        EXPECT_EQ(detail["apartado"]["estado"] == "vencido", is_layaway_overdue(layaway)) << id;
        EXPECT_EQ(detail["abonos"].size(), list_layaway_movements(db, id).value().size()) << id;
    }
    const WalletConfig rule = load_wallet_config(db).value();
    const Json customers = admin.get("/api/clientes").json()["lista"];
    EXPECT_EQ(customers.size(), ids_of("customers").size());
    // At least one wallet must hold money, or the balances could agree by all being zero.
    EXPECT_GT(customers[0]["monedero"], 0);
    for (const Json& row : customers) {
        const WalletSummary wallet = get_wallet_summary(db, row["id"]).value().value();
        Json detail = page("cliente", row["id"]);
        EXPECT_EQ(row["monedero"], wallet.balance) << row;
        EXPECT_EQ(row["comprado_texto"], format_money(sum_wallet_purchases(db, row["id"]).value())) << row;
        EXPECT_EQ(detail["monedero_texto"], format_money(wallet.balance)) << row;
        // What is missing is the rest of the current step: with a reward every 500 and a progress
        // of 120, the text must name 380.
        EXPECT_EQ(detail["falta"],
                  fmt::format("Le faltan {} en compras para ganar {}.", format_money(rule.every - wallet.progress),
                              format_money(rule.reward)));
    }
}

} // namespace
} // namespace tendora::web
