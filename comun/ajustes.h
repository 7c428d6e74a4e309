/// The shop's settings, and what each one is until somebody chooses otherwise. None of these defaults is stored.
/// What only the till itself may know of a setting, web/datos/espejo takes out of a second computer's copy.
#pragma once

#include <algorithm>
#include <cassert>
#include <iterator>
#include <string_view>

namespace tendora {

struct DefaultSetting {
    std::string_view key;
    std::string_view value;
};

inline constexpr DefaultSetting default_settings[]{
    {"business_name", "Tendora"},
    {"ticket_header", ""},
    {"ticket_footer", "¡Gracias por su compra!"},
    {"printer", ""},
    {"paper_chars", "32"},
    {"print_ticket", "1"},
    {"open_drawer", "1"},
    {"drawer_pin", "2"},
    {"layaway_days", "30"},
    {"layaway_min_pct", "20"},
    {"perm_discounts", "0"},
    {"perm_cancel", "0"},
    {"perm_reports", "0"},
    {"withdraw_policy", "libre"}, // or "tope", "autorizacion"
    {"withdraw_limit", "500"},    // pesos, as every amount here
    {"alert_days", "3"},
    {"cash_alert", "0"}, // 0: never
    {"credit_days", "30"},
    {"credit_warn_days", "3"},
    {"auto_backup", "1"},
    {"lock_minutes", "45"}, // 0: never
    {"max_discount_pct", "10"},
    {"wallet_on", "1"},
    {"wallet_every", "5000"},
    {"wallet_reward", "100"},
    {"wallet_notify", "100"},
    {"backup_dirs", "respaldos"}, // beside the store's file
    {"tax_regime", "resico"},
    {"nombres_propios", "0"},
    {"respaldos_v2", ""},
    {"respaldos_propios", ""},
    {"respaldo_ultimo", ""},
    {"respaldo_falla", ""},
};

/// Of a key that the list holds.
constexpr std::string_view default_setting(std::string_view key)
{
    const auto* const found = std::ranges::find(default_settings, key, &DefaultSetting::key);
    assert(found != std::end(default_settings));
    return found == std::end(default_settings) ? std::string_view() : found->value;
}

/// The same for a key that holds a whole number, or a switch's 1 or 0.
consteval int default_number(std::string_view key)
{
    int number = 0;
    for (const char digit : default_setting(key))
        number = 10 * number + (digit - '0');
    return number;
}

} // namespace tendora
