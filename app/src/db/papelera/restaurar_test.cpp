// Stock, debts and drawers after deletions and restores of every kind are the random walk's (pruebas/paseo).
#include "db/apartados/apartados.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "db/inventario/letras.h"
#include "db/papelera/papelera.h"
#include "db/papelera/restaurar.h"
#include "db/usuarios/usuarios.h"
#include "db/ventas/cancelacion.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

// The store is new for each test, so the first category, customer, shift, ticket and bin entry are
// all number 1. The tests count on this: entries are numbered in the order of the deletions, and
// restore_from_trash(db, rosa, 2) names the second thing deleted.
class Restoring : public CashTest {
protected:
    Cart skirt() const { return {{new_cart_line(skirts, "Falda", 12'000)}}; }
    // Reads `shift` when called, so after a test assigns a new shift to it, the next sale falls in
    // that one.
    Id sell()
    {
        return register_cash_sale(db, ana, shift, skirt(), {.cash = 12'000, .customer_id = marta})->sale_id;
    }
    // A failed ASSERT leaves only this function, not the test that called it.
    void cut() { ASSERT_TRUE(close_shift(db, rosa, everybodys_pin, {.shift_id = shift})); }
    std::string read(std::string_view sql) { return db.value<std::string>(sql).value(); }

    // Fields are initialised in the order of their declaration.
    Id skirts = save_category(db, rosa, {.name = "Falda", .price = 12'000, .stock = 10}).value();
    Id marta = save_customer(db, rosa, {.name = "Marta"}).value();
    Id shift = open_shift(db, rosa, 0).value();
};

TEST_F(Restoring, IsForAdministratorsAndHappensOnce)
{
    // The ticket's deletion makes entry 1; entry 2 does not exist, hence the "not found" below.
    ASSERT_TRUE(delete_ticket(db, rosa, sell()));
    EXPECT_EQ(message(restore_from_trash(db, ana, 1)), "Solo un administrador puede restaurar lo que se borró.");
    EXPECT_EQ(message(restore_from_trash(db, rosa, 2)), "No se encontró lo borrado.");
    EXPECT_EQ(restore_from_trash(db, rosa, 1), "");
    // A restored entry stays in the bin, marked with who restored it. That is how a second attempt
    // is recognised and refused.
    EXPECT_EQ(message(restore_from_trash(db, rosa, 1)), "Esto ya se restauró.");
    EXPECT_EQ(audited("restaurar"), Texts{"ticket: Ticket 1 · Venta · $120.00"});
    EXPECT_EQ(list_trash(db, 1)->front().restored_by, "Rosa");
}

TEST_F(Restoring, RowsFollowTheNumbersThatChanged)
{
    // Leaves two tickets: the cash sale, and the one made by delivering a layaway that was paid in
    // full by card at once. The second ticket points to its layaway through ref_id.
    const auto work = [&] {
        sell();
        const Id layaway = create_layaway(db, ana, shift, marta, skirt(), "2999-01-01", 12'000, "tarjeta").value();
        ASSERT_TRUE(deliver_layaway(db, ana, shift, layaway));
    };
    work();
    cut();
    // Takes the tickets and the layaway of the shift along, which frees their numbers. The second
    // round of work then uses shift 1, layaway 1 and tickets 1 and 2 again.
    ASSERT_TRUE(delete_shift(db, rosa, shift));
    shift = open_shift(db, rosa, 0).value();
    work();

    // What is alive keeps its numbers; what returns takes the next ones. Tickets 1 and 2 are in
    // use, so the old ones become 3 and 4.
    const std::string note = "El turno 1 regresó con el número 2. El apartado 1 regresó con el número 2. "
                             "El ticket 1 regresó con el número 3. El ticket 2 regresó con el número 4.";
    EXPECT_EQ(restore_from_trash(db, rosa, 1), note);
    EXPECT_EQ(list_trash(db, 1)->front().restored_note, note);
    EXPECT_TRUE(audited("restaurar").at(0).ends_with(" (" + note + ")"));
    // The first half of each list is the living rows, the second half the restored ones. Ticket 4
    // must name shift 2 and layaway 2; with its old references it would hang from the living shift
    // 1 and layaway 1.
    EXPECT_EQ(read("SELECT group_concat(shift_id||':'||COALESCE(ref_id,'-')) FROM sales"), "1:-,1:1,2:-,2:2");
    // ref_id means a ticket for "venta" and a layaway for "apartado", so the new number depends on
    // the kind of the movement: ticket 1 became 3, while layaway 1 became 2.
    EXPECT_EQ(read("SELECT group_concat(shift_id||kind||ref_id) FROM movements"),
              "1venta1,1apartado1,2venta3,2apartado2");
    EXPECT_EQ(read("SELECT group_concat(sale_id) FROM sale_items"), "1,2,3,4");
    EXPECT_EQ(read("SELECT group_concat(sale_id) FROM wallet"), "1,2,3,4");
    EXPECT_EQ(read("SELECT group_concat(layaway_id) FROM layaway_items"), "1,2");
}

// A ticket of two lines goes to the bin, and later sales take up its numbers.
TEST_F(Restoring, LinesKeepTheirOrderWhenOnlySomeNumbersWereTaken)
{
    const Cart two{{new_cart_line({}, "Primera", 100), new_cart_line({}, "Segunda", 100)}};
    ASSERT_TRUE(delete_ticket(db, rosa, register_simple_sale(db, ana, shift, two, 200, 0)->sale_id));
    sell();
    const Id second = sell();
    sell();
    // Opens a gap among the numbers in use, so that one of the two old lines finds its number
    // taken and the other finds it free.
    ASSERT_TRUE(delete_ticket(db, rosa, second));
    EXPECT_EQ(restore_from_trash(db, rosa, 1), "El ticket 1 regresó con el número 4.");
    // If only the line whose number was taken moved to a new one at the end, "Segunda" would come
    // before "Primera".
    EXPECT_EQ(require_sale(db, 4)->items.front().description, "Primera");
}

// The ticket is entry 1 and its shift entry 2. The new shift has the same number as the deleted
// one, so the number alone cannot tell whether the ticket's shift is there.
TEST_F(Restoring, ATicketNeverLandsInTheShiftThatTookTheNumberOfItsOwn)
{
    ASSERT_TRUE(delete_ticket(db, rosa, sell()));
    cut();
    ASSERT_TRUE(delete_shift(db, rosa, shift));
    ASSERT_EQ(open_shift(db, rosa, 0), shift);

    // The front of the list is the shift, the latest thing deleted, and the refusal must name it
    // by that label.
    EXPECT_EQ(message(restore_from_trash(db, rosa, 1)),
              "Primero restaura «" + list_trash(db, 1)->front().label + "», que también está en la papelera.");
    EXPECT_EQ(restore_from_trash(db, rosa, 2), "El turno 1 regresó con el número 2.");
    // The note is empty because ticket number 1 was still free; only the shift had to change its
    // number.
    EXPECT_EQ(restore_from_trash(db, rosa, 1), "");
    // The living shift 1 must gain nothing. The old shift, now 2, was closed when its ticket was
    // already gone, so the restore has to raise its expected cash to the 12'000 of the sale.
    EXPECT_EQ(expected_cash(get_shift_summary(db, 1).value()), 0);
    EXPECT_EQ(get_shift(db, 2).value()->expected_cash, 12'000);
}

TEST_F(Restoring, WhatWasDeletedBeforeAMergeComesBackOnTheCustomerWhoStayed)
{
    ASSERT_TRUE(
        delete_ticket(db, rosa, register_credit_sale(db, rosa, shift, skirt(), {.customer_id = marta}).value()));
    // Half of the 12'000 is paid, so the layaway is still active when it is deleted.
    ASSERT_TRUE(delete_layaway(
        db, rosa, create_layaway(db, ana, shift, marta, skirt(), "2999-01-01", 6'000, "tarjeta").value()));
    const Id second = save_customer(db, rosa, {.name = "Marta R."}).value();
    const Id third = save_customer(db, rosa, {.name = "Marta Ruiz"}).value();
    // Marta is merged into the second customer, and the second into the third. Both entries still
    // carry Marta's number, so the restore has to follow two steps to reach the one who stayed.
    ASSERT_TRUE(merge_customers(db, rosa, second, marta));
    ASSERT_TRUE(merge_customers(db, rosa, third, second));

    for (const Id entry : {1, 2})
        ASSERT_TRUE(restore_from_trash(db, rosa, entry));
    const std::vector<CustomerRow> debtors = list_open_accounts(db).value();
    ASSERT_EQ(debtors.size(), 1u);
    EXPECT_EQ(debtors[0].id, third);
    EXPECT_EQ(debtors[0].balance, 12'000);
    EXPECT_EQ(debtors[0].active_layaways, 1);
}

TEST_F(Restoring, BringsBackCustomersStaffAndCategories)
{
    ASSERT_TRUE(delete_customer(db, rosa, marta));
    ASSERT_TRUE(delete_customer(db, rosa, save_customer(db, rosa, {.name = "Olga"}).value()));
    // With her row gone, Olga can come back only from the copy in the bin.
    ASSERT_TRUE(db.run("DELETE FROM customers WHERE name='Olga'"));
    ASSERT_TRUE(delete_user(db, rosa, ana.id).value());
    ASSERT_TRUE(delete_category(db, rosa, skirts).value());
    // Takes the number of the deleted category, so "Falda" has to return under 2, with its stock
    // of 10. The note stays empty all the same: a category's new number is not reported.
    ASSERT_TRUE(db.run("INSERT INTO categories(id,name,price) VALUES(?1,'Blusa',8000)", skirts));

    for (const Id entry : {1, 2, 3, 4})
        EXPECT_EQ(restore_from_trash(db, rosa, entry), "");
    EXPECT_EQ(read("SELECT group_concat(id||name||active) FROM customers"), "1Marta1,2Olga1");
    // Her old PIN still opens, and she is equal in every compared field to the user she was.
    EXPECT_EQ(verify_pin(db, ana.id, everybodys_pin).value(), ana);
    EXPECT_EQ(read("SELECT group_concat(id||name||stock) FROM categories"), "1Blusa0,2Falda10");
}

TEST_F(Restoring, ACategorysCodesStayWithWhoeverTookThem)
{
    const Id blouses =
        save_lettered_category(db, rosa, {.name = "Blusa", .price = 80'00, .barcode = "750"}, "b").value();
    ASSERT_TRUE(delete_category(db, rosa, blouses).value());
    ASSERT_TRUE(save_lettered_category(db, rosa, {.name = "Bolsa", .price = 130'00, .barcode = "750"}, "b"));
    EXPECT_EQ(restore_from_trash(db, rosa, 1), "Regresó sin código de barras ni letra, que ya tiene Bolsa.");
    // SQLite joins text with NULL into NULL, and group_concat leaves NULL out. "Blusa" is in the
    // list, so its barcode and letter came back as empty text.
    EXPECT_EQ(read("SELECT group_concat(name||barcode||letter) FROM categories WHERE name LIKE 'B%'"),
              "Blusa,Bolsa750b");
}

TEST_F(Restoring, ADebtNeverLandsOnWhoHasLeftTheBook)
{
    ASSERT_TRUE(
        delete_ticket(db, rosa, register_credit_sale(db, rosa, shift, skirt(), {.customer_id = marta}).value()));
    // Marta's only debt is in the bin by now, and her own deletion becomes entry 2.
    ASSERT_TRUE(delete_customer(db, rosa, marta));
    EXPECT_EQ(message(restore_from_trash(db, rosa, 1)),
              "Primero restaura «Cliente Marta», que también está en la papelera.");
    EXPECT_EQ(restore_from_trash(db, rosa, 2), "");
    EXPECT_EQ(restore_from_trash(db, rosa, 1), "");
    EXPECT_EQ(list_open_accounts(db)->size(), 1u);
}

/// Until lately, a category could be deleted while only the bin knew of its tickets.
TEST_F(Restoring, ATicketWaitsForItsCategory)
{
    ASSERT_TRUE(delete_ticket(db, rosa, sell()));
    // Makes the category's entry by hand. The rows must be copied before the DELETE, or there
    // would be nothing to copy.
    ASSERT_TRUE(snapshot_rows_to_trash(db, create_trash_entry(db, rosa, "categoria", "Categoría Falda").value(),
                                       "categories", "id=?1", skirts));
    ASSERT_TRUE(db.run("DELETE FROM categories"));
    EXPECT_EQ(message(restore_from_trash(db, rosa, 1)),
              "Primero restaura «Categoría Falda», que también está en la papelera.");
    EXPECT_EQ(restore_from_trash(db, rosa, 2), "");
    EXPECT_EQ(restore_from_trash(db, rosa, 1), "");
    // The category was copied after the ticket's deletion had put the skirt back, so it returns
    // with 10; restoring the ticket takes one out again.
    EXPECT_EQ(db.value<int>("SELECT stock FROM categories"), 9);
}

TEST_F(Restoring, AnEntryThatWasTamperedWithRestoresNothing)
{
    ASSERT_TRUE(delete_ticket(db, rosa, sell()));
    // This text is no column of the table; pasted into an INSERT, it would end the list of columns
    // and turn the rest into a SELECT.
    ASSERT_TRUE(db.run("UPDATE trash_rows SET col='note\") SELECT ?,?,?,?,?,?,?,?,? --'"
                       " WHERE tbl='wallet' AND col='note'"));
    EXPECT_FALSE(restore_from_trash(db, rosa, 1));
    // The failure concerns a row of the wallet, yet the sale must not remain either: the entry is
    // restored whole or not at all, and still counts as unrestored.
    EXPECT_EQ(db.value<int>("SELECT COUNT(*) FROM sales"), 0);
    EXPECT_EQ(count_unrestored_trash(db), 1);

    // Now each row claims to belong to a table that has no part in restoring a ticket. The call
    // succeeds, but no sale comes back.
    ASSERT_TRUE(db.run("UPDATE trash_rows SET tbl='settings'"));
    EXPECT_EQ(restore_from_trash(db, rosa, 1), "");
    EXPECT_EQ(db.value<int>("SELECT COUNT(*) FROM sales"), 0);
}

} // namespace
} // namespace tendora
