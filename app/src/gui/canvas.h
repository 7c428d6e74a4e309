/// A picture in OpenGL's memory, to paint on instead of a window. OpenGL's context must be current.
#pragma once

namespace tendora {

class Canvas {
public:
    Canvas(int width, int height);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    int width() const { return m_width; }
    int height() const { return m_height; }
    /// False where the driver has no such thing.
    bool usable() const { return m_framebuffer != 0; }
    /// Into the current framebuffer.
    void copy() const;

private:
    friend class PaintOn;

    int m_width;
    int m_height;
    unsigned m_framebuffer = 0;
    unsigned m_pixels = 0;
};

/// While the scope lasts, that canvas is the current framebuffer.
class PaintOn {
public:
    explicit PaintOn(const Canvas& canvas);
    ~PaintOn();
    PaintOn(const PaintOn&) = delete;
    PaintOn& operator=(const PaintOn&) = delete;

private:
    unsigned m_before;
};

} // namespace tendora
