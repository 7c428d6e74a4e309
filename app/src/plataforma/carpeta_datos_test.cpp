/*
 * Checks which of two folders is picked for the data, on real folders. Each test shapes the disk
 * below its own test folder, calls choose(), and looks at the path returned or at the folder
 * created.
 */
#include "comun/archivos.h"
#include "plataforma/carpeta_datos.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>

#include <csignal>
#include <stdlib.h>
#include <sys/resource.h>

namespace tendora {
namespace {

class DataFolderTest : public testing::Test {
protected:
    std::filesystem::path choose() const { return choose_data_dir(root / "datos", root / "own" / "Tendora"); }

    const TestFolder folder;
    const std::filesystem::path root = folder.path();
};

TEST_F(DataFolderTest, LiesBesideTheProgramWhereThatCanBeWritten)
{
    EXPECT_EQ(choose(), root / "datos");
    EXPECT_TRUE(std::filesystem::is_directory(root / "datos"));
}

TEST_F(DataFolderTest, IsTheUsersOwnWhereTheProgramsCannotBeWritten)
{
    // A plain file of that name stops the folder from being created, even for root.
    ASSERT_TRUE(write_file(root / "datos", "a file is in the way"));
    EXPECT_EQ(choose(), root / "own" / "Tendora");
    EXPECT_TRUE(std::filesystem::is_directory(root / "own" / "Tendora"));
}

TEST_F(DataFolderTest, WhatCannotBeLookedAtMayBeTheShops)
{
    // The link's relative target is its own name, so following it loops and fails with an error
    // other than "not found".
    std::filesystem::create_directory_symlink("datos", root / "datos"); // looking fails, as without permission
    EXPECT_EQ(choose(), root / "datos");
}

/// Every write fails while it lives, as on a full disk.
class FullDisk {
public:
    FullDisk()
    {
        ::getrlimit(RLIMIT_FSIZE, &m_before);
        rlimit none = m_before;
        none.rlim_cur = 0;
        ::setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk()
    {
        ::setrlimit(RLIMIT_FSIZE, &m_before);
        ::signal(SIGXFSZ, m_signal);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    rlimit m_before{};
    // Runs before the constructor's body, so the signal, which would end the process, is ignored
    // before the limit falls.
    sighandler_t m_signal = ::signal(SIGXFSZ, SIG_IGN);
};

TEST_F(DataFolderTest, IsFoundAgainOnAFullDisk)
{
    ASSERT_TRUE(create_folders(root / "datos"));
    {
        const FullDisk disk;
        EXPECT_EQ(choose(), root / "own" / "Tendora");
    }
    // With the marker inside, the folder is the shop's and is kept though nothing can be written.
    ASSERT_TRUE(write_file(root / "datos" / till_marker, "caja"));
    const FullDisk disk;
    EXPECT_EQ(choose(), root / "datos");
}

} // namespace
} // namespace tendora
