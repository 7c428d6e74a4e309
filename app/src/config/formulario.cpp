#include "config/formulario.h"

#include "comun/texto.h"
#include "config/celular.h"
#include "servicios/lectura.h"
#include "servicios/remoto.h"
#include "servicios/sesion.h"
#include "widgets/ajustes.h"
#include "widgets/campos.h"

#include <algorithm>

namespace tendora {
namespace {

/// A second computer sends only what was changed on it: its copy has printing and backups switched off, and these
/// values must never reach the till.
bool is_sent_from_a_copy(const SettingsForm& form, const std::string& key)
{
    constexpr std::string_view tills_own[]{"printer", "print_ticket", "open_drawer", "auto_backup", "backup_dirs"};
    return form.typed.at(key) != form.stored.at(key) && std::ranges::count(tills_own, key) == 0;
}

Result<void> store_form(App& app, const SettingsForm& form)
{
    SettingPairs typed;
    for (const SettingRule& rule : list_setting_rules())
        if (const std::string key(rule.key); !app.db.is_remote() || is_sent_from_a_copy(form, key))
            typed.emplace_back(key, form.typed.at(key));
    const SettingPairs checked = TRY(check_settings(app.db, typed));
    return save_settings(app.db, get_acting_user(app), checked);
}

std::vector<std::string> list_choices(const char* key)
{
    return split_words(find_setting_rule(key)->choices);
}

} // namespace

bool load_settings_form(App& app)
{
    SettingsForm& form = app.config.form;
    const SettingTexts* stored = try_look_up(app, load_setting_texts, (app.data_dir / "respaldos").string());
    if (!stored)
        return false;
    if (!form.loaded)
        form = {.loaded = true, .stored = *stored, .typed = *stored};
    for (const auto& [key, text] : *stored) {
        if (form.typed[key] == form.stored[key])
            form.typed[key] = text;
        form.stored[key] = text;
    }
    return true;
}

bool has_changes(const SettingsForm& form)
{
    return form.typed != form.stored;
}

bool save_settings_form(App& app)
{
    SettingsForm& form = app.config.form;
    if (const Result<void> stored = store_form(app, form); !stored) {
        form.error = display_app_error(stored.error());
        app.status.reset(); // "guardada", of an earlier time
        return false;
    }
    form.loaded = false;
    load_settings_form(app);
    reload_settings(app);
    if (const Result<void> saved = save_page_address(app); !saved) {
        form.error = display_app_error(saved.error());
        return false;
    }
    report_saved(app, "Configuración guardada.");
    return true;
}

bool draw_save_bar(App& app, Ui& ui, bool (*save)(App&))
{
    SettingsForm& form = app.config.form;
    bool saved = false;
    bottom_bar(ui, [&](Ui& row) {
        saved = action_button(row, "Guardar", look::primary, 140).clicked && save(app);
        if (!form.error.empty())
            label_wrapped(row, form.error, {.semi = true, .color = color::red});
        else if (has_changes(form) || has_new_page_address(app))
            label(row, "Hay cambios sin guardar.", {.color = color::caution});
    });
    return saved;
}

bool has_two_columns(const Ui& ui)
{
    constexpr float narrowest = 1090;
    return ui.avail().x >= narrowest;
}

void draw_card_columns(Ui& ui, Draw left, Draw right)
{
    const float narrowest = has_two_columns(ui) ? 0 : ui.avail().x;
    ui.scroll(ui.avail().y, [&](Ui& view) { side_by_side(view, left, right, narrowest); });
}

void draw_flag_setting(Ui& ui, SettingsForm& form, const SettingField& field)
{
    std::string& text = form.typed.at(field.key);
    if (bool on = text == "1"; check_box(ui, field.label, on))
        text = on ? "1" : "0";
}

void draw_number_setting(Ui& ui, SettingsForm& form, const SettingField& field)
{
    constexpr std::size_t most_digits = 3;
    const FieldLook look{.width = setting_field_width, .select_all = true, .name = field.label};
    setting_row(ui, field.label, [&](Ui& end) {
        if (find_setting_rule(field.key)->kind == SettingRule::Amount)
            money_field(end, form.typed.at(field.key), look);
        else
            integer_field(end, form.typed.at(field.key), most_digits, look);
    });
}

int get_choice(const SettingsForm& form, const char* key)
{
    const std::vector<std::string> choices = list_choices(key);
    return static_cast<int>(std::ranges::find(choices, form.typed.at(key)) - choices.begin());
}

void set_choice(SettingsForm& form, const char* key, std::optional<int> clicked)
{
    if (clicked)
        form.typed.at(key) = list_choices(key).at(static_cast<std::size_t>(*clicked));
}

} // namespace tendora
