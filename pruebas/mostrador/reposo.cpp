/*
 * Stages scenes one after another in a single demo shop and draws each at five window sizes. The
 * scenes' variables stay set until the end, so a later scene is staged with the earlier ones still
 * in force.
 */
#include "pruebas/mostrador/reposo.h"

#include "app/escenas.h"
#include "app/marco.h"
#include "pruebas/ventana/driver.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace tendora {

void expect_scenes_to_rest(std::initializer_list<Scene> scenes)
{
    setenv("TENDORA_VIVIDA", "1", 1);
    const auto app = open_demo_shop();
    unsetenv("TENDORA_VIVIDA");
    ASSERT_TRUE(app) << app.error().text;
    for (const Scene& scene : scenes) {
        SCOPED_TRACE(std::string(scene.variable) + "=" + scene.value);
        setenv(scene.variable, scene.value, 1);
        stage_screenshot_scene(**app);
        TestDriver window([&](Ui& ui) { update_app(**app, ui); });
        for (const Vec size : {Vec{1100, 680}, Vec{1248, 1031}, Vec{1366, 800}, Vec{1583, 914}, Vec{1920, 1080}}) {
            window.context().set_screen(size);
            // This first picture may take several passes to settle at the new size; only the next
            // is measured.
            window.picture();
            EXPECT_EQ(window.picture(), 1) << size.x << " x " << size.y;
        }
    }
    for (const Scene& scene : scenes)
        unsetenv(scene.variable);
}

} // namespace tendora
