/// Hands finished pictures to OpenGL, whose context must be current.
#pragma once

#include "gui/context.h"

#include <string>

namespace tendora {

class Renderer {
public:
    explicit Renderer(Context& context);
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    /// Draws the last picture into the current framebuffer, which is that many pixels large.
    void show(int width, int height);
    /// A number that changes with what the last picture shows.
    std::uint64_t fingerprint() const;
    /// Changes the letters for others, baked at another scale.
    void set_fonts(Fonts& fonts);

private:
    void upload_letters();

    Context& m_context;
    unsigned m_letters = 0; ///< their texture
};

/// Starts GLFW once for the process. False, and why, when there is no display.
bool start_glfw(std::string& problem);

/// Asks for the OpenGL that `Renderer` needs, for the window that is created next.
void ask_for_opengl();

} // namespace tendora
