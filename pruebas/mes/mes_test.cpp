/// A month of the shop, played from a seed through the screens of two computers and the phones' routes, with a book
/// kept beside it. The till stays on all the time. The tables agree with the book after every step; cuts, reports,
/// the workbook and the phones' pages every evening. Among the tests it lasts two days; tools/month-trial plays all
/// of it.
///
///     TENDORA_SEMILLA=7 TENDORA_DIAS=5 ./test mes
#include "app/marco.h"
#include "db/inventario/inventario.h"
#include "db/inventario/letras.h"
#include "db/pagos/sueldos.h"
#include "pruebas/mes/mes.h"
#include "pruebas/mostrador/casa.h"
#include "pruebas/paseo/semilla.h"
#include "servicios/sesion.h"

#include <algorithm>

namespace tendora::model {
namespace {

const std::int64_t seed = number_from_environment("TENDORA_SEMILLA", 1);
const std::int64_t days = number_from_environment("TENDORA_DIAS", 2);

// Day 0 of the book; the date of each step is counted from here.
constexpr Date first_day{2026, 3, 1};
constexpr int steps_in_a_shift = 36;
constexpr int whole_month = 31;
constexpr Vec screen{1600, 1000};

// Stays out of the deck, as begin_shift plays it. take_place recognises it by its address, so
// there must be only this one object.
constexpr Deed shift_opening{"shift opened", 0, Deed::Cashier, open_shift};
// Weight 0 keeps these out of the deck, yet they are listed among the deeds to be played. Their
// order matters to cut(), which picks them by index.
constexpr Deed cuts[]{{"cut", 0, Deed::Cashier, cut_at_the_till},
                      {"cut by the owner, who pays the day", 0, Deed::Owner, cut_at_the_till},
                      {"cut, phone", 0, Deed::Phone, cut_from_the_phone}};

class AMonthOfTheShop : public web::WebTest {
protected:
    // The shop is written into the tables before the settings are read from them, and the first
    // picture is drawn after that.
    AMonthOfTheShop()
    {
        set_up_shop();
        app.data_dir = folder.path();
        app.notice_hub = hub;
        reload_settings(app);
        driver.picture();
        home.window.context().set_screen(screen);
        home.log_in(rosa);
        for (const auto group :
             {sales(), payments(), corrections(), deletions(), counts(), std::span<const Deed>(cuts)})
            for (const Deed& deed : group) {
                // A deed lies in the deck as often as its weight says: one of weight 6 has six
                // cards, one of weight 0 none. The pointers lead into the groups' own arrays,
                // which must outlive the test.
                deck.insert(deck.end(), deed.weight, &deed);
                played[deed.name] = 0;
            }
    }
    // The clock is shared by the whole process, so later tests would otherwise run at the month's
    // last minute.
    ~AMonthOfTheShop() override { set_clock_for_tests(std::nullopt); }

    /// The only thing that is not done through a screen or a phone.
    void set_up_shop()
    {
        const std::string start = to_stored_day(first_day);
        db.run("INSERT INTO users(name,pin_hash,role) VALUES('Bety',?1,'empleada')", cheap_pin_hash(everybodys_pin))
            .value();
        // Read at once, before another insert replaces it.
        const Id bety = db.last_insert_id();
        // The profile is kept by the week even for a wage paid by the day: 7 × 350.00 = 2,450.00.
        save_pay_profile(db, rosa,
                         {.user_id = bety, .weekly = 7 * daily_wage, .frequency = "diaria", .start_day = start})
            .value();
        save_pay_profile(db, rosa, {.user_id = ana.id, .weekly = weekly_wage, .start_day = start}).value();
        for (const auto& [name, price, letter] : garments) {
            const Category category{.name = std::string(name), .price = price, .stock = first_stock};
            save_lettered_category(db, rosa, category, std::string_view(&letter, 1)).value();
        }
        save_settings(db, rosa,
                      {{"printer", "Tickets"},
                       {"paper_chars", "48"},
                       {"auto_backup", "0"},
                       {"perm_discounts", "1"},
                       {"wallet_every", format_cents_plain(reward_every)},
                       {"wallet_reward", format_cents_plain(reward)}})
            .value();
    }

    /// Every step has a minute of its own, by which its rows are found in the lists.
    void step(std::string_view name, auto&& action)
    {
        // After a failure the remaining steps pass without doing anything, so the day's loops need
        // no checks of their own.
        if (HasFailure())
            return;
        // Moves on by 2 to 15 minutes: from 420, which is 7:00, a throw of 13 leads to 435, or
        // 7:15. The book and the program's clock get the same minute before the action runs; the
        // book is signed by the owner until take_place says otherwise.
        minute += 2 + static_cast<int>(month.dice.below(14));
        month.book.now = {{add_days(first_day, month.book.day), minute / 60, minute % 60}, owner};
        set_clock_for_tests(month.book.now.at);
        SCOPED_TRACE(fmt::format("TENDORA_SEMILLA={}, day {}, step {} ({}): {}", seed, month.book.day + 1, ++steps,
                                 shown(month.book.now.at), name));
        month.till.wait(10); // the status line is clear again
        EXPECT_NO_THROW(action());
    }

    // Changes the signature in the book's present moment, so it must run before the deed writes
    // anything. The till changes hands only when somebody else stands there, except that opening a
    // shift always begins with a new login. The second computer is refreshed for Home alone;
    // HomeUnrefreshed keeps its old copy.
    void take_place(const Deed& deed)
    {
        std::string& who = month.book.now.by;
        if (deed.who == Deed::Cashier)
            who = month.cashier;
        const bool at_the_till = deed.who == Deed::Cashier || deed.who == Deed::Owner;
        if (at_the_till && (month.till.user() != who || &deed == &shift_opening))
            month.till.log_in(who);
        if (deed.who == Deed::Home)
            home.refresh();
    }

    void play(const Deed& deed)
    {
        step(deed.name, [&] {
            take_place(deed);
            // A deed that found no occasion returns false and adds 0.
            played[deed.name] += deed.play(month);
            month.till.close_dialogs();
            month.home.close_dialogs();
            home.finish_download();
            check_tables(month);
            // The turn is null until a first shift has been opened, so that deed has to come
            // before all others.
            if (month.book.turn->open)
                check_drawer_on_phones(month);
        });
    }

    /// From a shuffled deck, so that the rare ones have their turn.
    const Deed& next_deed()
    {
        // Cards are drawn without being put back, and the deck is filled again only when the hand
        // is empty. A deed of weight 1 thus comes up exactly once in each round.
        if (hand.empty())
            hand = deck;
        // Swapping the chosen card to the back lets it be removed without moving the rest.
        std::swap(month.dice.pick(hand), hand.back());
        const Deed& deed = *hand.back();
        hand.pop_back();
        return deed;
    }

    void cut()
    {
        // The throw gives -2 to 2, and whatever is below 0 becomes 0: three times in five the
        // cashier cuts, once the owner and once the phone. Without an open shift there is nothing
        // to do.
        if (month.book.turn && month.book.turn->open)
            play(cuts[std::max<std::int64_t>(0, month.dice.below(5) - 2)]);
    }

    void begin_shift(const std::string& cashier)
    {
        // A shift still open is cut first, while month.cashier still names the one it belongs to.
        cut();
        month.cashier = cashier;
        month.cashiers_phone.log_in(cashier);
        play(shift_opening);
    }

    void work()
    {
        for (int done = 0; done < steps_in_a_shift; ++done)
            play(next_deed());
    }

    /// The owner's look at it all. Of the cuts, those of the day; at the end all that the screen lists.
    void review(bool is_the_end)
    {
        constexpr Id listed_cuts = 60;
        Desk& till = month.till;
        step("the phone's pages", [&] { check_phone_pages(month); });
        step("the reports", [&] {
            till.log_in(owner);
            till.close_dialogs();
            // With no shift open, the login has to be passed by this button before the reports can
            // be reached.
            if (!month.book.turn->open)
                till.click("Entrar sin abrir turno");
            check_reports(month, till);
            check_accounts(month, till);
        });
        step("the workbook", [&] { check_workbook(month, till); });
        step("the reports at home", [&] {
            home.refresh();
            check_reports(month, month.home);
            check_accounts(month, month.home);
            check_workbook(month, month.home);
        });
        step("the past cuts", [&] {
            // If the next number is 101, the oldest is 41, and 41 to 100 are sixty cuts.
            const Id oldest = next_number(month.book.turns) - listed_cuts;
            for (const Turn& shift : month.book.turns)
                if (!shift.bin && !shift.open && shift.number >= oldest &&
                    (is_the_end || shift.closed.at.date == month.today()))
                    check_past_cut(month, shift);
        });
    }

    /// The till stays on, as the owner has left it, and so does a phone's page.
    void pass_midnight()
    {
        // The step adds 2 to 15 minutes, so the evening falls between 23:42 and 23:55, still on
        // the old day.
        minute = 23 * 60 + 40;
        step("the evening", [&] {
            month.till.go_to("Tickets");
            month.till.click("Hoy");
            open_report(month.till, "Hoy", "Resumen");
            tick();
            // Empties the stream, so that the event looked for after midnight can only be a new
            // one.
            left_open->take();
        });
        // Raised between the two steps, because step() works out the date from it.
        ++month.book.day;
        minute = 0;
        step("the night", [&] {
            tick();
            EXPECT_TRUE(left_open->take().contains("event: cambio")) << "the phone's page stays on yesterday";
            check_today_unasked(month);
            if (month.book.turn->open)
                check_drawer_on_phones(month);
        });
    }

    void live_day()
    {
        // Days count from 0: of two days, the last is number 1.
        const bool is_the_last = month.book.day + 1 == days;
        minute = 7 * 60;
        month.phone.log_in(owner);
        begin_shift("Ana");
        // The day's first deed is fixed, so the place of the first entry in sales() matters.
        play(sales().front());
        step("the owner's first look", [&] {
            month.till.log_in(owner);
            check_today_unasked(month);
        });
        work();
        begin_shift("Bety");
        work();
        if (is_the_last || month.dice.chance(85)) // else it is forgotten until the morning
            cut();
        review(is_the_last);
    }

    // The order of these members is the order of their construction: the month holds references to
    // the driver, the home computer and the printer, and must come after them.
    App app{open_database(config.ruta_base).value()};
    StandInPrinter printer{app};
    TestDriver driver{[this](Ui& ui) { update_app(app, ui); }, screen};
    ServedTill page{config.ruta_base};
    HomeComputer home{page.url()};
    StandInPrinter printer_at_home{home.app};
    std::shared_ptr<web::HeardStream> left_open = admin.get("/api/vivo").stream;
    Month month{.dice = Dice(static_cast<std::uint64_t>(seed)),
                .till = Desk(app, driver),
                .home = Desk(home.app, home.window),
                .printer = printer,
                .phone = Mobile(stranger()),
                .cashiers_phone = Mobile(stranger()),
                .tables = db,
                .folder = folder.path()};
    std::vector<const Deed*> deck;
    std::vector<const Deed*> hand;
    std::map<std::string_view, int> played;
    int minute = 0;
    int steps = 0;
};

TEST_F(AMonthOfTheShop, EverythingAgreesWithTheBookToTheCent)
{
    live_day();
    while (month.book.day + 1 < days && !HasFailure()) {
        pass_midnight();
        live_day();
    }
    if (HasFailure())
        return;

    // A run of 31 days or more must have played each deed at least once; a shorter one only prints
    // the counts.
    for (const auto& [name, times] : played) {
        fmt::print("{:6} × {}\n", times, name);
        EXPECT_TRUE(times > 0 || days < whole_month) << "TENDORA_SEMILLA=" << seed << ": never played: " << name;
    }
    const Tally sold = month.book.extract({first_day, month.today()}).sold();
    fmt::print("Seed {}: {} days, {} steps; {} tickets of {} stand.\n", seed, days, steps, sold.count,
               pesos(sold.total));
    // SQLite answers with this one word when it finds the file in order.
    EXPECT_EQ(db.value<std::string>("PRAGMA integrity_check"), "ok");
}

} // namespace
} // namespace tendora::model
