/// The shop's settings: texts by key. comun/ajustes.h lists them with their defaults.
#pragma once

#include "comun/ajustes.h"
#include "comun/dinero.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tendora {

/// A missing row reads as the default, a stored empty text stays empty, and a failed read is an error.
Result<std::string> get_setting(Db& db, std::string_view key, std::string_view default_value);

// With the key's own default, also where the text is no number or amount that anybody means.
Result<std::string> get_setting(Db& db, std::string_view key);
YesOrNo is_setting_on(Db& db, std::string_view key);           ///< exactly "1"
Result<Cents> get_money_setting(Db& db, std::string_view key); ///< stored in pesos

/// A whole number, held within these bounds; the default where the text is none.
Result<std::int64_t> get_setting_within(Db& db, std::string_view key, std::int64_t lowest, std::int64_t highest);

/// The folders that a text like that of `backup_dirs` names.
std::vector<std::string> split_folders(std::string_view text);

/// In the caller's transaction, if there is one.
Result<void> set_setting(Db& db, std::string_view key, std::string_view value);

using SettingPairs = std::vector<std::pair<std::string, std::string>>;

/// Administrators only. Opens its own transaction: all keys or none.
Result<void> save_settings(Db& db, const User& user, const SettingPairs& pairs);

/// At the first start, as long as there is only one user.
Result<void> set_business_name(Db& db, std::string_view name);

struct WithdrawPolicy {
    enum class Kind { Libre, Tope, Autorizacion };
    Kind kind = Kind::Libre;
    Cents limit = 0; ///< of `Tope`

    /// Whether an employee may take out this much without an administrator.
    bool allows(Cents amount) const;

    bool operator==(const WithdrawPolicy&) const = default;
};
Result<WithdrawPolicy> get_withdraw_policy(Db& db);

/// What the whole desktop reads, loaded at start and after every change.
struct GeneralSettings {
    std::string business_name;
    std::string ticket_header;
    std::string ticket_footer;
    std::string printer;
    int paper_chars = default_number("paper_chars"); ///< 32 or 48
    bool print_ticket = default_number("print_ticket");
    bool open_drawer = default_number("open_drawer");
    int drawer_pin = default_number("drawer_pin"); ///< 2 or 5
    std::int64_t layaway_days = default_number("layaway_days");
    std::int64_t lock_minutes = default_number("lock_minutes"); ///< 0: never
    std::int64_t max_discount_pct = default_number("max_discount_pct");
    bool auto_backup = default_number("auto_backup");
    std::vector<std::string> backup_dirs;

    bool operator==(const GeneralSettings&) const = default;
};

/// `default_backup_dir` stands for `backup_dirs` while that was never chosen.
Result<GeneralSettings> load_general_settings(Db& db, std::string_view default_backup_dir);

} // namespace tendora
