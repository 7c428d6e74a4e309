/*
 * Plays a hurried cashier by chance and checks the till against what she did. serve brings her to
 * the counter, clears what is half typed, then draws weighted deeds with pauses between them until
 * they run out, a check fails or she has left the counter. A deed may leave a window open for the
 * next one to meet. The checks compare a count or a description taken before an input with one
 * taken after it, so the first has to be read before the key in question is pressed.
 */
#include "pruebas/azar/cajera.h"

#include "comun/texto.h"
#include "estado/calculadora.h"
#include "estado/venta.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"

#include <algorithm>
#include <set>

namespace tendora::model {
namespace {

constexpr std::string_view name_field = "Nombre y apellido"; // of a new customer
constexpr std::string_view unknown_codes[]{"7599999999999", "0000000000017", "99999999", "X-204"};

} // namespace

void Cashier::serve()
{
    struct Habit {
        int weight;
        void (Cashier::*act)();
    };
    // The weights add up to 100, the range of the draw below, so no draw goes without a deed. A
    // draw of 55 goes 55 - 40 = 15, 15 - 10 = 5, 5 - 10 = -5, and brings a customer. A new habit
    // has to take its weight from the others.
    static constexpr Habit habits[]{{40, &Cashier::ring_up},        {10, &Cashier::scan_unknown},
                                    {10, &Cashier::bring_customer}, {15, &Cashier::charge},
                                    {10, &Cashier::take_leave},     {5, &Cashier::calculate},
                                    {5, &Cashier::touch_name},      {5, &Cashier::get_distracted}};
    constexpr int most_deeds = 12;
    go_back();
    window.press(Key::f1);
    if (!is_at_the_counter())
        return;
    empty_entry();
    // One to twelve deeds, since the draw runs from 0 to 11 and 0 still gives one. The counter is
    // looked for again before each, as a deed can leave the calculator open.
    for (std::int64_t deeds = dice.below(most_deeds); deeds >= 0 && !HasFailure() && is_at_the_counter(); --deeds) {
        std::int64_t left = dice.below(100);
        for (const Habit& habit : habits)
            if ((left -= habit.weight) < 0) {
                (this->*habit.act)();
                break;
            }
        pause();
    }
}

/// An open calculator keeps its keys.
bool Cashier::is_at_the_counter() const
{
    const bool shift_is_starting = app.shift_prompt && !app.shift;
    return shows_screen() && !shift_is_starting && app.screen == Screen::Cobrar && !app.calculator.open;
}

/// What somebody has half typed there would belong to the next garment.
void Cashier::empty_entry()
{
    if (app.sale.price_entry.empty())
        return;
    // The first F2 can raise a question, which go_back closes; the second returns to the entry, so
    // that Ctrl+A and Backspace clear that text.
    window.press(Key::f2);
    go_back(); // from what a name that was half written asks
    window.press(Key::f2);
    window.press(Key('A'), {.ctrl = true});
    window.press(Key::backspace);
}

// -- a garment

Cashier::Garment Cashier::choose_garment()
{
    static constexpr Cents prices[]{35'00, 99'50, 150'00, 280'00};
    const std::vector<Category> categories = list_categories(db, false).value();
    std::vector<const Category*> coded;
    for (const Category& category : categories) // a shorter one, or one of signs alone, is no code to the till
        if (category.barcode.size() > 2 && has_code(category, keep_name_chars(category.barcode)))
            coded.push_back(&category);
    const Drawn* const field = find_focus_in_window();
    const WidgetId top = window.context().top_layer();
    const bool list_is_open = top && std::ranges::none_of(drawn(), [&](const Drawn& item) {
                                  return item.kind == DrawnKind::window && item.layer == top;
                              });
    // A bare price is tried where nothing else would take the digits: no name being changed, no
    // list dropped open (a top layer without a window in it), and no field in a window but a new
    // customer's name while that is empty.
    const bool takes_price =
        !app.sale.renaming_line && !list_is_open && (!field || (field->name == name_field && field->text.empty()));
    if (coded.empty() || (takes_price && dice.chance(30))) {
        const Cents price = dice.pick(prices);
        const std::string entry = format_cents_plain(price);
        // The digits of a price may also be a category's code. The code then wins, and the garment
        // expected is that category at its own price, not at the one drawn.
        const auto code =
            std::ranges::find_if(categories, [&](const Category& one) { return has_code(one, entry); });
        if (code == categories.end())
            return {.entry = entry, .category = {}, .price = price};
        return {.entry = entry, .category = code->id, .price = code->price};
    }
    const Category& category = *dice.pick(coded);
    return {.entry = category.barcode, .category = category.id, .price = category.price};
}

// Enters the garment and tells whether the ticket grew by exactly one piece. No growth gives false
// and is left to ring_up to judge; a growth of two, a loss, or one piece of another category or
// price fails here.
bool Cashier::counts(const Garment& garment)
{
    const auto pieces = [&] {
        std::int64_t found = 0;
        for (const SaleItem& line : app.sale.cart.items)
            if (line.category_id == garment.category && line.price == garment.price)
                found += line.qty;
        return found;
    };
    const std::int64_t before = pieces();
    const std::int64_t all_before = count_pieces(app.sale.cart.items);
    // Read before the entry: a new row in the audit would mean that the garment's Enter had
    // confirmed something else.
    const std::int64_t booked = count_booked();
    enter(garment.entry);
    if (count_booked() != booked)
        fail("The Enter after the garment {} was booked as \"{}\".", garment.entry,
             db.value<std::string>("SELECT action || ' ' || detail FROM audit ORDER BY id DESC LIMIT 1").value());
    const std::int64_t more = count_pieces(app.sale.cart.items) - all_before;
    if (more != 0 && (more != 1 || pieces() != before + 1))
        fail("The garment {} became {} pieces.", garment.entry, more);
    return more == 1;
}

/// What has the keyboard in an open window.
const Drawn* Cashier::find_focus_in_window() const
{
    const auto found = std::ranges::find_if(drawn(), [](const Drawn& item) { return item.layer && item.focused; });
    return found == drawn().end() ? nullptr : &*found;
}

/// A reason, a search, a NIP: what is typed there stays in sight.
bool Cashier::asks_for_words() const
{
    static constexpr std::string_view watched[]{"Efectivo",     "Tarjeta",  "Transferencia", "Monedero", "Cantidad",
                                                "Pago inicial", "Anticipo", "Porcentaje",    name_field};
    if (app.sale.renaming_line) { // between the digits of a name nothing tells where a code begins
        const std::string& name = app.sale.cart.items[*app.sale.renaming_line].description;
        return !keep_digits(name).empty();
    }
    const Drawn* const field = find_focus_in_window();
    return field && std::ranges::find(watched, field->name) == std::end(watched);
}

void Cashier::ring_up()
{
    constexpr double to_take_the_scanner = .2;
    window.wait(to_take_the_scanner);
    if (asks_for_words())
        return;
    std::set<std::string> shown;
    for (const Drawn& item : drawn())
        shown.insert(item.text);
    const Garment garment = choose_garment();
    // The Enter may have led to a field for words, where the entry stays visible; no reason is
    // asked for then.
    if (counts(garment) || HasFailure() || asks_for_words())
        return;
    // A reason is the standing text not_on_ticket, or a text that was not drawn before and speaks
    // of the ticket or repeats the entry. Other old texts are left out, or an earlier refusal
    // would pass for the answer to this one.
    const bool says_why = std::ranges::any_of(drawn(), [&](const Drawn& item) {
        const bool is_new = !shown.contains(item.text);
        return item.kind == DrawnKind::text &&
               (item.text == not_on_ticket ||
                (is_new && (item.text.contains(" ticket") || item.text.contains(garment.entry))));
    });
    if (!says_why)
        return fail("The garment {} is not on the ticket, and nothing says why.", garment.entry);
    const WidgetId refuses = window.context().top_layer();
    answer();
    if (refuses && window.context().top_layer() == refuses) // it has no answer to Enter
        window.press(Key::esc);
    if (is_at_the_counter() && !counts(garment)) // a phone may have closed the shift
        fail("After a refusal the garment {} does not count either.", garment.entry);
}

// -- what comes between two garments

void Cashier::scan_unknown()
{
    if (dialog_open(app) || app.sale.renaming_line)
        return;
    const std::int64_t pieces = count_pieces(app.sale.cart.items);
    enter(dice.pick(unknown_codes));
    if (count_pieces(app.sale.cart.items) != pieces)
        fail("An unknown code changed the ticket.");
}

void Cashier::bring_customer()
{
    if (dialog_open(app) || app.sale.renaming_line)
        return;
    // Three digits and seven padded ones make a phone of ten: a draw of 4821 after 614 gives
    // 6140004821.
    enter(fmt::format("{}{:07}", dice.chance(70) ? "614" : "555", dice.below(10'000'000)));
    if (dialog_open(app) && dice.chance(30))
        enter("Olga Marín");
}

void Cashier::charge()
{
    // Exactly one sale can be demanded below because of these conditions: an open shift, a cart
    // that validates, and no window, rename or exchange in the way.
    if (dialog_open(app) || app.calculator.open || app.sale.renaming_line || app.sale.pending_exchange ||
        !get_open_shift(db).value() || !validate_cart(app.sale.cart))
        return;
    const auto sales = [&] { return db.value<std::int64_t>("SELECT COUNT(*) FROM sales").value(); };
    const std::int64_t before = sales();
    if (dice.chance(50)) {
        note("presses F12");
        window.push_key(Key::f12);
        window.picture(.05);
    } else {
        note("clicks \"Cobrar\"");
        window.click("Cobrar (F12)");
    }
    press_enter();
    if (sales() == before && window.shows_part("No tienes permiso")) // a phone has lowered the discount's limit
        return window.press(Key::esc);
    if (sales() != before + 1)
        fail("\"Cobrar\" and Enter made {} sales.", sales() - before);
    if (dice.chance(70)) // the next customer is there already
        ring_up();
}

/// The second click comes late, and hits what lay beneath.
void Cashier::take_leave()
{
    const Drawn* const done = window.find("Listo (Enter)");
    if (!done || dice.chance(30))
        return answer();
    note("clicks \"Listo\" twice");
    window.click(done->seen.center());
    const std::string once = describe_till();
    window.picture(.45);
    // Button down and up without a move: the pointer still rests where "Listo" was, and whatever
    // lies there now gets the click.
    window.push({.kind = InputEvent::Kind::button, .down = true});
    window.push({.kind = InputEvent::Kind::button, .down = false});
    window.picture();
    if (describe_till() != once)
        fail("The second click on \"Listo\" hit something else.");
}

void Cashier::calculate()
{
    if (dialog_open(app) || app.calculator.open || app.sale.renaming_line)
        return;
    note("uses the calculator");
    window.click("Calculadora");
    const std::string before = describe_till();
    // Clears the digits kept from an earlier use, which would otherwise run into 12+30.
    window.press(Key::del);
    window.type("12+30");
    press_enter();
    // A doubled Enter must leave 42 in place, and the digits must not reach the price entry or the
    // ticket.
    if (app.calculator.calculator.display != "42" || describe_till() != before)
        fail("The calculator shows {}.", app.calculator.calculator.display);
    window.press(Key::esc);
}

void Cashier::touch_name()
{
    if (dialog_open(app) || app.sale.cart.items.empty())
        return;
    note("touches the name of a garment");
    window.click(app.sale.cart.items.back().description);
}

void Cashier::get_distracted()
{
    printer.is_on = dice.chance(50);
    note("has the printer {}", printer.is_on ? "on" : "off");
}

// -- hands

void Cashier::pause()
{
    static constexpr double gaps[]{.01, .1, .3, .5, 1, 4};
    window.wait(dice.pick(gaps));
}

void Cashier::enter(std::string_view text)
{
    note("enters {}", text);
    // No picture is asked for between text and Enter, so the window gets them together, as from a
    // scanner.
    window.push_text(text);
    press_enter();
}

/// To whatever there is.
void Cashier::answer()
{
    constexpr double look = .3;
    const bool yes = dice.chance(50);
    note("presses {}", yes ? "Enter" : "Esc");
    window.wait(look);
    window.press(yes ? Key::enter : Key::esc);
}

/// Now and then the key bounces, or the scanner ends with two.
void Cashier::press_enter()
{
    static constexpr double moments[]{.002, .03, .06};
    window.push_key(Key::enter);
    window.picture(dice.pick(moments));
    if (!dice.chance(30))
        return;
    // Taken once the first Enter has been drawn; the second may change nothing in it.
    const std::string once = describe_till();
    note("presses Enter again at once");
    window.push_key(Key::enter);
    window.picture(dice.pick(moments));
    if (describe_till() != once)
        fail("The second Enter was taken for another.\nBefore: {}\nAfter: {}", once, describe_till());
}

/// As far as an Enter can change it.
std::string Cashier::describe_till()
{
    std::string windows;
    for (const Drawn& item : drawn())
        if (item.kind == DrawnKind::window)
            windows += item.text + ", ";
    return fmt::format("{}screen {}, {} booked, \"{}\" typed, ticket {}", windows, static_cast<int>(app.screen),
                       count_booked(), app.sale.price_entry, format_draft(app.sale.cart));
}

// The highest id stands for the number of bookings: a new row raises it, and an empty table gives
// 0.
std::int64_t Cashier::count_booked()
{
    return db.value<std::int64_t>("SELECT IFNULL(MAX(id), 0) FROM audit").value();
}

} // namespace tendora::model
