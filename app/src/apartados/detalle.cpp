/*
 * Keeps a layaway chosen while the data and the tab change, and draws it with the actions that its
 * state allows. `settle_chosen_layaway` runs first on each draw: it finds the chosen row among the
 * customer's, or drops unfinished input and moves to the first. An active layaway gets its record
 * and a part for payment or delivery, cancellation and deletion; another gets the record and, for
 * an administrator, deletion. The half-typed payment, the open questions and the reason why a
 * layaway went all live in `app.layaways` between draws.
 */
#include "apartados/detalle.h"

#include "apartados/acciones.h"
#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"
#include "db/ventas/carrito.h"
#include "estado/apartados.h"
#include "plataforma/fuentes.h"
#include "servicios/autorizacion.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/abono.h"
#include "widgets/dialogo.h"
#include "widgets/lista.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace tendora {

namespace {

constexpr float button_width = 240; // of the three that stand one below the other

/// Those of the chosen customer on the current tab. A link may have named only the layaway.
std::span<const Layaway> customers_layaways(App& app)
{
    LayawaysState& state = app.layaways;
    // Runs only while no customer is set. If the layaway cannot be found either, the customer
    // stays empty and the result is an empty list.
    if (!state.layaway_customer && state.layaway_selected)
        if (const std::optional<Layaway>& layaway = look_up(app, get_layaway, *state.layaway_selected))
            state.layaway_customer = layaway->customer_id;
    if (!state.layaway_customer)
        return {};
    return look_up(app, list_layaways, "", state.layaway_filter, state.layaway_customer);
}

// The number alone can come to mean another layaway, so the creation time must match too once it
// is known. With A-7 chosen and its time noted, a row 7 created at another time is not the chosen
// one.
bool is_the_chosen_one(const LayawaysState& state, const Layaway& layaway)
{
    return layaway.id == state.layaway_selected &&
           (state.layaway_made_at.empty() || state.layaway_made_at == layaway.created_at);
}

/// The chosen layaway has left the tab, and another may take its place without anybody's click: that one must not
/// get its payment. Whoever was in the middle of something is told why it went.
void drop_unfinished(App& app)
{
    LayawaysState& state = app.layaways;
    // Must be worked out before the next line empties the text, or a typed payment would no longer
    // count as begun.
    const bool begun = !state.layaway_payment_text.empty() || state.layaway_cancel_open;
    state.layaway_payment_text.clear();
    if (!begun || !state.layaway_selected)
        return;
    // Four outcomes: it cannot be read, it is no longer active, its number now belongs to another,
    // or it is still the same active one and has merely left the list. The last gives no message.
    const Result<Layaway> gone = require_layaway(app.db, *state.layaway_selected);
    if (!gone)
        state.layaway_gone = display_app_error(gone.error());
    else if (!gone->is_active())
        state.layaway_gone = "Ese apartado ya no está activo.";
    else if (!is_the_chosen_one(state, *gone))
        state.layaway_gone = display_app_error(make_layaway_not_found_error());
}

/// In its turn: what the status line says now may be an answer that is being read.
void say_what_is_gone(App& app)
{
    std::string& reason = app.layaways.layaway_gone;
    // Waits while the status line holds something. The exchange empties the reason, so it is
    // reported once.
    if (!reason.empty() && !app.status)
        report_failed_read(app, invalid(std::exchange(reason, {})).error());
}

/// Of a regular customer's many, some rows at a time: the chosen one's detail must stay in sight below.
void draw_layaway_chooser(LayawaysState& state, Ui& ui, std::span<const Layaway> layaways)
{
    constexpr float two_rows_and_a_half = 126;
    const std::size_t abreast = is_narrow_detail(ui) ? 1 : 2;
    const auto draw_column = [&](int first, Ui& column) {
        // Each column steps over the other's rows: with five layaways in two columns, the left
        // gets 0, 2 and 4, the right 1 and 3.
        for (auto i = static_cast<std::size_t>(first); i < layaways.size(); i += abreast) {
            const Layaway& layaway = layaways[i];
            const std::string text = fmt::format("A-{} · resta {}", layaway.id, format_money(layaway.remaining()));
            const bool is_chosen = layaway.id == state.layaway_selected;
            const Response button = choice_button(column, text, is_chosen, {column.avail().x, 44});
            if (is_chosen)
                column.reveal_when_new(button.rect, std::to_string(layaway.id)); // not again at each payment
            if (button.clicked)
                state.select(layaway.id);
        }
    };
    wide_card(ui, fmt::format("Este cliente tiene {} apartados", layaways.size()), [&](Ui& card) {
        card.scroll(two_rows_and_a_half,
                    [&](Ui& view) { view.columns(static_cast<int>(abreast), draw_column, 8); });
    });
}

void draw_layaway_detail_card(Ui& ui, const Layaway& layaway, std::span<const SaleItem> items)
{
    wide_card(ui, [&](Ui& card) {
        card.gap.y = 4;
        label(card, fmt::format("Apartado A-{}", layaway.id), {.pt = 24, .semi = true});
        label(card, fmt::format("Está en: {}", classify_customer_zone(layaway.customer_name)),
              {.pt = 20, .semi = true, .color = color::caution});
        label_wrapped(card, fmt::format("{}  {}", layaway.customer_name, layaway.customer_phone), {.pt = 19});
        const TextStyle quiet{.pt = 15, .color = color::muted};
        label_wrapped(
            card,
            fmt::format("Fecha: {} · Registró: {}", timestamp_to_display(layaway.created_at), layaway.user_name),
            quiet);
        label_wrapped(card,
                      fmt::format("Vence: {} · Estado: {}", day_text_to_display(layaway.due_date),
                                  get_layaway_status_label(layaway)),
                      is_layaway_overdue(layaway) ? TextStyle{.pt = quiet.pt, .semi = true, .color = color::red}
                                                  : quiet);
        card.gap.y = 8;
        separator(card);
        for (const SaleItem& item : items)
            value_line(card, fmt::format("{} × {}", item.qty, item.description), format_money(line_gross(item)));
        separator(card);
        stat_tiles(card, {{"Total", layaway.total},
                          {"Pagado", layaway.paid, color::green},
                          {"Resta", layaway.remaining(), layaway.remaining() > 0 ? color::red : color::green}});
    });
}

void draw_payment_row(Ui& row, const Movement& movement, bool narrow)
{
    const std::string when = timestamp_to_display(movement.created_at);
    const std::string_view how =
        movement.kind == MovementKind::layaway_refund ? "Devolución" : payment_method_label(movement.method);
    // The narrow row fills two cells instead of four, to match the table, whose two middle columns
    // are marked spare.
    if (narrow) {
        two_line_cell(row, when, fmt::format("{} · {}", how, movement.user_name));
    } else {
        label(row, when, {.whole = true});
        label(row, how);
        label(row, movement.user_name);
    }
    label(row, format_money(movement.amount), {.semi = true});
}

void draw_layaway_payments_card(Ui& ui, Cents imported_paid, std::span<const Movement> movements)
{
    static constexpr TableColumn columns[]{{""}, {.spare = true}, {.spare = true}, {"", TableColumn::amount}};
    const DataTable table{
        .columns = columns, .rows = movements.size(), .small = true, .narrow = is_narrow_detail(ui)};
    wide_card(ui, "Pagos", [&](Ui& card) {
        // The imported amount stands above the table, apart from the movements. "Sin pagos"
        // appears only when that amount is zero and there are no movements either.
        if (imported_paid > 0)
            label_wrapped(card, fmt::format("Abonado en el sistema anterior: {}", format_money(imported_paid)));
        else if (movements.empty())
            muted_label(card, "Sin pagos");
        if (!movements.empty())
            data_table(card, table,
                       [&](Ui& row, std::size_t i) { draw_payment_row(row, movements[i], table.narrow); });
    });
}

void draw_cancellation(App& app, Ui& ui, const Layaway& layaway)
{
    LayawaysState& state = app.layaways;
    if (!state.layaway_cancel_open) {
        state.layaway_cancel_open = action_button(ui, "Cancelar apartado", look::danger, button_width).clicked;
        // Repeated on each draw while the question is closed, so that it opens with the refund
        // unticked.
        state.layaway_refund_cash = false;
        return;
    }
    const auto draw_refund = [&](Ui& question) {
        if (layaway.paid > 0)
            check_box(question, fmt::format("Devolver {} en efectivo al cliente", format_money(layaway.paid)),
                      state.layaway_refund_cash);
    };
    const Answer answer = inline_question(ui, "¿Cancelar este apartado? Las prendas regresan al inventario.",
                                          {.yes = "Sí, cancelar", .yes_width = 160}, draw_refund);
    // Either answer closes the question, and before the cancellation is tried: after a refusal it
    // has to be opened again.
    state.layaway_cancel_open = answer == Answer::None;
    if (answer == Answer::Yes)
        call_off_layaway(app, layaway, state.layaway_refund_cash);
}

void draw_payment_or_delivery(App& app, Ui& ui, const Layaway& layaway)
{
    LayawaysState& state = app.layaways;
    // What remains decides between the two: with 200.00 left the payment form shows, with 0 the
    // button that hands over the garments.
    if (layaway.remaining() > 0) {
        const std::string whose = fmt::format("A-{} · {}", layaway.id, layaway.customer_name);
        const Debt debt{layaway.remaining(), "Todo lo que resta", "El abono es mayor a lo que resta.", whose};
        if (const auto amount = instalment_form(ui, debt, state.layaway_payment_text, state.layaway_payment_method))
            take_layaway_payment(app, layaway, *amount);
    } else {
        label_wrapped(ui, "Apartado pagado por completo", {.pt = 20, .semi = true, .color = color::green});
        if (action_button(ui, "Entregar prendas", look::primary, button_width, 48).clicked)
            hand_over_layaway(app, layaway);
    }
}

/// Returns where the part is that one came for.
Rect draw_layaway_actions(App& app, Ui& ui, const Layaway& layaway)
{
    Rect main_part;
    wide_card(ui, [&](Ui& card) {
        // Measures only payment or delivery, without the cancellation below, because the caller
        // keeps just this part in sight.
        main_part = card.column([&](Ui& part) { draw_payment_or_delivery(app, part, layaway); });
        separator(card);
        if (look_up(app, has_permission, get_acting_user(app), Permission::CancelLayaways)) {
            draw_cancellation(app, card, layaway);
        } else {
            label_wrapped(card, "Cancelar el apartado necesita autorización de administración.");
            draw_authorization_button(app, card, look::secondary);
        }
    });
    return main_part;
}

// Doesn't check who is asking; both callers draw it for an administrator only.
void draw_deletion(App& app, Ui& ui, Id id)
{
    constexpr Area in_line_with_cards{.pad = {16, 0}};
    ui.column(in_line_with_cards, [&](Ui& column) {
        if (delete_button(column, "Borrar apartado",
                          "¿Borrar este apartado con sus pagos y registros? Quedará en la papelera.",
                          app.layaways.layaway_delete_open, look::danger, button_width, color::red))
            remove_layaway(app, id);
    });
}

void draw_record(App& app, Ui& ui, const Layaway& layaway)
{
    if (const std::span<const Layaway> layaways = customers_layaways(app); layaways.size() > 1)
        draw_layaway_chooser(app.layaways, ui, layaways);
    draw_layaway_detail_card(ui, layaway, look_up(app, load_layaway_items_as_sale_items, layaway.id));
    // When the movements cannot be read the card is left out, since an empty one would claim that
    // nothing was paid.
    if (const auto* movements = try_look_up(app, list_layaway_movements, layaway.id))
        draw_layaway_payments_card(ui, layaway.imported_paid, *movements);
}

/// The payment is what one comes for. Where it would lie below the edge it stays in sight, and the record scrolls
/// in the room that it leaves; where that is too little, all of it scrolls together.
void draw_active_layaway(App& app, Ui& ui, const Layaway& layaway)
{
    constexpr float least_room = 150;
    constexpr float least_actions = 200; // for the questions further down
    struct Heights {
        float record = 0;
        float payment = 0;
        bool operator==(const Heights&) const = default;
    };
    // The edge of what follows tells that there is more; in a small window the record needs the room.
    const float below_button = is_narrow_detail(ui) ? 16 : 32;
    // The heights measured in the previous draw, because the layout must be chosen before the
    // contents are drawn. They start at 0, so the first draw takes the layout that scrolls
    // together.
    Heights& known = ui.context.mem<Heights>(ui.child("heights"));
    const float room = ui.avail().y - ui.gap.y - known.payment;
    // With 700 available, a gap of 8 and a payment part of 300, the room is 392: a record of 500
    // scrolls inside it and the payment stays. With a payment part of 560 only 132 would be left,
    // less than 150, so everything scrolls together.
    const bool stays = known.record > room && room >= least_room;
    Heights heights;
    ui.scroll(stays ? room : all_rows, [&](Ui& view) {
        heights.record = view.column([&](Ui& record) { draw_record(app, record, layaway); }).height();
    });
    ui.scroll(stays ? known.payment : all_rows, [&](Ui& view) {
        // Reaches from the top of the view, card padding included, to the end of the payment part.
        // Cancellation and deletion lie further down in the same view.
        const Rect payment{view.bounds().min, draw_layaway_actions(app, view, layaway).max};
        // In a wide panel, 250.4 becomes 251 + 32 = 283, while 120 would give 152 and is raised to
        // 200.
        heights.payment = std::max(std::ceil(payment.height()) + below_button, least_actions);
        // The height is the key, so the part is brought into view again when its height changes.
        if (stays) // an error makes it higher
            view.reveal_when_new(payment, std::to_string(payment.height()));
        if (get_acting_user(app).is_admin())
            draw_deletion(app, view, layaway.id);
    });
    // Stores the new heights and compares them with those this draw was laid out by. A difference
    // asks for another draw, until two in a row agree.
    if (std::exchange(known, heights) != heights)
        ui.context.draw_again();
}

} // namespace

// The result points into the list that was looked up, not to a copy. A reason noted by
// `drop_unfinished` is said by a later call, since this one has already passed `say_what_is_gone`.
const Layaway* settle_chosen_layaway(App& app)
{
    LayawaysState& state = app.layaways;
    say_what_is_gone(app);
    const std::span<const Layaway> layaways = customers_layaways(app);
    for (const Layaway& layaway : layaways)
        if (is_the_chosen_one(state, layaway)) {
            // Noted at the first match, which may have been by number alone; from then on the time
            // has to match too.
            state.layaway_made_at = layaway.created_at;
            return &layaway;
        }
    // Must come before either `select` below, because it reads the number of the layaway that
    // went.
    drop_unfinished(app);
    if (layaways.empty()) {
        state.select(std::nullopt);
        return nullptr;
    }
    state.select(layaways.front().id);
    return &layaways.front();
}

void draw_layaway_detail_panel(App& app, Ui& ui)
{
    // Settled here again although the screen has already done it: a click in the list may have
    // changed the choice since.
    const Layaway* layaway = settle_chosen_layaway(app);
    if (!layaway)
        return nothing_chosen(ui, icon::tag);
    if (layaway->is_active())
        return draw_active_layaway(app, ui, *layaway);
    // No longer active, so the record is shown without payment, delivery or cancellation.
    draw_record(app, ui, *layaway);
    if (get_acting_user(app).is_admin())
        draw_deletion(app, ui, layaway->id);
}

} // namespace tendora
