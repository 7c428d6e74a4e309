#include "config/general.h"

#include "config/formulario.h"
#include "config/tarea.h"
#include "plataforma/impresoras.h"
#include "printer/recibos.h"
#include "servicios/cajon.h"
#include "servicios/impresion.h"
#include "servicios/sesion.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"

#include <algorithm>

namespace tendora {
namespace {

constexpr FormRow aligned{.caption_width = 184};

void draw_text_setting(Ui& ui, SettingsForm& form, const SettingField& field, int rows = 1)
{
    const auto longest = static_cast<std::size_t>(find_setting_rule(field.key)->highest);
    const auto draw_field = [&](Ui& cell) {
        text_field(cell, form.typed.at(field.key),
                   {.width = 0, .rows = rows, .max_length = longest, .name = field.label});
    };
    if (rows == 1)
        return form_row(ui, field.label, aligned, draw_field);
    // Lines of a receipt are longer than what is left beside a caption.
    ui.column({.gap = Vec{0, 4}}, [&](Ui& area) {
        label(area, field.label);
        draw_field(area);
    });
}

void draw_business_card(Ui& ui, SettingsForm& form)
{
    wide_card(ui, "Negocio y ticket", [&](Ui& card) {
        draw_text_setting(card, form, {"business_name", "Nombre del negocio"});
        draw_text_setting(card, form, {"ticket_header", "Encabezado del ticket"}, 3);
        draw_text_setting(card, form, {"ticket_footer", "Pie del ticket"}, 2);
    });
}

void ask_for_printers(App& app)
{
    PrinterChoices& printers = app.config.printers;
    if (!printers.names && !printers.asking.running())
        printers.asking = start_asking<Result<std::vector<std::string>>>(app, list_printers);
    if (auto names = printers.asking.poll())
        printers.names = std::move(names);
}

void draw_printer_choice(App& app, Ui& ui)
{
    constexpr float button_width = 110;
    ask_for_printers(app);
    auto& known = app.config.printers.names;
    std::string& printer = app.config.form.typed.at("printer");
    std::vector<std::string> names = known && *known ? **known : std::vector<std::string>{};
    if (!printer.empty() && std::ranges::count(names, printer) == 0)
        names.push_back(printer); // it may only be unplugged
    const int selected =
        printer.empty() ? 0 : 1 + static_cast<int>(std::ranges::find(names, printer) - names.begin());
    names.insert(names.begin(), "Ninguna");

    form_row(ui, "Impresora de tickets", aligned, [&](Ui& cell) {
        if (const auto chosen = combo_box(cell, selected, names, cell.avail().x - button_width - cell.gap.x))
            printer = *chosen == 0 ? "" : names[static_cast<std::size_t>(*chosen)];
        if (action_button(cell, "Buscar", look::secondary, button_width).clicked)
            known.reset();
    });
}

void print_test_receipt(App& app)
{
    TicketDoc receipt = new_ticket_doc(app.settings, get_logged_in_user(app).name, "PRUEBA DE IMPRESORA");
    receipt.push_centered_text("La impresora funciona bien.");
    push_ticket_footer(receipt, app.settings);
    print_on_request(app, receipt);
}

/// What is tried is what the fields show, so they are saved first.
void draw_test_buttons(App& app, Ui& ui)
{
    const SettingsForm& form = app.config.form;
    const bool has_printer = !form.typed.at("printer").empty();
    const bool has_drawer = has_printer && form.typed.at("open_drawer") == "1";
    const auto is_saved = [&] { return !has_changes(form) || save_settings_form(app); };
    separator(ui);
    ui.row({.wrap = true}, [&](Ui& row) {
        if (action_button(row, "Probar impresora", look::secondary, 190, 44, has_printer).clicked && is_saved())
            print_test_receipt(app);
        if (action_button(row, "Probar cajón", look::secondary, 160, 44, has_drawer).clicked && is_saved())
            open_cash_drawer(app, "Prueba desde Configuración");
    });
    label_wrapped(ui, "Al probar se guardan los cambios.", {.pt = 15, .color = color::muted});
}

void draw_printer_card(App& app, Ui& ui)
{
    static constexpr std::string_view papers[]{"58 mm", "80 mm"};
    static constexpr std::string_view pins[]{"Pin 2 (normal)", "Pin 5"};
    SettingsForm& form = app.config.form;
    const bool at_the_till = !app.db.is_remote();
    const auto draw_choice = [&](Ui& card, const SettingField& field, std::span<const std::string_view> labels) {
        form_row(card, field.label, aligned, [&](Ui& cell) {
            set_choice(form, field.key, tab_selector(cell, get_choice(form, field.key), labels, 148));
        });
    };
    wide_card(ui, "Impresora y cajón", [&](Ui& card) {
        if (at_the_till)
            draw_printer_choice(app, card);
        draw_choice(card, {"paper_chars", "Ancho del papel"}, papers);
        draw_choice(card, {"drawer_pin", "Conector del cajón"}, pins);
        if (!at_the_till)
            return;
        draw_flag_setting(card, form, {"print_ticket", "Imprimir ticket al cobrar, abonar o retirar"});
        draw_flag_setting(card, form, {"open_drawer", "Abrir el cajón cuando entra o sale efectivo"});
        draw_test_buttons(app, card);
        // Last: the answer comes late, and must not move a button from under the pointer.
        if (const auto& known = app.config.printers.names; known && (!*known || (*known)->empty()))
            label_wrapped(card,
                          *known ? "Esta computadora no tiene impresoras." : display_app_error(known->error()),
                          {.pt = 15, .color = color::caution});
    });
}

void draw_lock_card(Ui& ui, SettingsForm& form)
{
    wide_card(ui, "Seguridad", [&](Ui& card) {
        draw_number_setting(card, form,
                            {"lock_minutes", "Bloquear la caja si nadie la usa en (minutos, 0 = nunca)"});
    });
}

} // namespace

void draw_general_tab(App& app, Ui& ui)
{
    SettingsForm& form = app.config.form;
    const bool lock_comes_last = !has_two_columns(ui);
    const auto draw_left = [&](Ui& side) {
        draw_business_card(side, form);
        if (!lock_comes_last)
            draw_lock_card(side, form);
    };
    const auto draw_right = [&](Ui& side) {
        draw_printer_card(app, side);
        if (lock_comes_last)
            draw_lock_card(side, form);
    };
    draw_save_bar(app, ui);
    draw_card_columns(ui, draw_left, draw_right);
}

} // namespace tendora
