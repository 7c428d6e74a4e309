/// Slow work on the whole store (backups, a restore, an import): in the background, one piece at a time.
#pragma once

#include "comun/tarea.h"
#include "db/base/abrir.h"
#include "estado/app.h"
#include "gui/window.h"

#include <mutex>

namespace tendora {

namespace detail {
inline std::mutex one_at_a_time;
}

/// `work` gets a connection of its own, or the error of opening it, when its turn has come: so its copy holds all
/// that was done before it was asked for. A store in memory has only the one connection, and is worked on at once.
template <class T>
Task<T> start_in_turn(App& app, std::function<T(Result<Db*>)> work)
{
    if (const std::string file = app.db.file(); !file.empty()) {
        const auto in_turn = [file, sink = app.db.alert_sink, work] {
            const std::lock_guard turn(detail::one_at_a_time);
            Result<Db> db = open_light_database(file);
            if (!db)
                return work(std::unexpected(db.error()));
            attach_alert_sink(*db, sink);
            return work(&*db);
        };
        if (auto task = Task<T>::start(in_turn, wake, AtExit::Wait))
            return std::move(*task);
    }
    const std::lock_guard turn(detail::one_at_a_time);
    wake();
    return Task<T>::finished(work(&app.db));
}

} // namespace tendora
