/// What may be typed into the settings, at the till and on a phone alike. `save_settings` checks nothing: whatever
/// a person wrote goes through `check_settings` first.
#pragma once

#include "db/base/ajustes.h"

#include <map>

namespace tendora {

struct SettingRule {
    enum Kind {
        Name,   ///< trimmed, never empty, cut to `highest` characters
        Lines,  ///< cut to `highest` characters
        Text,   ///< anything
        Flag,   ///< "1" or "0"
        Count,  ///< a whole number from `lowest` to `highest`
        Amount, ///< pesos; empty is 0
        Choice, ///< one of the words of `choices`
    };
    enum Editor { Till, TillAndPhones };

    std::string_view key;
    Kind kind;
    Editor editor;
    std::string_view label{}; ///< names it in a refusal; of a name and a choice, the whole refusal
    std::int64_t lowest = 0;
    std::int64_t highest = 0;
    std::string_view choices{};
};

std::span<const SettingRule> list_setting_rules(); ///< in the order in which a whole batch is saved
const SettingRule* find_setting_rule(std::string_view key);

using SettingTexts = std::map<std::string, std::string, std::less<>>;

/// Of every key that has a rule. `default_backup_dir` is that of `load_general_settings`.
Result<SettingTexts> load_setting_texts(Db& db, std::string_view default_backup_dir);

/// The pairs as they are to be stored, or the first refusal. Where one setting bounds another, a key that is not
/// among the pairs counts as it is stored.
Result<SettingPairs> check_settings(Db& db, const SettingPairs& typed);

} // namespace tendora
