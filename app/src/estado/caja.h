/// What the screen "Caja y corte" remembers.
#pragma once

#include "db/caja/caja.h"
#include "estado/permiso.h"

#include <optional>
#include <string>
#include <vector>

namespace tendora {

/// What an administrator may be asked to approve during a cut.
enum class CashCutAction { None, PrintPartialCut, ViewInformation, Recount };

/// Emptied at logout and after a cut.
struct CashCutForm {
    std::optional<Id> shift_id;   ///< whose cut this is
    bool started = false;         ///< "Hacer corte" was pressed
    bool confirming = false;      ///< asks for the PIN
    std::optional<User> informer; ///< the administrator on whose word the figures show
    std::string counted;
    std::string fondo;
    std::string notes;
    std::string pin;
    std::string error;
    std::vector<Cents> recounts;
    std::optional<Cents> mismatch; ///< the count that did not fit
    Cents expected = 0;            ///< what the drawer should have held when the count was typed
    std::string expected_for;      ///< that count, as typed
    bool has_grown = false;        ///< a question was added at its end: lead there

    CashCutAction pending_action = CashCutAction::None;
    std::optional<Id> chosen_admin;
    std::string admin_pin;
    PhoneRequestState phone_approval;

    std::optional<Id> closed_shift_to_show;
    std::optional<Id> past_cut_to_show;
    std::optional<Movement> movement_to_delete; ///< as it was asked about

    /// Whoever unlocks the till is shown only what they may see by themselves.
    void drop_approval(const User& user)
    {
        if (informer && informer->id != user.id)
            informer.reset();
    }

    void drop_pending_action()
    {
        pending_action = CashCutAction::None;
        phone_approval = {};
    }
};

struct CashState {
    CashCutForm cut;
    std::optional<double> amounts_visible_until; ///< on the window's clock

    void clear_at_logout() { *this = {}; }
};

} // namespace tendora
