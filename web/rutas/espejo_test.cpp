/*
 * Plays a second computer against the real routes: it downloads a copy, works on it with the
 * store's own operations and sends the recorded changes back. The tests check that the copy holds
 * no secrets and leaves the till as it was, that few copies are made at once, and that the changes
 * arrive as if made at the till or not at all.
 */
#include "comun/copia.h"
#include "comun/imagen.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/base/esquema.h"
#include "db/cambios/registro.h"
#include "db/pagos/nomina.h"
#include "db/pagos/pacas.h"
#include "db/pagos/sueldos.h"
#include "db/reportes/pacas.h"
#include "db/usuarios/usuarios.h"
#include "pruebas/web/cambios.h"
#include "web_admin/backend.h"

#include <future>

namespace tendora::web {
namespace {

class SecondComputer : public ChangesTest {
protected:
    // Opened with `install_change_log`, so that work on the copy is recorded for `send` to export.
    Db download() { return open_received_copy(admin.get("/api/espejo").body, install_change_log).value(); }

    // Goes without an `origin` header, which the guard lets through.
    Reply send(std::string list) { return admin.with("origin", std::nullopt).post_text("/api/cambios", list); }
    Reply send(Db& copy) { return send(export_change_log(copy).value()); }

    /// A day's work at home, by the store's own operations.
    void work_on(Db& store)
    {
        // Runs on the copy and on the expected store alike, so both must end up with the same
        // rows. Later steps use ids from earlier ones, which the till has to keep together when it
        // gives out its own.
        ASSERT_TRUE(register_customer_by_phone(store, rosa, "Inés Peña", "6149990000"));
        const Id skirt = save_category(store, rosa, {.name = "Falda", .price = 22000}).value();
        ASSERT_TRUE(register_stock_entry(store, rosa, skirt, 12, 9000, "Paca 7", ""));
        ASSERT_TRUE(register_stock_entry(store, rosa, blouse, 4, 5000, "Paca 7", ""));
        ASSERT_TRUE(save_settings(store, rosa, {{"ticket_footer", "Vuelva\npronto"}}));
        ASSERT_TRUE(save_pay_profile(store, rosa, {.user_id = ana.id, .weekly = 250000}));
        ASSERT_TRUE(pay_employee(store, rosa,
                                 {.user_id = ana.id,
                                  .kind = "sueldo",
                                  .period_from = "2026-02-21",
                                  .period_to = "2026-02-27",
                                  .base = 30000,
                                  .source = "caja"}));
        const Id bale =
            buy_pack_from_supplier(
                store, rosa,
                {.day = "2026-03-05", .price = 90000, .paid = 10000, .supplier = "Norte", .source = "caja"})
                .value();
        // Of the price of 90000, 10000 was paid at once and 20000 now, so 60000 stays owed.
        ASSERT_TRUE(pay_pack_instalment(store, rosa, bale, 20000, "bolsa"));
        ASSERT_TRUE(withdraw_cash(store, rosa, shift, 5000, "Garrafón", {}));
    }
};

TEST_F(SecondComputer, TheImageHoldsNoSecretInAnyByte)
{
    // Whether freed pages are wiped depends on how SQLite was built.
    ASSERT_TRUE(db.run("PRAGMA secure_delete=OFF"));
    // Luz is deleted below, after her hash is noted, so the hash remains only in space that the
    // file no longer uses.
    ASSERT_TRUE(
        db.run("INSERT INTO users(id,name,pin_hash,role) VALUES(3,'Luz',?1,'empleada')", cheap_pin_hash("654321")));
    Texts secrets = db.values<std::string>("SELECT pin_hash FROM users").value();
    ASSERT_TRUE(delete_user(db, rosa, 3).value());
    std::string long_draft;
    // A draft too long for one page. The short one saved over it frees pages that still hold the
    // old text.
    while (long_draft.size() < 200'000)
        long_draft += "borrador viejo ";
    ASSERT_TRUE(save_draft(db, long_draft));
    ASSERT_TRUE(save_draft(db, "borrador nuevo"));
    // The printer and the backup folder must not leave the till, the three switches must arrive
    // turned off, and `lock_minutes` must arrive unchanged.
    ASSERT_TRUE(save_settings(db, rosa,
                              {{"printer", "Térmica80"},
                               {"backup_dirs", "/media/llave"},
                               {"open_drawer", "1"},
                               {"print_ticket", "1"},
                               {"auto_backup", "1"},
                               {"lock_minutes", "17"}}));
    secrets.insert(secrets.end(), {"$argon2", "borrador viejo", "borrador nuevo", "Térmica80", "/media/llave"});
    const Json before = list_all_rows(db);

    const Reply reply = admin.get("/api/espejo");
    ASSERT_EQ(reply.status, 200);
    // Shows that each secret really is in the till's own bytes; otherwise its absence from the
    // copy would prove nothing.
    const std::string at_the_till = take_image(db).value();
    for (const std::string& secret : secrets) {
        EXPECT_TRUE(at_the_till.contains(secret)) << secret;
        EXPECT_FALSE(reply.body.contains(secret)) << secret;
    }
    // The cleaning must happen in the copy: the till keeps its rows, and Rosa's PIN still works.
    EXPECT_EQ(list_all_rows(db), before);
    EXPECT_TRUE(verify_pin(db, rosa.id, everybodys_pin).value());

    // Bytes 18 and 19 of an SQLite file are its write and read versions. 1 stands for the rollback
    // journal and 2 for WAL, so the copy opens without a WAL file.
    EXPECT_EQ(reply.body.substr(18, 2), "\1\1");
    EXPECT_EQ(reply.header("x-version"), std::to_string(schema_version));
    EXPECT_EQ(reply.header("x-usuario"), "1");
    Db copy = open_received_copy(reply.body, install_change_log).value();
    const GeneralSettings settings = load_general_settings(copy, "").value();
    EXPECT_FALSE(settings.open_drawer || settings.print_ticket || settings.auto_backup);
    EXPECT_EQ(settings.lock_minutes, 17);
    EXPECT_EQ(copy.value<std::string>("PRAGMA main.integrity_check"), "ok");
    const char* const schema = "SELECT name||ifnull(sql,'') FROM main.sqlite_master ORDER BY name";
    EXPECT_EQ(copy.values<std::string>(schema).value(), db.values<std::string>(schema).value());
    // Leaves out the tables that the cleaning changes and rows that mention `pin_hash`; the rest
    // must agree row for row.
    const auto rows_not_cleaned = [](Db& store) {
        Texts rows = list_all_rows(store);
        std::erase_if(rows, [](const std::string& row) {
            return row.starts_with("users|") || row.starts_with("draft|") || row.starts_with("settings|") ||
                   row.contains("pin_hash");
        });
        return rows;
    };
    EXPECT_EQ(rows_not_cleaned(copy), rows_not_cleaned(db));
    // Equal only if each hash in the copy is an empty text: a NULL would make the whole term NULL,
    // and `group_concat` would skip that user.
    EXPECT_EQ(copy.value<std::string>("SELECT group_concat(name||role||pin_hash) FROM users"),
              db.value<std::string>("SELECT group_concat(name||role) FROM users"));

    // An automatic copy is answered but not logged, so the two downloads leave one line.
    EXPECT_EQ(admin.with("x-auto", "1").get("/api/espejo").status, 200);
    EXPECT_EQ(logged("otra computadora"), Texts{"Rosa, abrió los datos en otra computadora desde 192.168.1.20."});
}

TEST_F(SecondComputer, ACopyThatCannotBeCleanedIsNotSent)
{
    // Cleaning needs this table, so it fails. The reason goes to the log, and the phone gets only
    // the general text.
    ASSERT_TRUE(db.run("DROP TABLE draft"));
    const Reply reply = admin.get("/api/espejo");
    EXPECT_EQ(reply.status, 503);
    EXPECT_EQ(reply.error(), "No se pudo preparar la copia de los datos. Intenta de nuevo.");
    EXPECT_EQ(logged("laptop"), Texts{"Copia para la laptop: no such table: till.draft"});
}

TEST_F(SecondComputer, OnlyTwoCopiesAreUnderWayAtOnce)
{
    // Calls the service directly to get hold of the `Answer` itself, which keeps its place for as
    // long as it lives. The route runs on the pool, so `get` waits for it.
    const auto ask = [&] {
        const auto answer = std::make_shared<std::promise<Answer>>();
        admin.service(admin.request("GET", "/api/espejo"),
                      [answer](Answer given) { answer->set_value(std::move(given)); });
        return answer->get_future().get();
    };
    Answer first = ask();
    const Answer second = ask();
    EXPECT_EQ(admin.get("/api/espejo").status, 503);
    first = {}; // its last byte has left
    EXPECT_EQ(admin.get("/api/espejo").status, 200);
}

TEST_F(SecondComputer, WorkAtHomeArrivesAsIfDoneAtTheTill)
{
    Db copy = download();
    work_on(copy);
    // Meanwhile the till takes the ids that the copy has used, and sells from the stock that it has raised.
    ASSERT_TRUE(register_customer_by_phone(db, ana, "Eva", "6145550000"));
    ASSERT_TRUE(save_category(db, rosa, {.name = "Gorra", .price = 8000}));
    ASSERT_TRUE(register_simple_sale(db, ana, shift, blouses(2), 30000, 0));
    // A bale bought and deleted again uses up an id without leaving a row, so the next id at the
    // till differs from the copy's.
    ASSERT_TRUE(delete_pack(
        db, rosa,
        buy_pack_from_supplier(db, rosa, {.day = "2026-03-04", .price = 500, .paid = 500, .source = "bolsa"})
            .value()));
    // Taken after the till's own changes, so `expected` is what the store would hold had the work
    // been done there last.
    Db expected = open_memory_database().value();
    ASSERT_TRUE(copy_database(db, expected));
    work_on(expected);
    const std::string tables = "audit, categories, customers, movements, pack_payments, packs, pay_profiles, "
                               "payroll, settings, stock_entries";
    // Sending adds one audit entry that names the tables, and `work_on` does not write it.
    ASSERT_TRUE(write_audit(expected, rosa.id, "Cambios desde otra computadora", tables));

    EXPECT_EQ(send(copy).body, R"({"ok":true,"tablas":["audit","categories","customers","movements",)"
                               R"("pack_payments","packs","pay_profiles","payroll","settings","stock_entries"]})");
    // The audit log's wording and a category's place in the catalogue are as the copy saw things.
    for (Db* store : {&db, &expected})
        ASSERT_TRUE(store->run_batch("UPDATE audit SET detail='' WHERE action<>'Cambios desde otra computadora';"
                                     "UPDATE categories SET sort=0"));
    EXPECT_EQ(list_all_rows(db), list_all_rows(expected));
    EXPECT_EQ(logged("guardó"), Texts{"Rosa guardó cambios desde otra computadora (" + tables + ")."});
}

TEST_F(SecondComputer, ASaleADeletionAndAUserAreRefusedAtBothEnds)
{
    // Made before the download, so that the copy has a category to delete.
    const Id unused = save_category(db, rosa, {.name = "Gorra", .price = 8000}).value();
    const Json before = list_all_rows(db);
    Db copy = download();
    EXPECT_EQ(message(register_simple_sale(copy, rosa, shift, blouses(1), 15000, 0)), only_at_the_till);
    EXPECT_EQ(message(delete_category(copy, rosa, unused)), only_at_the_till);
    EXPECT_EQ(message(create_user(copy, rosa, "Luz", "654321", "admin")), only_at_the_till);
    // The refused operations left nothing in the change log, so an empty list arrives and is
    // accepted.
    EXPECT_EQ(send(copy).body, R"({"ok":true,"tablas":[]})");

    // Lists written by hand go round the copy's own refusal, so here the till has to refuse by
    // itself.
    for (const std::string table : {"sales", "trash", "users"}) {
        const Reply reply = send(R"([{"t":")" + table + R"(","a":"I","w":{"id":9}}])");
        EXPECT_EQ(reply.status, 409);
        EXPECT_EQ(reply.error(), only_at_the_till);
    }
    EXPECT_EQ(list_all_rows(db), before);
}

TEST_F(SecondComputer, AConflictOrAFailureAtTheEndLeavesNothingOfTheList)
{
    Db copy = download();
    work_on(copy);
    // The same price changes at both ends after the download, to 18000 here and 16000 at the till.
    // The list also holds all of `work_on`, and none of that may stay either.
    ASSERT_TRUE(save_category(copy, rosa, {.id = blouse, .name = "Blusa", .price = 18000}, true));
    ASSERT_TRUE(save_category(db, rosa, {.id = blouse, .name = "Blusa", .price = 16000}, true));
    Json before = list_all_rows(db);
    const Reply reply = send(copy);
    EXPECT_EQ(reply.status, 409);
    EXPECT_TRUE(reply.error().starts_with("Mientras tanto, esto cambió en la caja del negocio."));
    EXPECT_EQ(list_all_rows(db), before);

    // Putting the price back removes the conflict. The trigger then fails on the entry that names
    // the list, not on the audit rows of the work itself, so changes already applied have to be
    // undone.
    ASSERT_TRUE(db.run_batch("UPDATE categories SET price=15000;"
                             "CREATE TRIGGER falla BEFORE INSERT ON audit WHEN NEW.action LIKE 'Cambios desde%'"
                             " BEGIN SELECT RAISE(ABORT,'disco lleno'); END"));
    // Read again, because the price at the till has just been changed.
    before = list_all_rows(db);
    // A failure and not a refusal, hence 503 instead of 409.
    EXPECT_EQ(send(copy).status, 503);
    EXPECT_EQ(list_all_rows(db), before);
}

} // namespace
} // namespace tendora::web
