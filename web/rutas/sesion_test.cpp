/*
 * Drives the login, PIN and session routes through simulated phones, against a database the tests
 * also edit directly. Each test acts as a browser would, then checks the reply, the lines of the
 * log and whether the sessions still answer at "/api/yo". Time is moved with `pass`, while `tick`
 * runs the periodic work, so a check placed before a tick proves something about the request
 * itself. The phones `admin` and `employee` come already logged in as Rosa (user 1) and Ana (user
 * 2), whereas `phone` starts as a stranger.
 */
#include "comun/nip.h"
#include "db/respaldos/respaldos.h"
#include "db/usuarios/usuarios.h"
#include "pruebas/web/web.h"

#include <fmt/format.h>

#include <future>

namespace tendora::web {
namespace {

using namespace std::chrono_literals;

class LoginTest : public WebTest {
protected:
    /// The statuses of that many wrong guesses.
    std::vector<int> guess(std::string_view name, int times)
    {
        std::vector<int> statuses;
        // Compares before it decrements, so 5 sends exactly five requests and 0 sends none.
        while (times-- > 0)
            statuses.push_back(phone.log_in(name, "000000").status);
        return statuses;
    }

    Phone phone = stranger();
};

TEST_F(LoginTest, ANameInAnySpellingAndItsPinOpenASessionThatLogoutEnds)
{
    // `male=1` is what turns the role text into "Administrador"; Rosa's reads "Administradora".
    // The name typed below differs in case, accents, tilde and spacing, and still has to match.
    ASSERT_TRUE(db.run("UPDATE users SET name='José Ñúñez', male=1 WHERE id=1"));
    const Reply reply = phone.log_in("  JOSE \t ñúnez ", " 123456 ");

    // The value changes with each login, so it is taken from the reply first and then put into the
    // expected body.
    const std::string session = reply.json()["sesion"];
    EXPECT_EQ(reply.body, R"({"nombre":"José Ñúñez","rol":"admin","rol_texto":"Administrador",)"
                          R"("minutos_sesion":30,"stock_bajo":3,"oculto":false,"id":1,"sesion":")" +
                              session + "\"}");
    // `admin` is another session of the same user, so the value must tell sessions apart, not
    // users.
    EXPECT_NE(session, admin.get("/api/yo").json()["sesion"]);
    EXPECT_EQ(phone.token.size(), 64u);
    EXPECT_EQ(reply.header("set-cookie"),
              "tnw_sesion=" + phone.token + "; Path=/; HttpOnly; Secure; SameSite=Strict; Max-Age=86400");
    EXPECT_EQ(phone.get("/api/yo").body, reply.body);
    EXPECT_EQ(logged(), Texts{"Entró José Ñúñez (Administrador) desde 192.168.1.20"});

    // The copy still holds the cookie that the logout tells the browser to drop. Its refusal
    // proves that the session ended on the server and not merely in one browser.
    Phone same_cookie = phone;
    EXPECT_EQ(phone.post("/api/salir").header("set-cookie"),
              "tnw_sesion=; Path=/; HttpOnly; Secure; SameSite=Strict; Max-Age=0");
    EXPECT_EQ(same_cookie.get("/api/yo").error(), "Tu sesión terminó. Vuelve a entrar con tu NIP.");
}

TEST_F(LoginTest, APinKeptInTheOldFormIsRenewedAtTheLoginAndNotByTheFirstCut)
{
    // The old form is a plain SHA-256 of a fixed prefix and the PIN. A wrong guess must be refused
    // against it as well, before the right PIN gets in.
    ASSERT_TRUE(db.run("UPDATE users SET pin_hash=?1 WHERE id=?2", sha256_hex("tendora-nip:123456"), rosa.id));
    ASSERT_EQ(phone.log_in("Rosa", "000000").status, 401);
    ASSERT_EQ(phone.log_in("Rosa").status, 200);
    ASSERT_TRUE(verify_pin(db, rosa.id, "123456").value());
    // A new PIN ends the user's sessions at a tick, as another test here shows. A hash renewed for
    // the same PIN must not be taken for one.
    tick();
    EXPECT_EQ(phone.get("/api/yo").status, 200);
}

TEST_F(LoginTest, ARestoreEndsEverySessionAndWhatWasAnsweredIsForgotten)
{
    tick();
    // The claim is a temporary, gone at the end of the statement, so the later claim on the same
    // key is refused nothing by this one and only asks for a stored answer.
    RememberedAnswers::Claim(state->answers, "llave").remember({"cambio", "hecho"});
    ASSERT_TRUE(write_backup_file(db, folder / "copia.db"));
    ASSERT_TRUE(restore_backup(db, rosa, folder / "copia.db", folder / "respaldos"));
    tick();
    EXPECT_EQ(admin.get("/api/yo").status, 401);
    EXPECT_FALSE(RememberedAnswers::Claim(state->answers, "llave").earlier());

    // A restore must cut only the sessions from before it: one opened afterwards has to outlive
    // the next tick.
    ASSERT_EQ(phone.log_in("Rosa").status, 200);
    tick();
    EXPECT_EQ(phone.get("/api/yo").status, 200);
}

TEST_F(LoginTest, TwoUsersOfOneNameAreToldApartByTheirPins)
{
    // Stored with a small letter and a trailing space, the second name equals "Rosa" once both are
    // normalised, so only the PIN can decide.
    ASSERT_TRUE(db.run("UPDATE users SET name='rosa ', pin_hash=?1 WHERE id=2", cheap_pin_hash("4321")));
    EXPECT_EQ(phone.log_in("Rosa", "4321").json()["rol_texto"], "Empleada");
    EXPECT_EQ(phone.log_in("Rosa").json()["rol_texto"], "Administradora");

    // Now the PINs are equal too, and the accent decides: "RÓSA" finds "Rósa" and "rosa" finds
    // "Rosa", case still being ignored.
    ASSERT_TRUE(
        db.run("UPDATE users SET name='Rósa', pin_hash=(SELECT pin_hash FROM users WHERE id=1) WHERE id=2"));
    EXPECT_EQ(phone.log_in("RÓSA").json()["nombre"], "Rósa");
    EXPECT_EQ(phone.log_in("rosa").json()["nombre"], "Rosa");
}

TEST_F(LoginTest, AStrangerLearnsNothingAndCannotForgeALineOfTheLog)
{
    // Ana exists and her PIN is right, but she is inactive. She must get the same words as a name
    // that nobody has.
    ASSERT_TRUE(db.run("UPDATE users SET active=0 WHERE id=2"));
    EXPECT_EQ(phone.log_in(" ").error(), "Escribe tu nombre y tu NIP.");
    // The line breaks, U+0085 among them, would let a name start a line of its own in the log.
    // They are dropped, and 100 letters are cut to 60. The blank name above is refused earlier and
    // leaves no line.
    for (const std::string& name : {std::string("Ana"), std::string("Na\r\ndie\u0085"), std::string(100, 'x')})
        EXPECT_EQ(phone.log_in(name).error(), "Nombre o NIP incorrectos.");

    EXPECT_EQ(logged(),
              (Texts{"Intento fallido de entrada para \"Ana\" desde 192.168.1.20",
                     "Intento fallido de entrada para \"Nadie\" desde 192.168.1.20",
                     "Intento fallido de entrada para \"" + std::string(60, 'x') + "\" desde 192.168.1.20"}));
}

TEST_F(LoginTest, FiveFailuresLockTheNameAtThatAddressForFiveMinutes)
{
    // The success after three failures clears the count. Otherwise the second of the next five
    // would already be the fifth and get 429. The failure that completes the five is itself
    // answered with 429.
    guess("Rosa", 3);
    EXPECT_EQ(phone.log_in("Rosa").status, 200);
    EXPECT_EQ(guess("Rosa", 5), (std::vector{401, 401, 401, 401, 429}));

    // The lock belongs to the pair of name and address: another name from here and the same name
    // from elsewhere both get in.
    EXPECT_EQ(phone.log_in("Ana").status, 200);
    Phone elsewhere = stranger();
    elsewhere.address = "192.168.1.21";
    EXPECT_EQ(elsewhere.log_in("Rosa").status, 200);

    // Of 300 seconds 61 are left, which are told as 2 minutes. After another 500 ms it is 60.5 s,
    // told as 1 minute, so the fraction of a second is dropped before rounding up. The last 60.5 s
    // complete the 300 exactly, and the lock is open at that instant.
    pass(239s);
    EXPECT_TRUE(phone.log_in("Rosa").error().contains("espera 2 minutos y"));
    pass(500ms);
    EXPECT_TRUE(phone.log_in("Rosa").error().contains("espera 1 minuto y"));
    pass(60'500ms);
    EXPECT_EQ(phone.log_in("Rosa").status, 200);
}

TEST_F(LoginTest, TwentyFailuresLockTheAddressUnlessAnHourLayBetween)
{
    // Names of 61 to 79 letters, alike in the first 60 that the log keeps. Counted by the
    // shortened name they would be one name, and the fifth would get 429.
    const auto nineteen = [&] {
        for (int i = 0; i < 19; ++i)
            ASSERT_EQ(phone.log_in(std::string(61 + i, 'x')).status, 401);
    };
    // Without the hour between, the first failure of the second round would be the twentieth. With
    // it, the twentieth is Ana's below, and from then on even Rosa's right PIN is refused.
    nineteen();
    pass(1h);
    tick();
    nineteen();
    EXPECT_TRUE(phone.log_in("Ana", "1").error().contains("15 minutos"));
    EXPECT_EQ(phone.log_in("Rosa").status, 429);
    pass(15min);
    EXPECT_EQ(phone.log_in("Rosa").status, 200);
}

TEST_F(LoginTest, OfTwoHundredGuessesSentAtOnceFiveAreChecked)
{
    // A real hash: slow enough for the guesses to overlap, if they could.
    ASSERT_TRUE(db.run("UPDATE users SET pin_hash=?1", hash_pin(everybodys_pin).value()));
    std::vector<std::future<int>> answers;
    for (int i = 0; i < 200; ++i) {
        // The callback shares ownership of the promise, which therefore outlives this turn of the
        // loop however late the answer comes.
        const auto status = std::make_shared<std::promise<int>>();
        answers.push_back(status->get_future());
        phone.service(phone.request("POST", "/api/entrar", R"(["Rosa","000000"])"),
                      [status](const Answer& answer) { status->set_value(answer.status); });
    }
    std::map<int, int> statuses;
    // `get` blocks until that request is answered, so the counts are complete when they are
    // compared.
    for (auto& answer : answers)
        ++statuses[answer.get()];

    // Four checked guesses get 401 and the fifth, which sets the lock, gets 429. The other 195 get
    // 429 without a check, which makes 196 and leaves only five lines in the log.
    EXPECT_EQ(statuses, (std::map<int, int>{{401, 4}, {429, 196}}));
    EXPECT_EQ(logged("Intento fallido").size(), 5u);
}

TEST_F(LoginTest, ThePinTypedAgainSharesTheLoginsCountAndItsLockEndsTheSession)
{
    // Two failures at the login and three here make the five. The empty PIN and the one of 21
    // digits count like any wrong one, or the third would not yet be answered with 429.
    guess("Rosa", 2);
    EXPECT_EQ(admin.post("/api/nip", {{"nip", ""}}).error(), "El NIP no es correcto.");
    EXPECT_EQ(admin.post("/api/nip", {{"nip", std::string(21, '1')}}).status, 403);
    // Opened before the lock, to show below that only the session whose attempt set the lock is
    // ended. This one is still known, getting 429 and not 401, but even the right PIN does not
    // help it.
    Phone second = phone_of(rosa);
    EXPECT_EQ(admin.post("/api/nip", {{"nip", "654321"}}).status, 429);

    EXPECT_EQ(admin.get("/api/yo").status, 401);
    EXPECT_EQ(second.post("/api/nip", {{"nip", everybodys_pin}}).status, 429);
    EXPECT_EQ(logged("NIP incorrecto: \"Rosa\" desde 192.168.1.20").size(), 3u);
}

TEST_F(LoginTest, OneHomesIpv6AddressesAreLockedTogetherAndLoggedWhole)
{
    const auto guess_from = [&](const std::string& address) {
        phone.address = address;
        return phone.log_in("Rosa", "000000").status;
    };
    // The four addresses differ only after the first four groups, 2001:db8:0:7, so they count as
    // one network of 64 bits. The fifth failure from it locks, while 2001:db8:0:8 starts its own
    // count.
    for (int i = 1; i < 5; ++i)
        EXPECT_EQ(guess_from(fmt::format("2001:db8:0:7:{0}::{0}", i)), 401);
    EXPECT_EQ(guess_from("2001:db8:0:7::5"), 429);
    EXPECT_EQ(guess_from("2001:db8:0:8::1"), 401);
    EXPECT_EQ(logged("2001:db8:0:7:3::3").size(), 1u);

    for (int i = 1; i < 5; ++i)
        EXPECT_EQ(guess_from(i % 2 ? "::ffff:10.0.0.7" : "10.0.0.7"), 401);
    EXPECT_EQ(guess_from("10.0.0.7"), 429);
    EXPECT_EQ(guess_from("::ffff:10.0.0.8"), 401);
}

TEST_F(LoginTest, AFloodOfNamesPushesOutNoLock)
{
    guess("Rosa", 5);
    // Each turn is a new name at a new address, the last being 10.1.16.199. Neither the name's
    // limit nor the address's is reached, so these entries only fill the table.
    for (int i = 0; i < 4200; ++i)
        state->auth.record_failed_login(std::to_string(i), fmt::format("10.1.{}.{}", i / 250, i % 250));
    EXPECT_EQ(phone.log_in("Rosa").status, 429);
}

TEST_F(LoginTest, ANewPinThrowsOutWhoeverKnewTheOldOne)
{
    // A second session of Rosa's, with a stream open. It is copied for each request, which leaves
    // the cookie it started with unchanged.
    const Phone thief = phone_of(rosa);
    const auto overheard = Phone(thief).get("/api/vivo").stream;
    const Json change{{"datos", {1, "Rosa", "864209", "admin", true}}};
    EXPECT_EQ(admin.post("/api/admin/usuario_guardar", change).json()["mensaje"], "Usuario guardado.");
    // Refused at once, with no tick needed; the open stream hears of it only at the tick below.
    EXPECT_EQ(Phone(thief).get("/api/yo").status, 401);
    const auto page = admin.get("/api/vivo").stream;
    tick();
    EXPECT_TRUE(overheard->take().ends_with("event: salir\ndata: 1\n\n"));
    EXPECT_TRUE(page->is_open());
    EXPECT_EQ(admin.get("/api/yo").status, 200);
    EXPECT_EQ(employee.get("/api/yo").status, 200);

    // Changed past the route, so no session counts as the one that made the change: at the tick
    // Rosa's own goes as well, and Ana's stays.
    ASSERT_TRUE(update_user(db, rosa, rosa.id, {.name = "Rosa", .new_pin = "975310", .role = "admin"}));
    tick();
    EXPECT_FALSE(page->is_open());
    EXPECT_EQ(admin.get("/api/yo").status, 401);
    EXPECT_EQ(employee.get("/api/yo").status, 200);
}

TEST_F(LoginTest, OnlyWhatAPersonDoesKeepsTheSessionAlive)
{
    // Exactly 30 minutes of idleness are still allowed. Admin's plain request starts the time
    // anew, whereas the one marked `x-auto` and the opening of a stream do not, so one millisecond
    // more ends only the employee's session.
    pass(30min);
    EXPECT_EQ(admin.get("/api/yo").status, 200);
    EXPECT_EQ(employee.with("x-auto", "").get("/api/yo").status, 200);
    EXPECT_EQ(employee.get("/api/vivo").status, 200);
    pass(1ms);
    EXPECT_EQ(admin.get("/api/yo").status, 200);
    EXPECT_EQ(employee.get("/api/yo").status, 401);
}

TEST_F(LoginTest, ADismissedUserLosesHerSessionForGood)
{
    ASSERT_TRUE(db.run("UPDATE users SET active=0 WHERE id=2"));
    EXPECT_EQ(employee.get("/api/yo").status, 401);
    // Active again, she still has to log in: the refused session does not come back with the user.
    ASSERT_TRUE(db.run("UPDATE users SET active=1 WHERE id=2"));
    EXPECT_EQ(employee.get("/api/yo").status, 401);
}

TEST_F(LoginTest, AnAdministratorWhoHidesIsNoViewerAlsoAfterARestart)
{
    tick();
    EXPECT_EQ(get_page_viewers(*hub), Texts{"Rosa"});
    EXPECT_EQ(admin.post("/api/oculto", {{"oculto", true}}).body, R"({"oculto":true})");
    EXPECT_EQ(logged(), Texts{"Rosa se ocultó con el ojito."});

    // Both the session and the hiding have to survive the restart, since the same cookie is used
    // afterwards.
    restart();
    tick();
    EXPECT_EQ(admin.get("/api/yo").json()["oculto"], true);
    EXPECT_EQ(get_page_viewers(*hub), Texts{});

    // A directory in the log's place makes opening it fail. What cannot be logged must not be
    // done, so the administrator stays hidden.
    std::filesystem::remove(config.ruta_bitacora);
    std::filesystem::create_directory(config.ruta_bitacora);
    EXPECT_EQ(admin.post("/api/oculto", {{"oculto", false}}).error(),
              "No se pudo abrir la bitácora de la web. No se hizo ningún cambio.");
    EXPECT_EQ(admin.get("/api/yo").json()["oculto"], true);
}

TEST_F(LoginTest, EndsAtOnceWhenABackupIsRestored)
{
    tick();
    ASSERT_TRUE(db.run("PRAGMA application_id=1")); // as a restore marks the data
    EXPECT_EQ(admin.get("/api/yo").status, 401) << "before the next tick";
    tick();
    // The session is new, and the mark already noticed must not end it.
    EXPECT_EQ(phone_of(rosa).get("/api/yo").status, 200);
}

} // namespace
} // namespace tendora::web
