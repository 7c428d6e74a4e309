/*
 * Draws the cart panel from top to bottom: last change, customer, totals, the ways to charge, the
 * lines and the button that empties the ticket. It is redrawn from app.sale every frame, and
 * clicks act on that same state. The inner drawing functions only report a click on a remove or
 * cancel button, and their callers change the sale once the drawing that reads it is over. The
 * panel scrolls as a whole when the window is too low for it.
 */
#include "venta/panel.h"

#include "comun/telefono.h"
#include "estado/venta.h"
#include "plataforma/fuentes.h"
#include "servicios/efectivo.h"
#include "servicios/lectura.h"
#include "venta/apartado.h"
#include "venta/carrito.h"
#include "venta/cobro.h"
#include "venta/credito.h"
#include "venta/descuento.h"
#include "venta/renglones.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

// Also used to work out the height of the list of lines, so the button below the list keeps its
// room.
constexpr float button_height = 44;

/// In a low window every point of height goes to the ticket's lines.
bool is_low(const Ui& ui)
{
    return ui.context.screen().y < 760;
}

FrameStyle card_style(const Ui& ui)
{
    return {.pad = {14, is_low(ui) ? 8.f : 12.f}};
}

void draw_change_card(Ui& ui, const LastChange& last)
{
    constexpr FrameStyle card{.fill = rgb(225, 245, 230), .line = color::green, .radius = 8, .pad = {14, 10}};
    const Response drawn = framed(ui, card, [&](Ui& body) {
        body.fill_width();
        body.gap.y = 0;
        label(body, "CAMBIO A ENTREGAR", {.semi = true, .color = color::green});
        large_amount(body, last.change, 64, color::green);
        label(body, fmt::format("Recibido {} · Total {}", format_money(last.received), format_money(last.total)),
              {.pt = 20});
    });
    // A second outline 1 point further in, with the radius reduced by the same amount so that both
    // corners run parallel.
    ui.stroke(drawn.rect.expanded(-1), color::green, card.radius - 1);
}

void draw_wallet_row(Ui& ui, const WalletSummary& customer, const WalletConfig& rule)
{
    ui.row({.wrap = true, .gap = Vec{6, 0}}, [&](Ui& row) {
        label(row, "Monedero " + format_money(customer.balance), {.semi = true, .color = color::green});
        // Without both a step and a reward there is nothing to announce. With a step of 1,000.00
        // and a progress of 850.00, 150.00 are missing; progress beyond the step shows 0 rather
        // than a negative amount.
        if (rule.every > 0 && rule.reward > 0)
            muted_label(row, fmt::format("· faltan {} para {}",
                                         format_money_short(std::max<Cents>(rule.every - customer.progress, 0)),
                                         format_money_short(rule.reward)));
    });
}

/// Returns whether "Quitar" was clicked.
bool draw_customer_row(Ui& ui, const WalletSummary& customer)
{
    bool remove = false;
    ui.row({.gap = Vec{8, 0}}, [&](Ui& row) {
        // Placed before the texts, so that the width worked out for the name is what the button
        // leaves.
        row.right_side([&](Ui& end) {
            const Response button = small_button(end, "Quitar");
            end.hint(button, "La venta queda sin cliente");
            remove = button.clicked;
        });
        if (icons_available(row))
            label(row, icon_text(row, icon::people), {.pt = 20, .color = color::primary});
        const std::string phone = format_phone(customer.phone);
        const TextStyle grey{.pt = 15, .color = color::muted};
        // The name gets what the phone, a gap and 1 point leave: of 300 points, with a phone 110
        // wide and a gap of 8, 181 remain. It is never given less than 120, however narrow the
        // row.
        const float for_name = std::max(row.avail().x - row.measure(phone, grey).x - row.gap.x - 1, 120.f);
        const float smallest = is_low(row) ? 14 : 16; // then in two lines
        label_wrapped(
            row, customer.name,
            shrink_to_fit(row, customer.name, {.pt = 20, .semi = true, .fit = for_name}, for_name, smallest));
        label(row, phone, grey);
    });
    return remove;
}

void draw_no_customer_note(Ui& ui)
{
    ui.row({.pad = {14, 0}}, [](Ui& row) {
        if (icons_available(row))
            label(row, icon_text(row, icon::people), {.pt = 20, .color = color::hover_border});
        label_wrapped(row, "Sin cliente. Para asignarle la venta, escribe su teléfono en el precio libre.",
                      {.pt = 14, .color = color::muted, .fit = 260});
    });
}

void draw_customer_card(App& app, Ui& ui)
{
    std::optional<WalletSummary>& customer = app.sale.sale_customer;
    if (!customer)
        return draw_no_customer_note(ui);
    const WalletConfig& rule = look_up(app, load_wallet_config);
    bool remove = false;
    FrameStyle style = card_style(ui);
    if (is_low(ui))
        style.pad.y = 6; // room for a name of two lines
    framed(ui, style, [&](Ui& card) {
        card.gap.y = 0;
        remove = draw_customer_row(card, *customer);
        if (rule.on)
            draw_wallet_row(card, *customer, rule);
    });
    // Only now, because the rows drawn inside the frame read the customer by reference.
    if (remove)
        customer.reset();
}

/// Returns whether "Cancelar cambio" was clicked.
bool draw_exchange(Ui& ui, const ExchangeReturn& exchange, Cents net)
{
    ui.space(2);
    separator(ui);
    label(ui,
          fmt::format("Cambio del ticket {}: saldo a favor {}", exchange.sale_id, format_money(exchange.credit)),
          {.semi = true, .color = color::green});
    ui.space(2);
    bool cancel = false;
    ui.row([&](Ui& row) {
        row.right_side(
            [&](Ui& end) { cancel = action_button(end, "Cancelar cambio", look::secondary, 160).clicked; });
        // The same limit as in read_tender: equal amounts leave 0 to pay, while 250.00 against a
        // credit of 300.00 asks for garments worth 50.00 more.
        if (net >= exchange.credit)
            label(row, "Por pagar: " + format_money(net - exchange.credit), {.pt = 20, .semi = true});
        else
            label_wrapped(row,
                          fmt::format("Agrega prendas por al menos {} (no se devuelve dinero).",
                                      format_money(subtract_money(exchange.credit, net))),
                          {.pt = 15, .color = color::caution});
    });
    return cancel;
}

void draw_cart_totals(App& app, Ui& ui)
{
    SaleState& sale = app.sale;
    const CartTotal total = cart_total(sale.cart);
    framed(ui, card_style(ui), [&](Ui& card) {
        card.gap.y = 0;
        value_line(card, "TOTAL", fmt::format("{} pieza(s)", count_pieces(sale.cart.items)),
                   {.color = color::muted}, {.semi = true, .color = color::muted});
        large_amount(card, total.net, card.context.screen().y < 900 ? 48 : 64);
        // Amounts are whole cents, so a discount of a single cent already shows this line.
        if (total.discounts >= 1)
            muted_label(card, fmt::format("Subtotal {} · descuentos −{}", format_money(total.gross),
                                          format_money(total.discounts)));
        // The call also draws the exchange, so it has to run every frame while one is pending.
        // Cancelling drops the exchange only; the lines of the cart stay.
        if (sale.pending_exchange && draw_exchange(card, *sale.pending_exchange, total.net))
            sale.pending_exchange.reset();
    });
}

// One button of a pair as data. The function is a plain pointer, so the functions that open the
// dialogs can be named directly, but a lambda with captures would not fit.
struct Action {
    std::string_view label;
    void (*run)(App&);
    bool enabled;
};

void draw_button_pair(App& app, Ui& ui, const Action& left, const Action& right)
{
    const auto draw = [&](int column, Ui& side) {
        const Action& action = column == 0 ? left : right;
        if (action_button(side, action.label, look::secondary, 0, button_height, action.enabled).clicked)
            action.run(app);
    };
    ui.columns(2, draw, ui.gap.y);
}

void draw_panel_contents(App& app, Ui& ui)
{
    // Read once before drawing, so the buttons of a frame agree with each other even if a click on
    // one of them changes the cart.
    const bool has_lines = !app.sale.cart.items.empty();
    ui.gap.y = is_low(ui) ? 6 : 8;
    if (app.sale.last_change)
        draw_change_card(ui, *app.sale.last_change);
    draw_customer_card(app, ui);
    draw_cart_totals(app, ui);
    if (action_button(ui, "Cobrar (F12)", look::primary, 0, 70, has_lines).clicked)
        open_charge_dialog(app);
    draw_button_pair(app, ui, {"A crédito (F10)", open_credit_sale_dialog, has_lines},
                     {"Apartar (F11)", open_layaway_dialog, has_lines});
    // The withdrawal does not depend on the ticket, so its button stays enabled when there are no
    // lines.
    draw_button_pair(app, ui, {"Descuento (F9)", open_discount_dialog, has_lines},
                     {"Retiro (F8)", open_withdrawal_dialog, true});
    // The list takes what is left above the last button: with 300 points and a gap of 8, 300 − 44
    // − 8 = 248. The minimum of 76, or 40 without lines, may push that button out of view, and the
    // panel then scrolls.
    draw_cart_lines(app, ui, std::max(ui.avail().y - button_height - ui.gap.y, has_lines ? 76.f : 40.f));
    const std::string empty = icon_text(ui, icon::trash, "Vaciar ticket");
    if (action_button(ui, empty, look::light_danger, 0, button_height, has_lines).clicked)
        empty_ticket(app);
}

} // namespace

void draw_cart_panel(App& app, Ui& ui)
{
    // The change of the last sale stays up until the next ticket gets its first line. Clearing it
    // before drawing keeps the old amount off a ticket that has already begun.
    if (!app.sale.cart.items.empty())
        app.sale.last_change.reset();
    ui.scroll(ui.avail().y, [&](Ui& view) { draw_panel_contents(app, view); });
    // Cleared once the lines have been drawn, so a request to reveal a line lasts one frame and
    // does not hold the list there afterwards.
    app.sale.line_to_reveal.reset();
}

} // namespace tendora
