/*
 * Works the shop's program the way its people do and turns each mismatch into a test failure. At a
 * computer, a text is looked up among what the driver has drawn, after waiting for background
 * tasks when it is not there yet, and is then clicked or read. On a phone, requests go out as JSON
 * and their answers are checked for success, except where a refusal is wanted. Once the test has
 * failed, clicks, fills and searches do nothing more, so the first failure is not buried under
 * those that follow from it.
 */
#include "pruebas/mes/manos.h"

#include "comun/tarea.h"
#include "servicios/sesion.h"

#include <algorithm>
#include <cmath>

namespace tendora::model {
namespace {

/// What went wrong first says it all.
bool has_failed()
{
    return testing::Test::HasFailure();
}

// A status other than 200 fails the test with the body as explanation, and the caller goes on with
// a null value.
Json answer_of(const web::Reply& reply, std::string_view target)
{
    EXPECT_EQ(reply.status, 200) << target << ": " << reply.body;
    return reply.status == 200 ? reply.json() : Json();
}

Json operation(const Json& data)
{
    return {{"datos", data}, {"motivo", "Desde el celular"}};
}

} // namespace

// Both lists are sorted because set_difference needs it. Duplicates count: a row found twice but
// booked once is listed once as a difference.
void expect_rows(std::string_view where, Texts found, Texts booked)
{
    std::ranges::sort(found);
    std::ranges::sort(booked);
    if (found == booked || has_failed())
        return;
    Texts only_found, only_booked;
    std::ranges::set_difference(found, booked, std::back_inserter(only_found));
    std::ranges::set_difference(booked, found, std::back_inserter(only_booked));
    ADD_FAILURE() << fmt::format("{} has\n  {}\nwhere the book has\n  {}", where, fmt::join(only_found, "\n  "),
                                 fmt::join(only_booked, "\n  "));
}

// -- at a computer

void Desk::log_in(const std::string& name)
{
    constexpr std::string_view leave = "Cerrar sesión";
    if (!m_user.empty())
        click(leave);
    // The question comes up after the first click. Since nth counts from 0, the 1 takes the second
    // text of that name, not the one clicked before.
    if (shows("sin hacer el corte?"))
        click(leave, 1);
    click(name);
    enter(everybodys_pin);
    m_user = name;
}

void Desk::go_to(std::string_view screen)
{
    close_dialogs();
    click_last(screen); // a column may have the same name
}

void Desk::close_dialogs()
{
    // The limit keeps a dialog that ignores Esc from holding the loop forever.
    constexpr int most_at_once = 4;
    for (int closed = 0; closed < most_at_once && dialog_open(m_app); ++closed)
        press(Key::esc);
}

void Desk::click(std::string_view text, int nth)
{
    if (!m_driver.shows(text))
        await_background();
    if (!has_failed())
        m_driver.click(text, nth);
}

void Desk::click_last(std::string_view text)
{
    // Counts on while the next occurrence exists and has an id, so plain text of the same wording
    // ends the count.
    int last = 0;
    while (m_driver.find(text, last + 1) && m_driver.find(text, last + 1)->id)
        ++last;
    click(text, last);
}

void Desk::click_beginning(std::string_view start)
{
    for (const Drawn& drawn : m_driver.context().drawn())
        if (drawn.id && drawn.text.starts_with(start))
            return click(std::string(drawn.text));
}

void Desk::click_in_row(const Texts& cells, std::string_view button)
{
    const Drawn* const cell = seek(cells);
    if (!cell)
        return;
    // Height weighs fifty times as much as width: a button 300 to the right on the same line is at
    // 6, one 100 to the right but 30 lower is at 32. Buttons to the left are out of reach.
    const auto distance = [&](int nth) {
        const Vec way = m_driver.find(button, nth)->rect.center() - cell->rect.center();
        return way.x < 0 ? HUGE_VALF : std::abs(way.y) + way.x / 50; // two lists may stand side by side
    };
    int nearest = 0;
    for (int nth = 1; m_driver.find(button, nth); ++nth)
        if (distance(nth) < distance(nearest))
            nearest = nth;
    click(button, nearest);
}

void Desk::choose(std::string_view shown, std::string_view wanted)
{
    if (shown == wanted)
        return;
    click_last(shown);
    click_last(wanted);
}

void Desk::fill(std::string_view field, std::string_view text)
{
    if (has_failed())
        return;
    m_driver.fill(field, text);
    await_background(); // a list that is searched
}

void Desk::enter(std::string_view text)
{
    m_driver.push_text(text);
    press(Key::enter);
}

void Desk::await_background()
{
    for (int question = 0; question < 2; ++question) { // a search waits for the one before it
        wait_for_tasks();
        m_driver.picture();
    }
}

// Finds the texts as an unbroken run in drawing order and returns the first of them. Blank texts
// are left out on both sides; if nothing else is sought, the result is null.
const Drawn* Desk::find(const Texts& texts) const
{
    std::vector<const Drawn*> written;
    for (const Drawn& drawn : m_driver.context().drawn())
        if (!drawn.text.empty())
            written.push_back(&drawn);
    Texts sought = texts;
    std::erase(sought, "");
    const auto found = std::ranges::search(written, sought, {}, &Drawn::text);
    return found.empty() ? nullptr : found.front();
}

const Drawn* Desk::seek(const Texts& texts)
{
    constexpr float to_the_top = 10'000;
    constexpr float half_a_page = -6;
    if (has_failed())
        return nullptr;
    if (const Drawn* found = find(texts))
        return found;
    await_background();
    const Vec screen = m_driver.context().screen();
    const Vec over_the_list{screen.x * .65f, screen.y * .75f};
    m_driver.wait(1); // or the wheel would still be meant for the list before
    std::string before;
    // The first turn goes to the top, the later ones down in small steps.
    for (float steps = to_the_top; !find(texts); steps = half_a_page) {
        m_driver.wheel(over_the_list, steps);
        // The exchange returns the former screen while the variable already holds the new one;
        // when they are equal, the list has reached its end.
        if (std::exchange(before, m_driver.everything()) == before) {
            std::ranges::replace(before, '\n', '|');
            ADD_FAILURE() << fmt::format("The book has\n  {}\nwhere the screen has\n  {}", fmt::join(texts, "|"),
                                         before);
            return nullptr;
        }
    }
    return find(texts);
}

// -- on a phone

void Mobile::log_in(std::string_view name)
{
    answer_of(m_phone.log_in(name), "/api/entrar");
}

Json Mobile::get(std::string_view target)
{
    return answer_of(m_phone.get(target), target);
}

Json Mobile::post(std::string_view path, const Json& body)
{
    return answer_of(m_phone.post(path, body), path);
}

Json Mobile::operate(std::string_view name, const Json& data)
{
    return post(fmt::format("/api/admin/{}", name), operation(data));
}

std::string Mobile::refusal_of(std::string_view name, const Json& data)
{
    // Bypasses answer_of, since a refusal is what the caller hopes for and must not fail the test.
    return m_phone.post(fmt::format("/api/admin/{}", name), operation(data)).error();
}

void Mobile::act(std::string_view kind, Id id, const std::string& fingerprint, Json more)
{
    more.update({{"tipo", kind}, {"id", id}, {"huella", fingerprint}, {"motivo", "Desde el celular"}});
    for (const bool confirmed : {false, true}) {
        more["confirmar"] = confirmed;
        post("/api/accion", more);
    }
}

std::string row_of(const Json& object, std::initializer_list<const char*> members)
{
    Texts cells;
    for (const char* member : members) {
        const Json& value = object.at(member);
        // Strings go in bare, as dump would put quotes around them; numbers are written as they
        // are, and a missing member throws.
        cells.push_back(value.is_string() ? value.get<std::string>() : value.dump());
    }
    return fmt::format("{}", fmt::join(cells, " | "));
}

Texts rows_of(const Json& list, std::initializer_list<const char*> members)
{
    Texts rows;
    for (const Json& object : list)
        rows.push_back(row_of(object, members));
    return rows;
}

} // namespace tendora::model
