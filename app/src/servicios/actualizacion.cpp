/*
 * Shows that a newer version has been downloaded and restarts into it when the cashier agrees. A
 * cut arms the offer through offer_ready_update; draw_update_offer then checks in each picture
 * whether other windows are closed, asks, and keeps a yes until backups and printing are over. The
 * offer's two flags live in app.update and are cleared together. poll_update works apart from
 * this: it carries a trial version forward and tells its result.
 */
#include "servicios/actualizacion.h"

#include "actualizacion/actualizacion.h"
#include "comun/texto.h"
#include "db/caja/caja.h"
#include "estado/impresion.h"
#include "servicios/prenda.h"
#include "servicios/respaldo.h"
#include "servicios/sesion.h"
#include "widgets/dialogo.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr std::string_view offer_title = "Hay una versión nueva de Tendora";

/// Enter doesn't answer: it has just answered the cut's other questions.
Answer draw_update_ready_window(const Descargada& ready, bool waiting, Ui& ui)
{
    draw_question(ui, offer_title,
                  fmt::format("¿Reiniciar ahora con la versión {}?", format_version(ready.version)));
    if (const std::string_view notes = trim(ready.notes); !notes.empty())
        label_wrapped(ui, notes);
    if (waiting)
        caution_text(ui, "Se reinicia en cuanto terminen el respaldo y la impresión…");
    else
        label_wrapped(ui, "Si no, se usa la próxima vez que abras la caja.", {.color = color::muted});
    return answer_buttons(ui, "Reiniciar ahora", "Después (Esc)", !waiting);
}

// A failed print counts as work, so the restart also waits until somebody has dealt with the
// failure.
bool work_is_under_way(const App& app)
{
    return daily_backup_is_running(app) || !app.print_jobs.empty() || app.print_failure;
}

void end_offer(UpdateState& update)
{
    update.offer_restart = false;
    update.restart_chosen = false;
}

void restart(App& app)
{
    if (restart_into_update(app.update))
        app.closing = true;
    else
        set_status_error(app, "No se pudo abrir la versión nueva. Sigue la actual; se intenta al volver a abrir.");
}

} // namespace

void poll_update(App& app, Ui& ui)
{
    confirm_trial_update(app.update, ui.context.now());
    // Asks for another picture within two seconds, so that the trial is looked at again even if
    // nobody touches the till.
    if (app.update.on_trial)
        ui.context.repaint_after(2);
    if (!app.user || app.locked) // the greeting would wipe the notice before anybody saw it
        return;
    // The exchange empties the notice as it is taken, so the next picture has nothing to repeat.
    if (auto notice = std::exchange(app.update.notice, std::nullopt))
        set_status(app, std::move(*notice));
}

void draw_update_note(const App& app, Ui& bar)
{
    constexpr float least_room = 120; // a long message has the bar to itself for its few seconds
    if (!get_ready_update(app.update) || bar.avail().x < least_room)
        return;
    separator(bar);
    const Rect note =
        label(bar, "⬆ Versión nueva lista: se usa la próxima vez que abras la caja", {.color = color::primary})
            .rect;
    hover_text(bar, note,
               "Se descargó y se revisó su firma. Nunca se cambia a media venta.\n"
               "Después del corte puedes reiniciar para usarla de una vez.");
}

void offer_ready_update(App& app)
{
    app.update.offer_restart = get_ready_update(app.update).has_value();
    app.update.restart_chosen = false;
}

void draw_update_offer(App& app, Ui& ui)
{
    UpdateState& update = app.update;
    // Returns without clearing the flags: the offer stays armed and appears once the windows in
    // its way are closed.
    if (!update.offer_restart || app.drawer_confirm || app.modal.is_open() || app.shift)
        return;
    const std::optional<Descargada> ready = get_ready_update(update);
    if (!ready)
        return end_offer(update);

    Answer answer = Answer::None;
    modal(ui, offer_title, {.width = 560, .show_title = false}, [&](Ui& body) {
        answer = sells_on(app, body) ? Answer::No : draw_update_ready_window(*ready, update.restart_chosen, body);
    });
    // The click is seen in one picture, but the work may end many pictures later, so the yes is
    // kept.
    update.restart_chosen |= answer == Answer::Yes;
    // A no outweighs an earlier yes, so Esc still cancels while the restart is waiting.
    const bool is_due = answer != Answer::No && update.restart_chosen && !work_is_under_way(app);
    if (is_due) {
        restart(app);
        ui.context.draw_again(); // what it waited for may have ended without a click
    }
    // The offer also ends when the restart failed; otherwise it would be tried again in each
    // picture.
    if (is_due || answer == Answer::No)
        end_offer(update);
}

} // namespace tendora
