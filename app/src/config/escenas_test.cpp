#include "pruebas/mostrador/reposo.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(SettingsScenes, ComeToRest)
{
    expect_scenes_to_rest({
        {"TENDORA_PANTALLA", "configuración"},
        {"TENDORA_PAGOS"},
        {"TENDORA_PESTANA", "1"},
        {"TENDORA_PESTANA", "2"},
        {"TENDORA_PESTANA", "4"},
        {"TENDORA_PESTANA", "5"},
        {"TENDORA_PESTANA", "6"},
        {"TENDORA_PESTANA", "3"},
        {"TENDORA_SUELDO"},
    });
}

} // namespace
} // namespace tendora
