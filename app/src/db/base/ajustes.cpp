#include "db/base/ajustes.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"

#include <algorithm>
#include <array>
#include <cassert>

namespace tendora {

namespace {

struct Setting {
    std::string_view key;
    std::string_view default_value;
};

constexpr std::array settings{
    Setting{"business_name", "Tendora"},
    Setting{"ticket_header", ""},
    Setting{"ticket_footer", "¡Gracias por su compra!"},
    Setting{"printer", ""},
    Setting{"paper_chars", "32"},
    Setting{"print_ticket", "1"},
    Setting{"open_drawer", "1"},
    Setting{"drawer_pin", "2"},
    Setting{"layaway_days", "30"},
    Setting{"layaway_min_pct", "20"},
    Setting{"perm_discounts", "0"},
    Setting{"perm_cancel", "0"},
    Setting{"perm_reports", "0"},
    Setting{"withdraw_policy", "libre"}, // or "tope", "autorizacion"
    Setting{"withdraw_limit", "500"},    // pesos, as every amount here
    Setting{"alert_days", "3"},
    Setting{"cash_alert", "0"}, // 0: never
    Setting{"credit_days", "30"},
    Setting{"credit_warn_days", "3"},
    Setting{"auto_backup", "1"},
    Setting{"lock_minutes", "45"},
    Setting{"max_discount_pct", "10"},
    Setting{"wallet_on", "1"},
    Setting{"wallet_every", "5000"},
    Setting{"wallet_reward", "100"},
    Setting{"wallet_notify", "100"},
    Setting{"backup_dirs", ""}, // until chosen, a folder beside the data: see load_general_settings
    Setting{"tax_regime", "resico"},
    Setting{"nombres_propios", "0"},
    Setting{"respaldos_v2", ""},
    Setting{"respaldo_ultimo", ""},
    Setting{"respaldo_falla", ""},
};

std::string_view default_of(std::string_view key)
{
    const auto found = std::ranges::find(settings, key, &Setting::key);
    assert(found != settings.end());
    return found == settings.end() ? std::string_view{} : found->default_value;
}

/// The default where the text is no number, or one that nobody means: days and minutes are calculated with.
std::int64_t get_count(Db& db, std::string_view key)
{
    constexpr std::int64_t highest = 1'000'000;
    const auto stored = parse_signed_int(get_setting(db, key));
    return stored && *stored >= 0 && *stored <= highest ? *stored : parse_signed_int(default_of(key)).value();
}

std::vector<std::string> split_folders(std::string_view text)
{
    std::vector<std::string> folders;
    for (const std::string& piece : split(text, ';'))
        if (const auto folder = trim(piece); !folder.empty())
            folders.emplace_back(folder);
    return folders;
}

} // namespace

std::string get_setting(Db& db, std::string_view key, std::string_view default_value)
{
    const auto stored = db.maybe_value<std::string>("SELECT value FROM settings WHERE key=?1", key);
    return stored && *stored ? **stored : std::string(default_value);
}

std::string get_setting(Db& db, std::string_view key)
{
    return get_setting(db, key, default_of(key));
}

bool is_setting_on(Db& db, std::string_view key)
{
    return get_setting(db, key) == "1";
}

Result<void> set_setting(Db& db, std::string_view key, std::string_view value)
{
    return db.run(
        "INSERT INTO settings(key,value) VALUES(?1,?2) ON CONFLICT(key) DO UPDATE SET value=excluded.value", key,
        value);
}

Result<void> save_settings(Db& db, const User& user, const SettingPairs& pairs)
{
    TRY(require_permission(db, user, Permission::Settings));
    auto tx = TRY(Transaction::begin(db));
    std::vector<std::string> keys;
    for (const auto& [key, value] : pairs) {
        TRY(set_setting(db, key, value));
        keys.push_back(key);
    }
    TRY(write_audit(db, user.id, "configuracion", join(keys, ", ")));
    return tx.commit();
}

Result<void> set_business_name(Db& db, std::string_view name)
{
    if (TRY(count_users(db)) > 1)
        return forbidden("cambiar la configuración");
    return set_setting(db, "business_name", name);
}

bool WithdrawPolicy::allows(Cents amount) const
{
    return kind == Kind::Libre || (kind == Kind::Tope && amount <= limit);
}

WithdrawPolicy get_withdraw_policy(Db& db)
{
    const std::string policy = get_setting(db, "withdraw_policy");
    if (policy == "autorizacion")
        return {WithdrawPolicy::Kind::Autorizacion};
    if (policy == "tope")
        return {WithdrawPolicy::Kind::Tope, parse_money(get_setting(db, "withdraw_limit")).value_or(500'00)};
    return {};
}

GeneralSettings load_general_settings(Db& db, std::string_view default_backup_dir)
{
    return {
        .business_name = get_setting(db, "business_name"),
        .ticket_header = get_setting(db, "ticket_header"),
        .ticket_footer = get_setting(db, "ticket_footer"),
        .printer = get_setting(db, "printer"),
        .paper_chars = get_count(db, "paper_chars") == 48 ? 48 : 32,
        .print_ticket = is_setting_on(db, "print_ticket"),
        .open_drawer = is_setting_on(db, "open_drawer"),
        .drawer_pin = get_count(db, "drawer_pin") == 5 ? 5 : 2,
        .layaway_days = get_count(db, "layaway_days"),
        .lock_minutes = get_count(db, "lock_minutes"),
        .max_discount_pct = get_count(db, "max_discount_pct"),
        .auto_backup = is_setting_on(db, "auto_backup"),
        .backup_dirs = split_folders(get_setting(db, "backup_dirs", default_backup_dir)),
    };
}

} // namespace tendora
