/// Reads that screens may repeat in every picture: remembered until the data, the day or the question changes.
///
///     const auto& categories = remembered(db, list_categories, true);
#pragma once

#include "comun/fechas.h"
#include "db/db.h"

#include <any>
#include <cstdint>
#include <map>
#include <string>
#include <tuple>
#include <type_traits>
#include <unordered_map>

namespace tendora {

class Memory {
public:
    /// Called once a picture: finds out whether another connection has changed the store, or the day has.
    void start_picture(Db& db);

    /// Forgets everything: the store behind the handle was swapped or restored.
    void forget();

    /// What the next writes change is of no interest to any screen (the saved ticket in progress).
    void ignore_changes(std::int64_t count) { m_ignored_changes += count; }

private:
    template <class R, class... Asked, class... Question>
    friend const R& remembered(Db& db, R (*read)(Db&, Asked...), const Question&... question);

    /// Drops what was read before the last change.
    void refresh(Db& db);

    std::int64_t m_data_version = -1;
    std::int64_t m_own_changes = -1;
    std::int64_t m_ignored_changes = 0;
    std::string m_day;
    std::unordered_map<const void*, std::any> m_answers; ///< by the function that reads
};

/// The answer of `read(db, question...)`. It stays valid until the store or the day changes. A failure is an answer
/// like any other and is asked again after the next change, or in the next picture.
/// Inside a transaction nothing is remembered beyond it.
template <class R, class... Asked, class... Question>
const R& remembered(Db& db, R (*read)(Db&, Asked...), const Question&... question);

} // namespace tendora
