/// The web part's life: its thread starts the server, and starts it again when it has stopped.
#pragma once

#include "comun/tarea.h"
#include "web/avisos/estado.h"

namespace tendora::web {

struct WebSetup {
    std::filesystem::path folder;
    std::filesystem::path till_db;
    std::shared_ptr<BackendFactory> backends;
    std::shared_ptr<NoticeHub> hub;
    std::chrono::milliseconds tick{1000}; ///< after a failure, the next try comes 60 of them later
};

/// Dropping it stops the web part for good, and waits until the port is free.
class WebThread {
public:
    WebThread(std::shared_ptr<NoticeHub> hub, Task<bool> task) : m_hub(std::move(hub)), m_task(std::move(task)) {}
    WebThread(const WebThread&) = delete;
    WebThread& operator=(const WebThread&) = delete;
    ~WebThread();

private:
    std::shared_ptr<NoticeHub> m_hub;
    Task<bool> m_task;
};

/// Returns at once. Null when no thread could be had; how the server fares, the hub tells.
std::unique_ptr<WebThread> launch_web_thread(WebSetup setup);

} // namespace tendora::web
