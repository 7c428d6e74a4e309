/*
 * Runs a second computer against a served till and checks both ends: what its window shows and
 * what the till's store holds. The fixture opens the store directly, serves the same file as a
 * page and logs in a home computer whose window is clicked and typed in. Tests then change the
 * till with SQL behind its back, lose changes on the way, let time pass or switch the page off. A
 * refresh or a finished download brings the home copy up to date, so whether it comes before or
 * after a save decides what the test is about.
 */
#include "app/arranque.h"
#include "app/instalacion.h"
#include "app/marco.h"
#include "app/salida.h"
#include "comun/archivos.h"
#include "comun/copia.h"
#include "db/clientes/clientes.h"
#include "db/inventario/inventario.h"
#include "db/usuarios/usuarios.h"
#include "estado/config.h"
#include "estado/remoto.h"
#include "pruebas/mostrador/casa.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"

namespace tendora {
namespace {

using namespace std::chrono_literals;

constexpr std::string_view login_page = "Entrar a los datos del negocio";
constexpr std::string_view pin_window = "Por seguridad, escribe tu NIP";

class SecondComputerTest : public testing::Test {
protected:
    // Everything is put into the till before the login, so the first copy already holds the staff,
    // an open shift with 500.00, the setting and the category. Amounts are in cents: 500'00 is
    // 50000.
    SecondComputerTest()
    {
        add_staff(till);
        EXPECT_TRUE(open_shift(till, ana, 500'00));
        EXPECT_TRUE(save_settings(till, rosa, {{"lock_minutes", "17"}}));
        EXPECT_TRUE(save_category(till, rosa, {.name = "Blusa", .price = 150'00, .stock = 10}));
        home.log_in(rosa);
    }

    // Stops at the click on save; whether the till took the customer is left for the test to
    // check.
    void save_new_customer(std::string_view name)
    {
        window.click("Clientes");
        window.click("+ Nuevo cliente");
        window.type(name);
        window.click("Guardar");
    }

    static Texts texts(Db& db, std::string_view query) { return db.values<std::string>(query).value(); }
    // Name and notes are joined: a customer without notes reads "Eva", one with them "Inés, talla
    // 8".
    static Texts customers(Db& db) { return texts(db, "SELECT name||notes FROM customers ORDER BY id"); }

    // The order of these members matters: the folder must exist before the store, the store before
    // the page that serves it, and the page before the home computer that needs its address. The
    // window is only a reference into the last.
    TestFolder folder;
    Db till = open_database(folder / "tendora.db").value();
    ServedTill page{folder / "tendora.db"};
    HomeComputer home{page.url()};
    TestDriver& window = home.window;
};

TEST_F(SecondComputerTest, TheOwnerSeesEveryScreenAndLeavesNothingBehind)
{
    EXPECT_EQ(home.app.screen, Screen::Reportes);
    EXPECT_EQ(home.status(), "Conectada al negocio. Los cambios se guardan en la caja.");
    EXPECT_TRUE(window.shows_part("Conectada al negocio · datos de las "));
    for (const ScreenRow& row : list_screens()) {
        window.click(row.name);
        EXPECT_EQ(home.app.screen, row.screen);
    }
    window.click("Cobrar");
    window.type("150");
    window.press(Key::enter); // a ticket in progress is not kept here
    EXPECT_FALSE(home.app.status && home.app.status->is_error) << home.status();
    // An empty list shows that opening the screens and typing a ticket sent no change to the till.
    EXPECT_EQ(list_audited(till, "Cambios desde otra computadora"), Texts{});
    EXPECT_TRUE(may_close(home.app)) << "the open shift is the till's";

    // Copied while the session lasts, since it is tried again after the logout.
    const std::string cookie = *home.app.remote->cookie;
    window.click("Cerrar sesión");
    EXPECT_TRUE(window.shows(login_page));
    EXPECT_EQ(texts(home.app.db, "SELECT name FROM users"), Texts{});
    // The till hears of the logout in a background task. Without this wait the next request might
    // still find the session open.
    wait_for_tasks();
    // The PIN is right, so the refusal can only come from the cookie.
    EXPECT_EQ(post_pin(home.app.remote->config, cookie, everybodys_pin).error().kind,
              RemoteError::Kind::SessionEnded);
}

TEST_F(SecondComputerTest, OnlyAnAdministratorWithHerPinGetsIn)
{
    begin_logout(home.app); // whichever button asks for it, no later copy may log her in again
    // Five minutes are longer than the four after which a copy normally comes, so one that still
    // tried would have shown by now.
    window.wait(300);
    EXPECT_FALSE(home.app.remote->cookie || home.app.remote->download);

    window.press(Key::enter);
    EXPECT_TRUE(window.shows("Escribe tu nombre y tu NIP."));
    home.log_in(rosa, "999999");
    EXPECT_TRUE(window.shows_part("incorrecto")) << window.everything();
    // The PIN is correct but the person is no administrator: neither a user nor a cookie may
    // remain, and the PIN field is emptied.
    home.log_in(ana);
    EXPECT_TRUE(window.shows("Esta sección es solo para administración."));
    EXPECT_FALSE(home.app.user || home.app.remote->cookie);
    EXPECT_EQ(window.field("NIP")->text, "");
}

TEST_F(SecondComputerTest, ChangesReachTheTillAndItsOwnSettingsStay)
{
    window.click("Configuración");
    window.fill("Pie del ticket", "Vuelva pronto");
    window.click("Guardar");
    window.press(Key::f8); // while the fresh copy is on its way
    window.type("120");
    window.fill("Motivo", "Garrafón");
    window.press(Key::enter);
    // lock_minutes still being 17 shows that saving the footer left the till's other setting
    // alone.
    EXPECT_EQ(texts(till, "SELECT key||'='||value FROM settings WHERE key<>'nombres_propios' ORDER BY key"),
              (Texts{"lock_minutes=17", "ticket_footer=Vuelva pronto"}));
    // The 120 typed arrives as 12000 cents, and only once.
    EXPECT_EQ(texts(till, "SELECT kind||amount||note FROM movements"), Texts{"retiro12000Garrafón"});
    EXPECT_TRUE(window.shows("Retiro registrado"));
    EXPECT_FALSE(window.shows("No se pudo imprimir") || home.app.drawer_confirm);
    window.press(Key::enter);

    // Closed at the till only: the home copy still holds an open shift, so the refusal has to come
    // from the till.
    ASSERT_TRUE(till.run("UPDATE shifts SET closed_at='2026-01-01 21:00:00'"));
    home.app.remote->download.reset(); // no copy tells of the cut in time
    window.press(Key::f8);
    window.type("50");
    window.fill("Motivo", "Tarde");
    window.press(Key::enter);
    EXPECT_TRUE(home.status().contains("El turno de la caja ya se cerró"));
    EXPECT_FALSE(window.shows("Retiro registrado"));
}

TEST_F(SecondComputerTest, AShiftIsOpenedAtTheTillAlone)
{
    ASSERT_TRUE(till.run("UPDATE shifts SET closed_at='2026-01-01 21:00:00'"));
    // Here the copy is fresh, so the home computer already knows that no shift is open. It must
    // say so without offering to open one.
    home.refresh();
    window.press(Key::f8);
    EXPECT_EQ(home.status(), "La caja no tiene un turno abierto. Abre el turno en la caja y vuelve a intentar.");
    EXPECT_FALSE(home.app.shift_prompt || home.app.modal.is_open());
}

TEST_F(SecondComputerTest, AnOpenProfileStaysWithItsCustomerWhenTheTillGivesHerAnotherNumber)
{
    // Eva takes number 1 at the till without the home copy knowing. Inés, who is 1 there too,
    // becomes 2 once the till stores her.
    ASSERT_TRUE(till.run("INSERT INTO customers(name,created_at) VALUES('Eva','2026-01-01 10:00:00')"));
    save_new_customer("Inés");
    home.finish_download();
    // The notes are typed after the fresh copy has come. If the open profile still pointed at
    // number 1, they would end up with Eva.
    window.fill("Notas", ", talla 8");
    window.click("Guardar");
    EXPECT_EQ(customers(till), (Texts{"Eva", "Inés, talla 8"}));
}

TEST_F(SecondComputerTest, ARefusedNewCustomerIsNewAgainAndNeverWhoeverGotHerNumber)
{
    // The trigger makes writes to the audit table fail, so a change that is audited is refused,
    // while the till can still be read.
    ASSERT_TRUE(till.run_batch("INSERT INTO customers(name,created_at) VALUES('Eva','2026-01-01 10:00:00');"
                               "CREATE TRIGGER falla BEFORE INSERT ON audit BEGIN SELECT RAISE(ABORT,'no'); END"));
    save_new_customer("Inés");
    EXPECT_TRUE(home.status().starts_with("No se guardó en la caja del negocio.")) << home.status();
    // Nothing may still be under way when the trigger goes, or a late request could succeed after
    // all.
    wait_for_tasks();
    ASSERT_TRUE(till.run("DROP TRIGGER falla"));
    home.refresh();
    // The form must add a customer now. Had it kept the number from the refused save, it would
    // write over Eva, who holds it at the till.
    window.click("Guardar");
    EXPECT_EQ(customers(till), (Texts{"Eva", "Inés"}));
}

TEST_F(SecondComputerTest, AConflictIsToldAndWhatWasTypedCanBeSavedAgain)
{
    window.click("Inventario");
    window.click("Blusa");
    // Changed after the form was filled from the copy, which makes the save below a conflict.
    ASSERT_TRUE(till.run("UPDATE categories SET price=16000"));
    window.fill("Precio", "180");
    window.click("Guardar");
    EXPECT_TRUE(home.status().starts_with("No se guardó en la caja del negocio. Mientras tanto, esto cambió"));
    home.finish_download();
    // The copy has taken the till's 160.00, while the field still holds the 180 that was typed.
    EXPECT_EQ(home.app.db.value<Cents>("SELECT price FROM categories"), 160'00);

    EXPECT_EQ(window.field("Precio")->text, "180");
    // The second save starts from the price now in the copy, so there is no conflict left.
    window.click("Guardar");
    EXPECT_EQ(home.status(), "Categoría guardada.");
    EXPECT_EQ(texts(till, "SELECT name||price||' '||stock FROM categories"), Texts{"Blusa18000 10"});
}

TEST_F(SecondComputerTest, ALetterThatTheTillHasGivenAwayStaysTyped)
{
    ASSERT_TRUE(save_category(till, rosa, {.name = "Falda", .price = 90'00}));
    // Falda must be in the home copy before the letters are opened, or the form would have no
    // field for her.
    home.refresh();
    window.click("Configuración");
    window.click("Categorías");
    window.fill("Blusa", "b");
    // The till gives the letter to Falda after the copy was made, so only the till can notice the
    // clash in the first save.
    ASSERT_TRUE(till.run("UPDATE categories SET letter='b' WHERE name='Falda'"));
    window.click("Guardar letras");
    EXPECT_TRUE(home.status().starts_with("No se guardó en la caja del negocio.")) << home.status();
    home.finish_download();
    EXPECT_EQ(window.field("Blusa")->text, "b");
    // Now the copy knows that Falda has "b" as well, so this time the form itself finds the
    // repetition.
    window.click("Guardar letras");
    EXPECT_TRUE(window.shows("La letra \"b\" está repetida.")) << window.everything();
    // Giving Falda another letter ends the clash, and both letters are stored in one save.
    window.fill("Falda", "f");
    window.click("Guardar letras");
    EXPECT_EQ(texts(till, "SELECT letter FROM categories ORDER BY id"), (Texts{"b", "f"}));
}

TEST_F(SecondComputerTest, ASettingThatTheTillHasChangedTooIsNotCalledSaved)
{
    window.click("Configuración");
    for (const std::string_view own : {"Gracias", "Feliz año"}) { // a new row, and a changed one
        // The till changes the very setting that is about to be saved, after the latest copy.
        ASSERT_TRUE(save_settings(till, rosa, {{"ticket_footer", std::string(own)}}));
        window.fill("Pie del ticket", "Vuelva pronto");
        window.click("Guardar");
        home.finish_download();
        EXPECT_TRUE(home.status().starts_with("La configuración cambió también en la caja")) << home.status();
        EXPECT_EQ(texts(till, "SELECT value FROM settings WHERE key='ticket_footer'"), Texts{std::string(own)});
        // The field now shows the till's text, unlike the forms for customers and categories,
        // which keep what was typed.
        EXPECT_EQ(window.field("Pie del ticket")->text, own);
    }
    // Nobody has changed the footer since the last copy, so the same text is accepted now.
    window.fill("Pie del ticket", "Vuelva pronto");
    window.click("Guardar");
    home.finish_download();
    EXPECT_EQ(home.status(), "Configuración guardada.");
}

TEST_F(SecondComputerTest, EveryFormKeepsWhatTheTillDidNotTake)
{
    ASSERT_TRUE(register_customer_by_phone(till, ana, "Eva", "6145550000"));
    home.refresh();
    // Each row is one form: where to click, what to type, the query that reads the typed field at
    // the till, and a change to something else that the till makes between the two saves.
    const struct {
        std::string_view screen, row, field, text;
        const char* stored;
        const char* elsewhere; ///< another field, from a phone
        Texts all;
    } forms[] = {
        {"Clientes",
         "Eva",
         "Notas",
         "talla 8",
         "SELECT notes FROM customers",
         "UPDATE customers SET address='Sol 1'",
         {"talla 8Sol 1"}},
        {"Inventario",
         "Blusa",
         "Existencia",
         "12",
         "SELECT stock||'' FROM categories",
         "UPDATE categories SET price=160",
         {"12160"}},
        {"Configuración",
         "",
         "Pie del ticket",
         "Vuelva",
         "SELECT value FROM settings WHERE key='ticket_footer'",
         "UPDATE settings SET value='18' WHERE key='lock_minutes'",
         {"Vuelva18"}},
    };
    for (const auto& form : forms) {
        SCOPED_TRACE(form.screen);
        window.click(form.screen);
        // The settings have no row to open, so their entry is empty.
        if (!form.row.empty())
            window.click(form.row);
        // Read before the save, so that a refusal can be shown to have left the till as it was.
        const Texts before = texts(till, form.stored);
        window.fill(form.field, form.text);
        ASSERT_TRUE(till.run("CREATE TRIGGER falla BEFORE INSERT ON audit BEGIN SELECT RAISE(ABORT,'no'); END"));
        window.click("Guardar");
        EXPECT_TRUE(home.status().starts_with("No se guardó en la caja del negocio.")) << home.status();
        // The other field changes just before the fresh copy arrives: the form has to take in that
        // news and still keep the text that was refused.
        ASSERT_TRUE(till.run("DROP TRIGGER falla") && till.run(form.elsewhere));
        home.finish_download();
        EXPECT_EQ(texts(till, form.stored), before);
        EXPECT_EQ(window.field(form.field)->text, form.text);

        // The repeated save may write only the typed field. Sending the whole form as it was first
        // filled would undo the change made at the till.
        window.click("Guardar");
        home.finish_download();
        EXPECT_FALSE(home.app.status->is_error) << home.status();
        EXPECT_EQ(texts(till, form.stored), Texts{std::string(form.text)});
    }
    // Both changes must be there: "12160" is the stock of 12 followed by the price of 160 cents
    // set from elsewhere.
    EXPECT_EQ(texts(till, "SELECT notes||address FROM customers UNION ALL SELECT stock||price FROM categories"
                          " UNION ALL SELECT value FROM settings WHERE key='lock_minutes'"),
              (Texts{"talla 8Sol 1", "12160", "18"}));
}

TEST_F(SecondComputerTest, ARefusedCountStaysAfterASaveThatChangedNothing)
{
    window.click("Inventario");
    window.click("Blusa");
    // A save with nothing to change comes first; it must not lead the form to drop its text when
    // the later save is refused.
    window.click("Guardar");
    // The copy gets 8 before 12 is typed, so after the refusal the field could fall back to either
    // the old 10 or the 8.
    ASSERT_TRUE(till.run("UPDATE categories SET stock=8"));
    home.refresh();
    window.fill("Existencia", "12");
    ASSERT_TRUE(till.run("CREATE TRIGGER falla BEFORE INSERT ON audit BEGIN SELECT RAISE(ABORT,'no'); END"));
    window.click("Guardar");
    EXPECT_TRUE(home.status().starts_with("No se guardó en la caja del negocio.")) << home.status();
    EXPECT_EQ(window.field("Existencia")->text, "12");
}

TEST_F(SecondComputerTest, ALostAnswerIsAskedForAgainAndTheChangeMadeOnce)
{
    // As used here, the first number counts changes lost on the way to the till and the second
    // counts answers lost on the way back. So Inés is stored but the answer is missing, and asking
    // again must not store her twice.
    page.lose_changes(0, 1);
    save_new_customer("Inés");
    EXPECT_EQ(home.status(), "Cliente guardado.");
    // This time the change itself is lost once, and the second attempt has to bring it to the
    // till.
    page.lose_changes(1, 0);
    home.finish_download();
    save_new_customer("Olga");
    EXPECT_EQ(home.status(), "Cliente guardado.");
    EXPECT_EQ(customers(till), (Texts{"Inés", "Olga"}));
}

TEST_F(SecondComputerTest, WhatNobodyKnowsIsSaidUntilSomebodyHasLooked)
{
    // Types a withdrawal of 120 through the keyboard, which the till stores as 12000 cents.
    const auto withdraw = [&] {
        window.press(Key::f8);
        window.type("120");
        window.fill("Motivo", "Garrafón");
        window.press(Key::enter);
    };
    // The answers to both the first attempt and the repeated one are lost, so the home computer
    // cannot tell what happened.
    page.lose_changes(0, 2);
    withdraw();
    EXPECT_FALSE(window.shows("Retiro registrado") || home.status().contains("No se guardó")) << home.status();
    home.finish_download();
    // Neither the fresh copy nor a minute of waiting may remove the doubt; only the button does.
    window.wait(60);
    EXPECT_TRUE(window.shows_part("no se sabe si se guardó en la caja lo que cambiaste a las "))
        << window.everything();
    EXPECT_TRUE(window.shows_part("Revísalo en Caja y corte"));
    // The withdrawal did arrive, and the repeated request did not make it twice.
    EXPECT_EQ(texts(till, "SELECT amount||'' FROM movements"), Texts{"12000"});
    window.click("Ya lo revisé");
    EXPECT_FALSE(window.shows_part("no se sabe"));

    // Only the till can tell, and she cannot ask it.
    page.lose_changes(0, 2);
    save_new_customer("Eva");
    // Without a copy on its way there is no other source of news, so the next click must neither
    // repeat the change nor call it saved.
    home.app.remote->download.reset();
    window.click("Guardar");
    EXPECT_EQ(home.status(), "Todavía no se sabe si se guardó en la caja del negocio.");
    page.lose_changes(0, 2);
    // A second doubt joins the first, and the strip has to name the screens of both.
    withdraw();
    EXPECT_TRUE(window.shows_part("Revísalo en Clientes, Caja y corte antes de repetirlo."));
    home.refresh();
    window.click("Ya lo revisé");
    // Removes the customer this part left at the till, so that the list checked below holds only
    // Inés and Olga.
    ASSERT_TRUE(till.run("DELETE FROM customers"));
    home.refresh();

    // The fresh copy tells: what has arrived isn't offered again, and what has not is.
    for (const bool arrived : {true, false}) {
        // For Inés the change arrives and only the answers are lost; for Olga both attempts are
        // lost before they arrive.
        page.lose_changes(arrived ? 0 : 2, 2);
        save_new_customer(arrived ? "Inés" : "Olga");
        home.finish_download();
        // The line works again before the second click, so its outcome depends only on what the
        // copy has told the form.
        page.lose_changes(0, 0);
        // For Inés this click must not add her again, while for Olga it must add her for the first
        // time.
        window.click("Guardar");
        home.finish_download();
    }
    EXPECT_EQ(customers(till), (Texts{"Inés", "Olga"}));

    window.click("Inventario");
    window.click("Blusa");
    for (const bool arrived : {true, false}) {
        page.lose_changes(arrived ? 0 : 2, 2);
        window.fill("Existencia", arrived ? "12" : "20");
        window.click("Guardar");
        // The till changes another field in each round, so the copy differs from the form even
        // where the change did arrive. From 15000, two rounds make 15200.
        ASSERT_TRUE(till.run("UPDATE categories SET price=price+100"));
        home.finish_download();
        page.lose_changes(0, 0);
        EXPECT_FALSE(window.shows_part("Otra persona")) << "it was herself";
        window.click("Guardar");
        home.finish_download();
    }
    // The 12 arrived in the first round. The 20 was lost in the second and came with the second
    // click, without disturbing the price.
    EXPECT_EQ(texts(till, "SELECT stock||' '||price FROM categories"), Texts{"20 15200"});

    // The new category does arrive, but nobody says so; its form must still show the stock that
    // was typed once the copy has come.
    page.lose_changes(0, 2);
    window.click("+ Nueva categoría");
    window.fill("Nombre", "Rebozo");
    window.fill("Precio", "50");
    window.fill("Existencia", "7");
    window.click("Guardar");
    home.finish_download();
    EXPECT_EQ(window.field("Existencia")->text, "7");
}

TEST_F(SecondComputerTest, WhatNeedsAPinOfTheTillIsRefusedInPlainWords)
{
    // Called directly first, with the right PIN of a real administrator: it is refused all the
    // same, because this is not the till.
    EXPECT_EQ(message(authorize_admin_pin(home.app.db, rosa.id, everybodys_pin)), only_at_the_till);

    window.click("Caja y corte");
    window.click("Hacer corte");
    // The same refusal must also reach the screen, so a whole cut is gone through up to its PIN.
    window.fill("Efectivo contado", "500");
    window.click("Hacer corte y cerrar turno");
    window.type(everybodys_pin);
    window.press(Key::enter);
    EXPECT_TRUE(window.shows(only_at_the_till)) << window.everything();
}

TEST_F(SecondComputerTest, AFormEndsWithTheSession)
{
    window.click("Inventario");
    window.click("Blusa");
    window.click("Cerrar sesión");
    // The same person comes back, so only the end of the session can have closed the form.
    home.log_in(rosa);
    window.click("Inventario");
    EXPECT_FALSE(window.shows("Guardar")) << "it would make a second Blusa";
}

TEST_F(SecondComputerTest, AnImportIsDoneWhenTheTillHasTakenItIn)
{
    const auto sheet = folder / "clientes.csv";
    ASSERT_TRUE(write_file(sheet, "Nombre,Teléfono,Saldo\nMarta Ruiz,6141234567,250\n"));
    // Goes through the whole import, from dropping the file on the window to the result, and can
    // be repeated with the same sheet.
    const auto import = [&] {
        window.drop_files({sheet});
        window.click("Clientes y créditos");
        window.click("Importar archivo");
        window.picture(10);
    };
    page.switch_off();
    import();
    // The failure belongs in the import's own error, and the screen must not announce the end of
    // an import the till never received.
    EXPECT_TRUE(home.app.config.import.error.starts_with("No se guardó en la caja del negocio."));
    EXPECT_FALSE(window.shows("Importación terminada.")) << window.everything();

    page.switch_on();
    if (!window.shows(login_page)) // it may have heard by itself that its sessions are gone
        home.refresh();
    home.log_in(rosa);
    import();
    EXPECT_TRUE(window.shows("Importación terminada.")) << window.everything();
    // One Marta only: the first attempt left nothing at the till to be doubled by the second.
    EXPECT_EQ(texts(till, "SELECT name FROM customers"), Texts{"Marta Ruiz"});
}

TEST_F(SecondComputerTest, WhoeverIsNoLongerAnAdministratorIsOut)
{
    // She loses the role at the till while logged in here, and the refresh that follows has to end
    // her session.
    ASSERT_TRUE(till.run("UPDATE users SET role='empleada' WHERE id=?1", rosa.id));
    home.refresh();
    EXPECT_TRUE(window.shows(login_page));
    EXPECT_TRUE(window.shows("Esta sección es solo para administración.")) << window.everything();
}

TEST_F(SecondComputerTest, TheTillIsSwitchedOffAndOn)
{
    page.switch_off();
    save_new_customer("Inés");
    window.picture(10); // as long as a connection may take to fail
    EXPECT_TRUE(home.status().starts_with("No se guardó en la caja del negocio. No se pudo conectar"));
    home.finish_download();
    EXPECT_TRUE(window.shows(home.app.remote->status));
    EXPECT_EQ(customers(home.app.db), Texts{}) << "although no fresh copy has come";

    page.switch_on();
    // The page has been off, so its sessions are gone: this save leads back to the login instead
    // of being stored.
    save_new_customer("Inés");
    EXPECT_TRUE(window.shows(login_page));
    EXPECT_TRUE(window.shows("El último cambio no se guardó. Tu sesión terminó. Vuelve a entrar con tu NIP."));
    window.type(everybodys_pin); // the name is still there
    window.press(Key::enter);
    EXPECT_EQ(home.app.user, rosa);
    EXPECT_EQ(home.app.remote->status, "");
    // Neither attempt to save Inés is made up for after the login; she would have to be entered
    // again, as the message says.
    EXPECT_EQ(customers(till), Texts{});
}

TEST_F(SecondComputerTest, AChangeWaitsForThePin)
{
    // After 301 seconds the till wants the PIN again before it takes a change.
    page.pass(301s);
    save_new_customer("Inés");
    EXPECT_TRUE(window.shows("Escribe tu NIP para guardar el cambio en la caja del negocio."));
    // A wrong PIN keeps the window open and the change waiting, with nothing stored yet.
    window.type("999999");
    window.press(Key::enter);
    window.wait(300);
    EXPECT_TRUE(window.shows(pin_window) && window.shows("El NIP no es correcto.")) << window.everything();
    EXPECT_EQ(customers(till), Texts{});

    // The right PIN sends the waiting change, without the form being saved again.
    window.type(everybodys_pin);
    window.press(Key::enter);
    EXPECT_FALSE(window.shows(pin_window));
    EXPECT_EQ(customers(till), Texts{"Inés"});

    home.finish_download();
    page.pass(301s);
    // With no change waiting, the window asks in neutral words, and leaving it must not claim that
    // something was lost.
    home.refresh();
    EXPECT_TRUE(window.shows("Para continuar con los datos del negocio."));
    window.click("Salir");
    EXPECT_TRUE(window.shows(login_page) && !window.shows_part("no se guardó"));

    home.log_in(rosa);
    page.pass(301s);
    save_new_customer("Olga");
    window.click("Salir"); // her screen has already said that it was saved
    EXPECT_TRUE(window.shows("El último cambio no se guardó.")) << window.everything();
    EXPECT_EQ(customers(till), Texts{"Inés"});
}

TEST_F(SecondComputerTest, ACopyComesEveryFourMinutesUntilHalfAnHourWithoutUse)
{
    ASSERT_TRUE(register_customer_by_phone(till, ana, "Eva", "6145550000"));
    window.click("Clientes");
    // 238 seconds and then 2 make the 240 after which a copy is fetched; Eva was added after the
    // last one, so she cannot show earlier.
    window.wait(238);
    EXPECT_FALSE(home.app.remote->download || window.shows("Eva"));
    window.wait(2);
    home.finish_download();
    EXPECT_TRUE(window.shows("Eva"));

    // Together that is 238 + 2 + 1555 = 1795 seconds, just short of the 1800 in half an hour; the
    // 10 that follow pass it.
    window.wait(1555);
    // 1795 seconds are well over the 17 minutes that lock the till, but here the session simply
    // goes on until it is ended.
    EXPECT_TRUE(home.app.user && !home.app.locked);
    window.wait(10);
    EXPECT_TRUE(window.shows("Se cerró la sesión porque no se usó en 30 minutos."));
}

TEST(SecondComputerStart, TheInstallChoiceAndTheKeyAreKeptForTheNextStart)
{
    const TestFolder folder;
    const auto first = init_app(open_store(folder.path()).value());
    // Empty, with a space too many and no real domain, or a bare word: each is refused with the
    // same message, and nothing has been chosen yet.
    for (const char* address : {"", " a.b ", "localhost"}) {
        first->install.address = address;
        EXPECT_EQ(message(choose_connection(*first)), "Escribe la dirección de la página del negocio.");
    }
    first->install.address = " caja.example/ ";
    ASSERT_TRUE(choose_connection(*first));

    // A second start on the same folder, which must find the address there without being asked for
    // it.
    const auto app = init_app(open_store(folder.path()).value());
    TestDriver window([&](Ui& ui) { update_app(*app, ui); });
    EXPECT_TRUE(window.shows("Se conecta a https://caja.example"));
    window.click("Llave de Cloudflare (si pide correo)");
    // Pasted together with its caption, as people copy it; only "abc.access" may be kept.
    window.fill("Client ID", "Client ID: abc.access");
    window.click("Guardar llave");
    EXPECT_TRUE(window.shows("Llave de Cloudflare ✓") && !window.field("Client ID"));
    EXPECT_EQ(read_remote_config(folder.path())->cf_id, "abc.access");
    // A second computer keeps no store of its own, so the folder holds the connection but no
    // database.
    EXPECT_EQ(folder.count("tendora.db"), 0);
}

} // namespace
} // namespace tendora
