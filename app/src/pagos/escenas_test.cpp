/*
 * Stages the payments scenes, with sample records, tabs, overtime form and attendance, and expects
 * them to come to rest.
 */
#include "pruebas/mostrador/reposo.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(PaymentsScenes, ComeToRest)
{
    expect_scenes_to_rest({
        {"TENDORA_PANTALLA", "pagos"},
        {"TENDORA_PAGOS"},
        {"TENDORA_PESTANA", "2"},
        {"TENDORA_PESTANA", "1"},
        {"TENDORA_EXTRA"},
        {"TENDORA_ASISTENCIA"},
    });
}

} // namespace
} // namespace tendora
