/// Hands finished pictures to OpenGL, whose context must be current.
#pragma once

#include "gui/canvas.h"
#include "gui/changes.h"
#include "gui/context.h"

#include <memory>
#include <string>

namespace tendora {

class Renderer {
public:
    explicit Renderer(Context& context);
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    /// Draws the last picture into the current framebuffer.
    void show();
    /// The same for a window that shows one picture after another: only what has changed is painted. False, and
    /// nothing happens, when nothing has, unless the window was `uncovered`.
    bool show_next(bool uncovered);
    /// Changes the letters for others, baked at another scale.
    void set_fonts(Fonts& fonts);

private:
    void upload_letters();
    void show_part(Rect part);

    Context& m_context;
    Changes m_changes;
    std::unique_ptr<Canvas> m_kept; ///< what `show_next` showed last
    unsigned m_letters = 0;         ///< their texture
};

/// Starts GLFW once for the process. False, and why, when there is no display.
bool start_glfw(std::string& problem);

/// Asks for the OpenGL that `Renderer` needs, for the window that is created next.
void ask_for_opengl();

} // namespace tendora
