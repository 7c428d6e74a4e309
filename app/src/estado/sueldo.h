/// The form in which a person's wage is set, see servicios/sueldo.h.
#pragma once

#include "comun/nomina.h"
#include "db/base/tipos.h"

#include <optional>
#include <string>

namespace tendora {

struct SalaryEditor {
    Id user_id = 0;
    std::string name;
    std::string amount;
    bool per_day = false; ///< else `amount` is of a week
    std::string hours;
    std::string frequency;
    int pay_weekday = 4;
    bool imss = false;
    std::optional<Date> start;
    std::string error;
    bool open = true; ///< false once it was saved or cancelled
};

} // namespace tendora
