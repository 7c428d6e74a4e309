/*
 * Checks save_picture from end to end: one drawing is saved as PNG and as BMP at three quarters of
 * its size, both files are loaded again with stb_image, and the size, the edges, the thin lines
 * and the equality of the two are examined. Without a DISPLAY variable the test is skipped.
 */
#include "comun/archivos.h"
#include "gui/picture.h"
#include "gui/ui.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <stb/stb_image.h>

namespace tendora {
namespace {

TEST(SavePicture, IsAsLargeAsItsScaleCrispAtTheEdgesAndLosesNoLine)
{
    if (!std::getenv("DISPLAY"))
        GTEST_SKIP() << "needs an X display, such as xvfb-run gives";
    const std::filesystem::path png = std::filesystem::temp_directory_path() / "tendora_picture_test.png";
    const std::filesystem::path bmp = std::filesystem::path(png).replace_extension(".BMP");
    const auto draw = [](Ui& ui) {
        ui.fill({{20, 8}, {40, 28}}, color::red); // 15 to 30, and 6 to 21, in pixels
        // 20 lines, at 0 to 95 points, each .75 pixels high: one could fall between two pixel rows
        // if it were not painted a whole pixel high.
        for (float y = 0; y < 100; y += 5)
            ui.fill(Rect::at({100, y}, {40, 1}), color::navy);
    };
    for (const auto& file : {png, bmp})
        ASSERT_EQ(save_picture(file, {.size = {200, 100}, .scale = .75f}, draw), Result<void>()) << file;

    int width = 0;
    int height = 0;
    int channels = 0;
    unsigned char* pixels = stbi_load(png.c_str(), &width, &height, &channels, 3);
    ASSERT_TRUE(pixels);
    const auto pixel = [&](int x, int y) {
        const unsigned char* at = pixels + (y * width + x) * 3;
        return rgb(at[0], at[1], at[2]);
    };
    EXPECT_EQ(width, 150);
    EXPECT_EQ(height, 75);
    EXPECT_EQ(pixel(15, 6), color::red);
    EXPECT_EQ(pixel(29, 20), color::red);
    EXPECT_EQ(pixel(14, 10), color::panel);
    EXPECT_EQ(pixel(30, 10), color::panel);
    // x = 80 crosses the lines, which reach from 75 to 105 pixels.
    int lines = 0;
    for (int y = 0; y < height; ++y)
        lines += pixel(80, y) == color::navy;
    EXPECT_EQ(lines, 20);

    unsigned char* same = stbi_load(bmp.c_str(), &width, &height, &channels, 3);
    ASSERT_TRUE(same);
    EXPECT_TRUE(std::equal(pixels, pixels + width * height * 3, same));
    // stbi_load goes by the contents, so this is what shows that the capitals in ".BMP" were
    // understood.
    EXPECT_TRUE(read_file(bmp)->starts_with("BM"));
    stbi_image_free(same);
    stbi_image_free(pixels);
    std::filesystem::remove(png);
    std::filesystem::remove(bmp);
}

} // namespace
} // namespace tendora
