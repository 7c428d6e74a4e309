/// A permission that the till has asked of the administrators' phones.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace tendora {

namespace web {
struct NoticeHub; // web/avisos/central.h
}

/// The phones show the request for as long as this lives: however a dialog ends, nobody is left asked in vain.
struct FiledRequest {
    FiledRequest(std::shared_ptr<web::NoticeHub> in, std::uint64_t request) : hub(std::move(in)), id(request) {}
    FiledRequest(const FiledRequest&) = delete;
    ~FiledRequest();

    const std::shared_ptr<web::NoticeHub> hub;
    const std::uint64_t id;
};

struct PhoneRequestState {
    std::shared_ptr<FiledRequest> filed;       ///< while it waits, and after it was granted
    std::optional<std::string> pending_action; ///< while it waits: what was asked for
    std::string message;
};

} // namespace tendora
