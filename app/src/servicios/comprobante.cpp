/*
 * Shows what follows a sale: a highlighted line, the summary and, if there is a receipt, its
 * preview, printing and sending by WhatsApp. show_post_sale_dialog puts the dialog into the App's
 * modal, and draw_dialog draws it in each frame until it is closed. The phone field reports
 * whether it has the focus, which decides if Enter and Esc close the dialog or only leave the
 * field.
 */
#include "servicios/comprobante.h"

#include "comun/texto.h"
#include "servicios/impresion.h"
#include "servicios/prenda.h"
#include "servicios/whatsapp.h"
#include "widgets/dialogo.h"
#include "widgets/kit.h"

namespace tendora {

namespace {

constexpr float between_lines = 3;

void draw_post_sale_highlight(Ui& ui, std::string_view text, Color ink)
{
    const FrameStyle band{
        .fill = ink.faded(.08f), .line = color::clear, .radius = 10, .pad = {12, 10}, .shadow = {}};
    framed(ui, band, [&](Ui& inside) {
        inside.column({.align = Area::center, .width = inside.avail().x}, [&](Ui& middle) {
            label(middle, text,
                  shrink_to_fit(middle, text, {.pt = 40, .semi = true, .color = ink}, middle.avail().x));
        });
    });
}

/// On one row, if need be in smaller letters; a sentence that needs more keeps its size.
TextStyle summary_style(const Ui& ui, std::string_view line)
{
    const TextStyle usual{.pt = 18};
    const TextStyle smaller = shrink_to_fit(ui, line, usual, ui.avail().x);
    // Measured again, because shrinking may stop before the line fits; a line that will wrap
    // anyway is then better read at 18 points.
    return ui.measure(line, smaller).x <= ui.avail().x ? smaller : usual;
}

void draw_receipt_on_demand(PostSaleDialog& dialog, const App& app, Ui& ui)
{
    constexpr float rest_of_dialog = 385;
    check_box(ui, "Ver ticket", dialog.show_receipt);
    if (!dialog.show_receipt)
        return;
    // What the screen leaves for the preview once the summary is taken off. On a screen 600 high
    // with two lines of 25, that is 600 - 385 - 2 * (25 + 3) = 159.
    float room = ui.context.screen().y - rest_of_dialog;
    for (const std::string& line : dialog.lines)
        room -= ui.measure(line, summary_style(ui, line), ui.avail().x).y + between_lines;
    // Never below 120, even if the room comes out negative, and never above 320; the rest of the
    // receipt is reached by scrolling.
    ui.scroll(std::clamp(room, 120.f, 320.f), [&](Ui& view) {
        view.column({.align = Area::center, .width = view.avail().x},
                    [&](Ui& middle) { draw_receipt_preview(app, middle, *dialog.receipt); });
    });
}

void draw_whatsapp_row(PostSaleDialog& dialog, const App& app, Ui& ui)
{
    const bool usable = whatsapp_phone(dialog.phone).has_value();
    ui.row([&](Ui& row) {
        label(row, "WhatsApp del cliente:");
        const FieldOptions field{.width = 150, .max_length = 16, .submits = true, .hint = "10 dígitos"};
        // Noted in each frame for draw_post_sale_dialog, which draws this row before it looks at
        // the keys.
        dialog.typing = text_field(row, dialog.phone, field).focused;
        const Response send = action_button(row, "Enviar por WhatsApp", look::secondary, 0, 44, usable);
        row.hint(send, "Abre WhatsApp con el ticket escrito; solo falta darle enviar.");
        if (send.clicked)
            dialog.browser = send_receipt_by_whatsapp(app.settings, dialog.phone, *dialog.receipt);
    });
    // No value means there is no news yet, and the earlier message stays as it is.
    if (const std::optional<bool> has_opened = dialog.browser.poll())
        dialog.no_browser = !*has_opened;
    error_text(ui, dialog.no_browser ? "No se abrió el navegador." : "");
    // An empty field gets no warning, since the number is optional; the button is merely disabled.
    if (!usable && !trim(dialog.phone).empty())
        label(ui, "Escribe el número a 10 dígitos.", {.color = color::caution});
}

/// Returns whether "Listo" was clicked.
bool draw_post_sale_buttons(const PostSaleDialog& dialog, App& app, Ui& ui)
{
    bool done = false;
    // The second column exists only with a receipt, which is what makes it right to dereference it
    // below.
    ui.columns(dialog.receipt ? 2 : 1, [&](int column, Ui& side) {
        if (column == 0)
            done = action_button(side, "Listo (Enter)", look::primary).clicked;
        else if (action_button(side, "Imprimir ticket", look::secondary).clicked)
            print_on_request(app, *dialog.receipt);
    });
    return done;
}

/// Returns whether the dialog stays open.
bool draw_post_sale_dialog(PostSaleDialog& dialog, App& app, Ui& ui)
{
    if (dialog.highlight)
        draw_post_sale_highlight(ui, dialog.highlight->first, dialog.highlight->second);
    ui.column({.gap = Vec{0, between_lines}}, [&](Ui& summary) {
        for (const std::string& line : dialog.lines)
            label_wrapped(summary, line, summary_style(summary, line));
    });
    if (dialog.receipt) {
        separator(ui);
        draw_receipt_on_demand(dialog, app, ui);
        draw_whatsapp_row(dialog, app, ui);
    }
    ui.space(8);
    // Selling on also ends the dialog, so that the next sale need not wait for "Listo".
    if (draw_post_sale_buttons(dialog, app, ui) || sells_on(app, ui))
        return false;
    if (!ui.key(Key::enter) && !ui.key(Key::esc))
        return true;
    if (dialog.typing) // the key only leaves the field
        ui.context.release_focus();
    // With the cursor in the phone field the first Enter or Esc keeps the dialog open, and the
    // next one closes it.
    return dialog.typing;
}

} // namespace

void draw_receipt_preview(const App& app, Ui& ui, const TicketDoc& receipt)
{
    // The text is laid out and the paper drawn for the same number of characters, or the lines
    // would not fit the paper.
    const int characters = app.settings.paper_chars;
    paper_preview(ui, render_ticket_text(receipt, characters), characters);
}

void show_post_sale_dialog(App& app, PostSaleDialog dialog)
{
    // Blanks around a stored number would otherwise show in the field and count towards its 16
    // characters.
    dialog.phone = std::string(trim(dialog.phone));
    app.modal = std::move(dialog);
}

bool draw_dialog(PostSaleDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, dialog.title, 580, [&](Ui& body) { return draw_post_sale_dialog(dialog, app, body); });
}

} // namespace tendora
