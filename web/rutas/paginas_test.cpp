/*
 * Asks the page routes for their JSON as an administrator, Rosa, and as an employee, Ana, over a
 * small shop whose sums can be checked by hand. The fixture fixes the clock and fills the till's
 * database; a test then changes rows with `change`, fetches pages and compares fields, lists or
 * whole bodies. Several rows sit on a border: the first and last second of a day, a cancelled
 * ticket, a number that only looks alike. Amounts are in cents, so 34500 is $345.00.
 */
#include "comun/fechas.h"
#include "pruebas/web/web.h"
#include "web/datos/bitacora.h"
#include "web/datos/clientes.h"

#include <fmt/core.h>

#include <thread>

namespace tendora::web {
namespace {

/// 5 March 2026. Rosa opened all four shifts; Ana sold in the first two, and sells in the fourth, which is open.
constexpr const char* small_shop = R"(
INSERT INTO customers(id,name,phone,created_at,active) VALUES
    (1,'Marta','526141234567','2026-01-01',1), (2,'Lupe 50%','6141234567','2026-01-01',1),
    (3,'Olga','','2026-01-01',0);
INSERT INTO categories(id,name,price,stock,min_stock,active,auto) VALUES
    (1,'Falda',12000,4,5,1,0), (2,'Blusa',5000,3,0,1,0), (3,'Gorra',100,2,1,1,0), (4,'Vieja',1,0,0,0,0),
    (5,'Libre',1,0,0,1,1);
INSERT INTO shifts(id,user_id,opened_at,opening_cash,closed_at,closed_by,counted_cash,expected_cash) VALUES
    (1,1,'2026-03-03 09:00:00',5000,'2026-03-03 20:00:00',NULL,NULL,NULL),
    (2,1,'2026-03-04 09:00:00',5000,'2026-03-04 20:00:00',1,4000,7000),
    (3,1,'2026-03-05 00:00:00',5000,'2026-03-05 08:00:00',1,5000,5000),
    (4,1,'2026-03-05 09:00:00',50000,NULL,NULL,NULL,NULL);
INSERT INTO sales(id,shift_id,user_id,customer_id,created_at,kind,total,cash,card,change_given,wallet_used,
                  credit_used,discount,ref_id) VALUES
    (1,1,2,NULL,'2026-03-03 10:00:00','contado',5000,5000,0,0,0,0,0,NULL),
    (2,2,2,1,'2026-03-04 23:59:59','apartado',9000,0,0,0,0,0,0,3),
    (3,3,1,NULL,'2026-03-05 00:00:00','contado',700,0,0,0,0,700,0,NULL),
    (4,4,2,1,'2026-03-05 09:10:00','contado',34500,30000,5000,1500,1000,0,500,NULL),
    (5,4,1,1,'2026-03-05 11:40:00','credito',20001,0,0,0,0,0,0,NULL),
    (6,4,2,NULL,'2026-03-05 13:30:00','contado',8000,8000,0,0,0,0,0,NULL),
    (7,4,1,NULL,'2026-03-05 13:35:00','contado',100,100,0,0,0,0,0,NULL);
UPDATE sales SET status='cancelada', cancelled_at='2026-03-05 14:00:00', cancelled_by=1, cancel_reason='Talla'
    WHERE id IN (6,7);
INSERT INTO sale_items(sale_id,category_id,description,qty,price,discount) VALUES
    (4,1,'Falda lisa',3,12000,1000), (5,NULL,'1',1,20001,0), (6,2,'Blusa',1,8000,0);
INSERT INTO layaways(id,customer_id,user_id,created_at,due_date,total,status,closed_at,imported_paid) VALUES
    (1,1,2,'2026-03-05 10:00:00','2026-03-06',50000,'activo',NULL,30000),
    (2,2,1,'2026-02-01 10:00:00','2026-03-04',1000,'activo',NULL,0),
    (3,1,2,'2026-02-01 10:00:00','2026-03-01',9000,'liquidado','2026-03-04 23:59:59',9500),
    (4,2,1,'2026-02-01 10:00:00','2026-03-01',2000,'cancelado','2026-03-05 15:00:00',0);
INSERT INTO layaway_items(layaway_id,description,qty,price) VALUES (1,'Saco',1,5000), (2,'Gorra',1,1000),
    (1,'Blusa',3,45000);
INSERT INTO movements(id,shift_id,user_id,created_at,kind,method,amount,customer_id,ref_id,note,authorized_by) VALUES
    (1,4,2,'2026-03-05 09:10:00','venta','efectivo',28500,NULL,4,'',NULL),
    (2,4,2,'2026-03-05 09:10:00','venta','tarjeta',5000,NULL,4,'',NULL),
    (3,4,2,'2026-03-05 10:00:00','apartado','transferencia',5000,1,1,'Anticipo',NULL),
    (4,4,1,'2026-03-05 12:00:00','abono_credito','efectivo',300,1,NULL,'',NULL),
    (5,4,2,'2026-03-05 13:30:00','venta','efectivo',8000,NULL,6,'',NULL),
    (6,4,1,'2026-03-05 14:00:00','cancelacion','efectivo',8000,NULL,6,'',NULL),
    (7,4,1,'2026-03-05 15:00:00','devolucion_apartado','efectivo',200,2,4,'Ya no lo quiso',NULL),
    (8,4,2,'2026-03-05 16:00:00','retiro','efectivo',1000,NULL,NULL,'Agua',1);
INSERT INTO audit(at,user_id,action,detail) VALUES
    ('2026-03-05 09:10:00',2,'descuento','Ticket 4: $15.00'),
    ('2026-03-05 09:20:00',2,'descuento','Ticket 41: $1.00'),
    ('2026-03-05 14:00:00',1,'cambio','Ticket 4 → ticket 3: saldo a favor $7.00'),
    ('2026-03-05 09:30:00',2,'cambio','Ticket cuatro');
INSERT INTO wallet(customer_id,created_at,kind,amount,base,sale_id,note) VALUES
    (1,'2026-03-04 10:00:00','compra',0,600000,2,''), (1,'2026-03-04 10:00:00','premio',10000,500000,2,''),
    (1,'2026-03-05 10:00:00','uso',-1000,0,4,''), (1,'2026-03-05 11:00:00','ajuste',0,0,NULL,'Revisado'),
    (3,'2026-03-05 11:00:00','ajuste',50,0,NULL,'');
)";

/// One key of every row, as "[1,2]".
std::string column(const Json& rows, const char* key)
{
    // A row without the key makes `at` throw, so the test fails instead of comparing a gap. A null
    // list gives "[]", like an empty one.
    Json values = Json::array();
    for (const Json& row : rows)
        values.push_back(row.at(key));
    return values.dump();
}

Texts report_rows(const Json& rows)
{
    Texts texts;
    for (const Json& row : rows)
        texts.push_back(fmt::format("{} {} {}", row["etiqueta"].get<std::string>(), row["cantidad"].dump(),
                                    row["total"].dump()));
    return texts;
}

class PagesTest : public WebTest {
protected:
    PagesTest()
    {
        // One hour after the latest row of the shop, at 16:00. The setting outlives the fixture
        // object, so the destructor takes it back.
        set_clock_for_tests(DateTime{{2026, 3, 5}, 17, 0, 0});
        change(small_shop);
    }
    ~PagesTest() override { set_clock_for_tests(std::nullopt); }

    void change(const std::string& sql) { EXPECT_EQ(message(db.run_batch(sql)), ""); }

    /// Those from -1 to 9 that the phone may open. All others must look alike.
    static std::vector<Id> reachable(Phone& phone, std::string_view page)
    {
        // Id 99 stands for what doesn't exist. An id is listed if its answer differs from that
        // one: as itself if it opened, as the negative status if not. A 403 would show as -403 and
        // spoil the comparison.
        const Reply missing = phone.get(fmt::format("/api/{}/99", page));
        EXPECT_EQ(missing.status, 404);
        std::vector<Id> ids;
        for (Id id = -1; id < 10; ++id)
            if (const Reply reply = phone.get(fmt::format("/api/{}/{}", page, id)); reply.body != missing.body)
                ids.push_back(reply.status == 200 ? id : -reply.status);
        return ids;
    }
};

TEST_F(PagesTest, TheHomePageHasTheDayAndTheOpenShift)
{
    Json home = admin.get("/api/inicio").json();
    EXPECT_EQ(home["fecha_texto"], "Jueves 5 de marzo");
    EXPECT_EQ(column(home["ventas"], "id"), "[7,6,5,4,3]");
    EXPECT_EQ(column(home["ventas"], "estado"), R"(["cancelado","cancelado","credito","pagado","pagado"])");
    EXPECT_EQ(home["ventas"][4]["pago"], "Saldo a favor");
    // In the open shift tickets 4 and 5 count: (34500 + 20001) / 2 = 27250.5, rounded up. The day
    // adds ticket 3, sold in the shift before: 54501 + 700 = 55201. The cancelled 6 and 7 are
    // listed but not summed.
    EXPECT_EQ(home["resumen"]["promedio"], 27251);
    EXPECT_EQ(home["resumen_dia"]["total"], 55201);
    EXPECT_EQ(column(home["entradas"], "concepto"), R"(["Abono de crédito","Anticipo de apartado"])");
    EXPECT_EQ(column(home["entradas"], "enlace"), R"(["","#/apartado/1"])");
    // 28500 + 5000 + 5000 + 300 + 8000 came in, and the cancellation took 8000 back. The refund of
    // 200 and the withdrawal of 1000 aren't subtracted.
    EXPECT_EQ(home["entro"], 38800);

    home = employee.get("/api/inicio").json();
    EXPECT_EQ(column(home["ventas"], "id"), "[6,4]");
    EXPECT_EQ(column(home["entradas"], "id"), "[3]");
    EXPECT_EQ(home["resumen"]["total"], 34500);
    // Her own movements: 28500 + 5000 + 5000 + 8000. The cancellation was booked by Rosa, so it
    // isn't taken from Ana's sum.
    EXPECT_EQ(home["entro"], 46500);
}

TEST_F(PagesTest, TotalsCountAlsoWhatALongListLeavesOut)
{
    // Adds tickets 8 to 2607 at 100 each and cancels the first 500 of them, which leaves 2100
    // tickets and 210000.
    change("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<2600)"
           " INSERT INTO sales(shift_id,user_id,created_at,kind,total,cash,card,change_given)"
           " SELECT 4,2,'2026-03-05 16:00:00','contado',100,100,0,0 FROM n;"
           "UPDATE sales SET status='cancelada', cancelled_at=created_at WHERE id BETWEEN 8 AND 507");
    Json home = admin.get("/api/inicio").json();
    EXPECT_EQ(home["ventas"].size(), 500U);
    EXPECT_EQ(home["resumen_dia"]["total"], 55201 + 210000);
    EXPECT_EQ(home["resumen"]["tickets"], 2 + 2100);
    EXPECT_EQ(employee.get("/api/inicio").json()["resumen"]["total"], 34500 + 210000);

    Json undone = admin.get("/api/cancelaciones").json();
    // The limit of 500 cuts the cancellations alone: two exchanges and one layaway refund come on
    // top. Count and sum still cover 502 of them: 500 × 100 + 8000 + 100 = 58100.
    EXPECT_EQ(undone["lista"].size(), 500U + 2 + 1);
    EXPECT_EQ(undone["cancelaciones"], 502);
    EXPECT_EQ(undone["cancelaciones_texto"], "$581.00");
}

TEST_F(PagesTest, ALongListGoesOnForAsLongAsAPhoneAsks)
{
    // 600 rows of each kind, numbered from 10 so as not to meet the shop's own. The 300 even
    // layaways are active and make 302 with the shop's two. Customers are 602 and not 603 because
    // Olga is inactive.
    change("CREATE TEMP TABLE n AS WITH RECURSIVE n(i) AS (SELECT 10 UNION ALL SELECT i+1 FROM n WHERE i<609)"
           " SELECT i FROM n;"
           "INSERT INTO customers(id,name,created_at) SELECT i,'Eva','2026-01-01' FROM n;"
           "INSERT INTO shifts(id,user_id,opened_at,opening_cash,closed_at) SELECT i,1,'',0,'2026-03-01' FROM n;"
           "INSERT INTO layaways(id,customer_id,user_id,created_at,due_date,total,status)"
           " SELECT i,1,1,'2025-01-01','2025-02-01',100,iif(i%2,'liquidado','activo') FROM n;"
           "INSERT INTO sales(id,shift_id,user_id,customer_id,created_at,kind,total)"
           " SELECT i,4,1,1,'2026-03-05 16:00:00','contado',100 FROM n;"
           "INSERT INTO sale_items(sale_id,description,qty,price) SELECT i,'Prenda '||i,1,100 FROM n");
    struct List {
        std::string page, rows;
        std::size_t usual, all;
    };
    // `usual` is the size without a valid count, `all` the size with one larger than the list. The
    // report isn't cut, so both are 602: 600 garments, Falda and the item called 1.
    const List lists[] = {
        {"/api/clientes?", "/lista", 300, 602},
        {"/api/cliente/1?", "/compras", 100, 603},
        {"/api/cortes?", "/cerrados", 90, 603},
        {"/api/apartados?filtro=todos&", "/lista", 500, 604},
        {"/api/apartados?filtro=activos&", "/lista", 302,
         302}, // what is due comes after all that was never fetched
        {"/api/apartados?filtro=avisos&", "/lista", 302, 302},
        {"/api/reporte?", "/por_producto", 602, 602},
    };
    for (const auto& [page, rows, usual, all] : lists) {
        const auto count = [&](std::string_view cuantos) {
            return admin.get(fmt::format("{}cuantos={}", page, cuantos)).json().at(Json::json_pointer(rows)).size();
        };
        EXPECT_EQ(count(""), usual) << page;
        EXPECT_EQ(count("-1"), usual) << page;
        EXPECT_EQ(count("1000"), all) << page;
    }
}

TEST_F(PagesTest, ATicketTellsHowItWasPaidAndWhatHappenedToIt)
{
    // 3 × 12000 less 1000 on the line is 35000, less 500 on the ticket is 34500. It was paid with
    // 30000 + 5000 + 1000, and 1500 went back as change. The audit entry on ticket 41 must not
    // show up here, though its text begins like that of ticket 4.
    EXPECT_EQ(admin.get("/api/ticket/4").body,
              R"({"venta":{"id":4,"creada":"2026-03-05 09:10:00","fecha":"05/03/2026","hora":"9:10 a. m.",)"
              R"("cajero":"Ana","cliente":"Marta","tipo":"Venta","total":34500,"total_texto":"$345.00",)"
              R"("pago":"Efectivo + Tarjeta + Monedero","estado":"cambio","estado_texto":"Con cambio de prendas",)"
              R"("turno_id":4,"monedero":1000},"caja":"Caja principal","tipo":"Venta","renglones":[{)"
              R"("descripcion":"Falda lisa","cantidad":3,"precio_texto":"$120.00","descuento":1000,)"
              R"("descuento_texto":"$10.00","importe_texto":"$350.00"}],"piezas":3,"subtotal_texto":"$360.00",)"
              R"("descuentos_texto":"$15.00","total_texto":"$345.00","pagos":[{"etiqueta":"Efectivo recibido",)"
              R"("valor":"$300.00"},{"etiqueta":"Tarjeta","valor":"$50.00"},{"etiqueta":"Monedero del cliente",)"
              R"("valor":"$10.00"}],"cambio_texto":"$15.00","nota":null,"cancelacion":null,"historial":[)"
              R"({"fecha":"05/03/2026","hora":"9:10 a. m.","quien":"Ana","que":"Descuento",)"
              R"("detalle":"Ticket 4: $15.00"},{"fecha":"05/03/2026","hora":"2:00 p. m.","quien":"Rosa",)"
              R"("que":"Cambio de prendas","detalle":"Ticket 4 → ticket 3: saldo a favor $7.00"}]})");

    Json paid_with_the_exchange = admin.get("/api/ticket/3").json();
    EXPECT_EQ(paid_with_the_exchange["historial"].size(), 1U);
    EXPECT_EQ(paid_with_the_exchange["venta"]["estado"], "pagado");
    EXPECT_EQ(admin.get("/api/ticket/2").json()["nota"], "Se pagó con el anticipo y los abonos del apartado A-3.");
    EXPECT_EQ(admin.get("/api/ticket/5").json()["nota"], "Venta a crédito sin pago inicial.");
    // No time, and a user who doesn't exist: the page must still open, with blanks and a dash.
    // `dump` sorts the keys, hence their order here.
    change("UPDATE sales SET cancelled_at=NULL, cancelled_by=9 WHERE id=6");
    EXPECT_EQ(admin.get("/api/ticket/6").json()["cancelacion"].dump(),
              R"({"detalle":"Talla","fecha":"","hora":"","que":"Cancelación","quien":"—"})");
}

TEST_F(PagesTest, WhatGetsADeletedOnesNumberGetsNothingOfItsPast)
{
    // The correction is logged at 17:00:00 and the shift then closes at 17:00:01, so the
    // correction must have been of an earlier shift 2.
    set_action_result(state->bitacora_path,
                      insert_action_entry(state->bitacora_path, {.turno_original = 2}).value(), "hecho");
    change("UPDATE shifts SET closed_at='2026-03-05 17:00:01' WHERE id=2;"
           "INSERT INTO audit(at,user_id,action,detail) VALUES('2026-03-05 14:00:00',1,'borrar_ticket','Ticket 4 "
           "(x)')");
    // The audit entry of the deletion is from 14:00:00, and so is the exchange. A ticket 4 made in
    // that same second or the next is a new one: neither the exchange nor the discount of 9:10
    // belongs to it.
    for (const std::string created : {"2026-03-05 14:00:00", "2026-03-05 14:00:01"}) {
        change("UPDATE sales SET created_at='" + created + "' WHERE id=4");
        const Json ticket = admin.get("/api/ticket/4").json();
        EXPECT_EQ(ticket["historial"], Json::array()) << created;
        EXPECT_EQ(ticket["venta"]["estado"], "pagado");
    }
    // The exchange keeps its folio in the list but loses the link, since number 4 now leads to
    // another ticket.
    Json exchange = admin.get("/api/cancelaciones").json()["lista"][3];
    EXPECT_EQ((Json{exchange["folio"], exchange["ticket"]}), (Json{"Folio 4", nullptr}));
    EXPECT_EQ(column(admin.get("/api/cortes").json()["cerrados"], "con_ajustes"), "[false,false,false]");
    EXPECT_EQ(admin.get("/api/corte/2").json()["ajustes"], Json::array());
}

TEST_F(PagesTest, AnEmployeeOpensOnlyWhatIsHers)
{
    using Ids = std::vector<Id>;
    EXPECT_EQ(reachable(admin, "ticket"), (Ids{1, 2, 3, 4, 5, 6, 7}));
    EXPECT_EQ(reachable(employee, "ticket"), (Ids{4, 6}));
    EXPECT_EQ(reachable(admin, "apartado"), (Ids{1, 2, 3, 4}));
    EXPECT_EQ(reachable(employee, "apartado"), (Ids{1, 3}));
    EXPECT_EQ(reachable(admin, "corte"), (Ids{1, 2, 3, 4}));
    // Her cut is the latest closed shift with something of hers. She sold in 1 and 2, so 2 opens
    // and 1 doesn't; shift 3 is later but has nothing of hers, and 4 is still open.
    EXPECT_EQ(reachable(employee, "corte"), (Ids{2}));

    Json cuts = employee.get("/api/cortes").json();
    EXPECT_EQ(column(cuts["cerrados"], "id"), "[2]");
    EXPECT_EQ(cuts["en_curso"], nullptr);
    EXPECT_EQ(column(employee.get("/api/apartados?filtro=todos").json()["lista"], "id"), "[3,1]");
    EXPECT_EQ(column(employee.get("/api/apartados?q=2").json()["lista"], "id"), "[1]"); // by Marta's phone
    EXPECT_EQ(employee.get("/api/avisos").body, R"({"vencidos":0,"por_vencer":1,"dias":3})");
    EXPECT_EQ(column(employee.get("/api/cancelaciones?periodo=mes").json()["lista"], "folio"),
              R"(["Folio 6","—"])");
    // `siempre` is ignored: tickets 1 and 2 are hers as well and would have made 48500.
    Json report = employee.get("/api/reporte?periodo=siempre").json();
    EXPECT_EQ(report_rows(report["por_cajero"]), Texts{"Ana 1 34500"});
    EXPECT_EQ(report_rows(report["por_dia"]), Texts{"05/03/2026 1 34500"});
    EXPECT_EQ(column(report["apartados"], "cantidad"), "[1,1,0,0]");

    // A withdrawal of hers moved to shift 3 makes that one her latest. With no movements or sales
    // left she has none, until she is the one who opened shift 1.
    change("UPDATE movements SET shift_id=3 WHERE id=8");
    EXPECT_EQ(reachable(employee, "corte"), (Ids{3}));
    change("DELETE FROM movements; DELETE FROM sales");
    EXPECT_EQ(reachable(employee, "corte"), Ids());
    change("UPDATE shifts SET user_id=2 WHERE id=1");
    EXPECT_EQ(reachable(employee, "corte"), (Ids{1}));
}

TEST_F(PagesTest, WithoutAnOpenShiftAnEmployeeHasNothingOfToday)
{
    // Her tickets 4 and 6 are of today, but what she sees hangs on the open shift and not on the
    // date. The administrator's day still has tickets 3, 4 and 5.
    change("UPDATE shifts SET closed_at='2026-03-05 16:30:00' WHERE id=4");
    EXPECT_TRUE(reachable(employee, "ticket").empty());
    EXPECT_EQ(employee.get("/api/inicio").body,
              R"({"fecha_texto":"Jueves 5 de marzo","alcance_texto":"Tus ventas del turno actual",)"
              R"("turno_abierto":false,"turno":null,"resumen":{"total":0,"total_texto":"$0.00","tickets":0,)"
              R"("promedio":0,"promedio_texto":"$0.00"},"resumen_dia":null,"ventas":[],"entradas":[],"entro":0,)"
              R"("entro_texto":"$0.00"})");
    EXPECT_EQ(employee.get("/api/cancelaciones").body,
              R"({"solo_mi_turno":true,"periodo_texto":"Lo tuyo del turno actual","lista":[],"cancelaciones":0,)"
              R"("cancelaciones_texto":"$0.00","cambios":0,"devoluciones_apartado":0})");
    Json report = employee.get("/api/reporte").json();
    EXPECT_EQ(report["turno_abierto"], false);
    EXPECT_EQ(report["tickets"], 0);
    EXPECT_EQ(column(report["apartados"], "cantidad"), "[0,0,0,0]");
    EXPECT_EQ(admin.get("/api/inicio").json()["resumen_dia"]["tickets"], 3);
}

TEST_F(PagesTest, TheReportSpreadsAPeriodsSales)
{
    // The week begins on Monday 2 March: 5000 + 9000 + 700 + 34500 + 20001 = 69201, without the
    // cancelled 8000 and 100.
    Json report = admin.get("/api/reporte?periodo=semana").json();
    EXPECT_EQ(report["total"], 69201);
    EXPECT_EQ(report["canceladas_texto"], "$81.00");
    EXPECT_EQ(report_rows(report["por_cajero"]), (Texts{"Ana 3 48500", "Rosa 2 20701"}));
    // The discount of 500 on the whole ticket isn't spread over its products, so Falda keeps
    // 35000. Tickets 1 to 3 have no items and add nothing here.
    EXPECT_EQ(report_rows(report["por_producto"]), (Texts{"Falda 3 35000", "1 1 20001"}));
    // Cash is net of change: 5000 + 30000 - 1500 = 33500. The six amounts add up to the period's
    // 69201.
    EXPECT_EQ(report_rows(report["por_metodo"]),
              (Texts{"Efectivo 2 33500", "Tarjeta 1 5000", "Monedero de clientes 1 1000",
                     "Saldo a favor (cambios) 1 700", "Crédito 1 20001", "Apartados entregados 1 9000"}));
    EXPECT_EQ(report_rows(report["por_dia"]),
              (Texts{"02/03 0 0", "03/03 1 5000", "04/03 1 9000", "05/03 3 55201"}));
    EXPECT_EQ(report_rows(report["apartados"]), (Texts{"Creados 1 50000", "Abonos recibidos 1 5000",
                                                       "Liquidados (entregados) 1 9000", "Cancelados 1 2000"}));
    // Hours without sales are there too. Ticket 3 of 00:00:00 falls in the first and ticket 2 of
    // 23:59:59 in the last.
    const Texts hours = report_rows(report["por_hora"]);
    ASSERT_EQ(hours.size(), 24U);
    EXPECT_EQ((Texts{hours[0], hours[12], hours[23]}),
              (Texts{"12 a. m. 1 700", "12 p. m. 0 0", "11 p. m. 1 9000"}));

    // 31 + 28 + 31 + 3 = 93 days still come one by one, with the empty ones; with 94, only the
    // three days with sales are given. The range after that ends on the last date with a
    // four-digit year, where the step past the end must not break the list.
    EXPECT_EQ(admin.get("/api/reporte?periodo=rango&desde=2026-01-01&hasta=2026-04-03").json()["por_dia"].size(),
              93U);
    EXPECT_EQ(admin.get("/api/reporte?periodo=rango&desde=2026-01-01&hasta=2026-04-04").json()["por_dia"].size(),
              3U);
    EXPECT_EQ(admin.get("/api/reporte?periodo=rango&desde=9999-12-30&hasta=9999-12-31").json()["por_dia"].size(),
              2U);
    EXPECT_EQ(admin.get("/api/reporte?periodo=Hoy").status, 400);
}

TEST_F(PagesTest, WhatWentBackIsListedNewestFirst)
{
    Json page = admin.get("/api/cancelaciones").json();
    // Ordered by when it went back: 15:00, three of 14:00, then 9:30. In the shared second the
    // cancellations come before the exchange. "Ticket cuatro" has no number to read, so its row
    // has a dash, no link and no amount.
    EXPECT_EQ(column(page["lista"], "folio"), R"(["Apartado A-4","Folio 6","Folio 7","Folio 4","—"])");
    EXPECT_EQ(column(page["lista"], "ticket"), "[null,6,7,4,null]");
    EXPECT_EQ(column(page["lista"], "importe_texto"), R"(["$2.00","$80.00","$1.00","$7.00",""])");
    EXPECT_EQ((Json{page["cancelaciones_texto"], page["cambios"], page["devoluciones_apartado"]}),
              (Json{"$81.00", 2, 1}));
    EXPECT_EQ(admin.get("/api/cancelaciones?periodo=ayer").json()["lista"], Json::array());
}

TEST_F(PagesTest, AClosedCutKeepsItsStoredCashAndShowsLaterChanges)
{
    const auto& log = state->bitacora_path;
    // Three entries follow: one done, one refused, one without a result. Only the first counts as
    // a correction, so shift 2 is marked and shift 3 isn't.
    set_action_result(log, insert_action_entry(log, {.turno_original = 2}).value(), "hecho");
    set_action_result(log, insert_action_entry(log, {.turno_original = 3}).value(), "NIP incorrecto");
    ASSERT_TRUE(insert_action_entry(log, {.turno_original = 2}));
    EXPECT_EQ(column(admin.get("/api/bitacora").json(), "resultado"),
              R"-(["Sin terminar (revisa en la caja)","No se hizo: NIP incorrecto","Hecho"])-");

    Json cuts = admin.get("/api/cortes").json();
    // 50000 at opening + 28500 + 300 + 8000 in cash - 8000 cancelled - 200 refunded - 1000
    // withdrawn. Card and transfer don't enter.
    EXPECT_EQ(cuts["en_curso"]["esperado"], 77600);
    EXPECT_EQ(cuts["en_curso"]["diferencia"], nullptr);
    EXPECT_EQ(column(cuts["en_curso"]["otros"], "valor"),
              R"(["$50.00","$0.00","$0.00","$0.00","$0.00","$0.00","$50.00","$0.00","$200.01","$15.00"])");
    EXPECT_EQ(column(cuts["en_curso"]["retiros"], "autorizo"), R"(["Rosa"])");
    EXPECT_EQ(column(cuts["cerrados"], "con_ajustes"), "[false,true,false]");
    EXPECT_EQ(column(cuts["cerrados"], "esperado_texto"), R"(["$50.00","$70.00","$0.00"])");
    EXPECT_EQ(admin.get("/api/corte/1").json()["esperado"], 5000);
    Json cut = admin.get("/api/corte/2").json();
    EXPECT_EQ(cut["cierre"], "04/03/2026, 8:00 p. m.");
    // 4000 counted - 7000 stored as expected = -3000. Shift 2 has no movements, so working it out
    // anew would have given its opening 5000 instead.
    EXPECT_EQ(cut["diferencia_texto"], "Faltaron $30.00");
    EXPECT_EQ(column(cut["ajustes"], "id"), "[1]");

    // A directory in place of the log can't be opened as a database. The cuts must go on without
    // their corrections, while the log's own page fails.
    std::filesystem::remove(log);
    std::filesystem::create_directory(log);
    EXPECT_EQ(admin.get("/api/corte/2").json()["ajustes"], Json::array());
    EXPECT_EQ(admin.get("/api/cortes").status, 200);
    EXPECT_EQ(admin.get("/api/bitacora").status, 503);
}

TEST_F(PagesTest, LayawaysAreFilteredFoundAndOpened)
{
    // Percent and underscore are searched as plain characters: %25 finds "Lupe 50%" and _ finds
    // nobody. Phones match without the spaces, also behind a leading 52. In the last query 4
    // letters and 56 spaces make 60 characters, so the x is cut off and the name still matches.
    const std::pair<std::string, std::string_view> lists[] = {
        {"", "[2,1]"},
        {"filtro=avisos", "[2,1]"},
        {"filtro=liquidados", "[3]"},
        {"filtro=cancelados", "[4]"},
        {"filtro=todos&q=+A-3", "[3]"},
        {"filtro=todos&q=%25", "[4,2]"},
        {"q=614+123+45", "[2,1]"}, // as the till shows it
        {"q=_", "[]"},
        {"q=%FF", "[]"},
        {"q=mart" + std::string(56, '+') + "x", "[1]"},
    };
    // `at` and not `[]`: a missing list would otherwise pass for the empty one that two of the
    // queries expect.
    for (const auto& [query, ids] : lists)
        EXPECT_EQ(column(admin.get("/api/apartados?" + query).json().at("lista"), "id"), ids) << query;

    // 30000 imported + 5000 paid here = 35000, which leaves 15000 of 50000.
    EXPECT_EQ(admin.get("/api/apartado/1").body,
              R"({"apartado":{"id":1,"cliente":"Marta","telefono":"526141234567","registro":"Ana",)"
              R"("prendas":"Saco, Blusa ×3","total_texto":"$500.00","abonado_texto":"$350.00","saldo":15000,)"
              R"("saldo_texto":"$150.00","creado":"05/03/2026","limite":"06/03/2026","estado":"por_vencer",)"
              R"("estado_texto":"Vence mañana","dias":1,"estado_base":"activo","huella":"activo|$350.00"},)"
              R"("renglones":[["Saco",1,"$50.00"],["Blusa",3,"$450.00"]],"abonos":[{"fecha":"05/03/2026",)"
              R"("hora":"10:00 a. m.","quien":"Ana","tipo":"Anticipo","forma":"Transferencia",)"
              R"("monto_texto":"$50.00"}],"importado_texto":"$300.00"})");
    // 9500 was paid on 9000; the balance stops at 0 instead of going to -500.
    EXPECT_EQ(admin.get("/api/apartado/3").json()["apartado"]["saldo"], 0);
    EXPECT_EQ(column(admin.get("/api/apartado/4").json()["abonos"], "tipo"), R"(["Devolución"])");
}

TEST_F(PagesTest, CustomersComeWithTheirWallets)
{
    // The wallet holds 10000 - 1000 = 9000. What she bought is the base of the `compra` row alone,
    // 600000, without the 500000 of `premio`. `total` counts the two active customers and not just
    // those found; Olga's 50 stays out, as she is inactive.
    EXPECT_EQ(admin.get("/api/clientes?q=MAR").body,
              R"({"lista":[{"id":1,"nombre":"Marta","telefono":"526141234567","monedero":9000,)"
              R"("monedero_texto":"$90.00","comprado_texto":"$6,000.00","compras":3}],"total":2,"con_monedero":1,)"
              R"("regla":"$100.00 de monedero por cada $5,000.00 en compras"})");
    Json marta = admin.get("/api/cliente/1").json();
    // 600000 bought - 500000 already rewarded = 100000 towards the next prize, so 400000 of the
    // 500000 are missing.
    EXPECT_EQ(marta["falta"], "Le faltan $4,000.00 en compras para ganar $100.00.");
    EXPECT_EQ(column(marta["compras"], "tipo"), R"(["A crédito","Venta","Apartado entregado"])");
    EXPECT_EQ(column(marta["movimientos"], "que"),
              R"(["Corrección: Revisado","Usó para pagar · ticket 4","Ganó · ticket 2"])");
    EXPECT_EQ(column(marta["movimientos"], "suma"), "[true,false,true]");

    // The peso sign, the space and the comma are accepted: with a step of 100000 her 100000 is
    // just enough. A step that can't be read as an amount gives no text.
    const std::pair<std::string_view, std::string_view> rules[] = {
        {"$ 1,000", "Le faltan $0.00 en compras para ganar $100.00."}, {"5000 pesos", ""}, {"nan", ""}, {"", ""}};
    for (const auto& [every, text] : rules) {
        ASSERT_TRUE(db.run("INSERT OR REPLACE INTO settings VALUES('wallet_every',?1)", every));
        EXPECT_EQ(admin.get("/api/cliente/1").json()["falta"], text) << every;
    }
    // Marta's number behind its 52 and Lupe's without it end in the same ten digits; Marta is the
    // one given.
    TillReader till = open_till_reader(config.ruta_base).value();
    EXPECT_EQ(find_customer_name_by_phone(till, "6141234567").value(), "Marta");
}

TEST_F(PagesTest, LowStockIsMarkedAlsoInAnOlderFile)
{
    change("ALTER TABLE categories DROP COLUMN barcode; ALTER TABLE sales DROP COLUMN credit_used");
    const Json rows = admin.get("/api/inventario").json();
    EXPECT_EQ(column(rows, "nombre"), R"(["Blusa","Falda","Gorra"])");
    EXPECT_EQ(column(rows, "minimo"), "[0,5,1]");
    // Falda has 4 with a minimum of 5, and Gorra has 2, above its own minimum of 1. Blusa has no
    // minimum, so the general limit `stock_bajo` decides for its 3.
    EXPECT_EQ(column(rows, "bajo"), "[true,true,false]");
    EXPECT_EQ(admin.get("/api/ticket/3").json()["venta"]["pago"], "Sin cobro");
    // Without the column nothing tells that ticket 3 was paid with credit, so its 700 falls to
    // cash: 28500 + 700.
    EXPECT_EQ(report_rows(admin.get("/api/reporte").json()["por_metodo"]).at(0), "Efectivo 2 29200");
}

TEST_F(PagesTest, ADamagedRowFailsTheWholePage)
{
    // SQLite keeps the text in the number's column. A page that reads it must fail whole rather
    // than show a sum without ticket 4, and each of the five failures leaves one line in the log.
    change("UPDATE sales SET total='mucho' WHERE id=4");
    for (const char* page : {"/api/inicio", "/api/ticket/4", "/api/reporte", "/api/cortes", "/api/cliente/1"})
        EXPECT_EQ(admin.get(page).error(),
                  "No se pudo leer la información de la caja. Intenta de nuevo en un momento.")
            << page;
    EXPECT_EQ(logged("Error al leer la base").size(), 5U);
}

TEST_F(PagesTest, APagesSumsAgreeWithItsRowsWhileTheTillSells)
{
    change("DELETE FROM sales WHERE id<>6; UPDATE sales SET status='ok'; DELETE FROM movements WHERE id<>5");
    // Ticket 6 and its cash movement both start at 8000 and rise by 1 in the same transaction, so
    // a page that took its sums from two different moments would show them apart. The thread is
    // asked to stop and joined when it goes out of scope, also if an ASSERT leaves early.
    const std::jthread till([&](std::stop_token stop) {
        while (!stop.stop_requested())
            change("BEGIN; UPDATE sales SET total=total+1; UPDATE movements SET amount=amount+1; COMMIT");
    });
    for (int reload = 0; reload < 15; ++reload) {
        Json home = admin.get("/api/inicio").json();
        ASSERT_EQ(home.at("entro"), home["resumen_dia"]["total"]);
        Json cut = admin.get("/api/corte/4").json();
        ASSERT_EQ(cut.at("ventas_texto"), cut["efectivo"][1]["valor"]);
    }
}

} // namespace
} // namespace tendora::web
