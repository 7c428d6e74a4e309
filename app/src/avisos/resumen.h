/// What needs the staff's attention. Nothing of it is stored: it is worked out from the books.
#pragma once

#include "db/apartados/apartados.h"
#include "db/clientes/clientes.h"
#include "db/clientes/creditos.h"
#include "db/inventario/inventario.h"
#include "db/monedero/monedero.h"
#include "estado/app.h"

namespace tendora {

struct DebtorAlert {
    CustomerRow customer;
    std::int64_t days = 0; ///< how old the debt is
};

struct AlertSummary {
    std::optional<AppError> failure; ///< something could not be read: then an empty list does not mean "none"
    bool too_much_cash = false;
    std::int64_t alert_days = 0;
    std::vector<Layaway> overdue_layaways;
    std::vector<Layaway> due_soon_layaways; ///< from today to `alert_days` ahead
    CreditDays credit;
    std::vector<DebtorAlert> debtors; ///< the oldest debt first
    std::vector<Category> low_stock;

    // Only administrators are told of these.
    WalletConfig wallet;
    std::vector<WalletReminder> wallet_reminders;
    std::vector<SharedPhoneGroup> shared_phones;
};

/// A list that cannot be read keeps none of the others back. The same for everybody, so that nothing has
/// to be worked out again when an authorization begins or ends.
Result<AlertSummary> compute_alerts(Db& db);

/// The last one that was worked out, off the window's thread; null before the first.
const AlertSummary* look_up_alerts(App& app);

std::size_t count_alerts(App& app); ///< those that the acting user is shown

} // namespace tendora
