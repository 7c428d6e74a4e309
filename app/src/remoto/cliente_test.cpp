/*
 * Runs the client against a local `TestHttpsServer` that gives prepared replies by path and
 * records what it receives. The tests cover the requests as sent, the kind and text of each
 * failure, whether a change may have arrived, what a redirect carries along, and where plain HTTP
 * is tried. The fixture holds a server, a configuration with a full key, and the cookie that a
 * good login returns.
 */
#include "pruebas/mundo/https.h"
#include "remoto/cliente.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

using enum RemoteError::Kind;

class TillClient : public testing::Test {
protected:
    static TestReply redirect(int status, const std::string& to)
    {
        return {.status = status, .headers = "Location: " + to + "\r\n"};
    }

    // Must stand before `config`, which takes its address from it: members are initialised in the
    // order of declaration.
    TestHttpsServer till;
    RemoteConfig config{till.url(), "llave", "secreto"};
    const std::string cookie = "tnw_sesion=galleta";
};

TEST_F(TillClient, LogsInDownloadsSendsAndLeaves)
{
    // The right cookie stands between one of another name and a later one of the same name, so
    // taking the first header or the last match would fail.
    till.serve("/api/entrar", {.headers = "Set-Cookie: otra=1\r\nSet-Cookie: tnw_sesion=galleta; Secure\r\n"
                                          "Set-Cookie: tnw_sesion=tarde\r\n"});
    till.serve("/api/espejo", {.body = std::string(2 << 20, 'x'), .headers = "X-Usuario: 3\r\n"});
    till.serve("/api/nip", {});
    // The status arrives and the body breaks off. Sending changes must still succeed, while the
    // same ending makes a mirror fail in the next test.
    till.serve("/api/cambios", {.body = "{ya se guardó}", .ending = TestReply::BrokenOff});
    EXPECT_EQ(remote_login(config, "Inés \"I\"", "123456"), cookie);
    const Mirror mirror = download_mirror(config, cookie).value();
    EXPECT_EQ(mirror.bytes.size(), 2u << 20);
    EXPECT_EQ(mirror.user_id, 3);
    EXPECT_TRUE(post_pin(config, cookie, "654321"));
    EXPECT_TRUE(post_changes(config, cookie, "[]", "llave"));
    // An id without a secret: the checks on "/api/salir" below expect neither key header.
    post_logout({config.url, "media llave", ""}, cookie);

    // In the order of the calls above; the empty one is the mirror's GET. "nip" comes before
    // "nombre" although the client names them the other way round, and the quotes in the name must
    // be escaped.
    const std::string bodies[] = {R"({"nip":"123456","nombre":"Inés \"I\""})", "", R"({"nip":"654321"})", "[]",
                                  "{}"};
    const auto requests = till.received();
    // An assertion that stops the test, since the loop indexes `bodies` by the number of requests.
    ASSERT_EQ(requests.size(), std::size(bodies));
    for (std::size_t i = 0; i < requests.size(); ++i) {
        const auto& [path, head, body] = requests[i];
        EXPECT_EQ(body, bodies[i]);
        EXPECT_EQ(head.contains("Content-Type: application/json\r\n"), !body.empty()) << head;
        EXPECT_EQ(head.contains("Cookie: tnw_sesion=galleta\r\n"), path != "/api/entrar") << head;
        EXPECT_EQ(head.contains("Idempotency-Key: llave\r\n"), path == "/api/cambios") << head;
        EXPECT_EQ(head.contains("CF-Access-Client-Id: "), path != "/api/salir") << head;
        EXPECT_EQ(head.contains("CF-Access-Client-Secret: secreto\r\n"), path != "/api/salir") << head;
    }
}

TEST_F(TillClient, TellsEachFailureApart)
{
    // The test server plays the tunnel: the client looks for the domain anywhere in the final
    // address, so having it in the path is enough.
    till.serve("/cloudflareaccess.com/entra", {});
    till.serve("/cloudflareaccess.com/no", {.status = 401});
    const std::string refusal = R"({"error":"Así no."})";
    const struct {
        TestReply reply;
        RemoteError::Kind kind;
        std::string start;
    } cases[] = {
        {{refusal, 428}, NeedPin, "Por seguridad, escribe tu NIP otra vez."},
        {{refusal, 401}, SessionEnded, "Así no."},
        {{refusal, 403}, Refused, "Así no."},
        {{R"({"error":"Esta sección es solo para administración."})", 403}, SessionEnded, "Esta sección"},
        {{refusal, 409}, Refused, "Así no."},
        {{refusal, 503}, Failed, "Así no."},
        {{"<html>", 401}, Failed, "Cloudflare no reconoce la llave"},
        {{"<html>", 403}, Failed, "Cloudflare reconoce la llave"},
        {{R"({"error":1})", 502},
         Unanswered,
         "La página del negocio no respondió bien (código 502 desde " + till.url().substr(8) + ")."},
        {redirect(302, "/cloudflareaccess.com/entra"), Failed, "Cloudflare reconoce la llave"},
        {redirect(302, "/cloudflareaccess.com/no"), Failed, "Cloudflare reconoce la llave"},
        {redirect(302, "/api/espejo"), Unanswered, "No se pudo conectar con el negocio."},
        {{.body = "a medias", .ending = TestReply::BrokenOff}, Failed, "Se cortó la conexión"},
    };
    for (const auto& [reply, kind, start] : cases) {
        till.serve("/api/espejo", reply);
        const auto mirror = download_mirror(config, cookie);
        ASSERT_FALSE(mirror) << start;
        EXPECT_EQ(mirror.error().kind, kind) << start;
        EXPECT_TRUE(remote_error_text(mirror.error()).starts_with(start)) << mirror.error().text;
    }
    // `{config.url}` has no key, so the login page must bring the advice to write one instead of
    // the advice about its rule.
    till.serve("/api/nip", redirect(302, "/cloudflareaccess.com/entra"));
    EXPECT_TRUE(post_pin({config.url}, cookie, "1").error().text.starts_with("Cloudflare pidió correo"));
}

TEST_F(TillClient, KnowsWhetherAChangeMayHaveArrived)
{
    const auto send = [&](const std::string& url) { return post_changes({url}, cookie, "[]", "llave").error(); };
    // The request gets through but no answer comes back, so the list may have been stored and the
    // kind has to say so.
    till.serve("/api/cambios", {.ending = TestReply::Lost});
    EXPECT_EQ(send(config.url).kind, Unanswered);
    EXPECT_EQ(send("https://127.0.0.1:9").kind, Failed) << "nobody there";
    // The same server and port, but under a host name its certificate is not for. `rfind(':')`
    // finds the colon before the port, which is kept.
    const RemoteError foreign = send("https://localhost" + till.url().substr(till.url().rfind(':')));
    EXPECT_EQ(foreign.kind, Failed);
    EXPECT_TRUE(foreign.text.contains("no es el del negocio")) << foreign.text;
}

TEST_F(TillClient, NoSecretFollowsARedirectElsewhereAndNobodyElseSaysYes)
{
    TestHttpsServer other(&till);
    // Offers a session cookie with the right name from the wrong host; login must not accept it.
    other.serve("/?de=1", {.headers = "Set-Cookie: tnw_sesion=ajena\r\n"});
    // After a 302 a POST goes on as a GET without its body, whereas a 307 asks for the same method
    // and body again, so both are needed to see that nothing leaks.
    for (const int status : {302, 307}) {
        for (const char* path : {"/api/entrar", "/api/nip", "/api/cambios", "/api/espejo"})
            till.serve(path, redirect(status, other.url("/?de=1")));
        // The address in the message has lost its "?de=1".
        EXPECT_EQ(remote_login(config, "Rosa", "123456").error().text,
                  "La página del negocio no abrió la sesión (código 200, " + other.url("/") +
                      "). Revisa que la dirección sea la misma que abre el celular.");
        EXPECT_FALSE(post_pin(config, cookie, "123456"));
        EXPECT_FALSE(post_changes(config, cookie, "[]", "llave"));
        EXPECT_FALSE(download_mirror(config, cookie));
    }
    // Two statuses times four paths. The count proves that the redirects were followed, so the
    // loop below has requests to check.
    ASSERT_EQ(other.received().size(), 8u);
    for (const auto& [path, head, body] : other.received())
        EXPECT_FALSE(head.contains("galleta") || head.contains("CF-Access") || !body.empty()) << head << body;

    // Within the till a 307 is fine, as the list reaches the second path whole; a 302 to the same
    // path must count as a failure.
    till.serve("/otra", {});
    till.serve("/api/cambios", redirect(307, "/otra"));
    EXPECT_TRUE(post_changes(config, cookie, "[]", "llave"));
    EXPECT_EQ(till.received().back().body, "[]");
    till.serve("/api/cambios", redirect(302, "/otra"));
    EXPECT_FALSE(post_changes(config, cookie, "[]", "llave")) << "the list did not arrive";
}

TEST_F(TillClient, PlainHttpIsOnlyTriedOnThisMachine)
{
    // Tells by "Protocol" in the error's detail whether the address was turned down for its
    // scheme, rather than tried without success.
    const auto is_refused_unsent = [](const std::string& url) {
        const std::string text = remote_login({url}, "Rosa", "123456").error().text;
        EXPECT_TRUE(text.starts_with("No se pudo conectar con el negocio.")) << text;
        return text.contains("Protocol");
    };
    // These are tried and fail for want of a listener, so their text must lack "Protocol".
    for (const char* url : {"http://127.0.0.1:9", "http://localhost:9", "http://[::1]:9"})
        EXPECT_FALSE(is_refused_unsent(url)) << url;
    for (const char* url : {"http://tienda.invalid", "http://192.0.2.1", "http://127.0.0.1.invalid",
                            "http://127.0.0.1@tienda.invalid"})
        EXPECT_TRUE(is_refused_unsent(url)) << url;
    // Starting from HTTPS, a redirect to plain HTTP is turned down even on this machine.
    till.serve("/api/entrar", redirect(307, "http://127.0.0.1:9/"));
    EXPECT_TRUE(is_refused_unsent(config.url));
}

} // namespace
} // namespace tendora
