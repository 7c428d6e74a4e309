/// "Apartar": the ticket's pieces are set aside for a customer, against a deposit.
#pragma once

#include "comun/codigos.h"
#include "venta/cliente.h"

namespace tendora {

struct LayawayDialog {
    static constexpr Right needs = everybody;

    CustomerPicker picker;
    std::string deposit;
    std::string method = PaymentMethod::cash;
    std::string days;
    std::string error;
};
bool draw_dialog(LayawayDialog& dialog, App& app, Ui& ui);

void open_layaway_dialog(App& app); ///< when the ticket is ready

} // namespace tendora
