#include "config/pantalla.h"

#include "config/bitacora.h"
#include "config/categorias.h"
#include "config/formulario.h"
#include "config/general.h"
#include "config/importar.h"
#include "config/permisos.h"
#include "config/respaldos.h"
#include "config/sueldos.h"
#include "servicios/autorizacion.h"
#include "servicios/cambio_nip.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

#include <utility>

namespace tendora {
namespace {

// In the order of `SettingsTab`.
constexpr std::string_view tab_names[]{"General",  "Permisos y avisos", "Categorías", "Sueldos",
                                       "Importar", "Respaldos",         "Bitácora"};
constexpr void (*draw_tab[])(App&, Ui&){draw_general_tab,  draw_permissions_tab, draw_categories_tab,
                                        draw_salaries_tab, draw_import_tab,      draw_backups_tab,
                                        draw_audit_tab};

void draw_change_pin_button(App& app, Ui& ui)
{
    if (action_button(ui, "Cambiar mi NIP", look::secondary, 180).clicked)
        app.modal = ChangePinDialog{};
}

void draw_employees_view(App& app, Ui& ui)
{
    page_title(ui, screen_name(Screen::Configuracion));
    show_card(ui, [&](Ui& card) {
        label(card, "La configuración del negocio solo la cambia administración.");
        card.space(4);
        card.row([&](Ui& row) {
            draw_change_pin_button(app, row);
            if (action_button(row, "Entrar con autorización", look::primary, 250).clicked)
                app.modal = AuthorizationDialog{.target = Screen::Configuracion};
        });
    });
}

/// A refusal answers a button of the tab it stands on. What long work has come to stays until it is read.
void choose_tab(SettingsState& state, SettingsTab tab)
{
    state.settings_tab = tab;
    for (std::string* refusal :
         {&state.form.error, &state.letters.error, &state.letters.new_error, &state.backups.folder_error})
        refusal->clear();
}

} // namespace

void draw_settings_screen(App& app, Ui& ui)
{
    if (!get_acting_user(app).is_admin())
        return draw_employees_view(app, ui);
    list_header(ui, screen_name(Screen::Configuracion), "", [&](Ui& end) { draw_change_pin_button(app, end); });
    const SettingsTab tab = app.config.settings_tab;
    if (const std::optional<int> chosen = tab_selector(ui, std::to_underlying(tab), tab_names))
        choose_tab(app.config, static_cast<SettingsTab>(*chosen));
    ui.space(4);
    if (!load_settings_form(app))
        return;
    const auto shown = static_cast<std::size_t>(app.config.settings_tab);
    // Each tab is scrolled by itself.
    ui.column({.width = ui.avail().x, .key = shown + 1}, [&](Ui& page) { draw_tab[shown](app, page); });
}

} // namespace tendora
