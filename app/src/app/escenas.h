/// States of the program for pictures, chosen by environment variables whose names begin with TENDORA_.
#pragma once

#include "estado/app.h"

#include <memory>

namespace tendora {

/// An invented shop in memory, with an administrator logged in; a lived-in one if TENDORA_VIVIDA is set.
Result<std::unique_ptr<App>> open_demo_shop();

/// Each variable that is set stages its scene, later ones upon earlier ones.
void stage_screenshot_scene(App& app);

} // namespace tendora
