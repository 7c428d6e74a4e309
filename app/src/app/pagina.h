/// What fills the whole window while no screen is shown.
#pragma once

#include "gui/ui.h"

#include <string>
#include <string_view>

namespace tendora {

/// Everything in it is centred, below `top` points of empty space, or less where the window is too low for all.
void draw_page(Ui& ui, float top, Draw draw);

/// The program's name in large letters, and a line below it.
void page_heading(Ui& ui, float pt, std::string_view below);

/// A white card of that width.
void page_card(Ui& ui, float width, Draw draw);

/// The two parts of the key that lets a second computer through the tunnel.
void access_key_fields(Ui& ui, std::string& id, std::string& secret);

} // namespace tendora
