/// Keys and the queue of what the user did. The window and the tests push the same events.
#pragma once

#include "gui/geometry.h"

#include <cstdint>
#include <string>
#include <vector>

namespace tendora {

/// Letters and digits have the code of their capital: `Key('S')`.
enum class Key : int {
    none = 0,
    space = 32,
    esc = 256,
    enter = 257, ///< the keypad's Enter too
    tab = 258,
    backspace = 259,
    insert = 260,
    del = 261,
    right = 262,
    left = 263,
    down = 264,
    up = 265,
    page_up = 266,
    page_down = 267,
    home = 268,
    end = 269,
    f1 = 290,
    f2,
    f3,
    f4,
    f5,
    f6,
    f7,
    f8,
    f9,
    f10,
    f11,
    f12,
};

struct Mods {
    bool ctrl = false;
    bool shift = false;
    bool alt = false;
};

struct InputEvent {
    enum class Kind : std::uint8_t { move, leave, button, wheel, character, key, files };

    Kind kind = Kind::move;
    Vec at{};                         ///< move: where; wheel: steps
    int code = 0;                     ///< button: 0 is the left one; character: code point; key: as in Key
    bool down = false;                ///< button, key
    bool repeat = false;              ///< key held down
    Mods mods{};                      ///< key
    std::vector<std::string> files{}; ///< paths that were dropped
    double time = 0;                  ///< on the clock of `Context::now`; `Context::push` sets it
};

struct KeyPress {
    Key key = Key::none;
    Mods mods;
    bool repeat = false;
    bool used = false;
};

} // namespace tendora
