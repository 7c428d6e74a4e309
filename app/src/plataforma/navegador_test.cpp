/*
 * Puts a script named xdg-open first in PATH and checks what the task makes of its ways to end.
 */
#include "comun/archivos.h"
#include "plataforma/navegador.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace tendora {
namespace {

TEST(Browser, HasOpenedWhenItsOpenerSaysSoOrStays)
{
    const TestFolder folder;
    const std::string path = std::getenv("PATH");
    ::setenv("PATH", (folder.path().string() + ":" + path).c_str(), 1);
    const auto opens = [&](const std::string& opener) {
        EXPECT_TRUE(write_file(folder / "xdg-open", "#!/bin/sh\n" + opener + "\n"));
        std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
        Task<bool> task = open_in_browser("https://wa.me/52?text=a b");
        task.wait();
        return task.poll();
    };
    // The blank shows that the address arrives as one argument.
    EXPECT_EQ(opens("[ \"$1\" = 'https://wa.me/52?text=a b' ]"), true);
    EXPECT_EQ(opens("exit 3"), false) << "no browser is installed";
    // Four seconds outlast the three that the opener is watched, so it counts as having opened.
    EXPECT_EQ(opens("exec sleep 4"), true);
    ::setenv("PATH", path.c_str(), 1);
}

} // namespace
} // namespace tendora
