/*
 * Runs browser and app notifications against a local HTTPS server that gives prepared replies and
 * records what it was asked. The fixture makes that server the only allowed push host and the
 * Firebase address, so the real path is taken from the hub through the background threads to the
 * request. Since sending happens in those threads, tests look at requests through called(), which
 * first waits for them and then returns only the paths that are new. Failures have no return value
 * to check, so they are looked up in the log.
 */
#include "comun/archivos.h"
#include "comun/openssl.h"
#include "comun/tarea.h"
#include "pruebas/mundo/https.h"
#include "pruebas/web/web.h"
#include "web/avisos/fcm.h"
#include "web/avisos/notas.h"
#include "web/avisos/permisos.h"
#include "web/avisos/push.h"
#include "web/datos/bitacora.h"

#include <fmt/core.h>
#include <openssl/rsa.h>

namespace tendora::web {
namespace {

using namespace std::chrono_literals;

// The browser of RFC 8291's example.
const std::string p256dh =
    "BCVxsr7N_eNgVRqvHtD0zTZsEc6-VV-JvLexhqUzORcxaOzi6-AYWXvTBHm4bjyPjs7Vd8pZGH6SRpkNtoIAiw4";
const std::string auth = "BTBZMqHH6r4Tts7J_aSIgg";

TEST(PushEncryption, GivesTheWorkedExampleOfRfc8291)
{
    const BrowserKeys browser = read_browser_keys(p256dh, auth).value();
    // The example fixes the sender's key and the salt, without which the result could not be
    // compared. The last check leaves them out: fresh ones are made, so the same text encrypts
    // differently each time.
    const PushKey ours = read_push_key(*decode_base64url("yfWPiYE-n46HLnH0KqZOF1fJJU3MYrct3AELtAQ-oRw")).value();
    const auto body = encrypt_push_payload(browser, "When I grow up, I want to be a watermelon", ours,
                                           *decode_base64url("DGv6ra1nlYgDCS1FRnbzlw"));
    EXPECT_EQ(encode_base64url(body.value()),
              "DGv6ra1nlYgDCS1FRnbzlwAAEABBBP4z9KsN6nGRTbVYI_c7VJSPQTBtkgcy27mlmlMoZIIgDll6e3vCYLocInmYWAmS6Tlz"
              "AC8wEqKK6PBru3jl7A_yl95bQpu6cVPTpK4Mqgkf1CXztLVBSt2Ks3oZwbuwXPXLWyouBWLVWGNWQexSgSxsj_Qulcy4a-fN");
    EXPECT_NE(encrypt_push_payload(browser, "x").value(), encrypt_push_payload(browser, "x").value());
}

TEST(PushSubscriptions, OnlyTheBrowsersServicesAndSoundKeysAreTaken)
{
    const std::string good = "https://fcm.googleapis.com/x";
    const std::string foreign = "Este navegador no es compatible con los avisos.";
    const std::string bad_key = "Llave no válida.";
    // Each case pairs a subscription with the refusal expected, where an empty text means it is
    // taken. Blanks around the keys and capitals in the host are accepted, and 1000 bytes is the
    // longest endpoint. The foreign ones put an allowed name where a careless comparison would
    // find it: after a question mark, before an @, or as the end of a longer label.
    const std::pair<PushSubscription, std::string> cases[]{
        {{good, " " + p256dh, auth + "\n"}, ""},
        {{"https://WNS2-by3p.notify.windows.com/w/?token=1", p256dh, auth}, ""},
        {{good + std::string(1000 - good.size(), 'x'), p256dh, auth}, ""},
        {{good + std::string(1001 - good.size(), 'x'), p256dh, auth}, foreign},
        {{"https://other.example?.fcm.googleapis.com/x", p256dh, auth}, foreign},
        {{"https://other.example#.fcm.googleapis.com/x", p256dh, auth}, foreign},
        {{"https://other.example\\.fcm.googleapis.com/x", p256dh, auth}, foreign},
        {{"https://fcm.googleapis.com@other.example/x", p256dh, auth}, foreign},
        {{"https://notfcm.googleapis.com/x", p256dh, auth}, foreign},
        {{"https://fcm.googleapis.com:444/x", p256dh, auth}, foreign},
        {{"http://fcm.googleapis.com/x", p256dh, auth}, foreign},
        {{good, p256dh + "=", auth}, bad_key},
        {{good, "BD" + p256dh.substr(2), auth}, bad_key}, // not on the curve
        {{good, "AA", auth}, bad_key},                    // the point at infinity
        {{good, "", auth}, bad_key},
        {{good, p256dh, auth.substr(0, 20)}, bad_key},
    };
    for (const auto& [phone, refusal] : cases)
        EXPECT_EQ(message(validate_push_subscription(phone)), refusal) << phone.endpoint << ' ' << phone.p256dh;
}

std::string make_rsa_key()
{
    const OwnedKey key(EVP_RSA_gen(1024));
    const OwnedBio out(BIO_new(BIO_s_mem()));
    // Without a cipher or password the key is written as plain PEM, the form a service account
    // file holds.
    PEM_write_bio_PrivateKey(out.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    char* text = nullptr;
    // The pointer leads into the BIO's own buffer, which has no terminating zero and goes when the
    // BIO is freed. So the size is needed, and the text is copied on return.
    const long size = BIO_get_mem_data(out.get(), &text);
    return {text, text + size};
}

class PushTest : public WebTest {
protected:
    PushTest()
    {
        set_push_services_for_tests({.hosts = {service.url().substr(8)}, .firebase_url = service.url()});
        // The token outlives a single test. One left by an earlier test would spare the request to
        // /token that a later one expects.
        forget_fcm_access_token();
        config.dominio = "caja.example";
        restart();
        // With all users administrators, Ana's phone, subscribed through `employee`, gets notices
        // as well as Rosa's.
        EXPECT_TRUE(db.run("UPDATE users SET role='admin'"));
    }
    ~PushTest() override
    {
        // Threads still under way read the push settings and call the server, so they must end
        // before the settings are reset and the server is destroyed.
        wait_for_tasks();
        set_push_services_for_tests({});
    }

    void subscribe(Phone& phone, const std::string& path, TestReply reply = {.status = 201})
    {
        service.serve(path, std::move(reply));
        const Json body{{"endpoint", service.url(path)}, {"keys", {{"p256dh", p256dh}, {"auth", auth + " "}}}};
        EXPECT_EQ(phone.post("/api/push/suscribir", body).body, R"({"hecho":true})");
    }

    void set_up_firebase()
    {
        const Json account{{"project_id", "tienda"},
                           {"client_email", "caja@tienda.example"},
                           {"private_key", make_rsa_key()},
                           {"token_uri", service.url("/token")}};
        ASSERT_TRUE(write_file(config.folder / "firebase.json", format_json(account)));
        service.serve("/token", {R"({"access_token":"pase","expires_in":3600})"});
    }

    /// The paths that were called since the last time.
    Texts called()
    {
        wait_for_tasks();
        Texts paths = service.asked();
        // The server lists every path since it started, so m_known keeps the whole count, taken
        // before the erasing. After one request the first call returns it and stores 1; with three
        // in the list the next call drops one and returns two.
        paths.erase(paths.begin(), paths.begin() + std::exchange(m_known, std::ssize(paths)));
        return paths;
    }

    Texts called_for_an_alert()
    {
        enqueue_admin_alert(*hub, "Retiro");
        return called();
    }

    TestHttpsServer service;

private:
    std::ptrdiff_t m_known = 0;
};

TEST_F(PushTest, TheKeyIsMadeOnceAndOnlyWithADomain)
{
    const Json offer = admin.get("/api/push").json();
    EXPECT_EQ(offer["llave"].get<std::string>().size(), 87u);
    // The same answer after a restart shows that the key came from the bitácora and was not made
    // again.
    restart();
    EXPECT_EQ(admin.get("/api/push").json(), offer);

    subscribe(admin, "/rosa");
    subscribe(employee, "/ana");
    // The trial message names one endpoint, so Rosa's phone hears nothing.
    admin.post("/api/push/prueba", {{"endpoint", service.url("/ana")}});
    ASSERT_EQ(called(), Texts{"/ana"});
    EXPECT_TRUE(service.received()[0].head.contains(", k=" + offer["llave"].get<std::string>()));

    // The call replaces all the settings, so the hosts must be given again.
    set_push_services_for_tests({.hosts = push_services().hosts, .without_topic = push_services().hosts.front()});
    EXPECT_EQ(called_for_an_alert(), (Texts{"/rosa", "/ana"}));
    EXPECT_FALSE(service.received().back().head.contains("Topic:"));

    config.dominio = "";
    restart();
    EXPECT_EQ(admin.get("/api/push").body, R"({"disponible":false})");
    // Both subscriptions are still stored, but with neither a domain nor a Firebase account no
    // sender is started.
    EXPECT_EQ(called_for_an_alert(), Texts{});
}

TEST_F(PushTest, WhoHidesGetsOnlyAlertsAndWhoWasDismissedNothing)
{
    subscribe(admin, "/rosa");
    subscribe(employee, "/ana");
    employee.post("/api/oculto", {{"oculto", true}});
    tick();
    ASSERT_TRUE(send_till_notice(*hub, 1, "Rosa", "Bolsas"));
    EXPECT_EQ(called(), Texts{"/rosa"});
    EXPECT_TRUE(service.received()[0].head.contains("Topic: nota1\r\nContent-Encoding: aes128gcm\r\n"));
    // A permission request is no alert either, so Ana, who hides, is passed over; the alert after
    // it reaches her.
    ASSERT_TRUE(request_permission(*hub, "Luz", "Retiro"));
    EXPECT_EQ(called(), Texts{"/rosa"});
    EXPECT_EQ(called_for_an_alert(), (Texts{"/rosa", "/ana"}));

    // Each change breaks one of the two conditions. The second makes her active again, so that
    // only the role keeps her out.
    for (const char* change : {"active=0", "active=1, role='empleada'"}) {
        ASSERT_TRUE(db.run(fmt::format("UPDATE users SET {} WHERE id=2", change)));
        EXPECT_EQ(called_for_an_alert(), Texts{"/rosa"}) << change;
    }
    pass(1h); // her page is closed by now
    tick();
    EXPECT_EQ(get_page_viewers(*hub), Texts{});
    EXPECT_EQ(list_notice_receivers(*hub), Texts{"Rosa"});
}

TEST_F(PushTest, NoPhonesTroubleKeepsTheNextFromItsMessage)
{
    set_push_services_for_tests({.hosts = push_services().hosts, .time_limit = 1500ms});
    subscribe(admin, "/ido", {.status = 410});
    subscribe(admin, "/grande", {std::string(300, 'x'), 413});
    subscribe(admin, "/desvio", {.status = 307, .headers = "Location: /otro\r\n"});
    subscribe(admin, "/colgado", {.body = "xx", .ending = TestReply::Stalled});
    subscribe(admin, "/bien");
    // All five are on one host, so the order stays that of subscribing even where one is slow.
    // That /otro is missing shows that the redirect is not followed.
    EXPECT_EQ(called_for_an_alert(), (Texts{"/ido", "/grande", "/desvio", "/colgado", "/bien"}));
    // Only the phone that answered 410 is removed: five less one.
    EXPECT_EQ(list_push_subscriptions(config.ruta_bitacora)->size(), 4u);
    EXPECT_EQ(logged("El celular de Rosa ya no recibe avisos").size(), 1u);
    // One line is for the 413 and one for the stalled answer. Of the 300 characters in the reply
    // the log keeps 200.
    ASSERT_EQ(logged("Aviso push a Rosa").size(), 2u);
    EXPECT_EQ(logged("Aviso push a Rosa")[0], "Aviso push a Rosa: 413: " + std::string(200, 'x'));
}

TEST_F(PushTest, AServiceThatHangsDelaysTheOthersOnlyOnce)
{
    TestHttpsServer other(&service);
    // A send that takes more than a third of the limit, here about 333 ms, puts the rest of that
    // host last. So after /uno stalls, Ana's turn on the other host comes before /dos, and hers is
    // the second of the three log lines.
    set_push_services_for_tests({.hosts = {host_of(service.url()), host_of(other.url())}, .time_limit = 1000ms});
    subscribe(admin, "/uno", {.body = "xx", .ending = TestReply::Stalled});
    subscribe(admin, "/dos", {.body = "xx", .ending = TestReply::Stalled});
    other.serve("/ana", {"no", 500}); // so that the log tells when her turn came
    // Saved directly because subscribe() would register a path on the first server.
    ASSERT_TRUE(save_push_subscription(config.ruta_bitacora, {other.url("/ana"), p256dh, auth, "Ana", 2}));
    EXPECT_EQ(called_for_an_alert(), (Texts{"/uno", "/dos"}));
    ASSERT_EQ(logged("Aviso push a ").size(), 3u);
    EXPECT_EQ(logged("Aviso push a ")[1], "Aviso push a Ana: 500: no");
}

TEST_F(PushTest, AServiceThatHangsDoesNotKeepTheProgramAlive)
{
    subscribe(admin, "/colgado", {.body = "xx", .ending = TestReply::Stalled});
    const auto start = std::chrono::steady_clock::now();
    enqueue_admin_alert(*hub, "Faltante");
    // After 200 ms finish asks for a stop. The token in the batch carries that to the stalled
    // request, and wait_for_tasks can return.
    hub->errands.finish(200ms);
    wait_for_tasks();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 10s);
}

TEST_F(PushTest, TheAppIsServedWithOneAccessTokenUntilThatIsRefused)
{
    const std::string token(20, 'a');
    const std::string send = "/v1/projects/tienda/messages:send";
    const std::string status = "/api/app/avisos?token=" + token;
    EXPECT_EQ(admin.post("/api/app/avisos", {{"token", token + "."}}).status, 400);
    EXPECT_EQ(admin.post("/api/app/avisos", {{"token", token}}).status, 200);
    // A phone can register before there is an account; sending only becomes possible with
    // firebase.json.
    EXPECT_EQ(admin.get(status).body, R"({"disponible":false,"registrada":true})");
    set_up_firebase();

    service.serve(send, {"{}"});
    EXPECT_EQ(called_for_an_alert(), (Texts{"/token", send}));
    const TestRequest sent = service.received().back();
    EXPECT_TRUE(sent.head.contains("Authorization: Bearer pase\r\n"));
    EXPECT_TRUE(sent.body.contains(R"("notification":{"body":"Retiro","title":"Alerta de la caja"})"));

    service.serve(send, {"no", 401});
    // The token from the first alert is used again, so /token is not asked. The 401 makes it
    // forgotten, and the next alert has to fetch a new one first.
    EXPECT_EQ(called_for_an_alert(), Texts{send});
    service.serve(send, {"UNREGISTERED", 403});
    EXPECT_EQ(called_for_an_alert(), (Texts{"/token", send}));
    // The answer UNREGISTERED removed the phone, while the account is still available.
    EXPECT_EQ(admin.get(status).body, R"({"disponible":true,"registrada":false})");
}

TEST_F(PushTest, ABrokenAccountIsLoggedWithoutItsKeyAndTheBrowsersAreStillServed)
{
    subscribe(admin, "/rosa");
    // The JSON breaks off inside the key's text. An error message that quoted the input would
    // carry the key into the log.
    ASSERT_TRUE(write_file(config.folder / "firebase.json", R"({"private_key":"SECRETO)"));
    EXPECT_EQ(called_for_an_alert(), Texts{"/rosa"});
    EXPECT_EQ(logged("no es una cuenta de servicio válida.").size(), 1u);
    EXPECT_EQ(logged("SECRETO"), Texts{});
}

} // namespace
} // namespace tendora::web
