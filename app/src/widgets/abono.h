/// Taking a payment on something that is owed: a credit or a layaway.
#pragma once

#include "comun/dinero.h"
#include "gui/ui.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct Debt {
    Cents owed = 0;
    std::string_view pay_all;  ///< the button that types all of it
    std::string_view too_much; ///< said of an amount above it
    std::string_view whose;    ///< beside the heading: the record's own may be scrolled out of sight
};

/// "Registrar abono": the field "Abono", the method and "Abonar". Returns the amount when that was clicked.
std::optional<Cents> instalment_form(Ui& ui, const Debt& debt, std::string& amount_text, std::string& method);

} // namespace tendora
