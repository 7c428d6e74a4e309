/// The ways to a record, for whatever is done with it there.
#include "pruebas/mes/mes.h"

namespace tendora::model {

// Ends at the ticket itself, with its title checked: number 57, sold for cash, must read "Ticket
// 57 · Venta".
void open_ticket(Month& month, const Ticket& ticket)
{
    const std::string number = std::to_string(ticket.number);
    month.till.go_to("Tickets");
    month.till.fill("N.º de ticket", number);
    month.till.click(number, 1); // the first is the field
    month.till.expect({fmt::format("Ticket {} · {}", number, kind_label(ticket))});
}

// False means that nobody asks for leave, which depends on the rights and on who is at the till.
// After true, the caller has to put the owner down as the one who cancels.
bool get_leave_to_cancel(Month& month)
{
    if (!month.till.shows("Pedir autorización"))
        return false;
    month.till.click("Pedir autorización");
    month.till.enter(everybodys_pin);
    return true;
}

// The book must not have changed the layaway yet, as total and payments are compared with it. The
// button also shows what is left to pay, so just its beginning is matched.
void open_layaway(Month& month, const Hold& hold)
{
    Desk& till = month.till;
    till.go_to("Apartados");
    till.click("Todos");
    open_customer(till, "Apartados", *hold.client);
    till.click_beginning(fmt::format("A-{} · resta", hold.number));
    till.expect({fmt::format("Apartado A-{}", hold.number)});
    till.expect({"Total", pesos(total_of(hold.cart)), "Pagado", pesos(month.book.paid(hold))});
}

// Asked for right before use, since it must fit the layaway as it is at that moment.
std::string layaway_fingerprint(Month& month, const Hold& hold)
{
    return month.phone.get(fmt::format("/api/apartado/{}", hold.number)).at("apartado").at("huella");
}

// The search goes by phone number, which differs for each customer, while names repeat.
void open_customer(Desk& desk, std::string_view screen, const Client& client)
{
    desk.go_to(screen);
    desk.fill("Buscar", phone_of(client));
    desk.click(name_of(client));
}

void open_report(Desk& desk, std::string_view period, std::string_view tab)
{
    desk.go_to("Reportes");
    desk.click(period);
    desk.click(tab);
}

void confirm_correction(Desk& desk)
{
    desk.click("Entiendo, continuar");
    desk.click("Sí, modificar");
    if (!desk.shows("Retiro borrado; en Pagos sigue como pagado.")) // it paid a wage or a bale
        desk.expect({"Reporte modificado."});
}

// These must be the words of the screen, including its long minus sign: an amount of -50'00 is
// written as that sign and the pesos of 50'00. Take them before changing the movement, or the row
// won't be found.
Texts cells_of(const Money& movement)
{
    return {shown(movement.made.at), movement.made.by, std::string(reason_label(movement)),
            std::string(method_labels[movement.method]),
            (movement.amount < 0 ? "−" : "") + pesos(std::abs(movement.amount))};
}

// The reason is thrown first so that rare ones get their turn beside the many sales; one in twenty
// of the others is let through as well. The report is opened just when something was found.
Money* some_recent_movement(Month& month)
{
    const Date day = add_days(month.today(), -month.dice.below(2));
    const auto reason = static_cast<Reason>(month.dice.below(7));
    Money* const movement = month.some(month.book.money, [&](const Money& one) {
        return one.made.at.date == day && (one.reason == reason || month.dice.chance(5));
    });
    if (movement)
        open_report(month.till, day == month.today() ? "Hoy" : "Ayer", "Movimientos");
    return movement;
}

} // namespace tendora::model
