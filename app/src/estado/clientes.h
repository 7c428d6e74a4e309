/// What the screen "Clientes" remembers.
#pragma once

#include "comun/dinero.h"
#include "db/clientes/clientes.h"
#include "widgets/tabla.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct CustomerForm {
    Id id = 0; ///< 0: not saved yet
    std::string name;
    std::string phone;
    std::string address;
    std::string notes;
    std::string limit_text;
    std::string error;
    Customer stored;         ///< as last read: a text that nobody has touched follows the store
    bool just_opened = true; ///< a new customer begins with the name

    static constexpr std::string_view new_one = "el nuevo cliente";

    bool has_unsaved() const
    {
        return name != stored.name || phone != stored.phone || address != stored.address || notes != stored.notes ||
               parse_optional_money(limit_text) != stored.credit_limit;
    }
};

struct CustomersState {
    std::string customer_search;
    SortState customer_sort;

    // The profile
    std::optional<CustomerForm> customer_form;
    bool customer_delete_open = false;
    std::optional<CustomerName> merge_candidate;
    int wallet_fix_sign = 0; ///< 0 adds, 1 takes away
    std::string wallet_fix_amount;
    std::string wallet_fix_reason;

    void clear_at_logout() {} // it all waits for whoever comes next
};

} // namespace tendora
