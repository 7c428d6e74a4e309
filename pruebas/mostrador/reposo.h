/// For tests: every scene comes to rest. Drawn again, the same picture takes one pass; anything else would keep the
/// processor busy, and could flicker.
#pragma once

#include <initializer_list>

namespace tendora {

struct Scene {
    const char* variable;
    const char* value = "1";
};

/// In windows of several sizes. Each scene is staged upon those before it, in one lived-in shop.
void expect_scenes_to_rest(std::initializer_list<Scene> scenes);

} // namespace tendora
