/*
 * Sends random input to the gallery and compares two canvases after each step: one where only the
 * changes are painted, and one painted whole. They have to agree in every pixel, at two font
 * scales, with and without a dialog on top.
 */
#include "gui/layers.h"
#include "gui/renderer.h"
#include "pruebas/ventana/driver.h"
#include "widgets/galeria.h"

#include <GL/gl.h>
#include <GLFW/glfw3.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <random>

namespace tendora {
namespace {

/// Tries out whatever is shown.
void do_anything(TestDriver& hands, std::mt19937& chance)
{
    const auto roll = [&](std::size_t sides) { return chance() % sides; };
    const std::vector<Drawn>& shown = hands.context().drawn();
    // Something must have been drawn before, as roll(0) would divide by zero. The point is copied,
    // so it stays valid when the input leads to a new drawing.
    const Vec at = shown[roll(shown.size())].seen.center();
    // Of eight equal chances a click has two and a mere move has two.
    switch (roll(8)) {
    case 0:
        return hands.wheel(at, roll(3) ? -1 : 1);
    case 1:
        return hands.type("a");
    case 2:
        return hands.press(Key::tab);
    case 3:
        return hands.press(Key::esc);
    case 4:
    case 5:
        return hands.click(at);
    default:
        return hands.move(at);
    }
}

std::vector<std::uint32_t> pixels_of(const Canvas& canvas, const auto& paint)
{
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(canvas.width() * canvas.height()));
    // Has to live until the pixels are read, so that they come from this canvas.
    const PaintOn here(canvas);
    paint();
    glReadPixels(0, 0, canvas.width(), canvas.height(), GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return pixels;
}

TEST(Gallery, LooksTheSameWhenOnlyWhatHasChangedIsPainted)
{
    std::string problem;
    if (!std::getenv("DISPLAY") || !start_glfw(problem))
        GTEST_SKIP() << "needs an X display, such as xvfb-run gives";
    // GLFW applies hints only to windows created after them.
    ask_for_opengl();
    glfwWindowHint(GLFW_VISIBLE, GLFW_FALSE);
    // Created before the fonts, the renderer and the canvases, and so destroyed after them: their
    // OpenGL context outlasts them.
    const std::unique_ptr<GLFWwindow, void (*)(GLFWwindow*)> hidden(glfwCreateWindow(64, 64, "", nullptr, nullptr),
                                                                    glfwDestroyWindow);
    ASSERT_TRUE(hidden);
    glfwMakeContextCurrent(hidden.get());

    Fonts large(1, test_font_sizes);
    Fonts small(.85f, test_font_sizes);
    Context context(large);
    Renderer renderer(context);
    Gallery gallery;
    bool asks = false;
    TestDriver hands(context, [&](Ui& ui) {
        draw_gallery(ui, gallery);
        if (asks)
            modal(ui, "¿Borrar?", 300, [&](Ui& body) { text_field(body, gallery.search, {.width = 200}); });
    });
    // Starts from the default seed, so each run takes the same steps.
    std::mt19937 chance;
    for (Fonts* const fonts : {&large, &small}) {
        renderer.set_fonts(*fonts);
        // The second round is 501 wide, which tries an odd width as well.
        const Canvas window(500 + (fonts == &small), 400);
        const Canvas whole(window.width(), window.height());
        context.set_screen(Vec{static_cast<float>(window.width()), 400} / fonts->scale());
        for (int step = 0; step < 40; ++step) {
            // The dialog is open in steps 10 to 19 and 30 to 39.
            asks = step / 10 % 2 == 1;
            do_anything(hands, chance);
            // `window` lives through all 40 steps, so whatever show_next leaves alone must still
            // be right from earlier ones.
            ASSERT_TRUE(pixels_of(window, [&] { renderer.show_next(true); }) ==
                        pixels_of(whole, [&] { renderer.show(); }))
                << "scale " << fonts->scale() << ", step " << step;
        }
    }
}

} // namespace
} // namespace tendora
