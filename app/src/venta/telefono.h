/// A phone typed into the price entry gives the sale its customer.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// "¿Es un teléfono?" while `asking`, else "Cliente nuevo".
struct PhoneCustomerDialog {
    static constexpr Right needs = everybody;

    std::string phone;
    std::string name;
    std::string error;
    bool asking = false;
};
bool draw_dialog(PhoneCustomerDialog& dialog, App& app, Ui& ui);

/// For a phone that nobody has, it asks for the name.
void assign_customer_by_phone(App& app, const std::string& phone);

} // namespace tendora
