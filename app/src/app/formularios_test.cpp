/// Every form that is filled from the store and follows it while it is open.
#include "db/clientes/clientes.h"
#include "db/pagos/sueldos.h"
#include "pruebas/mostrador/mostrador.h"

namespace tendora {
namespace {

class Forms : public TillTest {
protected:
    std::string read(const char* query) { return app.db.value<std::string>(query).value_or("(nada)"); }
    std::int64_t count_writes() { return app.db.value<std::int64_t>("SELECT total_changes()").value(); }
};

TEST_F(Forms, StoreWhatWasTypedOnceAndNothingElse)
{
    ASSERT_TRUE(register_customer_by_phone(app.db, rosa, "Eva", "6145550000"));
    ASSERT_TRUE(save_pay_profile(app.db, rosa, {.user_id = rosa.id, .weekly = 2'300'00}));
    add_category("Blusa", 150'00, 10);

    const struct {
        Screen screen;
        std::vector<std::string_view> way; ///< to the form
        std::string_view field, typed, save;
        std::string elsewhere; ///< what a phone changes meanwhile
        const char* stored;
        std::string_view all;
    } forms[] = {
        {Screen::Clientes,
         {"Eva"},
         "Notas",
         "talla 8",
         "Guardar",
         "UPDATE customers SET address='Sol 1'",
         "SELECT notes||', '||address FROM customers",
         "talla 8, Sol 1"},
        {Screen::Inventario,
         {"Blusa"},
         "Existencia",
         "12",
         "Guardar",
         "UPDATE categories SET price=16000",
         "SELECT stock||', '||price FROM categories",
         "12, 16000"},
        {Screen::Usuarios,
         {"Ana"},
         "Nombre",
         "Ana Ruiz",
         "Guardar",
         "UPDATE users SET male=1 WHERE id=2",
         "SELECT name||', '||male FROM users WHERE id=2",
         "Ana Ruiz, 1"},
        {Screen::Configuracion,
         {"General"},
         "Pie del ticket",
         "Vuelva",
         "Guardar",
         "INSERT INTO settings VALUES('lock_minutes','18')",
         "SELECT group_concat(value,', ') FROM (SELECT value FROM settings WHERE key IN "
         "('lock_minutes','ticket_footer')"
         " ORDER BY key DESC)",
         "Vuelva, 18"},
        {Screen::Configuracion,
         {"Sueldos", "Editar"},
         "Horas",
         "40",
         "Guardar sueldo",
         "UPDATE pay_profiles SET imss=1",
         "SELECT hours||', '||imss FROM pay_profiles",
         "40, 1"},
    };
    for (const auto& form : forms) {
        SCOPED_TRACE(form.field);
        const auto open = [&] {
            show(form.screen);
            for (const std::string_view step : form.way)
                till.click(till.shows(step) ? step : form.typed); // it has that name by now
        };
        open();
        const std::string before = read(form.stored);
        till.fill(form.field, form.typed);
        ASSERT_TRUE(app.db.run("CREATE TRIGGER falla BEFORE INSERT ON audit BEGIN SELECT RAISE(ABORT,'no'); END"));
        till.click(form.save);
        EXPECT_EQ(read(form.stored), before);
        EXPECT_FALSE(status().contains("guardad")) << status();

        ASSERT_TRUE(app.db.run("DROP TRIGGER falla") && app.db.run(form.elsewhere));
        till.picture();
        till.click(form.save);
        EXPECT_EQ(read(form.stored), form.all);
        EXPECT_TRUE(status().contains("guardad") && !app.status->is_error) << status();

        if (!till.find(form.save) || !till.field(form.field))
            open();
        const std::int64_t writes = count_writes();
        till.wait(1);
        till.click(form.save);
        EXPECT_EQ(count_writes(), writes);
    }
}

} // namespace
} // namespace tendora
