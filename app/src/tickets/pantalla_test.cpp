/*
 * Plays through the tickets screen on a simulated till with a fixed clock in March 2026. The
 * fixture opens a shift; tests store sales and layaways mostly straight through the database
 * functions, then click, type and read by the texts on the screen. Rows are checked with listed(),
 * which asks list_ticket_rows with the view's present filters and sorting, so it sees the effect
 * of the clicks but not the drawing. Sales and layaways are both numbered from 1, and the expected
 * numbers rest on the order of the calls.
 */
#include "db/apartados/apartados.h"
#include "db/ventas/cancelacion.h"
#include "estado/apartados.h"
#include "estado/creditos.h"
#include "estado/tickets.h"
#include "estado/venta.h"
#include "pruebas/almacen/clientela.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mostrador/reposo.h"
#include "servicios/enlaces.h"
#include "servicios/turno.h"
#include "tickets/acciones.h"
#include "tickets/filas.h"

#include <fmt/format.h>

namespace tendora {
namespace {

class TicketsTest : public TillTest {
protected:
    TicketsTest()
    {
        // The clock is set before the shift begins, so that the shift and the sales fall on the
        // same day. The date in the filter is set to match by hand, since app was built before the
        // clock stood at that day.
        set_time(5, 10);
        app.tickets.date_text = "05/03/2026";
        begin_shift();
    }
    // Gives the real clock back, or the next test in this process would start in March 2026.
    ~TicketsTest() override { set_clock_for_tests(std::nullopt); }

    static void set_time(int day, int hour) { set_clock_for_tests(DateTime{{2026, 3, day}, hour, 0, 0}); }

    Id add_customer(std::string_view name, std::string_view phone)
    {
        return register_customer_by_phone(app.db, rosa, name, phone).value();
    }

    Id sell(const Cart& cart, const CashPayment& payment, const User& seller = rosa)
    {
        return register_cash_sale(app.db, seller, app.shift->id, cart, payment).value().sale_id;
    }

    Id sell(Cents price) { return sell(garment_of(price), {.cash = price}); }

    // Always 50.00 down in cash, so a layaway of 300.00 has 250.00 left to pay.
    Id set_aside(Id customer, Cents price)
    {
        return create_layaway(app.db, ana, app.shift->id, customer, garment_of(price), "2026-04-05", 50'00,
                              "efectivo")
            .value();
    }

    void open_ticket(Id id)
    {
        show(Screen::Tickets);
        till.click(std::to_string(id));
    }

    void approve()
    {
        till.click("Pedir autorización");
        till.type(everybodys_pin);
        till.press(Key::enter);
    }

    /// The numbers of the rows, in their order.
    std::string listed()
    {
        const TicketsState& view = app.tickets;
        const TicketList rows =
            list_ticket_rows(app.db, view.search, view.date_text, view.show_all, view.sort).value();
        std::vector<std::string> numbers;
        for (const TicketRow& row : rows.rows)
            numbers.push_back(std::holds_alternative<Sale>(row) ? std::to_string(std::get<Sale>(row).id)
                                                                : fmt::format("A-{}", std::get<Layaway>(row).id));
        return fmt::format("{}", fmt::join(numbers, " "));
    }

    // Worth 470.00: three blouses at 100.00 less 30.00 on the whole line make 270.00, and the
    // skirt adds 200.00. One blouse is thus worth 90.00 when it comes back.
    const Cart blouses{.items = {{.description = "Blusa", .qty = 3, .price = 100'00, .discount = 30'00},
                                 {.description = "Falda", .price = 200'00}}};
};

// Ticket 1 and A-1 belong to the 4th; tickets 2 and 3 and A-2 to the 5th, all at 11:00. With equal
// times the sales stay ahead of the layaways, as put_together adds them first.
TEST_F(TicketsTest, TheFiltersChooseADayANumberOrEverything)
{
    const Id marta = add_customer("Marta", "6141234567");
    set_time(4, 12);
    sell(10'00);
    set_aside(marta, 300'00);
    set_time(5, 11);
    set_aside(marta, 300'00);
    sell(20'00);
    sell(30'00);
    show(Screen::Tickets);
    EXPECT_TRUE(till.selected("Hoy"));
    EXPECT_EQ(listed(), "3 2 A-2");

    till.click("Ayer");
    EXPECT_TRUE(till.selected("Ayer"));
    EXPECT_EQ(listed(), "1 A-1");
    till.click("Todos");
    EXPECT_EQ(listed(), "3 2 A-2 1 A-1");
    till.fill("N.º de ticket", "2");
    EXPECT_EQ(listed(), "2");
    till.type("9");
    EXPECT_TRUE(till.shows("No hay tickets con esa búsqueda."));
    till.click("Hoy");
    EXPECT_EQ(listed(), "3 2 A-2");

    app.tickets.date_text = "31/02/2026";
    till.picture();
    EXPECT_TRUE(till.shows("Escribe la fecha como dd/mm/aaaa (05/12/2026)."));
    EXPECT_EQ(listed(), "");
}

TEST_F(TicketsTest, AllAreSortedBeforeTheyAreCut)
{
    // Totals fall as ids rise, from 49.99 for ticket 1 to 39.00 for ticket 1100. All share one
    // time, and the highest ids count as newest. Tickets 1 and 2 lie outside the newest 1,000, so
    // they can only lead the list by total if sorting comes before the cut.
    ASSERT_TRUE(app.db.run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<1100)"
                           " INSERT INTO sales(shift_id,user_id,created_at,kind,total)"
                           " SELECT 1,1,'2026-01-01 10:00:00','contado',5000-i FROM n"));
    show(Screen::Tickets);
    till.click("Todos");
    EXPECT_TRUE(till.shows("Se ven 1,000 de 1,100"));
    EXPECT_TRUE(listed().starts_with("1100 1099 "));
    till.click("Total");
    till.click("Total");
    EXPECT_TRUE(listed().starts_with("1 2 "));
    till.click("1");
    EXPECT_EQ(app.tickets.selected_sale, 1);
}

TEST_F(TicketsTest, ACustomersNameIsWholeWhileOthersGiveWay)
{
    constexpr std::string_view name = "Teresa Duarte Valdés";
    ASSERT_TRUE(app.db.run("UPDATE users SET name='Sarai Robles Ochoa' WHERE id=?1", rosa.id));
    ASSERT_TRUE(app.db.run("INSERT INTO sales(id,shift_id,user_id,customer_id,created_at,kind,total)"
                           " VALUES(150000,1,?1,?2,'2026-01-01 10:00:00','apartado',104500)",
                           rosa.id, add_customer(name, "6145550101")));
    till.context().set_screen({1366, 768});
    show(Screen::Tickets);
    till.click("Todos");
    // Resting on a cut name would show it whole a second time; drawn just once, it fits its cell.
    till.move(till.find(name)->rect.center());
    till.wait(1);
    EXPECT_EQ(std::ranges::count(till.context().drawn(), name, &Drawn::text), 1) << "it had to be cut";
}

TEST_F(TicketsTest, TheListGoesWithTheCalendarUntilAnotherDayIsPicked)
{
    // Sells one ticket a day, so that ticket n belongs to day n + 4, and draws once to let the
    // list notice the new date.
    const auto next_day = [&](int day) {
        set_time(day, 9);
        sell(10'00);
        till.picture();
    };
    const auto pick = [&](std::string_view shown, std::string_view day) {
        till.click(shown);
        till.click(day);
    };
    next_day(5);
    show(Screen::Tickets);
    next_day(6);
    EXPECT_TRUE(till.selected("Hoy"));
    EXPECT_EQ(listed(), "2");
    // On the 6th "Ayer" is the 5th with ticket 1; a day later it has moved on to the 6th with
    // ticket 2.
    till.click("Ayer");
    next_day(7);
    EXPECT_TRUE(till.selected("Ayer"));
    EXPECT_EQ(listed(), "2");

    till.click("Todos");
    pick("06/03/2026", "5");
    EXPECT_EQ(listed(), "1");
    till.fill("N.º de ticket", "3");
    pick("05/03/2026", "6"); // yesterday, but nobody said "Ayer"
    EXPECT_EQ(listed(), "2");
    next_day(8);
    EXPECT_EQ(listed(), "2");
    // The 8th is today here, so picking it counts as "Hoy" and follows on to the 9th with ticket
    // 5.
    pick("06/03/2026", "8");
    next_day(9);
    EXPECT_TRUE(till.selected("Hoy"));
    EXPECT_EQ(listed(), "5");
    pick("09/03/2026", "8"); // what "Hoy" was can be picked like any other day
    till.picture();
    EXPECT_EQ(listed(), "4");
}

TEST_F(TicketsTest, EveryColumnSortsAndEqualRowsStayNewestFirst)
{
    const Id bety = add_customer("Bety", "6141234567");
    const Id angela = add_customer("Ángela", "6147654321");
    // Ticket 1 is of 10:00, 90.00 and cancelled; A-1 is of 11:00 and 1,000.00; tickets 2 (credit,
    // 200.00) and 3 (90.00) are both of 12:00.
    ASSERT_TRUE(cancel_sale(app.db, rosa, app.shift->id, sell(90'00), "Talla"));
    set_time(5, 11);
    set_aside(bety, 1000'00);
    set_time(5, 12);
    ASSERT_TRUE(register_credit_sale(app.db, rosa, app.shift->id, garment_of(200'00), {angela}));
    sell(garment_of(90'00), {.cash = 90'00}, ana);
    show(Screen::Tickets);

    // Ties show the second rule: ticket 1 and A-1 share the id 1, and the later A-1 leads. Under
    // "Total" tickets 3 and 1 tie at 90.00 and keep that order when a second click turns the rest
    // round. Under "Cliente" the rows without a name come first, and the accent of Á does not push
    // it behind B.
    const std::pair<std::string_view, std::string_view> clicks[]{
        {"Ticket", "A-1 1 2 3"},  {"Fecha", "1 A-1 3 2"}, {"Atendió", "3 A-1 2 1"}, {"Tipo", "A-1 2 3 1"},
        {"Cliente", "3 1 2 A-1"}, {"Total", "3 1 2 A-1"}, {"Total", "A-1 2 3 1"},   {"Estado", "3 2 1 A-1"},
    };
    for (const auto& [heading, order] : clicks) {
        till.click(heading);
        EXPECT_EQ(listed(), order) << heading;
    }
}

TEST_F(TicketsTest, ItsLinksLeadToTheRecordOnItsOwnScreen)
{
    const Id marta = add_customer("Marta", "6141234567");
    const Id layaway = set_aside(marta, 300'00);
    ASSERT_TRUE(register_credit_sale(app.db, rosa, app.shift->id, garment_of(200'00), {marta}));
    for (const auto& [link, screen] :
         {std::pair{"Crédito", Screen::Creditos}, {"Apartado", Screen::Apartados}, {"Marta", Screen::Clientes}}) {
        show(Screen::Tickets);
        till.click(link);
        EXPECT_EQ(app.screen, screen) << link;
    }
    EXPECT_EQ(app.credits.credit_selected, marta);
    EXPECT_EQ(app.layaways.layaway_selected, layaway);
    EXPECT_FALSE(app.tickets.selected_sale || app.tickets.selected_layaway) << "a link is no click on its row";
}

TEST_F(TicketsTest, ACancellationNeedsAReasonAndGivesTheMoneyBack)
{
    app.settings.open_drawer = true;
    // Of the 470.00 the card pays 70.00 and cash 400.00, so 500.00 gives 100.00 change, and the
    // refund is the 400.00 kept, not the 500.00 handed over.
    open_ticket(sell(blouses, {.cash = 500'00, .card = 70'00}));
    EXPECT_TRUE(till.shows("(−$30.00)"));
    EXPECT_TRUE(till.shows("Efectivo $500.00 · cambio $100.00"));
    till.click("Cancelar venta");
    EXPECT_TRUE(
        till.shows("Se devuelve $400.00 en efectivo y $70.00 a la tarjeta. Las piezas regresan al inventario."));
    till.click("Sí, cancelar");
    EXPECT_TRUE(till.shows("Escribe el motivo de la cancelación."));
    EXPECT_TRUE(printer.papers.empty());

    till.fill("Motivo", "No le quedó");
    till.click("Sí, cancelar");
    EXPECT_EQ(status(), "Ticket 1 cancelado.");
    EXPECT_TRUE(printer.printed("CANCELACION") && printer.printed("Motivo: No le quedó") &&
                printer.printed("$400.00"));
    // The drawer waits for a confirmation: the question is set, but no pulse has gone out.
    EXPECT_EQ(app.drawer_confirm, "Para devolver $400.00 al cliente.");
    EXPECT_EQ(printer.pulses, 0);
    till.press(Key::esc);
    EXPECT_TRUE(till.shows("CANCELADO por Rosa: No le quedó"));
    EXPECT_FALSE(till.shows("Cancelación o cambio"));

    till.click("Reimprimir ticket");
    ASSERT_EQ(printer.papers.size(), 2u);
    for (const char* text : {"COPIA DE TICKET", "$470.00", "Vendió: Rosa", "Tarjeta", "*** CANCELADO ***"})
        EXPECT_TRUE(printer.papers[1].contains(text)) << text;
}

TEST_F(TicketsTest, AfterAnExchangeOnlyWhatIsLeftIsRefunded)
{
    app.settings.open_drawer = true;
    const Id first = sell(blouses, {.cash = 470'00});
    const Id second = sell(garment_of(200'00), {.exchange = offer_exchange(app.db, first, {{1, 1}}).value()});
    open_ticket(second);
    till.click("Cancelar venta");
    EXPECT_TRUE(till.shows("No hay dinero que devolver. Las piezas regresan al inventario."));
    till.type("Error");
    till.click("Sí, cancelar");
    EXPECT_EQ(status(), "Ticket 2 cancelado.");
    EXPECT_FALSE(app.drawer_confirm);

    open_ticket(first);
    till.click("Cancelar venta");
    EXPECT_TRUE(till.shows_part("Se devuelve $270.00 en efectivo."));
}

TEST_F(TicketsTest, WithoutAShiftOrOnAnotherDayNothingIsCancelled)
{
    const Id ticket = sell(90'00);
    ASSERT_TRUE(close_shift(app.db, rosa, everybodys_pin, {.shift_id = app.shift->id, .counted = 590'00}));
    reload_shift(app);
    open_ticket(ticket);
    till.click("Cancelar venta");
    till.type("Talla");
    till.click("Sí, cancelar");
    // Without a shift the cancellation asks for one and keeps its own question open.
    EXPECT_TRUE(app.shift_prompt);
    EXPECT_EQ(app.tickets.card_mode, CardMode::ConfirmCancel);

    begin_shift();
    // A shift is there again, but the ticket is now of yesterday, and the open question has to go.
    set_time(6, 10);
    till.picture();
    EXPECT_TRUE(till.shows("Solo se pueden cancelar o cambiar tickets del mismo día."));
    EXPECT_FALSE(till.shows("Sí, cancelar"));
}

TEST_F(TicketsTest, AnEmployeeExchangesWithAnApprovalThatGoesAlong)
{
    ASSERT_TRUE(set_setting(app.db, "perm_cancel", "0"));
    const Id ticket = sell(blouses, {.cash = 470'00});
    log_in(ana);
    open_ticket(ticket);
    EXPECT_FALSE(till.shows("Borrar ticket") || till.shows("Hacer cambio"));
    approve();
    till.click("Hacer cambio");
    // Taking away from zero stays at zero. Four clicks up stop at the three pieces bought, so one
    // down leaves 2, worth 2 × 90.00 = 180.00; without that limit it would be 270.00.
    till.click("−");
    EXPECT_FALSE(till.enabled("Ir a Cobrar con el saldo"));
    for (int click = 0; click < 4; ++click)
        till.click("+");
    till.click("−");
    EXPECT_TRUE(till.shows("Saldo a favor del cliente: $180.00")) << till.everything();
    till.click("Ir a Cobrar con el saldo");

    EXPECT_EQ(app.screen, Screen::Cobrar);
    EXPECT_FALSE(app.temp_auth);
    ExchangeReturn offered = offer_exchange(app.db, ticket, {{0, 2}}).value();
    offered.approver = rosa;
    EXPECT_EQ(app.sale.pending_exchange, offered);
}

TEST_F(TicketsTest, ANumberGivenOutAgainTakesNoQuestionOver)
{
    const Id ticket = sell(90'00);
    open_ticket(ticket);
    till.click("Borrar ticket");
    show(Screen::Cobrar);
    ASSERT_TRUE(delete_ticket(app.db, rosa, ticket));
    set_time(5, 11);
    // The freed number goes to the new sale, so the id alone cannot tell that the question was
    // meant for another ticket.
    ASSERT_EQ(sell(500'00), ticket);
    show(Screen::Tickets);
    EXPECT_TRUE(till.shows("$500.00"));
    EXPECT_FALSE(till.shows("Sí, borrar")) << till.everything();
}

TEST_F(TicketsTest, NoQuestionPassesToAnotherRecord)
{
    const Id first = sell(90'00);
    const Id second = sell(80'00);
    set_aside(add_customer("Marta", "6141234567"), 300'00);
    open_ticket(first);
    till.click("Borrar ticket");
    till.click("Cancelar venta");
    select_ticket(app, second);
    till.picture();
    EXPECT_FALSE(till.shows("Sí, borrar") || till.shows("Sí, cancelar"));

    till.click("A-1");
    till.click("Borrar ticket");
    // A-1 and ticket 1 share the id 1, so comparing bare ids would carry the question across.
    select_ticket(app, first);
    till.picture();
    EXPECT_TRUE(till.shows("Ticket 1 · Venta"));
    EXPECT_FALSE(till.shows("Sí, borrar"));
}

TEST_F(TicketsTest, AnAdministratorDeletesTicketsAndLayaways)
{
    const Id layaway = set_aside(add_customer("Marta", "6141234567"), 300'00);
    open_ticket(sell(90'00));
    till.click("Borrar ticket");
    till.click("No");
    EXPECT_EQ(listed(), "1 A-1");
    till.click("Borrar ticket");
    till.click("Sí, borrar");
    EXPECT_EQ(status(), "Ticket 1 borrado.");

    till.click(fmt::format("A-{}", layaway));
    EXPECT_TRUE(till.shows("Pagado $50.00 · Resta $250.00"));
    till.click("Borrar ticket");
    till.click("Sí, borrar");
    EXPECT_EQ(status(), "Apartado A-1 borrado.");
    EXPECT_EQ(listed(), "");
}

TEST_F(TicketsTest, AnEmployeeIsToldWhoDeletesWhatIsNeverCancelled)
{
    constexpr std::string_view who = "Este ticket no se cancela: solo administración puede borrarlo.";
    const Id marta = add_customer("Marta", "6141234567");
    const Id on_credit = register_credit_sale(app.db, rosa, app.shift->id, garment_of(90'00), {marta}).value();
    for (const User& user : {ana, rosa}) {
        app.user = user;
        open_ticket(on_credit);
        EXPECT_EQ(till.shows(who), !user.is_admin());
        EXPECT_EQ(till.shows("Borrar ticket"), user.is_admin());
    }
}

TEST_F(TicketsTest, ATicketThatWasDeletedElsewhereIsSaidToBeGone)
{
    const Id ticket = sell(90'00);
    const std::string gone = display_app_error(make_sale_not_found_error(ticket));
    open_ticket(ticket);
    till.click("Hacer cambio");
    ASSERT_TRUE(delete_ticket(app.db, rosa, ticket));
    // Drawing alone finds out that the ticket is gone: it says so and drops the choice.
    till.picture();
    EXPECT_EQ(status(), gone);
    EXPECT_FALSE(app.tickets.selected_sale);

    // Cleared, or the message from above would pass for the one from reprinting.
    app.status.reset();
    reprint_ticket(app, ticket);
    EXPECT_EQ(status(), gone);
    EXPECT_TRUE(printer.papers.empty());
}

TEST(TicketsScenes, ComeToRest)
{
    expect_scenes_to_rest({{"TENDORA_PANTALLA", "tickets"}});
}

} // namespace
} // namespace tendora
