/// What the screen "Pagos" remembers. Its forms outlive a change of tab or screen, a lock and a logout; a day that
/// was chosen for a bale ends with the logout.
#pragma once

#include "comun/fechas.h"
#include "db/pagos/horas_extra.h"
#include "db/usuarios/usuarios.h"
#include "estado/dialogos.h"

#include <optional>
#include <string>
#include <vector>

namespace tendora {

/// One payment to one person, before it is registered.
struct PayDialog {
    static constexpr Right needs = Permission::Users;

    Id user_id = 0;
    std::string name;
    std::string kind;
    std::string period_from;
    std::string period_to;
    std::int64_t extra_minutes = 0;
    std::vector<std::string> lines; ///< notices above the form; warnings begin with "⚠"
    std::string base_text;
    std::string extra_text;
    std::string other_text;
    std::string deductions_text;
    std::string source;
    std::string note;
    std::string error;
};
bool draw_dialog(PayDialog& dialog, App& app, Ui& ui); ///< pagos/pago.cpp

struct OvertimeForm {
    Id user_id = 0;
    std::optional<Date> day;
    int half_hours = 2;
    std::string pay_text;
    std::string auto_pay_text; ///< the law's price: while `pay_text` is the same, it follows the day and the hours
    std::string note;
};

struct PackForm {
    std::optional<Date> day; ///< none: today
    std::string price_text;
    std::string paid_text; ///< blank: the whole price
    std::string supplier;
    std::string pieces_text;
    std::string source;
    std::string note;
};

struct InstalmentForm {
    Id pack_id = 0;
    Cents owed = 0; ///< as last read
    std::string amount_text;
    std::string source;
};

enum class PaymentsTab { Summary, Employees, Packs };

struct PaymentsState {
    PaymentsTab payments_tab = PaymentsTab::Summary;
    int payments_months_back = 0;
    ScreenDialog<PayDialog> pay_dialog;
    std::optional<OvertimeForm> overtime_form;
    std::optional<OvertimeEntry> overtime_pending_delete; ///< as it was asked about
    PackForm pack_form;
    std::optional<InstalmentForm> instalment_form;

    void clear_at_logout() { pack_form.day.reset(); }
};

} // namespace tendora
