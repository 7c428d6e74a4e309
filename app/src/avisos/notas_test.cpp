/*
 * Takes notices from the typing to the moment somebody sees them, with the cashier's side driven
 * through the screen and the administrator's written straight into the log. Two clocks are at
 * work: the one set for tests gives the notices their hour and age, while till.wait moves the time
 * of the pictures, by which messages and the banner fade. A test about age therefore moves the
 * first, and one about fading the second.
 */
#include "comun/fechas.h"
#include "estado/avisos.h"
#include "pruebas/mostrador/celular.h"
#include "pruebas/mostrador/reposo.h"
#include "web/datos/bitacora.h"

namespace tendora {
namespace {

class TillNoticeTest : public TillWithPhonesTest {
protected:
    TillNoticeTest() { at_minute(0); }
    // An empty function takes the fixed clock away, so that it doesn't outlast the test.
    ~TillNoticeTest() override { set_clock_for_tests({}); }

    void at_minute(int minute)
    {
        // Work begun at the earlier minute has to end there, before the clock jumps.
        wait_for_tasks();
        set_clock_for_tests(DateTime{{2026, 3, 5}, 10, minute});
        till.wait(3);
    }

    void send(std::string_view text)
    {
        till.click("🔔 Avisar");
        till.type(text);
        till.click("Enviar aviso");
    }

    void see(std::int64_t notice)
    {
        ASSERT_TRUE(web::mark_notice_seen(server->bitacora_path, notice, rosa.id, rosa.name));
        web::reload_notices(*server);
        till.picture();
    }
};

TEST_F(TillNoticeTest, TheCashierSeesThatSheWasHeard)
{
    // One letter more than the status line quotes, so the warning below must cut it to 40 and add
    // "…".
    send(std::string(41, 'a'));
    EXPECT_EQ(status(), "Aviso enviado a administración.");
    at_minute(9);
    EXPECT_TRUE(till.shows_part("Administración todavía no ve tu aviso (hace 9 min)."));

    send("Otro");
    // The minute is the same as before; the call lets the second notice finish sending. At 12 it
    // is only 3 minutes old, so just the first is warned of.
    at_minute(9);
    at_minute(12);
    EXPECT_TRUE(till.shows_part("no ha visto 2 avisos (hace 12 min). Si es urgente"));
    EXPECT_EQ(status(), "Administración todavía no ve el aviso de las 10:00 a. m. (\"" + std::string(40, 'a') +
                            "…\"). Ya pasaron 10 minutos.");
    // The first notice is still overdue when its warning fades, and must not bring it back.
    till.wait(10);
    EXPECT_EQ(status(), "");

    see(1);
    EXPECT_EQ(status(), "Rosa vio el aviso de Ana.");
    see(2);
    till.click("Ver avisos");
    EXPECT_TRUE(till.shows_part("Rosa lo vio a las 10:12 a. m."));
    EXPECT_TRUE(till.shows_part("Rosa ya vio tu aviso."));
    till.wait(179);
    till.move({700, 400}); // on its way to a button, which must not move
    // More than 180 seconds have passed by now, but the pointer moved at 179 and the banner is
    // held for it. 2.1 seconds after the move it is gone.
    till.wait(1.9);
    EXPECT_TRUE(till.shows_part("ya vio tu aviso"));
    till.wait(.2);
    EXPECT_FALSE(till.shows_part("ya vio tu aviso"));
}

TEST_F(TillNoticeTest, TheDialogHasTheKeyboardAndKeepsWhatWasNotSent)
{
    // A blank counts as a letter, so the form lets it go and the refusal comes from the sending.
    // It stays in the field and makes 301 with the 300 typed next.
    send(" ");
    EXPECT_TRUE(till.shows("Escribe el aviso."));
    till.type(std::string(300, '1'));
    EXPECT_FALSE(till.enabled("Enviar aviso"));
    // F8 is the key for a withdrawal. With this dialog open it must not open one behind it.
    till.press(Key::f8);
    till.press(Key::esc);
    EXPECT_FALSE(app.modal.is_open());

    till.click("🔔 Avisar");
    EXPECT_TRUE(till.shows("301 de 300 letras"));
    EXPECT_FALSE(till.shows("Escribe el aviso."));
    till.click("Cerrar");
    web::set_page_viewers(*hub, {});
    till.picture();
    EXPECT_FALSE(till.enabled("🔔 Avisar"));
}

TEST_F(TillNoticeTest, WhatWasNotSentLeavesWithItsWriter)
{
    till.click("🔔 Avisar");
    till.type("Ana llegó tarde");
    log_in(rosa);
    till.click("🔔 Avisar");
    EXPECT_TRUE(till.shows("0 de 300 letras")) << till.everything();
}

TEST_F(TillNoticeTest, TheListIsOfToday)
{
    send("Bolsas");
    wait_for_tasks();
    till.click("🔔 Avisar");
    EXPECT_TRUE(till.shows("Avisos de hoy"));
    // The day changes with the dialog open, so the list has to empty by itself.
    set_clock_for_tests(DateTime{{2026, 3, 6}, 10});
    till.wait(3);
    EXPECT_FALSE(till.shows("Avisos de hoy") || till.shows_part("Bolsas")) << till.everything();
}

TEST_F(TillNoticeTest, WhatWasOverdueAtTheStartIsNoNews)
{
    send("Bolsas");
    wait_for_tasks();
    // Acts as a new start of the program: the tracking meets the notice for the first time when it
    // is 20 minutes old.
    app.alerts = {};
    app.status.reset();
    at_minute(20);
    EXPECT_EQ(status(), "");
}

TEST(AlertScenes, ComeToRest)
{
    expect_scenes_to_rest({{"TENDORA_AVISO"}, {"TENDORA_AVISO_VENCIDO"}, {"TENDORA_PANTALLA", "avisomonedero"}});
}

} // namespace
} // namespace tendora
