/*
 * Carries one export from the question for a file to the message in the status line.
 * `start_export` opens the chooser, and `poll_export` takes its answer, starts the writing, or
 * first asks whether to replace an existing file. The workbook is written by a background task
 * whose result a later poll reports. Chooser, pending export and task share
 * `app.reports.exporting`, so `poll_export` has to be called regularly for anything to advance.
 */
#include "servicios/exportar.h"

#include "comun/archivos.h"
#include "comun/fechas.h"
#include "comun/sqlite_textos.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/base/lecturas.h"
#include "db/usuarios/usuarios.h"
#include "estado/reportes.h"
#include "gui/window.h"
#include "servicios/excel.h"
#include "servicios/sesion.h"
#include "servicios/trabajo.h"
#include "widgets/dialogo.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

namespace fs = std::filesystem;

Result<std::string> export_audit_log_to_excel(Db& db, const fs::path& path)
{
    // Stays below the 1,048,576 rows that an Excel sheet can hold, with room for the header.
    constexpr std::int64_t most_rows = 1'000'000;
    std::vector<AuditRow> rows = TRY(list_audit(db, most_rows));
    ExcelWorkbook book;
    book.add_sheet("Bitácora", {18, 16, 20, 80});
    book.add_header({"Fecha", "Quién", "Acción", "Detalle"});
    for (AuditRow& row : rows) {
        // Changed in place for reading: "abrir_cajon" becomes "abrir cajon".
        std::ranges::replace(row.action, '_', ' ');
        book.add_row({timestamp_to_display(row.at), row.user, row.action, row.detail});
    }
    TRY(std::move(book).save(path));
    // Left open at the end, because `start_writing` appends the path.
    return "Bitácora guardada en";
}

Task<Result<std::string>> start_writing(App& app, const WorkbookExport& what, const fs::path& path)
{
    // Captures copies, since the task may outlive the dialog that the arguments came from.
    const auto write = [what, path](Result<Db*> db) -> Result<std::string> {
        Db* const own = TRY(db);
        // One transaction around the whole export, so that all its queries see the same state of
        // the data.
        const auto reading = TRY(ReadTransaction::begin(*own));
        const DamagedTextsAreReadable one_does_not_stop_the_rest;
        const std::string saved = TRY(what.write(*own, path));
        return fmt::format("{} {}", saved, path.string());
    };
    // With a remote database the task opens a reader of its own and keeps it until the workbook is
    // written. If there is no such reader, or the task cannot start, the export falls through to
    // `start_in_turn`.
    if (const auto open_reader = app.db.memory().reader_of(app.db); open_reader && app.db.is_remote()) {
        const auto write_from_copy = [=]() -> Result<std::string> {
            Db reader = TRY(open_reader());
            return write(&reader);
        };
        if (auto task = Task<Result<std::string>>::start(write_from_copy, wake, AtExit::Wait))
            return std::move(*task);
    }
    return start_in_turn<Result<std::string>>(app, write);
}

// Holds its own copy of the export and the path, so the answer does not depend on what
// `ExportState` holds by then.
struct ReplaceDialog {
    Right needs;
    WorkbookExport what;
    fs::path path;
};

bool draw_dialog(ReplaceDialog& dialog, App& app, Ui& ui)
{
    Answer answer = Answer::None;
    modal(ui, "Guardar Excel", {.width = 556, .show_title = false}, [&](Ui& body) {
        draw_question(body, "Guardar Excel", "Ese archivo ya existe. ¿Reemplazarlo?");
        label_wrapped(body, to_valid_utf8(dialog.path.filename().string()));
        answer = answer_buttons(body, "Sí, reemplazar", "No (Esc)", true, look::danger);
    });
    // Any other answer starts nothing and leaves the existing file alone.
    if (answer == Answer::Yes)
        app.reports.exporting.writing = start_writing(app, dialog.what, dialog.path);
    return answer == Answer::None;
}

/// The chooser only knew the name as it was typed, perhaps without its ending.
void save_as(App& app, fs::path path)
{
    ExportState& state = app.reports.exporting;
    // Done before the check for an existing file, so that the question concerns the very file to
    // be written: "ventas" is looked up as "ventas.xlsx".
    path.replace_extension("xlsx");
    if (std::error_code ignored; fs::exists(path, ignored))
        app.modal = ReplaceDialog{state.what.needs, state.what, std::move(path)};
    else
        state.writing = start_writing(app, state.what, path);
}

} // namespace

void start_audit_export(App& app)
{
    start_export(app, fmt::format("bitacora_{}.xlsx", today_text()),
                 {Permission::Settings, export_audit_log_to_excel});
}

void start_export(App& app, std::string name, WorkbookExport what)
{
    if (export_is_running(app))
        return;
    const fs::path folder = reports_folder(app);
    std::ignore = create_folders(folder); // another one can be chosen
    const FileQuestion question{FileQuestion::Save, "Guardar Excel", folder, std::move(name), "Excel", {"xlsx"}};
    // Stored before the poll below, which checks the right that this export needs.
    app.reports.exporting.what = std::move(what);
    app.reports.exporting.dialog.emplace(question, wake);
    poll_export(app);
}

bool export_is_running(const App& app)
{
    // Covers both stages, the open chooser and the writing.
    return app.reports.exporting.dialog || app.reports.exporting.writing.running();
}

void poll_export(App& app)
{
    ExportState& state = app.reports.exporting;
    // Whoever loses the right while choosing loses the chooser too. Writing that has already begun
    // goes on and is still reported.
    if (state.dialog && !has_right(app, state.what.needs))
        state.dialog.reset();
    const bool may_answer = state.dialog && !app.modal.is_open(); // a question of ours would take its place
    if (const std::optional<ChosenFile> chosen = may_answer ? state.dialog->poll() : std::nullopt) {
        state.dialog.reset();
        // There are two layers: an error of the chooser is reported, while an answer without a
        // path changes nothing.
        if (!*chosen)
            set_status_error(app, display_app_error(chosen->error()));
        else if (const std::optional<fs::path>& path = **chosen)
            save_as(app, *path);
    }
    if (const auto written = state.writing.poll()) {
        if (*written)
            set_status(app, **written);
        else
            set_status_error(app, display_app_error(written->error()));
    }
}

fs::path reports_folder(const App& app)
{
    return app.data_dir / "reportes";
}

} // namespace tendora
