/// Exports to Excel, one at a time: the user says where, the workbook is written in the background, and the status
/// line tells how it went, on whatever screen.
#pragma once

#include "estado/app.h"
#include "estado/exportar.h"

#include <filesystem>
#include <string>

namespace tendora {

/// What "Exportar a Excel" of the audit log does.
void start_audit_export(App& app);

/// Asks for the file, proposing that name in `reports_folder`. Nothing happens while an export is running.
void start_export(App& app, std::string name, WorkbookExport what);

bool export_is_running(const App& app); ///< its buttons are off meanwhile

void poll_export(App& app); ///< every picture

std::filesystem::path reports_folder(const App& app);

} // namespace tendora
