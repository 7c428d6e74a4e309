#include "db/base/vigia.h"

#include "db/base/abrir.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <system_error>

namespace tendora {
namespace {

// It asks again and again because the file tells nothing: a commit is written some time before it can be read.
constexpr std::chrono::milliseconds between_looks(250);

Result<std::int64_t> read_data_version(Db& db)
{
    return db.value<std::int64_t>("PRAGMA data_version");
}

void watch(const std::stop_token& stop, Db db, Result<std::int64_t> seen, const std::function<void()>& changed)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any nap;
    while (!nap.wait_for(lock, stop, between_looks, [&] { return stop.stop_requested(); }))
        if (auto version = read_data_version(db); version != seen) {
            seen = std::move(version);
            changed();
        }
}

} // namespace

std::jthread watch_store(const std::filesystem::path& file, std::function<void()> changed)
{
    // Without the watch, the change is still shown with the next picture.
    auto db = open_database_for_reading(file);
    if (!db)
        return {};
    auto version = read_data_version(*db);
    try {
        return std::jthread(watch, std::move(*db), std::move(version), std::move(changed));
    } catch (const std::system_error&) {
        return {};
    }
}

} // namespace tendora
