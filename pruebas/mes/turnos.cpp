/// A shift's beginning, its counts and its cut, on the screen and on paper.
#include "comun/texto.h"
#include "pruebas/mes/mes.h"

#include <algorithm>
#include <iterator>
#include <sstream>

namespace tendora::model {
namespace {

// In cents, and inclusive: a count that is 10.00 off passes as right, one that is 10.01 off has to
// be counted again or closed as it is.
constexpr Cents tolerance = 10'00;

// -- what a cut must say

void check_sums_on_screen(Month& month, const Turn& shift)
{
    const Extract of = month.book.extract(shift);
    const auto line = [&](std::string caption, Cents amount) { month.till.expect_line(caption, pesos(amount)); };
    // An amount of zero is skipped: its caption is not looked for, and its absence is not checked
    // either.
    const auto line_if_any = [&](std::string caption, Cents amount) {
        if (amount > 0)
            line(caption, amount);
    };
    line("Dinero inicial", shift.opening);
    // Indexed by Method, so the order has to be Cash, Card, Transfer; another order would ask for
    // card sales under the cash caption.
    constexpr std::array paid{"en efectivo", "con tarjeta", "por transferencia"};
    constexpr std::array paid_back{"devueltas en efectivo", "a tarjeta", "por transferencia"};
    for (const Method method : methods) {
        const char* const sign = method == Cash ? "+ " : "";
        line(fmt::format("{}Ventas {}", sign, paid[method]), of.moved(Reason::Sale, method));
        line(fmt::format("{}Abonos a crédito {}", sign, paid[method]), of.moved(Reason::Debt, method));
        line(fmt::format("{}Apartados {}", sign, paid[method]), of.moved(Reason::Layaway, method));
        line_if_any(fmt::format("− Cancelaciones {}", paid_back[method]), of.moved(Reason::Cancellation, method));
    }
    line_if_any("+ Ingresos de efectivo", of.moved(Reason::Deposit));
    line("− Retiros", of.moved(Reason::Withdrawal));
    line_if_any("− Devoluciones de apartados", of.moved(Reason::LayawayRefund));
    line("= Efectivo que debe haber", month.book.expected(shift));
    line("= Total en tarjeta", of.taken(Card));
    line("= Total por transferencia", of.taken(Transfer));
    line("Descuentos dados", of.discounts());
    line("Crédito otorgado", of.sold("credito").total);
    const Tally sold = of.sold("contado");
    month.till.expect_line("Ventas de contado", fmt::format("{} venta(s) · {}", sold.count, pesos(sold.total)));
    month.till.expect_line("Cancelaciones", fmt::format("{} · {}", of.cancelled().count,
                                                        pesos(of.moved_in_all(Reason::Cancellation).total)));
}

/// The receipt's lines, in their order, each with single blanks.
class Receipt {
public:
    void line(std::string_view label, Cents amount) { lines.push_back(fmt::format("{} {}", label, pesos(amount))); }
    void line_if_any(std::string_view label, Cents amount)
    {
        if (amount > 0)
            line(label, amount);
    }

    Texts lines;
};

void add_count(Receipt& receipt, const Turn& shift, Cents expected)
{
    receipt.line("Contado", shift.counted);
    // At most one of the two is expected, as the other difference is negative: 480.00 counted
    // against 500.00 expected gives only Faltante with 20.00, and an exact count gives neither.
    receipt.line_if_any("Sobrante", shift.counted - expected);
    receipt.line_if_any("Faltante", expected - shift.counted);
    for (int number = 1; const Cents count : shift.recounts)
        receipt.line(fmt::format("{}o conteo", number++), count);
    // With nothing left behind, neither line is expected. With 1,000.00 counted and 400.00 left,
    // 600.00 goes out.
    if (shift.left > 0) {
        receipt.line("Fondo que se queda en caja", shift.left);
        receipt.line("Efectivo que se entrega", shift.counted - shift.left);
    }
}

Texts amounts_of_receipt(const Ledger& book, const Turn& shift)
{
    const Extract of = book.extract(shift);
    Receipt receipt;
    // Deposits are taken out of the gain and withdrawals put back: a gain of 500.00 with 100.00
    // deposited and 200.00 withdrawn is shown as 600.00.
    receipt.line("Efectivo obtenido", of.cash_gained() - of.moved(Reason::Deposit) + of.moved(Reason::Withdrawal));
    receipt.line("Vendido con tarjeta", of.taken(Card));
    receipt.line("Por transferencia", of.taken(Transfer));
    receipt.line("Dinero inicial", shift.opening);
    receipt.line("+ Ventas", of.moved(Reason::Sale));
    receipt.line("+ Abonos crédito", of.moved(Reason::Debt));
    receipt.line("+ Apartados", of.moved(Reason::Layaway));
    receipt.line_if_any("+ Ingresos", of.moved(Reason::Deposit));
    receipt.line("- Retiros", of.moved(Reason::Withdrawal));
    receipt.line_if_any("- Devoluciones", of.moved(Reason::LayawayRefund));
    receipt.line_if_any("- Cancelaciones", of.moved(Reason::Cancellation));
    receipt.line("Esperado", book.expected(shift));
    // A partial cut is printed while the shift is open and has no count yet, so these lines belong
    // to a closed shift only; cut_at_the_till therefore sets open to false before check_cut.
    if (!shift.open)
        add_count(receipt, shift, book.expected(shift));
    for (const Method method : {Card, Transfer}) {
        receipt.line("Ventas", of.moved(Reason::Sale, method));
        receipt.line("Abonos crédito", of.moved(Reason::Debt, method));
        receipt.line("Apartados", of.moved(Reason::Layaway, method));
        receipt.line_if_any("- Cancelaciones", of.moved(Reason::Cancellation, method));
        receipt.line(fmt::format("Total {}", method_names[method]), of.taken(method));
    }
    receipt.line(fmt::format("Ventas contado ({})", of.sold("contado").count), of.sold("contado").total);
    receipt.line("Descuentos", of.discounts());
    receipt.line(fmt::format("Cancelaciones ({})", of.cancelled().count),
                 of.moved_in_all(Reason::Cancellation).total);
    receipt.line("Crédito otorgado", of.sold("credito").total);
    // One line for each withdrawal, with its time and who made it. The book's amount is negated,
    // so -200.00 in the book is 200.00 on paper.
    for (const Money* out : of.money)
        if (out->reason == Reason::Withdrawal)
            receipt.line(fmt::format("{} {}", time_of_day(to_stored_timestamp(out->made.at)), out->made.by),
                         -out->amount);
    return receipt.lines;
}

/// Every line with an amount that has been printed since the last look.
void check_receipt(Month& month, const Turn& shift)
{
    Texts printed;
    // Taking the papers out leaves the printer empty, so the next look does not read this receipt
    // again.
    for (const std::string& paper : std::exchange(month.printer.papers, {})) {
        std::istringstream lines(paper);
        // Splitting into words and joining them with one blank undoes the padding between label
        // and amount. Lines without a $ are skipped.
        for (std::string line; std::getline(lines, line);)
            if (std::istringstream words(line); line.contains('$'))
                printed.push_back(join(Texts(std::istream_iterator<std::string>(words), {}), " "));
    }
    expect_rows(fmt::format("The receipt of cut {}", shift.number), printed, amounts_of_receipt(month.book, shift));
}

// Needs a shift that is already closed in the book, its summary on the screen, and its receipt as
// the only paper in the printer.
void check_cut(Month& month, const Turn& shift)
{
    const Extract of = month.book.extract(shift);
    month.till.expect(
        {fmt::format("Contado {} · Debía haber {} · Tarjeta {} · Transferencia {}", pesos(shift.counted),
                     pesos(month.book.expected(shift)), pesos(of.taken(Card)), pesos(of.taken(Transfer)))});
    check_sums_on_screen(month, shift);
    check_receipt(month, shift);
}

// -- counting

/// Mostly right, sometimes off by some coins or by a banknote.
Cents count_the_drawer(Month& month)
{
    // Half of the counts are exact; the others are off by -30.00 to +29.99, so some pass the
    // tolerance of 10.00 and others do not.
    const Cents slip = month.dice.chance(50) ? 0 : month.dice.below(60'00) - 30'00;
    return std::max<Cents>(0, month.book.drawer() + slip);
}

/// Returns whether the till takes it for right.
bool hand_in_count(Month& month, Turn& shift)
{
    shift.counted = count_the_drawer(month);
    // 0, 400.00 or 800.00, but no more than was counted: 800.00 out of 650.00 becomes 650.00.
    shift.left = std::min<Cents>(shift.counted, month.dice.below(3) * 400'00);
    month.till.close_dialogs();
    month.till.fill("Efectivo contado", shift.counted);
    month.till.fill("Fondo", shift.left);
    month.till.click("Hacer corte y cerrar turno");
    month.till.enter(everybodys_pin);
    return std::abs(shift.counted - month.book.drawer()) <= tolerance;
}

void ask_the_owner(Desk& till)
{
    if (till.user() != owner)
        till.enter(everybodys_pin);
}

/// A cut that was forgotten pays the day of its shift.
void pay_the_day(Month& month, const Turn& shift)
{
    const auto is_paid = [&](Date day) {
        return std::ranges::any_of(month.book.wages,
                                   [&](const Pay& wage) { return wage.payee == "Bety" && wage.worked == day; });
    };
    // A shift opened on Monday and cut on Tuesday pays Monday. If Monday has its wage already,
    // Tuesday is tried, and if that is paid too, nothing is saved.
    const Date opened = shift.made.at.date;
    const Date worked = is_paid(opened) ? month.today() : opened;
    if (month.till.shows("¿Abrir el cajón?"))
        month.till.press(Key::esc);
    if (is_paid(worked))
        return;
    month.till.click("Guardar");
    month.book.wages.push_back({{.made = month.book.now}, "Bety", daily_wage, worked});
}

bool print_partial_cut(Month& month)
{
    month.till.go_to("Caja y corte");
    // Emptied before the click, or check_receipt would read older papers together with this one.
    month.printer.papers.clear();
    month.till.click("Imprimir corte parcial");
    ask_the_owner(month.till);
    check_sums_on_screen(month, *month.book.turn);
    check_receipt(month, *month.book.turn);
    return true;
}

/// Of all shifts that were opened today.
bool look_at_the_day(Month& month)
{
    const Ledger& book = month.book;
    std::array<Cents, 3> sums{};
    // The opening day counts: a shift that began yesterday is left out even if it is still open,
    // and today's closed shifts are in.
    for (const Turn& shift : book.turns) {
        if (shift.bin || shift.made.at.date != month.today())
            continue;
        sums[Cash] += book.expected(shift);
        for (const Method method : {Card, Transfer})
            sums[method] += book.extract(shift).taken(method);
    }
    month.till.go_to("Caja y corte");
    month.till.click_beginning("Mostrar cantidades");
    month.till.expect({pesos(sums[Cash]), "Efectivo esperado:", pesos(sums[Card]),
                       "Tarjeta:", pesos(sums[Transfer]), "Transferencia:"});
    return true;
}

constexpr Deed deeds[]{{"the day's sums looked at", 2, Deed::Owner, look_at_the_day},
                       {"partial cut", 1, Deed::Cashier, print_partial_cut}};

} // namespace

bool open_shift(Month& month)
{
    // Read before open_turn, after which month.book.turn is the new shift. A float of 400.00 left
    // by the last cut becomes the opening sum; without one it is drawn from 300.00 to 799.99.
    const Cents left = month.book.turn ? month.book.turn->left : 0;
    month.book.open_turn(left > 0 ? left : 300'00 + month.dice.below(500'00));
    month.till.close_dialogs();
    month.till.fill("Dinero inicial", month.book.turn->opening);
    month.till.press(Key::enter);
    return true;
}

bool cut_at_the_till(Month& month)
{
    Desk& till = month.till;
    Turn& shift = *month.book.turn;
    till.go_to("Caja y corte");
    till.click("Hacer corte");
    month.printer.papers.clear();
    // A count that is turned down is either closed as it is or kept in recounts and made again.
    // With 500.00 in the drawer, counts of 475.00 and 500.00 end as recounts {475.00} and counted
    // 500.00; the last count does not go into recounts.
    while (!hand_in_count(month, shift)) {
        if (month.dice.chance(50)) {
            till.click("Cerrar así");
            break;
        }
        shift.recounts.push_back(shift.counted);
        till.click("Contar otra vez");
        ask_the_owner(till);
    }
    shift.open = false;
    shift.closed = month.book.now;
    if (till.user() == owner)
        pay_the_day(month, shift);
    till.close_dialogs();
    check_cut(month, shift);
    return true;
}

// This way has no second count: the book closes the shift however far the count is off, and
// recounts and left stay as they were.
bool cut_from_the_phone(Month& month)
{
    Turn& shift = *month.book.turn;
    shift.counted = count_the_drawer(month);
    shift.open = false;
    shift.closed = month.book.now;
    month.phone.act("corte", shift.number, std::to_string(month.book.drawer()),
                    {{"monto", format_cents_plain(shift.counted)}, {"nip", everybodys_pin}});
    return true;
}

std::span<const Deed> counts()
{
    return deeds;
}

// Needs a closed shift, since its row is found by closing time and name. The reprint has to equal
// the receipt that the cut itself gave.
void check_past_cut(Month& month, const Turn& shift)
{
    month.till.go_to("Caja y corte");
    month.till.click_in_row({shown(shift.closed.at), shift.closed.by}, "Ver");
    month.printer.papers.clear();
    month.till.click("Reimprimir ticket");
    check_cut(month, shift);
    month.till.click("Cerrar");
}

} // namespace tendora::model
