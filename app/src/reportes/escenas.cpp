/*
 * Sets the reports tab from a wanted number, if there is one, holding anything past the last at
 * Excel.
 */
#include "servicios/escenas.h"

#include "estado/reportes.h"
#include "reportes/pantalla.h"

#include <algorithm>

namespace tendora {

void stage_reports_scenes(App& app)
{
    constexpr auto last_tab = static_cast<std::size_t>(ReportTab::Excel);
    if (const std::optional<std::size_t> tab = wanted_tab())
        app.reports.report_tab = static_cast<ReportTab>(std::min(*tab, last_tab));
}

} // namespace tendora
