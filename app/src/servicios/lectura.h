/// How screens read the store while they draw. The read is any function `Result<T> read(Db&, …)` whose arguments
/// can be compared; its answer is remembered (db/base/lecturas.h) and stays valid until the next picture.
///
///     const std::vector<Category>& categories = look_up(app, list_categories, true);
///
/// What goes into a write or onto a receipt is never read this way: there, the error is handed on.
#pragma once

#include "db/base/lecturas.h"
#include "estado/app.h"

namespace tendora {

/// Puts the error on the status line once that is free: in the place of a success, it would have the work done
/// twice.
void report_failed_read(App& app, const AppError& error);

namespace detail {
template <class T>
inline const T empty_value{};

template <class R>
const typename R::value_type* value_or_report(App& app, const R* answer)
{
    if (answer && !answer->has_value())
        report_failed_read(app, answer->error());
    return answer && answer->has_value() ? &**answer : nullptr;
}
} // namespace detail

/// The value; when the read fails, null and the error on the status line. For figures: "$0.00" would be a lie.
template <class R, class... Asked, class... Question>
const typename R::value_type* try_look_up(App& app, R (*read)(Db&, Asked...), const Question&... question)
{
    return detail::value_or_report(app, &remembered(app.db, read, question...));
}

/// The value; when the read fails, an empty one and the error on the status line.
template <class R, class... Asked, class... Question>
const typename R::value_type& look_up(App& app, R (*read)(Db&, Asked...), const Question&... question)
{
    const auto* value = try_look_up(app, read, question...);
    return value ? *value : detail::empty_value<typename R::value_type>;
}

/// The value, or an empty one without a word: for badges and hints.
template <class R, class... Asked, class... Question>
const typename R::value_type& look_up_quietly(App& app, R (*read)(Db&, Asked...), const Question&... question)
{
    const R& answer = remembered(app.db, read, question...);
    return answer.has_value() ? *answer : detail::empty_value<typename R::value_type>;
}

/// For a slow read, which may touch nothing but its `Db`: it is worked out off the window's thread while the last
/// answer is shown. Null until there is one, and after a failure, which goes to the status line.
template <class R, class... Asked, class... Question>
const typename R::value_type* look_up_in_background(App& app, R (*read)(Db&, Asked...), const Question&... question)
{
    return detail::value_or_report(app, remembered_in_background(app.db, read, question...));
}

/// The same for a list that is searched: what the last search has found stays until the next one is done.
template <class R, class... Asked, class... Question>
Searched<typename R::value_type> search_in_background(App& app, R (*read)(Db&, Asked...),
                                                      const Question&... question)
{
    const Searched<R> searched = searched_in_background(app.db, read, question...);
    return {detail::value_or_report(app, searched.answer), searched.is_last_one};
}

} // namespace tendora
