/*
 * Sends changes again under one `idempotency-key` and checks that the till is written once and the
 * first answer comes back. `send` puts the key on the request, `list_all_writings` takes what the
 * store holds before and after, and `count_withdrawals` tells how many got through. The tests then
 * look at what a key is bound to, what leaves it free, and what happens while the first request is
 * still running.
 */
#include "pruebas/web/cambios.h"
#include "web_admin/backend.h"

#include <thread>

namespace tendora::web {
namespace {

/// Phones that send a change again, because its answer was lost.
class RepeatTest : public ChangesTest {
protected:
    struct Change {
        std::string_view path;
        Json body;
        std::string_view message;
    };

    static Change withdrawal(Cents amount = 5000)
    {
        return {"/api/admin/retiro_agregar", {{"datos", {{"monto", amount}, {"motivo", "Bolsas"}}}}, ""};
    }
    // Balances exactly: `huella` carries 105000 in cents, and `monto` is the same sum as a text in
    // pesos, 1050.
    static Change cash_cut(std::string_view pin)
    {
        const Json body{{"tipo", "corte"},   {"id", 1},         {"huella", "105000"}, {"motivo", "Fin"},
                        {"confirmar", true}, {"monto", "1050"}, {"nip", pin}};
        return {"/api/accion", body, "Listo: el Turno 1 quedó cerrado (cuadra exacto)."};
    }

    // With the default key, two sends in one test count as the same request unless a key is named.
    static Reply send(const Phone& phone, const Change& change, std::string key = "a")
    {
        return phone.with("idempotency-key", std::move(key)).post(change.path, change.body);
    }

    std::int64_t count_withdrawals() { return number("SELECT COUNT(*) FROM movements WHERE kind='retiro'"); }
    // Rows and change log together, so a repeat that wrote to just one of them would show.
    Json list_all_writings() { return {list_all_rows(db), change_log()}; }
};

TEST_F(RepeatTest, EveryKindOfChangeIsAnsweredAgainAndWritesNothing)
{
    const Json new_user{{"datos", {{"nombre", "Luz"}, {"nip", "4321"}, {"rol", "empleada"}}}};
    const Json payment{{"tipo", "abono"},   {"id", 1},       {"huella", "activo|$100.00"}, {"motivo", "x"},
                       {"confirmar", true}, {"monto", "50"}, {"forma", "tarjeta"}};
    for (const Change& change :
         {Change{"/api/admin/usuario_crear", new_user, "Usuario creado."},
          Change{"/api/accion", payment, "Listo: se registró el abono de $50.00."}, cash_cut(everybodys_pin)}) {
        // The expected message serves as the key, which gives the three changes three different
        // keys.
        const std::string key(change.message);
        const Reply first = send(admin, change, key);
        // Without a `mensaje` the whole body is compared, so a refusal shows in full when the test
        // fails.
        EXPECT_EQ(first.json().value("mensaje", first.body), change.message);
        const Json written = list_all_writings();
        // A new session of the same user gets the kept answer, so the key goes by user and not by
        // session token.
        EXPECT_EQ(send(phone_of(rosa), change, key).body, first.body) << "logged in anew";
        EXPECT_EQ(list_all_writings(), written) << change.message;
    }
}

TEST_F(RepeatTest, OnlyASuccessBindsAKeyAndOnlyForItsUserAndItsBody)
{
    // Six minutes outlast the PIN's five, hence the 428. The 422 and the 403 come from the change
    // itself. All three used key "a", and the withdrawal after them still goes through with it.
    pass(std::chrono::minutes(6));
    EXPECT_EQ(send(admin, withdrawal()).status, 428);
    admin = phone_of(rosa);
    EXPECT_EQ(send(admin, withdrawal(900'000)).status, 422);
    EXPECT_EQ(send(admin, cash_cut("654321")).status, 403);
    const Reply first = send(admin, withdrawal());
    EXPECT_EQ(first.status, 200);

    const Json written = list_all_writings();
    // The same key with another amount, then with another path: neither is carried out, and
    // `ya_guardado` tells the phone that its first change stands.
    for (const Change& other : {withdrawal(500), cash_cut(everybodys_pin)}) {
        const Reply refusal = send(admin, other);
        EXPECT_EQ(refusal.status, 422);
        EXPECT_EQ(refusal.json().at("ya_guardado"), true);
        EXPECT_TRUE(refusal.error().starts_with("Lo que enviaste la primera vez sí se guardó")) << refusal.body;
    }
    // Looking into the drawer under the used key is answered as usual; 5000 shows that one
    // withdrawal was made.
    Change drawer{"/api/admin/ver_caja", {{"datos", nullptr}}, ""};
    EXPECT_EQ(send(admin, drawer).json().at("retiros"), 5000);
    EXPECT_EQ(list_all_writings(), written);

    // Ana needs the role to reach an administrator's path at all. Her key "a" is not Rosa's, so
    // this is a second withdrawal.
    ASSERT_TRUE(db.run("UPDATE users SET role='admin'"));
    EXPECT_EQ(send(phone_of(ana), withdrawal()).status, 200) << "of another user";
    EXPECT_EQ(count_withdrawals(), 2);
    EXPECT_EQ(admin.post(withdrawal().path, withdrawal().body).status, 200) << "without a key";
    EXPECT_EQ(count_withdrawals(), 3);

    // The kept answers are all that ties the key to its change: once they are gone, the same
    // request writes a fourth withdrawal.
    state->answers.forget_all();
    EXPECT_EQ(send(admin, withdrawal()).status, 200) << "into another store";
    EXPECT_EQ(count_withdrawals(), 4);
}

TEST_F(RepeatTest, ARepeatWaitsForTheFirstWhosePhoneIsGone)
{
    Phone lost = admin.with("idempotency-key", "a");
    // Calls the service directly with a callback that drops the answer, so nothing here waits for
    // the first request to end.
    lost.service(lost.request("POST", withdrawal().path, format_json(withdrawal().body)), [](const Answer&) {});
    std::vector<std::jthread> phones;
    for (int i = 0; i < 6; ++i)
        phones.emplace_back([&] { EXPECT_EQ(send(admin, withdrawal()).status, 200); });
    // Destroying a `jthread` joins it, so the count is taken after all six repeats have been
    // answered.
    phones.clear();
    EXPECT_EQ(count_withdrawals(), 1);
}

TEST_F(RepeatTest, AChangeThatBreaksOffLeavesItsKeyFree)
{
    struct Broken : BackendFactory {
        std::int64_t schema_version() override { return 0; }
        BackendResult<std::unique_ptr<Backend>> open_backend(const std::filesystem::path& file) override
        {
            // `exchange` clears the flag as it reads it: the first opening throws, later ones
            // reach the real factory.
            if (std::exchange(breaks, false))
                throw std::bad_alloc();
            return new_backend_factory()->open_backend(file);
        }
        bool breaks = true;
    };
    backends = std::make_shared<Broken>();
    restart();
    // The exception becomes a 500 in the router. The same key then succeeds, so it was not left
    // waiting for an answer that never came.
    EXPECT_EQ(send(admin, withdrawal()).status, 500);
    EXPECT_EQ(send(admin, withdrawal()).status, 200);
}

} // namespace
} // namespace tendora::web
