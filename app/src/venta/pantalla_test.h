/// For this screen's tests: an open shift, two categories, and Marta among the customers.
#pragma once

#include "db/clientes/clientes.h"
#include "db/ventas/ventas.h"
#include "estado/venta.h"
#include "pruebas/mostrador/mostrador.h"

#include <fmt/format.h>

namespace tendora {

class SaleScreen : public TillTest {
protected:
    SaleScreen()
    {
        begin_shift();
        add_category("Blusa", 120'00, 10);
        add_category("Pantalón", 280'00, 10);
        marta = save_customer(app.db, rosa, {.name = "Marta Ríos", .phone = "6145550142", .credit_limit = 500'00})
                    .value();
        show(Screen::Cobrar);
    }

    /// Each followed by Enter, wherever the keyboard is: in one burst, but for an Enter alone, which would count as
    /// the one before.
    void enter(std::initializer_list<std::string_view> texts)
    {
        constexpr double between_presses = .3;
        for (const std::string_view text : texts) {
            if (text.empty())
                till.wait(between_presses);
            till.push_text(text);
            till.push_key(Key::enter);
        }
        till.wait(between_presses);
    }

    /// "2 Blusa $240.00" for each line.
    Texts lines() const
    {
        Texts found;
        for (const SaleItem& item : app.sale.cart.items)
            found.push_back(fmt::format("{} {} {}", item.qty, item.description, format_money(line_amount(item))));
        return found;
    }

    std::vector<Sale> sales() { return list_latest_sales(app.db, 100).value(); }

    Id marta = 0;
};

} // namespace tendora
