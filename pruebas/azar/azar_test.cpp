/// Free hands at the till: somebody who knows nothing of shops clicks, types, scans, waits and turns away by
/// chance, from a seed, through the real frame, while a phone changes the data behind her. Whatever she does,
/// nothing crashes, a clicked field gets the keyboard, every button can be reached, there is a way back, and nobody
/// sees what she may not.
///
///     TENDORA_SEMILLA=7 TENDORA_PASOS=20000 ./test azar
///
/// A failure, and a crash too, tells the seed and the last steps. A long round lists where she has been.
#include "estado/venta.h"
#include "pruebas/azar/cajera.h"
#include "pruebas/paseo/semilla.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"

#include <map>
#include <set>

namespace tendora::model {
namespace {

// The default stays under the `long_round` of the test below, so an ordinary run prints no list of
// places.
const std::int64_t steps = number_from_environment("TENDORA_PASOS", 600);

std::string name_of(Key key)
{
    // Letters and digits carry their character code: 65 becomes "A". Space and the special keys
    // are shown by number.
    const int code = static_cast<int>(key);
    return code > 32 && code < 256 ? std::string(1, static_cast<char>(code)) : fmt::format("key {}", code);
}

// Each step is one habit drawn by `take_step`, followed by the checks of `look_around`. The two
// share `been_at`: the checks count the places seen, and `change_screen` heads for the one seen
// least. Whatever is clicked has to be looked up again afterwards, because a new picture may have
// moved or removed it.
class FreeHands : public Cashier {
protected:
    // -- what she sees

    /// Of some, the one whose text she has clicked least on this screen: so she gets everywhere.
    const Drawn* choose(auto&& fits)
    {
        // Four throws, and the same item may come up twice. Comparing a few rather than all keeps
        // the choice random while still leaning towards what is new.
        constexpr int looked_at = 4;
        std::vector<const Drawn*> found = list_reachable();
        std::erase_if(found, [&](const Drawn* item) { return !fits(*item); });
        // A text not yet clicked here gets an entry of 0. Items with the same text on one screen
        // share their count.
        const auto clicked = [&](const Drawn* item) -> int& { return clicks[{app.screen, item->text}]; };
        const Drawn* chosen = nullptr;
        // With counts 3, 1, 1 and 5 the second wins: a tie keeps the earlier one. If nothing fits,
        // `chosen` stays null and callers must cope with it.
        for (int i = 0; i < looked_at && !found.empty(); ++i)
            if (const Drawn* item = dice.pick(found); !chosen || clicked(item) < clicked(chosen))
                chosen = item;
        // Counted on being chosen, even if the caller then clicks beside it.
        if (chosen)
            ++clicked(chosen);
        return chosen;
    }

    Vec somewhere()
    {
        const Vec screen = window.context().screen();
        // One throw serves both coordinates, so the point lies on the diagonal: 25 in a window of
        // 1100 x 680 gives 275, 170.
        return screen / 100 * static_cast<float>(dice.below(100));
    }

    std::string some_text(std::string_view field = "")
    {
        static constexpr std::string_view amounts[]{"1", "2", "5", "10", "50", "120", "99.50", "1000", "0", "7.5"};
        static constexpr std::string_view words[]{"Marta", "Delia Ferrán", "6141234567", "5551234567", "a"};
        static constexpr std::string_view odd[]{"-5",    "12,50", " ",     "ñ",          "👗🎁",
                                                "'; --", "%_",    "1e9",   "5 %",        "31/02/2026",
                                                "0.001", "../a",  "$1,20", "9999999999", "\t\n"};
        // Mostly the right PIN, or she would hardly get past a window that asks for one.
        if (field.contains("NIP"))
            return std::string(dice.chance(85) ? everybodys_pin : short_pin);
        // Far wider than a field, to strain the layout and whatever stores it.
        if (dice.chance(2))
            return std::string(400, 'W');
        // Of the rest, 60 % are amounts, 24 % words and 16 % odd ones, as the second throw divides
        // only the 40 % that the first leaves.
        return std::string(dice.chance(60)   ? dice.pick(amounts)
                           : dice.chance(60) ? dice.pick(words)
                                             : dice.pick(odd));
    }

    // Recognized by its text alone: a button named like a screen counts as leading there.
    static bool is_navigation(const Drawn& item)
    {
        const auto& screens = list_screens();
        return item.kind == DrawnKind::button &&
               std::ranges::find(screens, item.text, &ScreenRow::name) != screens.end();
    }

    // -- what she does

    void click()
    {
        const bool again = dice.chance(12); // the same, perhaps in another row
        // Buttons to other screens are left to `change_screen`, or she would seldom stay long
        // enough to get deep into one.
        const Drawn* const chosen = choose(
            [&](const Drawn& item) { return !is_navigation(item) && (!again || item.text == last_clicked); });
        // Without a match this becomes empty, and the click goes just `somewhere`.
        last_clicked = chosen ? chosen->text : "";
        // Now and then she misses, though something was chosen.
        const Vec at = chosen && !dice.chance(3) ? chosen->seen.center() : somewhere();
        const bool twice = dice.chance(8);
        note("{} \"{}\" at {}, {}", twice ? "double-clicks" : "clicks", chosen ? chosen->text : "", at.x, at.y);
        twice ? window.double_click(at) : window.click(at);
    }

    /// One click gives it the keyboard, and what is typed arrives: a digit, or in few fields only a letter.
    void use_field()
    {
        const Drawn* const chosen = choose([](const Drawn& item) { return item.kind == DrawnKind::field; });
        if (!chosen)
            return click();
        // A copy, because the clicks below bring new pictures while the old place, layer and id
        // are still needed.
        const Drawn field = *chosen;
        const std::string text = some_text(field.name);
        const bool ends_a_name = app.sale.renaming_line.has_value(); // which may have been a phone: that is asked
        note("clicks the field \"{}\" at {}, {}", field.name, field.seen.center().x, field.seen.center().y);
        window.click(field.seen.center());
        const Drawn* now = find(field.id);
        // Tried again only if the field no longer lies under the point clicked. One that stayed
        // there without taking the keyboard is a failure.
        if (now && !now->focused && !now->seen.contains(field.seen.center())) {
            note("clicks there again: a phone's change has just moved it");
            window.click(now->seen.center());
            now = find(field.id);
        }
        // Must come before the next check: the question about the name lies on top and rightly
        // keeps the keyboard from the field.
        if (ends_a_name && window.context().top_layer() != field.layer)
            return;
        if (!now || !now->focused || window.context().top_layer() != field.layer)
            return fail("The field \"{}\" did not get the keyboard.", field.name);
        // The letter is tried only when the digit left the field empty. A field that is gone after
        // typing ends the test without a verdict.
        for (const char* typed : {"7", "A"}) {
            replace_text(typed);
            now = find(field.id);
            if (!now || !now->text.empty())
                break;
            if (*typed == 'A')
                return fail("What was typed into \"{}\" did not arrive.", field.name);
        }
        // Only now comes the text meant for it; the probe above is replaced.
        note("types \"{}\" there", text);
        replace_text(text);
        static constexpr Key ends[]{Key::enter, Key::tab, Key('Z'), Key('Y'), Key('X'), Key('V')};
        // Half of the time the field is left as it is, with the text not confirmed. `press` gives
        // the letters Ctrl here, but Enter and Tab only now and then.
        if (dice.chance(50))
            press(dice.pick(ends), true);
    }

    void replace_text(std::string_view text)
    {
        // Selects what is there and deletes it first, so that the new text is not added to the
        // old.
        window.press(Key('A'), {.ctrl = true});
        window.press(Key::backspace);
        window.type(text);
    }

    void type()
    {
        // No field is clicked first: the text goes to whatever has the keyboard, or nowhere.
        const std::string text = some_text();
        note("types \"{}\"", text);
        window.type(text);
    }

    void press_some_key()
    {
        // Tab stands here twice, which gives it 2 chances in 25.
        static constexpr Key keys[]{Key::esc,       Key::enter,     Key::tab,    Key::tab,  Key::space,
                                    Key::del,       Key::backspace, Key::insert, Key::left, Key::right,
                                    Key::up,        Key::down,      Key::home,   Key::end,  Key::page_up,
                                    Key::page_down, Key('A'),       Key('C'),    Key('V'),  Key('X'),
                                    Key('Y'),       Key('Z'),       Key('0'),    Key('1'),  Key('2')};
        const bool names_function = dice.chance(35);
        // Adds 0 to 11 to F1, which relies on the twelve function keys being numbered in a row.
        const Key key = names_function ? Key(static_cast<int>(Key::f1) + dice.below(12)) : dice.pick(keys);
        press(key, dice.chance(30));
    }

    /// Editing keys go with Ctrl; now and then a key is held.
    void press(Key key, bool with_ctrl)
    {
        // Digits count as letters here, since they too lie between space and Esc.
        const bool is_letter = key > Key::space && key < Key::esc;
        const Mods mods{
            .ctrl = with_ctrl && (is_letter || dice.chance(20)), .shift = dice.chance(15), .alt = dice.chance(8)};
        // One press in ten is held, with 0 to 4 repeats.
        const std::int64_t repeats = dice.chance(10) ? dice.below(5) : 0;
        note("presses {}{}{}{}, and {} more while it is held", mods.ctrl ? "Ctrl+" : "", mods.shift ? "Shift+" : "",
             mods.alt ? "Alt+" : "", name_of(key), repeats);
        // Kept to tell below whether the key has opened or closed a window, after which the focus
        // may rightly be elsewhere.
        const WidgetId before = window.context().top_layer();
        window.push_key(key, mods);
        for (std::int64_t i = 0; i < repeats; ++i)
            window.push_key(key, mods, true);
        window.picture();
        // Options do not count as stops, and neither does what lies under the top layer.
        const bool has_stops = std::ranges::any_of(list_reachable(), [&](const Drawn* item) {
            return item->kind != DrawnKind::option && item->layer == window.context().top_layer();
        });
        // Shift+Tab is held to the same rule; with Ctrl or Alt the key may mean something else.
        if (key == Key::tab && !mods.ctrl && !mods.alt && has_stops && window.context().top_layer() == before &&
            std::ranges::none_of(drawn(), &Drawn::focused))
            fail("Tab leads nowhere.");
    }

    void scan()
    {
        // At the counter a real garment is rung up, unless a window is open while a price is half
        // typed; then, as on any other screen, a code from the list comes in.
        if (is_at_the_counter() && (app.sale.price_entry.empty() || !dialog_open(app))) {
            empty_entry();
            return ring_up();
        }
        static constexpr std::string_view codes[]{"7501031311309", "0751031311309", "1", "A1"};
        const std::string_view code = dice.pick(codes);
        note("scans {}", code);
        // Like a scanner, the whole code and Enter arrive before the next picture is drawn.
        window.push_text(code);
        window.push_key(Key::enter);
        window.picture(.03);
    }

    void scroll_or_drag()
    {
        const Vec from = somewhere();
        const Vec to = somewhere();
        if (dice.chance(70)) {
            // From -10 to 10, so both directions, and at times no turn at all.
            const float turns = static_cast<float>(dice.below(21) - 10);
            note("turns the wheel by {} at {}, {}", turns, from.x, from.y);
            return window.wheel(from, turns);
        }
        note("drags from {}, {} to {}, {}", from.x, from.y, to.x, to.y);
        // The order makes the drag: the button goes down at the start and up at the end, with the
        // move in between.
        window.move(from);
        window.push({.kind = InputEvent::Kind::button, .down = true});
        window.move(to);
        window.push({.kind = InputEvent::Kind::button, .down = false});
        window.picture();
    }

    void wait()
    {
        static constexpr int times[]{1, 10, 60, 3'000}; // the last is past the lock
        const int seconds = dice.pick(times);
        note("waits {} s", seconds);
        // The same seconds go to both calls, so that the clock and the window agree on how long it
        // was.
        let_time_pass(seconds);
        window.wait(seconds);
    }

    void change_surroundings()
    {
        static constexpr Vec sizes[]{{1366, 800}, {1100, 680}};
        if (dice.chance(60)) {
            const Vec size = dice.pick(sizes);
            note("has a window of {} x {}", size.x, size.y);
            window.context().set_screen(size);
            return;
        }
        // The other 40 % of the time. If no file comes from `choose_file`, the name of one is
        // dropped that need not exist.
        printer.is_on = dice.chance(70);
        note("has the printer {}, and drops a file", printer.is_on ? "on" : "off");
        window.drop_files({choose_file({}).value().value_or("nada.db")});
    }

    /// The second time there is nothing to store.
    void save_twice()
    {
        static constexpr std::string_view saves[]{"Guardar", "Guardar letras", "Guardar sueldo"};
        // Tells by the exact text. A save button under another title is not tested until it is
        // added above.
        const auto is_save = [](const Drawn& item) {
            return item.kind == DrawnKind::button && std::ranges::count(saves, item.text) > 0;
        };
        const Drawn* const found = choose(is_save);
        if (!found)
            return click();
        // The id outlives the picture, the pointer need not; the button is found again by it after
        // the click.
        const WidgetId save = found->id;
        note("clicks \"{}\" twice", found->text);
        window.click(found->seen.center());
        window.wait(1);
        const Drawn* const again = find(save);
        // Without the same button, or after an error, the first click may not have stored
        // anything, so a second one proves nothing.
        if (!again || !is_save(*again) || (app.status && app.status->is_error))
            return;
        // SQLite counts the rows inserted, changed or deleted through this connection since it was
        // opened. The difference across the second click has to be 0, even for rows rewritten with
        // equal values.
        const auto count_writes = [&] { return app.db.value<std::int64_t>("SELECT total_changes()").value(); };
        const std::int64_t before = count_writes();
        window.click(again->seen.center());
        if (const std::int64_t rows = count_writes() - before)
            fail("Saving without a change wrote {} rows.", rows);
    }

    void look_at_phone()
    {
        const auto& [asked, reply] = use_phone();
        note("has a phone do {}: {}", asked, reply.status);
        // A refusal, such as 403 or 404, is a proper answer; only a server error fails.
        if (reply.status >= 500)
            fail("The phone got {}", reply.body);
    }

    std::vector<const Drawn*> list_fields() const
    {
        std::vector<const Drawn*> fields = list_reachable();
        std::erase_if(fields, [](const Drawn* item) { return item->kind != DrawnKind::field; });
        return fields;
    }

    static bool is_for_pin(const Drawn* field) { return field->name.contains("NIP"); }

    /// In a window that asks for nothing else it arrives, whatever has the focus.
    void give_pin()
    {
        // With nobody signed in, a button is clicked first, as that is how a person is picked;
        // otherwise the PIN goes straight in.
        const Drawn* const person =
            app.user ? nullptr : choose([](const Drawn& item) { return item.kind == DrawnKind::button; });
        const std::string pin = some_text("NIP");
        note("gives the NIP {} {}", pin, person ? "as " + person->text : "");
        if (person)
            window.click(person->seen.center());
        window.type(pin);
        // Listed after typing, as the click and the keys may have changed what is shown.
        const std::vector<const Drawn*> fields = list_fields();
        // One filled field is enough. A window that also has other fields is not judged, because
        // the focus may rightly be in one of those.
        if (shows_window() && !fields.empty() && std::ranges::all_of(fields, [](const Drawn* field) {
                return is_for_pin(field) && field->text.empty();
            }))
            fail("The NIP did not arrive.");
        window.press(Key::enter);
    }

    /// To the one where she has been least.
    void change_screen()
    {
        // An open window would cover the buttons that lead to the screens.
        go_back();
        // Asking creates an entry of 0, so the list of a long round also names screens she wanted
        // but did not get to.
        const auto visits = [&](const ScreenRow& row) { return been_at[fmt::format("screen {}", row.name)]; };
        const std::string_view wanted = std::ranges::min_element(list_screens(), {}, visits)->name;
        note("turns to \"{}\"", wanted);
        // If no such button can be reached, the step ends here without a failure.
        for (const Drawn* item : list_reachable())
            if (is_navigation(*item) && item->text == wanted)
                return window.click(item->seen.center());
    }

    void take_step()
    {
        struct Habit {
            int weight;
            void (FreeHands::*act)();
        };
        // The weights add up to 100, the range of the throw below. With less, some steps would do
        // nothing; with more, the last habits would lose their share.
        static constexpr Habit habits[]{
            {39, &FreeHands::click},         {17, &FreeHands::use_field}, {12, &FreeHands::press_some_key},
            {5, &FreeHands::serve},          {3, &FreeHands::scan},       {4, &FreeHands::type},
            {4, &FreeHands::scroll_or_drag}, {3, &FreeHands::wait},       {1, &FreeHands::change_surroundings},
            {4, &FreeHands::look_at_phone},  {3, &FreeHands::save_twice}, {5, &FreeHands::change_screen}};
        // Comes before the habits, because random clicks would rarely get through a PIN window;
        // half the time they are still tried on it.
        if (std::ranges::any_of(list_fields(), is_for_pin) && dice.chance(50))
            return give_pin();
        if (app.user && !app.locked && app.shift_prompt && dice.chance(50)) {
            note("begins the shift");
            return window.press(Key::enter);
        }
        // A throw of 60 loses 39 and 17, which leaves 4; the next weight, 12, takes it below 0, so
        // a key is pressed.
        std::int64_t left = dice.below(100);
        for (const Habit& habit : habits)
            if ((left -= habit.weight) < 0)
                return (this->*habit.act)();
    }

    // -- what has to hold

    static bool is_cut(const Drawn& item)
    {
        // In each direction a strip of 16 is enough to click, or the whole item if it is smaller.
        // A button 200 wide may show 16, one 10 wide must show all 10; anything seen under 4
        // counts as cut.
        constexpr float least = 4;
        constexpr float enough = 16;
        const Vec seen = item.seen.size();
        return seen.x < std::clamp(item.rect.width(), least, enough) ||
               seen.y < std::clamp(item.rect.height(), least, enough);
    }

    /// What has just gone out of sight can be reached, if need be by scrolling.
    void expect_reach()
    {
        constexpr std::size_t most_tried = 3; // a long list has many that lie below its edge
        std::set<WidgetId> hidden;
        std::vector<Drawn> to_try;
        // The insertion has to precede the question about `out_of_sight`: each hidden item is
        // remembered for the next step, but only the newly hidden are tried. It also drops a
        // second drawing with the same id.
        for (const Drawn& item : drawn())
            if ((item.kind == DrawnKind::button || item.kind == DrawnKind::field) && item.id && item.enabled &&
                item.layer == window.context().top_layer() && is_cut(item) && hidden.insert(item.id).second &&
                !out_of_sight.contains(item.id))
                to_try.push_back(item);
        // Only after the loop, which still compares with the previous picture.
        out_of_sight = std::move(hidden);
        // Drawn by chance, so one item may be tried twice.
        for (std::size_t i = 0; i < std::min(to_try.size(), most_tried); ++i) {
            const Drawn& item = dice.pick(to_try);
            window.context().reveal(item.id);
            window.picture();
            // An item that is gone after scrolling passes; only one still cut is a failure.
            if (const Drawn* now = find(item.id); now && is_cut(*now))
                fail("\"{}{}\" cannot be reached.", item.name, item.text);
        }
    }

    /// Read anew, past all that the till remembers.
    void expect_right(std::string_view what, Permission permission)
    {
        // The app says who is acting, but her role and whether she is active are read from the
        // database, where a phone may just have changed them. A user who no longer exists fails as
        // well.
        const User acting = get_acting_user(app);
        const auto user = find_user(db, acting.id).value();
        if (!user || !user->active || !has_permission(db, *user, permission).value())
            fail("{} sees \"{}\" without the right to it.", acting.name, what);
    }

    void expect_rights()
    {
        // Found by their exact title: a window that is renamed drops out of this check unnoticed,
        // and a new one has to be added.
        static constexpr std::pair<std::string_view, Permission> guarded_windows[]{
            {"Abrir cajón", Permission::Settings},  {"Restaurar respaldo", Permission::Settings},
            {"Borrar corte", Permission::Settings}, {"Modificar el reporte", Permission::Settings},
            {"Quién trabajó", Permission::Users},   {"pago", Permission::Users},
            {"Guardar Excel", Permission::Reports},
        };
        if (!shows_screen())
            return;
        // A screen without a permission is open to everybody.
        if (const auto permission = screen_row(app.screen).permission)
            expect_right(screen_name(app.screen), *permission);
        for (const Drawn& item : drawn())
            for (const auto& [title, permission] : guarded_windows)
                if (item.kind == DrawnKind::window && item.text == title)
                    expect_right(title, permission);
    }

    void look_around()
    {
        // First, so that the checks below look at a settled picture.
        if (!window.rests())
            fail("The picture does not come to rest.");
        expect_rights();
        // This scrolls, so the places counted below are those of the picture it leaves behind.
        expect_reach();
        if (shows_screen())
            ++been_at[fmt::format("screen {}", screen_name(app.screen))];
        for (const Drawn& item : drawn())
            if (item.kind == DrawnKind::window)
                ++been_at[fmt::format("window {}", item.text)];
    }

    std::map<std::pair<Screen, std::string>, int> clicks;
    std::set<WidgetId> out_of_sight; ///< buttons and fields of the last picture
    std::string last_clicked;
    // Keys are "screen ..." or "window ..."; `change_screen` must build the same ones to find its
    // counts.
    std::map<std::string, int> been_at;
};

TEST_F(FreeHands, BreakNothing)
{
    constexpr int steps_between_repairs = 200;
    constexpr int seconds_a_step = 3;
    constexpr std::int64_t long_round = 5'000;
    // Ends at the first failure, so that the last steps told are those that led to it.
    for (step = 1; step <= steps && !HasFailure(); ++step) {
        // Keeps a long round from getting stuck with nobody able to work or nothing to scan. By
        // default this comes before steps 200, 400 and 600.
        if (step % steps_between_repairs == 0) {
            let_everybody_in();
            label_garments();
        }
        take_step();
        // Time goes on before the checks, so they see what the step has led to a few seconds
        // later.
        let_time_pass(seconds_a_step);
        window.wait(seconds_a_step);
        look_around();
    }
    // Depends on the steps asked for, not those taken: a long round that failed early prints its
    // list too.
    if (steps >= long_round)
        for (const auto& [place, times] : been_at)
            fmt::print("{:7} × {}\n", times, place);
}

} // namespace
} // namespace tendora::model
