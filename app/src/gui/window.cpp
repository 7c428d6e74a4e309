#include "gui/window.h"

#include "gui/color.h"
#include "gui/inside.h"
#include "gui/renderer.h"

#include <GLFW/glfw3.h>

#include <atomic>
#include <chrono>
#include <future>
#include <stb/stb_image.h>

namespace tendora {

namespace {

using Clock = std::chrono::steady_clock;

constexpr double longest_sleep = 3600; // seconds

std::atomic<bool> woken{false};

double seconds_since(Clock::time_point start)
{
    return std::chrono::duration<double>(Clock::now() - start).count();
}

Mods to_mods(int glfw_mods)
{
    return {.ctrl = (glfw_mods & GLFW_MOD_CONTROL) != 0,
            .shift = (glfw_mods & GLFW_MOD_SHIFT) != 0,
            .alt = (glfw_mods & GLFW_MOD_ALT) != 0};
}

float monitor_scale()
{
    float x = 1;
    float y = 1;
    if (GLFWmonitor* monitor = glfwGetPrimaryMonitor())
        glfwGetMonitorContentScale(monitor, &x, &y);
    return std::clamp(x, 1.f, 4.f);
}

void set_icon(GLFWwindow* window, std::span<const unsigned char> png)
{
    GLFWimage image{};
    int channels = 0;
    image.pixels = stbi_load_from_memory(png.data(), static_cast<int>(png.size()), &image.width, &image.height,
                                         &channels, STBI_rgb_alpha);
    if (!image.pixels)
        return; // a window without an icon is still a window
    glfwSetWindowIcon(window, 1, &image);
    stbi_image_free(image.pixels);
}

/// The library has none of its own.
GLFWcursor* create_hourglass(float scale)
{
    const int side = static_cast<int>(24 * scale);
    std::vector<Color> pixels;
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column) {
            const float x = std::abs(static_cast<float>(2 * column + 1 - side)) / (2 * scale);
            const float y = std::abs(static_cast<float>(2 * row + 1 - side)) / (2 * scale);
            const float depth = std::min(11.5f - y, std::min(2.5f + .8f * y, 8.f) - x);
            pixels.push_back(depth < 0 ? color::clear : depth < 1.2f ? color::white : color::navy);
        }
    const GLFWimage image{side, side, reinterpret_cast<unsigned char*>(pixels.data())};
    return glfwCreateCursor(&image, side / 2, side / 2);
}

Window::Inside* open_window = nullptr;

} // namespace

void wake()
{
    woken = true;
    glfwPostEmptyEvent();
}

struct Window::Inside {
    GLFWwindow* glfw = nullptr;
    GLFWcursor* hand = nullptr;
    GLFWcursor* beam = nullptr;
    GLFWcursor* hourglass = nullptr;
    std::unique_ptr<Fonts> fonts;
    std::unique_ptr<Context> context;
    std::unique_ptr<Renderer> renderer;
    std::optional<float> wanted_scale;
    bool close_asked = false;
    bool closing = false;
    bool uncovered = true; // the system wants the window drawn
    std::uint64_t shown = 0;
    Clock::time_point last_picture = Clock::now();

    ~Inside();
    void listen();
    void push(InputEvent event) { context->push(std::move(event)); }
    Vec to_points(double x, double y) const;
    void change_scale(float scale);
    void fit_to_window();
    bool wait();
    void show();
    void set_cursor();
};

void show_wait_cursor()
{
    if (open_window)
        glfwSetCursor(open_window->glfw, open_window->hourglass);
}

Window::Inside::~Inside()
{
    open_window = nullptr;
    renderer.reset();
    context.reset();
    glfwDestroyCursor(hand);
    glfwDestroyCursor(beam);
    glfwDestroyCursor(hourglass);
    glfwDestroyWindow(glfw);
}

/// GLFW counts in its own units, which are pixels on some systems and points on others.
Vec Window::Inside::to_points(double x, double y) const
{
    int width = 0;
    int height = 0;
    int pixels_wide = 0;
    int pixels_high = 0;
    glfwGetWindowSize(glfw, &width, &height);
    glfwGetFramebufferSize(glfw, &pixels_wide, &pixels_high);
    const float pixels = width > 0 ? static_cast<float>(pixels_wide) / static_cast<float>(width) : 1;
    return Vec{static_cast<float>(x), static_cast<float>(y)} * pixels / fonts->scale();
}

/// Every event goes into the context's queue at once: asked only once a picture, the keyboard would lose quick
/// taps.
void Window::Inside::listen()
{
    using Kind = InputEvent::Kind;
    glfwSetWindowUserPointer(glfw, this);
    static constexpr auto self = [](GLFWwindow* window) -> Inside& {
        return *static_cast<Inside*>(glfwGetWindowUserPointer(window));
    };
    glfwSetCursorPosCallback(glfw, [](GLFWwindow* window, double x, double y) {
        self(window).push({.kind = Kind::move, .at = self(window).to_points(x, y)});
    });
    glfwSetCursorEnterCallback(glfw, [](GLFWwindow* window, int entered) {
        if (!entered)
            self(window).push({.kind = Kind::leave});
    });
    glfwSetMouseButtonCallback(glfw, [](GLFWwindow* window, int button, int action, int) {
        self(window).push({.kind = Kind::button, .code = button, .down = action == GLFW_PRESS});
    });
    glfwSetScrollCallback(glfw, [](GLFWwindow* window, double x, double y) {
        self(window).push({.kind = Kind::wheel, .at = {static_cast<float>(x), static_cast<float>(y)}});
    });
    glfwSetKeyCallback(glfw, [](GLFWwindow* window, int key, int, int action, int mods) {
        self(window).push({.kind = Kind::key,
                           .code = key,
                           .down = action != GLFW_RELEASE,
                           .repeat = action == GLFW_REPEAT,
                           .mods = to_mods(mods)});
    });
    glfwSetCharCallback(glfw, [](GLFWwindow* window, unsigned character) {
        self(window).push({.kind = Kind::character, .code = static_cast<int>(character)});
    });
    glfwSetDropCallback(glfw, [](GLFWwindow* window, int count, const char** paths) {
        self(window).push({.kind = Kind::files, .files = {paths, paths + count}});
    });
    glfwSetWindowFocusCallback(glfw, [](GLFWwindow* window, int focused) {
        if (!focused)
            self(window).context->inside().input.held = {}; // the release of a held key goes to somebody else
    });
    glfwSetWindowRefreshCallback(glfw, [](GLFWwindow* window) { self(window).uncovered = true; });
    glfwSetFramebufferSizeCallback(glfw, [](GLFWwindow* window, int, int) { self(window).uncovered = true; });
    glfwSetWindowCloseCallback(glfw, [](GLFWwindow* window) {
        glfwSetWindowShouldClose(window, GLFW_FALSE);
        self(window).close_asked = true;
    });
    Context::Inside& in = context->inside();
    in.read_clipboard = [this] {
        const char* text = glfwGetClipboardString(glfw);
        return std::string(text ? text : "");
    };
    in.write_clipboard = [this](const std::string& text) { glfwSetClipboardString(glfw, text.c_str()); };
}

Window::Window(std::unique_ptr<Inside> inside) : m_inside(std::move(inside))
{
}
Window::~Window() = default;

Result<std::unique_ptr<Window>> Window::open(const WindowOptions& options)
{
    std::string problem;
    if (!start_glfw(problem))
        return invalid("No se pudo abrir la ventana: " + problem);
    auto inside = std::make_unique<Inside>();
    const float scale = options.scale > 0 ? options.scale : monitor_scale();
    std::future<std::unique_ptr<Fonts>> letters =
        std::async(std::launch::async, [=] { return std::make_unique<Fonts>(scale, window_font_sizes); });

    const auto pixels = [&](float points) { return static_cast<int>(points * scale); };
    ask_for_opengl();
    glfwWindowHint(GLFW_MAXIMIZED, options.maximised);
    glfwWindowHintString(GLFW_X11_CLASS_NAME, options.title.c_str());
    inside->glfw =
        glfwCreateWindow(pixels(options.size.x), pixels(options.size.y), options.title.c_str(), nullptr, nullptr);
    if (!inside->glfw) {
        const char* description = nullptr;
        glfwGetError(&description);
        return invalid(std::string("No se pudo abrir la ventana: ") + (description ? description : ""));
    }
    glfwSetWindowSizeLimits(inside->glfw, pixels(options.min_size.x), pixels(options.min_size.y), GLFW_DONT_CARE,
                            GLFW_DONT_CARE);
    if (!options.icon_png.empty())
        set_icon(inside->glfw, options.icon_png);
    inside->hand = glfwCreateStandardCursor(GLFW_HAND_CURSOR);
    inside->beam = glfwCreateStandardCursor(GLFW_IBEAM_CURSOR);
    inside->hourglass = create_hourglass(scale);
    open_window = inside.get();
    glfwMakeContextCurrent(inside->glfw);
    glfwSwapInterval(1);

    inside->fonts = letters.get();
    inside->context = std::make_unique<Context>(*inside->fonts);
    inside->renderer = std::make_unique<Renderer>(*inside->context);
    inside->listen();
    if (options.scale <= 0)
        glfwSetWindowContentScaleCallback(inside->glfw, [](GLFWwindow* window, float x, float) {
            static_cast<Inside*>(glfwGetWindowUserPointer(window))->wanted_scale = x; // moved to another monitor
        });
    return std::make_unique<Window>(std::move(inside));
}

void Window::close()
{
    m_inside->closing = true;
}

/// Between two pictures: while one is drawn, its letters are in use.
void Window::Inside::change_scale(float scale)
{
    auto other = std::make_unique<Fonts>(scale, window_font_sizes);
    renderer->set_fonts(*other);
    fonts = std::move(other);
    uncovered = true;
}

void Window::Inside::fit_to_window()
{
    int width = 0;
    int height = 0;
    glfwGetFramebufferSize(glfw, &width, &height);
    if (width > 0 && height > 0)
        context->set_screen(Vec{static_cast<float>(width), static_cast<float>(height)} / fonts->scale());
}

/// Sleeps until something happens. False: the system woke the program for nothing.
bool Window::Inside::wait()
{
    const double due = context->seconds_to_next_picture() - seconds_since(last_picture);
    if (due > 0 && !context->input_waits() && !uncovered && !woken)
        glfwWaitEventsTimeout(std::min(due, longest_sleep));
    else
        glfwPollEvents();
    const bool is_due = seconds_since(last_picture) >= context->seconds_to_next_picture();
    return woken.exchange(false) || uncovered || close_asked || is_due || context->input_waits();
}

void Window::Inside::set_cursor()
{
    const ImGuiMouseCursor cursor = ImGui::GetMouseCursor();
    glfwSetCursor(glfw, cursor == ImGuiMouseCursor_Hand        ? hand
                        : cursor == ImGuiMouseCursor_TextInput ? beam
                                                               : nullptr);
}

void Window::Inside::show()
{
    set_cursor();
    const std::uint64_t picture = renderer->fingerprint();
    if (picture == shown && !uncovered)
        return;
    shown = picture;
    uncovered = false;
    int width = 0;
    int height = 0;
    glfwGetFramebufferSize(glfw, &width, &height);
    renderer->show(width, height);
    glfwSwapBuffers(glfw);
}

void Window::run(const std::function<void(Ui&)>& draw, const std::function<bool()>& may_close)
{
    Inside& in = *m_inside;
    while (!in.closing) {
        if (!in.wait())
            continue;
        if (std::exchange(in.close_asked, false) && (!may_close || may_close()))
            break;
        if (const std::optional<float> scale = std::exchange(in.wanted_scale, std::nullopt))
            in.change_scale(*scale);
        in.fit_to_window();
        const double passed = seconds_since(in.last_picture);
        in.last_picture = Clock::now();
        in.context->picture(passed, draw);
        in.show();
    }
}

} // namespace tendora
