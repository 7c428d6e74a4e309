/// How long is left until a credit or a layaway falls due, in the words of screens, receipts and notices.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct DueDateText {
    std::string due_text;      ///< "31/01/2026"; empty when the start is no date
    std::string relative_text; ///< see `describe_days_left`
    bool overdue = false;      ///< due today, or earlier
    std::int64_t days_left = 0;

    bool operator==(const DueDateText&) const = default;
};

/// Of a term of `days` from a stored day or timestamp. A start that is no date counts as today.
DueDateText describe_due_date(std::string_view start, std::int64_t days);

/// "faltan 5 días", "falta 1 día", "vence hoy", "venció hace 2 días"
std::string describe_days_left(std::int64_t days);

/// From today to a stored day or timestamp; negative once it is past.
std::optional<std::int64_t> days_until(std::string_view stored);

} // namespace tendora
