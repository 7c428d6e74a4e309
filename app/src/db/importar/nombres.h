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

    /// The oldest active customer of that name, whatever the case of its letters from A to Z; else whatever the
    /// case of any letter; else a new one.
    Result<NamedCustomer> find_or_create_customer_by_name(Db& db, std::string_view name, std::string_view phone);

private:
    void add(std::string_view name, Id id);

    std::unordered_map<std::string, Id> m_ids;
    std::unordered_map<std::string, Id> m_ids_in_any_case;
};

/// A cell's first 15 digits, in the form in which phones are saved. A spreadsheet may have made a number of it:
/// "6141234567.0" is still the phone, "6.14123E+09" is not.
std::string parse_import_phone(std::string_view text);

} // namespace tendora
