/*
 * Lets the user set the IP of the page for phones. The form keeps the stored and the typed address
 * side by side, and the address is saved only if they differ.
 */
#include "config/celular.h"

#include "comun/texto.h"
#include "estado/config.h"
#include "web/avisos/central.h"
#include "widgets/campos.h"
#include "widgets/kit.h"

namespace tendora {

void draw_page_address_card(App& app, Ui& ui)
{
    if (!app.notice_hub)
        return;
    // Read only when there is no form yet; reading at each drawing would overwrite what is being
    // typed. A failed read counts as empty, which the field shows as automatic.
    if (!app.config.page_address) {
        const std::string ip = web::read_page_ip(*app.notice_hub).value_or("");
        app.config.page_address = {.stored = ip, .typed = ip};
    }
    PageAddressForm& form = *app.config.page_address;

    wide_card(ui, "Página del celular", [&](Ui& card) {
        label_wrapped(card,
                      "La IP de esta computadora se averigua sola. Escríbela solo si el celular no abre la página. "
                      "Al cambiarla, los celulares tienen que volver a entrar.",
                      {.color = color::muted});
        card.row({.wrap = true}, [&](Ui& row) {
            label(row, "IP:");
            text_field(row, form.typed, {.width = 190, .hint = "Automática", .name = "IP de la página"});
        });
    });
}

bool has_new_page_address(const App& app)
{
    const std::optional<PageAddressForm>& form = app.config.page_address;
    // Blanks around the address don't count as a change, and neither does a form that was never
    // opened.
    return form && trim(form->typed) != form->stored;
}

Result<void> save_page_address(App& app)
{
    if (!has_new_page_address(app))
        return {};
    TRY(web::change_page_ip(*app.notice_hub, app.config.page_address->typed));
    // The next drawing reads the stored address again. If the change fails, this is not reached
    // and the typed text stays.
    app.config.page_address.reset();
    return {};
}

} // namespace tendora
