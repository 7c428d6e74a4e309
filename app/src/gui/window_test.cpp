/*
 * Opens real windows and checks, from inside the draw function, that the smallest size fits on a
 * smaller monitor and that keypad presses turn into text. Both tests skip where DISPLAY is unset.
 * Each has to call `close` from its draw function, because `run` goes on until the window closes
 * and the checks come after it.
 */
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
        // Points times pixels per point: 1920 points on a monitor 1280 wide need a scale of 2/3 or
        // less.
        pixels = points * ui.context.fonts().scale();
        (*window)->close();
    });
    const GLFWvidmode* monitor = glfwGetVideoMode(glfwGetPrimaryMonitor());
    EXPECT_GE(points.x, smallest.x);
    EXPECT_GE(points.y, smallest.y);
    EXPECT_LE(pixels.x, static_cast<float>(monitor->width));
    EXPECT_LE(pixels.y, static_cast<float>(monitor->height));
}

TEST(Window, TheKeypadWritesWhateverNumLockSays)
{
    if (!std::getenv("DISPLAY"))
        GTEST_SKIP() << "needs an X display, such as xvfb-run gives";
    const auto window = Window::open({.title = ""});
    ASSERT_TRUE(window) << window.error().text;
    GLFWwindow* const glfw = glfwGetCurrentContext();
    // Setting a callback returns the one it replaces, so the test holds the window's own handlers
    // and real keys no longer reach them.
    const GLFWkeyfun press = glfwSetKeyCallback(glfw, nullptr);
    const GLFWcharfun write = glfwSetCharCallback(glfw, nullptr);
    std::string text;
    int pictures = 0;
    (*window)->run([&](Ui& ui) {
        text_field(ui, text, {.focus = true});
        // Sent once, after the field was drawn with the focus. The point and the 5 arrive both as
        // key and as character, yet each may be written only once; the 3 with Alt not at all.
        if (++pictures == 1) {
            press(glfw, GLFW_KEY_KP_1, 0, GLFW_PRESS, 0);
            press(glfw, GLFW_KEY_KP_1, 0, GLFW_RELEASE, 0);
            press(glfw, GLFW_KEY_KP_DECIMAL, 0, GLFW_PRESS, 0);
            write(glfw, '.'); // some systems do
            press(glfw, GLFW_KEY_KP_5, 0, GLFW_PRESS, GLFW_MOD_NUM_LOCK);
            write(glfw, '5');
            press(glfw, GLFW_KEY_KP_0, 0, GLFW_PRESS, GLFW_MOD_NUM_LOCK | GLFW_MOD_SHIFT);
            press(glfw, GLFW_KEY_KP_3, 0, GLFW_PRESS, GLFW_MOD_ALT); // a shortcut
        }
        if (!ui.context.input_waits())
            (*window)->close();
    });
    EXPECT_EQ(text, "1.50");
}

} // namespace
} // namespace tendora
