#include "printer/recibos.h"
#include "pruebas/mostrador/dialogo.h"
#include "pruebas/mundo/cups.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"

namespace tendora {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

class PrintingTest : public TillTest {
protected:
    TicketDoc receipt = new_ticket_doc(app.settings, "Nerea", "VENTA");
    TestDriver till{[this](Ui& ui) {
        poll_print_jobs(app, ui);
        show_dialog<PostSaleDialog>(app, ui, draw_post_sale_dialog);
        draw_print_failure_dialog(app, ui);
    }};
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
    const Case cases[] = {
        {true, true, true, paper_and_drawer}, {true, true, false, paper},    {true, false, true, paper},
        {false, true, true, drawer},          {false, true, false, nothing}, {false, false, true, nothing},
    };
    app.settings.printer = "Tickets";
    app.settings.drawer_pin = 5;
    for (const Case& c : cases) {
        app.print_jobs.clear();
        app.settings.print_ticket = c.print_ticket;
        app.settings.open_drawer = c.open_drawer;
        print_customer_receipt(app, receipt, c.cash_came_in);
        EXPECT_EQ(app.print_jobs.empty() ? nothing : app.print_jobs.front().bytes, c.sent)
            << c.print_ticket << c.open_drawer << c.cash_came_in;
    }
}

TEST_F(PrintingTest, ClaimsNothingWithoutAPrinter)
{
    app.settings.printer = "  ";
    show_post_sale_dialog(app, {.title = "Venta registrada", .receipt = receipt});
    till.picture();
    till.click("Imprimir ticket");
    EXPECT_EQ(status(), "");
    EXPECT_TRUE(till.shows("3. Que esté elegida en Configuración > General (ahora: ninguna)."));
    EXPECT_TRUE(till.shows("Detalle para soporte: No hay impresora de tickets elegida en Configuración."));
    till.press(Key::esc);
    EXPECT_FALSE(app.print_failure);

    app.settings.print_ticket = false;
    till.click("Imprimir ticket");
    EXPECT_EQ(status(), "No hay impresora de tickets elegida en Configuración.");
    EXPECT_TRUE(std::holds_alternative<PostSaleDialog>(app.modal));
}

TEST_F(PrintingTest, TheTillGoesOnWhileThePrinterIsOff)
{
    TestPrinter printer;
    const TestCups cups({{"Tickets", printer.address()}});
    app.settings.printer = "Tickets";
    const auto started = Clock::now();
    print_customer_receipt(app, receipt, true);
    const PrinterBytes bytes = app.print_jobs.front().bytes;

    auto longest = Clock::duration::zero();
    while (!app.print_failure && Clock::now() - started < 15s) {
        const auto before = Clock::now();
        till.picture();
        longest = std::max(longest, Clock::now() - before);
        std::this_thread::sleep_for(20ms);
    }
    EXPECT_LT(longest, 500ms);
    EXPECT_TRUE(till.shows("El ticket no se imprimió.")) << till.everything();

    printer.turn_on();
    till.click("Intentar otra vez");
    EXPECT_EQ(printer.received(bytes.size()), bytes);
    while (!app.print_jobs.empty() && Clock::now() - started < 25s)
        till.picture();
    EXPECT_FALSE(app.print_failure);
}

} // namespace
} // namespace tendora
