/*
 * Builds a home folder with files to find and files to ignore, then compares the whole result.
 */
#include "comun/archivos.h"
#include "db/importar/buscar.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(ImportFiles, AreFoundInTheUsualFoldersOnly)
{
    const TestFolder home;
    // Listed in path order, because the result is compared as it comes.
    const std::vector<std::filesystem::path> wanted = {
        home / "Descargas/OlmedaRespaldos/enero.OLM", home / "Descargas/precios.csv",
        home / "Desktop/Clientes.XLSX", home / "OlmedaRespaldos/a.olm", home / "OneDrive/Documentos/Clientes.ods"};
    std::vector files = wanted;
    // Wrong or absent extensions, a folder too deep, and the home folder itself, which is not
    // searched.
    for (const char* name : {"Desktop/a.xls.bak", "Desktop/.csv", "Desktop/csv", "Desktop/viejo/a.csv", "a.csv"})
        files.push_back(home / name);
    for (const auto& file : files)
        ASSERT_TRUE(create_folders(file.parent_path()) && write_file(file, ""));

    EXPECT_EQ(find_import_files(home.path(), home.path()), wanted);
    // With a home that does not exist, only the backup folder under the disk root is left.
    EXPECT_EQ(find_import_files(home / "nadie", home.path()), std::vector{wanted[3]});
    EXPECT_TRUE(find_import_files(std::nullopt, home.path()).empty());
}

} // namespace
} // namespace tendora
