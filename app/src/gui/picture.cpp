/*
 * Draws a screen without showing it and turns it into an image file. Camera::open sets up a hidden
 * GLFW window for its OpenGL context, a canvas in the picture's size, and the fonts, context and
 * renderer; when a step it checks fails, it returns an error and Inside releases what was made so
 * far. Camera::save runs the drawing, paints it on the canvas, reads the pixels back and passes
 * them to write_picture, which encodes them in memory before the file is written.
 */
#include "gui/picture.h"

#include "comun/archivos.h"
#include "comun/texto.h"
#include "gui/inside.h"
#include "gui/renderer.h"

#include <GLFW/glfw3.h>

#include <stb/stb_image_write.h>

namespace tendora {

namespace {

constexpr double moment = .6; // seconds after which nothing moves any more
constexpr int bytes_per_pixel = 3;

// `extension` has to be given in lower case and with its dot, since the path's own is lowered
// first: "A.PNG" matches ".png".
bool has_extension(const std::filesystem::path& path, std::string_view extension)
{
    return to_ascii_lower(path.extension().string()) == extension;
}

Result<void> write_picture(const std::filesystem::path& path, int width, int height,
                           const std::vector<unsigned char>& pixels)
{
    std::string picture;
    // Appends, because the encoder may deliver its output in several pieces.
    const auto append = [](void* target, void* data, int size) {
        static_cast<std::string*>(target)->append(static_cast<const char*>(data), static_cast<std::size_t>(size));
    };
    stbi_flip_vertically_on_write(1); // OpenGL counts from the bottom
    // Whatever doesn't end in .bmp becomes PNG.
    const int written =
        has_extension(path, ".bmp")
            ? stbi_write_bmp_to_func(append, &picture, width, height, bytes_per_pixel, pixels.data())
            : stbi_write_png_to_func(append, &picture, width, height, bytes_per_pixel, pixels.data(),
                                     width * bytes_per_pixel);
    if (!written)
        return invalid("No se pudo crear la imagen.");
    return write_file(path, picture);
}

} // namespace

bool is_picture_file(const std::filesystem::path& path)
{
    return has_extension(path, ".png") || has_extension(path, ".bmp");
}

struct Camera::Inside {
    GLFWwindow* hidden = nullptr;
    std::unique_ptr<Canvas> canvas;
    std::unique_ptr<Fonts> fonts;
    std::unique_ptr<Context> context;
    std::unique_ptr<Renderer> renderer;

    // Renderer and canvas are released while their OpenGL context is current, so before the window
    // goes, and the renderer before the context it was built on. `hidden` is null when the window
    // could not be created.
    ~Inside()
    {
        if (hidden)
            glfwMakeContextCurrent(hidden);
        renderer.reset();
        context.reset();
        canvas.reset();
        if (hidden)
            glfwDestroyWindow(hidden);
    }
};

Camera::Camera(std::unique_ptr<Inside> inside) : m_inside(std::move(inside))
{
}
Camera::~Camera() = default;

Result<std::unique_ptr<Camera>> Camera::open(const PictureOptions& options)
{
    std::string problem;
    if (!start_glfw(problem))
        return invalid("No hay pantalla para dibujar la imagen: " + problem);
    auto inside = std::make_unique<Inside>();
    ask_for_opengl();
    glfwWindowHint(GLFW_VISIBLE, GLFW_FALSE);
    // Its size has no bearing on the picture, which is painted on the canvas.
    inside->hidden = glfwCreateWindow(64, 64, "", nullptr, nullptr);
    if (!inside->hidden)
        return invalid("No se pudo preparar OpenGL para dibujar la imagen.");
    glfwMakeContextCurrent(inside->hidden);

    // From points to pixels: 200 by 100 at scale .75 gives 150 by 75. The casts drop fractions.
    const Vec pixels = options.size * options.scale;
    inside->canvas = std::make_unique<Canvas>(static_cast<int>(pixels.x), static_cast<int>(pixels.y));
    if (!inside->canvas->usable())
        return invalid("No se pudo preparar OpenGL para dibujar la imagen.");

    inside->fonts = std::make_unique<Fonts>(options.scale, window_font_sizes);
    inside->context = std::make_unique<Context>(*inside->fonts);
    inside->context->set_screen(options.size);
    inside->renderer = std::make_unique<Renderer>(*inside->context);
    return std::make_unique<Camera>(std::move(inside));
}

Result<void> Camera::save(const std::filesystem::path& file, const std::function<void(Ui&)>& draw)
{
    Inside& in = *m_inside;
    in.context->picture(moment, draw);
    in.context->picture(moment, draw);
    // Another camera or window may have made its own context current since open().
    glfwMakeContextCurrent(in.hidden);
    const PaintOn canvas(*in.canvas);
    in.renderer->show();
    const int width = in.canvas->width();
    const int height = in.canvas->height();
    std::vector<unsigned char> pixels(static_cast<std::size_t>(width * height * bytes_per_pixel));
    // By default rows are padded to multiples of 4 bytes: at a width of 150, 450 bytes would
    // become 452 and overrun `pixels`.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
    return write_picture(file, width, height, pixels);
}

Result<void> save_picture(const std::filesystem::path& file, const PictureOptions& options,
                          const std::function<void(Ui&)>& draw)
{
    const std::unique_ptr<Camera> camera = TRY(Camera::open(options));
    return camera->save(file, draw);
}

} // namespace tendora
