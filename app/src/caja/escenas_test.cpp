/*
 * Runs the cash scenes through a shared helper that expects each of them to come to rest.
 */
#include "pruebas/mostrador/reposo.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(CashScenes, ComeToRest)
{
    expect_scenes_to_rest({
        {"TENDORA_PANTALLA", "caja"},
        {"TENDORA_CONTANDO"},
        {"TENDORA_NOCUADRA"},
        {"TENDORA_NOCUADRA_PERMISO"},
        {"TENDORA_CORTE"},
        {"TENDORA_FONDO"},
    });
}

} // namespace
} // namespace tendora
