/// Somebody at the till: what she sees, the way back to a screen, and her last steps, for whoever looks into a
/// failure.
#pragma once

#include "pruebas/azar/tienda.h"
#include "pruebas/mostrador/impresora.h"
#include "pruebas/ventana/driver.h"

#include <optional>
#include <string>
#include <vector>

namespace tendora::model {

class Person : public ShopOfChance {
    /// The program, from a start to its end.
    struct Run {
        explicit Run(const Person& person);

        App app;
        StandInPrinter printer{app};
        TestDriver window;
    };
    std::optional<Run> m_run;

protected:
    Person(); ///< TENDORA_SEMILLA says which

    void start_anew(); ///< as after a power failure

    // -- what she sees

    const std::vector<Drawn>& drawn() const { return window.context().drawn(); }
    const Drawn* find(WidgetId id) const;
    /// What a click can reach: all in the topmost window; under an open list or calendar, also what lies beside it.
    std::vector<const Drawn*> list_reachable() const;
    bool shows_screen() const { return app.user && !app.locked && window.find("Cerrar sesión"); }
    bool shows_window() const { return window.context().top_layer() || !shows_screen(); }

    /// Escape, or the last button of a window that doesn't listen to it, leads back to a screen.
    void go_back();

    // -- telling

    template <class... Parts>
    void note(fmt::format_string<const Parts&...> what, const Parts&... parts)
    {
        remember(fmt::format(what, parts...));
    }

    template <class... Parts>
    void fail(fmt::format_string<const Parts&...> what, const Parts&... parts)
    {
        if (!HasFailure()) // the first says it all
            report(fmt::format(what, parts...));
    }

    // A new start puts others in their place.
    App& app;
    StandInPrinter& printer;
    TestDriver& window;
    std::int64_t step = 0;

private:
    void remember(std::string what) const;
    void report(const std::string& fault) const;
};

} // namespace tendora::model
