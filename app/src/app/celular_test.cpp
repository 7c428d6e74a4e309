/*
 * Checks the label of the phones' page and the setting for its IP. The fixture sets the hub's
 * state by hand, and the tests read the window or the hub's stop signal.
 */
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "web/avisos/central.h"

namespace tendora {
namespace {

class PageTest : public TillTest {
protected:
    PageTest()
    {
        app.notice_hub = web::new_notice_hub();
        set_page_started(*app.notice_hub, folder.path(), "https://192.168.1.50:8443");
        // The minute starts when the address is first drawn, so one picture is taken before each
        // test.
        till.picture();
    }

    TestFolder folder;
};

TEST_F(PageTest, TheAddressStandsForAMinuteAndThenUnderThePointer)
{
    EXPECT_TRUE(till.shows_part("Celular: https://192.168.1.50:8443"));
    // One second past the 60 for which the address stands in full.
    till.wait(61);
    EXPECT_FALSE(till.shows_part("https://"));
    const Drawn* label = till.find("📱 Celular");
    ASSERT_TRUE(label) << till.everything();
    till.move(label->rect.center());
    till.picture();
    EXPECT_TRUE(till.shows_part("https://192.168.1.50:8443"));

    // The error is looked at only when there is no address, so the page has to be stopped as well.
    set_page_stopped(*app.notice_hub);
    set_page_error(*app.notice_hub, {.text = "No se pudo abrir el puerto 8443", .code = EADDRINUSE});
    till.picture();
    label = till.find("📱 Celular: no disponible");
    ASSERT_TRUE(label) << till.everything();
    till.move(label->rect.center());
    till.wait(1);
    EXPECT_TRUE(till.shows_part("porque su puerto está ocupado.")) << till.everything();
}

TEST_F(PageTest, AnAdministratorChangesTheAddressInTheSettings)
{
    show(Screen::Configuracion);
    till.click("Permisos y avisos");
    till.fill("IP de la página", "10.0.0");
    EXPECT_TRUE(till.shows_part("Hay cambios sin guardar."));
    till.click("Guardar");
    EXPECT_TRUE(till.shows_part("«10.0.0» no es una IP válida."));
    // Waiting for no time only asks whether a stop was signalled: a refused address must not cause
    // one.
    EXPECT_FALSE(app.notice_hub->stop_signal.wait_for({}));

    till.fill("IP de la página", "10.0.0.7");
    till.click("Guardar");
    EXPECT_EQ(read_page_ip(*app.notice_hub), "10.0.0.7");
    EXPECT_TRUE(app.notice_hub->stop_signal.wait_for({}));
    EXPECT_FALSE(till.shows_part("no es una IP válida."));

    // The wait above used up the signal, and saving the same address must not give another.
    till.click("Guardar");
    EXPECT_FALSE(app.notice_hub->stop_signal.wait_for({}));
}

} // namespace
} // namespace tendora
