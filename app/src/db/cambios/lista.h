/// The change list, in which a second computer tells the till what was changed on its copy, row by row:
///
///     [{"t":"settings","a":"U","v":{"key":"alert_days","value":"3"},"w":{"key":"alert_days","value":"5"}}]
#pragma once

#include "comun/sqlite.h"

#include <map>

namespace tendora {

using RowValues = std::map<std::string, SqlValue, std::less<>>; ///< by column

template <class Values>
struct RowChange {
    std::string table;
    std::string action; ///< "I" inserted, "U" updated, "D" deleted
    std::optional<Values> before;
    std::optional<Values> after;
};

using LoggedOp = RowChange<std::string>; ///< as the copy's log holds it: each row the text of a JSON object
using Op = RowChange<RowValues>;

std::string write_change_list(std::span<const LoggedOp> log);

/// None when the text is no such list. Only the form is checked: names and actions are whatever was sent.
std::optional<std::vector<Op>> read_change_list(std::string_view text);

/// Whether a second computer may change it. Every other table is the till's alone, also one that is new.
bool is_shared_table(std::string_view table);

} // namespace tendora
