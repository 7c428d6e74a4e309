/*
 * Runs print jobs against test printers behind a test print service, and checks both what arrives
 * and which message a failure gives. The helpers start a job and poll it to its end, as a caller
 * would. Each test sets up its own queues, covering success, immediate failures, lateness with a
 * second attempt, and a job without a thread.
 */
#include "printer/recibos.h"
#include "printer/trabajos.h"
#include "pruebas/mundo/cups.h"

namespace tendora {
namespace {

using namespace std::chrono_literals;

// The text names the standard limit of 10 seconds, even for a job that was given less patience.
constexpr auto no_answer =
    "La impresora no respondió en 10 segundos. Revisa que esté encendida, con papel y conectada.";

/// The job's failure; its text is "" when it was printed.
AppError wait_for_error(PrintJob& job)
{
    // Polling ends by the job's deadline at the latest, so this loop cannot hang on a silent
    // printer.
    for (;; std::this_thread::sleep_for(10ms))
        if (const auto result = poll_print_job(job))
            return *result ? AppError() : result->error();
}

std::string wait_for(PrintJob& job)
{
    return display_app_error(wait_for_error(job));
}

// Besides returning the message, it checks that the job kept its bytes and that over 5 of its 10
// seconds were left. An outcome tested through here thus came from an answer, not from running out
// of time.
std::string print(const std::string& printer, const PrinterBytes& bytes)
{
    PrintJob job = start_print_job(printer, bytes);
    const std::string failure = wait_for(job);
    EXPECT_EQ(job.bytes, bytes);
    EXPECT_GT(job.deadline - std::chrono::steady_clock::now(), 5s);
    return failure;
}

PrinterBytes receipt(int width)
{
    const GeneralSettings settings{.business_name = "Modas Ñandú", .ticket_footer = "¡Gracias por su compra!"};
    const std::vector<SaleItem> items{{.description = "Pantalón de niña", .qty = 3, .price = 12000}};
    TicketDoc doc = new_sale_ticket_doc(settings, "Begoña", "VENTA", 128, items, 0);
    push_ticket_footer(doc, settings);
    return render_ticket_escpos(doc, width, true, 5);
}

TEST(Trabajos, EveryByteReachesThePrinter)
{
    TestPrinter printer;
    printer.turn_on();
    const TestCups cups({{"Tickets", printer.address()}});

    // The documents are collected in sending order and compared as one, so a lost byte or a
    // changed order would show.
    PrinterBytes sent;
    for (const PrinterBytes& document : {receipt(32), receipt(48), drawer_pulse_bytes(2)}) {
        EXPECT_EQ(print("Tickets", document), "");
        sent.insert(sent.end(), document.begin(), document.end());
    }
    EXPECT_EQ(printer.received(sent.size()), sent);
}

TEST(Trabajos, FailuresThatShowAtOnce)
{
    TestPrinter printer;
    printer.turn_on();
    TestCups cups({{"Tickets", printer.address()},
                   {"Cerrada", printer.address(), false},
                   {"Rota", "parallel:/dev/null/x"},
                   {"Detenida", printer.address(), true, "Stopped"}});
    const PrinterBytes bytes = receipt(32);

    EXPECT_EQ(print("  ", bytes), "No hay impresora de tickets elegida (ve a Configuración)");
    // The second name begins like an existing queue, but the whole string is taken as the name, so
    // it is not found either.
    for (const std::string gone : {"Otra", "Tickets; reboot"})
        EXPECT_EQ(print(gone, bytes),
                  "No se pudo abrir la impresora \"" + gone +
                      "\": ya no está en esta computadora. Elige otra en Configuración > General.");
    // Started directly rather than with print(), because the error's code is checked as well as
    // its text.
    PrintJob refused = start_print_job("Cerrada", bytes);
    const AppError refusal = wait_for_error(refused);
    EXPECT_EQ(refusal.text, "La impresora no aceptó el documento. Revisa en la configuración de impresoras de esta "
                            "computadora que reciba trabajos.");
    EXPECT_EQ(refusal.code, computers_failure);
    PrintJob broken = start_print_job("Rota", bytes);
    EXPECT_EQ(wait_for_error(broken), make_invalid_error("No se pudo enviar el ticket a la impresora"));

    EXPECT_EQ(print("Detenida", bytes),
              "La impresora \"Detenida\" está en pausa en esta computadora. Reanúdala en la "
              "configuración de impresoras del sistema.");

    // With the service stopped the same queue gives another message; once it is started again, the
    // same bytes print without further setup.
    cups.stop();
    EXPECT_EQ(
        print("Tickets", bytes),
        "El servicio de impresión de esta computadora no responde. Reinicia la computadora; si sigue, avisa.");
    cups.start();
    EXPECT_EQ(print("Tickets", bytes), "");
    EXPECT_EQ(printer.received(bytes.size()), bytes);
}

TEST(Trabajos, WhatIsLateIsCancelledAndCanBeSentAgain)
{
    TestPrinter off;
    TestPrinter slow(TestPrinter::Closing::Never);
    slow.turn_on();
    const TestCups cups({{"Apagada", off.address()},
                         {"Lenta", slow.address()},
                         {"Lenta-sin-esperar", slow.address() + "/?waiteof=false"}});
    const PrinterBytes bytes = receipt(32);

    constexpr auto patience = 1s;
    // Both jobs start before either is waited for, so their seconds of patience overlap.
    PrintJob to_off = start_print_job("Apagada", bytes, {}, patience);
    PrintJob to_slow = start_print_job("Lenta", bytes, {}, patience);
    EXPECT_EQ(wait_for(to_off), no_answer);
    EXPECT_EQ(wait_for(to_slow), no_answer);
    // Measured from the earlier deadline after both waits: not below zero means that the first job
    // was not given up early, and under a second means that neither wait ran on long past its
    // time.
    const auto late = std::chrono::steady_clock::now() - to_off.deadline;
    EXPECT_GE(late, 0s);
    EXPECT_LT(late, 1s);

    off.turn_on();
    EXPECT_EQ(print("Apagada", to_off.bytes), "");
    // Asking for one byte more than the document would reveal the start of a second copy.
    EXPECT_EQ(off.received(bytes.size() + 1), bytes) << "the first attempt must not come out as well";
    // This queue's address tells the service not to wait for the printer to close the connection,
    // which this printer never does.
    EXPECT_EQ(print("Lenta-sin-esperar", to_slow.bytes), "");
}

TEST(Trabajos, AThreadThatNeverStartedIsAFailedJob)
{
    // The deadline is left at its default, long past, yet the message is the interruption: a
    // missing thread is checked before the time.
    PrintJob job{.bytes = drawer_pulse_bytes(2)};
    EXPECT_EQ(wait_for(job), "La impresión se interrumpió.");
}

} // namespace
} // namespace tendora
