/// The phones' pages against the book.
#include "pruebas/mes/mes.h"

#include <algorithm>

namespace tendora::model {
namespace {

// The object's members and the booked text are each wrapped as a one-row list, so single figures
// go through the same comparison as whole lists.
void expect_row(std::string_view where, const Json& object, std::initializer_list<const char*> members,
                std::string booked)
{
    expect_rows(where, {row_of(object, members)}, {std::move(booked)});
}

/// The rows of a report's list that are not zero.
void expect_tallies(const Json& report, const char* list, const auto& tallies)
{
    // Lines whose total is zero are dropped on both sides, so a label the page prints with nothing
    // in it and a map entry that was created but never filled don't count as a difference. Only
    // labels with money in them are compared.
    Texts found, booked;
    for (const Json& line : report.at(list))
        if (line.at("total") != 0)
            found.push_back(row_of(line, {"etiqueta", "cantidad", "total_texto"}));
    // The amount is compared as formatted text and the count as a plain number, matching
    // "total_texto" and "cantidad" above.
    for (const auto& [label, tally] : tallies)
        if (tally.total != 0)
            booked.push_back(row(label, tally.count, pesos(tally.total)));
    expect_rows(fmt::format("The phone's report, {},", list), found, booked);
}

// The totals and the lists are checked against separate extracts because they may cover different
// spans. The main phone gets the shift for its totals and the whole day for its lists, while the
// cashier's phone gets the same extract for both.
void check_home(Mobile& phone, const Extract& of_shift, const Extract& listed)
{
    const Json home = phone.get("/api/inicio");
    expect_row("The first page", home.at("resumen"), {"tickets", "total"},
               row(of_shift.sold().count, of_shift.sold().total));
    expect_row("The first page", home, {"entro"},
               row(of_shift.taken(Cash) + of_shift.taken(Card) + of_shift.taken(Transfer)));
    Texts tickets, payments;
    for (const Ticket* ticket : listed.tickets)
        tickets.push_back(row(ticket->number, ticket->made.by, pesos(total_of(ticket->cart))));
    // Only payments on debts and layaways belong in this list. Other money, such as that of sales
    // or withdrawals, must not appear in "entradas".
    for (const Money* money : listed.money)
        if (money->reason == Reason::Debt || money->reason == Reason::Layaway)
            payments.push_back(row(money->made.by, method_labels[money->method], pesos(money->amount)));
    expect_rows("The first page", rows_of(home.at("ventas"), {"id", "cajero", "total_texto"}), tickets);
    expect_rows("The first page", rows_of(home.at("entradas"), {"cajero", "forma", "monto_texto"}), payments);
}

// -- the report

/// The cash is what the rest leaves of a ticket's present total, also after some of it was exchanged.
std::map<std::string, Tally> sold_by_payment(const Extract& of)
{
    // Credit sales and delivered layaways go in whole, under labels of their own. Only "contado"
    // tickets are split by payment below, so no ticket is counted under both schemes.
    std::map<std::string, Tally> tallies{{"Crédito", of.sold("credito")},
                                         {"Apartados entregados", of.sold("apartado")}};
    for (const Ticket* ticket : of.tickets) {
        // The extract also holds cancelled tickets, so they have to be left out here by hand.
        if (ticket->cancelled || ticket->kind != "contado")
            continue;
        // Cash is found by subtraction: a ticket of 50000 cents with 20000 by card and 5000 from
        // the wallet leaves 25000 in cash.
        Cents cash = total_of(ticket->cart);
        for (const auto& [label, part] : {std::pair{"Tarjeta", ticket->paid[Card]},
                                          {"Transferencia", ticket->paid[Transfer]},
                                          {"Monedero de clientes", ticket->from_wallet},
                                          {"Saldo a favor (cambios)", ticket->from_exchange}}) {
            // A part that was not used adds zero and passes false beside it, so the ticket is not
            // counted for that way of paying.
            tallies[label].add(part, part > 0);
            cash -= part;
        }
        tallies["Efectivo"].add(cash, cash > 0);
    }
    return tallies;
}

// Sums the layaways by what happened to them within the period. One that was made and closed
// inside it is added twice, once under "Creados" and once under its outcome, while one made
// earlier and closed now shows only the outcome.
std::map<std::string, Tally> layaways_of(const Ledger& book, const Period& period)
{
    std::map<std::string, Tally> tallies{{"Abonos recibidos", book.extract(period).moved_in_all(Reason::Layaway)}};
    for (const Hold& hold : book.holds) {
        if (!hold.bin && period.holds(hold.made))
            tallies["Creados"].add(total_of(hold.cart));
        // Every closed layaway that is not "cancelado" is taken as delivered.
        if (!hold.bin && period.holds(hold.closed))
            tallies[hold.status == "cancelado" ? "Cancelados" : "Liquidados (entregados)"].add(total_of(hold.cart));
    }
    return tallies;
}

std::string hour_of(const Ticket& ticket)
{
    // The label uses the twelve-hour clock. Hour 0 gives 11 % 12 + 1 = 12 "a. m.", hour 12 gives
    // 23 % 12 + 1 = 12 "p. m.", and hour 13 gives 24 % 12 + 1 = 1 "p. m.".
    const int hour = ticket.made.at.hour;
    return fmt::format("{} {}. m.", (hour + 11) % 12 + 1, hour < 12 ? 'a' : 'p');
}

// Holds the part of the report that is checked both for a chosen period and for the cashier's own
// sales. The lists by day and of layaways are checked only in check_report.
void check_sales(const Json& report, const Extract& of)
{
    expect_row("The phone's report", report, {"tickets", "total", "canceladas", "canceladas_texto"},
               row(of.sold().count, of.sold().total, of.cancelled().count, pesos(of.cancelled().total)));
    expect_tallies(report, "por_cajero", of.sold_by([](const Ticket& ticket) { return ticket.made.by; }));
    expect_tallies(report, "por_hora", of.sold_by(hour_of));
    expect_tallies(report, "por_metodo", sold_by_payment(of));
    // With more than 50 categories the comparison is skipped altogether, as a shortened list could
    // not match the book's.
    if (const auto categories = of.sold_by_category(); categories.size() <= 50) // the page lists no more
        expect_tallies(report, "por_producto", categories);
}

void check_report(Month& month, const Period& period)
{
    // Both pages get the same query, so the report and the cancellations are held against one
    // extract of the same days.
    const std::string query =
        fmt::format("?periodo=rango&desde={}&hasta={}", to_stored_day(period.from), to_stored_day(period.to));
    const Json report = month.phone.get("/api/reporte" + query);
    const Extract of = month.book.extract(period);
    check_sales(report, of);
    // Days are grouped by the first five characters of the displayed time, which must equal the
    // page's own label.
    expect_tallies(report, "por_dia",
                   of.sold_by([](const Ticket& ticket) { return shown(ticket.made.at).substr(0, 5); }));
    expect_tallies(report, "apartados", layaways_of(month.book, period));
    expect_row(
        "The cancellations", month.phone.get("/api/cancelaciones" + query),
        {"cancelaciones", "cancelaciones_texto", "devoluciones_apartado"},
        row(of.cancelled().count, pesos(of.cancelled().total), of.moved_in_all(Reason::LayawayRefund).count));
}

// -- cuts

void check_cut(Month& month, const Turn& shift)
{
    // The shift's number in the book is also its id in the address.
    const Json cut = month.phone.get(fmt::format("/api/corte/{}", shift.number));
    const std::string where = fmt::format("The phone's cut {}", shift.number);
    const Extract of = month.book.extract(shift);
    const Cents expected = month.book.expected(shift);
    // An open shift has no counted cash yet, so its difference must be JSON null. For a closed
    // one, 98000 counted against 100000 expected gives -2000, a shortage.
    expect_row(where, cut, {"esperado", "diferencia", "tarjeta_texto", "transferencia_texto", "ventas_texto"},
               row(expected, shift.open ? "null" : row(shift.counted - expected), pesos(of.taken(Card)),
                   pesos(of.taken(Transfer)), pesos(of.sold("contado").total)));

    // Unlike the report's lists, the cut is compared with its zero lines included: the opening
    // cash, four lines for each of the three methods, and five more, 18 in all.
    Texts lines;
    const auto line = [&](std::string label, Cents amount) { lines.push_back(row(label, pesos(amount))); };
    line("Fondo inicial", shift.opening);
    for (const Method method : methods) {
        // The method is used as an index here, so these endings must stay in the order of cash,
        // card and transfer.
        const std::string paid = std::array{" en efectivo", " con tarjeta", " por transferencia"}[method];
        line("Ventas" + paid, of.moved(Reason::Sale, method));
        line("Abonos a crédito" + paid, of.moved(Reason::Debt, method));
        line("Abonos a apartados" + paid, of.moved(Reason::Layaway, method));
        line("Cancelaciones" + paid, of.moved(Reason::Cancellation, method));
    }
    line("Ingresos de efectivo (cambio)", of.moved(Reason::Deposit));
    line("Retiros de efectivo", of.moved(Reason::Withdrawal));
    line("Devoluciones de apartados", of.moved(Reason::LayawayRefund));
    line("Vendido a crédito (sin cobrar aún)", of.sold("credito").total);
    line("Descuentos dados", of.discounts());
    // The page splits its lines between "efectivo" and "otros". They are joined before comparing,
    // so the check doesn't depend on which half a line is in.
    Texts found = rows_of(cut.at("efectivo"), {"etiqueta", "valor"});
    std::ranges::copy(rows_of(cut.at("otros"), {"etiqueta", "valor"}), std::back_inserter(found));
    expect_rows(where, found, lines);
}

void check_cuts(Month& month)
{
    Texts closed;
    // Open shifts have their own cut checked too, but stay out of the list of closed ones. Shifts
    // in the bin are left out of both.
    for (const Turn& shift : month.book.turns) {
        if (shift.bin)
            continue;
        check_cut(month, shift);
        if (!shift.open)
            closed.push_back(row(shift.number, pesos(month.book.expected(shift)), pesos(shift.counted)));
    }
    if (closed.size() <= 90) // the page lists no more
        expect_rows(
            "The phone's cuts",
            rows_of(month.phone.get("/api/cortes").at("cerrados"), {"id", "esperado_texto", "contado_texto"}),
            closed);
}

// -- accounts

void check_customers(Month& month)
{
    const Ledger& book = month.book;
    Texts wallets, accounts, layaways;
    for (const Client& client : book.clients)
        if (is_listed(client)) {
            // The wallets page gives formatted text and "ver_clientes" plain cents, so the same
            // balance is booked in two forms.
            wallets.push_back(row(name_of(client), pesos(book.wallet(client).balance)));
            accounts.push_back(row(name_of(client), book.debt(client), book.wallet(client).balance));
        }
    for (const Hold& hold : book.holds)
        if (!hold.bin)
            layaways.push_back(row(hold.number, pesos(total_of(hold.cart)), pesos(book.paid(hold)), hold.status));
    expect_rows("The phone's wallets",
                rows_of(month.phone.get("/api/clientes").at("lista"), {"nombre", "monedero_texto"}), wallets);
    expect_rows("The phone's customers",
                rows_of(month.phone.operate("ver_clientes", Json::object()).at("clientes"),
                        {"nombre", "saldo", "monedero"}),
                accounts);
    expect_rows("The phone's layaways",
                rows_of(month.phone.get("/api/apartados?filtro=todos").at("lista"),
                        {"id", "total_texto", "abonado_texto", "estado_base"}),
                layaways);
}

void check_stock_and_payments(Month& month)
{
    const Ledger& book = month.book;
    Texts stock;
    for (const auto& category : book.stock_table())
        stock.push_back(row(category[0], category[1]));
    Texts listed = rows_of(month.phone.get("/api/inventario"), {"id", "existencia"});
    // If the page returned fewer rows than category_count, this would pad the list with empty
    // ones, which match no booked row, so the shortage would still be noticed.
    listed.resize(category_count); // the others came out of the bin, and hold nothing
    expect_rows("The phone's stock", listed, stock);

    const Extract of = book.extract(month.so_far());
    // All four figures run over the month so far, and are compared as cents rather than as
    // formatted text.
    expect_row("The phone's payments", month.phone.get("/api/pagos"),
               {"vendido", "tarjeta_transferencia", "pacas", "sueldos"},
               row(of.sold().total, of.taken(Card) + of.taken(Transfer), book.bales_bought(month.so_far()).total,
                   book.wages_paid(month.so_far())));
}

} // namespace

// Needs a shift to be open, since the book's current turn is dereferenced straight away.
void check_drawer_on_phones(Month& month)
{
    const Turn& shift = *month.book.turn;
    expect_row("The drawer", month.phone.operate("ver_caja"), {"efectivo"}, row(month.book.drawer()));
    check_home(month.phone, month.book.extract(shift), month.book.extract({month.today(), month.today()}));
    // The cashier's phone is held against her own part of the shift only: the first page's totals
    // and lists as well as the report, which is asked for without any dates.
    const Extract her_own = month.book.extract(shift, month.cashier);
    check_home(month.cashiers_phone, her_own, her_own);
    check_sales(month.cashiers_phone.get("/api/reporte"), her_own);
}

void check_phone_pages(Month& month)
{
    // A period of one day has the same date at both ends. The report is then asked for again over
    // the month so far, which also covers earlier shifts.
    check_report(month, {month.today(), month.today()});
    check_report(month, month.so_far());
    check_cuts(month);
    check_customers(month);
    check_stock_and_payments(month);
}

} // namespace tendora::model
