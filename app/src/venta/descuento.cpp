/*
 * Gives a discount on the whole ticket or on one line, as a percentage or an amount. The window
 * never edits the ticket while it is being filled in: each frame builds a Proposal on a copy of
 * the cart, which serves the preview, the approval check and finally the ticket itself. Discounts
 * over the configured share need an admin, by NIP at the till or by permission from a phone. Both
 * ways end in give_discount, which saves an undo step before it replaces the cart.
 */
#include "venta/descuento.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"
#include "estado/venta.h"
#include "servicios/lectura.h"
#include "servicios/permiso.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "venta/carrito.h"
#include "venta/entrada.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"

#include <fmt/format.h>

namespace tendora {

namespace {

/// What the dialog would do to the ticket.
struct Proposal {
    Cents base = 0;              ///< what the discount is taken from
    std::optional<Cents> amount; ///< none: unreadable
    Cart cart;                   ///< with it
    bool needs_approval = false;

    // A discount equal to the base is allowed and brings it down to zero. Cart and approval flag
    // mean something only when this is true.
    bool valid() const { return amount && *amount <= base; }
};

std::optional<Cents> read_discount(const DiscountDialog& dialog, Cents base)
{
    if (!dialog.percent)
        return parse_optional_money(dialog.value, DecimalComma::Ignored);
    const std::optional<std::int64_t> percent = parse_signed_int(trim(dialog.value));
    // Only whole percentages from 0 to 100 count; 10 on a base of $120.00 gives $12.00. Anything
    // else is unreadable, not zero.
    return percent && *percent >= 0 && *percent <= 100 ? std::optional(rounded_percent(base, *percent))
                                                       : std::nullopt;
}

Proposal propose_discount(const DiscountDialog& dialog, const App& app)
{
    Proposal proposal{.cart = app.sale.cart};
    std::vector<SaleItem>& items = proposal.cart.items;
    // Target 0 is the whole ticket and target n is line n, at index n − 1. A target past the last
    // line falls back to the whole ticket instead of reading outside the list.
    SaleItem* const line =
        dialog.target >= 1 && dialog.target <= items.size() ? &items[dialog.target - 1] : nullptr;
    proposal.base = line ? line_gross(*line) : lines_amount(items);
    proposal.amount = read_discount(dialog, proposal.base);
    // Leaves the copy without the new discount and needs_approval false, so callers must look at
    // valid() before they use either.
    if (!proposal.valid())
        return proposal;
    (line ? line->discount : proposal.cart.discount) = *proposal.amount;
    if (line)
        line->undiscounted = 0;
    // Has to come before the totals, so that the limit check and the preview see the discounts as
    // they would stand.
    clamp_discounts(proposal.cart);
    const CartTotal total = cart_total(proposal.cart);
    // Measured over all discounts of the ticket against its gross, not over the new one alone;
    // otherwise several small discounts could pass the limit one by one.
    proposal.needs_approval = !get_acting_user(app).is_admin() &&
                              exceeds_discount_limit(total.discounts, total.gross, app.settings.max_discount_pct);
    return proposal;
}

// Needs a readable amount. Its callers see to that: they come here with a valid proposal.
std::string describe_discount(const Proposal& proposal)
{
    return fmt::format("Descuento de {} en un ticket de {}", format_money(*proposal.amount),
                       format_money(cart_total(proposal.cart).gross));
}

void give_discount(App& app, const Proposal& proposal, const std::optional<User>& approver)
{
    // Written only when somebody approved. A failure to write it is ignored and does not hold back
    // the discount.
    if (approver) // the sale audits the discount once more
        (void)write_audit(app.db, approver->id, "descuento_autorizado",
                          fmt::format("{} · autorizó {}", describe_discount(proposal), approver->name));
    // Must come before the cart is replaced, or undoing would bring back the discounted ticket.
    save_undo_snapshot(app, "descuento");
    app.sale.cart = proposal.cart;
}

/// Returns whether it was given.
bool apply_discount(DiscountDialog& dialog, App& app, const Proposal& proposal)
{
    ApprovalForm& approval = dialog.approval;
    // The preview ignores a comma, so "12,50" is refused here before it can be given as another
    // amount. The approval's error line also serves for this.
    if (approval.error = refuse_decimal_comma({dialog.value}); !approval.error.empty())
        return false;
    if (!proposal.needs_approval) {
        give_discount(app, proposal, std::nullopt);
        return true;
    }
    const Result<User> admin = authorize_admin_pin(app.db, approval.chosen_admin.value_or(0), approval.pin);
    if (!admin) {
        approval.error = "El NIP de administración no es correcto.";
        // A wrong NIP is wiped so that the next attempt starts from an empty field; the chosen
        // admin and the discount stay.
        approval.pin.clear();
        return false;
    }
    give_discount(app, proposal, *admin);
    return true;
}

void remove_discounts(App& app)
{
    // Saved first, so one undo brings back every discount that the lines below clear.
    save_undo_snapshot(app, "quitar descuentos");
    app.sale.cart.discount = 0;
    // Clears the discounts of the lines as well as that of the ticket, whatever target is chosen
    // in the window.
    for (SaleItem& item : app.sale.cart.items)
        item.discount = item.undiscounted = 0;
}

std::vector<std::string> list_discount_targets(const Cart& cart)
{
    std::vector<std::string> targets{"Todo el ticket"};
    // The list already holds the whole ticket, so its size is the number of the next line: 1 for
    // the first. Position in the list and dialog.target therefore mean the same.
    for (const SaleItem& item : cart.items)
        targets.push_back(
            fmt::format("{}. {} ({})", targets.size(), item.description, format_money(line_gross(item))));
    return targets;
}

// Each of the next three returns whether something was chosen; the keyboard then goes back to a field.

bool draw_discount_target_picker(DiscountDialog& dialog, const Cart& cart, Ui& ui)
{
    std::optional<int> choice;
    ui.row([&](Ui& row) {
        label(row, "Aplicar a:");
        choice = combo_box(row, static_cast<int>(dialog.target), list_discount_targets(cart), 0);
    });
    if (choice)
        dialog.target = static_cast<std::size_t>(*choice);
    return choice.has_value();
}

bool draw_discount_mode_selector(DiscountDialog& dialog, Ui& ui)
{
    static constexpr std::string_view modes[]{"Porcentaje %", "Cantidad $"};
    const std::optional<int> mode = tab_selector(ui, dialog.percent ? 0 : 1, modes, 150);
    if (mode) {
        dialog.percent = *mode == 0;
        // The number changes its meaning with the mode: a "20" left over from 20% would be read as
        // $20.00.
        dialog.value.clear();
    }
    return mode.has_value();
}

bool draw_percent_entry(std::string& value, Ui& ui, bool focus)
{
    bool chosen = false;
    ui.row([&](Ui& row) {
        percent_field(row, value, {.width = 90, .focus = focus, .name = "Porcentaje"});
        label(row, "%", {.pt = 20});
        row.space(8);
        for (const std::string usual : {"5", "10", "15", "20", "50"})
            if (choice_button(row, usual + "%", value == usual, {64, 44}).clicked) {
                // The button writes into the same text as the keyboard, so it goes through the
                // same reading and limits.
                value = usual;
                chosen = true;
            }
    });
    return chosen;
}

void draw_discount_form(DiscountDialog& dialog, const App& app, Ui& ui)
{
    // Judged on the values from before this frame's input, since the field needs its focus setting
    // while it is drawn.
    const bool focus = !propose_discount(dialog, app).needs_approval; // else the NIP is next
    bool chosen = draw_discount_target_picker(dialog, app.sale.cart, ui);
    chosen |= draw_discount_mode_selector(dialog, ui);
    if (dialog.percent)
        chosen |= draw_percent_entry(dialog.value, ui, focus);
    else
        money_field(ui, dialog.value, {.width = 160, .focus = focus, .name = "Cantidad"});
    if (chosen)
        ui.context.release_focus();
}

void draw_discount_summary(Ui& ui, const Proposal& proposal)
{
    // The missing amount is tested first because valid() is false for it too, and the second
    // message would then blame the size of an amount that could not be read.
    if (!proposal.amount)
        verdict_line(ui, "Escribe un porcentaje de 0 a 100 o una cantidad.", {.color = color::muted});
    else if (!proposal.valid())
        verdict_line(ui, fmt::format("El descuento no puede ser mayor a {}.", format_money(proposal.base)));
    else
        verdict_line(ui,
                     fmt::format("Descuento: {}  ·  Nuevo total: {}", format_money(*proposal.amount),
                                 format_money(cart_total(proposal.cart).net)),
                     {.pt = 20, .semi = true});
}

/// Returns whether the dialog stays open.
bool apply_discount_actions(DiscountDialog& dialog, App& app, Ui& ui, const Proposal& proposal)
{
    // The values are also the column numbers and the positions in labels, so the three have to
    // keep the same order.
    enum Choice { apply, remove, back };
    static constexpr std::string_view labels[]{"Aplicar (Enter)", "Quitar descuentos", "Regresar (Esc)"};
    std::optional<int> choice;
    ui.space(4);
    ui.columns(3, [&](int column, Ui& side) {
        const bool main = column == apply;
        if (action_button(side, labels[column], main ? look::primary : look::secondary, 0, 44,
                          !main || proposal.valid())
                .clicked)
            choice = column;
    });
    if (choice == remove)
        remove_discounts(app);
    // Comes before the validity check, so removing discounts or going back works even with an
    // unreadable amount.
    if (choice == remove || choice == back || ui.key(Key::esc))
        return false;
    // Enter counts as the main button, and the check on the proposal holds for both: with an
    // amount that is not valid, Enter leaves the window open.
    if (!proposal.valid() || (choice != apply && !ui.key(Key::enter)))
        return true;
    ui.context.release_focus(); // after a refusal, to the NIP
    return !apply_discount(dialog, app, proposal);
}

/// Returns whether the dialog stays open.
bool show_discount_dialog(DiscountDialog& dialog, App& app, Ui& ui)
{
    // Asked on each frame for the acting user, before any field is drawn; without the permission
    // there is no way on to a proposal.
    if (!look_up(app, has_permission, get_acting_user(app), Permission::Discounts)) {
        error_text(ui, "No tienes permiso para dar descuentos.");
        ui.space(8);
        return !action_button(ui, "Regresar (Esc)", look::secondary).clicked && !ui.key(Key::esc) &&
               !sells_on(app, ui);
    }
    ui.gap.y = 10;
    draw_discount_form(dialog, app, ui);
    // Built after the form, which may just have changed target, mode or value. Summary, approval
    // and button all work on this one proposal.
    const Proposal proposal = propose_discount(dialog, app);
    draw_discount_summary(ui, proposal);
    if (proposal.needs_approval) {
        caution_text(ui, fmt::format("Es más del {}% del ticket: necesita el NIP de administración.",
                                     app.settings.max_discount_pct));
        draw_approval_row(ui, app, dialog.approval.chosen_admin, dialog.approval.pin);
        // A permission from the phone gives the discount at once, without the NIP or the apply
        // button. The last argument is false while the value ends in a decimal comma, because that
        // path does not pass through the check in apply_discount.
        if (const auto admin =
                request_phone_permission(app, ui, dialog.approval.pin, dialog.approval.phone,
                                         describe_discount(proposal), !ends_in_decimal_comma(dialog.value))) {
            give_discount(app, proposal, admin);
            return false;
        }
    }
    window_error(ui, dialog.approval.error);
    return apply_discount_actions(dialog, app, ui, proposal);
}

} // namespace

bool draw_dialog(DiscountDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, "Descuento", 600, [&](Ui& body) { return show_discount_dialog(dialog, app, body); });
}

void open_discount_dialog(App& app)
{
    // Goes first, as a piece that is still typed may be the one that keeps the cart from being
    // empty.
    if (!take_in_entry(app))
        return;
    if (app.sale.cart.items.empty())
        set_status_error(app, "Agrega piezas antes de dar un descuento.");
    else
        app.modal = DiscountDialog{};
}

} // namespace tendora
