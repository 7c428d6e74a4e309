/// What is typed or scanned for the ticket reaches the ticket, whatever lies over the screen "Cobrar"; or the
/// program says that it didn't.
#pragma once

#include "db/inventario/inventario.h"
#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// For each window that only tells something, or asks what a click or a key answers: whoever types over it is at
/// the next garment. On "Cobrar" the text goes to "Precio libre", a category's key to its tile; function keys count
/// everywhere; and all such windows make way. Call it inside of the window; returns whether that happened, and the
/// window has to close.
bool sells_on(App& app, Ui& ui);

/// The screen rings the code up next, as if it had been scanned into "Precio libre".
void ring_up_scanned(App& app, std::string code);

/// Call it after a field for words, with what that held before: a garment's code that was scanned behind a
/// half-typed text is taken off again and rung up.
void catch_garment(App& app, Ui& ui, const Response& field, std::string_view before, std::string& text);

/// "Precio libre" lets only some signs through, so a code such as "AB/12" arrives there without the others.
/// What could then be a price is none.
bool has_code(const Category& category, std::string_view text);

/// Whether it is some category's code, also of one that is switched off, or too many digits for anything else.
bool is_garment_code(App& app, std::string_view text);

/// In each pass, before anything is drawn: a code scanned into an amount over "Cobrar" is none.
void watch_for_garments(App& app, Context& context);

/// At the end of a window with amounts: that this has happened, or a category's key was pressed, or else the
/// window's own error.
inline constexpr std::string_view not_on_ticket = "Esa prenda no está en el ticket. Regresa (Esc) y escanéala.";
void window_error(Ui& ui, std::string_view error, std::string_view garment = not_on_ticket);

/// Whether a window that opens by itself would take what is typed for a ticket or for another window.
bool keyboard_is_needed(App& app);

} // namespace tendora
