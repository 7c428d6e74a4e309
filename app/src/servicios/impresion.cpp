/*
 * Turns tickets and drawer pulses into printer bytes, starts a job for them and later deals with
 * how each job ended. Whatever is sent from here passes through queue_print_job, which either adds
 * to app.print_jobs or gives back false. poll_print_jobs moves the bytes of a failed job into
 * app.print_failure, a single slot shared by the note in the bar and the dialog. Its `waits` flag
 * decides which of the two shows the failure. "Intentar otra vez" sends the kept bytes through
 * queue_print_job once more.
 */
#include "servicios/impresion.h"

#include "comun/texto.h"
#include "estado/impresion.h"
#include "gui/window.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "widgets/dialogo.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {
namespace {

// Used both on the status line and as the error inside a PrintFailure, so both give the same
// reason.
constexpr std::string_view no_printer = "No hay impresora de tickets elegida en Configuración.";

std::string_view failure_title(const PrintFailure& failure)
{
    return failure.is_pulse ? "No se pudo abrir el cajón" : "No se pudo imprimir";
}

/// Whatever was pressed right after the window opened by itself was meant for what was there before.
bool takes_by_surprise(const PrintFailure& failure, double now)
{
    // In seconds. For a window opened at 10.0, an answer at 10.3 is dropped and one at 10.5
    // counts. With a negative opened_at no answer is held back.
    constexpr double surprise_time = .5;
    return failure.opened_at >= 0 && now - failure.opened_at < surprise_time;
}

/// Elsewhere than on "Cobrar", whose entry always has the keyboard.
bool is_typing_elsewhere(const App& app, Context& context)
{
    constexpr double pause = 1.5; // seconds
    // Time left of the pause: last input at 10.0 and now 10.4 leaves 1.1 seconds.
    const double left = context.last_input() + pause - context.now();
    const bool is_at_entry = app.screen == Screen::Cobrar && !app.shift_prompt;
    // On "Cobrar" a focused field says nothing about typing, so that screen is left to
    // keyboard_is_needed, which looks at what the entry holds.
    if (is_at_entry || !context.field_focused() || left <= 0)
        return false;
    // Asks for a picture at the moment the pause ends; otherwise the waiting window would stay
    // hidden until something else caused one.
    context.repaint_after(left);
    return true;
}

void draw_what_to_check(Ui& ui, bool is_drawer, std::string_view printer)
{
    // Without a printer the numbered checks make no sense. A name made only of spaces counts as
    // none, as in queue_print_job.
    if (trim(printer).empty()) {
        label_wrapped(ui, "Elige la impresora de tickets en Configuración > General.", {.semi = true});
        label_wrapped(ui, "Si no tienes, quita ahí \"Imprimir ticket al cobrar, abonar o retirar\".");
        return;
    }
    label(ui, "Revisa, en este orden:", {.semi = true});
    label_wrapped(ui, "1. Que la impresora de tickets esté prendida (luz encendida) y tenga papel.");
    label_wrapped(ui, "2. Que su cable USB esté bien conectado a la computadora.");
    if (is_drawer)
        label_wrapped(ui, "· El cajón se abre a través de la impresora: revisa que su cable (tipo teléfono) esté "
                          "conectado a la impresora. Mientras, se puede abrir con la llave.");
    label_wrapped(ui, fmt::format("3. Que esté elegida en Configuración > General (ahora: {}).", printer));
    label_wrapped(ui, "4. Apágala, espera 5 segundos, préndela y toca \"Intentar otra vez\".");
}

/// A failure opens a window that can send the same bytes again.
bool queue_print_job(App& app, PrinterBytes bytes, bool is_pulse = false)
{
    if (!trim(app.settings.printer).empty()) {
        // A stand_in, when one is set, takes the bytes in place of the real print queue; either
        // way the job lands in print_jobs and is polled alike.
        const auto& stand_in = app.printer_door.stand_in;
        app.print_jobs.push_back(stand_in ? stand_in(std::move(bytes))
                                          : start_print_job(app.settings.printer, std::move(bytes), wake));
        app.print_jobs.back().is_pulse = is_pulse;
        return true;
    }
    // A shop that prints no tickets gets no failure window, only the false below, which
    // print_on_request puts into words. While a sale or a form needs the keyboard, the failure
    // starts out waiting.
    if (app.settings.print_ticket && app.mode != Mode::Screenshot)
        app.print_failure = PrintFailure{.error = make_invalid_error(std::string(no_printer)),
                                         .bytes = std::move(bytes),
                                         .is_pulse = is_pulse,
                                         .waits = keyboard_is_needed(app)};
    return false;
}

} // namespace

void queue_drawer_pulse(App& app)
{
    // The `true` marks the job as a pulse, which later selects the drawer's wording in the title
    // and the dialog.
    queue_print_job(app, drawer_pulse_bytes(app.settings.drawer_pin), true);
}

bool print_document(App& app, const TicketDoc& document)
{
    return app.mode != Mode::Screenshot &&
           queue_print_job(app, render_ticket_escpos(document, app.settings.paper_chars));
}

void print_on_request(App& app, const TicketDoc& document)
{
    // Has to come first: print_document also returns false in this mode, and that would be
    // reported as a missing printer.
    if (app.mode == Mode::Screenshot)
        return;
    // If a failure is there, its window or note gives the reason, so the status line is left
    // alone.
    if (print_document(app, document))
        set_status(app, "Ticket enviado a la impresora.");
    else if (!app.print_failure)
        set_status_error(app, std::string(no_printer));
}

void print_customer_receipt(App& app, const TicketDoc& receipt, bool cash_came_in)
{
    const GeneralSettings& settings = app.settings;
    const bool open_drawer = cash_came_in && settings.open_drawer;
    if (app.mode == Mode::Screenshot)
        return;
    // The pulse travels in the same bytes as the paper, so one job does both and a second try
    // repeats both.
    if (settings.print_ticket)
        queue_print_job(app, render_ticket_escpos(receipt, settings.paper_chars, open_drawer, settings.drawer_pin));
    else if (open_drawer)
        queue_drawer_pulse(app);
}

void poll_print_jobs(App& app, Ui& ui)
{
    constexpr double overdue_check = 1; // a print thread that has an answer wakes the window by itself
    for (auto job = app.print_jobs.begin(); job != app.print_jobs.end();) {
        // Empty while the job is still under way. A finished job leaves the list whether it worked
        // or not, and erase gives the next position, so only the unfinished branch steps forward.
        const std::optional<Result<void>> result = poll_print_job(*job);
        if (!result) {
            ++job;
            continue;
        }
        // Read before the slot is overwritten. A window that is already open goes on to show the
        // newer failure; otherwise the new one waits until the keyboard is free.
        const bool is_shown = app.print_failure && !app.print_failure->waits;
        if (!*result)
            app.print_failure = PrintFailure{.error = result->error(),
                                             .bytes = std::move(job->bytes),
                                             .is_pulse = job->is_pulse,
                                             .waits = !is_shown};
        job = app.print_jobs.erase(job);
    }
    // Keeps polling while jobs are left, also for one whose thread gives no answer.
    if (!app.print_jobs.empty())
        ui.context.repaint_after(overdue_check);
}

void draw_print_failure_note(App& app, Ui& bar)
{
    std::optional<PrintFailure>& failure = app.print_failure;
    // The button is drawn only while the failure waits, because && stops before small_button
    // otherwise.
    if (failure && failure->waits && small_button(bar, failure_title(*failure), look::light_danger).clicked)
        failure->waits = false;
}

void draw_print_failure_dialog(App& app, Ui& ui)
{
    if (!app.print_failure)
        return;
    // is_typing_elsewhere stands last because it may also ask for a later picture, which is of use
    // only when nothing else holds the window back. opened_at is noted so that takes_by_surprise
    // can drop an answer given too early.
    if (app.print_failure->waits && !keyboard_is_needed(app) && !is_typing_elsewhere(app, ui.context)) {
        app.print_failure->waits = false;
        app.print_failure->opened_at = ui.context.now();
        ui.context.draw_again();
    }
    if (app.print_failure->waits)
        return;
    const bool drawer = app.print_failure->is_pulse;
    Answer answer = Answer::None;
    modal(ui, failure_title(*app.print_failure), 556, [&](Ui& body) {
        label_wrapped(body,
                      drawer ? "La orden de abrir el cajón no llegó a la impresora." : "El ticket no se imprimió.",
                      {.pt = 20, .semi = true, .color = color::red});
        label_wrapped(body, "Lo que se cobró o registró SÍ quedó guardado.", {.semi = true, .color = color::green});
        body.space(4);
        const std::string message = display_app_error(app.print_failure->error);
        // For this code the message itself tells what to do. For others the list of checks is
        // shown and the message moves down to the line for support.
        const bool is_explained = app.print_failure->error.code == computers_failure;
        if (is_explained)
            label_wrapped(body, message);
        else
            draw_what_to_check(body, drawer, app.settings.printer);
        if (drawer && (is_explained || trim(app.settings.printer).empty())) // else the checks say it
            label_wrapped(body, "Mientras, el cajón se puede abrir con la llave.");
        if (!message.empty() && !is_explained) {
            body.space(4);
            label_wrapped(body, fmt::format("Detalle para soporte: {}", message), {.color = color::muted});
        }
        // When sells_on takes a key for the till, make_way has set the failure back to waiting; no
        // buttons are drawn then and the answer stays None.
        if (!sells_on(app, body))
            answer = answer_buttons(body, "Intentar otra vez", "Cerrar (Esc)");
    });
    if (answer == Answer::None || takes_by_surprise(*app.print_failure, ui.context.now()))
        return;
    // The slot is emptied before sending again, because queue_print_job may put a new failure
    // there that clearing afterwards would wipe out.
    PrintFailure failure = *std::exchange(app.print_failure, std::nullopt);
    if (answer == Answer::Yes)
        queue_print_job(app, std::move(failure.bytes), failure.is_pulse);
}

} // namespace tendora
