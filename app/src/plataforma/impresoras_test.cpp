/*
 * Checks list_printers() against a test CUPS, for queues set up out of order and after it has
 * stopped.
 */
#include "plataforma/impresoras.h"
#include "pruebas/mundo/cups.h"

namespace tendora {
namespace {

TEST(Impresoras, ListsTheQueuesWhileCupsRuns)
{
    TestCups cups({{"Tickets", "socket://127.0.0.1:9"}, {"Caja-2", "socket://127.0.0.1:9"}});
    EXPECT_EQ(list_printers(), (std::vector<std::string>{"Caja-2", "Tickets"}));

    cups.stop();
    EXPECT_FALSE(list_printers());
}

} // namespace
} // namespace tendora
