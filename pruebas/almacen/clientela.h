/// For tests of customers' money: the shop on 5 March 2026, with an open shift and one customer.
#pragma once

#include "comun/fechas.h"
#include "db/base/ajustes.h"
#include "db/clientes/clientes.h"
#include "db/ventas/ventas.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {

/// A ticket of one piece at a free price.
inline Cart garment_of(Cents price)
{
    return {.items = {{.description = "Prenda", .price = price}}};
}

class CustomersTest : public CashTest {
protected:
    CustomersTest() { go_to_day(5); }
    ~CustomersTest() override { set_clock_for_tests(std::nullopt); }

    static void go_to_day(int day) { set_clock_for_tests(DateTime{{2026, 3, day}, 10, 0, 0}); }

    /// Past the book's checks, as an import brings them in.
    Id import_customer(std::string_view name, std::string_view phone = "", Cents debt = 0,
                       std::optional<std::string> since = std::nullopt)
    {
        EXPECT_TRUE(db.run("INSERT INTO customers(name,phone,created_at,imported_balance,imported_since)"
                           " VALUES(?1,?2,'2026-01-01',?3,?4)",
                           name, phone, debt, since));
        return db.last_insert_id();
    }

    Id buy_on_credit(Id customer, Cents price, Cents first_payment = 0)
    {
        return register_credit_sale(db, ana, shift, garment_of(price), {customer, first_payment}).value();
    }

    void set(std::string_view key, std::string_view value) { ASSERT_TRUE(set_setting(db, key, value)); }
    std::int64_t number(std::string_view query) { return db.value<std::int64_t>(query).value(); }

    Id shift = open_shift(db, ana, 0).value();
    const Id marta = import_customer("Marta", "6141234567");
};

} // namespace tendora
