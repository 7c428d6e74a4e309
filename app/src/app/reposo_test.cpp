/// Every screen comes to rest: drawn again, the same picture takes one pass. Anything else would keep the processor
/// busy, and could flicker.
#include "app/escenas.h"
#include "app/marco.h"
#include "pruebas/ventana/driver.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace tendora {
namespace {

struct Scene {
    const char* variable;
    const char* value = "1";
};

/// Each is staged upon those before it, in one shop; the last ones cover everything else.
constexpr Scene scenes[] = {
    {"TENDORA_PANTALLA", "cobrar"},
    {"TENDORA_PANTALLA", "avisos"},
    {"TENDORA_PANTALLA", "tickets"},
    {"TENDORA_PANTALLA", "apartados"},
    {"TENDORA_PANTALLA", "créditos"},
    {"TENDORA_PANTALLA", "clientes"},
    {"TENDORA_PANTALLA", "inventario"},
    {"TENDORA_PANTALLA", "reportes"},
    {"TENDORA_PANTALLA", "pagos"},
    {"TENDORA_PANTALLA", "usuarios"},
    {"TENDORA_PANTALLA", "configuración"},
    {"TENDORA_PANTALLA", "papelera"},
    {"TENDORA_PANTALLA", "caja"},
    {"TENDORA_CONTANDO"},
    {"TENDORA_NOCUADRA"},
    {"TENDORA_NOCUADRA_PERMISO"},
    {"TENDORA_CALCULADORA"},
    {"TENDORA_PERMISO"},
    {"TENDORA_WHATSAPP"},
    {"TENDORA_PANTALLA", "retiro"},
    {"TENDORA_PANTALLA", "ingreso"},
    {"TENDORA_CORTE"},
    {"TENDORA_CAJON"},
    {"TENDORA_FONDO"},
    {"TENDORA_PANTALLA", "bloqueo"},
    {"TENDORA_PANTALLA", "entrar"},
    {"TENDORA_ELEGIR"},
};

TEST(EveryScreen, ComesToRest)
{
    const auto app = open_demo_shop();
    ASSERT_TRUE(app) << app.error().text;
    for (const Scene& scene : scenes) {
        SCOPED_TRACE(std::string(scene.variable) + "=" + scene.value);
        setenv(scene.variable, scene.value, 1);
        stage_screenshot_scene(**app);
        TestDriver window([&](Ui& ui) { update_app(**app, ui); });
        for (const Vec size : {Vec{1100, 680}, Vec{1248, 1031}, Vec{1366, 800}, Vec{1583, 914}, Vec{1920, 1080}}) {
            window.context().set_screen(size);
            window.picture();
            EXPECT_EQ(window.picture(), 1) << size.x << " x " << size.y;
        }
    }
    for (const Scene& scene : scenes)
        unsetenv(scene.variable);
}

} // namespace
} // namespace tendora
