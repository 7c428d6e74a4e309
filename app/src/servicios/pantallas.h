/// What is known of each screen: its name, its icon, its key, and who may enter.
#pragma once

#include "db/usuarios/usuarios.h"
#include "estado/pantallas.h"
#include "gui/input.h"

#include <optional>
#include <span>
#include <string_view>

namespace tendora {

struct App;
class Ui;

struct ScreenRow {
    Screen screen;
    std::string_view name;
    char32_t icon;
    Key key = Key::none;
    std::optional<Permission> permission; ///< none: everybody may enter
};

std::span<const ScreenRow> list_screens(); ///< in the order of the navigation

const ScreenRow& screen_row(Screen screen);
std::string_view screen_name(Screen screen);

// F1 and F3 to F8 lead to another screen, or to a withdrawal.

Key take_function_key(Ui& ui); ///< the one that was pressed, or none
void follow_function_key(App& app, Key key);

} // namespace tendora
