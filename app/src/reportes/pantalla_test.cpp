/*
 * Drives the reports screen through a simulated till: the tests click and type, then look at the
 * texts drawn, at app.reports or at the database. The fixture stops the clock, stores three sales
 * and one withdrawal, and opens the screen on "Hoy", so each test starts from the same day and
 * figures. A change made behind the screen, to the clock, the state or the database, shows once
 * another picture is drawn, which expect_shown does by itself.
 */
#include "comun/archivos.h"
#include "estado/reportes.h"
#include "estado/tickets.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "servicios/exportar.h"

namespace tendora {
namespace {

/// A Wednesday, on which tickets 2 and 3 were sold; ticket 1 on the day before.
class Reportes : public TillTest {
protected:
    Reportes()
    {
        // Goes before begin_shift, so that the shift too opens on the tests' day.
        set_clock_for_tests(DateTime{{2026, 4, 1}, 18});
        app.data_dir = folder.path();
        begin_shift();
        EXPECT_TRUE(app.db.run_batch(R"(
            INSERT INTO categories(id,name,price) VALUES(1,'Blusa',10000), (2,'Blusa',5000);
            INSERT INTO sales(id,shift_id,user_id,created_at,kind,total,cash,change_given,card,status) VALUES
                (1,1,2,'2026-03-31 10:00:00','contado',20000,20000,   0,    0,'ok'),
                (2,1,2,'2026-04-01 11:00:00','contado',15000,20000,5000,    0,'ok'),
                (3,1,2,'2026-04-01 13:00:00','contado',15000,    0,   0,15000,'ok');
            INSERT INTO sale_items(sale_id,category_id,description,qty,price) VALUES
                (1,1,'',2,10000), (2,1,'',1,10000), (2,2,'',1,5000), (3,2,'',3,5000);
            INSERT INTO movements(id,shift_id,user_id,created_at,kind,method,amount,note,authorized_by) VALUES
                (7,1,2,'2026-04-01 14:00:00','retiro','efectivo',12345,'Bolsas',1);
        )"));
        show(Screen::Reportes);
        till.click("Hoy");
    }
    // The clock is shared beyond this fixture, so it is given back for the tests that follow.
    ~Reportes() override { set_clock_for_tests({}); }

    void expect_shown(std::initializer_list<std::string_view> texts)
    {
        // Draws first, so a test may change state directly and call this at once.
        till.picture();
        for (const std::string_view text : texts)
            EXPECT_TRUE(till.shows(text)) << text << " among:\n" << till.everything();
    }

    TestFolder folder;
};

TEST_F(Reportes, TheTabsCompareAndRank)
{
    // Two tickets of $150.00 make $300.00 against $200.00 the day before, +50 %. The average
    // ticket falls from $200.00 to $150.00, −25 %, and 2 + 3 pieces over 2 tickets give 2.5.
    expect_shown({"Comparado con los mismos días justo antes (31/03/2026 al 31/03/2026):", "$300.00",
                  "+50 % contra antes", "antes $200.00", "−25 % contra antes", "2.5", "$300.00 (2)"});
    till.click("semana");
    // The week is named after its Monday, two days before the tests' Wednesday.
    expect_shown({"sem. 30/03/2026"});
    // Category 2 sold $200.00 of the $300.00, so 67 %, and has no earlier sales. Category 1 went
    // from $200.00 to $100.00, −50 %.
    till.click("Categorías");
    // Two are called "Blusa": each is compared with itself.
    expect_shown({"67 %", "sin datos de antes", "−50 % contra antes"});

    till.click("Días y horas");
    // The hours from 11 am and from 1 pm both sold $150.00; of equals the later one is named.
    expect_shown({"Tu mejor día es el miércoles ($300.00 en promedio) y la hora que más vende es de 1 pm a 2 pm.",
                  "$0.00 · 0 ticket(s) en 0 día(s)"});
    // Wednesday is the one weekday in the period, so it is best and weakest at once and the second
    // sentence is left out.
    EXPECT_FALSE(till.shows_part("más flojo"));
    till.click("Esta semana");
    // The week so far runs from Monday to Wednesday. Monday sold nothing but did occur, so it
    // counts with an average of zero, unlike the weekdays still to come.
    EXPECT_TRUE(till.shows_part("El día más flojo es el lunes ($0.00 en promedio)"));
    till.click("Ayer");
    EXPECT_EQ(app.reports.rep_hasta, "31/03/2026");
    till.click("Este mes");
    // On the 1st, "Este mes" covers the same single day as "Hoy", and the first matching preset is
    // the one marked.
    EXPECT_TRUE(till.selected("Hoy"));

    // Well formed, but no such day exists; the error then stands in place of the tabs.
    app.reports.rep_desde = "31/02/2026";
    expect_shown({"Escribe las fechas como dd/mm/aaaa (05/12/2026)."});
    EXPECT_FALSE(till.shows("Resumen"));
}

TEST_F(Reportes, ThePeriodGoesWithTheCalendar)
{
    // Each row clicks its preset while the clock still stands at the row before, then moves the
    // clock to `later`. An empty `chosen` clicks nothing, so the preset chosen earlier has to go
    // on: "Esta semana" grows from 06/04 alone to 06/04 through 07/04.
    const struct {
        std::string_view chosen;
        Date later;
        std::string from, to;
    } cases[] = {
        {"Hoy", {2026, 4, 3}, "03/04/2026", "03/04/2026"},
        {"Ayer", {2026, 4, 4}, "03/04/2026", "03/04/2026"},
        {"Esta semana", {2026, 4, 6}, "06/04/2026", "06/04/2026"}, // a Monday
        {"", {2026, 4, 7}, "06/04/2026", "07/04/2026"},
        {"Este mes", {2026, 5, 1}, "01/05/2026", "01/05/2026"},
        {"", {2026, 5, 9}, "01/05/2026", "09/05/2026"},
    };
    for (const auto& c : cases) {
        if (!c.chosen.empty())
            till.click(c.chosen);
        set_clock_for_tests(DateTime{c.later, 9});
        till.picture();
        EXPECT_EQ(app.reports.rep_desde, c.from) << c.chosen;
        EXPECT_EQ(app.reports.rep_hasta, c.to) << c.chosen;
    }
    // Opens the start date's calendar and picks the 4th. A date picked by hand ends the following,
    // so on 10 May the end stays at the 9th.
    till.click("01/05/2026");
    till.click("4"); // by hand
    set_clock_for_tests(DateTime{{2026, 5, 10}, 9});
    till.picture();
    EXPECT_EQ(app.reports.rep_desde, "04/05/2026");
    EXPECT_EQ(app.reports.rep_hasta, "09/05/2026");
}

TEST_F(Reportes, AFailedReadShowsNoZeros)
{
    // Text where a number belongs makes the read fail. The next picture has to show that error
    // instead of the figures remembered from before, and no tile at all.
    ASSERT_TRUE(app.db.run("UPDATE sale_items SET qty='dos'"));
    till.picture();
    EXPECT_TRUE(till.shows_part("No se pudo leer o guardar"));
    EXPECT_FALSE(till.shows("Vendido"));
}

TEST_F(Reportes, ACreditDueTodayIsOverdueAndALayawayIsNot)
{
    // Credits owe $10.00 + $20.00 = $30.00 and the four active layaways $15.00, together $45.00.
    // Of the layaways, the one due on 31/03 is overdue; those due today and on 04/04 fall within
    // three days, the one on 05/04 does not. Made today were $8.00 and $9.00, one of them settled,
    // hence "2 · $17.00" and 50 %. By calendar days the three settled ones took 0, 11 and 1, on
    // average 4.
    ASSERT_TRUE(app.db.run_batch(R"(
        INSERT INTO customers(id,name,created_at) VALUES(1,'Marta',''), (2,'Luz','');
        INSERT INTO sales(shift_id,user_id,created_at,kind,total,customer_id) VALUES
            (1,2,'2026-03-02 10:00:00','credito',1000,1), (1,2,'2026-03-03 10:00:00','credito',2000,2);
        INSERT INTO layaways(customer_id,user_id,created_at,due_date,total,status,closed_at) VALUES
            (1,2,'2026-03-01 10:00:00','2026-03-31',100,'activo',NULL),
            (1,2,'2026-03-01 10:00:00','2026-04-01',200,'activo',NULL),
            (1,2,'2026-03-01 10:00:00','2026-04-04',400,'activo',NULL),
            (1,2,'2026-04-01 10:00:00','2026-04-05',800,'activo',NULL),
            (1,2,'2026-04-01 10:00:00','2026-04-05',900,'liquidado','2026-04-01 11:00:00'),
            (1,2,'2026-03-21 23:00:00','2026-04-05',900,'liquidado','2026-04-01 11:00:00'),
            (1,2,'2026-03-31 23:00:00','2026-04-05',900,'liquidado','2026-04-01 11:00:00');
    )"));
    till.click("Por cobrar");
    expect_shown(
        {"$45.00", "$30.00", "$15.00", "$1.00", "2 · $17.00", "1 (50 %)",
         "2 cliente(s) con crédito, 1 vencido(s). 4 apartado(s) pendiente(s): 1 vencido(s) y 2 vence(n) en "
         "los próximos 3 días.",
         "Los que se liquidaron en estas fechas tardaron 4 días en promedio en pagarse."});
    // Luz owes $20.00 and Marta $10.00; the larger debt comes first.
    EXPECT_LT(till.find("Luz")->rect.min.y, till.find("Marta")->rect.min.y);
}

TEST_F(Reportes, ABaleIsRecordedAndDeleted)
{
    till.click("Ganancia");
    till.click("Guardar paca");
    EXPECT_EQ(status(), "Escribe cuánto pagaste por la paca.");
    till.fill("Pagaste", "450.50");
    till.fill("Nota", "Chamarras");
    till.click("Guardar paca");
    EXPECT_EQ(status(), "Paca de $450.50 guardada.");
    // Joined so that one check proves both fields were emptied after saving.
    EXPECT_EQ(app.reports.pack_amount_text + app.reports.pack_note_text, "");
    // The $300.00 sold less the $450.50 paid for the bale.
    expect_shown({"-$150.50", "Chamarras"});

    till.click("Borrar");
    // Backing out must keep the bale, or the second "Borrar" would find nothing to delete.
    till.click("No");
    till.click("Borrar");
    till.click("Sí, borrar");
    EXPECT_EQ(status(), "Paca borrada.");
    expect_shown({"Ninguna todavía."});
}

TEST_F(Reportes, ABalesDayIsTodayUntilAnotherIsChosen)
{
    till.click("Ganancia");
    set_clock_for_tests(DateTime{{2026, 4, 2}, 9});
    till.picture();
    EXPECT_EQ(app.reports.pack_day_text, "02/04/2026");

    // Stands in for a day chosen by hand: it differs from the clock's 02/04 and so must outlast
    // the next change of day.
    app.reports.pack_day_text = "01/04/2026";
    set_clock_for_tests(DateTime{{2026, 4, 3}, 9});
    till.picture();
    EXPECT_EQ(app.reports.pack_day_text, "01/04/2026");

    // A new login drops the chosen day and starts again from today.
    log_in(rosa);
    show(Screen::Reportes);
    EXPECT_EQ(app.reports.pack_day_text, "03/04/2026");
}

TEST_F(Reportes, AMovementIsChangedAfterTwoWarnings)
{
    till.click("Movimientos");
    expect_shown({"−$123.45", "Bolsas · autorizó Rosa"});
    till.click("Editar");
    EXPECT_EQ(app.reports.report_correction->amount_text, "123.45");
    till.fill("Cantidad", "0");
    till.click("Guardar cambio");
    expect_shown({"Escribe una cantidad mayor a $0."});
    till.fill("Cantidad", "80");
    till.click("Guardar cambio");
    // The second click of a double click, and Enter after it, must not carry through the last
    // warning; the amount is still the old one.
    till.double_click(till.find("Entiendo, continuar")->rect.center());
    till.press(Key::enter);
    expect_shown({"−$123.45"});
    till.click("Sí, modificar");
    EXPECT_EQ(status(), "Reporte modificado.");
    expect_shown({"−$80.00"});

    till.click("Borrar");
    till.click("Entiendo, continuar");
    // Deleted behind the open correction, so confirming has to fail with a message and leave the
    // correction open until "No".
    ASSERT_TRUE(delete_movement(app.db, rosa, 7));
    till.click("Sí, modificar");
    EXPECT_TRUE(till.shows_part("No se encontró"));
    till.click("No");
    EXPECT_FALSE(app.reports.report_correction);
}

TEST_F(Reportes, ACorrectionKeepsToWhatWasChosen)
{
    const auto change = [&](std::string_view sql) {
        ASSERT_TRUE(app.db.run(sql));
        till.picture();
    };
    till.click("Movimientos");
    till.click("Editar");
    // Amount and method change after the correction was opened. Since only the note is edited,
    // saving must keep these newer values and not write back the ones first read.
    change("UPDATE movements SET amount=20000, method='tarjeta' WHERE id=7");
    till.fill("Nota", "Bolsas grandes");
    for (const char* button : {"Guardar cambio", "Entiendo, continuar", "Sí, modificar"})
        till.click(button);
    expect_shown({"−$200.00", "Tarjeta"});

    till.click("Borrar");
    till.click("Entiendo, continuar");
    // The same id with another creation time counts as a different movement, so the confirmed
    // deletion is refused and the row stays.
    change("UPDATE movements SET created_at='2026-03-05 23:00:00' WHERE id=7"); // another with the same number
    till.click("Sí, modificar");
    expect_shown({"El que elegiste ya se borró, y su número es de otro."});
    EXPECT_TRUE(app.db.value<bool>("SELECT EXISTS(SELECT 1 FROM movements WHERE id=7)").value());
}

TEST_F(Reportes, ATicketIsDeletedOrOpened)
{
    till.click("Ventas");
    till.click("Borrar");
    // The click lands on ticket 3, the newest of the day.
    expect_shown({"Borrar el ticket 3 y todos sus registros"});
    till.click("Entiendo, continuar");
    till.click("Sí, modificar");
    EXPECT_EQ(app.db.values<Id>("SELECT id FROM sales"), (std::vector<Id>{1, 2}));
    till.click("2");
    EXPECT_EQ(app.screen, Screen::Tickets);
    EXPECT_EQ(app.tickets.selected_sale, 2);
}

TEST_F(Reportes, OnlyAnAdministratorDeletesFromTheLists)
{
    ASSERT_TRUE(create_folders(reports_folder(app)));
    for (const char* name : {"bitacora_1.xlsx", "reporte_1.xlsx", "reporte_2.xlsx", "reporte_3.XLSX"})
        ASSERT_TRUE(write_file(reports_folder(app) / name, ""));
    till.click("Excel");
    till.click("Borrar");
    till.click("Sí, borrar");
    // The deletion must fall on reporte_2.xlsx, not on the bitacora file or the one ending in
    // .XLSX, and must leave an entry in the audit log.
    EXPECT_EQ(audited("reporte"), Texts{"Borró el reporte reporte_2.xlsx"});
    EXPECT_EQ(list_file_names(reports_folder(app)), (Texts{"bitacora_1.xlsx", "reporte_1.xlsx", "reporte_3.XLSX"}));

    // With reports permitted to her, the missing buttons have to come from her role.
    ASSERT_TRUE(set_setting(app.db, "perm_reports", "1"));
    app.user = ana;
    for (const char* tab : {"Ventas", "Movimientos", "Excel"}) {
        till.click(tab);
        EXPECT_FALSE(till.shows("Borrar")) << tab;
    }
}

} // namespace
} // namespace tendora
