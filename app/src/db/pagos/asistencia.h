/// Who worked on which day, and the pay of those who are paid on the spot.
#pragma once

#include "comun/fechas.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct AttendanceRow {
    std::string name;
    std::string frequency_label; ///< empty without a wage
    Id user_id = 0;
    std::optional<Cents> day_pay; ///< of those paid by the day, with that day's overtime
    bool recorded = false;
    bool worked = true; ///< not yet recorded: from their first day on
    bool paid = false;  ///< on the spot, or by the day in any other way

    bool operator==(const AttendanceRow&) const = default;
};

struct AttendanceMark {
    Id user_id = 0;
    bool worked = true;
    std::optional<Cents> pay; ///< to hand over now
};

/// All active employees, and the administrators who have a wage.
Result<std::vector<AttendanceRow>> get_attendance_sheet(Db& db, std::string_view day);

/// Administrators only; returns the number of payments. Notes everybody, then pays one after another: after a
/// failure the earlier payments stay, and the same marks can be saved again. No day is paid twice.
Result<std::int64_t> mark_attendance(Db& db, const User& actor, std::string_view day,
                                     std::span<const AttendanceMark> marks, std::string_view source);

Result<bool> is_attendance_noted(Db& db, Date day); ///< of anybody

/// Of the seven days before `day`, those on which a shift was opened, closed or sold in, and nobody's attendance
/// noted; oldest first. With somebody paid by the day, of all days for which they may be owed, from the first on
/// which they are known to have been here.
Result<std::vector<Date>> list_unrecorded_shift_days(Db& db, Date day);

} // namespace tendora
