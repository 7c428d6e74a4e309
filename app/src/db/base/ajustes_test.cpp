/*
 * Checks how settings are saved and read back, what stands in for missing or unusable texts, and
 * how they decide what an employee may do. In the `CashTest` fixture rosa acts as administrator
 * and ana as employee. Values are mostly stored with `save_settings` and read with the typed
 * readers; rows that no reader can use, and a failing write, are made with SQL.
 */
#include "db/base/ajustes.h"
#include "db/usuarios/usuarios.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"

namespace tendora {
namespace {

using Settings = CashTest;

TEST_F(Settings, AreSavedAllOrNone)
{
    EXPECT_EQ(message(save_settings(db, ana, {{"printer", "Caja"}})),
              "No tienes permiso para cambiar la configuración. Pide autorización a administración.");
    ASSERT_TRUE(save_settings(db, rosa, {{"paper_chars", "48"}, {"print_ticket", "0"}}));
    // One row for the whole save, with the keys in the order given; ana's refused attempt left
    // none.
    EXPECT_EQ(audited("configuracion"), Texts{"paper_chars, print_ticket"});

    // Fails on the second key, when the first has already been written. ABORT undoes only its own
    // statement, so it is the transaction that must take back `paper_chars`.
    ASSERT_TRUE(db.run_batch("CREATE TRIGGER full BEFORE INSERT ON settings WHEN NEW.key='printer'"
                             " BEGIN SELECT RAISE(ABORT,'disk full'); END"));
    EXPECT_FALSE(save_settings(db, rosa, {{"paper_chars", "32"}, {"printer", "Caja"}}));
    EXPECT_EQ(get_setting(db, "paper_chars"), "48");
    EXPECT_FALSE(is_setting_on(db, "print_ticket").value());
    // Still the row of the first save: the failed one is not logged.
    EXPECT_EQ(audited("configuracion").size(), 1u);
}

TEST_F(Settings, AStoredEmptyTextIsNoDefault)
{
    EXPECT_EQ(get_setting(db, "ticket_footer"), "¡Gracias por su compra!");
    ASSERT_TRUE(set_setting(db, "ticket_footer", ""));
    EXPECT_EQ(get_setting(db, "ticket_footer"), "");
}

TEST_F(Settings, TheShopIsNamedWhileThereIsOnlyOneUser)
{
    // Refused because the fixture has two users; with ana deleted, one is left and the name is
    // accepted.
    EXPECT_FALSE(set_business_name(db, "Ferlo"));
    ASSERT_TRUE(db.run("DELETE FROM users WHERE id=?1", ana.id));
    ASSERT_TRUE(set_business_name(db, "Ferlo"));
    EXPECT_EQ(get_setting(db, "business_name"), "Ferlo");
}

TEST_F(Settings, WithdrawPolicy)
{
    using Kind = WithdrawPolicy::Kind;
    // Without any row the policy is `Libre` with limit 0.
    EXPECT_EQ(get_withdraw_policy(db), WithdrawPolicy{});
    struct Case {
        std::string_view policy, limit;
        WithdrawPolicy expected;
    };
    // Limits are stored in pesos and compared in cents, so "250.50" is 25050. "abc" falls back to
    // the default of 500 pesos, and the limit stays 0 for the kinds that do not use it.
    for (const auto& [policy, limit, expected] : {
             Case{"tope", "500", {Kind::Tope, 50000}},
             Case{"tope", "250.50", {Kind::Tope, 25050}},
             Case{"tope", "abc", {Kind::Tope, 50000}},
             Case{"Tope", "100", {Kind::Libre, 0}},
             Case{"autorizacion", "100", {Kind::Autorizacion, 0}},
         }) {
        ASSERT_TRUE(save_settings(
            db, rosa, {{"withdraw_policy", std::string(policy)}, {"withdraw_limit", std::string(limit)}}));
        EXPECT_EQ(get_withdraw_policy(db), expected) << policy << " " << limit;
    }
}

TEST_F(Settings, TheDesktopRunsOnDefaultsWhereTheTextsAreUnusable)
{
    // Fields not named here keep their initializers, which come from `default_number`.
    GeneralSettings expected{
        .business_name = "Tendora",
        .ticket_footer = "¡Gracias por su compra!",
        .backup_dirs = {"/datos/respaldos"},
    };
    EXPECT_EQ(load_general_settings(db, "/datos/respaldos"), expected);

    // Each text breaks another rule: a word, negative numbers, the largest 64-bit number, far
    // above the highest count accepted, and a "1" with a space before it. The folders have stray
    // spaces and an empty piece.
    ASSERT_TRUE(save_settings(db, rosa,
                              {{"paper_chars", "ancho"},
                               {"drawer_pin", "-5"},
                               {"lock_minutes", "9223372036854775807"},
                               {"layaway_days", "-1"},
                               {"auto_backup", " 1"},
                               {"backup_dirs", " /usb ;; /nube"}}));
    // A switch has no fallback for odd text: whatever is not exactly "1" is off, even where the
    // default is on.
    expected.auto_backup = false;
    expected.backup_dirs = {"/usb", "/nube"};
    EXPECT_EQ(load_general_settings(db, "/datos/respaldos"), expected);

    // 0 is a valid count and must not be taken for a missing one.
    ASSERT_TRUE(save_settings(db, rosa, {{"paper_chars", "48"}, {"drawer_pin", "5"}, {"lock_minutes", "0"}}));
    const GeneralSettings chosen = load_general_settings(db, "").value();
    EXPECT_EQ(std::tuple(chosen.paper_chars, chosen.drawer_pin, chosen.lock_minutes), std::tuple(48, 5, 0));
}

TEST_F(Settings, EmployeesMayDoWhatTheShopAllows)
{
    using enum Permission;
    // Asks in a fixed order, so the result can be compared with a list as it stands.
    const auto allowed = [&](const User& user) {
        std::vector<Permission> list;
        for (const Permission permission : {Inventory, Users, Permission::Settings, Discounts, Cancellations,
                                            Reports, CancelLayaways, CreditLimits})
            if (has_permission(db, user, permission).value())
                list.push_back(permission);
        return list;
    };
    EXPECT_EQ(allowed(rosa).size(), 8u);
    EXPECT_TRUE(allowed(ana).empty());
    // `perm_cancel` has a space before the 1 and so stays off; only the other two are granted.
    ASSERT_TRUE(save_settings(db, rosa, {{"perm_discounts", "1"}, {"perm_cancel", " 1"}, {"perm_reports", "1"}}));
    EXPECT_EQ(allowed(ana), (std::vector{Discounts, Reports}));
    EXPECT_EQ(message(require_permission(db, ana, Cancellations)),
              "No tienes permiso para cancelar ventas o hacer cambios. Pide autorización a administración.");
    // The role is compared exactly: "Admin" is not an administrator and gets only the two
    // permissions that the shop allows.
    EXPECT_TRUE(allowed({.id = 3, .name = "Eva", .role = "Admin"}).size() == 2);
}

TEST_F(Settings, AFailedReadIsNoDefault)
{
    const Id shift = open_shift(db, ana, 1000'00).value();
    // A blob where text is expected makes the read fail, which is not the same as a missing row.
    ASSERT_TRUE(db.run("INSERT INTO settings VALUES('withdraw_policy',x'00'), ('perm_cancel',x'00'),"
                       " ('ticket_footer',x'00')"));
    // Taken for a missing row, the policy would be `Libre` and these 900 pesos would go out.
    EXPECT_FALSE(withdraw_cash(db, ana, shift, 900'00, "Sin NIP", {}));
    EXPECT_EQ(audited("retiro"), Texts{});
    // The error of the read itself, not a refusal, so nobody is told to ask for a permission when
    // the store is at fault.
    EXPECT_EQ(require_permission(db, ana, Permission::Cancellations).error().kind, AppError::Kind::Sql);
    EXPECT_FALSE(load_general_settings(db, ""));
}

TEST_F(Settings, BackupsGoBesideTheStoreUntilFoldersAreChosen)
{
    const TestFolder folder;
    // On a file of its own, because this default is built from the path of the store.
    Db shop = *open_light_database(folder / "tienda.db");
    EXPECT_EQ(get_setting(shop, "backup_dirs"), (folder / "respaldos").string());
}

} // namespace
} // namespace tendora
