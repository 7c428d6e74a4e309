/*
 * Tests the file functions on a real temporary folder: round trips, permissions, and failures with
 * their error values. Each test gets a folder of its own from the fixture.
 */
#include "comun/archivos.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

namespace fs = std::filesystem;

class Files : public testing::Test {
protected:
    std::ptrdiff_t count_entries() const { return std::distance(fs::directory_iterator(folder), {}); }

    // Must stand before the path below, which is initialised from it.
    const TestFolder temporary;
    const fs::path folder = temporary.path();
};

// The three contents go to the same file, from long to empty, so leftovers of a longer text would
// show. The zero byte proves that length, not a terminator, decides. One entry at the end means
// that no draft remained.
TEST_F(Files, AreWrittenWholeAndReadBack)
{
    const fs::path file = folder / "año nuevo.txt";
    const std::string long_text(100'000, 'x');
    for (const std::string& content : {long_text, std::string("a\0b", 3), std::string()}) {
        ASSERT_TRUE(write_file(file, content));
        EXPECT_EQ(read_file(file).value(), content);
    }
    EXPECT_EQ(count_entries(), 1);
    EXPECT_FALSE(read_file("/proc/self/status").value().empty()) << "its size reads as 0";
}

TEST_F(Files, WithSecretsBelongToTheirOwnerAlone)
{
    // The file first exists with the wider permissions; replacing it must bring the narrow ones
    // rather than keep the old.
    const fs::path file = folder / "claves";
    ASSERT_TRUE(write_file(file, "old"));
    ASSERT_TRUE(write_file(file, "new", Access::OwnerOnly));
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(Files, FailWithTheSystemsWords)
{
    const fs::path missing = folder / "no" / "hay";
    const AppError error{AppError::Kind::File, "no existe."};
    EXPECT_EQ(read_file(missing).error(), error);
    EXPECT_EQ(write_file(missing, "x").error(), error);
    // A folder can be opened for reading, but reading its bytes fails.
    EXPECT_FALSE(read_file(folder));
    EXPECT_FALSE(is_writable_folder(missing));

    ASSERT_TRUE(create_folders(missing));
    // Creating folders that exist already counts as success.
    ASSERT_TRUE(create_folders(missing));
    EXPECT_TRUE(is_writable_folder(missing));
    EXPECT_TRUE(fs::is_empty(missing));
    EXPECT_FALSE(write_file(missing, "x")) << "a folder is in the way";
    EXPECT_FALSE(remove_file(missing));
    EXPECT_EQ(count_entries(), 1) << "nothing half written stays behind";

    const fs::path file = folder / "x";
    ASSERT_TRUE(write_file(file, "x"));
    // A file stands where a parent folder would be needed.
    EXPECT_FALSE(create_folders(file / "y"));
    EXPECT_TRUE(remove_file(file));
    EXPECT_TRUE(remove_file(file));
    EXPECT_FALSE(fs::exists(file));
}

} // namespace
} // namespace tendora
