/*
 * Checks the rules for staff and PINs by calling the public functions and comparing exact
 * messages, stored rows and audit entries. The first test starts from an empty database, and the
 * others from a fixture with Rosa as administrator and Ana as employee. Raw SQL is used where a
 * state can't be reached through those functions, or to plant a single trace of a user. That SQL
 * writes ids as plain numbers and relies on Ana being user 2.
 */
#include "comun/nip.h"
#include "db/usuarios/usuarios.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

using Staff = CashTest;

constexpr std::string_view no_permission =
    "No tienes permiso para administrar usuarios. Pide autorización a administración.";

// User carries no hash, so it is read straight from the table.
std::string stored_hash(Db& db, Id id)
{
    return db.value<std::string>("SELECT pin_hash FROM users WHERE id=?1", id).value();
}

TEST(FirstAdministrator, MakesThemselves)
{
    Db db = open_memory_database().value();
    // Even in an empty table, nobody can start out as an employee.
    EXPECT_EQ(message(create_user(db, std::nullopt, "Ana", "123456", "empleada")), no_permission);
    // The stray spaces are deliberate: the name is stored tidied, and the PIN must later match
    // without them.
    const Id id = create_user(db, std::nullopt, " rosa  maría ", " 123456 ", "admin").value();
    EXPECT_EQ(find_user(db, id).value(), (User{.id = id, .name = "Rosa María", .role = "admin"}));
    // The same kind of call now fails, because the table is no longer empty.
    EXPECT_EQ(message(create_user(db, std::nullopt, "Eva", "123456", "admin")), no_permission);
    EXPECT_EQ(authorize_admin_pin(db, id, "123456").value().id, id);
    EXPECT_EQ(db.value<std::string>("SELECT user_id||action||detail FROM audit").value(),
              "1usuarioAlta de Rosa María (admin)");
}

TEST_F(Staff, NewUsersFollowTheRules)
{
    struct Case {
        User actor;
        std::string_view name, pin, role, expected;
    };
    for (const auto& [actor, name, pin, role, expected] : {
             // Each case breaks one rule and is otherwise valid: 1234 is long enough for an
             // employee, while 12345 is one digit short for an administrator.
             Case{ana, "Eva", "1234", "empleada", no_permission},
             Case{rosa, "  ", "1234", "empleada", "Escribe el nombre."},
             Case{rosa, "Eva", "123456", "Admin", "Tipo de usuario no válido."},
             Case{rosa, "Eva", "12345", "admin", "El NIP debe tener de 6 a 12 números."},
         })
        EXPECT_EQ(message(create_user(db, actor, name, pin, role)), expected);
    EXPECT_EQ(count_users(db).value(), 2);
    // Refused attempts leave no audit entry either.
    EXPECT_EQ(audited("usuario"), Texts{});
}

TEST_F(Staff, AnAdministratorAlwaysRemains)
{
    constexpr std::string_view last = "Debe quedar al menos un administrador activo.";
    const UserChanges unchanged{.name = "Rosa", .role = "admin"};
    UserChanges demoted = unchanged;
    demoted.role = "empleada";
    UserChanges inactive = unchanged;
    inactive.active = false;
    EXPECT_EQ(message(update_user(db, rosa, rosa.id, demoted)), last);
    // Both rules forbid this, and the one about the last administrator is checked first.
    EXPECT_EQ(message(update_user(db, rosa, rosa.id, inactive)), last);

    UserChanges promoted{.name = "Ana", .role = "admin"};
    EXPECT_EQ(message(update_user(db, rosa, ana.id, promoted)),
              "Para darle permisos de administración, escribe un NIP nuevo de 6 números o más.");
    // Four digits would do for Ana as she is, but the PIN is measured against the role she is to
    // get.
    promoted.new_pin = "1234";
    EXPECT_EQ(message(update_user(db, rosa, ana.id, promoted)), "El NIP debe tener de 6 a 12 números.");
    promoted.new_pin = "654321";
    ASSERT_TRUE(update_user(db, rosa, ana.id, promoted));
    EXPECT_EQ(audited("usuario"), Texts{"Cambios a Ana (NIP nuevo)"});
    EXPECT_TRUE(authorize_admin_pin(db, ana.id, "654321"));

    // With Ana now an administrator too, the rule about the last one no longer applies, and the
    // rule about one's own user answers instead.
    EXPECT_EQ(message(update_user(db, rosa, rosa.id, inactive)), "No puedes desactivar tu propio usuario.");
    EXPECT_TRUE(update_user(db, rosa, rosa.id, demoted));
    EXPECT_EQ(list_active_admins(db).value().front().id, ana.id);
    // The `rosa` object still says "admin" although her row was just demoted, so the call passes
    // the permission check and gets as far as looking for user 9.
    EXPECT_EQ(message(update_user(db, rosa, 9, unchanged)), "No se encontró el usuario.");
}

TEST_F(Staff, AnEmployeeChangesOnlyTheirOwnPin)
{
    // Asks for everything at once; only the PIN may take effect.
    const UserChanges wishes{.name = "Jefa", .new_pin = "4321", .role = "admin", .active = false};
    EXPECT_EQ(message(update_user(db, ana, rosa.id, wishes)), no_permission);
    ASSERT_TRUE(update_user(db, ana, ana.id, wishes));
    // Comparing the whole user shows that name, role and active stayed as they were.
    EXPECT_EQ(verify_pin(db, ana.id, "4321").value(), ana);
    EXPECT_EQ(audited("usuario"), Texts{"Cambios a Ana (NIP nuevo)"});

    EXPECT_EQ(message(set_user_male(db, ana, rosa.id, true)), no_permission);
    ASSERT_TRUE(set_user_male(db, ana, ana.id, true));
    EXPECT_TRUE(find_user(db, ana.id).value()->male);
}

TEST_F(Staff, PinsOpenTheTillOnlyToActiveUsers)
{
    constexpr std::string_view refusal = "El NIP de autorización no es correcto.";
    // A wrong PIN or an unknown id is an empty answer, not an error.
    EXPECT_EQ(verify_pin(db, ana.id, "000000").value(), std::nullopt);
    EXPECT_EQ(verify_pin(db, 9, "123456").value(), std::nullopt);
    EXPECT_EQ(message(authorize_admin_pin(db, ana.id, "123456")), refusal);
    // Done in SQL, because update_user would refuse to deactivate the only administrator.
    ASSERT_TRUE(db.run("UPDATE users SET active=0 WHERE id=?1", rosa.id));
    EXPECT_EQ(message(authorize_admin_pin(db, rosa.id, "123456")), refusal);
}

TEST_F(Staff, AnOldHashIsReplacedAtLogin)
{
    // The old form is a bare SHA-256 in hex, hence the 64 characters checked below.
    ASSERT_TRUE(db.run("UPDATE users SET pin_hash=?2 WHERE id=?1", ana.id, sha256_hex("tendora-nip:4321")));
    EXPECT_EQ(verify_pin(db, ana.id, "1234").value(), std::nullopt);
    // A wrong PIN must leave the old hash in place.
    EXPECT_EQ(stored_hash(db, ana.id).size(), 64u);
    EXPECT_EQ(verify_pin(db, ana.id, " 4321").value(), ana);
    EXPECT_TRUE(stored_hash(db, ana.id).starts_with("$argon2id$v=19$m=19456,t=2,p=1$"));
    // The second login runs against the new hash and shows that it was made from the right PIN.
    EXPECT_EQ(verify_pin(db, ana.id, "4321").value(), ana);
}

TEST_F(Staff, ADeletedUsersNumberIsNeverGivenAgain)
{
    EXPECT_EQ(message(delete_user(db, ana, rosa.id)), no_permission);
    EXPECT_EQ(message(delete_user(db, rosa, rosa.id)), "No puedes borrar tu propio usuario.");
    EXPECT_EQ(message(delete_user(db, rosa, 9)), "No se encontró el usuario.");
    // Nothing in the books names Ana, so she is really deleted.
    EXPECT_TRUE(delete_user(db, rosa, ana.id).value());
    EXPECT_EQ(count_users(db).value(), 1);
    EXPECT_EQ(audited("borrar_usuario"), Texts{"Ana"});
    EXPECT_EQ(db.value<std::string>("SELECT kind||' '||label FROM trash").value(), "usuario Usuario Ana");
    // Ana had the highest id, so simply adding one to the highest left would hand hers out again.
    EXPECT_EQ(create_user(db, rosa, "Eva", "1234", "empleada").value(), ana.id + 1);
}

TEST_F(Staff, WhoeverIsInTheBooksIsOnlyDeactivated)
{
    // Each trace names Ana in one place only, at times just as the one who closed or authorised.
    // The trace in the trash has to come last, because the cleanup below doesn't remove it and it
    // would decide any later round.
    for (const std::string_view trace : {
             "INSERT INTO stock_entries(created_at,user_id,category_id,pieces,unit_cost) VALUES('',2,1,1,1)",
             "INSERT INTO attendance(day,user_id,created_at,created_by) VALUES('2026-03-05',2,'',1)",
             "INSERT INTO payroll(user_id,kind,period_from,period_to,total,source,paid_at,paid_by)"
             " VALUES(2,'','','',1,'','',1)",
             "INSERT INTO overtime(user_id,day,minutes,created_at,created_by) VALUES(2,'',30,'',1)",
             "INSERT INTO shifts(user_id,opened_at,opening_cash,closed_by) VALUES(1,'',0,2)",
             "INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,authorized_by)"
             " VALUES(1,1,'','retiro','efectivo',1,2)",
             "INSERT INTO trash(id,created_at,kind,label) VALUES(1,'','ticket','');"
             "INSERT INTO trash_rows VALUES(1,'sales',1,'user_id',2)",
         }) {
        // Ana has to be active again, or the next round would change nothing and write no audit
        // entry.
        ASSERT_TRUE(db.run("UPDATE users SET active=1"));
        ASSERT_TRUE(db.run_batch(std::string(trace)));
        EXPECT_FALSE(delete_user(db, rosa, ana.id).value()) << trace;
        EXPECT_FALSE(find_user(db, ana.id).value()->active);
        ASSERT_TRUE(db.run_batch("DELETE FROM stock_entries; DELETE FROM attendance; DELETE FROM payroll;"
                                 "DELETE FROM overtime; DELETE FROM shifts; DELETE FROM movements"));
    }
    // One deactivation for each of the seven traces.
    EXPECT_EQ(audited("usuario").size(), 7u);
    EXPECT_EQ(audited("borrar_usuario"), Texts{});
}

} // namespace
} // namespace tendora
