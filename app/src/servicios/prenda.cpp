/*
 * Keeps the till selling while windows are open, and tells a garment's code from ordinary typing.
 * sells_on lets a dialog give way to a function key, a catalogue key or a typed price, unless
 * something is being filled in. A code scanned into another field is cut out by catch_garment and
 * left in app.sale. watch_for_garments has to run before window_error, which relies on the
 * ScanWatch it prepares.
 */
#include "servicios/prenda.h"

#include "actualizacion/actualizacion.h"
#include "comun/texto.h"
#include "db/caja/caja.h"
#include "db/inventario/inventario.h"
#include "estado/avisos.h"
#include "estado/impresion.h"
#include "estado/venta.h"
#include "servicios/comprobante.h"
#include "servicios/lectura.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/escaner.h"
#include "widgets/kit.h"
#include "widgets/teclas_catalogo.h"

#include <algorithm>
#include <utility>

namespace tendora {

namespace {

/// Whether an open window is being filled in.
bool is_filled_in(App& app)
{
    const PostSaleDialog* const told = app.modal.get<PostSaleDialog>();
    // The dialog after a sale counts only while something is typed in it; other modals count as
    // soon as they are open.
    return app.drawer_reason || app.alerts.notice_dialog_open || (told ? told->typing : app.modal.is_open());
}

void make_way(App& app)
{
    app.modal.close();
    app.update.offer_restart = false;
    // The exchange both drops the question and tells whether it was open, so the message appears
    // only if somebody was asked.
    if (std::exchange(app.drawer_confirm, std::nullopt))
        set_status_error(app, "El cajón no se abrió.");
    // The failure is kept and goes back to the note in the bar.
    if (app.print_failure)
        app.print_failure->waits = true;
}

} // namespace

bool sells_on(App& app, Ui& ui)
{
    const bool shift_is_starting = app.shift_prompt && !app.shift;
    if (shift_is_starting || app.must_change_pin || is_filled_in(app))
        return false;
    if (const Key key = take_function_key(ui); key != Key::none) {
        // Must come before the key is followed: F8 opens the withdrawal dialog, which closing the
        // modal afterwards would take away again.
        make_way(app);
        follow_function_key(app, key);
        return true;
    }
    if (app.screen != Screen::Cobrar)
        return false;
    const std::optional<std::size_t> place = take_catalogue_key(ui);
    const std::string typed = keep_name_chars(ui.typed_text());
    if (!place && trim(typed).empty()) // a space presses a button
        return false;
    SaleState& sale = app.sale;
    sale.picked_place = place;
    // A refused entry is cleared, so that the new characters start a fresh one instead of being
    // added to it.
    if (sale.entry_was_refused())
        sale.price_entry.clear();
    sale.price_entry += typed;
    app.focus_price_entry = true;
    make_way(app);
    return true;
}

void ring_up_scanned(App& app, std::string code)
{
    app.sale.scanned = std::move(code);
}

void catch_garment(App& app, Ui& ui, const Response& field, std::string_view before, std::string& text)
{
    Burst& burst = ui.context.mem<Burst>(field.id);
    burst.note(field.typed, ui.context.now(), before);
    std::string code(burst.scanned(ui.context.now()));
    const bool is_behind_text = !burst.before().empty() && is_garment_code(app, code);
    // Only a known code with text in front of it is cut out, and only on Enter. With "Gas" in the
    // field and a code scanned behind it, the field goes back to "Gas" and the code goes to the
    // sale.
    if (!is_behind_text || !(field.submitted || (field.focused && ui.key(Key::enter))))
        return;
    // Emptying the burst keeps the same scan from being taken twice.
    text = std::exchange(burst, {}).before();
    ring_up_scanned(app, std::move(code));
}

bool has_code(const Category& category, std::string_view text)
{
    text = trim(text);
    // Empty text matches nothing, not even a category without a barcode.
    if (text.empty() || trim(category.barcode) == text)
        return !text.empty();
    const std::string kept = keep_name_chars(text);
    // A text whose lower and upper case differ contains a letter and cannot be a price. Short
    // numbers could be one, so they count only when they equal the barcode exactly.
    const bool is_no_price = to_lower(kept) != to_upper(kept) || kept.size() >= shortest_sure_code;
    return is_no_price && trim(kept) == trim(keep_name_chars(category.barcode));
}

bool is_garment_code(App& app, std::string_view text)
{
    text = trim(text);
    // Enough digits and nothing else pass as a code even if no category has it.
    if (text.size() >= shortest_sure_code && keep_digits(text) == text)
        return true;
    return std::ranges::any_of(look_up_quietly(app, list_categories, true),
                               [&](const Category& one) { return has_code(one, text); });
}

void watch_for_garments(App& app, Context& context)
{
    ScanWatch& scans = scan_watch(context);
    // The mark lasts as long as the window or the shift prompt it was set under.
    scans.caught = scans.caught && (is_filled_in(app) || app.shift_prompt);
    scans.is_code = nullptr;
    // On other screens is_code stays empty, so window_error does not look for catalogue keys
    // there.
    if (app.screen == Screen::Cobrar)
        scans.is_code = [&app](std::string_view text) { return is_garment_code(app, text); };
}

void window_error(Ui& ui, std::string_view error, std::string_view garment)
{
    ScanWatch& scans = scan_watch(ui.context);
    if (scans.is_code && take_catalogue_key(ui))
        scans.caught = true;
    // Once something was caught, the hint about the garment takes the error's place until
    // watch_for_garments clears the mark.
    error_text(ui, scans.caught ? garment : error);
}

bool keyboard_is_needed(App& app)
{
    const SaleState& sale = app.sale;
    // An entry that was refused or holds only spaces is no typing, so it does not hold a print
    // failure back.
    const bool typing = !trim(sale.price_entry).empty() && !sale.entry_was_refused();
    return typing || !sale.cart.items.empty() || sale.sale_customer || sale.pending_exchange || is_filled_in(app);
}

} // namespace tendora
