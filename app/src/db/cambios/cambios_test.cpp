/*
 * Tries out how changes made on a second computer's copy reach the till's database. A copy is
 * opened from the till's image with a change log installed, then SQL or the program's own
 * functions change one side or both. The copy's log is exported as a change list and applied to
 * the till, and the till's rows or the text of the refusal are compared. Other tests hand the till
 * a list written by hand. The till keeps its state from one exchange to the next within a test.
 */
#include "comun/copia.h"
#include "comun/imagen.h"
#include "db/cambios/aplicar.h"
#include "db/cambios/lista.h"
#include "db/cambios/registro.h"
#include "db/inventario/inventario.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

// The tests compare refusals word for word, so the kinds stay apart. This one answers a malformed
// op, such as the action "d" or a table name with a dot in it.
constexpr std::string_view damaged = "Los cambios llegaron dañados. Intenta otra vez.";
constexpr std::string_view mismatch =
    "Los datos de esta computadora no coinciden con la caja. Actualicen las dos al mismo ejecutable.";
constexpr std::string_view conflict = "Mientras tanto, esto cambió en la caja del negocio. Los datos ya se "
                                      "actualizaron: revísalos y vuelve a hacerlo.";

class ChangeSet : public CashTest {
protected:
    ChangeSet()
    {
        // Tests count on the ids that come of this: shift 1, movement 1 and category 1. The drawer
        // is left with 50000 - 100 = 49900.
        move_money(open_shift(db, ana, 50000).value(), "retiro", "efectivo", 100);
        db.run_batch("INSERT INTO categories(id,name,price,stock) VALUES(1,'Blusa',100,10);"
                     "INSERT INTO settings VALUES('alert_days','3')")
            .value();
    }

    // Only the copy gets a change log; the till's own database has none.
    Db receive_copy() { return open_received_copy(take_image(db).value(), install_change_log).value(); }

    /// Both work on the same state; then the copy's changes travel. Gives the refusal.
    std::string meet(const std::string& on_copy, const std::string& at_till)
    {
        // The copy must be taken before either side changes, or the till's change would already be
        // in it and nothing could clash. What is run at the till stays there, even when the list
        // is refused, and is in the copy that the next call takes.
        Db copy = receive_copy();
        copy.run_batch(on_copy).value();
        db.run_batch(at_till).value();
        return message(apply_change_set(db, rosa, export_change_log(copy).value()));
    }

    // One string for each row: the queries join their columns with ||, which also turns numbers
    // into text.
    Texts texts(std::string_view query) { return db.values<std::string>(query).value(); }
};

TEST_F(ChangeSet, RefusedChangesAreUndoneOnTheCopy)
{
    // quote() keeps NULL, numbers and text apart, so a value that came back as another kind would
    // show.
    constexpr std::string_view rows = "SELECT id||name||quote(price) FROM categories UNION ALL"
                                      " SELECT key||quote(value) FROM settings";
    Db copy = receive_copy();
    // Category 1 is updated twice and Falda is inserted and then updated, so the undo has to get
    // past the states in between.
    ASSERT_TRUE(copy.run_batch("INSERT INTO categories(name,price) VALUES('Falda',1); DELETE FROM settings;"
                               "UPDATE categories SET price=price+1; UPDATE categories SET name='Otra'"));
    ASSERT_TRUE(undo_logged_changes(copy));
    EXPECT_EQ(copy.values<std::string>(rows).value(), texts(rows));
    EXPECT_FALSE(has_pending_changes(copy));
}

TEST_F(ChangeSet, ARowThatWasJustSentIsNotTakenForTheOneThatHasItsIdAtTheTill)
{
    Db copy = receive_copy();
    ASSERT_TRUE(db.run_batch("INSERT INTO customers(name,created_at) VALUES('Eva','10:00');"
                             "INSERT INTO categories(name,price) VALUES('Falda',1)"));
    ASSERT_TRUE(copy.run_batch("INSERT INTO customers(name,created_at) VALUES('Inés','10:01');"
                               "INSERT INTO categories(name,price) VALUES('Gorra',1)"));
    // Gorra has id 2 on the copy, but Falda took 2 at the till, so Gorra gets another id there.
    // The copy goes on using 2.
    ASSERT_TRUE(apply_change_set(db, rosa, export_change_log(copy).value()));
    for (const char* change : {"UPDATE customers SET credit_limit=500", "DELETE FROM customers",
                               "UPDATE categories SET stock=20 WHERE name='Gorra'"}) {
        // Without clearing, the inserts would travel a second time. Now the list holds one change
        // to a row whose id means another row at the till. Even a stock, which is otherwise
        // merged, must not land on Falda.
        ASSERT_TRUE(clear_change_log(copy) && copy.run(change));
        EXPECT_EQ(message(apply_change_set(db, rosa, export_change_log(copy).value())), conflict) << change;
    }
}

TEST_F(ChangeSet, TheCopyListsWhatWasCommittedRowByRow)
{
    Db copy = receive_copy();
    {
        // Leaving the block rolls the deletion back, and what was logged for it has to go with it.
        const auto never_committed = Transaction::begin(copy);
        ASSERT_TRUE(copy.run("DELETE FROM categories"));
    }
    EXPECT_EQ(message(copy.run("UPDATE users SET name='Otra'")), only_at_the_till);
    EXPECT_FALSE(has_pending_changes(copy));

    ASSERT_TRUE(copy.run_batch("INSERT INTO audit VALUES(9,'hoy',NULL,'a','ñ\n\"\x1f');"
                               "UPDATE settings SET value='5'; DELETE FROM settings"));
    // A row changed twice gives two ops, in the order they happened, and the second starts from
    // the "5" that the first left. Columns come sorted by name, and control characters are escaped
    // while ñ stays as it is.
    EXPECT_EQ(export_change_log(copy).value(),
              R"([{"t":"audit","a":"I","v":null,)"
              R"("w":{"action":"a","at":"hoy","detail":"ñ\n\"\u001f","id":9,"user_id":null}},)"
              R"({"t":"settings","a":"U","v":{"key":"alert_days","value":"3"},)"
              R"("w":{"key":"alert_days","value":"5"}},)"
              R"({"t":"settings","a":"D","v":{"key":"alert_days","value":"5"},"w":null}])");
    EXPECT_TRUE(has_pending_changes(copy));
    ASSERT_TRUE(clear_change_log(copy));
    EXPECT_EQ(export_change_log(copy), "[]");

    EXPECT_EQ(export_change_log(db), "[]");
    EXPECT_TRUE(clear_change_log(db));
}

TEST_F(ChangeSet, ATableThatNoListNamesIsTheTillsAlone)
{
    ASSERT_TRUE(db.run("CREATE TABLE suppliers(id INTEGER PRIMARY KEY, name TEXT)"));
    Db copy = receive_copy();
    EXPECT_EQ(message(copy.run("INSERT INTO suppliers(name) VALUES('Norte')")), only_at_the_till);
    // The till refuses by itself as well, since a list need not come from a copy that has refused
    // the change.
    EXPECT_EQ(message(apply_change_set(db, rosa, R"([{"t":"suppliers","a":"I","w":{"id":1}}])")), only_at_the_till);
}

TEST(ChangeList, ValuesKeepTheirKind)
{
    // An op may be an array in the order t, a, v, w, or an object, where an unknown key is
    // skipped. 9223372036854775808 is one more than an int64 holds and becomes a double, the array
    // in "e" becomes NULL, and of two columns "f" the last counts.
    const auto list = read_change_list(R"( [["t","I",null,{"a":true,"b":-9223372036854775808,"c":1.0,
        "d":9223372036854775808,"e":[1],"f":1,"f":"x"}], {"a":"D","t":"u","más":1}] )");
    ASSERT_TRUE(list);
    EXPECT_EQ(list->at(0).after, (RowValues{{"a", std::int64_t{1}},
                                            {"b", INT64_MIN},
                                            {"c", 1.0},
                                            {"d", 9223372036854775808.0},
                                            {"e", {}},
                                            {"f", "x"}}));
    EXPECT_FALSE(list->at(0).before || list->at(1).before || list->at(1).after);

    // A repeated key is refused in the op itself, unlike a repeated column within a row. The array
    // form needs all four places, even if the last is null.
    for (const char* text : {"", "{}", "[]x", "[1]", R"([{"t":"a"}])", R"([{"t":"a","t":"b","a":"I"}])",
                             R"([{"t":"a","a":"I","w":[]}])", R"([{"t":1,"a":"I"}])", R"([["a","I",null]])"})
        EXPECT_FALSE(read_change_list(text)) << text;
    EXPECT_FALSE(
        read_change_list(R"([{"t":"a","a":"I","w":{"x":)" + std::string(200, '[') + std::string(200, ']') + "}}]"));
}

TEST_F(ChangeSet, ARefusedOpUndoesThoseBeforeIt)
{
    // The first op at fault decides the message: sales is refused for its table before its action
    // "?" or the malformed name after it counts. Table names must match in case too, although
    // SQLite would take "Users" for users. In the last case the copy's change, added to the till's
    // stock of 10, would overflow.
    const std::pair<std::string, std::string_view> cases[] = {
        {R"({"t":"sales","a":"?"},{"t":"a;","a":"I"})", only_at_the_till},
        {R"({"t":"users","a":"D","v":{"id":2}})", only_at_the_till},
        {R"({"t":"Users","a":"U","v":{"id":2,"role":"empleada"},"w":{"role":"admin"}})", mismatch},
        {R"({"t":"AUDIT","a":"D","v":{"id":1}})", mismatch},
        {R"({"t":"Movements","a":"D","v":{"id":1}})", mismatch},
        {R"({"t":"sqlite_master","a":"D","v":{}})", mismatch},
        {R"({"t":"pragma_table_list","a":"D","v":{}})", mismatch},
        {R"({"t":"","a":"D","v":{}})", mismatch},
        {R"({"t":"main.users","a":"D","v":{"id":2}})", damaged},
        {R"({"t":"users\u0000","a":"D","v":{"id":2}})", damaged},
        {R"({"t":"packs; DROP TABLE users","a":"D","v":{}})", damaged},
        {R"({"t":"audit","a":"D","v":{"id":1}})", only_at_the_till},
        {R"({"t":"audit","a":"U","v":{"id":1,"user_id":2},"w":{"user_id":1}})", only_at_the_till},
        {R"({"t":"movements","a":"I","w":{"id":7,"kind":"ingreso"}})", only_at_the_till},
        {R"({"t":"movements","a":"U","v":{"id":1,"kind":"retiro"},"w":{"kind":"ingreso"}})", only_at_the_till},
        {R"({"t":"packs","a":"d","v":{"id":1}})", damaged},
        {R"({"t":"packs","a":"U","v":{"id":1}})", conflict},
        {R"({"t":"packs","a":"I","w":{"id":"1"}})", conflict},
        {R"({"t":"packs","a":"U","v":{"id":1,"owed":1},"w":{"owed":2}})", conflict},
        {R"({"t":"categories","a":"U","v":{"id":1,"stock":0},"w":{"stock":9223372036854775807}})", conflict},
    };
    // Goes before each case and could be applied alone, so a price of 120 left behind would show
    // in the image.
    const std::string sound = R"([{"t":"categories","a":"U","v":{"id":1,"price":100},"w":{"price":120}},)";
    const std::string before = take_image(db).value();
    for (const auto& [op, refusal] : cases) {
        EXPECT_EQ(message(apply_change_set(db, rosa, sound + op + "]")), refusal) << op;
        ASSERT_TRUE(take_image(db) == before) << op;
    }
    EXPECT_EQ(apply_change_set(db, rosa, sound + R"({"t":"packs","a":"I","w":{"id":1}}])").error().kind,
              AppError::Kind::Sql);
    EXPECT_EQ(message(apply_change_set(db, ana, "[]")),
              "Solo administración puede hacer cambios desde otra computadora.");
    EXPECT_EQ(apply_change_set(db, rosa, "[]"), Texts());
    EXPECT_TRUE(take_image(db) == before);
}

TEST_F(ChangeSet, OnlyTheTillsOwnColumnsReachAStatement)
{
    // Names that are not exactly a column of the till are skipped, "PRICE" and "rowid" among them,
    // and an update leaves the id alone. Values stay plain data: the name becomes ';-- and the
    // text "1 OR 1=1" matches no id, which a deletion lets pass.
    ASSERT_TRUE(apply_change_set(db, rosa, R"([
        {"t":"categories","a":"U","v":{"id":1,"name":"Blusa","PRICE":100},
         "w":{"id":5,"rowid":6,"name":"';--","PRICE":1,"price\"=2,\"stock":3}},
        {"t":"settings","a":"I","w":{"key":"k","value":"v","x) SELECT pin_hash FROM users;--":1}},
        {"t":"categories","a":"D","v":{"id":"1 OR 1=1"}}])"));
    EXPECT_EQ(texts("SELECT id||name||price||' '||stock FROM categories"), Texts{"1';--100 10"});
    EXPECT_EQ(texts("SELECT key||value FROM settings ORDER BY key"), (Texts{"alert_days3", "kv"}));
}

TEST_F(ChangeSet, NewRowsGetTheTillsIdsAndNeverThatOfADeletedCategory)
{
    Db copy = receive_copy();
    // Uses up id 2 at the till after the copy was taken, so the copy will still give 2 to Falda
    // and 3 to Saco.
    ASSERT_TRUE(delete_category(db, rosa, save_category(db, rosa, {.name = "Gorra", .price = 50}).value()).value());
    for (const char* name : {"Falda", "Saco"}) {
        const Id id = save_category(copy, rosa, {.name = name, .price = 200}).value();
        ASSERT_TRUE(register_stock_entry(copy, rosa, id, id * 10, 50, name, ""));
    }
    // Falda goes from 2 to 3 and Saco from 3 to 4, and their stock entries must follow in one
    // step. Translating twice would take Falda's entry on to Saco.
    ASSERT_TRUE(apply_change_set(db, rosa, export_change_log(copy).value()));
    EXPECT_EQ(texts("SELECT c.id||name||stock||lot FROM categories c JOIN stock_entries ON category_id=c.id"
                    " ORDER BY c.id"),
              (Texts{"3Falda20Falda", "4Saco30Saco"}));
}

TEST_F(ChangeSet, WhatBothChangedIsMergedWhereItCanBe)
{
    // From 10 the copy took 3 and the till 2, which leaves 5. The price is the same on both sides,
    // and the name changed only at the till.
    EXPECT_EQ(
        meet("UPDATE categories SET stock=7, price=120", "UPDATE categories SET stock=8, price=120, name='B'"), "");
    EXPECT_EQ(texts("SELECT name||price||' '||stock FROM categories"), Texts{"B120 5"});

    EXPECT_EQ(meet("UPDATE settings SET value='copia'; INSERT INTO settings VALUES('b','copia'),('c','copia')",
                   "UPDATE settings SET value='caja'; INSERT INTO settings VALUES('b','caja')"),
              "");
    EXPECT_EQ(texts("SELECT value FROM settings ORDER BY key"), (Texts{"caja", "caja", "copia"}));

    // The same new row on both sides is no clash here: the copy's 900 replaces 800. Deleting what
    // is already gone passes too.
    EXPECT_EQ(meet("INSERT INTO pay_profiles(user_id,weekly) VALUES(2,900); DELETE FROM categories",
                   "INSERT INTO pay_profiles(user_id,weekly) VALUES(2,800); DELETE FROM categories"),
              "");
    EXPECT_EQ(texts("SELECT user_id||' '||weekly FROM pay_profiles"), Texts{"2 900"});

    ASSERT_TRUE(db.run("INSERT INTO packs(day,created_at,user_id,amount,owed) VALUES('hoy','hoy',1,900,900)"));
    // Both sides arrive at 700, yet 400 was paid in all, so equal results must not pass as
    // agreement here.
    EXPECT_EQ(meet("UPDATE packs SET owed=owed-200", "UPDATE packs SET owed=owed-200"), conflict);
}

TEST_F(ChangeSet, GoodsReceivedOnBothSidesAddUpAndACountIsMadeOnce)
{
    Db copy = receive_copy();
    for (Db* store : {&copy, &db})
        ASSERT_TRUE(register_stock_entry(*store, rosa, 1, 12, 50, "Paca", ""));
    ASSERT_TRUE(apply_change_set(db, rosa, export_change_log(copy).value()));
    // Both stocks went from 10 to 22, but each side has its own entry of 12: 10 + 12 + 12 = 34.
    EXPECT_EQ(texts("SELECT stock||' '||(SELECT SUM(pieces) FROM stock_entries) FROM categories"), Texts{"34 24"});

    constexpr const char* count = "UPDATE categories SET stock=30";
    // With no entry behind it, the same new stock is one count made twice. Adding both changes of
    // -4 to 34 would give 26.
    EXPECT_EQ(meet(count, count), "");
    EXPECT_EQ(texts("SELECT stock||'' FROM categories"), Texts{"30"});
}

TEST_F(ChangeSet, ACodeThatAnotherCategoryHasByNowIsAConflict)
{
    const std::string others =
        "INSERT INTO categories(name,price,barcode,letter) VALUES('Falda',1,'75','f'),('Saco',1,'76','s')";
    ASSERT_TRUE(db.run_batch(others));
    for (const std::string code : {"barcode", "letter"}) {
        const std::string take = "UPDATE categories SET " + code + "='b' WHERE name=";
        EXPECT_EQ(meet(take + "'Blusa'", take + "'Falda'"), conflict) << code;
        EXPECT_EQ(meet("INSERT INTO categories(name,price," + code + ") VALUES('Gorra',1,'n')",
                       "UPDATE categories SET " + code + "='n' WHERE name='Falda'"),
                  conflict)
            << code;
        // In the letter round Falda goes from n to s while Saco still has s, and then Saco goes to
        // n. Codes can therefore be compared only once the whole list is applied.
        EXPECT_EQ(
            meet("UPDATE categories SET " + code + "=CASE name WHEN 'Falda' THEN 's' ELSE 'n' END WHERE id>1", ""),
            "")
            << "exchanged";
    }
    // Two that have had the same for long are nobody's conflict.
    ASSERT_TRUE(db.run("UPDATE categories SET barcode='75'"));
    EXPECT_EQ(meet("UPDATE categories SET price=7", ""), "");
}

TEST_F(ChangeSet, AShiftThatWasCutMeanwhileKeepsItsMovements)
{
    for (const char* change :
         {"UPDATE movements SET amount=5", "INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount)"
                                           " VALUES(1,1,'hoy','retiro','efectivo',5)"}) {
        EXPECT_EQ(meet(change, "UPDATE shifts SET closed_at='hoy'"),
                  "El turno de la caja ya se cerró o cambió. Los datos ya se actualizaron: vuelve a hacerlo.");
        // The withdrawal of 100 from the fixture is all there is, neither altered to 5 nor joined
        // by another 5.
        EXPECT_EQ(db.value<Cents>("SELECT SUM(amount) FROM movements"), 100);
    }
}

TEST_F(ChangeSet, ACorrectedPaymentReachesItsTicket)
{
    ASSERT_TRUE(db.run_batch("INSERT INTO sales(id,shift_id,user_id,created_at,kind,total,cash,change_given)"
                             " VALUES(1,1,1,'hoy','contado',100,150,50);"
                             "UPDATE movements SET kind='venta', method='efectivo', ref_id=1"));
    Db copy = receive_copy();
    // A list may not touch sales, so the till has to carry the new method over to the ticket
    // itself, which it finds through ref_id.
    ASSERT_TRUE(modify_movement(copy, rosa, 1, 100, "tarjeta", ""));
    ASSERT_TRUE(apply_change_set(db, rosa, export_change_log(copy).value()));
    EXPECT_EQ(texts("SELECT cash||' '||change_given||' '||card FROM sales"), Texts{"0 0 100"});
}

TEST_F(ChangeSet, AWithdrawalTakesNoMoreThanTheDrawerHolds)
{
    constexpr const char* withdraw = "INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount)"
                                     " VALUES(1,1,'hoy','retiro','efectivo',10000)";
    // 50000 - 40001 leaves 9999, one less than the withdrawal needs; with 40000 it takes exactly
    // what is there.
    EXPECT_EQ(meet(withdraw, "UPDATE movements SET amount=40001"), conflict);
    EXPECT_EQ(meet(withdraw, "UPDATE movements SET amount=40000"), "");
}

} // namespace
} // namespace tendora
