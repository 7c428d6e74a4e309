/// The event streams of the open pages: "cambio" and "problema" for the till's data, "nota", and "salir".
#pragma once

#include "web/avisos/estado.h"
#include "web/servidor/http.h"

namespace tendora::web {

class LivePages : public std::enable_shared_from_this<LivePages> {
public:
    static std::shared_ptr<LivePages> watch(std::shared_ptr<WebState> state);

    /// The page is told at once how the till's data stands.
    void add(std::string token, std::shared_ptr<Stream> stream);

    /// Once a second: ends the streams whose session is gone, and keeps the quiet ones alive.
    void tick();

private:
    struct Page {
        std::string token;
        std::shared_ptr<Stream> stream;
        Instant last_sent;
    };

    void send(Page& page, std::string text);
    void send_to_all(const std::string& event);

    std::shared_ptr<WebState> m_state;
    std::mutex m_mutex;
    std::string m_status_event;
    std::vector<Page> m_pages;
};

} // namespace tendora::web
