#include "venta/renglones.h"

#include "comun/texto.h"
#include "estado/venta.h"
#include "plataforma/fuentes.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "venta/carrito.h"
#include "venta/precio.h"
#include "widgets/cantidad.h"
#include "widgets/kit.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr TextStyle amount_style{.pt = 19, .semi = true};
constexpr float line_height = 46;
constexpr TextStyle name_style{.pt = 18};
constexpr int name_rows = 2; // what tells two garments apart often stands at the end of their names

/// Served when the whole list is drawn: it may take a line away.
struct LineRequest {
    void (*change)(App&, std::size_t) = nullptr;
    std::size_t line = 0;
};

/// When a click has taken a line away, the ones that move up are others: a click too many must not reach them.
struct Identity {
    bool is_other = false;
};

/// A name that was touched by accident catches what was meant for the ticket.
void end_renaming(App& app, SaleItem& item)
{
    const std::string typed(trim(item.description));
    const bool is_changed = typed != app.sale.former_name;
    app.sale.renaming_line.reset();
    if (!app.sale.scanned.empty())
        return; // another one was scanned behind it
    if (is_changed && is_garment_code(app, typed)) {
        item.description = app.sale.former_name;
        ring_up_scanned(app, typed);
    } else if (is_changed && parse_free_price(typed)) {
        set_status_error(app, fmt::format("La prenda se llama ahora \"{}\": no se agregó ningún precio.", typed));
    }
}

void draw_rename_field(App& app, Ui& ui, SaleItem& item)
{
    const std::string before = item.description;
    const Response field = text_field(
        ui, item.description, {.width = 0, .pt = 18, .select_all = true, .submits = true, .name = "Descripción"});
    catch_garment(app, ui, field, before, item.description);
    if (ui.key(Key::esc)) {
        item.description = app.sale.former_name;
        app.sale.renaming_line.reset();
        ui.context.release_focus();
    } else if (field.lost_focus || dialog_open(app)) {
        end_renaming(app, item);
    } else if (!field.focused) {
        ui.context.request_focus(field.id);
    }
}

/// At least a row, so that a line whose name was deleted still has a place to click.
Rect take_name(Ui& ui, std::string_view name)
{
    const std::string shown = ui.cut_to_fit(name, name_style, ui.avail().x, name_rows);
    return ui.take({ui.avail().x, ui.measure(shown.empty() ? " " : shown, name_style, ui.avail().x).y});
}

/// Returns whether the name is whole.
bool paint_name(Ui& ui, Rect rect, std::string_view name, Color ink)
{
    const std::string shown = ui.cut_to_fit(name, name_style, rect.width(), name_rows);
    ui.paint_text(rect.min, shown, {.pt = name_style.pt, .color = ink}, rect.width());
    return shown == name;
}

/// Returns whether it was clicked.
bool draw_line_description(Ui& ui, const SaleItem& item)
{
    const Rect rect = take_name(ui, item.description);
    const Response name = ui.sense(rect, ui.child("description"));
    const bool is_whole = paint_name(ui, rect, item.description, name.hovered ? color::primary : color::dark);
    if (name.focused)
        ui.stroke(rect, color::primary, 4);
    if (name.hovered)
        ui.hint(name, (is_whole ? "" : item.description + '\n') + "Toca para cambiar el nombre");
    ui.report(DrawnKind::button, item.description, name);
    return name.clicked;
}

void draw_line_price_note(Ui& ui, const SaleItem& item)
{
    ui.row({.wrap = true, .gap = Vec{8, 0}}, [&](Ui& row) {
        label(row, format_money(item.price) + " c/u", {.pt = 14, .color = color::muted});
        if (item.discount > 0)
            hover_text(row, label(row, "−" + format_money(item.discount), {.pt = 14, .color = color::green}).rect,
                       "Descuento de esta prenda");
    });
}

/// At the right of a cell, so that the amounts of all lines stand in a column.
void draw_line_amount(Ui& ui, const SaleItem& item)
{
    constexpr float width = 96;
    const std::string amount = format_money(line_amount(item));
    const TextStyle style = shrink_to_fit(ui, amount, amount_style, width);
    const Vec size = ui.measure(amount, style);
    const Rect cell = ui.take({std::max(width, size.x), size.y});
    label_in(ui, {cell.max - size, cell.max}, amount, style);
}

/// From the right edge leftward.
void draw_line_controls(Ui& ui, const SaleItem& item, std::size_t line, LineRequest& request)
{
    if (small_icon_button(ui, icon::trash, "Quitar (se puede deshacer)", color::red).clicked)
        request = {remove_cart_line, line};
    draw_line_amount(ui, item);
    if (const int step = draw_quantity_stepper_row(ui, item.qty))
        request = {step > 0 ? increase_cart_line : decrease_cart_line, line};
}

/// A name too long for its place beside the controls stands above them. It stays there while it is changed, so that
/// the lines below don't move.
void draw_cart_line(App& app, Ui& ui, std::size_t line, Identity identity, LineRequest& request)
{
    SaleState& sale = app.sale;
    SaleItem& item = sale.cart.items[line];
    const bool renaming = sale.renaming_line == line;
    const auto draw_name = [&](Ui& place) {
        if (draw_line_description(place, item)) {
            sale.renaming_line = line;
            sale.former_name = item.description;
        }
    };
    const Rect rect = ui.column({.gap = Vec{}, .key = identity.is_other}, [&](Ui& whole) {
        const std::string& name = renaming ? sale.former_name : item.description;
        float& room = ui.context.mem<float>(whole.child("beside the controls"));
        const bool above = ui.measure(name, name_style).x > room;
        if (above && renaming)
            paint_name(whole, take_name(whole, name), name, color::muted);
        else if (above)
            draw_name(whole);
        whole.row({.height = line_height, .gap = Vec{4, 0}}, [&](Ui& row) {
            row.right_side([&](Ui& end) { draw_line_controls(end, item, line, request); });
            if (std::exchange(room, row.avail().x) != room)
                ui.context.draw_again();
            row.column({.width = room}, [&](Ui& text) {
                if (renaming)
                    return draw_rename_field(app, text, item);
                if (!above)
                    draw_name(text);
                draw_line_price_note(text, item);
            });
        });
    });
    if (sale.line_to_reveal == line)
        ui.reveal_when_new(rect, "added");
}

void draw_cart_line_list(App& app, Ui& ui)
{
    const Cart& cart = app.sale.cart;
    const std::size_t lines = cart.items.size();
    Identity& identity = ui.context.mem<Identity>(ui.id);
    LineRequest request;
    ui.gap.y = 2;
    for (std::size_t line = 0; line < lines; ++line) {
        if (line > 0)
            separator(ui);
        draw_cart_line(app, ui, line, identity, request);
    }
    if (cart.discount > 0) {
        separator(ui);
        label(ui, "Descuento al ticket: −" + format_money(cart.discount), {.semi = true, .color = color::green});
    }
    if (request.change)
        request.change(app, request.line);
    if (cart.items.size() < lines)
        identity.is_other = !identity.is_other;
}

void draw_empty_ticket_label(Ui& ui, float height)
{
    constexpr std::string_view text = "Ticket vacío";
    constexpr TextStyle style{.pt = 22, .color = color::muted};
    label_in(ui, Rect::around(ui.take({ui.avail().x, height}).center(), ui.measure(text, style)), text, style);
}

} // namespace

void draw_cart_lines(App& app, Ui& ui, float height)
{
    constexpr FrameStyle card{.pad = {14, 8}};
    const float inside = height - 2 * card.pad.y;
    framed(ui, card, [&](Ui& body) {
        body.fill_width();
        body.fill_height(inside);
        if (app.sale.cart.items.empty())
            draw_empty_ticket_label(body, inside);
        else
            body.scroll(inside, [&](Ui& list) { draw_cart_line_list(app, list); });
    });
}

} // namespace tendora
