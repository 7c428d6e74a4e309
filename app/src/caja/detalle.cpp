/*
 * Draws the card of one shift's cut and the list of past cuts. The card is built from three
 * lookups (the shift, its sums and its withdrawals); from these the receipt is made once and
 * handed down together with them, so buttons, verdict, sums and preview share the same data. The
 * list draws each cut from its own stored figures and opens a card by writing the cut's id into
 * the shared state under app.cash.cut. Closing the card clears that state, and deleting is only
 * handed over to a dialog.
 */
#include "caja/detalle.h"

#include "caja/borrar_corte.h"
#include "caja/cifras.h"
#include "caja/corte.h"
#include "comun/fechas.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// Refers to the looked-up shift and sums but owns the receipt. It is made for a single drawing
// call and must not outlive the values it refers to.
struct ShiftDetail {
    const Shift& shift;
    const CashSummary& summary;
    TicketDoc receipt;
};

// A shift without a closing time gives empty text, so the captions built from it need no check of
// their own.
std::string closing_time(const Shift& shift)
{
    return shift.closed_at ? timestamp_to_display(*shift.closed_at) : "";
}

void draw_detail_buttons(App& app, Ui& ui, const Shift& shift, const TicketDoc& receipt)
{
    // The three wide buttons take 200 + 170 + 120 = 490, which leaves 20 of the 510 for the gaps
    // between them. Below that the last two shrink to 140 and 90, and the row may wrap.
    const bool roomy = ui.avail().x >= 510;
    ui.row({.wrap = true}, [&](Ui& row) {
        if (action_button(row, icon_text(row, icon::print, "Reimprimir ticket"), look::secondary, 200).clicked)
            print_on_request(app, receipt);
        // The role is tested first, so for anybody else the button is not even drawn. A click only
        // opens the dialog with this shift; nothing is deleted here.
        if (get_acting_user(app).is_admin() &&
            action_button(row, "Borrar corte", look::danger, roomy ? 170 : 140).clicked)
            app.modal = DeleteCutDialog{.cut = shift};
        if (action_button(row, "Cerrar", look::secondary, roomy ? 120 : 90).clicked) {
            // Either of the two can ask for a card, so both are cleared; with only one reset, the
            // other could keep a card on screen.
            app.cash.cut.closed_shift_to_show.reset();
            app.cash.cut.past_cut_to_show.reset();
        }
    });
}

/// The figures as they were at the cut.
void draw_cut_result(Ui& ui, const Shift& shift, const CashSummary& summary)
{
    // A shift stored without a count is shown as if nothing had been counted.
    const Cents counted = shift.counted_cash.value_or(0);
    // The amount stored with the shift goes before the one worked out from the sums, so the
    // verdict stays what it was at the cut. The sums only fill in when none was stored.
    const Cents expected = shift.expected_cash.value_or(expected_cash(summary));
    const Cents difference = counted - expected;
    label_wrapped(ui, format_cut_difference(difference),
                  {.pt = 30, .semi = true, .color = cut_difference_color(difference)});
    const std::string cash =
        fmt::format("Contado {} · Debía haber {}", format_money(counted), format_money(expected));
    const std::string others = fmt::format("Tarjeta {} · Transferencia {}", format_money(card_total(summary)),
                                           format_money(transfer_total(summary)));
    // Both texts are measured as one line at 18 pt. If that is wider than the room there is, they
    // are drawn at 16 pt, and the same style is used for splitting and for drawing so that the two
    // agree.
    const bool roomy = ui.measure(fmt::format("{} · {}", cash, others), {.pt = 18}).x <= ui.avail().x;
    const TextStyle amounts{.pt = roomy ? 18.f : 16.f};
    label_wrapped(ui, in_whole_parts(ui, cash, others, amounts), amounts);
    label_wrapped(
        ui, fmt::format("Efectivo obtenido (sin el dinero inicial): {}", format_money(obtained_cash(summary))));
    // Without a fondo the whole count is handed over, and both lines are left out. With $720.00
    // counted and $350.00 left, $370.00 is handed over.
    if (shift.fondo_left > 0) {
        const std::string left = "Fondo que se queda en caja: " + format_money(shift.fondo_left);
        const std::string taken = "Efectivo que se entrega: " + format_money(counted - shift.fondo_left);
        const TextStyle style{.pt = 18, .semi = true};
        label_wrapped(ui, in_whole_parts(ui, left, taken, style), style);
    }
    if (!shift.recounts.empty())
        label_wrapped(ui, "Se volvió a contar. Conteos antes: " + join_money(shift.recounts),
                      {.color = color::caution});
}

void draw_detail_body(App& app, Ui& ui, const ShiftDetail& detail)
{
    // These names are bound to the members without copying. The one receipt serves both the
    // reprint button and the preview, so the paper matches what is on screen.
    const auto& [shift, summary, receipt] = detail;
    label_wrapped(
        ui,
        fmt::format("Corte del turno {} · cerró {} · {}", shift.id, shift.closer.value_or(""), closing_time(shift)),
        {.pt = 22, .semi = true});
    draw_detail_buttons(app, ui, shift, receipt);
    draw_cut_result(ui, shift, summary);
    separator(ui);
    constexpr float least_sums = 300;
    constexpr float between = 24;
    const float paper = paper_preview_width(ui, app.settings.paper_chars);
    const auto draw_receipt = [&](Ui& part) {
        label(part, "Ticket del corte", {.semi = true});
        draw_receipt_preview(app, part, receipt);
    };
    // The halves are equally wide, so each must hold the wider of the sums and the paper. With a
    // paper of 280 the limit is 2 × 300 + 24 = 624; below it the receipt goes under the sums.
    if (ui.avail().x < 2 * std::max(least_sums, paper) + between) {
        draw_cash_breakdown(ui, summary);
        ui.space(8);
        draw_receipt(ui);
        return;
    }
    ui.columns(
        2, [&](int column, Ui& half) { column == 0 ? draw_cash_breakdown(half, summary) : draw_receipt(half); },
        between);
}

// Each section lists its parts and ends with a total that comes from a shared helper, not from
// adding the lines drawn here. A new line in a section therefore has to be counted in its helper
// too, or the column no longer adds up on screen.
void draw_sums(Ui& ui, const CashSummary& sums)
{
    const auto heading = [&](std::string_view text, Color color = color::primary) {
        ui.space(6);
        label(ui, text, {.semi = true, .color = color});
    };
    const auto line = [&](std::string_view caption, Cents amount) {
        value_line(ui, caption, format_money(amount));
    };
    // For sums that many shifts do not have: zero leaves the line out, while the lines drawn with
    // `line` appear at zero as well.
    const auto line_if_any = [&](std::string_view caption, Cents amount) {
        if (amount > 0)
            line(caption, amount);
    };
    const auto total = [&](std::string_view caption, Cents amount) {
        value_line(ui, caption, format_money(amount), {.pt = 20, .semi = true});
    };

    label(ui, "Detalle del turno", {.semi = true});
    heading("EFECTIVO");
    line("Dinero inicial", sums.opening_cash);
    line("+ Ventas en efectivo", sums.sales_cash);
    line("+ Abonos a crédito en efectivo", sums.credit_payments_cash);
    line("+ Apartados en efectivo", sums.layaway_payments_cash);
    line_if_any("+ Ingresos de efectivo", sums.deposits);
    line("− Retiros", sums.withdrawals);
    line_if_any("− Devoluciones de apartados", sums.layaway_refunds);
    line_if_any("− Cancelaciones devueltas en efectivo", sums.cancellations_cash);
    total("= Efectivo que debe haber", expected_cash(sums));

    heading("TARJETA");
    line("Ventas con tarjeta", sums.sales_card);
    line("Abonos a crédito con tarjeta", sums.credit_payments_card);
    line("Apartados con tarjeta", sums.layaway_payments_card);
    line_if_any("− Cancelaciones a tarjeta", sums.cancellations_card);
    total("= Total en tarjeta", card_total(sums));

    heading("TRANSFERENCIA");
    line("Ventas por transferencia", sums.sales_transfer);
    line("Abonos a crédito por transferencia", sums.credit_payments_transfer);
    line("Apartados por transferencia", sums.layaway_payments_transfer);
    line_if_any("− Cancelaciones por transferencia", sums.cancellations_transfer);
    total("= Total por transferencia", transfer_total(sums));

    heading("OTROS", color::muted);
    value_line(ui, "Ventas de contado",
               fmt::format("{} venta(s) · {}", sums.cash_sales_count, format_money(sums.cash_sales_total)));
    line("Descuentos dados", sums.discounts);
    // One amount for the three ways of paying back: $50.00 in cash and $30.00 to a card show as
    // $80.00. The sections above subtract each part separately.
    value_line(
        ui, "Cancelaciones",
        fmt::format("{} · {}", sums.cancelled_count,
                    format_money(sums.cancellations_cash + sums.cancellations_card + sums.cancellations_transfer)));
    line("Crédito otorgado", sums.credit_sales_total);
}

// The verdict goes beside the buttons when it fits there and otherwise on a line of its own under
// the row, so it is drawn exactly once.
void draw_past_cut(App& app, Ui& ui, const Shift& cut)
{
    // No sums are at hand in the list, so a missing figure counts as zero here.
    const Cents difference = cut.counted_cash.value_or(0) - cut.expected_cash.value_or(0);
    const std::string result = format_cut_difference(difference);
    const TextStyle style{.pt = 15,
                          .color = difference > cut_tolerance ? color::dark : cut_difference_color(difference)};
    const bool roomy = ui.avail().x >= 340;
    bool fits_beside_buttons = true;
    ui.row([&](Ui& row) {
        // The buttons are placed before the text, so that the text is measured against the room
        // they leave.
        row.right_side([&](Ui& end) {
            if (small_button(end, "Borrar", look::light_danger, roomy ? 96 : 0).clicked)
                app.modal = DeleteCutDialog{.cut = cut};
            if (small_button(end, "Ver", look::secondary, roomy ? 80 : 0).clicked)
                app.cash.cut.past_cut_to_show = cut.id;
        });
        row.column({.gap = Vec{8, 2}}, [&](Ui& text) {
            label(text, closing_time(cut), {.pt = roomy ? 17.f : 15.f});
            text.row({.wrap = true, .gap = Vec{8, 0}}, [&](Ui& line) {
                // Measured before the name is drawn, so against the whole line. As the row wraps,
                // a verdict that fits alone but not after the name moves to the next line instead
                // of under the buttons.
                fits_beside_buttons = line.measure(result, style).x <= line.avail().x;
                label(line, cut.closer.value_or(""), {.pt = 15, .color = color::muted});
                if (fits_beside_buttons)
                    label(line, result, style);
            });
        });
    });
    if (!fits_beside_buttons) // its amount is what matters
        label_wrapped(ui, result, style);
}

} // namespace

void draw_shift_detail(App& app, Ui& ui, Id shift_id)
{
    const auto& shift = look_up(app, get_shift, shift_id);
    if (!shift) {
        // Both requests are dropped, or the same failing lookup would be repeated at the next
        // drawing.
        app.cash.cut.closed_shift_to_show.reset();
        app.cash.cut.past_cut_to_show.reset();
        return;
    }
    const auto* summary = try_look_up(app, get_shift_summary, shift_id);
    const auto* withdrawals = try_look_up(app, list_shift_withdrawals, shift_id);
    // Here the request is kept: nothing is drawn this time, and the card can still appear at a
    // later drawing once both lookups give a result.
    if (!summary || !withdrawals)
        return;
    wide_card(ui, [&](Ui& card) {
        draw_detail_body(app, card, {*shift, *summary, build_cut_receipt(app, *shift, *summary, *withdrawals)});
    });
}

void draw_cash_breakdown(Ui& ui, const CashSummary& summary)
{
    constexpr float widest = 460; // or the eye loses the line
    ui.column({.max_width = widest, .gap = Vec{10, 4}}, [&](Ui& sums) { draw_sums(sums, summary); });
}

// `cuts` holds the rows to draw and `count` the number given to the note at the end of the list.
// It must not be negative, because the cast to an unsigned type would turn -1 into a huge number.
void draw_past_cuts(App& app, Ui& ui, std::span<const Shift> cuts, std::int64_t count)
{
    section_heading(ui, "Cortes anteriores");
    if (cuts.empty()) {
        empty_note(ui, "Todavía no hay cortes.");
        return;
    }
    // Takes all the height that is left, so nothing can follow the list below it.
    ui.scroll(ui.avail().y, [&](Ui& list) {
        list.gap.y = 2;
        bool striped = false;
        for (const Shift& cut : cuts) {
            list.column({.pad = {8, 8}, .width = list.avail().x}, [&](Ui& line) {
                // The background is filled before the row is drawn, or it would cover the text.
                // The first row is plain and every second one is striped.
                if (striped)
                    line.fill(line.outline(), color::panel, 8);
                draw_past_cut(app, line, cut);
            });
            striped = !striped;
        }
        cut_note(list, cuts.size(), static_cast<std::size_t>(count));
    });
}

} // namespace tendora
