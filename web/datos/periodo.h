/// The days that an administrator chooses for a report or for the list of cancellations.
#pragma once

#include "comun/fechas.h"

namespace tendora::web {

struct ReportPeriod {
    std::string caption;
    Date start;
    Date end; ///< included
};

/// `periodo` is empty, "hoy", "ayer", "semana", "mes" or "rango"; only the last reads `desde` and `hasta`.
Result<ReportPeriod> parse_report_period(std::string_view periodo, const std::optional<std::string>& desde,
                                         const std::optional<std::string>& hasta, Date today);

} // namespace tendora::web
