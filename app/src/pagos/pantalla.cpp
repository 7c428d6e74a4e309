/*
 * Lays out the payments screen: title, tab selector, the chosen tab and, on top, the payment
 * dialog. The tab is kept in app.payments, so a click in the selector already decides what the
 * panel below draws in the same pass.
 */
#include "pagos/pantalla.h"

#include "estado/pagos.h"
#include "pagos/empleadas.h"
#include "pagos/pacas.h"
#include "pagos/pago.h"
#include "pagos/pendientes.h"
#include "pagos/resumen.h"
#include "servicios/pantallas.h"
#include "widgets/kit.h"

#include <utility>

namespace tendora {
namespace {

void draw_payments_tabs(App& app, Ui& ui)
{
    static constexpr std::string_view tabs[]{"Resumen del mes", "Empleadas", "Pacas"};
    PaymentsTab& tab = app.payments.payments_tab;
    ui.row({.gap = Vec{18, 0}}, [&](Ui& row) {
        if (const auto chosen = tab_selector(row, std::to_underlying(tab), tabs, 170))
            tab = static_cast<PaymentsTab>(*chosen);
        label_wrapped(row, "Impuestos e IMSS son aproximados: lo oficial lo confirma su contador.",
                      {.pt = 15, .color = color::muted});
    });
}

void draw_payments_panel(App& app, Ui& ui)
{
    ui.gap.y = 12;
    if (app.payments.payments_tab == PaymentsTab::Packs)
        return draw_packs(app, ui);
    // The pending payments head both the summary and the employees; the bales returned above
    // without them.
    draw_pending_pays_card(app, ui);
    if (app.payments.payments_tab == PaymentsTab::Summary)
        draw_month_summary(app, ui);
    else
        draw_employees(app, ui);
}

} // namespace

void draw_payments_screen(App& app, Ui& ui)
{
    page_title(ui, screen_name(Screen::Pagos));
    draw_payments_tabs(app, ui);
    ui.space(4);
    // Each tab is scrolled by itself.
    ui.column({.width = ui.avail().x, .key = static_cast<std::uint64_t>(app.payments.payments_tab) + 1},
              [&](Ui& tab) { tab.scroll(tab.avail().y, [&](Ui& view) { draw_payments_panel(app, view); }); });
    // Drawn outside the scrolled column and for every tab, so an open dialog neither scrolls away
    // nor vanishes when the tab changes.
    app.payments.pay_dialog.draw(app, ui);
}

} // namespace tendora
