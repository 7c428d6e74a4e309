/*
 * Sends finished bytes to a printer from a separate thread and turns each outcome into a message
 * for the user. start_print_job fixes the deadline and starts the thread; the caller then calls
 * poll_print_job repeatedly until it gives a result. The same deadline goes to the platform call
 * and to the polling, so both give up at the same moment.
 */
#include "printer/trabajos.h"

#include "comun/texto.h"
#include "plataforma/impresoras.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {
namespace {

using Clock = std::chrono::steady_clock;

std::unexpected<AppError> no_answer()
{
    return invalid(
        fmt::format("La impresora no respondió en {} segundos. Revisa que esté encendida, con papel y conectada.",
                    longest_print_job.count()));
}

// Used for outcomes to be put right on this computer; the other failures go through `invalid` and
// do not get this code here.
std::unexpected<AppError> fail_here(std::string text)
{
    return std::unexpected(AppError{.text = std::move(text), .code = computers_failure});
}

Result<void> send_raw_to_printer(const std::string& printer, const PrinterBytes& bytes, Clock::time_point deadline)
{
    if (trim(printer).empty())
        return invalid("No hay impresora de tickets elegida (ve a Configuración)");
    switch (print_raw_document(printer, "Ticket Tendora", bytes, deadline)) {
    case PrintOutcome::Printed:
        break;
    case PrintOutcome::NoService:
        return fail_here(no_print_service);
    case PrintOutcome::Paused:
        return fail_here(
            fmt::format("La impresora \"{}\" está en pausa en esta computadora. Reanúdala en la configuración de "
                        "impresoras del sistema.",
                        printer));
    case PrintOutcome::NoPrinter:
        return fail_here(
            fmt::format("No se pudo abrir la impresora \"{}\": ya no está en esta computadora. Elige otra "
                        "en Configuración > General.",
                        printer));
    case PrintOutcome::Refused:
        return fail_here("La impresora no aceptó el documento. Revisa en la configuración de impresoras de esta "
                         "computadora que reciba trabajos.");
    case PrintOutcome::Failed:
        return invalid("No se pudo enviar el ticket a la impresora");
    case PrintOutcome::TooLate:
        return no_answer();
    }
    return {};
}

} // namespace

PrintJob start_print_job(std::string printer, PrinterBytes bytes, std::function<void()> wake,
                         std::chrono::milliseconds patience)
{
    // The deadline is set before the thread starts, so the time to start it counts too.
    PrintJob job{.task = {}, .bytes = std::move(bytes), .deadline = Clock::now() + patience};
    // The thread gets its own copies, so the job can be moved or dropped meanwhile, and its bytes
    // remain for another attempt.
    const auto print = [printer = std::move(printer), bytes = job.bytes, deadline = job.deadline] {
        return send_raw_to_printer(printer, bytes, deadline);
    };
    // If no thread could be started, the task stays empty and the first poll reports the
    // interruption.
    if (auto task = Task<Result<void>>::start(print, std::move(wake)))
        job.task = std::move(*task);
    return job;
}

std::optional<Result<void>> poll_print_job(PrintJob& job)
{
    if (!job.task.running())
        return invalid("La impresión se interrumpió.");
    // The result is looked at before the clock, so one that is already there counts even after the
    // deadline.
    if (auto result = job.task.poll())
        return result;
    if (Clock::now() >= job.deadline)
        return no_answer();
    return std::nullopt;
}

} // namespace tendora
