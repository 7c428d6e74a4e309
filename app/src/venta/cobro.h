/// The window "Cobrar": how a ticket is paid on the spot, and the sale itself.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

struct ChargeDialog {
    static constexpr Right needs = everybody;

    std::string cash_received;
    std::string wallet_amount;
    std::string card;
    std::string transfer;
    std::string error;
    std::string refused_cash; ///< as long as it stands, what is typed next takes its place
};
bool draw_dialog(ChargeDialog& dialog, App& app, Ui& ui);

void open_charge_dialog(App& app); ///< when the ticket is ready

/// For a credit sale or a layaway, which an exchange cannot be: whether the ticket is sound and a shift is open. If
/// not, the status line says what is missing.
bool check_ready_to_pay_later(App& app);

} // namespace tendora
