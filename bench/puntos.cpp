// How many points OpenGL paints for a picture: an old till, without a graphics
// card, pays for each. The figures are the same on every machine. They need an
// X display.
#include "bench/pantalla.h"
#include "comun/tarea.h"
#include "gui/renderer.h"

#include <GL/gl.h>
#include <GL/glext.h>
#include <GLFW/glfw3.h>

namespace tendora {

namespace {

using Window = std::unique_ptr<GLFWwindow, void (*)(GLFWwindow*)>;

/// With OpenGL, and never shown. Null without a display.
Window open_hidden_window()
{
    std::string problem;
    if (!start_glfw(problem))
        return {nullptr, glfwDestroyWindow};
    ask_for_opengl();
    glfwWindowHint(GLFW_VISIBLE, GLFW_FALSE);
    Window window(glfwCreateWindow(64, 64, "", nullptr, nullptr), glfwDestroyWindow);
    glfwMakeContextCurrent(window.get());
    return window;
}

class PointCounter {
public:
    PointCounter() { load<PFNGLGENQUERIESPROC>("glGenQueries")(1, &m_query); }

    unsigned count(const auto& paint) const
    {
        unsigned points = 0;
        m_begin(GL_SAMPLES_PASSED, m_query);
        paint();
        m_end(GL_SAMPLES_PASSED);
        m_get(m_query, GL_QUERY_RESULT, &points);
        return points;
    }

private:
    template <class F>
    static F load(const char* name)
    {
        return reinterpret_cast<F>(glfwGetProcAddress(name));
    }

    PFNGLBEGINQUERYPROC m_begin = load<PFNGLBEGINQUERYPROC>("glBeginQuery");
    PFNGLENDQUERYPROC m_end = load<PFNGLENDQUERYPROC>("glEndQuery");
    PFNGLGETQUERYOBJECTUIVPROC m_get = load<PFNGLGETQUERYOBJECTUIVPROC>("glGetQueryObjectuiv");
    unsigned m_query = 0;
};

/// `act(till, picture)` is what the user does before each picture.
void points_painted(benchmark::State& state, void (*act)(BenchTill&, int))
{
    const Window window = open_hidden_window();
    if (!window)
        return state.SkipWithError("there is no X display");
    const PointCounter counter;
    BenchTill till(Screen::Cobrar);
    Renderer renderer(till.context);
    till.draw();
    wait_for_tasks(); // the alerts are counted beside the window
    till.draw();
    renderer.show_next(false);
    double points = 0;
    for (int picture = 0; auto _ : state) {
        act(till, picture++);
        till.draw();
        points += counter.count([&] { renderer.show_next(false); });
    }
    state.counters["points"] = benchmark::Counter(points, benchmark::Counter::kAvgIterations);
}

void type_a_digit(BenchTill& till, int)
{
    till.context.push({.kind = InputEvent::Kind::character, .code = '7'});
}
BENCHMARK_CAPTURE(points_painted, letter, type_a_digit)->Iterations(6);

void point_at_another_button(BenchTill& till, int picture)
{
    const Vec navigation{106, 180};
    till.context.push({.kind = InputEvent::Kind::move, .at = navigation + Vec{0, picture % 2 * 45.f}});
}
BENCHMARK_CAPTURE(points_painted, pointer, point_at_another_button)->Iterations(6);

void show_another_screen(BenchTill& till, int picture)
{
    till.app.screen = picture % 2 ? Screen::Cobrar : Screen::Inventario;
}
BENCHMARK_CAPTURE(points_painted, screen, show_another_screen)->Iterations(6);

} // namespace

} // namespace tendora
