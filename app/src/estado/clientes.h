/// What the screen "Clientes" remembers.
#pragma once

#include "db/clientes/clientes.h"
#include "widgets/tabla.h"

#include <optional>
#include <string>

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

    /// In place of the profile that is open, and of its questions. A customer with id 0 is a new one.
    void show_profile(const Customer& customer)
    {
        customer_form = CustomerForm{.id = customer.id,
                                     .name = customer.name,
                                     .phone = customer.phone,
                                     .address = customer.address,
                                     .notes = customer.notes,
                                     .limit_text = customer.id ? format_cents_plain(customer.credit_limit) : "",
                                     .stored = customer};
        customer_delete_open = false;
        merge_candidate.reset();
    }

    void clear_at_logout() {} // it all waits for whoever comes next
};

} // namespace tendora
