/*
 * Keeps the ticket being rung up as a draft in the database, and brings back carts that were
 * replaced. At the start `claim_draft` has to run before `recover_draft`, which reads only if the
 * folder is held; `keep_draft` then writes whenever the cart differs from `saved_draft`. Undoing
 * draws on two sources: a single snapshot of the cart, and the tickets that exchanges have set
 * aside.
 */
#include "servicios/ticket_en_curso.h"

#include "comun/texto.h"
#include "db/ventas/carrito.h"
#include "estado/venta.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace tendora {

namespace {

/// The window that came first may have ended since. What it left unsold waits for the next start.
bool keeps_draft(App& app)
{
    SaleState& sale = app.sale;
    if (sale.has_draft)
        return true;
    // The hold is kept only if the stored draft can be read and is empty. Otherwise it ends with
    // this block, and the other window's pieces are not overwritten.
    if (FolderHold hold = hold_folder(app.data_dir))
        if (const auto left = load_draft(app.db); left && parse_draft(*left).items.empty()) {
            sale.folder_hold = std::move(hold);
            sale.has_draft = true;
        }
    return sale.has_draft;
}

/// The last chance: what is rung up now takes its place.
void read_draft_again(App& app)
{
    const Result<std::string> draft = load_draft(app.db);
    if (!draft)
        return set_status_error(app,
                                "No se pudo leer el ticket que había quedado en curso. Este empieza de nuevo.");
    // The message comes between the exchange and the insertion, so it counts only the recovered
    // pieces. Those rung up since are added behind them.
    const Cart begun = std::exchange(app.sale.cart, parse_draft(*draft));
    announce_recovered_ticket(app);
    app.sale.cart.items.insert(app.sale.cart.items.end(), begun.items.begin(), begun.items.end());
}

const std::string* name_of_category(const std::vector<Category>& categories, Id id)
{
    const auto found = std::ranges::find(categories, id, &Category::id);
    // Points into the given list, so it holds only as long as that list is unchanged.
    return found == categories.end() ? nullptr : &found->name;
}

/// A pending exchange stays, with whoever is there for it: the pieces may be what they take.
void resume_interrupted(SaleState& sale)
{
    // The ticket set aside last comes back first.
    InterruptedTicket ticket = std::move(sale.interrupted.back());
    sale.interrupted.pop_back();
    sale.cart = std::move(ticket.cart);
    // A ticket without a customer clears the present one only when no exchange is pending.
    if (ticket.customer || !sale.pending_exchange)
        sale.sale_customer = std::move(ticket.customer);
    if (!ticket.price_entry.empty())
        sale.price_entry = std::move(ticket.price_entry);
}

} // namespace

void claim_draft(App& app)
{
    // A database without a file, such as one in memory, keeps no draft.
    if (app.mode != Mode::Till || app.db.file().empty())
        return;
    app.sale.folder_hold = hold_folder(app.data_dir);
    app.sale.has_draft = app.sale.folder_hold != nullptr;
}

void recover_draft(App& app)
{
    SaleState& sale = app.sale;
    if (sale.has_draft) {
        const Result<std::string> draft = load_draft(app.db);
        // After a failed read the cart starts empty and equals `saved_draft`, so nothing is
        // written over the unread draft until the cart changes. `keep_draft` then tries to read it
        // once more.
        sale.draft_is_unread = !draft;
        sale.cart = sale.saved_draft = parse_draft(draft.value_or(""));
    }
    sale.categories = look_up_quietly(app, list_categories, true);
}

void keep_draft(App& app)
{
    SaleState& sale = app.sale;
    if (app.mode != Mode::Till || sale.cart == sale.saved_draft)
        return;
    // The flag is cleared at once, so there is just one more attempt, made before anything is
    // stored.
    if (std::exchange(sale.draft_is_unread, false))
        read_draft_again(app);
    // Set before the write, whether or not that succeeds. A failure is thus not reported again
    // with each call; the next change of the cart tries anew.
    sale.saved_draft = sale.cart;
    if (const auto& categories = remembered(app.db, list_categories, true))
        sale.categories = *categories;
    if (!keeps_draft(app))
        return;
    if (const Result<void> saved = save_draft(app.db, format_draft(sale.cart)); !saved)
        set_status_error(app, display_app_error(saved.error()));
}

void keep_only_pieces_after_restore(App& app)
{
    SaleState former = std::move(app.sale);
    app.make_screens_anew();
    app.sale.has_draft = former.has_draft;
    // The hold has to move to the new state, or it would end with `former` and another window
    // could take the folder.
    app.sale.folder_hold = std::move(former.folder_hold);
    recover_draft(app);
    for (SaleItem& item : former.cart.items) {
        const Id id = item.category_id.value_or(0);
        const std::string* const before = name_of_category(former.categories, id);
        const std::string* const now = name_of_category(app.sale.categories, id);
        // An id alone proves nothing after a restore: if 3 was "Blusas" and is now "Bolsas", the
        // piece loses its category. The same happens when the id is missing from either list.
        if (!before || !now || *before != *now)
            item.category_id.reset();
    }
    // `saved_draft` still holds the backup's draft, so the next `keep_draft` sees any difference
    // and stores these pieces.
    app.sale.cart = std::move(former.cart);
}

void announce_recovered_ticket(App& app)
{
    const Cart& cart = app.sale.cart;
    if (!cart.items.empty())
        set_status(app, fmt::format("Se recuperó el ticket en curso ({} piezas, {}).", count_pieces(cart.items),
                                    format_money(cart_total(cart).net)));
}

void save_undo_snapshot(App& app, std::string label)
{
    app.sale.undo_snapshot = UndoSnapshot{std::move(label), app.sale.cart};
    if (app.status) // the offer ends with it
        app.status->shown_since.reset();
}

std::string_view name_undo(const App& app)
{
    const SaleState& sale = app.sale;
    // The snapshot goes first. A ticket set aside is offered only while the cart is empty, so
    // undoing can't replace pieces already rung up.
    if (sale.undo_snapshot)
        return sale.undo_snapshot->label;
    return sale.interrupted.empty() || !sale.cart.items.empty() ? "" : "ticket en curso";
}

void apply_undo(App& app)
{
    SaleState& sale = app.sale;
    // Copied, because the name may be a view of the snapshot's label, and the snapshot is taken
    // away below.
    const std::string undone(name_undo(app));
    if (undone.empty())
        return;
    if (std::optional<UndoSnapshot> snapshot = std::exchange(sale.undo_snapshot, std::nullopt))
        sale.cart = std::move(snapshot->cart);
    else
        resume_interrupted(sale);
    // The line being renamed belonged to the cart just replaced.
    sale.renaming_line.reset();
    set_status(app, "Se deshizo: " + undone);
}

void begin_exchange(App& app, ExchangeReturn exchange)
{
    SaleState& sale = app.sale;
    // A snapshot from the earlier ticket would otherwise be offered first and put its pieces into
    // the exchange.
    sale.undo_snapshot.reset();
    // A refused or blank entry is dropped. Any other typed price is worth setting aside, even with
    // an empty cart.
    if (sale.entry_was_refused() || trim(sale.price_entry).empty())
        sale.price_entry.clear();
    if (!sale.cart.items.empty() || !sale.price_entry.empty())
        sale.interrupted.emplace_back(sale.cart, std::exchange(sale.sale_customer, std::nullopt),
                                      std::exchange(sale.price_entry, {}));
    sale.cart = {};
    sale.renaming_line.reset();
    sale.pending_exchange = std::move(exchange);
    go_to_screen(app, Screen::Cobrar);
    app.focus_price_entry = true;
    set_status(app, "Agrega lo que se lleva el cliente y cobra; el saldo a favor ya está aplicado.");
}

} // namespace tendora
