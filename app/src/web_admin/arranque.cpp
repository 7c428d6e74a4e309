/*
 * Creates the notice hub and records the data folder before trying the web folder, so a failure
 * there leaves part.thread null but the hub usable.
 */
#include "web_admin/arranque.h"

#include "comun/archivos.h"
#include "web_admin/backend.h"

namespace tendora {

WebPart start_web_part(const std::filesystem::path& data_dir, const std::filesystem::path& till_db)
{
    WebPart part{.hub = web::new_notice_hub()};
    record_data_folder(data_dir);
    if (const std::filesystem::path folder = data_dir / "web"; create_folders(folder))
        part.thread = web::launch_web_thread({folder, till_db, new_backend_factory(), part.hub});
    return part;
}

} // namespace tendora
