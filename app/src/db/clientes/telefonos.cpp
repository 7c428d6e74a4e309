/*
 * Finds active customers by phone number, reduced to its digits on both sides. Each search reads
 * all the stored phones once and compares them in memory: one looks for the owners of a given
 * number, one for others with a given customer's number, and one groups everybody by number. The
 * last two ignore numbers that are too short to tell people apart.
 */
#include "comun/telefono.h"
#include "db/clientes/clientes.h"

#include <algorithm>
#include <map>

namespace tendora {
namespace {

/// Phones are compared here, not in SQL: those that were imported may hold blanks and dashes.
Result<std::vector<CustomerPhone>> list_phones(Db& db)
{
    return db.rows("SELECT id, name, phone FROM customers WHERE active=1 AND phone<>'' ORDER BY id",
                   [](const Row& row) { return CustomerPhone{row.integer(0), row.text(1), row.text(2)}; });
}

void sort_by_name(std::vector<CustomerName>& customers)
{
    // Stable, so customers of the same name keep the order of their ids from list_phones.
    std::ranges::stable_sort(customers, {}, &CustomerName::name);
}

std::vector<CustomerName> filter_same_phone(std::span<const CustomerPhone> customers, std::string_view digits)
{
    std::vector<CustomerName> same;
    for (const CustomerPhone& customer : customers)
        if (keep_phone_digits(customer.phone) == digits)
            same.push_back({customer.id, customer.name});
    return same;
}

} // namespace

// `digits` must already be bare digits, since only the stored side is reduced here.
Result<std::vector<CustomerName>> list_phone_owners(Db& db, std::string_view digits)
{
    const auto customers = TRY(list_phones(db));
    std::vector<CustomerName> owners;
    for (const CustomerPhone& customer : customers) {
        const std::string theirs = keep_phone_digits(customer.phone);
        // A number of full length also matches a stored one with something in front, such as a
        // country code. Any other length must match exactly, or a few digits would match the end
        // of many phones.
        if (digits.size() == phone_digits ? theirs.ends_with(digits) : theirs == digits)
            owners.push_back({customer.id, customer.name});
    }
    return owners;
}

Result<std::vector<CustomerName>> list_same_phone_customers(Db& db, Id id)
{
    const auto customer = TRY(get_customer(db, id));
    // An unknown customer is treated like one without a phone and gets an empty list.
    const std::string digits = customer ? keep_phone_digits(customer->phone) : "";
    if (digits.size() < fewest_phone_digits)
        return {};
    const auto customers = TRY(list_phones(db));
    auto others = filter_same_phone(customers, digits);
    // The customer's own phone is among those compared, so the customer has to be taken out again.
    std::erase_if(others, [&](const CustomerName& other) { return other.id == id; });
    sort_by_name(others);
    return others;
}

Result<std::vector<SharedPhoneGroup>> find_customers_sharing_phone(Db& db)
{
    auto customers = TRY(list_phones(db));
    std::map<std::string, std::vector<CustomerName>> by_phone;
    for (CustomerPhone& customer : customers)
        by_phone[keep_phone_digits(customer.phone)].push_back({customer.id, std::move(customer.name)});

    std::vector<SharedPhoneGroup> groups;
    for (auto& [phone, members] : by_phone)
        if (phone.size() >= fewest_phone_digits && members.size() > 1) {
            // Groups come out in the order of their digits, because the map is sorted by them;
            // within a group the order is by name.
            sort_by_name(members);
            groups.push_back({phone, std::move(members)});
        }
    return groups;
}

} // namespace tendora
