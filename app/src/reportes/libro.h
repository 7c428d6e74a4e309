/// The report of a period as an Excel workbook of eight sheets.
#pragma once

#include "estado/app.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace tendora {

/// Asks where, and writes it in the background. `from` and `to` are stored days.
void start_report_export(App& app, const User& user, const std::string& from, const std::string& to);

/// Whoever adds up a list must know when it does not hold the whole period: "Solo los 5000 tickets más recientes de
/// estas fechas". Empty when it does.
std::string describe_limit(std::size_t rows, std::size_t limit, std::string_view what);

/// After a failed read no file is written. Returns what the user reads before the path.
Result<std::string> export_report_to_excel(Db& db, const User& user, std::string_view business_name,
                                           std::string_view from, std::string_view to,
                                           const std::filesystem::path& path);

} // namespace tendora
