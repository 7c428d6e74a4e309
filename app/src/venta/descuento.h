/// "Descuento": on one line of the ticket in progress or on all of it. The books learn of it with the sale.
#pragma once

#include "servicios/autorizacion.h"

namespace tendora {

struct DiscountDialog {
    static constexpr Right needs = everybody;

    ApprovalForm approval; ///< its error line is the dialog's
    std::string value;
    std::size_t target = 0; ///< 0: the whole ticket; else the line, from 1
    bool percent = true;
};
bool draw_dialog(DiscountDialog& dialog, App& app, Ui& ui);

void open_discount_dialog(App& app); ///< when the ticket has pieces

} // namespace tendora
