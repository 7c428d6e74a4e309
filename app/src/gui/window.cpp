#include "gui/window.h"

#include "gui/color.h"
#include "gui/inside.h"
#include "gui/renderer.h"

#include <GLFW/glfw3.h>

#include <atomic>
#include <ctime>
#include <future>
#include <stb/stb_image.h>

namespace tendora {

namespace {

/// Timers stand still while the computer sleeps. Whatever fell due meanwhile is noticed this soon after.
constexpr double longest_sleep = 5; // seconds

std::atomic<bool> woken{false};

/// Goes on while the computer sleeps, or nobody would seem to have been away for a night.
double seconds_since_boot()
{
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e9;
}

Mods to_mods(int glfw_mods)
{
    return {.ctrl = (glfw_mods & GLFW_MOD_CONTROL) != 0,
            .shift = (glfw_mods & GLFW_MOD_SHIFT) != 0,
            .alt = (glfw_mods & GLFW_MOD_ALT) != 0};
}

/// The digit or point on a key of the keypad where it counts as an arrow: without NumLock, or with Shift beside it.
/// 0: none. An amount would lose its digits unseen.
unsigned keypad_character(int key, int glfw_mods)
{
    const bool is_digit = key >= GLFW_KEY_KP_0 && key <= GLFW_KEY_KP_9;
    const bool has_num_lock = (glfw_mods & GLFW_MOD_NUM_LOCK) != 0;
    const Mods mods = to_mods(glfw_mods);
    if ((!is_digit && key != GLFW_KEY_KP_DECIMAL) || mods.ctrl || mods.alt || has_num_lock != mods.shift)
        return 0;
    return is_digit ? static_cast<unsigned>('0' + key - GLFW_KEY_KP_0) : '.';
}

float monitor_scale()
{
    float x = 1;
    float y = 1;
    if (GLFWmonitor* monitor = glfwGetPrimaryMonitor())
        glfwGetMonitorContentScale(monitor, &x, &y);
    return std::clamp(x, 1.f, 4.f);
}

Vec to_vec(int x, int y)
{
    return {static_cast<float>(x), static_cast<float>(y)};
}

/// A size or a place of the window, such as `glfwGetWindowSize` tells.
Vec ask(void (*tell)(GLFWwindow*, int*, int*), GLFWwindow* window)
{
    int x = 0;
    int y = 0;
    tell(window, &x, &y);
    return to_vec(x, y);
}

/// What the panels leave free of the monitor that holds this point, or else of the first one.
Vec work_area(Vec point)
{
    int count = 0;
    GLFWmonitor** const monitors = glfwGetMonitors(&count);
    Vec first{1e6f, 1e6f}; // without a monitor, nothing is too large
    for (int i = 0; i < count; ++i) {
        int x = 0;
        int y = 0;
        int width = 0;
        int height = 0;
        glfwGetMonitorWorkarea(monitors[i], &x, &y, &width, &height);
        if (Rect::at(to_vec(x, y), to_vec(width, height)).contains(point))
            return to_vec(width, height);
        if (i == 0 && width > 0 && height > 0)
            first = to_vec(width, height);
    }
    return first;
}

/// As large as wanted, if a window of that many points then fits into the room.
float fitting_scale(float wanted, Vec room, Vec points)
{
    constexpr float smallest = .5f; // nobody reads less
    // In steps: a border more or less shall not have all letters drawn again.
    const float fits = std::floor(std::min(room.x / points.x, room.y / points.y) * 100) / 100;
    return std::min(wanted, std::max(fits, smallest));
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
    Vec smallest;           ///< that the window may become, in points
    float system_scale = 1; ///< that the letters have wherever there is room for it
    bool moved = true;      ///< to another place, size or monitor: the scale may no longer fit
    bool close_asked = false;
    bool closing = false;
    bool uncovered = true; // the system wants the window drawn
    Vec shown_size;
    double last_picture = seconds_since_boot();
    bool asleep = false;       ///< until something happens
    unsigned keypad_wrote = 0; ///< for its last key; some systems send that character as well

    ~Inside();
    void listen();
    void push(InputEvent event)
    {
        context->push(std::move(event), asleep ? seconds_since_boot() - last_picture : 0);
    }
    Vec to_points(double x, double y) const;
    Vec room() const;
    void limit_size(float scale);
    void fit_scale();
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
    const float width = ask(glfwGetWindowSize, glfw).x;
    const float pixels = width > 0 ? ask(glfwGetFramebufferSize, glfw).x / width : 1;
    return Vec{static_cast<float>(x), static_cast<float>(y)} * pixels / fonts->scale();
}

/// Every event goes into the context's queue at once: asked only once a picture, the keyboard would lose quick
/// taps.
void Window::Inside::listen()
{
    using Kind = InputEvent::Kind;
    glfwSetWindowUserPointer(glfw, this);
    glfwSetInputMode(glfw, GLFW_LOCK_KEY_MODS, GLFW_TRUE);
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
        unsigned& written = self(window).keypad_wrote;
        written = action == GLFW_RELEASE ? 0 : keypad_character(key, mods);
        if (written)
            self(window).push({.kind = Kind::character, .code = static_cast<int>(written)});
    });
    glfwSetCharCallback(glfw, [](GLFWwindow* window, unsigned character) {
        if (std::exchange(self(window).keypad_wrote, 0) != character)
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
    glfwSetFramebufferSizeCallback(
        glfw, [](GLFWwindow* window, int, int) { self(window).uncovered = self(window).moved = true; });
    glfwSetWindowPosCallback(glfw, [](GLFWwindow* window, int, int) { self(window).moved = true; });
    glfwSetWindowMaximizeCallback(glfw, [](GLFWwindow* window, int) { self(window).moved = true; });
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
    inside->smallest = options.min_size;
    inside->system_scale = options.scale > 0 ? options.scale : monitor_scale();
    float scale = fitting_scale(inside->system_scale, work_area({}), options.min_size);
    std::future<std::unique_ptr<Fonts>> letters;
    const auto draw_letters = [&] {
        letters = std::async(std::launch::async, [=] { return std::make_unique<Fonts>(scale, window_font_sizes); });
    };
    draw_letters();

    ask_for_opengl();
    glfwWindowHint(GLFW_MAXIMIZED, options.maximised);
    glfwWindowHint(GLFW_VISIBLE, GLFW_FALSE); // until it knows its size
    glfwWindowHintString(GLFW_X11_CLASS_NAME, options.title.c_str());
    inside->glfw = glfwCreateWindow(640, 480, options.title.c_str(), nullptr, nullptr);
    if (!inside->glfw) {
        const char* description = nullptr;
        glfwGetError(&description);
        return invalid(std::string("No se pudo abrir la ventana: ") + (description ? description : ""));
    }
    const Vec room = inside->room();
    const float with_title_bar = fitting_scale(inside->system_scale, room, options.min_size);
    if (std::exchange(scale, with_title_bar) != with_title_bar)
        draw_letters();
    inside->limit_size(scale);
    const Vec size = options.size * scale;
    glfwSetWindowSize(inside->glfw, static_cast<int>(std::min(size.x, room.x)),
                      static_cast<int>(std::min(size.y, room.y)));
    glfwShowWindow(inside->glfw);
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
            Inside& in = *static_cast<Inside*>(glfwGetWindowUserPointer(window));
            in.system_scale = x;
            in.moved = true;
        });
    return std::make_unique<Window>(std::move(inside));
}

void Window::close()
{
    m_inside->closing = true;
}

/// What a window can have of its monitor without covering panels or losing its title bar.
Vec Window::Inside::room() const
{
    const Vec middle = ask(glfwGetWindowPos, glfw) + ask(glfwGetWindowSize, glfw) / 2;
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    glfwGetWindowFrameSize(glfw, &left, &top, &right, &bottom);
    return work_area(middle) - to_vec(left + right, top + bottom);
}

/// A maximised window gets no limits: they would keep it from fitting in when a panel or a smaller monitor comes.
void Window::Inside::limit_size(float scale)
{
    const bool maximised = glfwGetWindowAttrib(glfw, GLFW_MAXIMIZED) != 0;
    const Vec least = smallest * scale;
    glfwSetWindowSizeLimits(glfw, maximised ? GLFW_DONT_CARE : static_cast<int>(std::ceil(least.x)),
                            maximised ? GLFW_DONT_CARE : static_cast<int>(std::ceil(least.y)), GLFW_DONT_CARE,
                            GLFW_DONT_CARE);
}

void Window::Inside::fit_scale()
{
    const bool maximised = glfwGetWindowAttrib(glfw, GLFW_MAXIMIZED) != 0;
    const float scale = fitting_scale(system_scale, maximised ? ask(glfwGetWindowSize, glfw) : room(), smallest);
    limit_size(scale);
    if (scale != fonts->scale())
        change_scale(scale);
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
    const Vec pixels = ask(glfwGetFramebufferSize, glfw);
    if (pixels.x > 0 && pixels.y > 0)
        context->set_screen(pixels / fonts->scale());
}

/// Sleeps until something happens. False: the system woke the program for nothing.
bool Window::Inside::wait()
{
    glfwPollEvents(); // what happened while the last picture was drawn; the system doesn't say when
    const double due = last_picture + context->seconds_to_next_picture() - seconds_since_boot();
    asleep = due > 0 && !context->input_waits() && !uncovered && !woken && !moved && !close_asked;
    if (asleep)
        glfwWaitEventsTimeout(std::min(due, longest_sleep));
    asleep = false;
    if (std::exchange(moved, false))
        fit_scale();
    const bool is_due = seconds_since_boot() - last_picture >= context->seconds_to_next_picture();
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
    if (!renderer->show_next(uncovered))
        return;
    const Vec size = ask(glfwGetFramebufferSize, glfw);
    // The system may still have cut the first picture of a new size for the old one.
    uncovered = std::exchange(shown_size, size) != size;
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
        in.fit_to_window();
        const double passed = seconds_since_boot() - in.last_picture;
        in.last_picture += passed;
        in.context->picture(passed, draw);
        in.show();
    }
}

} // namespace tendora
