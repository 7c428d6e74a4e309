/*
 * Fills in and saves the salary form through a test driver, then compares the stored profile. One
 * test covers units, limits and who is recorded, the other a change made elsewhere while the form
 * is open.
 */
#include "pruebas/almacen/almacen.h"
#include "pruebas/ventana/driver.h"
#include "servicios/sueldo.h"

namespace tendora {
namespace {

TEST(SalaryEditorTest, AWageIsSetByTheWeekOrByTheDay)
{
    // Fixes the year by which the minimum wage and the longest working week are judged.
    set_clock_for_tests(DateTime{{2027, 3, 11}, 9, 0, 0});
    App app{open_memory_database().value()};
    add_staff(app.db);
    app.user = ana;
    // Ana is logged in, but acts with Rosa's authorization; the audit row must name Rosa.
    app.temp_auth = TempAuthorization{.admin = rosa, .screen = app.screen};
    SalaryEditor editor = make_salary_editor("Ana", {.user_id = ana.id});
    TestDriver till([&](Ui& ui) { draw_salary_editor(editor, app, ui); });

    till.fill("Sueldo", "2000");
    // 2000 / 7 gives 285.71, and 2000 / 46 default hours gives 43.48.
    EXPECT_TRUE(till.shows("Equivale a $285.71 por día y $43.48 por hora normal.")) << till.everything();
    EXPECT_TRUE(till.shows("⚠ Queda por debajo del salario mínimo."));
    till.click("Por día");
    EXPECT_EQ(till.field("Sueldo")->text, "285.71");

    till.fill("Sueldo", "400");
    till.fill("Horas", "73");
    EXPECT_TRUE(till.shows("⚠ Supera la jornada máxima de este año."));
    till.click("Guardar sueldo");
    EXPECT_TRUE(editor.open && till.shows("Las horas de la semana van de 1 a 72."));

    till.fill("Horas", "44");
    till.click("viernes");
    till.click("sábado");
    till.click("Cada quincena");
    till.click("Sí");
    till.click("Guardar sueldo");
    EXPECT_FALSE(editor.open);
    // 400 a day is stored as 2800.00 a week, and Saturday as 5 although the fortnightly form hides
    // the weekday.
    EXPECT_EQ(get_pay_profile(app.db, ana.id), (PayProfileRow{ana.id, 2'800'00, 44, "quincenal", 5, true, ""}));
    EXPECT_EQ(app.db.value<Id>("SELECT user_id FROM audit WHERE action='sueldo'"), rosa.id);
    set_clock_for_tests(std::nullopt);
}

TEST(SalaryEditorTest, OnlyWhatWasChangedIsWritten)
{
    App app{open_memory_database().value()};
    add_staff(app.db);
    app.user = rosa;
    PayProfileRow profile{.user_id = ana.id, .weekly = 1'000'00, .frequency = "diaria"}; // no whole cents a day
    ASSERT_TRUE(save_pay_profile(app.db, rosa, profile));
    SalaryEditor editor = make_salary_editor("Ana", profile);
    TestDriver till([&](Ui& ui) { draw_salary_editor(editor, app, ui); });

    // The open form must take over these hours. Saving then changes `imss` alone, and the wage
    // stays at exactly 1000.00.
    profile.hours = 40;
    ASSERT_TRUE(save_pay_profile(app.db, rosa, profile)); // from a phone
    till.picture();
    till.click("Sí");
    till.click("Guardar sueldo");
    profile.imss = true;
    EXPECT_EQ(get_pay_profile(app.db, ana.id), profile);
}

} // namespace
} // namespace tendora
