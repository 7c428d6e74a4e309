/*
 * Writes each entry as one line to the file of its day, under one mutex that guards the single
 * Log. write_log does the work: it cleans the text, prunes old files on the first entry of a day,
 * and lets failed attempts through only while admit_attempt finds room. init_web_logging must come
 * first, as entries are dropped while no folder is set, unless a test takes them.
 */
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
constexpr std::string_view level_names[]{" INFO", " WARN", "ERROR"};
// This is 20: the level begins there with its own leading space, which mark_of_attempt includes.
// The format in write_log must keep to this layout, or attempts are no longer recognised.
constexpr std::size_t place_of_level = std::string_view("05/03/2026 09:07:01 ").size();
constexpr std::string_view mark_of_attempt = " WARN tendora_web: "; ///< other warnings name their subject as well
constexpr std::size_t most_attempts_a_day = 1 << 20;                ///< bytes

struct Log {
    std::mutex mutex;
    std::filesystem::path folder;
    std::optional<std::int64_t> days_kept;
    std::optional<Date> pruned_on;
    std::optional<Date> attempts_on;
    std::size_t attempts = 0; ///< bytes on that day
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
        // Spelling the name anew from its day rules out files that merely look alike. days_kept
        // must be set, which write_log checks before it calls.
        if (day && name == file_name(*day) && *day <= add_days(today, -*log.days_kept))
            (void)remove_file(log.folder / name);
    }
}

bool is_failed_attempt(std::string_view line)
{
    return line.substr(std::min(place_of_level, line.size())).starts_with(mark_of_attempt);
}

/// Of a day's file: the program may have been started again since.
std::size_t count_attempts(const std::filesystem::path& path)
{
    const std::string text = read_file(path).value_or("");
    std::size_t count = 0;
    for (std::size_t start = 0; start < text.size();) {
        // A last line without its newline is counted too, as npos is brought down to the end of
        // the text.
        const std::size_t end = std::min(text.find('\n', start), text.size() - 1) + 1;
        if (is_failed_attempt(std::string_view(text).substr(start, end - start)))
            count += end - start;
        start = end;
    }
    return count;
}

/// Whether the day still has room for it. The last one says that it is the last.
bool admit_attempt(Log& log, Date today, std::string& line)
{
    // The file is counted on the first attempt of a day or after init_web_logging; from then on
    // the number is carried along in memory.
    if (std::exchange(log.attempts_on, today) != today)
        log.attempts = count_attempts(log.folder / file_name(today));
    if (log.attempts >= most_attempts_a_day)
        return false;
    log.attempts += line.size();
    // The entry that reaches the limit is still written, with the note put before its newline.
    if (log.attempts >= most_attempts_a_day)
        line.insert(line.size() - 1, " (Hoy ya no se anotan más.)");
    return true;
}

void append(const std::filesystem::path& path, std::string_view line)
{
    const int file = open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0)
        return;
    // O_APPEND puts the line at the end, whatever has been written since the file was opened. A
    // failed write is dropped.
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
    // Both days are forgotten so that the new folder is pruned and its attempts are counted
    // afresh.
    log.pruned_on.reset();
    log.attempts_on.reset();
    (void)create_folders(log.folder);
}

void write_log(LogLevel level, std::string_view text, std::string_view target)
{
    std::string clean = remove_control_characters(text);

    Log& log = the_log();
    const std::lock_guard lock(log.mutex);
    // Runs with the mutex held, so the function must not write to the log itself: the mutex cannot
    // be taken twice.
    if (log.for_tests)
        return log.for_tests(std::move(clean));
    if (log.folder.empty())
        return;
    const DateTime now = local_now();
    if (log.days_kept && std::exchange(log.pruned_on, now.date) != now.date)
        prune(log, now.date);
    std::string line = fmt::format("{} {:02}:{:02}:{:02} {} {}: {}\n", date_to_display(now.date), now.hour,
                                   now.minute, now.second, level_names[std::to_underlying(level)], target, clean);
    if (!is_failed_attempt(line) || admit_attempt(log, now.date, line))
        append(log.folder / file_name(now.date), line);
}

void set_log_for_tests(std::function<void(std::string)> take)
{
    Log& log = the_log();
    const std::lock_guard lock(log.mutex);
    log.for_tests = std::move(take);
}

} // namespace tendora::web
