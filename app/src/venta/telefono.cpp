/*
 * Finds or registers the customer of a sale by phone. assign_customer_by_phone looks the number
 * up: a hit goes into app.sale.sale_customer, a miss puts a PhoneCustomerDialog into app.modal.
 * That dialog either asks whether the digits are a phone at all, and on a yes goes through the
 * same lookup, or takes a name and registers it. Once the sale has its customer, focus_price_entry
 * is set so that selling can go on.
 */
#include "venta/telefono.h"

#include "comun/telefono.h"
#include "comun/texto.h"
#include "db/clientes/clientes.h"
#include "estado/venta.h"
#include "servicios/prenda.h"
#include "servicios/sesion.h"
#include "venta/cliente.h"
#include "venta/entrada.h"
#include "widgets/dialogo.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {

namespace {

// Each returns whether the dialog stays open.

bool save_customer_from_phone(PhoneCustomerDialog& dialog, App& app)
{
    const Result<Id> id = register_customer_by_phone(app.db, get_acting_user(app), dialog.name, dialog.phone);
    // A failed registration keeps the dialog open with the typed name and shows the error under
    // the field.
    if (!id) {
        dialog.error = display_app_error(id.error());
        return true;
    }
    const Result<std::optional<WalletSummary>> customer = get_wallet_summary(app.db, *id);
    // The customer is already registered here, so a failed read leaves the sale without one and
    // closes the dialog with an error; staying open would invite a second registration.
    app.sale.sale_customer = customer.value_or(std::nullopt);
    if (customer)
        set_status(app, fmt::format("{0} quedó registrado. Venta para {0}.", trim(dialog.name)));
    else
        set_status_error(app, display_app_error(customer.error()));
    app.focus_price_entry = true;
    return false;
}

/// Whoever typed a price or scanned a garment instead of the name went on selling.
void sell_on_without_customer(const PhoneCustomerDialog& dialog, App& app)
{
    std::string notice = fmt::format("{} no quedó registrado: falta el nombre.", format_phone(dialog.phone));
    if (const Result<void> taken = ring_up(app, trim(dialog.name)); !taken)
        notice += ' ' + display_app_error(taken.error());
    // Set after ring_up, so that this notice, with the error of ring_up added if there was one, is
    // the status that remains.
    set_status_error(app, std::move(notice));
    app.focus_price_entry = true;
}

bool draw_phone_question(const PhoneCustomerDialog& dialog, App& app, Ui& ui)
{
    label(ui, format_phone(dialog.phone), {.pt = 48, .semi = true});
    label_wrapped(ui, "Tiene 10 números pero no empieza con 614. ¿Es el teléfono de un cliente?");
    // sells_on is asked first: when it holds, the answer is No and the buttons aren't drawn in
    // that pass.
    const Answer answer =
        sells_on(app, ui) ? Answer::No : answer_buttons(ui, "Sí, es teléfono (Enter)", "No (Esc)");
    if (answer == Answer::Yes)
        assign_customer_by_phone(app, dialog.phone);
    else if (answer == Answer::No)
        set_status_error(app, fmt::format("{} no quedó como cliente ni como prenda.", format_phone(dialog.phone)));
    return answer == Answer::None;
}

bool draw_name_form(PhoneCustomerDialog& dialog, App& app, Ui& ui)
{
    label_wrapped(ui, fmt::format("El teléfono {} no está registrado. Escribe el nombre para darlo de alta; desde "
                                  "esta compra empieza su monedero.",
                                  format_phone(dialog.phone)));
    ui.space(4);
    label(ui, "Nombre:");
    // Copied before the field is drawn, because text_field may change the name and catch_garment
    // needs the text from before and after.
    const std::string before = dialog.name;
    const FieldOptions options{.width = 0, .pt = 20, .focus = true, .hint = "Nombre y apellido"};
    const Response field = text_field(ui, dialog.name, options);
    catch_garment(app, ui, field, before, dialog.name);
    error_text(ui, dialog.error);
    const Answer answer =
        answer_buttons(ui, "Guardar y asignar (Enter)", "Regresar (Esc)", !trim(dialog.name).empty());
    // Checked before saving, or a price or a garment code typed into this field would be stored as
    // the name of a customer.
    if (answer == Answer::Yes && !is_customer_name(app, dialog.name)) {
        sell_on_without_customer(dialog, app);
        return false;
    }
    return answer == Answer::Yes ? save_customer_from_phone(dialog, app) : answer == Answer::None;
}

} // namespace

bool draw_dialog(PhoneCustomerDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, dialog.asking ? "¿Es un teléfono?" : "Cliente nuevo", 540, [&](Ui& body) {
        return dialog.asking ? draw_phone_question(dialog, app, body) : draw_name_form(dialog, app, body);
    });
}

void assign_customer_by_phone(App& app, const std::string& phone)
{
    const Result<std::optional<WalletSummary>> found = find_customer_by_phone(app.db, phone);
    // Two different failures: an error means the lookup didn't work, an empty optional that nobody
    // has this phone.
    if (!found)
        return set_status_error(app, display_app_error(found.error()));
    if (!*found) {
        // asking stays false, so the dialog opens at the name. The new dialog copies the phone
        // before app.modal is replaced, so phone may belong to the dialog that gives way.
        app.modal = PhoneCustomerDialog{.phone = phone};
        return;
    }
    app.sale.sale_customer = *found;
    set_status(app, fmt::format("Venta para {}.", (*found)->name));
    app.focus_price_entry = true;
}

} // namespace tendora
