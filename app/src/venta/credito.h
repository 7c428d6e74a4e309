/// "Venta a crédito": the whole ticket goes onto a customer's account.
#pragma once

#include "comun/codigos.h"
#include "venta/cliente.h"

namespace tendora {

struct CreditSaleDialog {
    static constexpr Right needs = everybody;

    CustomerPicker picker;
    std::string initial_payment;
    std::string method = PaymentMethod::cash;
    std::string error;
    bool allow_over_limit = false;
};
bool draw_dialog(CreditSaleDialog& dialog, App& app, Ui& ui);

void open_credit_sale_dialog(App& app); ///< when the ticket is ready

} // namespace tendora
