/*
 * Checks the guards of the real routes first, then the router itself. `RouteWalk` sends a request
 * to each route of `all_routes` as a stranger, an employee, a foreign page or a user with an old
 * PIN, and compares the outcome with the path lists below. `RouterTest` swaps in a small table
 * whose handlers echo what they were given, to show path matching, the order of the checks, the
 * PIN's time and the reading of queries. The last tests call `client_ip` and `read_cookie`
 * directly.
 */
#include "comun/texto.h"
#include "pruebas/web/web.h"
#include "web/acciones/pedidos.h"
#include "web/datos/bitacora.h"
#include "web/rutas/archivos.h"
#include "web/rutas/enrutador.h"
#include "web/rutas/entradas.h"

#include <map>
#include <set>

namespace tendora::web {
namespace {

using namespace std::chrono_literals;
using Paths = std::set<std::string_view>;

// What is not named here is for administrators only, so a new route is tested as such.
const Paths for_anybody{"/", "/a/{*ruta}", "/sw.js", "/manifest.webmanifest", "/api/entrar", "/api/salir"};
// An employee may ask for these, but some, such as `/api/reporte`, also stand in `behind_the_pin`:
// the lists answer different questions and overlap.
const Paths for_employees{"/api/nip",       "/api/yo",     "/api/inicio",        "/api/ticket/{id}",
                          "/api/reporte",   "/api/cortes", "/api/cancelaciones", "/api/corte/{id}",
                          "/api/apartados", "/api/avisos", "/api/apartado/{id}", "/api/vivo"};
// Exactly these must answer 428 once the PIN is older than five minutes.
const Paths behind_the_pin{"/api/pagos",  "/api/espejo",     "/api/cambios",       "/api/reporte",
                           "/api/cortes", "/api/corte/{id}", "/api/cancelaciones", "/api/admin/{op}"};
// These must have `in_turn`; other routes may have it too.
const Paths checking_a_pin{"/api/entrar", "/api/nip", "/api/accion", "/api/permisos/{id}"};

// Because `ask` checks the headers on each answer, the tests built on it prove them for refusals
// as well as for successes.
class RouteWalk : public WebTest {
protected:
    /// With a query and a body that fit every route's record.
    static Reply ask(Phone phone, const Route& route)
    {
        // Puts "1" in the place of the parameter: `/api/ticket/{id}` becomes `/api/ticket/1`, and
        // `/a/{*ruta}` becomes `/a/1`.
        std::string path(route.path);
        if (const auto start = path.find('{'); start != path.npos)
            path.replace(start, path.find('}') - start + 1, "1");
        const Reply reply = phone.send(phone.request(
            route.method, path + "?tel=1&token=t",
            R"({"nombre":"Rosa","nip":"123456","aceptar":false,"oculto":true,"endpoint":"e","token":"t",
                "keys":{"p256dh":"p","auth":"a"},"tipo":"corte","lineas":[]})"));

        EXPECT_TRUE(reply.header("content-security-policy").starts_with("default-src 'self';")) << route.path;
        EXPECT_EQ(reply.header("x-content-type-options"), "nosniff");
        EXPECT_EQ(reply.header("referrer-policy"), "no-referrer");
        EXPECT_EQ(reply.header("x-frame-options"), "DENY");
        // Compares two conditions, so `no-store` must be there under `/api/` and must be missing
        // elsewhere.
        EXPECT_EQ(reply.header("cache-control") == "no-store", path.starts_with("/api/")) << route.path;
        return reply;
    }
};

TEST_F(RouteWalk, WithoutASessionOnlyThePublicRoutesAnswer)
{
    // A token that no login gave out must fare no better than none. The comparison runs both ways:
    // public routes must not answer 401, and all others must.
    Phone forged = stranger();
    forged.token = std::string(64, '0');
    for (const Route& route : all_routes())
        for (const Phone& phone : {stranger(), forged})
            EXPECT_EQ(ask(phone, route).status == 401, !for_anybody.contains(route.path)) << route.path;
}

TEST_F(RouteWalk, AnEmployeeIsKeptOutOfTheAdministratorsRoutes)
{
    // Logs in for each route, so what one route does to its session cannot touch the next. A new
    // route missing from both lists fails here unless it refuses employees.
    for (const Route& route : all_routes())
        EXPECT_EQ(ask(phone_of(ana), route).error() == "Esta sección es solo para administración.",
                  !for_anybody.contains(route.path) && !for_employees.contains(route.path))
            << route.path;
}

TEST_F(RouteWalk, AnotherSiteChangesNothing)
{
    // SQLite changes `data_version` when another connection commits, so this connection would
    // notice a write by the service.
    const auto version = db.value<std::int64_t>("PRAGMA data_version").value();
    ASSERT_TRUE(std::filesystem::remove(config.ruta_bitacora)); // made at the start; whoever opens it makes it anew
    for (const Route& route : all_routes()) {
        // Reading is left out, and so is logging out, the one POST that this test does not expect
        // to be refused.
        if (route.method == "GET" || route.path == "/api/salir")
            continue;
        const Reply reply = ask(admin.with("origin", "https://otro.example"), route);
        EXPECT_EQ(reply.status, 403) << route.path;
        EXPECT_EQ(reply.error(), "Solicitud no permitida.") << route.path;
    }
    EXPECT_EQ(db.value<std::int64_t>("PRAGMA data_version").value(), version);
    // The file was removed above, so an entry found now could only come from one of the refused
    // requests.
    EXPECT_TRUE(list_action_entries(config.ruta_bitacora, "").value().empty());
    EXPECT_EQ(logged(), Texts{});
}

TEST_F(RouteWalk, ReportsAndChangesNeedARecentPinAndPinsAreCheckedInTurn)
{
    for (const Route& route : all_routes()) {
        const Phone phone = phone_of(rosa);
        // One second past the five minutes. The login stands inside the loop because time moves on
        // with each round.
        pass(301s);
        EXPECT_EQ(ask(phone, route).status == 428, behind_the_pin.contains(route.path)) << route.path;
        // Reads as "a path that checks a PIN has `in_turn`", so guesses from one address cannot
        // run side by side.
        EXPECT_TRUE(route.guards & guard::in_turn || !checking_a_pin.contains(route.path)) << route.path;
    }
}

TEST_F(RouteWalk, EveryEmbeddedFileIsServedAsItIs)
{
    const std::map<std::string, std::string> types{
        {"html", "text/html"},    {"js", "text/javascript"}, {"css", "text/css"},
        {"svg", "image/svg+xml"}, {"png", "image/png"},      {"webmanifest", "application/manifest+json"}};
    Phone phone = stranger();
    for (const EmbeddedAsset& asset : embedded_assets()) {
        const std::string name(asset.name);
        const Reply reply = phone.get("/a/" + name);
        EXPECT_TRUE(reply.body == asset.bytes) << name;
        // `at` throws for an ending that is not in the map, so a new kind of file has to be added
        // there with its type.
        EXPECT_EQ(reply.header("content-type"), types.at(split(name, '.').back()));
        EXPECT_EQ(reply.header("cache-control"), "no-cache");
        // Names are matched by case, and `%5C`, a backslash, does not lead out of the folder and
        // back to the file.
        EXPECT_EQ(phone.get("/a/" + to_upper(name)).body, "No existe");
        EXPECT_EQ(phone.get("/a/..%5C" + name).body, "No existe");
    }
}

// -- the router itself, with routes of its own

ApiResult<std::string> echo_path(const Call& call)
{
    // Shows the two things the router fills in before a handler runs: the client's address and the
    // decoded parameter.
    return call.ip + " " + call.segment;
}

// Gives the input back as it was read, so a test sees how a query or body was understood.
template <class Input>
ApiResult<Input> echo(const Call&, const Input& input)
{
    return input;
}

ApiResult<Ok> crash(const Call&)
{
    throw std::bad_alloc();
}

class RouterTest : public WebTest {
protected:
    void SetUp() override { serve(); }

    void serve()
    {
        using namespace guard;
        // `admin` is written `guard::admin` because the fixture has a phone of that name, which
        // would be found first. The second route throws, to show its failure text.
        const Routes routes{{"GET", "/api/uno/{id}", session | recent_pin, echo_path},
                            {"GET", "/api/uno/{id}/mas", session, crash, "No se cobró nada."},
                            {"GET", "/resto/{*ruta}", at_once, echo_path},
                            {"GET", "/periodo", session | guard::admin, echo<PeriodQuery>},
                            {"GET", "/tel", at_once, echo<PhoneQuery>},
                            {"POST", "/pedido", session | origin | guard::admin, echo<Pedido>},
                            {"POST", "/texto", origin, echo<std::string>}};
        // Only these two phones get the small table. A `stranger()` still talks to the full
        // service, over the same state.
        admin.service = employee.service = build_router(state, live, pool, routes);
    }

    Pool pool;
};

TEST_F(RouterTest, PathsMatchExactly)
{
    // A negative id is an integer and passes. A trailing slash becomes part of the parameter and
    // fits no pattern, `%ff` is not UTF-8, and 9223372036854775808 is one more than 64 signed bits
    // hold. `/pedido` exists, but only for POST.
    for (const auto& [path, status] : {std::pair{"/api/uno/-7", 200},
                                       {"/api/uno/7/", 404},
                                       {"/api/uno/", 404},
                                       {"/API/uno/7", 404},
                                       {"/api/uno/abc", 400},
                                       {"/api/uno/%207", 400},
                                       {"/api/uno/9223372036854775808", 400},
                                       {"/resto/", 404},
                                       {"/resto/%ff", 400},
                                       {"/pedido", 405}})
        EXPECT_EQ(admin.get(path).status, status) << path;
    // The starred parameter keeps its slash, `%61` becomes "a", and the plus sign and the
    // unfinished `%2` stay as they are: a plus means a blank only in a query.
    EXPECT_EQ(admin.get("/resto/js/%61+%2").json(), "192.168.1.20 js/a+%2");
    EXPECT_EQ(admin.get("/api/nada").body, R"({"error":"Esa página no existe."})");
    EXPECT_EQ(admin.get("/api/nada").header("cache-control"), "no-store");
}

TEST_F(RouterTest, AHandlerThatThrowsAnswersItsRoutesText)
{
    // The path also begins like `/api/uno/{id}`, but "1/mas" holds a slash, so the second route
    // takes it.
    const Reply reply = admin.get("/api/uno/1/mas");
    EXPECT_EQ(reply.status, 500);
    EXPECT_EQ(reply.error(), "No se cobró nada.");
}

TEST_F(RouterTest, TheSessionComesFirstThenTheInputThenOriginThenTheRole)
{
    // Each request below has several faults, and the answer tells which check came first. This
    // phone has both the wrong origin and the wrong role.
    Phone foreign = employee.with("origin", "https://otro.example");
    EXPECT_EQ(employee.post("/pedido", {{"tipo", "x"}}).error(), "Esta sección es solo para administración.");
    // The origin is refused before the role; in the next three lines a bad body, broken JSON and a
    // wrong content type are each refused before the origin.
    EXPECT_EQ(foreign.post("/pedido", {{"tipo", "x"}}).error(), "Solicitud no permitida.");
    EXPECT_EQ(foreign.post("/pedido").status, 422);
    EXPECT_EQ(foreign.post_text("/pedido", "{").status, 400);
    EXPECT_EQ(foreign.with("content-type", "text/plain").post_text("/pedido", "{").status, 415);
    // `desde` is given twice, which is refused before the employee's missing role.
    EXPECT_EQ(employee.get("/periodo?desde&desde").status, 400);

    Request huge = foreign.request("POST", "/pedido");
    huge.body_too_large = true;
    EXPECT_EQ(foreign.send(huge).status, 413);
    // After 31 minutes the session is over, and the 401 now comes before the 413 for the same
    // request.
    pass(31min);
    EXPECT_EQ(foreign.send(huge).status, 401);
}

TEST_F(RouterTest, OnlyOurOwnPageMayPost)
{
    config.dominio = "tienda.example";
    restart();
    // Needed after `restart`, so that the router is built on the state that knows the new domain.
    serve();
    // A missing origin passes, but an empty one or "null" does not. Changing `host` alone makes
    // the usual origin a foreign one. Here the content type belongs to the origin check, so a
    // wrong one gives 403 and not 415, and its case matters.
    const struct {
        std::string_view header;
        std::optional<std::string> value;
        int status;
    } cases[]{{"origin", std::nullopt, 200},
              {"origin", "https://https://http://caja:8443", 200},
              {"origin", "https://TIENDA.example", 200},
              {"origin", "https://tienda.example.otro.example", 403},
              {"origin", "null", 403},
              {"origin", "", 403},
              {"host", "caja", 403},
              {"content-type", "application/json; charset=utf-8", 200},
              {"content-type", "APPLICATION/JSON", 403},
              {"content-type", std::nullopt, 403}};
    for (const auto& one : cases)
        EXPECT_EQ(admin.with(one.header, one.value).post("/texto").status, one.status) << one.value.value_or("");
    EXPECT_EQ(admin.post_text("/texto", "\xff").status, 400);
}

TEST_F(RouterTest, ThePinsFiveMinutesSlideOnlyForAPerson)
{
    // Exactly 300 seconds still count, and this request starts them anew. The automatic one after
    // 200 more is answered but starts nothing, so 101 later the PIN is 301 seconds old.
    pass(300s);
    EXPECT_EQ(admin.get("/api/uno/1").status, 200);
    pass(200s);
    EXPECT_EQ(admin.with("x-auto", "1").get("/api/uno/1").status, 200);
    pass(101s);
    EXPECT_EQ(admin.get("/api/uno/1").status, 428);

    // The small table has no `/api/nip`, so the PIN is given through the full service under the
    // same token. Blanks around it are dropped.
    Phone same = stranger();
    same.token = admin.token;
    EXPECT_EQ(same.post("/api/nip", {{"nip", " 123456 "}}).body, R"({"ok":true})");
    EXPECT_EQ(admin.get("/api/uno/1").status, 200);
}

TEST_F(RouterTest, AQueryIsReadAsAForm)
{
    // Unknown fields may repeat, a name without "=" gives an empty text, and names are decoded as
    // values are. Only the first "=" divides, a plus is a blank, a byte that is not UTF-8 is
    // replaced, and `%zz` stays.
    EXPECT_EQ(admin.get("/periodo?&otra=1&otra=2&desde&h%61sta=a+b%25=%22%00%ff%zz").body,
              R"({"periodo":"","desde":"","hasta":"a b%=\"\u0000�%zz"})");
    // A missing `periodo` becomes an empty text because it may lack; the optional fields become
    // null.
    EXPECT_EQ(admin.get("/periodo").body, R"({"periodo":"","desde":null,"hasta":null})");
    EXPECT_EQ(admin.get("/tel?Tel=1").body, "Failed to deserialize query string: missing field `tel`");
    EXPECT_EQ(admin.get("/tel?tel=1&tel=1").body, "Failed to deserialize query string: duplicate field `tel`");
}

TEST(Request, OnlyATunnelOnThisComputerNamesTheClient)
{
    const auto from = [](std::string peer, std::string told) {
        return client_ip({.headers = {{"cf-connecting-ip", told}}, .peer = peer});
    };
    // From a loopback peer the header is used, trimmed and in its shortest form; if it holds no
    // address, the peer's own stands.
    EXPECT_EQ(from("127.0.0.9", " 201.1.2.3 "), "201.1.2.3");
    EXPECT_EQ(from("::1", "2001:DB8:0::1"), "2001:db8::1");
    EXPECT_EQ(from("127.0.0.1", "201.1.2"), "127.0.0.1");
    EXPECT_EQ(from("192.168.1.20", "201.1.2.3"), "192.168.1.20");
    EXPECT_EQ(from("::ffff:127.0.0.1", "201.1.2.3"), "::ffff:127.0.0.1");
}

TEST(Request, TheFirstCookieOfExactlyThatNameCounts)
{
    // Passed over are the value with "ñ", the `s` without "=", the capital `S`, `s2`, and `s `
    // with a blank before the "=". The first left is `s=a=b`, cut at its first "="; `s=4` comes
    // too late.
    const Request request{.headers = {{"cookie", "s=ñ"}, {"cookie", "s; S=1; s2=2; s =3;  s=a=b ; s=4"}}};
    EXPECT_EQ(read_cookie(request, "s"), "a=b");
    EXPECT_EQ(read_cookie(request, "t"), std::nullopt);
}

} // namespace
} // namespace tendora::web
