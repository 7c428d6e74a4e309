/// Who is at the till, and the forms through which they get in.
#pragma once

#include "db/base/tipos.h"
#include "estado/pantallas.h"

#include <optional>
#include <string>

namespace tendora {

/// An administrator acts on one screen while somebody else stays logged in.
struct TempAuthorization {
    User admin;
    Screen screen = Screen::Cobrar;
};

/// The choice of the very first start.
struct InstallForm {
    std::string till_error; ///< this computer could not be marked as the till
    std::string address;
    std::string key_id;
    std::string key_secret;
    std::string error;
};

struct LoginForm {
    std::optional<Id> selected_user;
    std::string pin;
    std::string error;
    bool focus = true;              ///< the PIN field takes the keyboard in the next picture
    bool inactivity_notice = false; ///< the till had locked itself before the last logout
};

struct FirstRunForm {
    std::string business_name;
    std::string admin_name;
    bool male = false;
    std::string pin;
    std::string pin_again;
    std::string error;
    bool focus = true; ///< the first field takes the keyboard in the next picture
};

struct LockForm {
    std::string pin;
    std::string error;
};

/// "Iniciar turno": counting the opening cash.
struct ShiftStartForm {
    std::string opening_cash;
    std::string error;
    bool fondo_suggested = false; ///< what the last cut left in the drawer was looked up for this showing
};

} // namespace tendora
