#include "web/base/registro.h"

#include "comun/archivos.h"
#include "comun/fechas.h"
#include "web/base/textos.h"

#include <fcntl.h>
#include <mutex>
#include <unistd.h>
#include <utility>

namespace tendora::web {
namespace {

constexpr std::string_view name_start = "tendora-web.";

struct Log {
    std::mutex mutex;
    std::filesystem::path folder;
    std::optional<std::int64_t> days_kept;
    std::optional<Date> pruned_on;
    std::function<void(std::string)> for_tests;
};

/// Never destroyed: threads may still write while the program ends.
Log& the_log()
{
    static Log& log = *new Log;
    return log;
}

std::string file_name(Date day)
{
    return fmt::format("{}{}.log", name_start, to_stored_day(day));
}

void prune(const Log& log, Date today)
{
    for (const std::string& name : list_file_names(log.folder).value_or(std::vector<std::string>())) {
        const auto day =
            parse_stored_day(std::string_view(name).substr(std::min(name_start.size(), name.size()), 10));
        if (day && name == file_name(*day) && *day <= add_days(today, -*log.days_kept))
            (void)remove_file(log.folder / name);
    }
}

void append(const std::filesystem::path& path, std::string_view line)
{
    const int file = open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0)
        return;
    [[maybe_unused]] const auto written = write(file, line.data(), line.size());
    close(file);
}

} // namespace

void init_web_logging(const std::filesystem::path& web_folder, std::optional<std::int64_t> days_kept)
{
    Log& log = the_log();
    const std::lock_guard lock(log.mutex);
    log.folder = web_folder / "registros";
    log.days_kept = days_kept;
    log.pruned_on.reset();
    (void)create_folders(log.folder);
}

void write_log(LogLevel level, std::string_view text, std::string_view target)
{
    constexpr std::string_view level_names[]{" INFO", " WARN", "ERROR"};
    std::string clean = remove_control_characters(text);

    Log& log = the_log();
    const std::lock_guard lock(log.mutex);
    if (log.for_tests)
        return log.for_tests(std::move(clean));
    if (log.folder.empty())
        return;
    const DateTime now = local_now();
    if (log.days_kept && std::exchange(log.pruned_on, now.date) != now.date)
        prune(log, now.date);
    append(log.folder / file_name(now.date),
           fmt::format("{} {:02}:{:02}:{:02} {} {}: {}\n", date_to_display(now.date), now.hour, now.minute,
                       now.second, level_names[std::to_underlying(level)], target, clean));
}

void set_log_for_tests(std::function<void(std::string)> take)
{
    Log& log = the_log();
    const std::lock_guard lock(log.mutex);
    log.for_tests = std::move(take);
}

} // namespace tendora::web
