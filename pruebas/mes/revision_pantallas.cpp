/// The reports, the accounts and the exported workbook against the book.
#include "comun/archivos.h"
#include "comun/hojas/paquete.h"
#include "plataforma/selector.h"
#include "pruebas/mes/mes.h"

#include <cmath>
#include <ranges>

namespace tendora::model {
namespace {

using std::to_string;

// Serves as the grouping key both for the summary on the screen and for the workbook's sheet of
// days, so the two share one date format.
std::string day_of(const Ticket& ticket)
{
    return date_to_display(ticket.made.at.date);
}

// What one employee's line shows. The sales and discounts come from the tickets she made, and the
// cancellations from what she cancelled herself.
struct Seller {
    Tally sold;
    Cents discounts = 0;
    Tally cancelled; ///< by her, whoever sold it
};

// Splits the period's tickets by who made them and sums each share as an extract of its own.
// Someone who cancelled tickets but made none in the period therefore gets no line.
std::map<std::string, Seller> sellers_of(const Ledger& book, const Period& period)
{
    // These extracts are given tickets but no money, so they serve for sales and discounts and not
    // for the figures of money moved.
    std::map<std::string, Extract> own;
    for (const Ticket* ticket : book.extract(period).tickets)
        own[ticket->made.by].tickets.push_back(ticket);
    std::map<std::string, Seller> sellers;
    // Cancellations are asked of the book by name, because the tickets grouped here tell who sold
    // and not who cancelled.
    for (const auto& [name, of] : own)
        sellers[name] = {of.sold(), of.discounts(), book.cancelled_by(name, period)};
    return sellers;
}

// -- on the screen

void check_summary(Desk& desk, const Extract& of, Cents bales)
{
    // The profit is sales less the bales bought in the same period: 900000 cents sold and 400000
    // paid for bales give 500000. It turns negative when more was spent than sold.
    const std::pair<std::string, Cents> tiles[]{{"Vendido", of.sold().total},
                                                {"En efectivo", of.came_in(Cash)},
                                                {"Con tarjeta", of.came_in(Card)},
                                                {"Transferencia", of.came_in(Transfer)},
                                                {"Retiros", of.moved(Reason::Withdrawal)},
                                                {"Descuentos", of.discounts()},
                                                {"Cancelado", of.cancelled().total},
                                                {"Ganancia", of.sold().total - bales}};
    for (const auto& [caption, amount] : tiles)
        desk.expect({caption, pesos(amount)});
    // The number of tickets is a plain count, so it stays out of the tiles above, which are all
    // formatted as money.
    desk.expect({"Tickets", to_string(of.sold().count)});
    for (const auto& [label, kind] :
         {std::pair{"Contado", "contado"}, {"A crédito", "credito"}, {"Apartados entregados", "apartado"}})
        desk.expect({label, to_string(of.sold(kind).count) + " venta(s)", pesos(of.sold(kind).total)});
    // Each row follows one reason across the three methods, and the "Total" row below is checked
    // against what was taken by each method.
    for (const auto& [label, reason] : {std::pair{"Ventas de contado", Reason::Sale},
                                        {"Abonos a créditos", Reason::Debt},
                                        {"Abonos a apartados", Reason::Layaway}})
        desk.expect({label, pesos(of.moved(reason, Cash)), pesos(of.moved(reason, Card)),
                     pesos(of.moved(reason, Transfer))});
    desk.expect({"Total", pesos(of.taken(Cash)), pesos(of.taken(Card)), pesos(of.taken(Transfer))});
    // A day's cell holds the amount with the number of tickets in brackets after it.
    for (const auto& [day, sold] : of.sold_by(day_of))
        desk.expect({day, fmt::format("{} ({})", pesos(sold.total), sold.count)});
}

// Opens the report for the button's period and walks its tabs. The button and the period must name
// the same days, as nothing here derives one from the other. The desk is left on "Categorías" with
// that period still chosen, and check_lists goes on from there.
void check_period(const Ledger& book, Desk& desk, std::string_view button, const Period& period)
{
    const Extract of = book.extract(period);
    const Cents bales = book.bales_bought(period).total;
    open_report(desk, button, "Resumen");
    check_summary(desk, of, bales);
    desk.click("Ganancia");
    // The detail of the profit must show both terms along with the result, so a right result from
    // wrong terms doesn't pass.
    desk.expect({"Vendido", pesos(of.sold().total), "Pagaste por pacas", pesos(bales), "Ganancia",
                 pesos(of.sold().total - bales)});
    desk.click("Por empleado");
    for (const auto& [name, seller] : sellers_of(book, period))
        desk.expect({name, to_string(seller.sold.count), pesos(seller.sold.total), pesos(seller.discounts),
                     to_string(seller.cancelled.count), pesos(seller.cancelled.total)});
    desk.click("Categorías");
    for (const auto& [name, sold] : of.sold_by_category())
        desk.expect({name, to_string(sold.count), pesos(sold.total)});
}

// Opens no report itself: it reads the lists of whatever period is on the desk, so the extract
// passed in must be for that same period.
void check_lists(Desk& desk, const Extract& of)
{
    // A method that was not used is expected as a blank cell and not as a zero amount.
    const auto if_any = [](Cents amount) { return amount > 0 ? pesos(amount) : ""; };
    desk.click("Ventas");
    // The book is walked from its last ticket back to its first, and cancelled tickets are
    // expected too, since nothing filters them out.
    for (const Ticket* ticket : of.tickets | std::views::reverse)
        desk.expect({to_string(ticket->number), shown(ticket->made.at), ticket->made.by,
                     std::string(kind_label(*ticket)), ticket->client ? name_of(*ticket->client) : "",
                     if_any(ticket->paid[Cash]), if_any(ticket->paid[Card]), if_any(ticket->paid[Transfer]),
                     pesos(total_of(ticket->cart))});
    desk.click("Movimientos");
    for (const Money* movement : of.money | std::views::reverse)
        desk.expect(cells_of(*movement));
}

// -- the workbook

/// The first cells of each row below the first. Numbers are read in hundredths, so that amounts are cents.
Texts read_sheet(hojas::Package& workbook, int number, int columns)
{
    // Cells of text hold only a position in the shared strings, so that table is read first, in
    // its own order.
    Texts strings, rows;
    const pugi::xml_document shared = workbook.read_xml("xl/sharedStrings.xml").value();
    for (const pugi::xml_node text : shared.child("sst"))
        strings.push_back(text.child_value("t"));
    const pugi::xml_document sheet = workbook.read_xml(fmt::format("xl/worksheets/sheet{}.xml", number)).value();
    for (const pugi::xml_node line : sheet.child("worksheet").child("sheetData")) {
        // Cells start out empty, so one that is missing from the sheet or has no value still keeps
        // its place in the row.
        Texts cells(columns);
        for (const pugi::xml_node cell : line) {
            const pugi::xml_text value = cell.child("v").text();
            // The column comes from the first letter of the reference: "C7" gives 'C' - 'A' = 2.
            // Sheets must therefore stay within A to Z. A cell with a type is looked up in the
            // shared strings. Any other is a number, so 125.5 becomes "12550", and rounding is
            // needed because 0.29 * 100 falls just under 29 in floating point.
            if (const int column = *cell.attribute("r").value() - 'A'; column < columns && value)
                cells[column] = cell.attribute("t") ? strings.at(value.as_uint())
                                                    : to_string(std::llround(value.as_double() * 100));
        }
        // The cells are joined with the separator of the booked rows, as both sides are compared
        // as text.
        if (line.attribute("r").as_int() > 1)
            rows.push_back(fmt::format("{}", fmt::join(cells, " | ")));
    }
    return rows;
}

// Amounts stay in bare cents, because read_sheet turns the sheet's 125.50 into 12550 as well.
Texts summary_sheet(const Extract& of, Cents bales)
{
    return {row("Ventas totales", of.sold().total),
            row("Ventas de contado", of.sold("contado").total),
            row("Ventas a crédito", of.sold("credito").total),
            row("Apartados entregados", of.sold("apartado").total),
            row("Entró en efectivo", of.came_in(Cash)),
            row("Entró con tarjeta", of.came_in(Card)),
            row("Entró por transferencia", of.came_in(Transfer)),
            row("Retiros", of.moved(Reason::Withdrawal)),
            row("Devoluciones de apartados", of.moved(Reason::LayawayRefund)),
            row("Descuentos", of.discounts()),
            row("Cancelaciones (importe)", of.cancelled().total),
            row("Pacas compradas", bales),
            row("Ganancia (vendido − pacas)", of.sold().total - bales)};
}

// The counts are multiplied by 100 because read_sheet scales every number: 7 tickets are read as
// "700". The totals are in cents already and need no scaling.
Texts tally_sheet(const auto& tallies)
{
    Texts rows;
    for (const auto& [label, tally] : tallies)
        rows.push_back(row(label, tally.count * 100, tally.total));
    return rows;
}

// Here columns says how many leading cells are read, and has to equal the number of values in each
// booked row. Cells further to the right are not compared.
struct Sheet {
    int columns;
    Texts rows;
};

// The position in the returned list is the sheet's number in the workbook, starting at 1, so the
// order of the entries matters. A new sheet needs its entry at the matching place.
std::vector<Sheet> sheets_of(const Ledger& book, const Period& period)
{
    const Extract of = book.extract(period);
    Texts sellers, tickets, movements;
    for (const auto& [name, seller] : sellers_of(book, period))
        sellers.push_back(row(name, seller.sold.count * 100, seller.sold.total, seller.discounts,
                              seller.cancelled.count * 100, seller.cancelled.total));
    // Cancelled tickets stay in the list and are told apart by the last column. The ticket number
    // is scaled by 100 like a count, since it is a numeric cell.
    for (const Ticket* ticket : of.tickets)
        tickets.push_back(row(ticket->number * 100, shown(ticket->made.at), ticket->made.by, kind_label(*ticket),
                              ticket->client ? name_of(*ticket->client) : "", ticket->paid[Cash],
                              ticket->paid[Card], ticket->paid[Transfer], ticket->cart.discount,
                              total_of(ticket->cart), ticket->cancelled ? "Cancelado" : ""));
    for (const Money* money : of.money)
        movements.push_back(row(shown(money->made.at), money->made.by, reason_label(*money),
                                method_labels[money->method], money->amount));
    // A week is labelled with its Monday, which may lie before the period begins. Its total still
    // covers only the days inside the period, as the extract was cut before grouping.
    const auto week_of = [](const Ticket& ticket) { return date_to_display(monday_of(ticket.made.at.date)); };
    const auto month_of = [](const Ticket& ticket) { return to_stored_day(ticket.made.at.date).substr(0, 7); };
    return {{2, summary_sheet(of, book.bales_bought(period).total)},
            {6, sellers},
            {3, tally_sheet(of.sold_by_category())},
            {3, tally_sheet(of.sold_by(day_of))},
            {3, tally_sheet(of.sold_by(week_of))},
            {3, tally_sheet(of.sold_by(month_of))},
            {11, tickets},
            {5, movements}};
}

} // namespace

// Goes to each page without choosing a period or typing a search, so it checks that the pages open
// on today by themselves.
void check_today_unasked(Month& month)
{
    constexpr int layaway_days = 30;
    const Ledger& book = month.book;
    const Period today{month.today(), month.today()};
    const Extract of = book.extract(today);
    Desk& till = month.till;
    till.go_to("Reportes");
    check_summary(till, of, book.bales_bought(today).total);
    till.go_to("Tickets");
    for (const Ticket* ticket : of.tickets)
        till.expect({to_string(ticket->number), shown(ticket->made.at), ticket->made.by});

    // Counts active layaways outside the bin whose due day lies between two dates, both included.
    const auto count_due = [&](Date from, Date to) {
        return std::ranges::count_if(book.holds, [&](const Hold& hold) {
            // One made on 1 March falls due on 31 March. That day it still counts among those
            // about to expire, and from 1 April among the expired.
            const Date due = add_days(hold.made.at.date, layaway_days);
            return !hold.bin && hold.status == "activo" && from <= due && due <= to;
        });
    };
    till.go_to("Avisos");
    // The first count ends yesterday and the second starts today, so no layaway is in both. The
    // default date stands for having no lower limit.
    till.expect({fmt::format("Apartados vencidos ({})", count_due({}, add_days(today.to, -1)))});
    till.expect({fmt::format("Apartados que vencen en los próximos 3 días ({})",
                             count_due(today.to, add_days(today.to, 3)))});
}

void check_reports(Month& month, Desk& desk)
{
    const Ledger& book = month.book;
    const Period today{month.today(), month.today()};
    // The month goes first and today last, because check_lists reads the report that the final
    // call leaves open and is given today's extract.
    check_period(book, desk, "Este mes", month.so_far());
    check_period(book, desk, "Hoy", today);
    check_lists(desk, book.extract(today));
    desk.click("Por cobrar");
    desk.expect({"En créditos", pesos(book.owed_on_credit())});
    desk.expect({"Falta de apartados", pesos(book.owed_on_layaways())});
}

void check_accounts(Month& month, Desk& desk)
{
    const Ledger& book = month.book;
    desk.go_to("Créditos");
    // An earlier search would still narrow the list, so the box is emptied before the rows are
    // looked for. The same is done for the customers below.
    desk.fill("Buscar", "");
    desk.expect({"Total por cobrar: " + pesos(book.owed_on_credit())});

    desk.go_to("Clientes");
    desk.fill("Buscar", "");
    for (const Client& client : book.clients)
        if (is_listed(client))
            desk.expect({name_of(client), phone_of(client), pesos(book.debt(client))});

    const Extract of = book.extract(month.so_far());
    const Tally bales = book.bales_bought(month.so_far());
    desk.go_to("Pagos");
    desk.click("Resumen del mes");
    desk.expect_line("Vendido en el mes", pesos(of.sold().total));
    // The deductions are written with the long minus sign and a space, and a plain hyphen would
    // not match the text.
    desk.expect_line(fmt::format("Pacas ({})", bales.count), "− " + pesos(bales.total));
    desk.expect_line("Sueldos pagados", "− " + pesos(book.wages_paid(month.so_far())));
    desk.expect({"Cobrado con tarjeta y transferencia: " + pesos(of.taken(Card) + of.taken(Transfer))});
}

void check_workbook(Month& month, Desk& desk)
{
    const std::filesystem::path path = month.folder / "reporte.xlsx";
    // Removes the workbook of an earlier run, so the file read below can only be the one exported
    // now. It is no error if there was none.
    std::filesystem::remove(path);
    // The dialog is answered at once with this path. The answer refers to the local variable, so
    // it has to be taken back before the function ends.
    set_file_dialog_for_tests([&](const FileQuestion&) -> ChosenFile { return path; });
    open_report(desk, "Este mes", "Resumen");
    desk.click("Exportar a Excel");
    // The message is awaited before the file is opened, as it tells that the export has finished.
    desk.expect({"Excel guardado en " + path.string()});
    set_file_dialog_for_tests({});

    const std::string file = read_file(path).value();
    hojas::Package workbook = hojas::Package::open(file).value();
    // The number is the sheet's position, used both to find its XML and to name it if it differs.
    for (int number = 1; const Sheet& sheet : sheets_of(month.book, month.so_far())) {
        expect_rows(fmt::format("Sheet {} of the workbook", number), read_sheet(workbook, number, sheet.columns),
                    sheet.rows);
        ++number;
    }
}

} // namespace tendora::model
