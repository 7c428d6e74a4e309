/*
 * Keeps one run of the program with its window for a person driven by dice, and gives her deeds
 * their common hands and eyes. The constructor opens a run; start_anew puts another in its place,
 * and app, printer and window go on to name parts of the current one. Noted steps gather in one
 * list for the whole process, and a failed check or an abort prints them with the seed that
 * repeats them.
 */
#include "pruebas/azar/persona.h"

#include "app/marco.h"
#include "comun/tarea.h"
#include "pruebas/paseo/semilla.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <deque>

/// A sanitizer's finding then ends as a failed assertion does, and one handler tells the steps of both.
extern "C" const char* __asan_default_options()
{
    return "abort_on_error=1";
}

namespace tendora::model {
namespace {

const std::int64_t seed = number_from_environment("TENDORA_SEMILLA", 1);

// Lies outside Person, because the signal handler captures nothing and has no object to ask.
std::deque<std::string> last_steps;

std::string tell_last_steps()
{
    return fmt::format("TENDORA_SEMILLA={}\n{}\n", seed, fmt::join(last_steps, "\n"));
}

} // namespace

Person::Run::Run(const Person& person)
    : app(open_database(person.config.ruta_base).value()), window([this](Ui& ui) {
          work_at_once_for_tests(true);
          update_app(app, ui);
          work_at_once_for_tests(false);
      })
{
    app.data_dir = "caja"; // paths are shown, and the test's folder has another name every time
    app.notice_hub = person.hub;
    reload_settings(app);
    recover_draft(app);
    window.picture();
}

Person::Person()
    : ShopOfChance(seed), m_run(std::in_place, *this), app(m_run->app), printer(m_run->printer),
      window(m_run->window)
{
    std::signal(SIGABRT, [](int) { std::fputs(tell_last_steps().c_str(), stderr); });
}

void Person::start_anew()
{
    note("starts the program anew");
    // Comes before the old run is destroyed, so that its tasks are done with it.
    wait_for_tasks();
    m_run.emplace(*this);
}

const Drawn* Person::find(WidgetId id) const
{
    const auto found = std::ranges::find(drawn(), id, &Drawn::id);
    return found == drawn().end() ? nullptr : &*found;
}

std::vector<const Drawn*> Person::list_reachable() const
{
    constexpr float margin = 12;
    const WidgetId top = window.context().top_layer();
    WidgetId below = 0;
    std::optional<Rect> popup;
    for (const Drawn& item : drawn()) {
        if (item.kind == DrawnKind::window) // lists and calendars are none
            below = item.layer;
        if (item.layer == top)
            popup = item.rect.united(popup.value_or(item.rect));
    }
    std::vector<const Drawn*> found;
    for (const Drawn& item : drawn()) {
        const auto is_under = [](Rect cover) {
            return [cover](const Drawn* other) { return cover.contains(other->seen.center()); };
        };
        // Items are taken in drawing order: a window drops what was found so far if its centre
        // lies beneath, and leaves what follows.
        if (item.kind == DrawnKind::window)
            std::erase_if(found, is_under(item.rect));
        // Beside an open list the window beneath can still be reached, 12 units clear of it: a
        // list from 100 to 300 blocks centres from 88 to 312.
        const bool beside = item.layer == below && popup && !is_under(popup->expanded(margin))(&item);
        if (item.id && item.enabled && item.visible && (item.layer == top || beside))
            found.push_back(&item);
    }
    return found;
}

void Person::go_back()
{
    constexpr int most_windows = 12;
    note("goes back");
    for (int tries = 0; window.context().top_layer(); ++tries) {
        const WidgetId open = window.context().top_layer();
        if (tries == most_windows)
            return fail("There is no way back.");
        window.press(Key::esc);
        const Drawn* last = nullptr;
        for (const Drawn& item : drawn())
            if (item.layer == open && item.kind == DrawnKind::button && item.enabled)
                last = &item;
        // A window that ignores Esc is left by its last enabled button. If Esc has closed it, a
        // click would hit what lies beneath.
        if (last && window.context().top_layer() == open)
            window.click(last->seen.center());
    }
}

void Person::remember(std::string what) const
{
    constexpr std::size_t remembered = 25;
    last_steps.push_back(fmt::format("{:7}: {}", step, what));
    if (last_steps.size() > remembered)
        last_steps.pop_front();
}

void Person::report(const std::string& fault) const
{
    // Does not stop the test, so callers return or look at HasFailure themselves.
    ADD_FAILURE() << fault << "\n" << tell_last_steps() << "Shown:\n" << window.everything();
}

} // namespace tendora::model
