/*
 * Opens the till's database for the web side, decides who counts as an administrator and keeps the
 * process-wide data folder. Each backend owns the connection that was opened for it.
 */
#include "web_admin/backend.h"

#include "db/base/abrir.h"
#include "db/base/esquema.h"

#include <atomic>

namespace tendora {
namespace {

std::atomic<const std::filesystem::path*> data_folder; // never freed: threads may read it while the program ends

class TillBackendFactory : public web::BackendFactory {
public:
    std::int64_t schema_version() override { return tendora::schema_version; }

    BackendResult<std::unique_ptr<web::Backend>> open_backend(const std::filesystem::path& till_db) override
    {
        Db db = TRY(open_light_database(till_db));
        return std::make_unique<TillBackend>(std::move(db));
    }
};

} // namespace

std::shared_ptr<web::BackendFactory> new_backend_factory()
{
    return std::make_shared<TillBackendFactory>();
}

BackendResult<User> require_active_admin(Db& db, Id id)
{
    const auto user = TRY(find_user(db, id));
    if (!user || user->role != "admin" || !user->active)
        return web::refused(std::string(web::only_for_admins));
    return *user;
}

bool TillBackend::is_admin(Id user)
{
    // A failed lookup also gives false here, the same as a user who is missing, inactive or not an
    // administrator.
    return require_active_admin(m_db, user).has_value();
}

void record_data_folder(const std::filesystem::path& folder)
{
    auto copy = std::make_unique<const std::filesystem::path>(folder);
    // The exchange succeeds only while the pointer is null, and only then is ownership released. A
    // later call's copy is freed on return.
    if (const std::filesystem::path* none = nullptr; data_folder.compare_exchange_strong(none, copy.get()))
        (void)copy.release();
}

std::optional<std::filesystem::path> recorded_data_folder()
{
    const std::filesystem::path* folder = data_folder;
    return folder ? std::optional(*folder) : std::nullopt;
}

} // namespace tendora
