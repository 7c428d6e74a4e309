/// The form of the settings: its fields, each known by its key, and saving them all at once.
#pragma once

#include "estado/app.h"
#include "estado/config.h"
#include "gui/ui.h"

#include <span>
#include <string_view>

namespace tendora {

/// Fills the form while it is not loaded; after that, only untouched fields follow the store. False when the
/// settings cannot be read.
bool load_settings_form(App& app);

bool has_changes(const SettingsForm& form);

/// The store's settings, all or nothing; then the page's address. The form keeps the refusal.
bool save_settings_form(App& app);

/// Cuts the bar with "Guardar" off the bottom of the region. Returns whether what `save` saves was just saved.
bool draw_save_bar(App& app, Ui& ui, bool (*save)(App&) = save_settings_form);

/// Cards in two columns, or in one where the window is narrow.
void draw_card_columns(Ui& ui, Draw left, Draw right);
bool has_two_columns(const Ui& ui);

struct SettingField {
    const char* key;
    std::string_view label;
};
void draw_flag_setting(Ui& ui, SettingsForm& form, const SettingField& field);
void draw_number_setting(Ui& ui, SettingsForm& form, const SettingField& field); ///< a count or an amount

/// For the selector of a setting that is one of several words: which it is now, and taking what was clicked.
int get_choice(const SettingsForm& form, const char* key);
void set_choice(SettingsForm& form, const char* key, std::optional<int> clicked);

} // namespace tendora
