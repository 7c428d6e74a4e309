/// A cashier who keeps a book of what lies on the counter. She leaves a price or a phone without Enter, clicks once
/// too often, takes a discount back when more has been rung up, reckons with the calculator, begins exchanges in
/// the midst of a ticket, types ahead of the windows and over them, hands the till over and loses the power. The
/// ticket in progress and every sale hold what her book says.
///
///     TENDORA_SEMILLA=7 TENDORA_PASOS=20000 ./test azar -R Book
#include "db/ventas/ventas.h"
#include "estado/venta.h"
#include "muestra/surtido.h"
#include "pruebas/azar/cajera.h"
#include "pruebas/paseo/semilla.h"
#include "servicios/sesion.h"
#include "widgets/teclas_catalogo.h"

#include <map>

namespace tendora::model {
namespace {

// Integer division: the 600 steps taken by default make 30 customers, 20000 make 1000.
constexpr std::int64_t steps_a_customer = 20;
const std::int64_t customers = number_from_environment("TENDORA_PASOS", 600) / steps_a_customer;

/// What anybody sees who stands before it.
struct Counter {
    // Lines of the same name and price fall together: 1 and 2 pieces of one garment on two lines
    // count as 3, so the order and splitting of lines do not matter to a comparison.
    std::map<std::pair<std::string, Cents>, std::int64_t> pieces; ///< how many of a name and a price
    std::string customer;
    Cents credit = 0; ///< of an exchange

    bool operator==(const Counter&) const = default;
};

Counter lay_out(const std::vector<SaleItem>& lines, std::string customer, Cents credit)
{
    Counter counter{.customer = std::move(customer), .credit = credit};
    for (const SaleItem& line : lines)
        counter.pieces[{line.description, line.price}] += line.qty;
    return counter;
}

std::string tell(const Counter& counter)
{
    std::string text;
    for (const auto& [garment, count] : counter.pieces)
        text += fmt::format("{} {} at {}, ", count, garment.first, format_money(garment.second));
    return fmt::format("{}for \"{}\", with a credit of {}", text, counter.customer, format_money(counter.credit));
}

/// A button of the ticket, and the window that it opens.
struct Way {
    Key key;
    std::string_view button;
    std::string_view title;
};
constexpr Way charging{Key::f12, "Cobrar (F12)", "Cobrar"};

// Does a deed to the program and notes in counter what it should come to; expect_ticket and
// expect_sale then lay the two side by side. The book is written from the deeds, as a copy of the
// cart would agree with a wrong ticket too. ring_up, charge and bring_customer hide the Cashier
// methods of those names, while enter and press_enter are the inherited ones, with their doubled
// Enter.
class CashierWithBook : public Cashier {
protected:
    CashierWithBook()
    {
        set_setting(db, "printer", "Tickets").value();
        reload_settings(app);
        log_in();
    }

    void serve_customer()
    {
        struct Habit {
            int weight;
            void (CashierWithBook::*act)();
        };
        // The weights add up to 100. A draw of 72 goes 37, 27, 12, 2, -6 and looks ahead.
        static constexpr Habit habits[]{
            {35, &CashierWithBook::ring_up},        {10, &CashierWithBook::bring_customer},
            {15, &CashierWithBook::take_off},       {10, &CashierWithBook::exchange},
            {8, &CashierWithBook::look_ahead},      {4, &CashierWithBook::empty_ticket},
            {4, &CashierWithBook::hand_over},       {4, &CashierWithBook::lose_power},
            {6, &CashierWithBook::change_her_mind}, {4, &CashierWithBook::reckon}};
        constexpr int most_deeds = 8;
        // The last sale can have left a ticket aside. The counter is empty then, so bringing it
        // back overwrites nothing.
        if (aside && dice.chance(50))
            bring_back();
        for (std::int64_t deeds = dice.below(most_deeds); deeds >= 0 && !HasFailure(); --deeds) {
            std::int64_t left = dice.below(100);
            for (const Habit& habit : habits)
                if ((left -= habit.weight) < 0) {
                    (this->*habit.act)();
                    break;
                }
            expect_ticket();
        }
        if (!HasFailure())
            charge();
    }

private:
    // -- the book

    void put(const std::string& name, Cents price) { ++counter.pieces[{name, price}]; }

    // Knows no discount: change_her_mind takes back the one it gives before it returns.
    Cents total() const
    {
        Cents sum = 0;
        for (const auto& [garment, count] : counter.pieces)
            sum += garment.second * count;
        return sum;
    }

    void expect(std::string_view what, const Counter& found)
    {
        if (found != counter)
            fail("{} holds {}.\nOn the counter lies {}.", what, tell(found), tell(counter));
    }

    void expect_ticket()
    {
        const SaleState& sale = app.sale;
        const Counter ticket = lay_out(sale.cart.items, sale.sale_customer ? sale.sale_customer->name : "",
                                       sale.pending_exchange ? sale.pending_exchange->credit : 0);
        expect("The ticket in progress", ticket);
    }

    void expect_sale()
    {
        const Id number = db.value<Id>("SELECT MAX(id) FROM sales").value();
        // Ids are taken to run without gaps, so one sale moves the highest id by one; a sale made
        // twice or not at all shows as 2 or 0.
        if (number != last_sale + 1)
            return fail("{} sales were made instead of one.", number - last_sale);
        const SaleDetail sold = require_sale(db, number).value();
        expect(fmt::format("Ticket {}", number),
               lay_out(sold.items, sold.sale.customer_name, sold.sale.credit_used));
        last_sale = number;
        is_exchangeable = true;
        // Compares kinds, not numbers: with two pieces of a garment aside and one sold, it counts
        // as rung up again.
        const auto was_sold = [&](const auto& piece) { return counter.pieces.contains(piece.first); };
        if (counter.credit == 0)
            end_offer();
        else if (aside && std::ranges::all_of(aside->pieces, was_sold))
            aside.reset(); // rung up again, as far as anybody can tell: nobody needs it back
        // Comes last, since the checks above still read the sold pieces and the credit.
        counter = {};
    }

    /// What an exchange has set aside is offered no longer.
    void end_offer()
    {
        aside.reset();
        if (window.shows_part("Deshacer: ticket en curso"))
            fail("A ticket that was set aside is still offered.");
    }

    // -- a garment, a customer

    void ring_up()
    {
        static constexpr Cents prices[]{35'00, 99'50, 280'00, 1'500'00};
        if (dice.chance(30)) {
            const Cents price = dice.pick(prices);
            enter(format_cents_plain(price));
            return put("Prenda", price);
        }
        const Category& garment = dice.pick(garments);
        ring_up(garment);
        put(garment.name, garment.price);
    }

    // Leaves the book alone, so that ring_up_again can use it for pieces that it notes itself.
    // Half go by code; of the rest, half try the key and fall back on a click if there is none.
    void ring_up(const Category& garment)
    {
        if (dice.chance(50))
            return enter(garment.barcode);
        if (dice.chance(50) && press_key_of(garment))
            return;
        note("clicks \"{}\"", garment.name);
        window.click(garment.name);
    }

    /// Returns whether it has one.
    bool press_key_of(const Category& garment)
    {
        const std::vector<Category> catalogue = list_categories(db, false).value();
        // The key follows from the place in the catalogue, so this list has to come in the order
        // that the screen numbers its keys by.
        const auto place = std::ranges::find(catalogue, garment.id, &Category::id) - catalogue.begin();
        const std::string name = format_catalogue_key(static_cast<std::size_t>(place));
        if (name.empty())
            return false;
        note("presses Alt and {}", name);
        // A name of one sign goes with Alt alone; a longer one adds Shift, and its last sign is
        // the key.
        window.press(Key(name.back()), {.shift = name.size() > 1, .alt = true});
        return true;
    }

    /// What is rung up between the discount and its undoing stays.
    void change_her_mind()
    {
        if (counter.pieces.empty() || counter.credit > 0)
            return;
        note("gives a discount");
        window.press(Key::f9);
        window.click("10%");
        press_enter();
        for (std::int64_t more = dice.below(3); more >= 0; --more)
            ring_up();
        expect_ticket();
        note("takes the discount back");
        if (dice.chance(50))
            window.press(Key('Z'), {.ctrl = true});
        else
            window.click("Deshacer: descuento (Ctrl+Z)");
        // The book holds no discounts, so a remnant has to be looked for here; the pieces are
        // compared after the deed.
        if (const Cents left = cart_total(app.sale.cart).discounts)
            fail("{} of the discount are left.", format_money(left));
    }

    void reckon()
    {
        note("reckons 35+45+20, and sells for the sum");
        window.click("Calculadora");
        window.type("35+45+20");
        window.click("Usar en precio libre");
        press_enter();
        put("Prenda", 100'00);
    }

    /// Returns the phone.
    std::string choose_customer()
    {
        // Notes the customer before the phone is typed; the caller has to enter it, or the book
        // runs ahead of the ticket.
        const auto& [name, phone] = dice.pick(known);
        counter.customer = name;
        return phone;
    }

    void bring_customer() { enter(choose_customer()); }

    /// The next line moves up, and its button lies under the pointer.
    void take_off()
    {
        static constexpr double gaps[]{.1, .2, .35, .45, .6};
        if (counter.pieces.empty())
            return;
        const std::vector<SaleItem>& lines = app.sale.cart.items;
        const std::int64_t place = dice.below(std::ssize(lines));
        // A copy: the clicks below change the lines that the reference shows, and the name and
        // price are needed at the end.
        const SaleItem line = lines[static_cast<std::size_t>(place)];
        const bool at_once = dice.chance(50);
        const double gap = dice.pick(gaps);
        note("clicks {} off, once too often, every {} s", line.description, gap);
        window.click(at_once ? "Quitar (se puede deshacer)" : "−", static_cast<int>(place));
        // The click above counts too. A line of 3 pieces gets 1 + 3 = 4 clicks on the minus, the
        // removing button 1 + 1 = 2; the last one finds the line gone and must not take from its
        // neighbour.
        for (std::int64_t more = at_once ? 1 : line.qty; more > 0; --more) {
            window.picture(gap);
            window.push({.kind = InputEvent::Kind::button, .down = true});
            window.push({.kind = InputEvent::Kind::button, .down = false});
            window.picture();
        }
        counter.pieces.erase({line.description, line.price});
    }

    void empty_ticket()
    {
        if (counter.pieces.empty() || counter.credit > 0)
            return;
        note("types a price and empties the ticket");
        // Typed and not entered, so it must go with the ticket and stays out of the book.
        window.type("280");
        window.click("Vaciar ticket");
        counter = {};
        if (!app.sale.price_entry.empty())
            fail("\"{}\" is left of the ticket that was emptied.", app.sale.price_entry);
    }

    // -- typed and not entered

    /// Returns whether it can be taken in.
    bool leave_text()
    {
        // 0 to 3 leave a price, 4 and 5 a phone, 6 an unknown code, 7 to 9 nothing. Price and
        // customer go into the book at once, because opening a window has to take them in. A draw
        // of 4821 gives the code 7599000004821, thirteen digits.
        const std::int64_t what = dice.below(10);
        std::string text;
        if (what < 4) {
            text = "280";
            put("Prenda", 280'00);
        } else if (what < 6) {
            text = choose_customer();
        } else if (what < 7) {
            text = fmt::format("7599{:09}", dice.below(1'000'000'000));
        }
        if (!text.empty()) {
            note("types \"{}\"", text);
            window.type(text);
        }
        return what != 6;
    }

    void open(const Way& way)
    {
        const bool is_taken = leave_text();
        const auto go = [&] {
            const bool clicks = dice.chance(50);
            note("{} \"{}\"", clicks ? "clicks" : "presses the key of", way.button);
            if (clicks)
                window.click(way.button);
            else
                window.press(way.key);
        };
        const auto is_open = [&] {
            return std::ranges::any_of(drawn(), [&](const Drawn& item) {
                return item.kind == DrawnKind::window && item.text == way.title;
            });
        };
        go();
        // A text that is refused must hold the window back the first time; the second go has to
        // open it.
        if (!is_taken) {
            if (is_open())
                return fail("\"{}\" opened beside a text that is refused.", way.title);
            go(); // it has been told
        }
        if (!is_open())
            return fail("\"{}\" did not open.", way.title);
        // The window is still open here: what was typed has to be on the ticket by now.
        expect_ticket();
    }

    void look_ahead()
    {
        static constexpr Way ways[]{{Key::f9, "Descuento (F9)", "Descuento"},
                                    {Key::f10, "A crédito (F10)", "Venta a crédito"},
                                    {Key::f11, "Apartar (F11)", "Apartar"}};
        if (counter.pieces.empty() || counter.credit > 0)
            return;
        open(dice.pick(ways));
        go_back();
    }

    // -- money

    void charge()
    {
        // Rings up until there is something to sell and it covers the credit: with 280.00 of
        // credit, one piece at 99.50 is not enough.
        while (counter.pieces.empty() || total() < counter.credit)
            ring_up();
        if (counter.credit == 0 && dice.chance(30)) {
            charge_by_heart();
        } else {
            open(charging);
            press_enter();
        }
        expect_sale();
        window.wait(1); // she gives the change
        // Skipped while a ticket is aside, because bring_back replaces the pieces and would lose
        // this one. expect_sale has emptied the book, so the piece begins the next ticket.
        if (const Category& garment = dice.pick(garments); !aside && dice.chance(30) && press_key_of(garment))
            return put(garment.name, garment.price); // the next customer's
        note("presses Enter");
        window.press(Key::enter);
    }

    /// The last garment's price, Enter, Enter, the cash, Enter: without a look at the screen. A third Enter comes
    /// too soon for the window that the second has opened.
    void charge_by_heart()
    {
        static constexpr double gaps[]{.09, .12, .18, .24};
        constexpr Cents banknote = 100'00;
        const double gap = dice.pick(gaps);
        put("Prenda", 150'00);
        const std::string_view enters = dice.chance(30) ? "\n\n\n" : "\n\n";
        // Rounds up to whole banknotes: 430.00 gives (43000 + 9999) / 10000 = 5, so 500.00 in
        // cash. The 150 is already in the total, as put came first.
        const Cents cash = (total() + banknote - 1) / banknote * banknote;
        note("types 150, {} Enters, {} and Enter, a key every {} s", enters.size(), format_cents_plain(cash), gap);
        for (const char key : fmt::format("150{}{}\n", enters, format_cents_plain(cash))) {
            if (key == '\n')
                window.push_key(Key::enter);
            else
                window.push_text({&key, 1});
            window.picture(gap);
        }
    }

    // -- an exchange in the midst of a ticket

    void exchange()
    {
        if (counter.pieces.empty() || counter.credit > 0 || !is_exchangeable)
            return;
        // One exchange a sale: expect_sale sets this again when there is a new one.
        is_exchangeable = false;
        const std::string number = std::to_string(last_sale);
        note("exchanges a piece of ticket {}", number);
        window.click("Tickets");
        window.fill("N.º de ticket", number);
        window.click(number, 1); // the first is the field
        window.click("Hacer cambio");
        window.click("+");
        window.click("Ir a Cobrar con el saldo");
        aside = std::exchange(counter, {});
        // One click on the plus returns one piece, so the credit is a single price of the sale's
        // first line.
        counter.credit = require_sale(db, last_sale).value().items.front().price;
        expect_ticket();
        // Of ten exchanges about four bring the ticket back, three ring it up again and three
        // leave it aside for later.
        if (dice.chance(40))
            bring_back();
        else if (dice.chance(50))
            ring_up_again();
    }

    void bring_back()
    {
        const bool clicks = dice.chance(50);
        note("{} the ticket back", clicks ? "clicks" : "presses Ctrl+Z to have");
        if (clicks)
            window.click("Deshacer: ticket en curso (Ctrl+Z)");
        else
            window.press(Key('Z'), {.ctrl = true});
        // The credit stays as it is: the ticket comes back with the exchange still on it. Pieces
        // are replaced and not added, which holds because nothing has been rung up since.
        counter.pieces = std::move(aside->pieces);
        counter.customer = std::move(aside->customer);
        aside.reset();
        expect_ticket();
    }

    void ring_up_again()
    {
        for (const auto& [garment, count] : aside->pieces)
            for (std::int64_t piece = 0; piece < count; ++piece) {
                // A free price is sold under a name that no garment here needs to have; it is
                // typed again as a price.
                const auto found = std::ranges::find(garments, garment.first, &Category::name);
                if (found == garments.end())
                    enter(format_cents_plain(garment.second));
                else
                    ring_up(*found);
            }
        // The customer is not taken over: ringing up brings back garments alone.
        counter.pieces = std::move(aside->pieces);
        aside.reset();
    }

    // -- who is there

    void log_in()
    {
        window.click(sample_staff.front().name);
        window.type(everybodys_pin);
        window.press(Key::enter);
    }

    void hand_over()
    {
        constexpr std::string_view leave = "Cerrar sesión";
        note("types a price and hands the till over");
        window.type("280");
        window.click(leave);
        window.click(leave, 1); // without the cut
        log_in();
        // A ticket with pieces outlasts the change of hands; an empty one loses its customer and
        // credit.
        if (counter.pieces.empty())
            counter = {};
        end_offer();
    }

    void lose_power()
    {
        start_anew();
        log_in();
        // The recovered draft brings back the pieces; customer, credit and the offer to undo are
        // gone.
        counter.customer.clear();
        counter.credit = 0;
        end_offer();
    }

    const std::vector<Category> garments = [this] {
        std::vector<Category> found = list_categories(db, true).value();
        // ring_up may enter the code, and an empty one would enter nothing.
        std::erase_if(found, [](const Category& one) { return one.barcode.empty(); });
        return found;
    }();
    const std::vector<std::pair<std::string, std::string>> known = // names and phones
        db.rows("SELECT name, phone FROM customers WHERE phone<>'' LIMIT 5", [](const Row& row) {
              return std::pair(row.text(0), row.text(1));
          }).value();
    Counter counter;
    std::optional<Counter> aside; ///< by an exchange; it is offered
    // Sales that are in the database at the start are passed over; the first one made here has to
    // get the next id.
    Id last_sale = db.value<Id>("SELECT MAX(id) FROM sales").value();
    bool is_exchangeable = false; ///< none of its pieces has come back yet
};

TEST_F(CashierWithBook, EveryTicketHoldsWhatLayOnTheCounter)
{
    // step counts customers here, and remember puts it before what is noted, so a failure tells
    // which customer it was.
    for (step = 1; step <= customers && !HasFailure(); ++step)
        serve_customer();
}

} // namespace
} // namespace tendora::model
