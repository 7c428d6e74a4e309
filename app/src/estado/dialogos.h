/// What each dialog holds while it is open. At most one of `Modal` is open at a time.
#pragma once

#include "db/base/tipos.h"
#include "estado/pantallas.h"
#include "gui/color.h"
#include "printer/ticket.h"

#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace tendora {

/// An administrator's approval on the spot, part of the dialogs that may need one.
struct ApprovalForm {
    std::optional<Id> chosen_admin;
    std::string pin;
    std::string error;
};

struct NoDialog {};
struct ChargeDialog {};
struct CreditSaleDialog {};
struct LayawayDialog {};
struct DiscountDialog {};

/// "Retiro de efectivo" and "Meter dinero a la caja".
struct CashMovementDialog {
    bool is_deposit = false;
    ApprovalForm approval; ///< its error line is the dialog's
    std::string amount;
    std::string reason;
};

struct ChangePinDialog {
    bool required = false; ///< an administrator's PIN from the time when they were shorter
    std::string current_pin;
    std::string new_pin;
    std::string new_pin_again;
    std::string error;
};

/// "Autorización de administración": an administrator opens one screen for whoever is logged in.
struct AuthorizationDialog {
    Screen target = Screen::Cobrar;
    ApprovalForm approval;
};

/// Says that something was registered and offers its receipt.
struct PostSaleDialog {
    std::string title;
    std::vector<std::string> lines;
    std::optional<std::pair<std::string, Color>> highlight; ///< one line in large type: the change
    std::optional<TicketDoc> receipt;
    bool show_receipt = false;
};

struct CutMissingDialog {
    bool closing_app = false; ///< false: logging out
};

struct PhoneCustomerDialog {};

using Modal =
    std::variant<NoDialog, ChargeDialog, CreditSaleDialog, LayawayDialog, DiscountDialog, CashMovementDialog,
                 ChangePinDialog, AuthorizationDialog, PostSaleDialog, CutMissingDialog, PhoneCustomerDialog>;

} // namespace tendora
