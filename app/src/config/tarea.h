/// Asking the world outside, which may take a moment.
#pragma once

#include "comun/tarea.h"
#include "estado/app.h"
#include "gui/window.h"

namespace tendora {

/// In the background, but for a picture of an invented shop, which waits for nothing.
template <class T>
Task<T> start_asking(const App& app, std::function<T()> ask)
{
    if (app.mode != Mode::Screenshot)
        if (auto task = Task<T>::start(ask, wake))
            return std::move(*task);
    return Task<T>::finished(ask());
}

} // namespace tendora
