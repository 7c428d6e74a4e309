/*
 * Drives the users screen as a person would, by clicking and typing, then checks the status line,
 * what is shown and what the database holds. The cases follow a user through creation, promotion,
 * deletion and deactivation, and cover the rules around them: pay still owed, changes made
 * elsewhere meanwhile, the last administrator and a PIN left half typed. The fixture opens the
 * screen before each test.
 */
#include "db/pagos/asistencia.h"
#include "db/pagos/sueldos.h"
#include "db/usuarios/usuarios.h"
#include "estado/usuarios.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mostrador/reposo.h"

namespace tendora {
namespace {

class UsersTest : public TillTest {
protected:
    UsersTest() { show(Screen::Usuarios); }

    void save_with_pin(std::string_view pin, std::string_view again)
    {
        till.fill("NIP", pin);
        till.fill("Repite el NIP", again);
        till.click("Guardar");
    }

    // Needs a user already chosen in the list; the second click answers the question that the
    // first one raises.
    void delete_chosen()
    {
        till.click("Borrar usuario");
        till.click("Sí, borrar");
    }
};

TEST_F(UsersTest, ANewEmployeeIsMadePromotedAndDeleted)
{
    till.click("+ Nuevo usuario");
    till.type("beto núñez");
    till.click("Masculino");
    // The PINs differ in the last digit. The refusal must leave the form open with its name, since
    // the next call fills in only the PINs again.
    save_with_pin("4821", "4822");
    EXPECT_TRUE(till.shows("Los NIP no coinciden."));
    save_with_pin("4821", "4821");
    EXPECT_EQ(status(), "Usuario creado.");
    // The name was typed in small letters and is expected back with capitals.
    EXPECT_EQ(verify_pin(app.db, 3, "4821").value(), (User{3, "Beto Núñez", "empleada", true, true}));

    till.click("Beto Núñez");
    till.click("Administrador");
    // Saved without a PIN first: the four digits that served an employee are not accepted for an
    // administrator, so a new PIN is asked for.
    till.click("Guardar");
    EXPECT_TRUE(till.shows_part("escribe un NIP nuevo")) << till.everything();
    save_with_pin("482100", "482100");
    EXPECT_EQ(status(), "Usuario guardado.");
    EXPECT_TRUE(authorize_admin_pin(app.db, 3, "482100"));

    till.click("Beto Núñez");
    delete_chosen();
    EXPECT_TRUE(status().contains("papelera"));
    EXPECT_FALSE(till.shows("Beto Núñez"));
}

TEST_F(UsersTest, WhoHasHistoryIsDeactivatedAndCanComeBackWithTheSamePin)
{
    // An open shift gives Ana a history, which turns the deletion below into a deactivation.
    ASSERT_TRUE(open_shift(app.db, ana, 100'00));
    till.click("Ana");
    delete_chosen();
    EXPECT_EQ(status(), "El usuario tiene movimientos registrados, así que se desactivó en lugar de borrarse.");
    EXPECT_TRUE(till.shows("Desactivado"));
    till.click("Ana");
    // Ticks the box again; no PIN is typed, so the old one must still open the till.
    till.click("Puede entrar a la caja");
    till.click("Guardar");
    EXPECT_EQ(verify_pin(app.db, ana.id, everybodys_pin).value(), ana);
}

TEST_F(UsersTest, WhoIsSwitchedOffLeavesWithWhatSheIsOwed)
{
    const AttendanceMark worked{ana.id, true, std::nullopt};
    // One marked day of a weekly 2,800.00 is a seventh of it, hence the 400.00 in the messages
    // below.
    ASSERT_TRUE(save_pay_profile(app.db, rosa, {.user_id = ana.id, .weekly = 2'800'00, .frequency = "diaria"}));
    ASSERT_TRUE(mark_attendance(app.db, rosa, today_text(), {&worked, 1}, "bolsa"));
    till.click("Ana");
    till.click("Puede entrar a la caja");
    till.click("Guardar");
    EXPECT_EQ(status(), "Se le deben $400.00 de sueldo. Usuario guardado.");
    till.click("Ana");
    delete_chosen();
    EXPECT_TRUE(status().starts_with("Se le deben $400.00 de sueldo. El usuario tiene movimientos")) << status();
}

TEST_F(UsersTest, OnlyWhatWasChangedIsWritten)
{
    till.click("Ana");
    // Written behind the back of the open form, which still holds the old name and state. Saving
    // must write just the changed choice and leave "Ana Luz" and her deactivation alone.
    ASSERT_TRUE(update_user(app.db, rosa, ana.id, {.name = "Ana Luz", .role = "empleada", .active = false}));
    till.click("Masculino");
    till.click("Guardar");
    EXPECT_EQ(find_user(app.db, ana.id).value(), (User{ana.id, "Ana Luz", "empleada", false, true}));
}

TEST_F(UsersTest, AnAdministratorWhoStepsDownLeavesTheScreen)
{
    const auto step_down = [&] {
        till.click("Rosa");
        till.click("Empleada");
        till.click("Guardar");
    };
    // Refused the first time, as Rosa is the last active administrator. The UPDATE then makes
    // everybody one, so the same steps succeed.
    step_down();
    EXPECT_TRUE(till.shows("Debe quedar al menos un administrador activo."));
    ASSERT_TRUE(app.db.run("UPDATE users SET role='admin'"));
    till.picture();
    step_down();
    till.picture();
    EXPECT_EQ(app.screen, Screen::Cobrar);
    EXPECT_FALSE(app.user->is_admin());
}

TEST_F(UsersTest, TheNextAdministratorFindsNoHalfTypedPin)
{
    begin_shift();
    till.click("Ana");
    till.fill("NIP", "4821");
    // Another login while the form is open must drop the form, or the typed digits would still be
    // there for Rosa.
    log_in(rosa);
    show(Screen::Usuarios);
    EXPECT_FALSE(till.field("NIP")) << till.everything();
}

TEST(UsersScenes, ComeToRest)
{
    expect_scenes_to_rest({{"TENDORA_PANTALLA", "usuarios"}, {"TENDORA_USUARIO"}});
}

} // namespace
} // namespace tendora
