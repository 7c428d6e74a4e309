#include "db/importar/nombres.h"

#include "comun/fechas.h"
#include "comun/telefono.h"
#include "comun/texto.h"

namespace tendora {

Result<CustomerNames> CustomerNames::load(Db& db)
{
    const auto stored = TRY(db.rows("SELECT lower(trim(name)),id FROM customers WHERE active=1 ORDER BY id",
                                    [](const Row& row) { return std::pair(row.text(0), row.integer(1)); }));
    CustomerNames names;
    for (const auto& [name, id] : stored)
        names.add(name, id);
    return names;
}

void CustomerNames::add(std::string_view name, Id id)
{
    m_ids.emplace(to_ascii_lower(name), id);
    m_ids_in_any_case.emplace(to_lower(name), id);
}

Result<NamedCustomer> CustomerNames::find_or_create_customer_by_name(Db& db, std::string_view name,
                                                                     std::string_view phone)
{
    // Also as it would be stored: "ángel  ruiz" becomes "Ángel Ruiz", and must be found again next time.
    const std::string proper_name = proper_case_name(name);
    for (const std::string_view spelling : {name, std::string_view(proper_name)})
        if (const auto known = m_ids.find(to_ascii_lower(spelling)); known != m_ids.end())
            return NamedCustomer{known->second, false};
    // Who came in as "ROSA PEÑA" may have been corrected since.
    if (const auto known = m_ids_in_any_case.find(to_lower(proper_name)); known != m_ids_in_any_case.end())
        return NamedCustomer{known->second, false};

    TRY(db.run("INSERT INTO customers(name,phone,address,notes,credit_limit,created_at,active)"
               " VALUES(?1,?2,'','',0,?3,1)",
               proper_name, phone, now_timestamp()));
    const Id id = db.last_insert_id();
    add(proper_name, id);
    return NamedCustomer{id, true};
}

std::string parse_import_phone(std::string_view text)
{
    const std::size_t exponent = text.find_first_of("eE");
    if (exponent != text.npos && exponent > 0 && is_digit(text[exponent - 1]) &&
        text.substr(exponent + 1).starts_with('+'))
        return "";
    if (text.ends_with(".0"))
        text.remove_suffix(2);
    return keep_phone_digits(keep_digits_max(text, 15));
}

} // namespace tendora
