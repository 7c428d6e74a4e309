/// The program's window and its event loop. Pictures are drawn only when something happened.
#pragma once

#include "comun/error.h"
#include "gui/context.h"

#include <functional>
#include <span>

namespace tendora {

struct WindowOptions {
    std::string title;
    Vec size{1366, 800}; ///< in points
    Vec min_size{1100, 680};
    bool maximised = false;
    float scale = 0; ///< pixels per point; 0: as the monitor says
    std::span<const unsigned char> icon_png{};
};

class Window {
public:
    /// Opens the window; the letters are drawn meanwhile in another thread.
    static Result<std::unique_ptr<Window>> open(const WindowOptions& options);
    ~Window();

    /// Draws until the window closes. `may_close` is asked when the user wants to close it: false keeps it open,
    /// for the program to ask back and call `close` later. What `draw` throws comes out of here; `run` may be
    /// called again.
    void run(const std::function<void(Ui&)>& draw, const std::function<bool()>& may_close = {});
    void close();

    struct Inside;
    explicit Window(std::unique_ptr<Inside> inside);

private:
    std::unique_ptr<Inside> m_inside;
};

/// Has the window draw a picture soon. Any thread may call it, at any time.
void wake();

/// For the rare picture that has to wait: the pointer is an hourglass until it is finished.
void show_wait_cursor();

} // namespace tendora
