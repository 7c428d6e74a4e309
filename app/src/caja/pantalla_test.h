/// For tests of the cash screen: the screen with the windows that it opens.
#pragma once

#include "caja/pantalla.h"
#include "pruebas/mostrador/dialogo.h"
#include "servicios/cajon.h"
#include "servicios/comprobante.h"
#include "servicios/efectivo.h"
#include "servicios/turno.h"

namespace tendora {

class CashScreenTest : public TillTest {
protected:
    CashScreenTest() { app.screen = Screen::Caja; }

    /// Fills the form that is open and says yes to it.
    void count(std::string_view counted, std::string_view fondo = "")
    {
        EXPECT_TRUE(till.fill("Efectivo contado", counted)) << till.everything();
        till.fill("Fondo", fondo);
        EXPECT_TRUE(till.click("Hacer corte y cerrar turno")) << till.everything();
        till.type(everybodys_pin); // the field has the keyboard
        till.press(Key::enter);
    }

    Shift last_cut() { return list_closed_shifts(app.db, 1).value().at(0); }

    TestDriver till{[this](Ui& ui) {
        if (app.shift_prompt && !app.shift)
            draw_shift_start_window(app, ui);
        else
            draw_cash_screen(app, ui);
        show_dialog<CashMovementDialog>(app, ui, draw_cash_dialog_body);
        show_dialog<PostSaleDialog>(app, ui, draw_post_sale_dialog);
        draw_drawer_windows(app, ui);
    }};
};

} // namespace tendora
