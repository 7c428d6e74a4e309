#include "config/importar.h"

#include "comun/hojas/hojas.h"
#include "comun/texto.h"
#include "db/cambios/registro.h"
#include "db/importar/buscar.h"
#include "db/importar/olmeda.h"
#include "estado/config.h"
#include "servicios/sesion.h"
#include "servicios/trabajo.h"
#include "widgets/ajustes.h"
#include "widgets/formulario.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {
namespace {

namespace fs = std::filesystem;

constexpr ImportKind kinds[]{ImportKind::Customers, ImportKind::Layaways, ImportKind::Catalogue,
                             ImportKind::Detect};
constexpr std::string_view kind_names[]{"Clientes y créditos", "Apartados", "Catálogo", "Detectar solo"};
constexpr std::string_view where_to_look[]{"Ve a Clientes y Créditos", "Ve a Apartados", "Ve a Inventario"};

ImportOutcome describe_import(const ImportResult& result, bool without_debts)
{
    std::vector<std::string> counts{fmt::format("{} nuevos", result.created)};
    if (result.updated != 0 && result.kind == ImportKind::Catalogue)
        counts.push_back(fmt::format("{} sumados a uno de ellos", result.updated));
    else if (result.updated != 0)
        counts.push_back(fmt::format("{} ya existían y se les agregó información", result.updated));
    counts.push_back(fmt::format("{} ya existían y no se cambiaron", result.unchanged));
    counts.push_back(fmt::format("{} filas omitidas", result.skipped));
    const auto kind = std::to_underlying(result.kind);
    const bool is_empty = result.created + result.updated + result.unchanged == 0;
    return {
        fmt::format("{}: {}{}.", kind_names[kind], join(counts, ", "), count_debts_left_out(result)),
        fmt::format("{}{} {} para revisarlo.",
                    without_debts ? "No se importó ninguna deuda: no encontré una columna con lo que deben. " : "",
                    describe_doubles(result.sharing_phone), where_to_look[kind]),
        result.sharing_phone > 0 || without_debts, is_empty};
}

/// A backup of Olmeda needs no `kind`.
Result<ImportOutcome> import_file(Db& db, const User& user, const fs::path& file, std::optional<ImportKind> kind)
{
    if (is_olmeda_backup(file)) {
        std::string summary = TRY(import_olmeda_backup(db, user, file));
        return ImportOutcome{std::move(summary)};
    }
    const auto is_header = [&](std::span<const std::string> row) { return is_import_header(row, kind.value()); };
    const ImportSheet rows = TRY(read_spreadsheet_rows(file, is_header));
    const ImportResult result = TRY(import_sheet_rows(db, user, rows, kind.value()));
    return describe_import(result, result.kind == ImportKind::Customers && !tells_debts(rows.front()));
}

void choose_file(ImportForm& form, std::string file)
{
    if (form.importing.running()) // its result would be taken for that of the other file
        return;
    if (!form.file.empty() && file != form.file)
        form.kind.reset();
    form.file = std::move(file);
    form.found.reset();
    form.outcome.reset();
    form.error.clear();
}

void start_import(App& app)
{
    ImportForm& form = app.config.import;
    form.file = trim(form.file);
    choose_file(form, form.file);
    const auto work = [user = get_acting_user(app), file = fs::path(form.file),
                       kind = form.kind](Result<Db*> db) -> Result<ImportOutcome> {
        Db* const own = TRY(db);
        return import_file(*own, user, file, kind);
    };
    form.importing = start_in_turn<Result<ImportOutcome>>(app, work);
}

void take_answers(App& app)
{
    ImportForm& form = app.config.import;
    if (const std::optional<ChosenFile> chosen = form.chooser ? form.chooser->poll() : std::nullopt) {
        form.chooser.reset();
        if (!*chosen)
            form.error = display_app_error(chosen->error());
        else if (**chosen)
            choose_file(form, (**chosen)->string());
    }
    if (app.db.is_remote() && has_pending_changes(app.db)) // it is not done before the till has taken it in
        return;
    if (const auto outcome = form.importing.poll()) {
        if (*outcome)
            form.outcome = **outcome;
        else
            form.error = display_app_error(outcome->error());
    }
}

void draw_import_drop_label(Ui& ui)
{
    label_wrapped(ui, "Arrastra aquí el archivo de Excel, CSV o respaldo de Olmeda (.olm)",
                  {.pt = 20, .color = color::muted});
}

void draw_file_sources(Ui& ui, ImportForm& form)
{
    draw_import_drop_label(ui);
    ui.row([&](Ui& row) {
        if (action_button(row, "Buscar archivos", look::secondary, 180).clicked)
            form.found = find_import_files(find_home_folder());
        if (action_button(row, "Elegir archivo…", look::secondary, 180, 44, !form.chooser).clicked)
            form.chooser.emplace(
                FileQuestion{.title = "Archivo para importar",
                             .folder = find_home_folder().value_or(""),
                             .filter_name = "Excel, CSV u Olmeda",
                             .extensions = {"xlsx", "xls", "xlsm", "xlsb", "ods", "csv", "txt", "olm"}},
                wake);
    });
}

void draw_found_files(Ui& ui, ImportForm& form)
{
    static constexpr TableColumn columns[]{{"Archivos encontrados"}, {"Carpeta", TableColumn::stretch}};
    constexpr float five_rows = 216;
    const std::vector<fs::path>& files = *form.found;
    std::optional<std::string> chosen;
    const DataTable table{.columns = columns,
                          .rows = files.size(),
                          .empty = "No hay archivos para importar en Escritorio, Descargas ni Documentos.",
                          .max_height = five_rows};
    data_table(ui, table, [&](Ui& row, std::size_t i) {
        const std::string name = files[i].filename().string();
        if (selectable_row(row, name, files[i] == form.file).clicked)
            chosen = files[i].string();
        name_cell(row, name, {.color = color::primary});
        label(row, files[i].parent_path().string(), {.color = color::muted});
    });
    if (chosen)
        choose_file(form, *chosen);
}

void draw_import_form(App& app, Ui& ui)
{
    ImportForm& form = app.config.import;
    const bool busy = form.importing.running();
    const bool is_backup = is_olmeda_backup(form.file);
    ui.enabled = !busy;
    drop_zone(ui, [&](Ui& zone) { draw_file_sources(zone, form); });
    if (form.found)
        draw_found_files(ui, form);
    ui.space(4);
    form_row(ui, "Archivo", [&](Ui& cell) {
        if (!text_field(cell, form.file, {.width = 0, .name = "Archivo"}).changed)
            return;
        form.error.clear();
        if (form.outcome)
            form.kind.reset();
        form.outcome.reset(); // of the file before
    });
    form_row(ui, "Qué contiene", [&](Ui& cell) {
        const auto selected = static_cast<int>(std::ranges::find(kinds, form.kind) - kinds);
        if (is_backup)
            muted_label(cell, "Un respaldo de Olmeda: clientes, créditos y apartados.");
        else if (const std::optional<int> chosen = tab_selector(cell, selected, kind_names))
            form.kind = kinds[*chosen];
    });
    ui.enabled = true;
    error_text(ui, form.error);
    ui.row({.gap = Vec{16, 0}}, [&](Ui& row) {
        const bool has_file = !trim(form.file).empty();
        const bool ready = !busy && has_file && (is_backup || form.kind);
        if (action_button(row, "Importar archivo", look::primary, 190, 44, ready).clicked)
            start_import(app);
        if (busy)
            busy_note(row, "Importando…");
        else if (has_file && !ready)
            muted_label(row, "Elige qué contiene el archivo.");
    });
}

void draw_outcome(Ui& ui, const ImportOutcome& outcome)
{
    const Rect place = ui.column([&](Ui& column) {
        wide_card(column, [&](Ui& card) {
            if (outcome.is_empty)
                label(card, "No se importó nada.", {.pt = 20, .semi = true, .color = color::caution});
            else
                label(card, "Importación terminada.", {.pt = 20, .semi = true, .color = color::green});
            label_wrapped(card, outcome.summary);
            if (!outcome.next_step.empty() && !outcome.is_empty)
                label_wrapped(card, outcome.next_step,
                              {.color = outcome.needs_care ? color::caution : color::muted});
        });
    });
    ui.reveal_when_new(place, outcome.summary);
}

} // namespace

void draw_import_tab(App& app, Ui& ui)
{
    ImportForm& form = app.config.import;
    take_answers(app);
    ui.scroll(ui.avail().y, [&](Ui& view) {
        view.gap.y = 12;
        wide_card(view, [&](Ui& card) { draw_import_form(app, card); });
        if (form.outcome)
            draw_outcome(view, *form.outcome);
    });
}

void take_dropped_file(App& app, Ui& ui)
{
    const std::vector<std::string> files = ui.dropped_files();
    if (files.empty())
        return;
    choose_file(app.config.import, files.front());
    app.config.settings_tab = SettingsTab::Importar;
    go_to_screen(app, Screen::Configuracion);
}

} // namespace tendora
