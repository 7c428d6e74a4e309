/// The letters, drawn once into one picture at every size the program uses, so that text is crisp and cheap.
#pragma once

#include <memory>
#include <span>

struct ImFont;
struct ImFontAtlas;

namespace tendora {

/// Sizes in points that the window bakes. Any other size is drawn from the next larger one.
inline constexpr int window_font_sizes[] = {13, 14, 15, 16, 17, 18, 19, 20, 22, 24, 26, 28, 30, 34, 36, 40, 48, 64};
/// Enough for tests, where nobody looks.
inline constexpr int test_font_sizes[] = {14, 17, 28};

inline constexpr int smallest_mono = 11;
inline constexpr int largest_mono = 14;

class Fonts {
public:
    /// `scale` is pixels per point. Takes some 0.1 s for the window's sizes: call it in a thread while the window
    /// opens.
    Fonts(float scale, std::span<const int> sizes);
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;

    float scale() const { return m_scale; }
    bool has_icons() const { return m_has_icons; }
    ImFont* face(float points, bool semibold) const;
    ImFont* mono_face(float points) const; ///< of the nearest size there is
    /// Height of a line, in pixels.
    float line_height(float points, bool semibold) const;
    ImFontAtlas& atlas() { return *m_atlas; }

private:
    static constexpr int largest_size = 80;

    std::unique_ptr<ImFontAtlas> m_atlas;
    ImFont* m_faces[2][largest_size + 1]{};
    ImFont* m_mono[largest_mono + 1]{};
    int m_baked[largest_size + 1]{}; ///< the size that stands in for each
    float m_scale;
    bool m_has_icons = false;
};

} // namespace tendora
