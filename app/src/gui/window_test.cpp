#include "gui/ui.h"
#include "gui/window.h"

#include <GLFW/glfw3.h>
#include <gtest/gtest.h>

#include <cstdlib>

namespace tendora {
namespace {

TEST(Window, ShowsItsSmallestSizeWholeOnASmallerMonitor)
{
    if (!std::getenv("DISPLAY"))
        GTEST_SKIP() << "needs an X display, such as xvfb-run gives";
    const Vec smallest{1920, 1440};
    const auto window = Window::open({.title = "", .size = {2400, 1600}, .min_size = smallest});
    ASSERT_TRUE(window) << window.error().text;
    Vec points;
    Vec pixels;
    (*window)->run([&](Ui& ui) {
        points = ui.context.screen();
        pixels = points * ui.context.fonts().scale();
        (*window)->close();
    });
    const GLFWvidmode* monitor = glfwGetVideoMode(glfwGetPrimaryMonitor());
    EXPECT_GE(points.x, smallest.x);
    EXPECT_GE(points.y, smallest.y);
    EXPECT_LE(pixels.x, static_cast<float>(monitor->width));
    EXPECT_LE(pixels.y, static_cast<float>(monitor->height));
}

} // namespace
} // namespace tendora
