/// Pictures of screens as PNG or BMP files, drawn without showing a window (an X display is needed, Xvfb will do).
#pragma once

#include "comun/error.h"
#include "gui/context.h"

#include <filesystem>
#include <functional>

namespace tendora {

bool is_picture_file(const std::filesystem::path& path); ///< by its extension, in any case

struct PictureOptions {
    Vec size{1366, 800}; ///< in points
    float scale = 1;     ///< pixels per point
};

/// Draws with OpenGL into memory. One for many pictures: the letters are drawn once.
class Camera {
public:
    static Result<std::unique_ptr<Camera>> open(const PictureOptions& options = {});
    ~Camera();

    /// Draws until nothing moves any more, and saves what is shown.
    Result<void> save(const std::filesystem::path& file, const std::function<void(Ui&)>& draw);

    struct Inside;
    explicit Camera(std::unique_ptr<Inside> inside);

private:
    std::unique_ptr<Inside> m_inside;
};

/// One picture of one screen.
Result<void> save_picture(const std::filesystem::path& file, const PictureOptions& options,
                          const std::function<void(Ui&)>& draw);

} // namespace tendora
