/*
 * Recognises backup files by the form of their names and lists them newest first; no file is
 * opened to see what it holds. A name is stripped of its prefix and ".db", and what is left must
 * parse as a day or as a day with a time. From that come the label and the sort key, while the
 * listing adds path, place and size. The yes-or-no test uses the same recognition as the listing,
 * so the two cannot disagree about a name.
 */
#include "db/respaldos/lista.h"

#include "comun/archivos.h"
#include "comun/fechas.h"
#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>
#include <tuple>

namespace tendora {
namespace {

namespace fs = std::filesystem;

/// What stands between the prefix and ".db"; empty when the name is not of that form.
std::string_view middle_of(std::string_view name, std::string_view prefix)
{
    constexpr std::string_view extension = ".db";
    // The extension is looked for behind the prefix, so the two cannot overlap and the subtraction
    // below cannot wrap around.
    if (!name.starts_with(prefix) || !name.substr(prefix.size()).ends_with(extension))
        return {};
    return name.substr(prefix.size(), name.size() - prefix.size() - extension.size());
}

/// "2026-03-05_101500"
std::optional<DateTime> parse_file_timestamp(std::string_view text)
{
    // Ten characters of day, one underscore and six digits make 17. The empty result of middle_of
    // fails here too.
    if (text.size() != 17 || text[10] != '_')
        return std::nullopt;
    // "2026-03-05_101500" becomes "2026-03-05 10:15:00"; whether day and time are valid is left to
    // the parser.
    return parse_stored_timestamp(
        fmt::format("{} {}:{}:{}", text.substr(0, 10), text.substr(11, 2), text.substr(13, 2), text.substr(15)));
}

/// "jue 5 mar 2026"
std::string format_backup_day_label(Date date)
{
    return fmt::format("{} {} {} {}", first_characters(weekday_name(weekday(date)), 3), date.day,
                       first_characters(month_name(date.month), 3), date.year);
}

/// With its label and sort key only.
std::optional<BackupEntry> recognise_backup(std::string_view name)
{
    // "tendora_manual_2026-03-05_101500.db" begins with the daily prefix too, but
    // "manual_2026-03-05_101500" is no day, so it goes on to the kinds below. A daily name has no
    // time; end_of_day supplies its sort key.
    if (const auto day = parse_daily_backup_name(name))
        return BackupEntry{.label = format_backup_day_label(*parse_stored_day(*day)), .sort_key = end_of_day(*day)};
    constexpr std::pair<std::string_view, std::string_view> kinds[] = {
        {manual_backup_prefix, "hecho a mano"},
        {before_restore_prefix, "antes de restaurar"},
        {"antes_de_actualizar_", "antes de actualizar"},
        {other_data_prefix, "otros datos"},
    };
    for (const auto& [prefix, kind] : kinds)
        if (const auto moment = parse_file_timestamp(middle_of(name, prefix)))
            return BackupEntry{.label = fmt::format("{}, {:02}:{:02} ({})", format_backup_day_label(moment->date),
                                                    moment->hour, moment->minute, kind),
                               .sort_key = to_stored_timestamp(*moment)};
    return std::nullopt;
}

} // namespace

std::vector<BackupEntry> list_backups(std::span<const std::string> folders,
                                      const std::function<std::string(const fs::path&)>& place_of)
{
    std::vector<BackupEntry> entries;
    for (const fs::path folder : folders) {
        const std::string place = place_of(folder);
        for (const std::string& name : list_file_names(folder).value_or(std::vector<std::string>{})) {
            auto entry = recognise_backup(name);
            if (!entry)
                continue;
            // A file may vanish after its name was listed; an entry without a readable size is
            // dropped.
            std::error_code unreadable;
            entry->path = folder / name;
            entry->place = place;
            entry->size = fs::file_size(entry->path, unreadable);
            if (!unreadable)
                entries.push_back(std::move(*entry));
        }
    }
    std::ranges::sort(entries, [](const BackupEntry& a, const BackupEntry& b) {
        // The sort key has its sides swapped and so descends; equal keys are ordered by place,
        // then path, both ascending.
        return std::tie(b.sort_key, a.place, a.path) < std::tie(a.sort_key, b.place, b.path);
    });
    return entries;
}

bool is_backup_name(std::string_view name)
{
    return recognise_backup(name).has_value();
}

std::optional<std::string> parse_daily_backup_name(std::string_view name)
{
    const std::string_view middle = middle_of(name, daily_backup_prefix);
    const auto day = parse_stored_day(middle);
    // Writing the day back must give the same text, so another spelling that the parser might
    // accept is refused.
    if (!day || to_stored_day(*day) != middle)
        return std::nullopt;
    return std::string(middle);
}

std::vector<std::string> collect_folder_texts(std::span<const fs::path> folders)
{
    std::vector<std::string> texts;
    for (const fs::path& folder : folders)
        texts.push_back(to_valid_utf8(folder.string()));
    return texts;
}

bool has_folder(std::span<const std::string> folders, const fs::path& folder)
{
    // Appending an empty name gives both sides a closing slash: "/a/b" and "/a/b/" compare equal.
    // Links and ".." are not resolved.
    return std::ranges::any_of(folders, [&](const fs::path& listed) { return listed / "" == folder / ""; });
}

} // namespace tendora
