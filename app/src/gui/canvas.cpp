/*
 * Paints into a texture through a framebuffer object and copies the result into the framebuffer in
 * use. PaintOn redirects painting for as long as it lives, then copy() brings the pixels across.
 * The functions come from one table that is filled on first use, so a context must be current by
 * then. When the set-up fails, the framebuffer stays 0, and usable() must be asked before painting
 * or copying.
 */
#include "gui/canvas.h"

#include <GL/gl.h>
#include <GL/glext.h>
#include <GLFW/glfw3.h>

namespace tendora {

namespace {

/// Newer than what every OpenGL library exports.
struct Functions {
    template <class F>
    static F load(const char* name)
    {
        return reinterpret_cast<F>(glfwGetProcAddress(name));
    }

    PFNGLGENFRAMEBUFFERSPROC generate = load<PFNGLGENFRAMEBUFFERSPROC>("glGenFramebuffers");
    PFNGLDELETEFRAMEBUFFERSPROC remove = load<PFNGLDELETEFRAMEBUFFERSPROC>("glDeleteFramebuffers");
    PFNGLBINDFRAMEBUFFERPROC bind = load<PFNGLBINDFRAMEBUFFERPROC>("glBindFramebuffer");
    PFNGLFRAMEBUFFERTEXTURE2DPROC attach = load<PFNGLFRAMEBUFFERTEXTURE2DPROC>("glFramebufferTexture2D");
    PFNGLCHECKFRAMEBUFFERSTATUSPROC check = load<PFNGLCHECKFRAMEBUFFERSTATUSPROC>("glCheckFramebufferStatus");
    PFNGLBLITFRAMEBUFFERPROC blit = load<PFNGLBLITFRAMEBUFFERPROC>("glBlitFramebuffer");

    bool found() const { return generate && remove && bind && attach && check && blit; }
};

const Functions& gl()
{
    static const Functions functions;
    return functions;
}

unsigned current_framebuffer()
{
    int current = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &current);
    return static_cast<unsigned>(current);
}

} // namespace

Canvas::Canvas(int width, int height) : m_width(width), m_height(height)
{
    if (!gl().found())
        return;
    glGenTextures(1, &m_pixels);
    glBindTexture(GL_TEXTURE_2D, m_pixels);
    // The order of colours that windows have: copying then need not look at each pixel.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_BGRA, GL_UNSIGNED_BYTE, nullptr);
    // The default filter wants smaller copies of the picture, which are not made here, and the
    // texture would count as incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    // Bound again below, so that making a canvas amid other painting does not redirect it.
    const unsigned before = current_framebuffer();
    gl().generate(1, &m_framebuffer);
    gl().bind(GL_FRAMEBUFFER, m_framebuffer);
    gl().attach(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_pixels, 0);
    const bool complete = gl().check(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    gl().bind(GL_FRAMEBUFFER, before);
    if (!complete) {
        gl().remove(1, &m_framebuffer);
        m_framebuffer = 0;
    }
}

Canvas::~Canvas()
{
    if (m_framebuffer)
        gl().remove(1, &m_framebuffer);
    // OpenGL ignores the texture 0 that an early return of the constructor leaves.
    glDeleteTextures(1, &m_pixels);
}

void Canvas::copy() const
{
    // Only the reading side is switched, so the target stays bound for drawing. Afterwards both
    // sides are the target again.
    const unsigned current = current_framebuffer();
    gl().bind(GL_READ_FRAMEBUFFER, m_framebuffer);
    gl().blit(0, 0, m_width, m_height, 0, 0, m_width, m_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    gl().bind(GL_READ_FRAMEBUFFER, current);
}

PaintOn::PaintOn(const Canvas& canvas) : m_before(current_framebuffer())
{
    gl().bind(GL_FRAMEBUFFER, canvas.m_framebuffer);
}

PaintOn::~PaintOn()
{
    // Scopes can nest: each returns to what was current when it began.
    gl().bind(GL_FRAMEBUFFER, m_before);
}

} // namespace tendora
