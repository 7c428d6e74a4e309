/*
 * Exercises notices, alerts and permissions from the till's calls through to the web routes. The
 * fixture sends from the till as Ana and answers as an administrator; notices are stored by
 * background tasks, so the tests wait for those before they look at the result. Time is moved by
 * hand, which lets the limits be tested to the second.
 */
#include "comun/fechas.h"
#include "comun/tarea.h"
#include "pruebas/web/web.h"
#include "web/avisos/notas.h"
#include "web/avisos/permisos.h"
#include "web/datos/bitacora.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

using namespace std::chrono_literals;

class NoticeRoutesTest : public WebTest {
protected:
    NoticeRoutesTest() { tick(); }
    // The tasks end first, while the test clock still holds. The clock is set through a free
    // function, so it has to be cleared for the next test.
    ~NoticeRoutesTest() override
    {
        wait_for_tasks();
        set_clock_for_tests({});
    }

    // Gives only the refusal known at once, or "" if the notice was accepted. A failure while
    // storing it comes later, through `take_notice_error`.
    std::string send(std::string_view text)
    {
        const std::string refusal = message(send_till_notice(*hub, ana.id, ana.name, text));
        wait_for_tasks();
        return refusal;
    }

    Reply answer(std::uint64_t id, bool yes, std::string_view pin = everybodys_pin)
    {
        return admin.post(fmt::format("/api/permisos/{}", id), {{"aceptar", yes}, {"nip", pin}});
    }
};

TEST_F(NoticeRoutesTest, TheFirstWhoSeesANoticeIsRemembered)
{
    ASSERT_EQ(send("  Se acabaron las bolsas\n"), "");
    EXPECT_EQ(admin.get("/api/notas").json()[0]["texto"], "Se acabaron las bolsas");
    EXPECT_EQ(admin.post("/api/notas/1/visto").body, R"({"cambio":true,"hecho":true})");

    // Makes the employee an administrator too, so that a second person can open the notice.
    ASSERT_TRUE(db.run("UPDATE users SET role='admin'"));
    EXPECT_EQ(employee.get("/api/notas").json()[0]["yo_visto"], false);
    // The second viewing counts for that person, as `yo_visto` shows, but no longer changes who
    // saw it first.
    EXPECT_EQ(employee.post("/api/notas/1/visto").json()["cambio"], false);
    EXPECT_EQ(employee.get("/api/notas").json()[0]["yo_visto"], true);
    EXPECT_EQ(list_till_notices(*hub).at(0).visto_por, "Rosa");

    admin.post("/api/oculto", {{"oculto", true}});
    EXPECT_EQ(admin.get("/api/notas").body, "[]");
}

TEST_F(NoticeRoutesTest, ANoticeThatCannotGoSaysWhy)
{
    // The limit counts letters, not bytes: 300 times "ñ" is 600 bytes in UTF-8 and still passes.
    std::string longest;
    for (std::size_t i = 0; i < longest_notice; ++i)
        longest += "ñ";
    EXPECT_EQ(send(longest), "");
    EXPECT_EQ(send(longest + "x"), "El aviso es muy largo (máximo 300 letras).");
    EXPECT_EQ(send(" \n"), "Escribe el aviso.");

    // A second connection holds the write lock, which keeps "Uno" under way while "Dos" is tried.
    // After the commit the insert goes on and meets the trigger, so the failure arrives only once
    // the notice had been accepted.
    Connection own = open_bitacora(config.ruta_bitacora).value();
    ASSERT_TRUE(own.run_batch("CREATE TRIGGER no BEFORE INSERT ON notas_caja BEGIN SELECT RAISE(ABORT,'no'); END"));
    ASSERT_TRUE(own.run("BEGIN IMMEDIATE"));
    ASSERT_TRUE(send_till_notice(*hub, ana.id, ana.name, "Uno"));
    EXPECT_EQ(message(send_till_notice(*hub, ana.id, ana.name, "Dos")),
              "Espera, todavía se está enviando el aviso anterior.");
    ASSERT_TRUE(own.run("COMMIT"));
    wait_for_tasks();
    EXPECT_EQ(take_notice_error(*hub), "No se pudo guardar el aviso. Intenta de nuevo.");

    set_page_viewers(*hub, {});
    EXPECT_EQ(send("Uno"), "No hay nadie de administración que pueda recibir el aviso.");
    set_page_stopped(*hub);
    EXPECT_EQ(send("Uno"), "La página del celular no está funcionando en este momento.");
}

TEST_F(NoticeRoutesTest, AnUnseenNoticeIsSentAgainOnceAfterTenMinutes)
{
    // Restarts the server at the given minute after ten and returns the overdue lines logged.
    const auto resent_at = [&](int minute, int second) {
        set_clock_for_tests(DateTime{{2026, 3, 5}, 10, minute, second});
        restart();
        tick();
        return logged("sin que nadie lo vea");
    };
    // Sixteen hours old at the first look, yet not reported: a notice from the day before is left
    // alone.
    set_clock_for_tests(DateTime{{2026, 3, 4}, 18});
    ASSERT_EQ(send("De ayer, y nadie la vio"), "");
    EXPECT_EQ(resent_at(0, 0), Texts{});
    ASSERT_EQ(send("Bolsas"), "");
    // The alert is just as unseen, but only notice 2 is reported later.
    enqueue_admin_alert(*hub, "Retiro");
    wait_for_tasks();
    EXPECT_EQ(resent_at(9, 59), Texts{});
    EXPECT_EQ(resent_at(10, 0), Texts{"El aviso 2 de Ana lleva 10 minutos sin que nadie lo vea."});
    // Still a single line at 10:30, so the notice is not repeated.
    EXPECT_EQ(resent_at(30, 0).size(), 1u);
}

TEST_F(NoticeRoutesTest, TwoHundredAlertsWaitForTheServerInTheirOrder)
{
    set_page_stopped(*hub);
    // A blank alert takes no place in the queue, or the ids below would be shifted.
    enqueue_admin_alert(*hub, "  ");
    for (int i = 1; i <= 250; ++i)
        enqueue_admin_alert(*hub, std::to_string(i));
    restart();
    wait_for_tasks();
    const Json newest = admin.get("/api/notas").json()[0];
    // The first 200 of the 250 alerts were kept and the later ones dropped, as id and text agree.
    EXPECT_EQ(newest["id"], 200);
    EXPECT_EQ(newest["texto"], "200");
    EXPECT_EQ(newest["alerta"], true);
}

TEST_F(NoticeRoutesTest, APermissionIsGrantedWithThePinUsedAndWithdrawn)
{
    const std::uint64_t id = request_permission(*hub, " Ana ", "Entrar a Reportes").value();
    EXPECT_EQ(admin.get("/api/permisos").json()[0]["autorizo"], "");
    EXPECT_EQ(answer(id, true, "000000").status, 403);
    // A wrong PIN leaves the request open, so it can still be granted one second before the limit
    // of 180.
    EXPECT_FALSE(poll_permission_request(*hub, id));
    pass(179s);
    EXPECT_EQ(answer(id, true).status, 200);
    EXPECT_EQ(answer(id, false).status, 409);
    EXPECT_EQ(poll_permission_request(*hub, id), (PermissionStatus{PermissionStatus::Kind::Granted, "Rosa", 1}));
    // A granted permission is neither listed nor withdrawable until the till marks it as used.
    EXPECT_EQ(admin.get("/api/permisos").body, "[]");
    EXPECT_EQ(admin.post("/api/permisos/1/quitar").status, 409);

    mark_permission_used(*hub, id);
    pass(10min);
    ASSERT_TRUE(request_permission(*hub, "Ana", "Otra cosa")); // clears the old ones away, but none in use
    EXPECT_EQ(admin.get("/api/permisos").json()[0]["autorizo"], "Rosa");
    EXPECT_EQ(admin.post("/api/permisos/1/quitar").status, 200);
    EXPECT_EQ(admin.post("/api/permisos/1/quitar").status, 409);
    EXPECT_EQ(get_permission_withdrawer(*hub, id), "Rosa");
}

TEST_F(NoticeRoutesTest, APermissionIsRefusedWithoutAPinOrExpires)
{
    const std::uint64_t refused = request_permission(*hub, "Ana", "Uno").value();
    const std::uint64_t ignored = request_permission(*hub, "Ana", "Dos").value();
    // Refusing works without a PIN; granting does not.
    EXPECT_EQ(answer(refused, false, "").status, 200);
    // Has no effect on a refused request: it stays refused and is not listed as in use.
    mark_permission_used(*hub, refused);
    pass(180s);
    EXPECT_EQ(admin.get("/api/permisos").body, "[]");
    EXPECT_EQ(answer(ignored, true).status, 409);
    EXPECT_EQ(poll_permission_request(*hub, refused)->kind, PermissionStatus::Kind::Refused);
    EXPECT_EQ(poll_permission_request(*hub, ignored)->kind, PermissionStatus::Kind::Expired);
}

} // namespace
} // namespace tendora::web
