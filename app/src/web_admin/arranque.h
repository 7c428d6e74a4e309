/// The till opens its door to the phones.
#pragma once

#include "web/rutas/arranque.h"

namespace tendora {

struct WebPart {
    std::shared_ptr<web::NoticeHub> hub;
    std::unique_ptr<web::WebThread> thread; ///< null when it could not start: the till goes on without it
};

WebPart start_web_part(const std::filesystem::path& data_dir, const std::filesystem::path& till_db);

} // namespace tendora
