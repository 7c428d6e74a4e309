/*
 * Checks that the staged scenes come to rest, naming them by environment variable and, where one
 * is needed, its value.
 */
#include "pruebas/mostrador/reposo.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(FrameScenes, ComeToRest)
{
    // An entry with one string is a variable that only has to be set. TENDORA_PANTALLA also takes
    // values that stage_covers handles: "retiro" and "ingreso" open a dialog, "bloqueo" locks the
    // program and "entrar" takes the user away.
    expect_scenes_to_rest({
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
        {"TENDORA_CALCULADORA"},
        {"TENDORA_PERMISO"},
        {"TENDORA_WHATSAPP"},
        {"TENDORA_PANTALLA", "retiro"},
        {"TENDORA_PANTALLA", "ingreso"},
        {"TENDORA_CAJON"},
        {"TENDORA_ACTUALIZAR"},
        {"TENDORA_PANTALLA", "bloqueo"},
        {"TENDORA_PANTALLA", "entrar"},
        {"TENDORA_ELEGIR"},
        {"TENDORA_AVISO"},
    });
}

TEST(FrameScenes, ThoseOfASecondComputerComeToRest)
{
    expect_scenes_to_rest({{"TENDORA_CONECTADA"}, {"TENDORA_CONECTAR"}});
}

} // namespace
} // namespace tendora
