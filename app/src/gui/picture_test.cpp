#include "gui/picture.h"
#include "gui/ui.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <stb/stb_image.h>

namespace tendora {
namespace {

TEST(SavePicture, IsAsLargeAsItsScaleAndCrispAtTheEdges)
{
    if (!std::getenv("DISPLAY"))
        GTEST_SKIP() << "needs an X display, such as xvfb-run gives";
    const std::filesystem::path png = std::filesystem::temp_directory_path() / "tendora_picture_test.png";
    const Result<void> saved = save_picture(png, {.size = {200, 100}, .scale = 1.5f}, [](Ui& ui) {
        ui.fill({{20, 10}, {40, 30}}, color::red); // 30 to 60, and 15 to 45, in pixels
    });
    ASSERT_TRUE(saved) << saved.error().text;

    int width = 0;
    int height = 0;
    int channels = 0;
    unsigned char* pixels = stbi_load(png.c_str(), &width, &height, &channels, 3);
    ASSERT_TRUE(pixels);
    const auto pixel = [&](int x, int y) {
        const unsigned char* at = pixels + (y * width + x) * 3;
        return rgb(at[0], at[1], at[2]);
    };
    EXPECT_EQ(width, 300);
    EXPECT_EQ(height, 150);
    EXPECT_EQ(pixel(30, 15), color::red);
    EXPECT_EQ(pixel(59, 44), color::red);
    EXPECT_EQ(pixel(29, 20), color::panel);
    EXPECT_EQ(pixel(60, 20), color::panel);
    stbi_image_free(pixels);
    std::filesystem::remove(png);
}

} // namespace
} // namespace tendora
