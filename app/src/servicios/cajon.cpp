/*
 * Opens the cash drawer, either at once or after a window has been answered. A wanted window is an
 * optional text in the App: ask_to_open_drawer sets the question, and draw_drawer_windows draws
 * whatever is set until an answer resets it. A Yes leads to open_cash_drawer, which queues the
 * pulse and then writes the audit entry, except that one reason leads to the deposit dialog
 * instead.
 */
#include "servicios/cajon.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "servicios/efectivo.h"
#include "servicios/impresion.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "widgets/dialogo.h"
#include "widgets/kit.h"

#include <array>

namespace tendora {
namespace {

void draw_drawer_question(App& app, Ui& ui)
{
    // A copy, because the optional is reset before the purpose is handed on.
    const std::string purpose = *app.drawer_confirm;
    Answer answer = Answer::None;
    modal(ui, "Cajón de dinero", {.width = 476, .show_title = false}, [&](Ui& body) {
        draw_question(body, "Cajón de dinero", "¿Abrir el cajón?");
        label_wrapped(body, purpose, {.pt = 18});
        if (!sells_on(app, body)) // else it has been put off, and another may have come
            answer = answer_buttons(body, "Sí, abrir (Enter)", "No (Esc)");
    });
    if (answer == Answer::None)
        return;
    app.drawer_confirm.reset();
    // The opener was stored together with the question; if it is empty, the opening is logged
    // under whoever acts when the answer comes.
    if (answer == Answer::Yes)
        open_cash_drawer(app, purpose, app.drawer_opener);
}

void draw_reason_choices(Ui& ui, std::string& reason)
{
    struct Choice {
        std::string_view text;
        float width;
    };
    static constexpr std::array<Choice, 3> choices{
        {{"Dar cambio", 132}, {"Revisar el dinero", 180}, {"Meter dinero", 148}}};
    ui.row([&](Ui& row) {
        for (const Choice& choice : choices)
            if (action_button(row, choice.text, look::secondary, choice.width).clicked)
                reason = choice.text;
    });
}

void act_on_reason(App& app, std::string_view reason)
{
    // Only surrounding blanks are ignored, not case: " meter dinero " is an ordinary reason and
    // opens the drawer at once.
    if (trim(reason) == "Meter dinero")
        open_deposit_dialog(app); // the drawer opens once it is written down how much
    else
        open_cash_drawer(app, reason);
}

void draw_drawer_reason(App& app, Ui& ui)
{
    std::string reason = *app.drawer_reason;
    Answer answer = Answer::None;
    modal(ui, "Abrir cajón", {.width = 516, .show_title = false}, [&](Ui& body) {
        draw_question(body, "Abrir cajón", "¿Para qué abres el cajón?");
        label_wrapped(body, "Queda anotado en la bitácora con tu nombre y la hora.", {.color = color::muted});
        body.space(4);
        draw_reason_choices(body, reason);
        text_field(body, reason, {.width = 0, .pt = 20, .focus = true, .hint = "Escribe el motivo"});
        // A reason of nothing but blanks leaves the button disabled, so that the log never gets an
        // empty one from here.
        answer = answer_buttons(body, "Abrir (Enter)", "Cancelar (Esc)", !trim(reason).empty());
    });
    // Written back in each frame, or what was typed or chosen would be lost before the next one.
    app.drawer_reason = reason;
    if (answer == Answer::None)
        return;
    app.drawer_reason.reset();
    if (answer == Answer::Yes)
        act_on_reason(app, reason);
}

} // namespace

void open_cash_drawer(App& app, std::string_view reason, std::optional<Id> opener)
{
    if (app.mode == Mode::Screenshot || !app.settings.open_drawer)
        return;
    queue_drawer_pulse(app);
    // The pulse is already queued, so a failed entry is only reported in the status and does not
    // hold the drawer back.
    if (const auto written =
            write_audit(app.db, opener.value_or(get_acting_user(app).id), "abrir_cajon", trim(reason));
        !written)
        set_status_error(app, "No se pudo anotar la apertura del cajón: " + display_app_error(written.error()));
}

void ask_to_open_drawer(App& app, std::string_view purpose, std::optional<Id> opener)
{
    // A printer name of blanks counts as no printer. open_cash_drawer does not look at the printer
    // itself.
    if (!app.settings.open_drawer || trim(app.settings.printer).empty())
        return;
    app.drawer_confirm = purpose;
    app.drawer_opener = opener;
}

void draw_drawer_windows(App& app, Ui& ui)
{
    if (app.drawer_reason)
        draw_drawer_reason(app, ui);
    if (app.drawer_confirm)
        draw_drawer_question(app, ui);
}

} // namespace tendora
