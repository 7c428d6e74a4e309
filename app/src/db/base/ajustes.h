/// The shop's settings: texts by key. None of the defaults is stored; the one list of them heads ajustes.cpp.
#pragma once

#include "comun/dinero.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tendora {

/// A missing row reads as the default, a stored empty text stays empty, and a failed read is an error.
Result<std::string> get_setting(Db& db, std::string_view key, std::string_view default_value);

// With the key's own default, also where the text is no number or amount that anybody means.
Result<std::string> get_setting(Db& db, std::string_view key);
YesOrNo is_setting_on(Db& db, std::string_view key);                  ///< exactly "1"
Result<std::int64_t> get_count_setting(Db& db, std::string_view key); ///< days, minutes, percent: 0 to 1,000,000
Result<Cents> get_money_setting(Db& db, std::string_view key);        ///< stored in pesos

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
    int paper_chars = 32; ///< 32 or 48
    bool print_ticket = true;
    bool open_drawer = true;
    int drawer_pin = 2; ///< 2 or 5
    std::int64_t layaway_days = 30;
    std::int64_t lock_minutes = 45; ///< 0: never
    std::int64_t max_discount_pct = 10;
    bool auto_backup = true;
    std::vector<std::string> backup_dirs;

    bool operator==(const GeneralSettings&) const = default;
};

/// `default_backup_dir` stands for `backup_dirs` while that was never chosen.
Result<GeneralSettings> load_general_settings(Db& db, std::string_view default_backup_dir);

} // namespace tendora
