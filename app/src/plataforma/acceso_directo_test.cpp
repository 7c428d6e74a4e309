/*
 * Checks the two text functions behind the shortcut, with no files or folders involved.
 */
#include "plataforma/acceso_directo.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(DesktopEntryTest, QuotesAnyPath)
{
    const std::string entry = desktop_entry("/opt/La \"Moda\" 50% \\ $1/tendora", "/datos/tendora.png");
    // A quoted argument escapes its signs, and then the whole value escapes its backslashes.
    EXPECT_TRUE(entry.contains("\nExec=\"/opt/La \\\\\"Moda\\\\\" 50%% \\\\\\\\ \\\\$1/tendora\"\n")) << entry;
    // Not a command line, so quotes, percent and dollar signs stay single and only the backslash
    // is doubled.
    EXPECT_TRUE(entry.contains("\nPath=/opt/La \"Moda\" 50% \\\\ $1\n")) << entry;
    EXPECT_TRUE(entry.contains("\nIcon=/datos/tendora.png\n"));
}

TEST(DesktopEntryTest, FindsTheDesktopUnderItsOwnName)
{
    // In turn: no settings, a folder under the home after a comment line, and an absolute path
    // without a final line break.
    EXPECT_EQ(find_desktop_folder("/home/lupita", ""), "/home/lupita/Desktop");
    EXPECT_EQ(find_desktop_folder("/home/lupita", "# carpetas\nXDG_DESKTOP_DIR=\"$HOME/Escritorio\"\n"),
              "/home/lupita/Escritorio");
    EXPECT_EQ(find_desktop_folder("/home/lupita", "XDG_DESKTOP_DIR=\"/mnt/mesa\""), "/mnt/mesa");
}

} // namespace
} // namespace tendora
