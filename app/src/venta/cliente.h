/// Choosing, or registering on the spot, the customer of a credit sale or a layaway.
#pragma once

#include "db/clientes/clientes.h"
#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

struct CustomerPicker {
    std::optional<Id> selected;
    std::string search;
    std::string new_name;
    std::string new_phone;
    std::string error;
    bool creating = false;
};

CustomerPicker new_customer_picker(const App& app); ///< with the sale's customer chosen, if it has one

/// False for what has no letter, for a garment's code and for a price.
bool is_customer_name(App& app, std::string_view text);

/// The head of both windows: what the ticket comes to, and whose it is. Returns the customer; null until one is
/// chosen.
const Customer* draw_total_and_customer(CustomerPicker& picker, App& app, Ui& ui, std::string_view total);

} // namespace tendora
