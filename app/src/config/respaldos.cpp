/*
 * Lets the user choose the folders of the daily copy, make a copy by hand, and pick a copy to
 * restore. The survey of folders, the copy by hand and the file chooser go on across pictures;
 * BackupsForm in app.config.backups holds them and their last answers. Each picture first takes
 * finished answers, then handles saving, then starts a new survey if the last is too old, and then
 * draws from what is held. Clearing surveyed_at is how the other steps ask for a new survey. With
 * a remote database there is no saving, surveying, copying or restoring here, just the state of
 * the daily copy and a note.
 */
#include "config/respaldos.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "config/formulario.h"
#include "config/restaurar.h"
#include "config/tarea.h"
#include "db/respaldos/carpetas.h"
#include "db/respaldos/copias.h"
#include "servicios/lectura.h"
#include "servicios/respaldo.h"
#include "widgets/ajustes.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {
namespace {

namespace fs = std::filesystem;

using Folders = std::vector<std::string>;

// Both texts come straight from the settings. An empty last means that no daily copy was made yet,
// an empty failures that there is nothing to report.
struct DailyState {
    std::string last;
    std::string failures;
};

Result<DailyState> read_daily_state(Db& db)
{
    const std::string last = TRY(get_setting(db, "respaldo_ultimo"));
    const std::string failures = TRY(get_setting(db, "respaldo_falla"));
    return DailyState{last, failures};
}

/// Copies appear and memory sticks are plugged in while the tab is open: it looks again with a picture that is
/// drawn anyway.
void survey_disks(App& app, Ui& ui)
{
    // An answer taken at second 10 is good until second 12; the first picture after that asks
    // again.
    constexpr double fresh_for = 2; // seconds
    BackupsForm& form = app.config.backups;
    const double now = ui.context.now();
    // No survey starts during the daily backup. Dropping the time makes the first picture after it
    // look again at once, instead of waiting out the two seconds.
    if (daily_backup_is_running(app)) {
        form.surveyed_at.reset();
    } else if (!form.surveying.running() && (!form.surveyed_at || now > *form.surveyed_at + fresh_for)) {
        Folders folders = app.settings.backup_dirs;
        if (const fs::path own = app.data_dir / "respaldos"; !has_folder(folders, own))
            folders.push_back(own.string()); // the copies made before a restore always go there
        // The folders are captured by value because the question outlives this call: its answer is
        // polled in later pictures.
        form.surveying = start_asking<BackupSurvey>(app, [folders] {
            return BackupSurvey{find_cloud_backup_folders(), list_backups(folders, describe_backup_place)};
        });
    }
    // The old survey stays on screen until a new one replaces it, so the list does not fall back
    // to the busy note. The time is that of the answer, not of the start, so a slow survey is not
    // repeated right after it ends.
    if (auto survey = form.surveying.poll()) {
        form.survey = std::move(survey);
        form.surveyed_at = now;
    }
}

void take_answers(App& app)
{
    BackupsForm& form = app.config.backups;
    // A finished copy, good or failed, makes the survey stale, so a new file shows up in the list
    // without the two seconds' wait.
    if (auto copy = form.copying.poll()) {
        form.manual_copy = std::move(copy);
        form.surveyed_at.reset();
    }
    // There are three layers: no value while the chooser is still open, then an error or an
    // answer, and in the answer a path or nothing. An answer without a path just frees the
    // chooser.
    if (const std::optional<ChosenFile> chosen = form.chooser ? form.chooser->poll() : std::nullopt) {
        form.chooser.reset();
        if (!*chosen)
            form.restore_error = display_app_error(chosen->error());
        else if (const std::optional<fs::path>& file = **chosen)
            open_restore_dialog(app, *file, file->filename().string());
    }
}

// Semicolons are refused because the list is stored as one text joined with them: "a;b" would come
// back as two folders. A folder already listed counts as success and is not added twice.
Result<void> add_folder(Folders& folders, std::string_view typed)
{
    const std::string folder(trim(typed));
    TRY(check_whole_path(folder));
    if (folder.contains(';'))
        return invalid("El nombre de la carpeta no puede llevar punto y coma.");
    if (!has_folder(folders, folder))
        folders.push_back(folder);
    return {};
}

/// Also the folder that was typed and not yet added: who saves it believes that copies go there.
bool save_with_typed_folder(App& app)
{
    BackupsForm& form = app.config.backups;
    if (!trim(form.new_folder).empty()) {
        form.folder_error.clear(); // the bar tells it
        std::string& listed = app.config.form.typed.at("backup_dirs");
        Folders folders = split_folders(listed);
        // A refused folder stops the whole save. The typed text stays in its field to be
        // corrected, and the listed folders are unchanged, since they are written only after this
        // check.
        if (const Result<void> added = add_folder(folders, form.new_folder); !added) {
            app.config.form.error = display_app_error(added.error());
            return false;
        }
        listed = join(folders, ";");
        form.new_folder.clear();
    }
    return save_settings_form(app);
}

/// Returns whether the folders were changed.
bool draw_folder_list(Ui& ui, Folders& folders)
{
    static constexpr TableColumn columns[]{{"", TableColumn::stretch}, {"", TableColumn::amount}};
    // The removal waits until the table is drawn: erasing inside the row callback would shift the
    // indices of the rows still to come.
    std::optional<std::size_t> removed;
    data_table(ui, {.columns = columns, .rows = folders.size(), .roomy = true}, [&](Ui& row, std::size_t i) {
        // The row is identified by its path and not by its index, so the rows below a removed one
        // keep their identity.
        row.begin_row(std::hash<std::string>{}(folders[i]));
        two_line_cell(row, describe_backup_place(folders[i]), folders[i]);
        if (small_button(row, "Quitar").clicked)
            removed = i;
    });
    if (folders.empty())
        caution_text(ui, "Sin carpeta no se hace ningún respaldo.");
    ui.space(4);
    if (removed)
        folders.erase(folders.begin() + static_cast<std::ptrdiff_t>(*removed));
    return removed.has_value();
}

/// A field as wide as its button leaves it. Returns whether that was clicked.
bool draw_folder_field(Ui& ui, std::string& folder, std::string_view name, std::string_view button, bool enabled)
{
    bool clicked = false;
    ui.row([&](Ui& row) {
        // The button takes its text plus 36, the field what is left after the gap. With 500
        // available, a text of 114 and a gap of 10, the button gets 150 and the field 340.
        const float button_width = row.measure(button, {.pt = 18}).x + 36;
        text_field(row, folder, {.width = row.avail().x - button_width - row.gap.x, .hint = name});
        clicked = action_button(row, button, look::secondary, button_width, 44, enabled).clicked;
    });
    return clicked;
}

/// Returns whether one was added.
bool draw_further_folders(Ui& ui, BackupsForm& form, Folders& folders)
{
    // At most one folder is added in a picture; the typed one wins over a suggested one.
    std::optional<std::string> wanted;
    // Suggestions need a finished survey, and those already in the list are not offered.
    if (form.survey)
        for (const CloudFolderCandidate& cloud : form.survey->cloud_folders)
            if (!has_folder(folders, cloud.path) && small_button(ui, "Guardar también en " + cloud.label).clicked)
                wanted = cloud.path.string();
    if (draw_folder_field(ui, form.new_folder, "Otra carpeta", "Agregar", !trim(form.new_folder).empty()))
        wanted = form.new_folder;
    // Drawn before the adding below, so an error that arises now is seen with the next picture.
    error_text(ui, form.folder_error);
    if (!wanted)
        return false;
    const Result<void> added = add_folder(folders, *wanted);
    form.folder_error = added ? "" : display_app_error(added.error());
    // The field is cleared only if its own text was added. Accepting a suggested cloud folder
    // leaves a half-typed path alone.
    if (added && wanted == form.new_folder)
        form.new_folder.clear();
    return added.has_value();
}

void draw_daily_state(App& app, Ui& ui)
{
    if (daily_backup_is_running(app))
        return busy_note(ui, "Respaldando…");
    // Without a value nothing is drawn, rather than claiming that there was no backup.
    const DailyState* state = try_look_up(app, read_daily_state);
    if (!state)
        return;
    if (state->last.empty())
        muted_label(ui, "Todavía no se ha hecho ningún respaldo diario.");
    else
        label(ui, "Último respaldo: " + timestamp_to_display(state->last), {.color = color::green});
    // Independent of the line above: a last backup and a failure can be shown together.
    if (!state->failures.empty())
        label_wrapped(ui, "No se pudo guardar en " + state->failures, {.color = color::red});
}

void draw_daily_card(App& app, Ui& ui)
{
    SettingsForm& form = app.config.form;
    wide_card(ui, "Respaldo automático diario", [&](Ui& card) {
        draw_daily_state(app, card);
        if (app.db.is_remote()) { // a copy holds no NIPs: restored, it would let nobody in
            label_wrapped(card, "Los respaldos se hacen y se restauran en la caja del negocio.",
                          {.color = color::muted});
            return;
        }
        draw_flag_setting(
            card, form,
            {"auto_backup", "Hacer un respaldo automático cada día al abrir la caja (guarda los últimos 30)"});
        separator(card);
        label(card, "Se guardan en", {.pt = 15, .color = color::muted});
        // The list is split anew from the form's text in each picture and joined back only after a
        // change. Until the form is saved, the change lives in that text alone.
        Folders folders = split_folders(form.typed.at("backup_dirs"));
        const bool removed = draw_folder_list(card, folders);
        // The call must stay on the left of ||. On the right it would be skipped whenever a folder
        // was removed, and its buttons and field would be missing from that picture.
        if (draw_further_folders(card, app.config.backups, folders) || removed)
            form.typed.at("backup_dirs") = join(folders, ";");
    });
}

void draw_manual_card(App& app, Ui& ui)
{
    BackupsForm& form = app.config.backups;
    // Filled once, from the saved settings and not from the unsaved form. Being optional, it tells
    // "not filled yet" from a text the user has emptied, which is not filled again.
    if (!form.manual_folder)
        form.manual_folder = app.settings.backup_dirs.empty() ? "" : app.settings.backup_dirs.front();
    wide_card(ui, "Respaldo a mano", [&](Ui& card) {
        const bool busy = form.copying.running();
        if (draw_folder_field(card, *form.manual_folder, "Carpeta", "Hacer respaldo ahora", !busy)) {
            // The old result goes first, so that it cannot be taken for the outcome of the copy
            // just started.
            form.manual_copy.reset();
            form.copying = start_manual_backup(app, *form.manual_folder);
        }
        if (busy)
            busy_note(card, "Respaldando…");
        else if (const auto& copy = form.manual_copy; copy && !*copy)
            error_text(card, display_app_error(copy->error()));
        else if (copy)
            label_wrapped(card, fmt::format("Respaldo guardado en {}.", (*copy)->string()),
                          {.color = color::green});
    });
}

// Kilobytes are rounded up, so a file of 1 byte shows "1 KB" and one of 1025 bytes "2 KB"; only an
// empty file shows 0. From 1,048,576 bytes on it is megabytes with one decimal: 1,572,864 gives
// "1.5 MB".
std::string format_file_size(std::uint64_t bytes)
{
    constexpr std::uint64_t kilo = 1024;
    if (bytes < kilo * kilo)
        return fmt::format("{} KB", (bytes + kilo - 1) / kilo);
    return fmt::format("{:.1f} MB", static_cast<double>(bytes) / (kilo * kilo));
}

void draw_backup_list(App& app, Ui& ui, std::span<const BackupEntry> backups)
{
    static constexpr TableColumn columns[]{
        {"", TableColumn::stretch}, {"", TableColumn::amount}, {"", TableColumn::amount}};
    constexpr float six_rows = 312;
    const DataTable table{.columns = columns,
                          .rows = backups.size(),
                          .empty = "No hay respaldos en las carpetas.",
                          .max_height = six_rows,
                          .roomy = true};
    data_table(ui, table, [&](Ui& row, std::size_t i) {
        const BackupEntry& backup = backups[i];
        two_line_cell(row, backup.label, backup.place);
        label(row, format_file_size(backup.size), {.pt = 15, .color = color::muted});
        if (small_button(row, "Restaurar").clicked)
            open_restore_dialog(app, backup.path, backup.label + " · " + backup.place);
    });
}

/// Until somebody has taken note of it.
void draw_other_data(App& app, Ui& ui)
{
    // An empty text means there is nothing to tell. If forgetting fails, the error goes to
    // restore_error, which the card draws below the list.
    const std::string& content = look_up_quietly(app, read_other_data);
    if (content.empty())
        return;
    caution_text(ui, fmt::format("En la carpeta de respaldos había uno con otros datos: {}. Se conservó: en la "
                                 "lista dice «otros datos».",
                                 content));
    if (small_button(ui, "Entendido").clicked)
        if (const Result<void> forgotten = forget_other_data(app.db); !forgotten)
            app.config.backups.restore_error = display_app_error(forgotten.error());
}

void draw_restore_card(App& app, Ui& ui)
{
    BackupsForm& form = app.config.backups;
    wide_card(ui, "Restaurar un respaldo", [&](Ui& card) {
        draw_other_data(app, card);
        if (form.survey)
            draw_backup_list(app, card, form.survey->backups);
        else
            busy_note(card, "Buscando respaldos…");
        card.space(4);
        error_text(card, form.restore_error);
        // Disabled while a chooser exists, so a second one cannot replace it; take_answers frees
        // it once it has answered.
        if (action_button(card, "Elegir otro archivo…", look::secondary, 220, 44, !form.chooser).clicked)
            form.chooser.emplace(FileQuestion{.title = "Respaldo para restaurar",
                                              .folder = app.data_dir / "respaldos",
                                              .filter_name = "Respaldos",
                                              .extensions = {"db"}},
                                 wake);
    });
}

} // namespace

void draw_backups_tab(App& app, Ui& ui)
{
    const bool at_the_till = !app.db.is_remote();
    // Comes before the survey, so that a copy which has just finished can start a new one in this
    // same picture.
    take_answers(app);
    if (at_the_till) {
        if (draw_save_bar(app, ui, save_with_typed_folder)) {
            run_daily_backup(app, false); // a folder just added gets the day's copy at once
            // The saved folders may differ from those surveyed, so the list looks again even if no
            // daily copy was started.
            app.config.backups.surveyed_at.reset();
        }
        survey_disks(app, ui);
    }
    // With a remote database this column stays empty; the card on the left explains why.
    const auto draw_by_hand = [&](Ui& side) {
        if (!at_the_till)
            return;
        draw_manual_card(app, side);
        draw_restore_card(app, side);
    };
    draw_card_columns(ui, [&](Ui& side) { draw_daily_card(app, side); }, draw_by_hand);
}

} // namespace tendora
