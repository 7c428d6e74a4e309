/*
 * Reads and writes the settings table and turns its texts into counts, amounts, switches and
 * policies. The typed readers go through `get_setting`, which gives the default where there is no
 * row; those for numbers fall back again where the text is unusable. A failed read is passed on as
 * an error at each step, never replaced by a default. Writes go through `set_setting`, alone or
 * within the transaction of `save_settings`.
 */
#include "db/base/ajustes.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"

#include <algorithm>
#include <filesystem>

namespace tendora {
namespace {

// Outside 0 to 1,000,000 a number is as unusable as a word: "-1" and "1000001" give the default,
// "0" stands. `get_setting_within` moves such a number to the nearest bound instead.
Result<std::int64_t> get_count_setting(Db& db, std::string_view key)
{
    constexpr std::int64_t highest = 1'000'000; // days and minutes are calculated with
    const std::string text = TRY(get_setting(db, key));
    const auto stored = parse_signed_int(text);
    return stored && *stored >= 0 && *stored <= highest ? *stored : parse_signed_int(default_setting(key)).value();
}

} // namespace

Result<std::string> get_setting(Db& db, std::string_view key, std::string_view default_value)
{
    // TRY takes out the failed read, so the optional that is left is empty only when there is no
    // such row.
    auto stored = TRY(db.maybe_value<std::string>("SELECT value FROM settings WHERE key=?1", key));
    return std::move(stored).value_or(std::string(default_value));
}

Result<std::string> get_setting(Db& db, std::string_view key)
{
    // The default folder lies beside the store: /datos/tienda.db with the default "respaldos"
    // gives /datos/respaldos. A store without a file keeps the bare default.
    if (key == "backup_dirs" && !db.file().empty())
        return get_setting(db, key,
                           std::filesystem::path(db.file()).replace_filename(default_setting(key)).string());
    return get_setting(db, key, default_setting(key));
}

YesOrNo is_setting_on(Db& db, std::string_view key)
{
    const std::string text = TRY(get_setting(db, key));
    return text == "1";
}

Result<Cents> get_money_setting(Db& db, std::string_view key)
{
    const std::string text = TRY(get_setting(db, key));
    // The argument of `value_or` is worked out even when the text is good, so every key read here
    // needs a default that parses as money.
    return parse_money(text, DecimalComma::Ignored).value_or(parse_money(default_setting(key)).value());
}

Result<std::int64_t> get_setting_within(Db& db, std::string_view key, std::int64_t lowest, std::int64_t highest)
{
    const std::string text = TRY(get_setting(db, key));
    // The default is clamped as well. Within 1 and 30, "45" gives 30; `lowest` must not exceed
    // `highest`.
    return std::clamp(parse_signed_int(text).value_or(parse_signed_int(default_setting(key)).value()), lowest,
                      highest);
}

std::vector<std::string> split_folders(std::string_view text)
{
    std::vector<std::string> folders;
    for (const std::string& piece : split(text, ';'))
        if (const auto folder = trim(piece); !folder.empty())
            folders.emplace_back(folder);
    return folders;
}

Result<void> set_setting(Db& db, std::string_view key, std::string_view value)
{
    // An equal value leaves the row untouched, so `changes()` is 0 and `save_settings` can tell
    // which keys really changed.
    return db.run(
        "INSERT INTO settings(key,value) VALUES(?1,?2) ON CONFLICT(key) DO UPDATE SET value=excluded.value"
        " WHERE value<>excluded.value",
        key, value);
}

Result<void> save_settings(Db& db, const User& user, const SettingPairs& pairs)
{
    TRY(require_permission(db, user, Permission::Settings));
    auto tx = TRY(Transaction::begin(db));
    std::vector<std::string> keys;
    for (const auto& [key, value] : pairs) {
        TRY(set_setting(db, key, value));
        // Must be asked before another statement runs, since it tells of the last one.
        if (db.changes() > 0)
            keys.push_back(key);
    }
    // Nothing was written, so the transaction can end without a commit, and no audit row is left.
    if (keys.empty())
        return {};
    // In the same transaction as the values; it names the keys but not what they were set to.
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
    // The limit itself is allowed: with 50000, a withdrawal of 50000 passes and one of 50001 does
    // not.
    return kind == Kind::Libre || (kind == Kind::Tope && amount <= limit);
}

Result<WithdrawPolicy> get_withdraw_policy(Db& db)
{
    const std::string policy = TRY(get_setting(db, "withdraw_policy"));
    if (policy == "autorizacion")
        return WithdrawPolicy{WithdrawPolicy::Kind::Autorizacion};
    // An unknown text, "Tope" with a capital included, gives `Libre`.
    if (policy != "tope")
        return WithdrawPolicy{};
    const Cents limit = TRY(get_money_setting(db, "withdraw_limit"));
    return WithdrawPolicy{WithdrawPolicy::Kind::Tope, limit};
}

Result<GeneralSettings> load_general_settings(Db& db, std::string_view default_backup_dir)
{
    // One snapshot for all reads, so a save by another program cannot leave half old and half new
    // values here.
    const auto reading = TRY(ReadTransaction::begin(db));
    GeneralSettings general;
    general.business_name = TRY(get_setting(db, "business_name"));
    general.ticket_header = TRY(get_setting(db, "ticket_header"));
    general.ticket_footer = TRY(get_setting(db, "ticket_footer"));
    general.printer = TRY(get_setting(db, "printer"));
    // Two widths only: 48 stays, and another number, such as 40, becomes 32.
    general.paper_chars = TRY(get_count_setting(db, "paper_chars")) == 48 ? 48 : 32;
    general.print_ticket = TRY(is_setting_on(db, "print_ticket"));
    general.open_drawer = TRY(is_setting_on(db, "open_drawer"));
    general.drawer_pin = TRY(get_count_setting(db, "drawer_pin")) == 5 ? 5 : 2;
    general.layaway_days = TRY(get_count_setting(db, "layaway_days"));
    general.lock_minutes = TRY(get_count_setting(db, "lock_minutes"));
    general.max_discount_pct = TRY(get_count_setting(db, "max_discount_pct"));
    general.auto_backup = TRY(is_setting_on(db, "auto_backup"));
    // With the caller's default, not the folder beside the store. A stored empty text gives no
    // folders at all.
    const std::string folders = TRY(get_setting(db, "backup_dirs", default_backup_dir));
    general.backup_dirs = split_folders(folders);
    return general;
}

} // namespace tendora
