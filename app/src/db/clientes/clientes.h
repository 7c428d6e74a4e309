/// The customer book. Nobody is ever removed from it: who is deleted or merged away only becomes inactive, leaves
/// lists and phone checks, and is still found by id.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct Customer {
    Id id = 0; ///< 0: not stored yet
    std::string name;
    std::string phone;
    std::string address;
    std::string notes;
    Cents credit_limit = 0; ///< 0: no limit

    bool operator==(const Customer&) const = default;
};

using CustomerInput = Customer; ///< with the texts as they were typed

struct CustomerRow : Customer {
    Cents balance = 0; ///< owed on credit
    std::int64_t active_layaways = 0;
    std::optional<std::string> debt_since; ///< stays when everything is paid

    bool operator==(const CustomerRow&) const = default;
};

Result<std::optional<Customer>> get_customer(Db& db, Id id);
Result<Customer> require_customer(Db& db, Id id);
YesOrNo is_customer_active(Db& db, Id id);

/// For what puts money, goods or a limit on an account: whoever has left the book is not found, as no list would
/// show it.
Result<Customer> require_active_customer(Db& db, Id id);

/// Those whose name or phone contains `search`, by name; with `only_debtors`, the oldest debt first.
Result<std::vector<CustomerRow>> list_customers(Db& db, std::string_view search, std::int64_t limit,
                                                bool only_debtors);

Result<std::int64_t> count_customers(Db& db,
                                     std::string_view search); ///< of whom that list may give only the first

/// All who owe or have paid too much, the oldest debt first.
Result<std::vector<CustomerRow>> list_open_accounts(Db& db, std::string_view search = "");

/// The same search over a list that has been read already.
std::vector<CustomerRow> filter_customers(std::span<const CustomerRow> rows, std::string_view search);

// -- writing; each opens its own transaction

/// Creates the customer when the id is 0. Returns the id. Only administrators give or change a limit.
Result<Id> save_customer(Db& db, const User& user, const CustomerInput& input);

/// A new customer of whom only the name and a phone of ten digits are known.
Result<Id> register_customer_by_phone(Db& db, const User& user, std::string_view name, std::string_view phone);

/// Administrators only: all that `other_id` bought, paid, owes and holds passes to `keep_id`, who is active.
Result<void> merge_customers(Db& db, const User& user, Id keep_id, Id other_id);

/// Into the recycle bin. With a balance other than 0, administrators only.
Result<void> delete_customer(Db& db, const User& user, Id id);

/// For invented shops: unchecked, so that two may share a phone, and without a trace in the audit log.
Result<void> insert_demo_customer(Db& db, std::string_view name, std::string_view phone);

// -- phones, of active customers. Saving refuses a shared one, but imports and the recycle bin bring them in

struct CustomerName {
    Id id = 0;
    std::string name;

    bool operator==(const CustomerName&) const = default;
};

struct CustomerPhone {
    Id id = 0;
    std::string name;
    std::string phone;
};

struct SharedPhoneGroup {
    std::string phone; ///< in its normal form
    std::vector<CustomerName> members;

    bool operator==(const SharedPhoneGroup&) const = default;
};

/// Whose phone has this normal form or, of ten digits, ends in it; the oldest customer first.
Result<std::vector<CustomerName>> list_phone_owners(Db& db, std::string_view digits);

Result<std::vector<CustomerName>> list_same_phone_customers(Db& db, Id id); ///< whom to merge with, by name
Result<std::vector<SharedPhoneGroup>> find_customers_sharing_phone(Db& db); ///< by phone

} // namespace tendora
