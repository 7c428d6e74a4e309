/*
 * Gives the reports screen the tab numbers 1 to 7, and 99 for one far beyond them, and expects its
 * scenes to come to rest.
 */
#include "pruebas/mostrador/reposo.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(EscenasDeReportes, EveryTabComesToRest)
{
    constexpr const char* tab = "TENDORA_PESTANA";
    expect_scenes_to_rest({{"TENDORA_PANTALLA", "reportes"},
                           {tab, "1"},
                           {tab, "2"},
                           {tab, "3"},
                           {tab, "4"},
                           {tab, "5"},
                           {tab, "6"},
                           {tab, "7"},
                           {tab, "99"}});
}

} // namespace
} // namespace tendora
