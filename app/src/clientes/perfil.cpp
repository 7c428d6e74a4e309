/*
 * Draws the panel beside the customer list and carries out what is clicked in it. Each drawing
 * first brings the open form in line with the stored record, then draws the fields and buttons,
 * and then acts on the click. A saved customer also gets the delete question, the customers with
 * the same phone, the credit with its layaways, and the wallet. Open questions live in
 * app.customers between drawings. An action may close the form halfway through a drawing, so the
 * form is checked again before more is drawn.
 */
#include "clientes/perfil.h"

#include "clientes/acciones.h"
#include "clientes/monedero.h"
#include "comun/fechas.h"
#include "db/clientes/creditos.h"
#include "estado/creditos.h"
#include "servicios/enlaces.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/lista.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {

namespace {

// The order must match the button table in draw_customer_form_buttons, where a column's index is
// cast to this type.
enum class FormButton { Save, Close, Delete };

void draw_customer_form_fields(Ui& ui, CustomerForm& form, bool is_admin)
{
    constexpr FormRow short_caption{.caption_width = 82}; // the longest one takes two lines
    form_row(ui, "Nombre:", short_caption, [&](Ui& cell) {
        // The flag is cleared at the first drawing for saved customers too, because the exchange
        // stands first in the condition. Only a new form then takes the focus, and only once, so
        // later drawings don't pull it back from another field.
        const Response field = text_field(cell, form.name, {.width = 300, .name = "Nombre"});
        if (std::exchange(form.just_opened, false) && form.id == 0)
            ui.context.request_focus(field.id);
    });
    form_row(ui, "Teléfono:", short_caption,
             [&](Ui& cell) { integer_field(cell, form.phone, 15, {.width = 200, .name = "Teléfono"}); });
    form_row(ui, "Dirección:", short_caption,
             [&](Ui& cell) { text_field(cell, form.address, {.width = 300, .name = "Dirección"}); });
    form_row(ui, "Notas:", short_caption,
             [&](Ui& cell) { text_field(cell, form.notes, {.width = 300, .rows = 2, .name = "Notas"}); });
    form_row(ui, "Límite de crédito:", {.note = "0 = sin límite", .caption_width = short_caption.caption_width},
             [&](Ui& cell) {
                 // Combined with the value it had, so that a cell already disabled is not enabled
                 // again for an administrator. Employees see the limit but can't change it.
                 cell.enabled = cell.enabled && is_admin;
                 money_field(cell, form.limit_text, {.width = 140, .name = "Límite de crédito"});
             });
}

// Returns the button clicked in this drawing, or nothing. Delete stands last, so leaving it out
// only takes away a column and the other indexes stay valid: column 1 is Close in both cases.
std::optional<FormButton> draw_customer_form_buttons(Ui& ui, bool may_delete)
{
    static constexpr std::pair<std::string_view, ButtonLook> buttons[]{
        {"Guardar", look::primary}, {"Cerrar", look::secondary}, {"Borrar", look::danger}};
    std::optional<FormButton> clicked;
    ui.columns(may_delete ? 3 : 2, [&](int i, Ui& column) {
        if (action_button(column, buttons[i].first, buttons[i].second).clicked)
            clicked = static_cast<FormButton>(i);
    });
    return clicked;
}

std::optional<FormButton> draw_customer_form_card(App& app, Ui& ui, CustomerForm& form, bool is_admin)
{
    // An id of 0 marks a form whose customer has not been stored yet.
    const bool is_saved = form.id != 0;
    std::optional<FormButton> clicked;
    wide_card(ui, [&](Ui& card) {
        label(card, is_saved ? "Perfil del cliente" : "Nuevo cliente", {.pt = 22, .semi = true});
        // If the lookup gives no answer the customer counts as active, so a failed read never
        // claims that someone was deleted.
        if (is_saved && !remembered(app.db, is_customer_active, form.id).value_or(true))
            caution_text(card, "Este cliente se borró o se unió a otro.");
        draw_customer_form_fields(card, form, is_admin);
        error_text(card, form.error);
        card.space(4);
        clicked = draw_customer_form_buttons(card, is_admin && is_saved);
    });
    return clicked;
}

// An employee can't delete a customer whose balance is anything but zero and gets a notice
// instead. An administrator is asked with the amount in the question. At zero the plain question
// comes for both.
void draw_customer_delete_question(App& app, Ui& ui, Cents balance, bool is_admin)
{
    bool& asking = app.customers.customer_delete_open;
    wide_card(ui, [&](Ui& card) {
        if (balance != 0 && !is_admin) {
            error_text(card, fmt::format("No se puede borrar: tiene saldo de {}.", format_money(balance)));
            asking = !action_button(card, "Entendido", look::secondary, 140).clicked;
            return;
        }
        const Answer answer = inline_question(
            card,
            balance == 0
                ? "¿Borrar este cliente? Su historial se conserva."
                : fmt::format("Este cliente tiene saldo de {}. ¿Borrarlo de todos modos? Su historial se conserva.",
                              format_money(balance)));
        // Either answer closes the question; without one it stays for the next drawing. The flag
        // is set before the deletion runs, so it can't overwrite what the deletion leaves in it.
        asking = answer == Answer::None;
        if (answer == Answer::Yes)
            delete_profile(app);
    });
}

// Needs an open form, whose name is used as it stands in the field. The customer in the form is
// the one who stays, and the other is absorbed.
void draw_merge_question(App& app, Ui& ui, const CustomerName& other)
{
    const std::string& name = app.customers.customer_form->name;
    const Answer answer = inline_question(
        ui,
        fmt::format("¿Unir {} con {}? Sus compras, créditos, apartados y monedero pasan a {}, y {} se da de baja. "
                    "No se puede deshacer.",
                    other.name, name, name, other.name),
        {.yes = "Unir clientes", .no = "Cancelar", .look = look::primary, .halves = true});
    if (answer == Answer::Yes)
        merge_into_profile(app, other);
    // Must come after the merge, because the caller passes a reference to the very value that is
    // reset here.
    if (answer != Answer::None)
        app.customers.merge_candidate.reset();
}

void draw_same_phone_card(App& app, Ui& ui, Id id)
{
    std::optional<CustomerName>& chosen = app.customers.merge_candidate;
    const std::vector<CustomerName>& candidates = look_up(app, list_same_phone_customers, id);
    // The candidate was chosen in an earlier drawing and may no longer be on the list, for
    // instance after a change of phone. The choice is then dropped, so that the question never
    // names someone who is no longer offered.
    if (chosen && std::ranges::find(candidates, *chosen) == candidates.end())
        chosen.reset();
    if (candidates.empty())
        return;
    wide_card(ui, [&](Ui& card) {
        label(card, "Mismo teléfono", {.pt = 20, .semi = true, .color = color::caution});
        if (chosen)
            return draw_merge_question(app, card, *chosen);
        label_wrapped(card, "Si es la misma persona, únelos: todo queda en este cliente.", {.color = color::muted});
        // A click only records the choice. The question replaces this list at the next drawing.
        for (const CustomerName& candidate : candidates)
            card.row([&](Ui& row) {
                row.right_side([&](Ui& end) {
                    if (small_button(end, "Unir aquí", look::secondary, 140).clicked)
                        chosen = candidate;
                });
                label_wrapped(row, candidate.name, {.semi = true});
            });
    });
}

void draw_customer_credit_row(App& app, Ui& ui, Id id, Cents balance)
{
    ui.row([&](Ui& row) {
        // The button is placed first, so that the amount gets the width left over and a long one
        // can't run into it. Zero or a negative balance shows no button, as there is nothing to
        // pay.
        row.right_side([&](Ui& end) {
            if (balance > 0 && action_button(end, "Ir a abonar", look::secondary, 130).clicked) {
                open_credit_account(app, id);
                app.credits.credit_only_debtors = false;
            }
        });
        row.column({.width = row.avail().x}, [&](Ui& rest) {
            stat_tiles(rest, {{"Saldo de crédito", balance, balance > 0 ? color::red : color::green}});
        });
    });
}

void draw_customer_layaways(App& app, Ui& ui, std::span<const Layaway> layaways)
{
    constexpr std::size_t most_shown = 20;
    const TextStyle number{.pt = 14, .semi = true, .color = color::primary};
    label(ui, "Apartados", {.semi = true});
    if (layaways.empty())
        muted_label(ui, "Sin apartados");
    const auto name = [](const Layaway& layaway) { return fmt::format("A-{}", layaway.id); };
    // The first layaway has the highest id and so the longest number. If it is A-100, the row of
    // A-99 is padded by the difference and the texts line up. An empty list has no front, hence
    // the check.
    const float widest = layaways.empty() ? 0 : ui.measure(name(layaways.front()), number).x; // the newest
    // Taking more elements than the span holds is undefined, so the count is capped by its size.
    for (const Layaway& layaway : layaways.first(std::min(layaways.size(), most_shown)))
        ui.row([&](Ui& row) {
            const Response open = link(row, name(layaway), number);
            row.space(widest - open.rect.width());
            if (open.clicked)
                open_layaway(app, layaway.customer_id, layaway.id);
            const std::string text = fmt::format( // a word stays with its amount where the line breaks
                "{} · total\u00a0{} · resta\u00a0{} · {}", day_text_to_display(layaway.created_at),
                format_money(layaway.total), format_money(layaway.remaining()), get_layaway_status_label(layaway));
            label_wrapped(row, text, {.pt = 14});
        });
    cut_note(ui, most_shown, layaways.size());
}

void draw_customer_credit_card(App& app, Ui& ui, Id id, Cents balance)
{
    wide_card(ui, [&](Ui& card) {
        draw_customer_credit_row(app, card, id, balance);
        // If the layaways can't be read, the card still shows the balance.
        if (const auto* layaways = try_look_up(app, list_layaways, "", LayawayFilter::All, id)) {
            separator(card);
            draw_customer_layaways(app, card, *layaways);
        }
    });
}

void draw_saved_customer(App& app, Ui& ui, Id id, bool is_admin)
{
    // Null when the balance can't be read. Neither the delete question nor the credit card is
    // drawn then, since both depend on the amount.
    const Cents* balance = try_look_up(app, get_customer_credit_balance, id);
    if (balance && app.customers.customer_delete_open)
        draw_customer_delete_question(app, ui, *balance, is_admin);
    // The question above may just have deleted the customer and closed the form, which leaves
    // nothing to draw the rest for.
    if (!app.customers.customer_form)
        return;
    if (is_admin)
        draw_same_phone_card(app, ui, id);
    if (balance)
        draw_customer_credit_card(app, ui, id, *balance);
    draw_customer_wallet_card(app, ui, id, is_admin);
}

} // namespace

// The caller must make sure that a form is open, because it is dereferenced without a check.
void draw_customer_profile_panel(App& app, Ui& ui)
{
    std::optional<CustomerForm>& form = app.customers.customer_form;
    const bool is_admin = get_acting_user(app).is_admin();
    // Done before the fields are drawn, so that they show the current record. Without a stored
    // record the form stays as it is.
    if (const std::optional<Customer>& stored = look_up(app, get_customer, form->id))
        follow_stored_customer(*form, *stored);

    const std::optional<FormButton> clicked = draw_customer_form_card(app, ui, *form, is_admin);
    if (clicked == FormButton::Save)
        save_profile(app);
    else if (clicked == FormButton::Close)
        form.reset();
    else if (clicked == FormButton::Delete)
        app.customers.customer_delete_open = true;
    // Looks at the form afresh: closing has emptied it, and saving a new customer may have given
    // it an id, in which case the lower part appears in this same drawing.
    if (form && form->id != 0)
        draw_saved_customer(app, ui, form->id, is_admin);
}

} // namespace tendora
