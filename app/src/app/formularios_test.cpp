/// Every form that is filled from the store and follows it while it is open.
#include "comun/fechas.h"
#include "db/caja/caja.h"
#include "db/clientes/clientes.h"
#include "db/pagos/pacas.h"
#include "db/pagos/sueldos.h"
#include "pruebas/mostrador/mostrador.h"

#include <fmt/format.h>

namespace tendora {
namespace {

class Forms : public TillTest {
protected:
    // A query that fails or finds no row gives "(nada)", so a comparison shows it as a difference
    // instead of ending the test.
    std::string read(const char* query) { return app.db.value<std::string>(query).value_or("(nada)"); }
    // SQLite counts the rows written since the connection was opened, and an UPDATE that sets the
    // value a row already has counts too. A needless save is therefore noticed even when the data
    // look the same.
    std::int64_t count_writes() { return app.db.value<std::int64_t>("SELECT total_changes()").value(); }
    bool says_done() const { return app.status && !app.status->is_error; }
};

// Takes one form after another through a save that fails, a save that succeeds after the store has
// changed under it, and a save with nothing new to store. The same store serves all the forms, so
// rows and changes of earlier ones are still there for later ones.
TEST_F(Forms, StoreWhatWasTypedOnceAndNothingElse)
{
    begin_shift();
    ASSERT_TRUE(register_customer_by_phone(app.db, rosa, "Eva", "6145550000"));
    // Amounts are in centavos, with the last separator before the cents: 2'300'00 is 2,300.00.
    ASSERT_TRUE(save_pay_profile(app.db, rosa, {.user_id = rosa.id, .weekly = 2'300'00, .frequency = "diaria"}));
    ASSERT_TRUE(withdraw_cash_approved_by(app.db, rosa, app.shift->id, 100'00, "Bolsas", rosa));
    ASSERT_TRUE(buy_pack_from_supplier(app.db, rosa, {.day = today_text(), .price = 900'00, .source = "bolsa"}));
    ASSERT_TRUE(app.db.run("UPDATE customers SET imported_balance=5000, imported_since='2026-03-01 10:00:00'"));
    add_category("Blusa", 150'00, 10);

    const struct {
        Screen screen;
        std::vector<std::string_view> way; ///< to the form
        std::string_view field, typed;
        std::vector<std::string_view> save;
        std::string elsewhere; ///< what a phone changes meanwhile
        // Where a form edits a row, the query joins the typed column to the one changed from
        // elsewhere, so a save that wrote back the whole row as first read would show. For a pack
        // both changes fall on one number: 90000 owed, less 10000 from elsewhere, less the 200
        // typed, leaves 60000.
        const char* stored;
        std::string_view all;
        bool is_booked = false; ///< saved again, it would be another
    } forms[] = {
        {Screen::Clientes,
         {"Eva"},
         "Notas",
         "talla 8",
         {"Guardar"},
         "UPDATE customers SET address='Sol 1'",
         "SELECT notes||', '||address FROM customers",
         "talla 8, Sol 1"},
        {Screen::Creditos,
         {"Eva", "Cambiar límite"},
         "Nuevo límite",
         "900",
         {"Guardar"},
         "UPDATE customers SET address='Sol 2'",
         "SELECT credit_limit||', '||address FROM customers",
         "90000, Sol 2"},
        {Screen::Inventario,
         {"Blusa"},
         "Existencia",
         "12",
         {"Guardar"},
         "UPDATE categories SET price=16000",
         "SELECT stock||', '||price FROM categories",
         "12, 16000"},
        {Screen::Usuarios,
         {"Ana"},
         "Nombre",
         "Ana Ruiz",
         {"Guardar"},
         "UPDATE users SET male=1 WHERE id=2",
         "SELECT name||', '||male FROM users WHERE id=2",
         "Ana Ruiz, 1"},
        {Screen::Configuracion,
         {"General"},
         "Pie del ticket",
         "Vuelva",
         {"Guardar"},
         "INSERT INTO settings VALUES('lock_minutes','18')",
         "SELECT group_concat(value,', ') FROM (SELECT value FROM settings WHERE key IN "
         "('lock_minutes','ticket_footer')"
         " ORDER BY key DESC)",
         "Vuelva, 18"},
        {Screen::Configuracion,
         {"Categorías"},
         "Blusa",
         "b",
         {"Guardar letras"},
         "UPDATE categories SET min_stock=3",
         "SELECT letter||', '||min_stock FROM categories",
         "b, 3"},
        {Screen::Configuracion,
         {"Sueldos", "Editar"},
         "Horas",
         "40",
         {"Guardar sueldo"},
         "UPDATE pay_profiles SET imss=1",
         "SELECT hours||', '||imss FROM pay_profiles",
         "40, 1"},
        {Screen::Pagos,
         {"Empleadas", "Quién trabajó hoy"},
         "Rosa",
         "300",
         {"Guardar"},
         "UPDATE attendance SET worked=0 WHERE user_id=2",
         "SELECT COUNT(*)||' of '||IFNULL(SUM(total),0) FROM payroll",
         "1 of 30000",
         true},
        {Screen::Pagos,
         {"Pacas", "Abonar"},
         "Abono",
         "200",
         {"Registrar abono"},
         "UPDATE packs SET owed=owed-10000",
         "SELECT owed||'' FROM packs",
         "60000",
         true},
        {Screen::Reportes,
         {"Hoy", "Movimientos", "Editar"},
         "Cantidad",
         "80",
         {"Guardar cambio", "Entiendo, continuar", "Sí, modificar"},
         "UPDATE movements SET note='Cajas' WHERE kind='retiro'",
         "SELECT amount||', '||note FROM movements WHERE kind='retiro'",
         "8000, Cajas",
         true},
    };
    for (const auto& form : forms) {
        SCOPED_TRACE(form.field);
        const auto open = [&] {
            show(form.screen);
            for (const std::string_view step : form.way)
                till.click(till.shows(step) ? step : form.typed); // it has that name by now
        };
        till.wait(10); // what was said of the last one is gone
        open();
        // Read after the form is open but before anything is typed, as the state that a failed
        // save has to leave behind.
        const std::string before = read(form.stored);
        till.fill(form.field, form.typed);
        // The trigger makes any insert into audit fail. The data can only stay as they were if the
        // form's change and its audit entry stand or fall together; a save that left no audit
        // entry would go through and fail the test as well.
        ASSERT_TRUE(app.db.run("CREATE TRIGGER falla BEFORE INSERT ON audit BEGIN SELECT RAISE(ABORT,'no'); END"));
        for (const std::string_view button : form.save)
            till.click(button);
        EXPECT_EQ(read(form.stored), before);
        EXPECT_FALSE(says_done()) << status();

        // The other change arrives while the typed text is still waiting in the form, and the
        // picture after it lets the form take in the new data before the save is tried again.
        ASSERT_TRUE(app.db.run("DROP TRIGGER falla") && app.db.run(form.elsewhere));
        till.picture();
        // Only the last button is clicked this time. After the failure the form, or its last
        // confirmation, must still be open with the typed text in it, since nothing is typed
        // again.
        till.click(form.save.back());
        EXPECT_EQ(read(form.stored), form.all);
        EXPECT_TRUE(says_done()) << status();

        // A booking that went through has to close its form, because a second click on the same
        // button would book the amount twice.
        if (form.is_booked) {
            EXPECT_FALSE(till.field(form.field));
            continue;
        }
        // Some forms close once saved and others stay. Opening is repeated only where the button
        // or the field is gone, and it comes before the count so that it cannot disturb it.
        if (!till.find(form.save.back()) || !till.field(form.field))
            open();
        const std::int64_t writes = count_writes();
        till.wait(1);
        till.click(form.save.back());
        EXPECT_EQ(count_writes(), writes);
    }
}

// Leaving a form with unsaved text has to say whose text was lost, and must say nothing when the
// user typed nothing or has saved. The ways out tried here are another row, the same row again and
// the button for a new entry.
TEST_F(Forms, SayWhatAClickOnAnotherRowHasLost)
{
    for (const std::string_view name : {"Eva", "Luz"})
        ASSERT_TRUE(save_customer(app.db, rosa, {.name = std::string(name)}));
    add_category("Blusa", 150'50, 10);
    add_category("Falda", 90'00);
    const struct {
        Screen screen;
        std::string_view row, other, field, typed, add, new_one;
        std::string elsewhere; ///< what a phone changes meanwhile
    } forms[] = {
        {Screen::Inventario, "Blusa", "Falda", "Precio", "160.5", "+ Nueva categoría",
         "No se guardó la nueva categoría.", "UPDATE categories SET price=17000, stock=4, min_stock=2"},
        {Screen::Clientes, "Eva", "Luz", "Límite de crédito", "900.5", "+ Nuevo cliente",
         "No se guardó el nuevo cliente.", "UPDATE customers SET credit_limit=70000, notes='talla 8'"},
        {Screen::Usuarios, "Ana", "Rosa", "NIP", "48", "+ Nuevo usuario", "No se guardó el nuevo usuario.",
         "UPDATE users SET male=1"},
    };
    for (const auto& form : forms) {
        SCOPED_TRACE(form.row);
        const std::string lost = fmt::format("No se guardó lo que escribiste de {}.", form.row);
        show(form.screen);
        till.click(form.row);
        till.fill(form.field, form.typed);
        till.click(form.other);
        EXPECT_EQ(status(), lost);
        till.click(form.row);
        // Taken from the form just after the row is opened again, so it is the stored value as the
        // form itself writes it and can be compared as text below.
        const std::string stored = till.field(form.field)->text;
        till.fill(form.field, form.typed);
        // The message expected next is the same as the last one, so the old one has to go or the
        // check would pass on it.
        app.status.reset();
        till.click(form.row); // to begin anew
        EXPECT_EQ(till.field(form.field)->text, stored);
        EXPECT_EQ(status(), lost);

        app.status.reset();
        till.click(form.row);
        // The store now differs from what the form was filled with, though no key was pressed. The
        // form has to follow it without taking the difference for typed text when it is left.
        ASSERT_TRUE(app.db.run(form.elsewhere));
        till.picture();
        till.click(form.add);
        EXPECT_EQ(status(), "") << "nobody has typed anything";
        // Typed without clicking a field first, which works only if the new form has given the
        // keyboard to its name.
        till.type("Sol"); // the name has the keyboard
        till.click(form.row);
        EXPECT_EQ(status(), form.new_one);

        if (form.screen != Screen::Usuarios) { // whose editor closes
            till.fill(form.field, form.typed);
            till.click("Guardar");
            // Saved text is no longer lost text: going to another row must leave the message of
            // the save standing and not put a warning in its place.
            const std::string saved = status();
            till.click(form.other);
            EXPECT_EQ(status(), saved);
        }
        app.status.reset();
    }
}

} // namespace
} // namespace tendora
