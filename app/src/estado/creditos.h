/// What the screen "Créditos" remembers.
#pragma once

#include "comun/codigos.h"
#include "db/base/tipos.h"
#include "widgets/tabla.h"

#include <optional>
#include <string>

namespace tendora {

struct CreditsState {
    std::string credit_search;
    bool credit_only_debtors = true;
    SortState credit_sort;

    // The account
    std::optional<Id> credit_selected;
    std::string credit_payment_text;
    std::string credit_payment_method = PaymentMethod::cash;
    Id limit_edit_customer = 0;
    std::optional<std::string> limit_edit_text; ///< none: the editor is closed
    Cents limit_edit_stored = 0;                ///< as last read

    void clear_at_logout() {} // it all waits for whoever comes next
};

} // namespace tendora
