/// Corrections that leave something behind: what changes, what stays, and what is said of it.
#include "comun/fechas.h"
#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "db/pagos/nomina.h"
#include "db/pagos/pacas.h"
#include "db/reportes/pacas.h"
#include "db/reportes/ventas.h"
#include "pruebas/almacen/clientela.h"
#include "pruebas/mostrador/mostrador.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

#include <map>
#include <set>

namespace tendora {
namespace {

using Names = std::set<std::string_view>;

// Pins the clock to 10:minute on 5 March 2026, the one day that read_books asks the sales report
// for.
void at_minute(int minute)
{
    set_clock_for_tests(DateTime{{2026, 3, 5}, 10, minute});
}

// Each is the first of its kind in a new shop, and paid out of the drawer or into it. All happens to customer 1.

void pay_a_wage(Db& db)
{
    // Takes 300.00 out of the drawer for employee 2. With nothing before it in the new shop, the
    // withdrawal is movement 1, the number the phone requests use.
    ASSERT_TRUE(pay_employee(db, rosa, {2, "sueldo", "2026-03-02", "2026-03-04", 300'00, 0, 0, 0, 0, "caja", ""}));
}

void buy_a_bale(Db& db)
{
    ASSERT_TRUE(buy_pack_from_supplier(db, rosa, {"2026-03-05", 900'00, 400'00, "", "Lupe", 0, "caja"}));
}

void sell_a_coat(Db& db)
{
    // The 1,200.00 passes the wallet_every of 1000, so customer 1 has a wallet balance that a
    // later correction can leave alone. The same amount is written out in the sentence
    // same_ticket.
    ASSERT_TRUE(register_cash_sale(db, ana, 1, garment_of(1'200'00), {.cash = 1'200'00, .customer_id = 1}));
}

void pay_a_debt(Db& db)
{
    // Owes 2,000.00 and pays 1,200.00, so 800.00 of debt remains and the payment is large enough
    // to earn wallet money. Both figures must be above zero for the cases that expect them to
    // stay.
    ASSERT_TRUE(register_credit_sale(db, ana, 1, garment_of(2'000'00), {.customer_id = 1}));
    ASSERT_TRUE(register_credit_payment(db, ana, 1, 1, 1'200'00, "efectivo"));
}

void withdraw(Db& db)
{
    // A withdrawal tied to no wage and no bale, so deleting it must give none of the warnings.
    ASSERT_TRUE(withdraw_cash(db, rosa, 1, 20'00, "Bolsas", {}));
}

void close_the_shift(Db& db)
{
    // 4,700.00 is the 5,000.00 the shift began with less the 300.00 wage.
    ASSERT_TRUE(close_shift(db, rosa, everybodys_pin, {.shift_id = 1, .counted = 4'700'00}));
}

class Corrections : public TillTest {
protected:
    // Gives the real clock back, or the pinned time would reach tests that run later in the same
    // process.
    ~Corrections() override { set_clock_for_tests(std::nullopt); }

    // Run before each case. A database of its own makes every numbering begin at 1, which the
    // fixed ids in the helpers and in the phone requests rely on.
    void open_new_shop()
    {
        // Comes first so that all that follows is recorded at 10:00, even when the case before had
        // moved the clock to 10:01.
        at_minute(0);
        // A message left by the previous case could otherwise be read as if this one had said it.
        app.status.reset();
        app.db = open_memory_database().value();
        add_staff(app.db);
        ASSERT_TRUE(set_setting(app.db, "wallet_every", "1000"));
        // Customer 1 has no phone and customer 2 has one, so merging 2 into 1 shows up as a change
        // in "phone".
        ASSERT_TRUE(save_customer(app.db, rosa, {.name = "Marta"}));
        ASSERT_TRUE(save_customer(app.db, rosa, {.name = "Luz", .phone = "6141234567"}));
        begin_shift(5'000'00);
    }

    // Takes a snapshot of the figures a correction might touch, under the names the cases use. Two
    // snapshots compared name by name tell what a correction changed.
    std::map<std::string_view, Cents> read_books()
    {
        const auto sum = [&](std::string_view query) { return app.db.value<Cents>(query).value(); };
        const SalesReport report = build_sales_report(app.db, rosa, "2026-03-05", "2026-03-05").value();
        // Only cash movements count and withdrawals are negative: the wage adds -300.00, and
        // deleting its movement or changing it to card takes that away. IFNULL turns the sum of an
        // empty table into 0. The phone is read as a number so that it fits among the amounts.
        return {
            {"cash", sum("SELECT IFNULL(SUM(iif(kind='retiro',-amount,amount)),0) FROM movements"
                         " WHERE method='efectivo'")},
            {"sold", total_sold(report)},
            {"profit", total_profit(report)},
            {"wallet", get_wallet_balance(app.db, 1).value()},
            {"debt", get_customer_credit_balance(app.db, 1).value()},
            {"phone", sum("SELECT CAST(phone AS INTEGER) FROM customers WHERE id=1")},
            {"wages", sum("SELECT IFNULL(SUM(total),0) FROM payroll")},
            {"owed for bales", sum("SELECT IFNULL(SUM(owed),0) FROM packs")},
        };
    }
};

// Each case opens a new shop, runs its preparations, takes the books, makes the correction by
// clicks or by a phone request, and takes the books again. It then checks which figures moved and
// which of the warning sentences was shown.
TEST_F(Corrections, SayHowFarTheyGo)
{
    constexpr std::string_view still_paid =
        "Retiro borrado; en Pagos sigue como pagado. Si falta pagarlo, haz otro retiro.";
    constexpr std::string_view still_withdrawn = "Paca borrada. Si se pagó de la caja, borra también su retiro.";
    // Takes the place of still_withdrawn once the shift is closed, as the withdrawal then belongs
    // to a cut.
    constexpr std::string_view still_in_cut =
        "Paca borrada; su retiro sigue en el corte. Para anotarla otra vez: Pagos, «Ventas del negocio».";
    constexpr std::string_view same_ticket =
        "El ticket 1 sigue en $1,200.00: lo vendido, la ganancia y el monedero no cambian.";
    constexpr std::string_view still_sold =
        "Solo se borra el pago; el ticket 1 sigue vendido. Para borrar la venta, usa «Borrar» en Ventas.";
    constexpr std::string_view same_wallet = "El monedero no cambia; si ganó de más, corrígelo en Clientes.";
    constexpr std::string_view same_payment = "En Pagos no cambia lo que se pagó.";
    constexpr std::string_view paid_in_cut = "Los sueldos y las pacas que se pagaron en él siguen pagados.";

    using Steps = std::vector<std::string_view>;
    // Button texts in the order they are clicked. A changed label or an added confirmation breaks
    // the path here.
    const Steps at_the_till{"Caja y corte", "Borrar", "Sí, borrar"};
    const Steps in_reports{"Reportes", "Hoy", "Movimientos", "Borrar", "Entiendo, continuar", "Sí, modificar"};
    // Changing the method to card keeps the movement but takes it out of the cash sum, which
    // counts only "efectivo".
    const Steps to_card{
        "Reportes",     "Hoy", "Movimientos", "Editar", "Tarjeta", "Guardar cambio", "Entiendo, continuar",
        "Sí, modificar"};
    const Steps bale{"Reportes", "Hoy", "Ganancia", "Borrar", "Sí, borrar"};
    const Steps cut{"Caja y corte", "Borrar", "Sí, continuar", "Sí, borrar"};
    // A phone request is the operation's name followed by its arguments as JSON. The leading
    // bracket of the last step is what tells it from a list of clicks.
    const Steps on_the_phone{"movimiento_borrar", "[1]"};
    const Steps bale_on_the_phone{"paca_borrar", "[1]"};

    const struct {
        std::string_view correction;
        std::vector<void (*)(Db&)> before;
        Steps steps; ///< clicks, or a phone's request
        // `changes` is the exact set of figures that move; one more or one less fails. `stays`
        // names figures that must also be above or below zero beforehand.
        Names changes, stays;
        // The one sentence that must be shown; empty means that none of them may be.
        std::string_view said;
    } cases[] = {
        {"a wage's withdrawal deleted", {pay_a_wage}, at_the_till, {"cash"}, {"wages"}, still_paid},
        {"in the reports", {pay_a_wage}, in_reports, {"cash"}, {"wages"}, still_paid},
        {"on the phone", {pay_a_wage}, on_the_phone, {"cash"}, {"wages"}, still_paid},
        {"changed", {pay_a_wage}, to_card, {"cash"}, {"wages"}, same_payment},
        {"a bale's withdrawal deleted", {buy_a_bale}, at_the_till, {"cash"}, {"owed for bales"}, still_paid},
        {"an instalment's",
         {[](Db& db) {
             // The second amount is 0 here, where buy_a_bale has 400.00, so the withdrawal to be
             // deleted is the instalment of 100.00.
             ASSERT_TRUE(buy_pack_from_supplier(db, rosa, {"2026-03-05", 900'00, 0, "", "", 0, "caja"}));
             ASSERT_TRUE(pay_pack_instalment(db, rosa, 1, 100'00, "caja"));
         }},
         at_the_till,
         {"cash"},
         {"owed for bales"},
         still_paid},
        {"a bale deleted", {buy_a_bale}, bale, {"profit", "owed for bales"}, {"cash"}, still_withdrawn},
        {"on the phone", {buy_a_bale}, bale_on_the_phone, {"profit", "owed for bales"}, {"cash"}, still_withdrawn},
        {"after the cut",
         {buy_a_bale, close_the_shift},
         bale_on_the_phone,
         {"profit", "owed for bales"},
         {"cash"},
         still_in_cut},
        {"a sale's payment changed", {sell_a_coat}, to_card, {"cash"}, {"sold", "profit", "wallet"}, same_ticket},
        {"deleted", {sell_a_coat}, in_reports, {"cash"}, {"sold", "profit", "wallet"}, still_sold},
        {"a credit payment changed", {pay_a_debt}, to_card, {"cash"}, {"debt", "wallet"}, same_wallet},
        {"deleted", {pay_a_debt}, in_reports, {"cash", "debt"}, {"wallet"}, same_wallet},
        {"a cut deleted", {pay_a_wage, close_the_shift}, cut, {"cash"}, {"wages"}, paid_in_cut},
        {"customers merged", {sell_a_coat}, {"cliente_unir", "[1,2]"}, {"phone"}, {"wallet"}, ""},

        // Nothing stays behind, and none of these sentences is true.
        {"a withdrawal that paid nothing", {withdraw}, at_the_till, {"cash"}, {}, ""},
        {"one with the number of a wage's",
         {pay_a_wage,
          [](Db& db) {
              // Deleting movement 1 frees its number and the next withdrawal gets it again. The
              // clock moves to 10:01 so that the two differ in time, and the new one must not be
              // taken for the wage's.
              ASSERT_TRUE(delete_cash_movement(db, rosa, 1));
              at_minute(1);
          },
          withdraw},
         on_the_phone,
         {"cash"},
         {"wages"},
         ""},
        {"one of a bale that is gone",
         {buy_a_bale, [](Db& db) { ASSERT_TRUE(delete_pack(db, rosa, 1)); }},
         in_reports,
         {"cash"},
         {},
         ""},
        {"a bale whose withdrawal is gone",
         {buy_a_bale, [](Db& db) { ASSERT_TRUE(delete_cash_movement(db, rosa, 1)); }},
         bale,
         {"profit", "owed for bales"},
         {},
         ""},
        {"the payment of a cancelled ticket",
         {sell_a_coat, [](Db& db) { ASSERT_TRUE(db.run("UPDATE sales SET status='cancelada'")); }},
         in_reports,
         {"cash"},
         {},
         ""},
        {"a payment of somebody who has left",
         {pay_a_debt, [](Db& db) { ASSERT_TRUE(delete_customer(db, rosa, 1)); }},
         in_reports,
         {"cash", "debt"},
         {"wallet"},
         ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("{}, {}", c.correction, fmt::join(c.steps, ", ")));
        open_new_shop();
        for (const auto& prepare : c.before)
            prepare(app.db);
        const auto before = read_books();

        std::string read;
        if (c.steps.back().starts_with('[')) {
            const auto operation =
                std::ranges::find(web_admin::list_operations(), c.steps.front(), &web_admin::Operation::name);
            // Runs the operation directly as rosa, without the till's windows; its "mensaje" is
            // the text to be checked.
            const auto answer = operation->run(app.db, rosa, Json::parse(c.steps.back()));
            ASSERT_TRUE(answer);
            read = answer->at("mensaje");
        } else {
            for (const std::string_view step : c.steps) {
                till.wait(1);
                till.click(step);
                // Gathered after every click, since a sentence may stand only in a confirmation
                // that the next click closes.
                read += till.everything();
            }
        }

        const auto after = read_books();
        Names changed;
        for (const auto& [name, amount] : before)
            if (after.at(name) != amount)
                changed.insert(name);
        EXPECT_EQ(changed, c.changes);
        // A figure that was zero all along would pass as unchanged and prove nothing.
        for (const std::string_view name : c.stays)
            EXPECT_NE(before.at(name), 0) << name;
        // Looks for every sentence in every case, so a wrong one fails as surely as a missing one.
        // A new sentence must be added to this list too, or its appearance elsewhere goes
        // unnoticed.
        for (const std::string_view sentence : {still_paid, still_withdrawn, still_in_cut, same_ticket, still_sold,
                                                same_wallet, same_payment, paid_in_cut})
            EXPECT_EQ(read.contains(sentence), sentence == c.said) << sentence << "\namong:\n" << read;
    }
}

} // namespace
} // namespace tendora
