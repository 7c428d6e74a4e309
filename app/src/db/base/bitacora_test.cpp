/*
 * Checks that audit rows and their alerts share the fate of the surrounding transaction, and how
 * the details are worded.
 */
#include "db/base/bitacora.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

using AuditLog = CashTest;

TEST_F(AuditLog, AlertsLeaveWithTheCommitOfTheirChange)
{
    {
        // This scope ends without a commit, so the row is rolled back with the transaction.
        auto tx = Transaction::begin(db);
        ASSERT_TRUE(write_audit(db, rosa.id, "retiro", "nunca pasó"));
    }
    EXPECT_EQ(list_audit(db, -1).value(), std::vector<AuditRow>{});
    {
        auto tx = Transaction::begin(db);
        ASSERT_TRUE(write_audit(db, rosa.id, "retiro", "  $50.00: Bolsas "));
        // An id that names no known user still gets its row, and its alert says "Alguien".
        ASSERT_TRUE(write_audit(db, 99, "cancelacion", "Ticket 3"));
        // The capital letter makes this a different action: the row is kept, but no alert follows.
        ASSERT_TRUE(write_audit(db, ana.id, "Retiro", "otra palabra"));
        // Alerts wait for the commit, since a rollback could still undo what they tell of.
        EXPECT_EQ(alerts, Texts{});
        ASSERT_TRUE(tx->commit());
    }
    EXPECT_EQ(alerts, (Texts{"Retiro de efectivo · Rosa: $50.00: Bolsas", "Venta cancelada · Alguien: Ticket 3"}));

    ASSERT_TRUE(write_audit(db, std::nullopt, "abrir_cajon", "Feria"));
    EXPECT_EQ(alerts.back(), "Cajón abierto sin venta · Alguien: Feria") << "a change of its own";

    const auto newest = list_audit(db, 3).value();
    ASSERT_EQ(newest.size(), 3u);
    EXPECT_EQ(newest[0].user, "—");
    EXPECT_EQ(newest[1].user, "Ana");
    EXPECT_EQ(newest[2].detail, "Ticket 3");
    // The stored detail keeps the outer spaces that the alert dropped.
    EXPECT_EQ(audited("retiro"), Texts{"  $50.00: Bolsas "});
}

TEST_F(AuditLog, TellsOfLocksAndApprovals)
{
    ASSERT_TRUE(audit_auto_lock(db, ana, 45));
    // Here the spaces around the request are trimmed before the row is stored.
    ASSERT_TRUE(audit_phone_approval(db, ana, rosa, " Descuento de 20% "));
    ASSERT_TRUE(audit_permission_revoked(db, ana, "Rosa", "ver reportes", "Nerea"));
    EXPECT_EQ(audited("bloqueo"), Texts{"Sin usar 45 minutos"});
    EXPECT_EQ(audited("autorizado_celular"), Texts{"Rosa autorizó desde el celular: Descuento de 20%"});
    EXPECT_EQ(audited("permiso_quitado"),
              Texts{"Rosa quitó desde el celular el permiso para ver reportes (lo había dado Nerea)"});
}

} // namespace
} // namespace tendora
