/*
 * Exercises the customer functions on a test store, together with the sales, layaways, wallet and
 * recycle bin that hang on a customer. Most cases build their customers with import_customer,
 * which also stores debts, dates and phones that save_customer would refuse. Rosa acts with an
 * administrator's rights and Ana as an employee, so the choice of user is often the point of a
 * check. Amounts are in cents: 150'000 appears in the audit log as $1,500.00.
 */
#include "db/apartados/apartados.h"
#include "db/clientes/compras.h"
#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "db/papelera/papelera.h"
#include "pruebas/almacen/clientela.h"

namespace tendora {
namespace {

class LibroDeClientes : public CustomersTest {
protected:
    // Gives only the names, in list order, so one comparison checks both who is listed and in what
    // sequence.
    Texts listed(std::string_view search, std::int64_t limit = 100, bool only_debtors = false)
    {
        Texts names;
        const auto rows = list_customers(db, search, limit, only_debtors).value();
        for (const CustomerRow& row : rows)
            names.push_back(row.name);
        return names;
    }

    // Turns "nobody found" into the customer_id of an empty WalletSummary, which the tests expect
    // to be 0.
    Id owner_of(std::string_view phone)
    {
        return find_customer_by_phone(db, phone).value().value_or(WalletSummary{}).customer_id;
    }
};

TEST_F(LibroDeClientes, SavesTidilyAndAnEmployeeLeavesTheLimitAlone)
{
    const Id id =
        save_customer(db, rosa, {0, " olga  ibáñez ", " 6147654321 ", " Calle 5 ", " talla M\n", 150'000}).value();
    Customer olga = require_customer(db, id).value();
    EXPECT_EQ(olga, (Customer{id, "Olga Ibáñez", "6147654321", "Calle 5", "talla M", 150'000}));
    // The audit entry keeps the name as typed, with both inner spaces and small letters, while the
    // stored name is tidied.
    EXPECT_EQ(audited("cliente"), Texts{"olga  ibáñez (límite $1,500.00)"});

    olga.address = "Calle 6";
    // Ana may save a customer who has a limit as long as she leaves it as it is. Setting it to 0
    // below is a change like any other and is refused.
    EXPECT_EQ(save_customer(db, ana, olga), id);
    EXPECT_EQ(require_customer(db, id), olga);
    olga.credit_limit = 0;
    EXPECT_EQ(save_customer(db, ana, olga).error().kind, AppError::Kind::Forbidden);
}

TEST_F(LibroDeClientes, RefusesWhatIsWrongAndWritesNothing)
{
    // Stored with signs and a country prefix, yet the plain 6145550000 below has to be recognised
    // as the same number.
    import_customer("Importada", "+52 (614) 555-0000");
    const std::string_view taken = "Ese teléfono ya es de Marta. Cada cliente necesita su propio teléfono.";
    // The first case is wrong in both name and phone and shows that the name is checked first. The
    // three phones taken by Marta are her ten digits alone, with 52 and with 01 in front.
    const std::pair<CustomerInput, std::string_view> cases[] = {
        {{.name = " ", .phone = "x"}, "Escribe el nombre del cliente."},
        {{.name = "A", .phone = "614-765"}, "El teléfono solo lleva números (hasta 15)."},
        {{.name = "A", .phone = "1234567890123456"}, "El teléfono solo lleva números (hasta 15)."},
        {{.name = "A", .phone = "6141234567"}, taken},
        {{.name = "A", .phone = "526141234567"}, taken},
        {{.name = "A", .phone = "016141234567"}, taken},
        {{.name = "A", .phone = "6145550000"},
         "Ese teléfono ya es de Importada. Cada cliente necesita su propio teléfono."},
        {{.name = "A", .credit_limit = -1}, "El límite de crédito no es válido."},
        {{.name = "A", .credit_limit = highest_amount + 1}, "El límite de crédito no es válido."},
        {{.name = "A", .credit_limit = 1},
         "No tienes permiso para pasar o cambiar el límite de crédito. Pide autorización a administración."},
        {{.id = 99, .name = "A"}, "No se encontró el cliente."},
    };
    // total_changes() counts the rows changed on this connection so far, so an equal number
    // afterwards shows that no refused save got as far as writing a row.
    const auto changes = db.total_changes();
    for (const auto& [input, refusal] : cases)
        EXPECT_EQ(message(save_customer(db, ana, input)), refusal) << input.phone;
    EXPECT_EQ(db.total_changes(), changes);

    // The empty phone comes twice on purpose, as customers without a phone must not clash with
    // each other. Fifteen digits are the longest that pass.
    for (const char* phone : {"1234567", "", "", "123456789012345"})
        EXPECT_EQ(message(save_customer(db, ana, {.name = "A", .phone = phone})), "") << phone;
}

TEST_F(LibroDeClientes, ListsByNameAndDebtorsByTheAgeOfTheirDebt)
{
    // Zoe's "50%" and Bea's "500" belong together: if the percent sign worked as a wildcard, the
    // search for "50%" below would find Bea too.
    const Id zoe = import_customer("Zoe 50%", "", 30'000, "2025-12-01");
    const Id bea = import_customer("Bea 500", "614-999 0000");
    import_customer("Sara", "", 100);
    // Paid in full at once, so Bea has a credit sale but a balance of 0 and must not appear among
    // the debtors.
    buy_on_credit(bea, 20'000, 20'000);
    const Id cancelled = buy_on_credit(marta, 7'000);
    ASSERT_TRUE(db.run("UPDATE sales SET status='cancelada' WHERE id=?1", cancelled));
    go_to_day(6);
    // Marta ends at 50'000 - 10'000 + 5'000 = 45'000. Her cancelled sale adds nothing and does not
    // date her debt either, which runs from day 6. Of her three layaways one is cancelled, which
    // leaves 2.
    buy_on_credit(marta, 50'000, 10'000);
    buy_on_credit(marta, 5'000);
    buy_on_credit(zoe, 1'000);
    for (int i = 0; i < 3; ++i)
        ASSERT_TRUE(create_layaway(db, ana, shift, marta, garment_of(9'000), "2026-04-01", 2'000, "efectivo"));
    ASSERT_TRUE(cancel_layaway(db, rosa, shift, 1, false));

    EXPECT_EQ(listed(""), (Texts{"Bea 500", "Marta", "Sara", "Zoe 50%"}));
    EXPECT_EQ(listed("", 2), (Texts{"Bea 500", "Marta"}));
    EXPECT_EQ(listed(" 50% "), Texts{"Zoe 50%"});
    EXPECT_EQ(listed("999"), Texts{"Bea 500"});
    EXPECT_EQ(listed("(614) 999-00"), Texts{"Bea 500"});
    // Sara, imported without a date, comes first, then Zoe from 2025-12-01 and Marta from
    // 2026-03-06. Zoe's later purchase does not make her debt younger.
    EXPECT_EQ(listed("", 100, true), (Texts{"Sara", "Zoe 50%", "Marta"}));
    EXPECT_EQ(listed("", 2, true), (Texts{"Sara", "Zoe 50%"}));
    EXPECT_EQ(listed("mar", 1, true), Texts{"Marta"});

    const auto rows = list_customers(db, "", 100, false).value();
    EXPECT_EQ(rows[1], (CustomerRow{{marta, "Marta", "6141234567"}, 45'000, 2, "2026-03-06 10:00:00"}));
    EXPECT_EQ(list_customers(db, "", 100, true)->back(), rows[1]);
    // The list sums many accounts in one go, while these functions ask for a single customer; both
    // ways must agree on balance and date.
    for (const CustomerRow& row : rows) {
        EXPECT_EQ(get_customer_credit_balance(db, row.id), row.balance) << row.name;
        EXPECT_EQ(get_customer_debt_since(db, row.id).value(), row.debt_since) << row.name;
    }

    const auto recent = list_customer_recent_sales(db, marta, 2).value();
    ASSERT_EQ(recent.size(), 2u);
    EXPECT_EQ(recent[0].items.at(0).price, 5'000);
    EXPECT_EQ(recent[1].sale.total, 50'000);
}

TEST_F(LibroDeClientes, AMergeLosesNoCent)
{
    const Id kept = import_customer("Marta Ruiz", "", 10'000, "2025-12-01");
    // The address of a single space counts as blank, so the merge has to take "Calle 5" from the
    // other customer, and the spaces around the notes have to go.
    ASSERT_TRUE(db.run("UPDATE customers SET notes=' talla M ', address=' ' WHERE id=?1", kept));
    ASSERT_TRUE(db.run("UPDATE customers SET notes='paga tarde', address='Calle 5', credit_limit=900000,"
                       " imported_balance=30000, imported_since='2025-06-01' WHERE id=?1",
                       marta));
    buy_on_credit(marta, 50'000, 5'000);
    ASSERT_TRUE(create_layaway(db, ana, shift, marta, garment_of(9'000), "2026-04-01", 0, "efectivo"));
    ASSERT_TRUE(adjust_wallet(db, rosa, marta, 2'500, "regalo"));

    // The refused merges come before the one that succeeds, so the totals below would also show if
    // one of them had moved anything.
    EXPECT_EQ(merge_customers(db, ana, kept, marta).error().kind, AppError::Kind::Forbidden);
    EXPECT_EQ(message(merge_customers(db, rosa, kept, kept)), "Elige dos clientes distintos.");
    EXPECT_EQ(message(merge_customers(db, rosa, 99, marta)), "No se encontró el cliente.");
    EXPECT_EQ(message(merge_customers(db, rosa, kept, 99)), "No se encontró el cliente a unir.");
    ASSERT_TRUE(merge_customers(db, rosa, kept, marta));
    // Marta is inactive by now, so she can neither be kept in a merge nor be deleted.
    EXPECT_EQ(message(merge_customers(db, rosa, marta, kept)), "No se encontró el cliente.");
    EXPECT_EQ(message(delete_customer(db, rosa, marta)), "No se encontró el cliente.");

    // The balance is 10'000 and 30'000 of imported debt plus 50'000 - 5'000 from the sale, 85'000
    // in all, dated from the older of the two imports.
    const CustomerRow merged{
        {kept, "Marta Ruiz", "6141234567", "Calle 5", "talla M\npaga tarde", 900'000}, 85'000, 1, "2025-06-01"};
    EXPECT_EQ(list_customers(db, "", 100, false), std::vector{merged});
    EXPECT_EQ(get_wallet_balance(db, kept), 2'500);
    EXPECT_EQ(get_customer_credit_balance(db, marta), 0);
    EXPECT_EQ(audited("clientes_unidos"), Texts{"Marta (cliente 1) unido a Marta Ruiz (cliente 2): 5 registros"});

    // An old date without a debt does not make the debt older.
    ASSERT_TRUE(merge_customers(db, rosa, kept, import_customer("Otra", "", 0, "2020-01-01")));
    EXPECT_EQ(list_customers(db, "", 100, false), std::vector{merged});
}

TEST_F(LibroDeClientes, NothingIsPutOnTheAccountOfOneWhoHasLeft)
{
    const Cart dress = garment_of(9'000);
    ASSERT_TRUE(merge_customers(db, rosa, import_customer("Marta Ruiz"), marta));
    // Rosa makes all five calls, so the refusals come from the customer having left and not from a
    // missing permission.
    for (const std::string& refused : {
             message(adjust_wallet(db, rosa, marta, 2'500, "regalo")),
             message(set_credit_limit(db, rosa, marta, 50'000)),
             message(register_credit_sale(db, rosa, shift, dress, {marta})),
             message(register_cash_sale(db, rosa, shift, dress, {.cash = 9'000, .customer_id = marta})),
             message(create_layaway(db, rosa, shift, marta, dress, "2026-04-01", 0, "efectivo")),
         })
        EXPECT_EQ(refused, "No se encontró el cliente.");
}

TEST_F(LibroDeClientes, OnlyAnAdministratorDeletesADebtor)
{
    const Id debtor = import_customer("Delia", "", 15'000);
    EXPECT_EQ(message(delete_customer(db, ana, debtor)),
              "No se puede borrar: tiene saldo pendiente. Solo administración puede borrarlo.");
    EXPECT_EQ(message(delete_customer(db, rosa, 99)), "No se encontró el cliente.");
    // Marta owes nothing, so an employee may delete her. The debtor whom Ana was refused goes
    // through with Rosa, and the audit entry then names the balance.
    ASSERT_TRUE(delete_customer(db, ana, marta));
    ASSERT_TRUE(delete_customer(db, rosa, debtor));

    EXPECT_EQ(audited("cliente"), (Texts{"Baja de cliente 1", "Baja de cliente 2 con saldo de $150.00"}));
    EXPECT_EQ(list_trash(db, 1)->at(0).label, "Cliente Delia");
    EXPECT_EQ(listed(""), Texts{});
    // Deleted customers are still found by id, but their phone is free again: it has no owner, and
    // a new customer can take it.
    EXPECT_EQ(require_customer(db, marta)->name, "Marta");
    EXPECT_EQ(owner_of("6141234567"), 0);
    EXPECT_TRUE(save_customer(db, ana, {.name = "Nueva", .phone = "6141234567"}));
}

TEST_F(LibroDeClientes, OnePhoneHoweverItIsWritten)
{
    // Lupe and Ada have Marta's number in other spellings. Lejana's ends in the same ten digits
    // but has 001 in front and counts as a different phone, and the two with 123456 form no group.
    const Id lupe = import_customer("Lupe", "614 123 4567");
    const Id ada = import_customer("Ada", "5216141234567");
    const Id foreign = import_customer("Lejana", "0016141234567");
    const Id brief = import_customer("Corta", "123456");
    import_customer("Corta también", "123456");
    ASSERT_TRUE(delete_customer(db, ana, import_customer("Borrada", "6141234567")));

    using Names = std::vector<CustomerName>;
    EXPECT_EQ(list_same_phone_customers(db, marta), (Names{{ada, "Ada"}, {lupe, "Lupe"}}));
    for (const Id alone : {foreign, brief, Id{99}})
        EXPECT_EQ(list_same_phone_customers(db, alone), Names{});
    const SharedPhoneGroup group{"6141234567", {{ada, "Ada"}, {lupe, "Lupe"}, {marta, "Marta"}}};
    EXPECT_EQ(find_customers_sharing_phone(db), std::vector{group});

    // Three active customers share this number, and the search settles on Marta, who was stored
    // first.
    EXPECT_EQ(owner_of("+52 614 123-4567"), marta);
    EXPECT_EQ(owner_of("0016141234567"), foreign);
    EXPECT_EQ(owner_of("123456"), 0);
    EXPECT_EQ(owner_of("1234567"), 0);

    EXPECT_EQ(message(register_customer_by_phone(db, ana, "Nora", "614765432")),
              "El teléfono debe tener 10 números.");
    const Id nora = register_customer_by_phone(db, ana, " nora ", "+52 614 765 4321").value();
    EXPECT_EQ(require_customer(db, nora), (Customer{nora, "Nora", "6147654321"}));
}

} // namespace
} // namespace tendora
