#include "config/celular.h"

#include "estado/config.h"
#include "servicios/sesion.h"
#include "web/avisos/central.h"
#include "widgets/campos.h"
#include "widgets/kit.h"

namespace tendora {
namespace {

void save_address(App& app, PageAddressForm& form)
{
    if (const Result<void> saved = web::change_page_ip(*app.notice_hub, form.typed); !saved) {
        form.error = display_app_error(saved.error());
        return;
    }
    form = {.stored = form.typed, .typed = form.typed};
    set_status(app, "Dirección guardada. Los celulares tienen que volver a entrar.");
}

} // namespace

void draw_page_address_card(App& app, Ui& ui)
{
    if (!app.notice_hub)
        return;
    if (!app.config.page_address) {
        const std::string ip = web::read_page_ip(*app.notice_hub).value_or("");
        app.config.page_address = {.stored = ip, .typed = ip};
    }
    PageAddressForm& form = *app.config.page_address;

    wide_card(ui, "Página del celular", [&](Ui& card) {
        label_wrapped(card,
                      "La IP de esta computadora se averigua sola. Escríbela solo si el celular no abre la página.",
                      {.color = color::muted});
        card.row({.wrap = true}, [&](Ui& row) {
            label(row, "IP:");
            const Response field = text_field(
                row, form.typed, {.width = 190, .submits = true, .hint = "Automática", .name = "IP de la página"});
            if (field.changed)
                form.error.clear();
            const bool is_new = form.typed != form.stored;
            if (action_button(row, "Cambiar IP", look::secondary, 140, 44, is_new).clicked ||
                (field.submitted && is_new))
                save_address(app, form);
        });
        error_text(card, form.error);
    });
}

} // namespace tendora
