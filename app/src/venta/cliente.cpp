/*
 * Lets a dialog choose the customer it is for, by search, from the sale or by making a new one.
 * `CustomerPicker` carries the state between passes: a valid `selected` shows the chosen customer,
 * otherwise `creating` decides between the form and the search. `draw_total_and_customer` returns
 * the customer or null, so the caller can hold back the rest of its dialog until somebody is
 * chosen. Clicks change the picker while it is being drawn, so their effect mostly shows on the
 * next pass.
 */
#include "venta/cliente.h"

#include "comun/telefono.h"
#include "comun/texto.h"
#include "estado/venta.h"
#include "servicios/lectura.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "venta/precio.h"
#include "widgets/campos.h"
#include "widgets/fichas.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"
#include "widgets/tabla.h"

#include <algorithm>

namespace tendora {

namespace {

void draw_chosen_customer(CustomerPicker& picker, Ui& ui, const Customer& customer)
{
    ui.row([&](Ui& row) {
        // The button is drawn before the name, so that the width left in the row is known when the
        // name is fitted.
        row.right_side([&](Ui& end) {
            // The customer is still returned for this pass; the search takes over on the next one.
            if (action_button(end, "Cambiar cliente", look::secondary, 160).clicked)
                picker.selected.reset();
        });
        row.column({.width = row.avail().x, .gap = Vec{0, 0}}, [&](Ui& who) {
            label_wrapped(who, customer.name,
                          shrink_to_fit(who, customer.name, {.pt = 22, .semi = true}, who.avail().x, 18));
            if (!customer.phone.empty())
                muted_label(who, "Tel. " + format_phone(customer.phone));
        });
    });
}

void draw_customer_search(CustomerPicker& picker, const App& app, Ui& ui)
{
    ui.row([&](Ui& row) {
        label(row, "Buscar cliente:");
        // Doubles as the mark for an administrator: it is 0 for others, who get the full width for
        // the field and no button.
        const float for_button = get_acting_user(app).is_admin() ? 170 + row.gap.x : 0;
        const FieldOptions field{.width = row.avail().x - for_button, .focus = true, .name = "Buscar cliente"};
        if (text_field(row, picker.search, field).changed)
            scan_watch(ui.context).caught = false;
        if (for_button > 0 && action_button(row, "+ Nuevo cliente", look::secondary).clicked) {
            picker.creating = true;
            // What was searched in vain becomes the first draft of the name.
            picker.new_name = picker.search;
        }
    });
}

/// Always equally high, so that the window stands still while a name is typed.
void draw_customer_results(CustomerPicker& picker, App& app, Ui& ui)
{
    constexpr float height = 190;
    constexpr std::size_t most = 40;
    // One more than is shown is asked for: 41 rows tell that there are more than 40, without
    // counting them all.
    const std::vector<CustomerRow>& found =
        look_up(app, list_customers, picker.search, std::int64_t{most + 1}, false);
    // Text counts as a garment's code only when no customer matches and it cannot be a phone
    // number, so a real search is not taken for a scan.
    const bool is_code = found.empty() && classify_phone_entry(picker.search) == PhoneClass::None &&
                         is_garment_code(app, picker.search);
    // Enter after such a code empties the field, so the next search does not begin with its
    // digits. `caught` stays set until the field is changed again.
    if (is_code && ui.key(Key::enter)) {
        picker.search.clear();
        scan_watch(ui.context).caught = true;
    }
    ui.column({.width = ui.avail().x, .height = height}, [&](Ui& place) {
        if (found.empty())
            return empty_note(place, "Sin clientes.");
        constexpr float note_height = 30;
        const bool are_more = found.size() > most;
        // With the note, the list gets 160 of the 190, and the whole keeps its height.
        place.scroll(are_more ? height - note_height : height, [&](Ui& list) {
            list.gap.y = 2;
            show_from_top(list, picker.search);
            for (const CustomerRow& row : std::span(found).first(std::min(found.size(), most)))
                if (pick_row(list, row.name, format_phone(row.phone), "saldo " + format_money(row.balance)).clicked)
                    picker.selected = row.id;
        });
        if (are_more)
            muted_label(place, "Hay más clientes: escribe más del nombre.");
    });
}

void save_new_customer(CustomerPicker& picker, App& app)
{
    // Checked before anything is written; the form stays open with the error, and the typed name
    // and phone remain.
    if (!is_customer_name(app, picker.new_name)) {
        picker.error = "Escribe el nombre del cliente.";
        return;
    }
    const Result<Id> id =
        save_customer(app.db, get_acting_user(app), {.name = picker.new_name, .phone = picker.new_phone});
    // Replacing the whole picker also closes the form and clears its fields and the error. The
    // search is carried over, for a later change of customer.
    if (id)
        picker = {.selected = *id, .search = picker.search};
    else
        picker.error = display_app_error(id.error());
}

void draw_new_customer_form(CustomerPicker& picker, App& app, Ui& ui)
{
    constexpr float width = 280;
    label(ui, "Nuevo cliente", {.semi = true});
    form_row(ui, "Nombre:", [&](Ui& cell) {
        text_field(cell, picker.new_name, {.width = width, .pt = 20, .focus = true, .name = "Nombre"});
    });
    form_row(ui, "Teléfono:", [&](Ui& cell) {
        phone_field(cell, picker.new_phone, {.width = width, .name = "Teléfono"});
    });
    ui.row([&](Ui& row) {
        if (action_button(row, "Guardar cliente", look::primary, 180).clicked)
            save_new_customer(picker, app);
        if (action_button(row, "Regresar", look::secondary, 120).clicked)
            picker.creating = false;
    });
}

// Returns null while nobody is chosen. The customer belongs to the lookup and not to the picker,
// so use the pointer within the pass and copy what must last longer.
const Customer* show_customer_picker(CustomerPicker& picker, App& app, Ui& ui)
{
    // One who was deleted or merged away is still found by id, but no list would show their debt.
    if (picker.selected && look_up(app, is_customer_active, *picker.selected))
        if (const std::optional<Customer>& chosen = look_up(app, get_customer, *picker.selected)) {
            draw_chosen_customer(picker, ui, *chosen);
            return &*chosen;
        }
    // Reached with a selection only if it failed the checks above; dropping it brings the search
    // back.
    picker.selected.reset();
    if (picker.creating) {
        ui.column([&](Ui& form) { draw_new_customer_form(picker, app, form); });
    } else {
        draw_customer_search(picker, app, ui);
        draw_customer_results(picker, app, ui);
    }
    error_text(ui, picker.error);
    return nullptr;
}

} // namespace

CustomerPicker new_customer_picker(const App& app)
{
    // Someone already on the sale is chosen from the start; only the id is taken, and the details
    // are looked up when drawn.
    const std::optional<WalletSummary>& customer = app.sale.sale_customer;
    return {.selected = customer ? std::optional(customer->customer_id) : std::nullopt};
}

bool is_customer_name(App& app, std::string_view text)
{
    // A name needs at least one letter and must not read as a garment's code or a price, which
    // could have landed in the field by mistake. "250" fails for want of a letter.
    bool has_letter = false;
    for (std::size_t position = 0; position < text.size();)
        has_letter |= is_letter(next_character(text, position));
    return has_letter && !is_garment_code(app, text) && !parse_free_price(text);
}

const Customer* draw_total_and_customer(CustomerPicker& picker, App& app, Ui& ui, std::string_view total)
{
    label(ui, total, {.pt = 26, .semi = true, .color = color::primary});
    separator(ui);
    return show_customer_picker(picker, app, ui);
}

} // namespace tendora
