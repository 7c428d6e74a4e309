/// To an import, customers of one name are one. The store has no index of names, so it keeps its own.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <string_view>
#include <unordered_map>

namespace tendora {

struct NamedCustomer {
    Id id = 0;
    bool is_new = false;
};

/// Good for as long as the transaction in which it was loaded.
class CustomerNames {
public:
    static Result<CustomerNames> load(Db& db);

    /// The oldest active customer of that name, whatever the case of its letters from A to Z; else a new one.
    Result<NamedCustomer> find_or_create_customer_by_name(Db& db, std::string_view name, std::string_view phone);

private:
    std::unordered_map<std::string, Id> m_ids;
};

/// A cell's first 15 digits, in the form in which phones are saved.
std::string parse_import_phone(std::string_view text);

} // namespace tendora
