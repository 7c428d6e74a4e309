/*
 * Draws the form for buying a bale, the debts to suppliers with their instalments, and a table of
 * recent bales. Everything is redrawn in each pass, so what must last between passes lives in
 * app.payments: pack_form for the purchase and instalment_form for at most one debt being paid.
 * Amounts stay there as typed text and are parsed anew for the hints and again on saving. A click
 * is noted while drawing and acted on once the fields have been drawn; a failed save leaves its
 * form as it was, to be corrected.
 */
#include "pagos/pacas.h"

#include "comun/nomina.h"
#include "comun/origen_dinero.h"
#include "comun/texto.h"
#include "db/pagos/pacas.h"
#include "db/reportes/pacas.h"
#include "estado/pagos.h"
#include "estado/seguir.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/origen_dinero.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {
namespace {

constexpr TextStyle remark{.pt = 15, .color = color::muted};

// -- a new bale

struct TypedPack {
    // Empty when the text gives no amount, as a blank field does.
    std::optional<Cents> price;
    // Equals the price when the field is blank, so it is empty with a price present only if
    // something unreadable was typed.
    std::optional<Cents> paid;
    // 0 stands for not counted, and no average is shown then.
    std::int64_t pieces = 0;
};

// Saving and the live hints read the form through this one function, so they agree on what a blank
// field means; they differ in how parse_money treats a decimal comma.
TypedPack read_pack_form(const PackForm& form, DecimalComma comma)
{
    const std::optional<Cents> price = parse_money(form.price_text, comma);
    // Blank copies the price: with 1200 and nothing typed here, 1200 is paid and no debt is left.
    // Trimming makes a field of mere spaces count as blank too.
    return {.price = price,
            .paid = trim(form.paid_text).empty() ? price : parse_money(form.paid_text, comma),
            .pieces = parse_signed_int(trim(form.pieces_text)).value_or(0)};
}

// Each refusal returns before the form is touched, so the typed texts survive the error.
void save_pack(App& app, PackForm& form)
{
    const auto [price, paid, pieces] = read_pack_form(form, DecimalComma::Refused);
    // Must come before the check of what was paid: on an empty form both are missing, since a
    // blank payment copies the missing price, and the price is what has to be asked for.
    if (!price)
        return set_status_error(app, "Escribe el precio total de la paca.");
    if (!paid)
        return set_status_error(app, "Lo pagado hoy no es válido.");
    // No chosen day means today, taken at the moment of saving and not when the form was first
    // shown.
    const PackPurchase purchase{.day = to_stored_day(form.day.value_or(local_today())),
                                .price = *price,
                                .paid = *paid,
                                .note = form.note,
                                .supplier = form.supplier,
                                .pieces = pieces,
                                .source = form.source};
    if (const auto bought = buy_pack_from_supplier(app.db, get_acting_user(app), purchase); !bought)
        return set_status_error(app, display_app_error(bought.error()));
    // Both amounts are present by now, so comparing the optionals compares their values. With 1200
    // and 500 the message adds a debt of $700.00; paid in full, it adds nothing.
    set_status(app,
               fmt::format("Paca de {} guardada.{}", format_money(*price),
                           paid < price ? fmt::format(" Queda a deber {}.", format_money(*price - *paid)) : ""));
    // Day and source are kept so that several bales of one purchase can be noted in a row; the
    // other fields go back to their defaults. The right side is built whole before the assignment,
    // so it still reads the old values.
    form = {.day = form.day, .source = form.source};
}

/// Returns the field in which a number is being typed.
std::optional<Rect> draw_pack_form(Ui& ui, PackForm& form)
{
    std::optional<Rect> typed;
    // Used for the three number fields, whose texts make the hints below the form come and go.
    const auto watch = [&](const Response& field) {
        if (field.focused)
            typed = field.rect;
    };
    form_row(ui, "Fecha:", [&](Ui& cell) {
        // The picker works on a copy. Today is stored as no day at all, so a form left open past
        // midnight moves on to the new date, while any other chosen day stays fixed.
        if (std::optional day = form.day.value_or(local_today()); date_picker_button(cell, "pg_paca_dia", day, 200))
            form.day = day == local_today() ? std::nullopt : day;
    });
    form_row(ui, "Precio total:", [&](Ui& cell) {
        watch(money_field(cell, form.price_text, {.width = 180, .name = "Precio total"}));
    });
    form_row(ui, "Pagado hoy:", {.note = "En blanco: pagada completa"},
             [&](Ui& cell) { watch(money_field(cell, form.paid_text, {.width = 180, .name = "Pagado hoy"})); });
    form_row(ui, "Proveedor:", [&](Ui& cell) {
        text_field(cell, form.supplier, {.width = 260, .max_length = 60, .hint = "Opcional", .name = "Proveedor"});
    });
    form_row(ui, "Piezas:", {.note = "Opcional: solo si las contó"}, [&](Ui& cell) {
        watch(integer_field(cell, form.pieces_text, 5, {.width = 100, .select_all = true, .name = "Piezas"}));
    });
    form_row(ui, "Sale de:", [&](Ui& cell) { money_source_selector(cell, form.source); });
    form_row(ui, "Nota:", [&](Ui& cell) {
        text_field(cell, form.note,
                   {.width = 260, .max_length = 80, .hint = "Ej. paca de chamarras", .name = "Nota"});
    });
    return typed;
}

// Runs in every pass on the half-typed texts, so missing amounts are normal here and just leave
// their hints out.
void draw_pack_hints(Ui& ui, const PackForm& form)
{
    const auto [price, paid, pieces] = read_pack_form(form, DecimalComma::Ignored);
    if (price && paid && paid > price)
        label_wrapped(ui, "Lo pagado es mayor al precio total.", {.color = color::red});
    // Testing that both exist is needed: an empty optional compares as less than any value, so an
    // unreadable payment would pass as a debt and then be dereferenced.
    if (price && paid && paid < price)
        caution_text(ui, "Queda a deber al proveedor: " + format_money(*price - *paid));
    // Requiring at least one piece also keeps the division from zero. Example: 1200 over 37 pieces
    // gives $32.43.
    if (price && pieces > 0)
        label_wrapped(
            ui,
            fmt::format("En promedio, cada pieza le costó {}. No hace falta ponerle precio a cada prenda: "
                        "se venden como siempre en la caja.",
                        format_money(divide_nearest(*price, pieces))),
            remark);
    if (form.source == drawer_source)
        label_wrapped(ui, "Lo pagado se registra como retiro de la caja del turno abierto.", remark);
}

// Fields, hints and button are drawn in this order, so each hint moves the button down; the card
// then scrolls to keep the button in view together with the number being typed.
void draw_pack_form_card(App& app, Ui& ui)
{
    wide_card(ui, [&](Ui& card) {
        PackForm& form = app.payments.pack_form;
        section_heading(card, "Anotar una paca comprada");
        const std::optional<Rect> typed = draw_pack_form(card, form);
        Response save;
        bool has_hints = false;
        card.column([&](Ui& end) {
            draw_pack_hints(end, form);
            save = action_button(end, "Guardar paca", look::primary, 200);
            // Found from the layout: the button starts below the top of its column only if a hint
            // was drawn above it.
            has_hints = save.rect.min.y > end.bounds().min.y;
        });
        // The key is the button's offset within the card, which changes when a hint appears or
        // goes but not when the page scrolls. The drawer hint can stand on an untouched form,
        // hence the test for a price. Without a focused field the rectangle is the button's alone.
        if (has_hints && !form.price_text.empty()) // each that appears pushes it down
            card.reveal_when_new(save.rect.united(typed.value_or(save.rect)),
                                 std::to_string(save.rect.min.y - card.bounds().min.y));
        // Comes last because a successful save empties the form that the fields and hints above
        // have just read.
        if (save.clicked)
            save_pack(app, form);
    });
}

// -- debts

std::string_view shown_supplier(const Pack& pack)
{
    // The explicit string_view makes both branches views. With a bare literal the expression would
    // build a temporary string, and the returned view would outlive it. The result is valid as
    // long as the pack is.
    return pack.supplier.empty() ? std::string_view("Sin proveedor") : pack.supplier;
}

// Needs instalment_form to be set; it is closed here only after the payment went through.
void save_instalment(App& app, const Pack& pack)
{
    const InstalmentForm& form = *app.payments.instalment_form;
    const std::optional<Cents> amount = parse_money(form.amount_text);
    if (!amount)
        return set_status_error(app, "Escribe cuánto se abona.");
    if (const auto paid = pay_pack_instalment(app.db, get_acting_user(app), pack.id, *amount, form.source); !paid)
        return set_status_error(app, display_app_error(paid.error()));
    // The pack still carries the debt as it was read before this payment, so the rest is worked
    // out here: 700 owed less 200 paid leaves 500. At zero the bale is reported as settled.
    if (const Cents rest = pack.owed - *amount; rest > 0)
        set_status(app,
                   fmt::format("Abono de {} registrado. Resta {}.", format_money(*amount), format_money(rest)));
    else
        set_status(app, fmt::format("Paca de {} liquidada.", shown_supplier(pack)));
    app.payments.instalment_form.reset();
}

void draw_instalment_form(App& app, Ui& ui, const Pack& pack)
{
    InstalmentForm& form = *app.payments.instalment_form;
    // The exchange yields the debt seen in the last pass and stores the present one, so
    // follow_amount gets both, and a debt that changed meanwhile shows up as a difference in a
    // single pass.
    follow_amount(form.amount_text, std::exchange(form.owed, pack.owed), pack.owed);
    Answer answer = Answer::None;
    const Rect place = ui.column({.width = ui.avail().x}, [&](Ui& rows) {
        form_row(rows, "Abono:", [&](Ui& cell) {
            money_field(cell, form.amount_text, {.width = 160, .select_all = true, .name = "Abono"});
        });
        form_row(rows, "Sale de:", [&](Ui& cell) { money_source_selector(cell, form.source); });
        answer = form_buttons(rows, "Registrar abono", 200, "Cancelar", 120);
    });
    ui.reveal_when_new(place, "abono");
    // Either answer may destroy the form that the reference above points to, so nothing may use it
    // from here on.
    if (answer == Answer::Yes)
        save_instalment(app, pack);
    if (answer == Answer::No)
        app.payments.instalment_form.reset();
}

void draw_owed_pack(App& app, Ui& ui, const Pack& pack)
{
    std::optional<InstalmentForm>& form = app.payments.instalment_form;
    // Settled before the button is drawn: a click on "Abonar" opens the form in the next pass. As
    // there is a single instalment form, opening it for one bale closes it for another.
    const bool paying = form && form->pack_id == pack.id;
    ui.row([&](Ui& row) {
        // The right side goes first, so that the width left for the supplier's column is known.
        row.right_side([&](Ui& end) {
            if (!paying && action_button(end, "Abonar", look::secondary, 120).clicked)
                form = InstalmentForm{
                    .pack_id = pack.id, .owed = pack.owed, .amount_text = format_cents_plain(pack.owed)};
            label(end, format_money(pack.owed), {.semi = true, .color = color::caution, .whole = true});
        });
        row.column({.width = row.avail().x, .gap = Vec{0, 0}}, [&](Ui& info) {
            label_wrapped(info, shown_supplier(pack), {.semi = true});
            label_wrapped(
                info,
                in_whole_parts(info, day_text_to_display(pack.day), "precio " + format_money(pack.amount), remark),
                remark);
        });
    });
    if (paying)
        draw_instalment_form(app, ui, pack);
}

void draw_owed_packs_card(App& app, Ui& ui, std::span<const Pack> owed)
{
    if (owed.empty())
        return;
    Cents total = 0;
    for (const Pack& pack : owed)
        total = add_money(total, pack.owed);
    wide_card(ui, [&](Ui& card) {
        value_line(card, "Se debe a proveedores", format_money(total),
                   {.pt = 20, .semi = true, .color = color::caution}, {.pt = 20, .semi = true});
        for (const Pack& pack : owed) {
            separator(card);
            // Keyed by the bale and not by its position, since the list shrinks when one is paid
            // off.
            card.column({.width = card.avail().x, .key = static_cast<std::uint64_t>(pack.id)},
                        [&](Ui& place) { draw_owed_pack(app, place, pack); });
        }
    });
}

// -- the last months

void draw_recent_pack_row(Ui& row, const Pack& pack)
{
    // A name of 16 characters is shown whole; one of 17 is cut to 15 plus the ellipsis, 16 again.
    // The cells in this function must follow the order of the columns in draw_recent_packs_card.
    constexpr std::size_t longest_name = 16;
    label(row, day_text_to_display(pack.day));
    hover_text(row, label(row, format_money(pack.amount), {.semi = true}).rect,
               fmt::format("{} · {}", get_money_source_label(pack.source), pack.note));
    if (pack.owed > 0)
        label(row, format_money(pack.owed), {.color = color::caution});
    else
        muted_label(row, "—");
    label(row, pack.pieces > 0 ? std::to_string(pack.pieces) : "—");
    label(row, pack.pieces > 0 ? format_money(divide_nearest(pack.amount, pack.pieces)) : "—");
    // Without a supplier the note tells the bales apart. Both branches are strings of the pack, so
    // the reference binds to one of them without a copy.
    const std::string& name = pack.supplier.empty() ? pack.note : pack.supplier;
    const bool is_long = count_characters(name) > longest_name;
    const Rect cell = label(row, is_long ? first_characters(name, longest_name - 1) + "…" : name).rect;
    if (!name.empty())
        hover_text(row, cell, name);
}

void draw_recent_packs_card(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{{"Fecha", TableColumn::whole},     {"Precio", TableColumn::amount},
                                           {"Debe", TableColumn::amount},     {"Piezas", TableColumn::amount},
                                           {"Promedio", TableColumn::amount}, {"Proveedor"}};
    const Date today = local_today();
    // 62 days is the longest that two neighbouring months can be, so both previous months are
    // covered in full. In March 2026 the list starts on 2025-12-29, in September on July 1.
    const std::string since = to_stored_day(add_days({today.year, today.month, 1}, -62));
    const std::vector<Pack>* packs = try_look_up(app, list_packs, get_acting_user(app), since, "9999-12-31");
    // A failed read draws no card at all; an empty one would claim that there are no bales.
    if (!packs)
        return;
    wide_card(ui, [&](Ui& card) {
        section_heading(card, "Pacas recientes");
        if (packs->empty())
            return muted_label(card, "Ninguna todavía.");
        data_table(card, {.columns = columns, .rows = packs->size()},
                   [&](Ui& row, std::size_t i) { draw_recent_pack_row(row, (*packs)[i]); });
        label_wrapped(card, "Para borrar una paca, en Reportes → Ganancia.", remark);
    });
}

} // namespace

void draw_packs(App& app, Ui& ui)
{
    // In half of a small window the table's six columns have no room: there it goes below both.
    constexpr float narrowest_table = 540;
    const bool table_fits_beside = ui.avail().x >= 2 * narrowest_table;
    const std::vector<Pack>& owed = look_up(app, list_owed_packs);
    // The recent bales are drawn either here or below both halves, by the same flag, never twice.
    const auto draw_right = [&](Ui& right) {
        draw_owed_packs_card(app, right, owed);
        if (table_fits_beside)
            draw_recent_packs_card(app, right);
    };
    side_by_side(ui, [&](Ui& left) { draw_pack_form_card(app, left); }, draw_right);
    if (!table_fits_beside)
        draw_recent_packs_card(app, ui);
}

} // namespace tendora
