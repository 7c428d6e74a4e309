/*
 * Drives a whole till with simulated clicks and keys to check when a new version is offered and
 * when the restart happens. The fixture puts version 1.1.0 on the shelf of a temporary folder and
 * begins a shift, and make_cut closes that shift through the real windows. The tests then hold up
 * the restart, spoil the stored file, or let a trial end with nobody logged in.
 */
#include "actualizacion/actualizacion.h"
#include "comun/nip.h"
#include "estado/caja.h"
#include "estado/impresion.h"
#include "estado/respaldo.h"
#include "plataforma/carpeta_datos.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"

#include <semaphore>

namespace tendora {
namespace {

constexpr std::string_view offer = "Hay una versión nueva de Tendora";
constexpr std::string_view note = "Versión nueva lista";

class UpdateOfferTest : public TillTest {
protected:
    UpdateOfferTest()
    {
        // The hash is that of "nuevo", the same text that is put on the shelf below. A later test
        // overwrites the file with "otro", so that the two no longer agree.
        const Descargada version{.version = {{1, 1}}, .notes = "Más rápido.", .sha256 = sha256_hex("nuevo")};
        app.update.running = {.data_dir = folder.path()};
        EXPECT_TRUE(create_folders(file.parent_path()));
        EXPECT_TRUE(Shelf(app.update.running).add(version, "nuevo"));
        app.update.ready->set(version);
        begin_shift(500'00);
        show(Screen::Caja);
    }

    void make_cut()
    {
        app.cash.cut.started = true;
        till.picture();
        till.fill("Efectivo contado", "500");
        till.click("Hacer corte y cerrar turno");
        till.type(everybodys_pin);
        till.press(Key::enter);
        // Puts away the windows that follow a cut one by one, and checks that the offer shows
        // behind none of them.
        while (app.drawer_confirm || app.modal.is_open()) {
            ASSERT_FALSE(till.shows(offer));
            till.press(Key::esc);
        }
    }

    const TestFolder folder;
    // Built from `folder`, so it must be declared after it: members are initialised in the order
    // of their declaration.
    const std::filesystem::path file = folder / updates_folder / "tendora-1.1.0";
};

TEST_F(UpdateOfferTest, ComesOnlyAfterACutAndCanWait)
{
    EXPECT_TRUE(till.shows_part(note));
    EXPECT_FALSE(till.shows(offer));
    make_cut();
    EXPECT_TRUE(till.shows(offer) && till.shows_part("1.1.0") && till.shows("Más rápido.")) << till.everything();
    till.press(Key::enter);
    till.press(Key::esc);
    EXPECT_FALSE(till.shows(offer) || app.closing);

    // Esc has ended the offer, so it is armed again by hand.
    app.update.offer_restart = true;
    till.picture();
    till.press(Key::f8); // without a shift, one begins
    EXPECT_TRUE(till.shows("Para contar el dinero inicial.")) << till.everything();
}

TEST_F(UpdateOfferTest, TheRestartWaitsForTheBackupAndForACutThatDidNotPrint)
{
    const auto may_end = std::make_shared<std::binary_semaphore>(0);
    make_cut();
    // The task blocks on the semaphore, so this backup runs for as long as the test needs.
    app.backups.runs.push_back(Task<std::string>::start([may_end] { return may_end->acquire(), ""; }).value());
    till.click("Reiniciar ahora");
    EXPECT_FALSE(app.closing);

    // Set before the backup ends, so that there is no moment in which nothing holds the restart
    // back.
    app.print_failure = PrintFailure{.error = make_invalid_error("La impresora no responde.")};
    may_end->release();
    app.backups.runs.clear();
    till.picture();
    EXPECT_FALSE(app.closing);
    // Puts the print failure away. The next picture restarts without a second click, because the
    // yes was kept.
    till.press(Key::esc);
    till.picture();
    EXPECT_TRUE(app.closing && app.update.restarting) << till.everything();
}

TEST_F(UpdateOfferTest, AFileThatChangedKeepsTheTillOpen)
{
    make_cut();
    finish_printing();
    ASSERT_TRUE(write_file(file, "otro"));
    till.click("Reiniciar ahora");
    EXPECT_EQ(status(), "No se pudo abrir la versión nueva. Sigue la actual; se intenta al volver a abrir.");
    EXPECT_FALSE(app.closing || till.shows(offer) || get_ready_update(app.update));
}

TEST_F(UpdateOfferTest, ATrialConfirmedBeforeAnybodyCameIsToldAfterTheLogin)
{
    app.update.running.program = file;
    app.update.on_trial = true;
    app.user.reset();
    till.picture();
    EXPECT_LE(till.context().seconds_to_next_picture(), 2);
    // Long enough for the trial to be confirmed, while the notice waits for a user.
    till.wait(20);
    EXPECT_TRUE(Shelf(app.update.running).newest(Stage::Confirmed));
    log_in(ana);
    till.picture();
    EXPECT_EQ(status(), "Tendora se actualizó: Más rápido.");
}

} // namespace
} // namespace tendora
