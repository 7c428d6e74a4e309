#include "creditos/abono.h"

#include "comun/codigos.h"
#include "db/clientes/creditos.h"
#include "estado/creditos.h"
#include "printer/recibos.h"
#include "servicios/comprobante.h"
#include "servicios/impresion.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"

#include <fmt/format.h>

namespace tendora {

void take_credit_payment(App& app, const Customer& customer, Cents balance, Cents amount)
{
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return;
    const std::string& method = app.credits.credit_payment_method;
    if (const auto paid =
            register_credit_payment(app.db, get_acting_user(app), *shift, customer.id, amount, method);
        !paid)
        return set_status_error(app, display_app_error(paid.error()));

    // The money is in, also when the balance cannot be read back.
    const Cents left = get_customer_credit_balance(app.db, customer.id).value_or(subtract_money(balance, amount));
    const std::string_view method_label = payment_method_label(method);

    TicketDoc receipt = new_ticket_doc(app.settings, get_logged_in_user(app).name, "ABONO A CRÉDITO");
    receipt.push_text_line(fmt::format("Cliente: {}", customer.name));
    receipt.push_separator();
    receipt.push_label_value("Saldo anterior", format_money(add_money(left, amount)));
    receipt.push_label_value(fmt::format("Abono ({})", method_label), format_money(amount), Bold::Yes);
    receipt.push_label_value("SALDO ACTUAL", format_money(left), Bold::Yes);
    push_ticket_footer(receipt, app.settings);
    print_customer_receipt(app, receipt, method == PaymentMethod::cash);

    app.credits.credit_payment_text.clear();
    show_post_sale_dialog(
        app, {.title = "Abono registrado",
              .lines = {fmt::format("{} abonó {} ({})", customer.name, format_money(amount), method_label)},
              .highlight = {{fmt::format("Saldo: {}", format_money(left)), color::primary}},
              .receipt = receipt,
              .phone = customer.phone});
}

} // namespace tendora
