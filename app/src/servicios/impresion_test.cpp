#include "estado/impresion.h"
#include "printer/recibos.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/cups.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"

namespace tendora {
namespace {

class PrintingTest : public TillTest {
protected:
    TicketDoc receipt = new_ticket_doc(app.settings, "Rosa", "VENTA");
};

TEST_F(PrintingTest, WhatACustomersReceiptSends)
{
    const PrinterBytes nothing;
    const PrinterBytes paper = render_ticket_escpos(receipt, 32);
    const PrinterBytes paper_and_drawer = render_ticket_escpos(receipt, 32, true, 5);
    const PrinterBytes drawer = drawer_pulse_bytes(5);
    struct Case {
        bool print_ticket;
        bool open_drawer;
        bool cash_came_in;
        const PrinterBytes& sent;
    };
    // For example, with tickets off, the drawer on and cash received, only the pulse is sent; with
    // tickets on and no cash, the paper goes without a pulse.
    const Case cases[] = {
        {true, true, true, paper_and_drawer}, {true, true, false, paper},    {true, false, true, paper},
        {false, true, true, drawer},          {false, true, false, nothing}, {false, false, true, nothing},
    };
    // Must equal the pin that the expected bytes above were made with.
    app.settings.drawer_pin = 5;
    for (const Case& c : cases) {
        // Emptied for each case, so that front() is what this case sent.
        printer.received.clear();
        app.settings.print_ticket = c.print_ticket;
        app.settings.open_drawer = c.open_drawer;
        print_customer_receipt(app, receipt, c.cash_came_in);
        EXPECT_EQ(printer.received.empty() ? nothing : printer.received.front(), c.sent)
            << c.print_ticket << c.open_drawer << c.cash_came_in;
    }
}

TEST_F(PrintingTest, ClaimsNothingWithoutAPrinter)
{
    // Spaces alone count as no printer.
    app.settings.printer = "  ";
    show_post_sale_dialog(app, {.title = "Venta registrada", .receipt = receipt});
    till.picture();
    till.click("Imprimir ticket");
    EXPECT_EQ(status(), "");
    EXPECT_TRUE(till.shows("Elige la impresora de tickets en Configuración > General."));
    EXPECT_TRUE(till.shows("Detalle para soporte: No hay impresora de tickets elegida en Configuración."));
    till.press(Key::esc);
    EXPECT_FALSE(app.print_failure);

    // With tickets off queue_print_job leaves no failure, so the reason goes to the status line
    // instead of a window.
    app.settings.print_ticket = false;
    till.click("Imprimir ticket");
    EXPECT_EQ(status(), "No hay impresora de tickets elegida en Configuración.");
    EXPECT_TRUE(app.modal.get<PostSaleDialog>());
}

TEST_F(PrintingTest, WhatDidNotComeOutCanBeSentAgain)
{
    printer.is_on = false;
    print_customer_receipt(app, receipt, true);
    finish_printing();
    till.click("Cerrar (Esc)"); // on its way when the window opened
    // The click fell within half a second of the window opening and was dropped, so the window is
    // still there.
    EXPECT_TRUE(till.shows("El ticket no se imprimió.")) << till.everything();

    // One second is past that half second, so the next click counts.
    till.wait(1);
    printer.is_on = true;
    till.click("Intentar otra vez");
    finish_printing();
    // A single entry: the failed try delivered nothing, and the second sent the same bytes, pulse
    // included.
    EXPECT_EQ(printer.received, std::vector<PrinterBytes>{render_ticket_escpos(receipt, 32, true, 2)});
    EXPECT_FALSE(app.print_failure);
}

TEST_F(PrintingTest, WithoutAStandInItGoesToTheRealQueue)
{
    TestPrinter real;
    const TestCups cups({{"Tickets", real.address()}});
    // Without a stand_in, queue_print_job starts a real job.
    app.printer_door = {};
    real.turn_on();
    print_customer_receipt(app, receipt, true);
    ASSERT_EQ(app.print_jobs.size(), 1) << "under way, not waited for";
    // Copied now, because poll_print_jobs erases a job once it has finished.
    const PrinterBytes bytes = app.print_jobs.front().bytes;
    finish_printing();
    EXPECT_EQ(real.received(bytes.size()), bytes);
    EXPECT_FALSE(app.print_failure);
}

} // namespace
} // namespace tendora
