/*
 * Tests the Excel exports of the report and the audit log from the click to the saved file. The
 * fixture stores one sale, one bale and two audit entries in March 2026 and replaces the file
 * dialog with one that notes the proposed path and returns a prepared answer. The tests change
 * that answer, start an export and then read the workbook and the status line. Refused
 * replacements and failed writes must leave the former file alone.
 */
#include "comun/archivos.h"
#include "comun/hojas/hojas.h"
#include "comun/hojas/libro.h"
#include "estado/reportes.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "servicios/exportar.h"

#include <csignal>
#include <span>
#include <sys/resource.h>

namespace tendora {
namespace {

class Libros : public TillTest {
protected:
    Libros()
    {
        app.data_dir = folder.path();
        app.reports.rep_desde = "01/03/2026";
        app.reports.rep_hasta = "31/03/2026";
        EXPECT_TRUE(app.db.run_batch(R"(
            INSERT INTO sales(shift_id,user_id,created_at,kind,total) VALUES(1,2,'2026-03-05 10:00:00','contado',15050);
            INSERT INTO packs(day,created_at,user_id,amount) VALUES('2026-03-05','',1,20000);
            INSERT INTO audit(at,user_id,action,detail) VALUES
                ('2026-03-05 10:00:00',1,'borrar_ticket','=1+1'), ('2026-03-06 11:00:00',NULL,'corte','a_b <ñ>');
        )"));
        set_file_dialog_for_tests([this](const FileQuestion& question) {
            proposed = question.folder / question.name;
            return answer;
        });
        show(Screen::Reportes);
    }
    // The replaced dialog holds a pointer to this fixture, so it must be taken out before the
    // fixture is gone.
    ~Libros() override { set_file_dialog_for_tests({}); }

    TestFolder folder;
    std::filesystem::path proposed;
    // The chosen name ends in .txt and the file is still expected at marzo.xlsx, so the export
    // sets the extension.
    ChosenFile answer = folder / "marzo.txt";
    const std::filesystem::path saved = folder / "marzo.xlsx";
};

TEST_F(Libros, TheReportIsSavedWhereTheUserSays)
{
    till.click("Exportar a Excel");
    EXPECT_EQ(proposed, folder / "reportes/reporte_2026-03-01_a_2026-03-31.xlsx");
    EXPECT_EQ(status(), "Excel guardado en " + saved.string());
    const auto rows = read_spreadsheet_rows(saved).value();
    ASSERT_EQ(rows.size(), 13u);
    EXPECT_EQ(rows.front(), (Texts{"Ventas totales", "150.50"}));
    EXPECT_EQ(rows.back(), (Texts{"Ganancia (vendido − pacas)", "-49.50"}));

    app.status.reset();
    answer = std::nullopt;
    till.click("Exportar a Excel");
    EXPECT_EQ(status(), "");
    EXPECT_FALSE(export_is_running(app));
}

TEST_F(Libros, TheAuditLogIsWrittenInTheBackgroundAndItsTextsStayTexts)
{
    ASSERT_TRUE(vacuum_into(app.db, folder / "tendora.db"));
    app.db = open_database(folder / "tendora.db").value();
    start_audit_export(app);
    show(Screen::Caja);
    while (export_is_running(app))
        till.picture();
    EXPECT_EQ(status(), "Bitácora guardada en " + saved.string());
    // The latest entry comes first and a missing user shows as a dash. The underscore gives way to
    // a space in the action but stays in the detail, and =1+1 is kept as text rather than as a
    // formula.
    EXPECT_EQ(read_spreadsheet_rows(saved).value(),
              (std::vector<Texts>{{"Fecha", "Quién", "Acción", "Detalle"},
                                  {"06/03/2026 11:00", "—", "corte", "a_b <ñ>"},
                                  {"05/03/2026 10:00", "Rosa", "borrar ticket", "=1+1"}}));
}

TEST_F(Libros, NoStoredTextSpoilsAWorkbook)
{
    // U+FFFE and U+FFFF are not allowed in XML and are replaced, as is each byte of invalid UTF-8.
    // The length 10 keeps the second text from ending at its null byte. An Excel cell holds 32767
    // UTF-16 units and the emoji takes two: after 32766 letters it would need 32768 and is dropped
    // whole, after 32765 it just fits.
    const std::pair<std::string, std::string> texts[]{
        {"a\uFFFF\uFFFEb", "a\uFFFD\uFFFDb"},
        {std::string("a\0\x01_x0041_", 10), "a\uFFFD\x01_x0041_"},
        {"\xED\xA0\x80\xFFñ", "\uFFFD\uFFFD\uFFFD\uFFFDñ"},
        {std::string(32'766, 'x') + "👗", std::string(32'766, 'x')},
        {std::string(32'765, 'x') + "👗", std::string(32'765, 'x') + "👗"},
    };
    ASSERT_TRUE(app.db.run("DELETE FROM audit"));
    for (const auto& [stored, shown] : texts) {
        // Bound as bytes and cast, so that the null and the broken UTF-8 reach the column
        // unchanged.
        const auto bytes = std::as_bytes(std::span(stored));
        ASSERT_TRUE(app.db.run("INSERT INTO audit(at,action,detail) VALUES('','x',CAST(?1 AS TEXT))",
                               Blob(bytes.begin(), bytes.end())));
    }
    start_audit_export(app);
    till.picture();
    const auto rows = read_spreadsheet_rows(saved).value();
    ASSERT_EQ(rows.size(), std::size(texts) + 1);
    // Row 0 is the header and the newest entry follows it, so the first of the five texts is in
    // row 5.
    for (std::size_t i = 0; i < std::size(texts); ++i)
        EXPECT_EQ(rows[rows.size() - 1 - i].back(), texts[i].second);
}

TEST_F(Libros, WhatAReportLeavesOutIsSaid)
{
    ASSERT_TRUE(app.db.run_batch(R"(
        WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<3000)
        INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount)
            SELECT 1,2,'2026-03-05 10:00:00','deposito','efectivo',100 FROM n;
    )"));
    till.click("Exportar a Excel");
    EXPECT_EQ(status(),
              "Excel guardado con solo los 3000 movimientos más recientes de estas fechas en " + saved.string());
    // Sheets count from zero, so 7 is the eighth, the movements, and its last row holds the note.
    const std::string bytes = read_file(saved).value();
    EXPECT_EQ(hojas::open_xlsx(bytes).value()->read_sheet(7).value().back().front(),
              "Solo los 3000 movimientos más recientes de estas fechas");
}

TEST_F(Libros, NothingIsReplacedUnasked)
{
    ASSERT_TRUE(write_file(saved, "antes"));
    answer = folder / "marzo";
    till.click("Exportar a Excel");
    till.click("No (Esc)");
    EXPECT_EQ(read_file(saved), "antes");

    till.click("Exportar a Excel");
    till.click("Sí, reemplazar");
    EXPECT_EQ(read_spreadsheet_rows(saved).value().size(), 13u);
}

TEST_F(Libros, AFailureLeavesTheFormerFileAsItWas)
{
    ASSERT_TRUE(write_file(saved, "antes"));
    // Each detail is 30000 zeros and an id, so two of them pass 40000 bytes unpacked yet pack to
    // very little.
    ASSERT_TRUE(app.db.run("UPDATE audit SET detail=hex(zeroblob(15000))||id"));
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full_disk{40'000, usual.rlim_max}; // room for the packed workbook, not for its texts
    // Passing the file size limit raises this signal, which by default ends the process; with it
    // ignored, the write fails with an error instead.
    std::signal(SIGXFSZ, SIG_IGN);
    start_audit_export(app);
    till.picture();
    setrlimit(RLIMIT_FSIZE, &full_disk);
    till.click("Sí, reemplazar");
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_TRUE(status().starts_with("No se pudo crear el archivo de Excel: ")) << status();

    ASSERT_TRUE(app.db.run("UPDATE sales SET cash='mucho'"));
    till.click("Exportar a Excel");
    till.click("Sí, reemplazar");
    EXPECT_TRUE(status().starts_with("No se pudo leer o guardar")) << status();

    answer = folder / "no existe/marzo";
    start_audit_export(app);
    EXPECT_TRUE(status().starts_with("No se pudo crear el archivo de Excel: ")) << status();
    EXPECT_EQ(read_file(saved), "antes");
    EXPECT_EQ(list_file_names(folder.path()), (Texts{"marzo.xlsx", "reportes"}));
}

} // namespace
} // namespace tendora
