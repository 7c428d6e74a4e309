/*
 * Holds the table of what each setting accepts and applies it to whole batches of typed pairs.
 * `check_settings` looks up the rule of each key, lets `check_value` refuse the text or bring it
 * into its stored form, and then checks the wallet settings together. The first refusal ends the
 * batch, and nothing is written here. Rules that span several keys read the batch first and the
 * store second, so a key saved alone meets the same bounds as one saved with its partner.
 */
#include "db/base/reglas_ajustes.h"

#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

using enum SettingRule::Kind;
using enum SettingRule::Editor;

// What `highest` means depends on the kind: a length in characters for names and lines, the upper
// bound for a count. Left out it is 0, so a new row of those kinds needs it, unless
// `check_settings` fills it in as it does for `credit_warn_days`.
constexpr SettingRule rules[]{
    {"business_name", Name, TillAndPhones, "Escribe el nombre del negocio.", 0, 60},
    {"ticket_header", Lines, TillAndPhones, "", 0, 400},
    {"ticket_footer", Lines, TillAndPhones, "", 0, 400},
    {"printer", Text, Till},
    {"paper_chars", Choice, Till, "Elige el ancho del papel.", 0, 0, "32 48"},
    {"print_ticket", Flag, Till},
    {"open_drawer", Flag, Till},
    {"drawer_pin", Choice, Till, "Elige el pin del cajón.", 0, 0, "2 5"},
    {"layaway_days", Count, TillAndPhones, "Días para liquidar un apartado", 0, 365},
    {"layaway_min_pct", Count, TillAndPhones, "Anticipo mínimo", 0, 100},
    {"perm_discounts", Flag, TillAndPhones},
    {"perm_cancel", Flag, TillAndPhones},
    {"perm_reports", Flag, TillAndPhones},
    {"withdraw_policy", Choice, TillAndPhones, "Elige cómo funcionan los retiros.", 0, 0,
     "libre tope autorizacion"},
    {"withdraw_limit", Amount, TillAndPhones, "Tope de retiro"},
    {"alert_days", Count, TillAndPhones, "Días de aviso de apartados", 0, 60},
    {"cash_alert", Amount, TillAndPhones, "Aviso de efectivo"},
    {"credit_days", Count, TillAndPhones, "Días de crédito", 1, 365},
    {"credit_warn_days", Count, TillAndPhones, "Días de aviso de crédito"}, // up to the days of credit
    {"auto_backup", Flag, TillAndPhones},
    {"lock_minutes", Count, TillAndPhones, "Minutos para bloquear la caja", 0, 240},
    {"max_discount_pct", Count, TillAndPhones, "Descuento máximo", 0, 100},
    {"wallet_on", Flag, TillAndPhones},
    {"wallet_every", Amount, TillAndPhones, "Monedero, cada cuánto en compras"},
    {"wallet_reward", Amount, TillAndPhones, "Monedero, cuánto se gana"},
    {"wallet_notify", Amount, TillAndPhones, "Monedero, aviso"},
    {"backup_dirs", Text, Till},
};

// Gives the number written anew, not the typed text, so " +0240 " is stored as "240".
Result<std::string> check_count(const SettingRule& rule, std::string_view text)
{
    const std::optional<std::int64_t> count = parse_signed_int(trim(text));
    if (!count || *count < rule.lowest || *count > rule.highest)
        return invalid(fmt::format("{}: escribe un número de {} a {}.", rule.label, rule.lowest, rule.highest));
    return std::to_string(*count);
}

// A comma that could pass for a decimal one is refused in new text but ignored in text equal to
// what is stored. A stored "12,50" sent back unchanged thus becomes "1250", the amount it was
// already read as, while the same text typed over another value is refused.
Result<std::string> check_amount(const SettingRule& rule, std::string_view text, std::string_view stored)
{
    const auto comma = text == stored ? DecimalComma::Ignored : DecimalComma::Refused;
    const std::optional<Cents> amount = parse_optional_money(text, comma);
    if (!amount)
        return invalid(fmt::format("{}: la cantidad no es válida.", rule.label));
    return format_cents_plain(*amount);
}

Result<std::string> check_value(const SettingRule& rule, const std::string& text, std::string_view stored)
{
    const auto longest = static_cast<std::size_t>(rule.highest);
    switch (rule.kind) {
    case Name:
        if (trim(text).empty())
            return invalid(std::string(rule.label));
        return first_characters(trim(text), longest);
    case Lines:
        return first_characters(text, longest);
    case Flag:
        // A flag is never refused: whatever is not exactly "1" or "true" turns it off, even "sí".
        return text == "1" || text == "true" ? "1" : "0";
    case Count:
        return check_count(rule, text);
    case Amount:
        return check_amount(rule, text, stored);
    case Choice:
        // Compares whole words with exact case. A search within `choices` would let "3" or the
        // entire "32 48" pass as a paper width.
        if (std::ranges::count(split_words(rule.choices), text) == 0)
            return invalid(std::string(rule.label));
        break;
    case Text:
        break;
    }
    return text;
}

/// What the key will hold once the pairs are saved.
Result<std::string> get_coming_setting(Db& db, const SettingPairs& pairs, std::string_view key)
{
    const auto pair = std::ranges::find(pairs, key, &SettingPairs::value_type::first);
    return pair != pairs.end() ? pair->second : get_setting(db, key);
}

// Expects pairs that `check_value` has already put in stored form. Amounts taken from the store
// may still hold a comma, hence the lenient parsing, and one that cannot be read counts as 0. With
// the wallet on in the store, a batch of only `wallet_reward` "0" is refused; with `wallet_on` "0"
// beside it, it passes.
Result<void> check_wallet_rule(Db& db, const SettingPairs& pairs)
{
    const std::string on = TRY(get_coming_setting(db, pairs, "wallet_on"));
    for (const std::string_view key : {"wallet_every", "wallet_reward"}) {
        const std::string amount = TRY(get_coming_setting(db, pairs, key));
        if (on == "1" && parse_money(amount, DecimalComma::Ignored).value_or(0) <= 0)
            return invalid("Para el monedero escribe cuánto se gana y por cada cuánto en compras.");
    }
    return {};
}

} // namespace

std::span<const SettingRule> list_setting_rules()
{
    return rules;
}

// Null for an unknown key; otherwise a pointer into the constant table, valid as long as the
// program runs.
const SettingRule* find_setting_rule(std::string_view key)
{
    const SettingRule* rule = std::ranges::find(rules, key, &SettingRule::key);
    return rule == std::end(rules) ? nullptr : rule;
}

Result<SettingTexts> load_setting_texts(Db& db, std::string_view default_backup_dir)
{
    // Kept alive until the return, so that all texts come from one state of the store even if
    // another connection commits in between.
    const auto reading = TRY(ReadTransaction::begin(db));
    SettingTexts texts;
    for (const SettingRule& rule : rules) {
        std::string text = TRY(rule.key == "backup_dirs" ? get_setting(db, rule.key, default_backup_dir)
                                                         : get_setting(db, rule.key));
        texts.emplace(rule.key, std::move(text));
    }
    return texts;
}

Result<SettingPairs> check_settings(Db& db, const SettingPairs& typed)
{
    // Looked up before the loop, so the order of the pairs does not matter. With "10" typed here,
    // a `credit_warn_days` of "12" is refused as beyond 10. If this text is no number, the default
    // serves as the bound, and the batch fails anyway on `credit_days` itself.
    const std::string credit_days = TRY(get_coming_setting(db, typed, "credit_days"));
    SettingPairs checked;
    for (const auto& [key, text] : typed) {
        const SettingRule* known = find_setting_rule(key);
        if (!known)
            return invalid("Un ajuste no es válido.");
        SettingRule rule = *known;
        if (key == "credit_warn_days")
            rule.highest = parse_signed_int(trim(credit_days)).value_or(default_number("credit_days"));
        const std::string stored = TRY(get_setting(db, key));
        std::string value = TRY(check_value(rule, text, stored));
        checked.emplace_back(key, std::move(value));
    }
    TRY(check_wallet_rule(db, checked));
    if (checked.empty())
        return invalid("No cambiaste nada.");
    return checked;
}

} // namespace tendora
