/// The operations that change something.
#include "web_admin/admin/operaciones_test.h"

#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "db/pagos/asistencia.h"
#include "db/pagos/nomina.h"
#include "db/pagos/resumen.h"
#include "db/papelera/restaurar.h"
#include "db/reportes/pacas.h"
#include "db/respaldos/respaldos.h"
#include "db/ventas/cancelacion.h"
#include "pruebas/web/filas.h"

#include <fmt/format.h>

#include <barrier>
#include <set>
#include <thread>

namespace tendora::web_admin {
namespace {

// One change done twice: through the phone with a name and a body, and directly in the store. The
// message and the further members are what the phone should answer.
struct Deed {
    std::string_view name;
    Json body;
    std::string_view message;
    // Gives the store's error text, or "" if the deed worked. It is a plain function pointer, so
    // the lambdas below can't capture anything.
    std::string (*at_the_till)(Db& db);
    Json more = Json::object();
};

// The arguments may use db, which is the lambda's own parameter. It is variadic because the commas
// inside braces would otherwise split a call into several macro arguments.
#define AT_THE_TILL(...) [](Db& db) { return message(__VA_ARGS__); }

/// In an order in which each can be done.
std::vector<Deed> list_deeds()
{
    // Static so that a lambda without captures can use it.
    static const std::vector<AttendanceMark> marks{{2, true, 32000}, {1, false, std::nullopt}};
    // Later deeds rely on earlier ones. Eva becomes customer 3, who is deactivated at the end of
    // her group; customer 2 gets a limit and a wallet correction before being merged into 1.
    // Category 4 is created and then receives goods, which is why deleting it only deactivates it.
    // The second overtime entry expects 9:10 h: 480 and 10 minutes make 8:10, so the shop's stock
    // must already hold one hour in that week. A new deed belongs where its ids exist and where it
    // doesn't shift those of the others.
    return {
        {"cliente_guardar",
         R"({"id":1,"nombre":"marta ruiz","telefono":"6140000000","direccion":"Sur 5","notas":"M"})"_j,
         "Cliente guardado.",
         AT_THE_TILL(save_customer(db, rosa, {1, "marta ruiz", "6140000000", "Sur 5", "M", 90000})),
         {{"id", 1}}},
        {"cliente_guardar",
         R"([0,"Eva","","","",500])"_j,
         "Cliente guardado.",
         AT_THE_TILL(save_customer(db, rosa, {.name = "Eva", .credit_limit = 500})),
         {{"id", 3}}},
        {"cliente_limite", R"({"id":2,"limite":70000})"_j, "Límite de crédito actualizado.",
         AT_THE_TILL(set_credit_limit(db, rosa, 2, 70000))},
        {"credito_abono", R"({"cliente":1,"monto":12050,"forma":"tarjeta"})"_j, "Abono de $120.50 registrado.",
         AT_THE_TILL(register_credit_payment(db, rosa, 1, 1, 12050, "tarjeta"))},
        {"monedero_ajustar", R"({"cliente":2,"monto":-300,"nota":"Error"})"_j, "Monedero corregido.",
         AT_THE_TILL(adjust_wallet(db, rosa, 2, -300, "Error"))},
        {"cliente_unir", R"({"conservar":1,"otro":2})"_j, "Clientes unidos en uno solo.",
         AT_THE_TILL(merge_customers(db, rosa, 1, 2))},
        {"cliente_desactivar", R"({"id":3})"_j, "Cliente desactivado.", AT_THE_TILL(delete_customer(db, rosa, 3))},

        {"categoria_guardar",
         R"([1,"Blusón",11000,7,5,false," B ","750"])"_j,
         "Categoría guardada.",
         [](Db& db) {
             // The phone sends a stock of 7, but the till's call has 48, the present stock: an
             // edit must not change it.
             const std::string saved =
                 message(save_category(db, rosa, {1, "Blusón", 11000, 48, 5, false, "", "750"}));
             // At the till the letter takes a second call, and the phone's " B " has to arrive
             // there as "b". Joining both texts gives "" only if both calls worked.
             return saved +
                    message(set_category_letters(db, rosa, std::vector<std::pair<Id, std::string>>{{1, "b"}}));
         },
         {{"id", 1}}},
        {"categoria_guardar",
         R"({"nombre":"Saco","precio":30000,"existencia":4})"_j,
         "Categoría guardada.",
         AT_THE_TILL(save_category(db, rosa, {.name = "Saco", .price = 30000, .stock = 4})),
         {{"id", 4}}},
        {"categoria_entrada", R"({"id":4,"piezas":12,"costo":900,"lote":"L1","nota":"Lana"})"_j,
         "Entrada de 12 piezas registrada.", AT_THE_TILL(register_stock_entry(db, rosa, 4, 12, 900, "L1", "Lana"))},
        {"categoria_borrar",
         "[2]"_j,
         "Categoría borrada. Puedes recuperarla desde la papelera de la caja.",
         AT_THE_TILL(delete_category(db, rosa, 2)),
         {{"borrada", true}}},
        {"categoria_borrar",
         "[4]"_j,
         "La categoría tiene ventas o entradas, así que se desactivó en lugar de borrarse.",
         AT_THE_TILL(delete_category(db, rosa, 4)),
         {{"borrada", false}}},
        {"categoria_promover", "[3]"_j, "La categoría ya aparece en Cobrar.",
         AT_THE_TILL(promote_auto_category(db, rosa, 3))},

        {"usuario_crear",
         R"({"nombre":"Leo","nip":" 97531 ","rol":"empleada"})"_j,
         "Usuario creado.",
         AT_THE_TILL(create_user(db, rosa, "Leo", "97531", "empleada")),
         {{"id", 3}}},
        {"usuario_guardar", R"([3,"León"," ","empleada",false])"_j, "Usuario guardado.",
         AT_THE_TILL(update_user(db, rosa, 3, {"León", std::nullopt, "empleada", false}))},
        {"usuario_genero", R"({"id":3,"hombre":true})"_j, "Guardado.",
         AT_THE_TILL(set_user_male(db, rosa, 3, true))},
        {"usuario_borrar",
         "[3]"_j,
         "Usuario borrado. Puedes recuperarlo desde la papelera de la caja.",
         AT_THE_TILL(delete_user(db, rosa, 3)),
         {{"borrado", true}}},

        {"retiro_agregar", R"({"monto":2000,"motivo":"Bolsas"})"_j, "Retiro de $20.00 registrado.",
         AT_THE_TILL(withdraw_cash(db, rosa, 1, 2000, "Bolsas", {}))},
        {"ingreso_agregar", R"([150000,"Cambio"])"_j, "Ingreso de $1,500.00 registrado.",
         AT_THE_TILL(deposit_cash(db, rosa, 1, 150000, "Cambio", {}))},
        {"movimiento_borrar", "[1]"_j, "Movimiento borrado. Puedes recuperarlo desde la papelera de la caja.",
         AT_THE_TILL(delete_cash_movement(db, rosa, 1))},

        {"sueldo_guardar", R"([1,300000,45,"quincenal",9,true," 2024-02-01 "])"_j, "Sueldo guardado.",
         AT_THE_TILL(save_pay_profile(db, rosa, {1, 300000, 45, "quincenal", 6, true, "2024-02-01"}))},
        {"pago_registrar", R"([1,"sueldo","2026-02-16","2026-02-28",50000,30,4000,300,20,"caja","Va"])"_j,
         "Pago de $542.80 registrado.",
         AT_THE_TILL(pay_employee(
             db, rosa, {1, "sueldo", "2026-02-16", "2026-02-28", 50000, 30, 4000, 300, 20, "caja", "Va"}))},
        {"regimen_guardar", R"(["empresarial"])"_j, "Régimen guardado.",
         AT_THE_TILL(set_tax_regime(db, rosa, true))},
        {"asistencia_guardar", R"({"dia":"2026-03-05","filas":[[2,true,32000],{"usuario":1,"trabajo":false}]})"_j,
         "Asistencia guardada. Se registraron 1 pago del día.",
         AT_THE_TILL(mark_attendance(db, rosa, "2026-03-05", marks, "caja"))},
        {"extra_agregar", R"([2," 2026-03-04 ",480,900,"Cierre"])"_j, "Horas extra guardadas.",
         AT_THE_TILL(add_overtime(db, rosa, 2, "2026-03-04", 480, 900, "Cierre"))},
        {"extra_agregar", R"([2,"2026-03-05",10])"_j,
         "Horas extra guardadas. Esa semana suma 9:10 h y supera el límite de 9 h. Ese periodo ya está pagado: "
         "estas "
         "horas se pagan aparte.",
         AT_THE_TILL(add_overtime(db, rosa, 2, "2026-03-05", 10, 0, ""))},
        {"extra_borrar", "[1]"_j, "Horas extra borradas.", AT_THE_TILL(delete_overtime(db, rosa, 1))},

        {"paca_agregar", R"(["2026-03-05",90000,1000,"Niño","don beto",80,"caja"])"_j, "Paca registrada.",
         AT_THE_TILL(
             buy_pack_from_supplier(db, rosa, {"2026-03-05", 90000, 1000, "Niño", "don beto", 80, "caja"}))},
        {"paca_abonar", R"({"id":1,"monto":5000,"origen":"cuenta"})"_j, "Abono de $50.00 registrado.",
         AT_THE_TILL(pay_pack_instalment(db, rosa, 1, 5000, "cuenta"))},
        {"paca_borrar", "[2]"_j, "Paca borrada. Si se pagó de la caja, borra también su retiro.",
         AT_THE_TILL(delete_pack(db, rosa, 2))},

        {"config_guardar", R"({"cash_alert":"1,500.5","lock_minutes":30,"perm_cancel":true})"_j,
         "Configuración guardada. La caja ya usa los valores nuevos.",
         AT_THE_TILL(
             save_settings(db, rosa, {{"cash_alert", "1500.50"}, {"lock_minutes", "30"}, {"perm_cancel", "1"}}))},
        {"ticket_borrar", "[1]"_j, "Ticket 1 borrado. Puedes recuperarlo desde la papelera.",
         AT_THE_TILL(delete_ticket(db, rosa, 1))},
        {"apartado_borrar", "[1]"_j, "Apartado A-1 borrado. Puedes recuperarlo desde la papelera.",
         AT_THE_TILL(delete_layaway(db, rosa, 1))},
        {"papelera_recuperar", "[2]"_j, "Recuperado.", AT_THE_TILL(restore_from_trash(db, rosa, 2))},
    };
}

// Runs each deed by phone on one shop and directly in the store on its twin, then compares all
// rows of both. A handler that swaps two values or drops one shows up as a difference even if its
// answer is right.
TEST_F(AdminOperations, EachLeavesTheRowsOfTheSameDeedAtTheTill)
{
    Db twin = open_without_syncing(folder / "gemela.db");
    // Both shops have to start from the same rows, since everything is compared and not just what
    // a deed touches.
    stock_the_shop(twin);
    // The backup has a test of its own and no deed here. It is entered beforehand so that the
    // comparison with the table of operations comes out even.
    std::set<std::string_view> tried{"respaldo_ahora"};
    for (const Deed& deed : list_deeds()) {
        SCOPED_TRACE(deed.name);
        // Tried first as a user who is no administrator. If that changed anything, the comparison
        // of rows after the real deed would show it.
        EXPECT_EQ(phone.run_admin_operation(ana.id, deed.name, deed.body),
                  web::refused(std::string(web::only_for_admins)));
        EXPECT_EQ(run(deed.name, deed.body), done(deed.message, deed.more));
        EXPECT_EQ(deed.at_the_till(twin), "");
        // Stops at the first difference, because it would stay in the rows and fail each later
        // deed too. The diff prints just the rows that differ.
        ASSERT_EQ(Json::diff(list_all_rows(twin), list_all_rows(db)), Json::array());
        tried.insert(deed.name);
    }
    for (const Operation& operation : list_operations()) {
        // Works in both directions: a changing operation without a deed fails, and so does a deed
        // whose operation is marked as reading.
        EXPECT_EQ(operation.changes, tried.contains(operation.name)) << operation.name;
        EXPECT_NE(operation.changes, operation.name.starts_with("ver_")) << "the change log goes by the name";
    }
}

TEST_F(AdminOperations, RefusalsSayWhyAndChangeNothing)
{
    // Gives "Falda" the letter that a case below asks for as "F", so the clash has to be found
    // regardless of capitals.
    ASSERT_TRUE(db.run("UPDATE categories SET letter='f' WHERE id=2"));
    // Only blanks and a separator, which has to count as no folder at all.
    ASSERT_TRUE(set_setting(db, "backup_dirs", " ; "));
    // Taken after the two preparations, so that they don't show up as changes.
    const Json before = list_all_rows(db);
    // Operation, body and the expected refusal. Several sit right at an edge: 108001 is one cent
    // more than the drawer holds, and Eva's list is one value short. Others put a good part before
    // the bad one, such as the valid attendance of user 2 or the permitted alert_days, to show
    // that the good part isn't kept.
    const std::array<const char*, 3> cases[]{
        {"Ver_caja", "null", "Esa operación no existe en esta versión de la caja."},
        {"ver_cliente", "[9]", "No se encontró ese cliente."},
        {"cliente_guardar", R"([0,"Eva","","",""])", "Faltan datos o no son válidos."},
        {"monedero_ajustar", R"([9,100,"Regalo"])", "No se encontró el cliente."},
        {"categoria_guardar", R"({"id":3,"nombre":"Prenda","precio":1})", "No se encontró esa categoría."},
        {"categoria_guardar", R"({"nombre":"Saco","precio":1,"letra":"F"})", "La letra «f» ya es de Falda."},
        {"categoria_guardar", R"({"nombre":"Saco","precio":1,"letra":"x"})",
         "La letra debe ser una sola letra de la a a la z (la x se usa para cantidades)."},
        {"usuario_crear", R"(["Leo","123456","Admin"])", "El tipo de usuario no es válido."},
        {"retiro_agregar", R"([108001,"Renta"])", "En la caja solo debe haber $1,080.00 en efectivo."},
        {"ver_salida", R"({"monto":108001})", "En caja solo debe haber $1,080.00."},
        {"ver_pagos", R"(["2026-13"])", "Mes no válido."},
        {"ver_pagos", R"([" 2026-03"])", "Mes no válido."},
        {"sueldo_guardar", R"([2,1,40,"Semanal",4,false])", "Elige cada cuándo se le paga."},
        {"pago_registrar", R"([2,"otro","2026-03-05","2026-03-05",1,-1,0,0,0,"bolsa"])",
         "Una de las cantidades no es válida."},
        {"regimen_guardar", R"(["RESICO"])", "Régimen no válido."},
        {"asistencia_guardar", R"(["2026-03-05",[[2,true,null],[9,true,null]]])", "No se encontró la persona."},
        {"extra_agregar", R"([2,"2026-02-30",60])", "La fecha no es válida."},
        {"config_guardar", "[]", "Faltan datos."},
        {"config_guardar", R"({"alert_days":5,"backup_dirs":"/tmp"})",
         "Ese ajuste no se puede cambiar desde la app."},
        {"config_guardar", R"({"alert_days":null})", "Un ajuste no es válido."},
        {"respaldo_ahora", "null", "No hay carpeta de respaldo. Configúrala en la caja."},
    };
    // A refusal comes out of run as a bare text, whereas a change that worked gives an object.
    for (const auto& [name, body, text] : cases)
        EXPECT_EQ(run(name, Json::parse(body)), text) << name << ' ' << body;
    // One comparison covers all the cases, so a difference here doesn't tell which of them left
    // it.
    EXPECT_EQ(Json::diff(before, list_all_rows(db)), Json::array());
}

TEST_F(AdminOperations, MoneyNeedsAnOpenShift)
{
    // The counted amount is just what the drawer holds.
    ASSERT_TRUE(close_shift(db, rosa, everybodys_pin, {.shift_id = 1, .counted = 108000}));
    const Json no_shift = "La caja no tiene un turno abierto. Abre el turno en la caja y vuelve a intentar.";
    EXPECT_EQ(run("credito_abono", R"([1,100,"efectivo"])"_j), no_shift);
    EXPECT_EQ(run("retiro_agregar", R"([100,""])"_j), no_shift);
    // The missing reason is reported although no shift is open either, so for a deposit the reason
    // is checked first. The withdrawal above has no reason either, yet there the shift is what's
    // reported.
    EXPECT_EQ(run("ingreso_agregar", R"([100," "])"_j), "Escribe el motivo del ingreso.");
    // Looking at the drawer is no error without a shift; the page just says that it is closed.
    EXPECT_EQ(run("ver_caja"), R"({"abierto":false})"_j);
}

TEST_F(AdminOperations, ACategoryAndItsLetterAreStoredTogetherOrNotAtAll)
{
    // Makes the second half of the save fail: writing the category goes through, and updating its
    // letter doesn't. In SQLite, FAIL neither ends the transaction nor takes back earlier work, so
    // the rows stay unchanged only if the code rolls back by itself.
    ASSERT_TRUE(db.run_batch(
        "CREATE TRIGGER lleno BEFORE UPDATE OF letter ON categories BEGIN SELECT RAISE(FAIL,'lleno'); END"));
    const Json before = list_all_rows(db);
    // Once for a new category, which could be left behind without its letter, and once for an
    // existing one, which could be left with the price of 1.
    for (const char* body : {R"({"nombre":"Saco","precio":1,"letra":"s"})", R"([1,"Blusón",1,7,5,true,"s"])"})
        EXPECT_TRUE(run("categoria_guardar", Json::parse(body)).dump().contains("lleno"));
    EXPECT_EQ(list_all_rows(db), before);
}

TEST_F(AdminOperations, ANewPinCountsWithoutItsBlanks)
{
    // If the blanks were stored as part of the PIN, the digits alone wouldn't match it in the next
    // check.
    EXPECT_EQ(run("usuario_guardar", R"([2,"Ana"," 864209 ","admin",true])"_j), done("Usuario guardado."));
    EXPECT_TRUE(verify_pin(db, ana.id, "864209").value());
}

TEST_F(AdminOperations, ABackupGoesIntoTheFirstFolder)
{
    const std::string copy = folder / "a/b/tendora_manual_2026-03-05_100000.db";
    // Neither folder is made beforehand: the backup has to create the first, nested one.
    ASSERT_TRUE(set_setting(db, "backup_dirs", (folder / "a/b").string() + ";" + (folder / "c").string()));
    EXPECT_EQ(run("respaldo_ahora"), done("Respaldo guardado en " + copy + "."));
    EXPECT_TRUE(check_backup_file(copy).value().starts_with("2 ventas"));
    EXPECT_EQ(list_audited(db, "respaldo"), Texts{"Respaldo desde la app: " + copy});
    // The second folder must not receive a copy.
    EXPECT_EQ(folder.count("c"), 0);

    // The copy just made is a file, so no folder can be created beneath it. That forces the
    // failure without touching any permissions.
    ASSERT_TRUE(set_setting(db, "backup_dirs", copy + "/dentro"));
    EXPECT_TRUE(run("respaldo_ahora").dump().contains("No se pudo crear la carpeta de respaldo: "));
}

// -- at the same moment

/// Both begin each round together.
void race(int rounds, const std::function<void(int)>& till, const std::function<void(int)>& phone)
{
    // Released only when both threads have arrived. Without it, one side could be through all its
    // rounds before the other began, and nothing would ever overlap.
    std::barrier start(2);
    const auto play = [&](const std::function<void(int)>& step) {
        for (int round = 0; round < rounds; ++round) {
            start.arrive_and_wait();
            step(round);
        }
    };
    // Declared after the barrier and play, which it uses, so it is joined before they are
    // destroyed. Once race returns, both sides have finished and the caller can check the rows.
    const std::jthread other(play, phone);
    play(till);
}

TEST_F(AdminOperations, EditingACategoryLosesNoPieceThatTheTillSellsMeanwhile)
{
    // Each round sells one piece at the till while the phone edits the category and then adds
    // three pieces.
    race(
        100, [&](int) { EXPECT_EQ(message(register_simple_sale(db, ana, 1, one_blouse, 10000, 0)), ""); },
        [&](int round) {
            // The round goes in as the minimum stock, so each edit writes something new. The 48 is
            // what a page opened at the start would still show; storing it would bring back pieces
            // that have been sold.
            EXPECT_TRUE(run("categoria_guardar", {1, "Blusa", 10000, 48, round, true, nullptr}).is_object());
            EXPECT_TRUE(run("categoria_entrada", {1, 3}).is_object());
        });
    // 100 sold and 300 received leave 248. A lost update on either side would give another number.
    EXPECT_EQ(db.value<std::int64_t>("SELECT stock FROM categories WHERE id=1"), 48 - 100 + 300);
}

TEST_F(AdminOperations, ADaysWageIsPaidOnceWhenBothPayIt)
{
    // Each round has a day of its own, so both sides meet over the same unpaid day every time.
    const auto day = [](int round) { return to_stored_day(add_days({2026, 1, 1}, round)); };
    const std::vector<AttendanceMark> marks{{2, true, 1000}};
    // Both calls have to succeed, whichever comes first: the later one finds the day paid and must
    // not pay it again or fail.
    race(
        60, [&](int round) { EXPECT_EQ(message(mark_attendance(db, rosa, day(round), marks, "caja")), ""); },
        [&](int round) { EXPECT_TRUE(run("asistencia_guardar", {day(round), "[[2,true,1000]]"_j}).is_object()); });
    EXPECT_EQ(db.value<std::int64_t>("SELECT COUNT(*) FROM payroll"), 60);
    // 60 days at 1000 take 60000 out of the drawer. A second payment would show here even if the
    // number of payroll rows were right.
    EXPECT_EQ(run("ver_caja")["efectivo"], 108000 - 60000);
}

// -- garbage

/// The body with each of its values in turn, and the whole of it, replaced by each of these.
std::vector<std::pair<Json, bool>> spoil(const Json& body)
{
    // Chosen for the edges of the types and of the store: whole numbers around the limits of 32
    // and 64 bits, fractions, days that don't exist, a text with a zero byte in it, and quotes.
    // Built once, as each deed uses it.
    static const Json garbage = [] {
        Json all = R"([null, true, [], {}, [[]], {"id":{}}, 0, -1, 1.0, 1e300, 999999999, 1000000000, 4294967296,
            9223372036854775807, -9223372036854775808, 9223372036854775808, "", " ", "7", "-", "{}%s\n'; --", "a\u0000b",
            "\ud83c\udf81ß", "0000-01-01", "9999-12-31", "2026-02-30", "0-1", "9999-12", "99999999999999999999-1"])"_j;
        // Longer than the 50,000 bytes at which SQLite refuses a search pattern, so a search has
        // to shorten it first.
        all.push_back(std::string(70'000, '9'));
        return all;
    }();
    std::vector<std::pair<Json, bool>> bodies; // and whether a value has the wrong type
    // Maps the path of each single value to the value, including nested ones: the first attendance
    // row's pay is found at "/filas/0/2".
    const Json places = body.flatten();
    // There are 30 pieces of garbage, so a body with three values gives 30 * (1 + 3) = 120 spoiled
    // ones.
    for (const Json& value : garbage) {
        // Lists, objects and null aren't marked as wrong here, as a body whose fields may all be
        // lacking can be read from them.
        bodies.emplace_back(value, !value.is_structured() && !value.is_null());
        for (const auto& [place, sound] : places.items()) {
            // In place of a number, any whole number has the right type, however large, but 1.0
            // and 1e300 don't.
            const bool same_type = sound.is_number() ? value.is_number_integer() : value.type() == sound.type();
            // Null isn't marked as wrong, since an optional field accepts it. The spoiled value is
            // written into the copy that was just added, so the sound body stays whole for the
            // next place.
            bodies.emplace_back(body, !same_type && !value.is_null()).first[Json::json_pointer(place)] = value;
        }
    }
    return bodies;
}

/// On a copy of the shop, since some of it is no garbage to the store.
void feed_garbage(Db& shop, const std::filesystem::path& copy, std::string_view name, const Json& sound)
{
    // Stops only this helper; the calling test goes on with its next body.
    ASSERT_TRUE(vacuum_into(shop, copy));
    TillBackend phone(open_without_syncing(copy));
    Db watcher = open_without_syncing(copy);
    // SQLite changes this number for a connection when another one commits. So the watcher needs a
    // connection of its own, apart from the phone's.
    const auto version = [&] { return watcher.value<std::int64_t>("PRAGMA data_version").value(); };
    for (const auto& [body, wrong_type] : spoil(sound)) {
        // Cut to 200 characters, because one of the values is 70,000 long.
        SCOPED_TRACE(fmt::format("{} {:.200}", name, body.dump()));
        const std::int64_t before = version();
        const Answer answer = phone.run_admin_operation(rosa.id, name, body);
        // Being accepted is allowed as long as the types were right: a negative amount, for
        // instance, may be valid somewhere.
        if (answer) {
            EXPECT_TRUE(!wrong_type || name == "config_guardar"); // which takes any plain value for a text
            continue;
        }
        EXPECT_NE(answer.error().kind, BackendError::Kind::Unavailable) << answer.error().text;
        EXPECT_NE(answer.error().text, "");
        // Stricter than comparing rows: a change that was committed and then undone would be
        // noticed too.
        EXPECT_EQ(version(), before) << answer.error().text;
    }
    // What was accepted stays in the copy, extreme amounts included, and the pages still have to
    // open with it. They are sent null, which each of them has to take as no body.
    for (const char* page :
         {"ver_clientes", "ver_categorias", "ver_usuarios", "ver_caja", "ver_pagos", "ver_config"})
        EXPECT_TRUE(phone.run_admin_operation(rosa.id, page, nullptr)) << page << " after " << name;
}

TEST_F(AdminOperations, GarbageIsRefusedWithATextAndChangesNothing)
{
    int copies = 0;
    const auto feed = [&](std::string_view name, const Json& body) {
        // The counter gives each operation a fresh file, so what one accepts doesn't reach the
        // next.
        feed_garbage(db, folder / std::to_string(++copies), name, body);
    };
    // The readings come first and have no deeds, so they need sound bodies written out here.
    // Nothing has to be done in the shop between them.
    feed("ver_clientes", R"({"buscar":"mar","solo_deuda":true})"_j);
    feed("ver_cliente", "[1]"_j);
    feed("ver_pagos", R"(["2026-03"])"_j);
    feed("ver_preview", R"([2,"2026-03-03"])"_j);
    feed("ver_asistencia", R"(["2026-03-03"])"_j);
    feed("ver_extra_sugerido", R"([2,"2026-03-03",60])"_j);
    for (const Deed& deed : list_deeds()) {
        feed(deed.name, deed.body);
        // Done for real after its garbage, so that the next operation meets the shop in the state
        // its sound body needs. Otherwise its spoiled bodies could be refused merely because an id
        // didn't exist yet.
        ASSERT_EQ(deed.at_the_till(db), "");
    }
}

} // namespace
} // namespace tendora::web_admin
