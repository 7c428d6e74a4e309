/// The form in which a person's wage is set, see servicios/sueldo.h.
#pragma once

#include "comun/nomina.h"
#include "db/pagos/sueldos.h"

#include <optional>
#include <string>

namespace tendora {

struct SalaryEditor {
    PayProfileRow stored; ///< as last read
    std::string name;
    std::string amount;   ///< while it is the stored wage as shown, that stays to the cent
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
