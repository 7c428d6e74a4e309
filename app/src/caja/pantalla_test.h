/// For tests of the cash screen.
#pragma once

#include "estado/caja.h"
#include "pruebas/mostrador/mostrador.h"

namespace tendora {

class CashScreenTest : public TillTest {
protected:
    CashScreenTest() { show(Screen::Caja); }

    /// Fills the form that is open and says yes to it.
    void count(std::string_view counted, std::string_view fondo = "")
    {
        till.fill("Efectivo contado", counted);
        till.fill("Fondo", fondo);
        till.click("Hacer corte y cerrar turno");
        till.type(everybodys_pin); // the field has the keyboard
        till.press(Key::enter);
    }

    Shift last_cut() { return list_closed_shifts(app.db, 1).value().at(0); }
};

} // namespace tendora
