/// The operations that only read. The web app goes by these keys.
#include "db/base/bitacora.h"
#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "db/pagos/asistencia.h"
#include "db/pagos/nomina.h"
#include "web_admin/admin/operaciones_test.h"

#include <fmt/format.h>

namespace tendora::web_admin {
namespace {

TEST_F(AdminOperations, ShowsCustomers)
{
    ASSERT_TRUE(adjust_wallet(db, rosa, 1, 700, "Regalo"));
    // Martha gets the id 3 and Marta's number written with dashes, so the searches and the match
    // by telephone below have to see past the punctuation.
    ASSERT_TRUE(insert_demo_customer(db, "Martha", "614-123-4567"));
    EXPECT_EQ(run("ver_clientes")["clientes"].size(), 3);
    // A body may be a list, its values taken by position: here the search text and the flag for
    // customers with a wallet. The search ignores the blanks and the capital letter; "mar" fits
    // both Marta and Martha, and the flag leaves Marta. There is no "total" in this answer, since
    // no "cuantos" was sent.
    EXPECT_EQ(run("ver_clientes", R"([" mar ",true])"_j), R"({"monedero_activo":true,"clientes":[{"id":1,
        "nombre":"Marta","telefono":"6141234567","limite":90000,"saldo":50000,"debe_desde":"2026-03-05 10:00:00",
        "apartados":1,"monedero":700}]})"_j);
    const auto search = [&](const Json& body) {
        const Json page = run("ver_clientes", body);
        return fmt::format("{} de {}", page["clientes"].size(), page["total"].dump());
    };
    // "cuantos" limits the rows but not the total, which still counts the three customers.
    EXPECT_EQ(search({{"cuantos", 1}}), "1 de 3");
    // A negative count gives no rows rather than the whole list. Both spellings of the telephone
    // match, hence the total of 2.
    EXPECT_EQ(search({{"cuantos", -1}, {"buscar", "614 123"}}), "0 de 2");
    EXPECT_EQ(search({{"cuantos", 9}, {"solo_monedero", true}}), "1 de 1");

    // 120 rounds overfill the two lists of the customer's page, which stop at 100. The amounts
    // differ so that the newest row can be told by its 120, and they add up to 7,260.
    for (Cents amount = 1; amount <= 120; ++amount) {
        ASSERT_TRUE(register_credit_payment(db, ana, 1, 1, amount, "efectivo"));
        ASSERT_TRUE(adjust_wallet(db, rosa, 1, amount, "Regalo"));
    }
    Json file = run("ver_cliente", {1});
    for (const char* list : {"credito", "movimientos_monedero"}) {
        EXPECT_EQ(file[list].size(), 100);
        // Just the newest row is kept for the comparison below. It is copied out first, because it
        // lives inside the list it replaces.
        file[list] = Json(file[list][0]);
    }
    // The balance is 50,000 - 7,260 = 42,740 and the wallet 700 + 7,260 = 7,960. "compras" equals
    // what has been paid on the credit, not the 50,000 of the sale. Martha is reported for sharing
    // the telephone.
    EXPECT_EQ(file, R"({"id":1,"nombre":"Marta","telefono":"6141234567","direccion":"","notas":"","limite":90000,
        "saldo":42740,"debe_desde":"2026-03-05 10:00:00","compras":7260,"monedero":7960,"turno_abierto":true,
        "credito":{"fecha":"2026-03-05 10:00:00","que":"Abono","cargo":0,"abono":120,"forma":"efectivo","quien":"Ana"},
        "movimientos_monedero":{"fecha":"2026-03-05 10:00:00","tipo":"Ajuste","monto":120,"nota":"Regalo",
        "quien":"Rosa"},"mismo_telefono":[{"id":3,"nombre":"Martha"}]})"_j);
}

TEST_F(AdminOperations, ShowsTheCatalogueTheStaffAndTheDrawer)
{
    ASSERT_TRUE(register_stock_entry(db, rosa, 2, 6, 900, "L1", "Lana"));
    // The blouse is low at 48 of 48, so reaching the minimum is enough. The category "Prenda $500"
    // came from the credit sale in the fixture and is listed apart from the two that were saved by
    // hand.
    EXPECT_EQ(run("ver_categorias"), R"({"categorias":[
        {"id":1,"nombre":"Blusa","precio":10000,"existencia":48,"minimo":48,"activa":true,"letra":"","codigo":"",
         "bajo":true},
        {"id":2,"nombre":"Falda","precio":25000,"existencia":6,"minimo":0,"activa":true,"letra":"","codigo":"",
         "bajo":false}],
        "automaticas":[{"id":3,"nombre":"Prenda $500","precio":50000,"piezas":1,"importe":50000}],
        "entradas":[{"fecha":"2026-03-05 10:00:00","quien":"Rosa","categoria":"Falda","piezas":6,"costo":900,
         "lote":"L1","nota":"Lana"}]})"_j);
    // Fifty newer entries for the blouse must not hide the skirt's one when the entries of
    // category 2 are requested.
    for (int later = 0; later < 50; ++later)
        ASSERT_TRUE(register_stock_entry(db, rosa, 1, 1, 0, "", ""));
    EXPECT_EQ(run("ver_entradas", {2})["entradas"][0]["nota"], "Lana");
    // "yo" is the id of the user who asks, here Rosa.
    EXPECT_EQ(run("ver_usuarios"), R"({"yo":1,"usuarios":[
        {"id":1,"nombre":"Rosa","rol":"admin","activo":true,"hombre":false,"tipo":"Administradora"},
        {"id":2,"nombre":"Ana","rol":"empleada","activo":true,"hombre":false,"tipo":"Empleada"}]})"_j);
    EXPECT_EQ(run("ver_caja"), R"({"abierto":true,"turno":1,"abrio":"Ana","desde":"2026-03-05 10:00:00",
        "inicial":100000,"efectivo":108000,"retiros":5000,"ingresos":0,"movimientos":[{"id":1,
        "fecha":"2026-03-05 10:00:00","quien":"Rosa","tipo":"retiro","monto":5000,"nota":"Agua","autorizo":""}]})"_j);
}

TEST_F(AdminOperations, ShowsTheSettingsAndTheRecycleBin)
{
    ASSERT_TRUE(delete_customer(db, rosa, 2));
    // With no user the log shows a dash as the author, and the stored action comes out reworded as
    // "cliente de usuario".
    ASSERT_TRUE(write_audit(db, std::nullopt, "clienta_de_usuaria", "Luz"));
    // The first item of this list is blank and has to be skipped, which makes "/a" the folder
    // reported.
    ASSERT_TRUE(set_setting(db, "backup_dirs", " ;/a; /b"));
    Json page = run("ver_config");
    EXPECT_EQ(page["ajustes"].size(), 21);
    EXPECT_EQ(page["ajustes"]["lock_minutes"], "45");
    EXPECT_EQ(page["respaldo_en"], "/a");
    EXPECT_EQ(page["bitacora"][0],
              R"({"fecha":"2026-03-05 10:00:00","quien":"—","accion":"cliente de usuario","detalle":"Luz"})"_j);
    // The entry for Luz is now buried under 1,100 newer ones, so the search must look through the
    // log itself and not just through the latest rows.
    for (int later = 0; later < 1100; ++later)
        ASSERT_TRUE(write_audit(db, ana.id, "abrir_cajon", "Cambio"));
    // Found by the action as it is displayed, together with the detail, whatever the capitals and
    // accents.
    page = run("ver_config", {{"buscar", "CLIENTE DE USUARIO lúz"}, {"cuantos", 5}});
    EXPECT_EQ(page["bitacora"].size(), 1) << page;
    // 1,100 entries match, so the 900 rows come from the requested count.
    EXPECT_EQ(run("ver_config", {{"buscar", "cajon"}, {"cuantos", 900}})["bitacora"].size(), 900);
    // "recuperado" is null while the entry has not been restored.
    EXPECT_EQ(run("ver_papelera"), R"({"papelera":[{"id":1,"fecha":"2026-03-05 10:00:00","quien":"Rosa",
        "tipo":"cliente","que":"Cliente Luz","recuperado":null,"recupero":"","nota":""}]})"_j);
}

// The base constructor runs first, so the shop is stocked and the clock fixed by the time this one
// adds its rows.
class AdminPayments : public AdminOperations {
protected:
    /// Ana is owed Tuesday, with its overtime, and was given a bonus.
    AdminPayments()
    {
        // EXPECT and not ASSERT, since GoogleTest's ASSERT macros return from the function and
        // can't be used in a constructor.
        EXPECT_TRUE(mark_attendance(db, rosa, "2026-03-03", std::vector<AttendanceMark>{{2}}, "bolsa"));
        // The figures are base 9,000, 5 minutes of overtime, 800 for them, 300 of other pay and
        // 100 of deductions: 9,000 + 800 + 300 - 100 = 10,000.
        EXPECT_TRUE(pay_employee(
            db, rosa, {2, "otro", "2026-03-01", "2026-03-02", 9000, 5, 800, 300, 100, "cuenta", "Bono"}));
    }
};

TEST_F(AdminPayments, ShowsADayOfOnePerson)
{
    // The blanks around the day are accepted. The preview gives base and overtime separately; the
    // debt in the next check is their sum, 32,000 + 7,000 = 39,000.
    EXPECT_EQ(run("ver_preview", {2, " 2026-03-03 "}), R"({"desde":"2026-03-03","hasta":"2026-03-03","base":32000,
        "extra_min":60,"extra":7000,"paso_tope":false,"abajo_minimo":false,"ya_pagado":false})"_j);
    EXPECT_EQ(run("ver_asistencia", {"2026-03-03"}), R"({"dia":"2026-03-03","filas":[{"usuario":2,"nombre":"Ana",
        "anotado":true,"trabajo":true,"pagado":false,"diaria":true,"debe":39000,"frecuencia":"Cada día"}]})"_j);
    // The week of Friday 6 March includes Tuesday's 60 minutes; the 30 now being quoted are not
    // added to them.
    EXPECT_EQ(run("ver_extra_sugerido", {2, "2026-03-06", 30}),
              (Json{{"pago", quote_overtime_pay(db, 2, {2026, 3, 6}, 30).value()}, {"semana", 60}, {"tope", 540}}));
    // The cap follows the year of the requested day, not that of the clock.
    EXPECT_EQ(run("ver_extra_sugerido", {2, "2029-03-06", 30})["tope"], 660);
}

TEST_F(AdminPayments, ShowsTheMonth)
{
    // Sales are 10,000 + 50,000: the credit sale counts in full and the layaway doesn't. The bale
    // counts at its whole price although 200,000 is still owed. What is left is 60,000 - 300,000 -
    // 10,000 - 400 = -250,400, so "apartar" is not taken off.
    Json figures =
        R"({"vendido":60000,"tarjeta_transferencia":0,"pacas":300000,"pacas_n":1,"sueldos":10000,"imss":0,
        "isn":400,"iva":0,"isr":0,"tasa_isr_milesimas":10,"apartar":48000,"queda":-250400})"_j;
    // At 32,000 a day, the Christmas bonus is 15 × 32,000 = 480,000 and the holiday premium 25 %
    // of 12 × 32,000 = 96,000.
    Json expected = R"json({"mes":"2026-03","hoy":"2026-03-05","regimen":"resico","regimen_nombre":"RESICO",
        "personal":[{"id":2,"nombre":"Ana","semanal":224000,"horas":40,"frecuencia":"diaria",
          "frecuencia_nombre":"Cada día","dia_pago":4,"dia_pago_nombre":"viernes","imss":false,"inicio":"",
          "abajo_minimo":false,"minimo_diario":31504,"extra_semana":60,"tope":540,
          "deuda":{"total":39000,"periodos":1,"desde":"2026-03-03"},
          "proximo":{"dia":"2026-03-05","desde":"2026-03-05","hasta":"2026-03-05","base":32000,"extra_min":0,
            "extra":0,"paso_tope":false,"abajo_minimo":false,"ya_pagado":false},
          "aguinaldo":{"monto":480000,"desde":"2026-01-01","hasta":"2026-12-31","nota":"15 días de sueldo."},
          "vacaciones":{"monto":96000,"nota":
    "Prima vacacional: 25 % de 12 días de vacaciones. Los días de vacaciones se pagan con su sueldo normal."}}],
        "sin_sueldo":[{"id":1,"nombre":"Rosa","tipo":"Administradora"}],
        "recordatorios":[{"usuario":2,"nombre":"Ana","dia":"2026-03-03","atrasado":true,"desde":"2026-03-03",
          "hasta":"2026-03-03","base":32000,"extra_min":60,"extra":7000,"paso_tope":false,"abajo_minimo":false,
          "ya_pagado":false}],
        "pagos_mes":[{"id":1,"nombre":"Ana","tipo":"otro","desde":"2026-03-01","hasta":"2026-03-02","base":9000,
          "extra_min":5,"extra":800,"otros":300,"descuentos":100,"total":10000,"nota":"Bono","quien":"Rosa",
          "origen_texto":"Su cuenta (transferencia o tarjeta)","fecha":"2026-03-05 10:00:00"}],
        "extras_mes":[{"id":1,"nombre":"Ana","dia":"2026-03-03","minutos":60,"nota":"Inventario","pago":7000}],
        "pacas_mes":[{"id":1,"dia":"2026-03-02","total":300000,"nota":"Mixta","quien":"Rosa","proveedor":"Lupe",
          "piezas":120,"origen":"bolsa","origen_texto":"Su bolsa (efectivo propio)","debe":200000}],
        "origenes":[["caja","Efectivo de la caja"],["ventas","Ventas del negocio (ya retiradas de la caja)"],
          ["bolsa","Su bolsa (efectivo propio)"],["cuenta","Su cuenta (transferencia o tarjeta)"]],
        "asistencia_falta":[],"turno_abierto":true})json"_j;
    expected["resumen"] = figures;
    // March's one bale is also the one still owed, and both lists build their rows alike.
    expected["pacas_debe"] = expected["pacas_mes"];
    // These four bodies all mean March 2026: no month, a month without its leading zero, and a
    // text without a dash, which falls back to the current month. The diff is empty when the pages
    // agree and otherwise shows just what differs.
    for (const char* body : {"null", "[]", R"({"mes":"2026-3"})", R"(["2025"])"})
        EXPECT_EQ(Json::diff(expected, run("ver_pagos", Json::parse(body))), Json::array()) << body;

    // Another month changes the lists of that month, while what is owed today stays on the page.
    Json february = run("ver_pagos", {"2026-02"});
    EXPECT_EQ(february["pacas_mes"], Json::array());
    EXPECT_EQ(february["pacas_debe"], expected["pacas_debe"]);

    // The short overview has the same figures plus three keys that "resumen" leaves out. They are
    // added after the copy into the expected page, which therefore doesn't get them.
    figures.update(R"({"regimen":"RESICO","empleadas":[{"nombre":"Ana","extra_semana":60,"tope":540}],
        "pendientes":[{"nombre":"Ana","dia":"2026-03-03","total":39000,"atrasado":true}]})"_j);
    EXPECT_EQ(to_json_value(phone.payroll_overview(rosa.id, 2026, 3).value()), figures);
    EXPECT_EQ(phone.payroll_overview(ana.id, 2026, 3).error().text, web::only_for_admins);
}

} // namespace
} // namespace tendora::web_admin
