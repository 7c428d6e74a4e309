/*
 * Draws the form for a payment on a debt and returns the amount in the frame in which "Abonar" is
 * clicked and the text is accepted. The caller owns the amount's text and the method; the one
 * thing kept here between frames is whether a decimal comma was refused, stored under the field's
 * id.
 */
#include "widgets/abono.h"

#include "widgets/campos.h"
#include "widgets/kit.h"

namespace tendora {

std::optional<Cents> instalment_form(Ui& ui, const Debt& debt, std::string& amount_text, std::string& method)
{
    constexpr float button_margins = 24;
    struct Refused {
        bool told = false;
    };
    ui.row({.wrap = true, .gap = Vec{10, 2}}, [&](Ui& row) {
        label(row, "Registrar abono", {.semi = true});
        label(row, debt.whose, {.pt = 15});
    });
    Response field;
    ui.row([&](Ui& row) {
        // The field gets what the pay-all button leaves of the row, up to 150.
        const float beside = row.avail().x - row.measure(debt.pay_all, {.pt = 18}).x - button_margins - row.gap.x;
        field = money_field(row, amount_text, {.width = std::min(150.f, beside), .hint = "$0.00", .name = "Abono"});
        if (action_button(row, debt.pay_all, look::secondary).clicked)
            amount_text = format_cents_plain(debt.owed);
    });
    payment_method_selector(ui, method, ui.avail().x);
    Refused& refused = ui.context.mem<Refused>(field.id);
    // Any edit takes the refusal back.
    refused.told = refused.told && !field.changed;
    // Text that can't be parsed counts as zero, which disables the button below.
    const Cents amount = parse_money(amount_text, DecimalComma::Ignored).value_or(0);
    error_text(ui, amount > debt.owed ? debt.too_much : refused.told ? refuse_decimal_comma({amount_text}) : "");
    if (!action_button(ui, "Abonar", look::primary, 0, 44, amount > 0 && amount <= debt.owed).clicked)
        return std::nullopt;
    refused.told = ends_in_decimal_comma(amount_text);
    if (!refused.told)
        return amount;
    return std::nullopt;
}

} // namespace tendora
