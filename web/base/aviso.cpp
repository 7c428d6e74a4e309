/*
 * Works out a notice's age and day from its stored time.
 */
#include "web/base/aviso.h"

#include "web/base/textos.h"

namespace tendora::web {

bool is_notice_overdue(const Notice& notice)
{
    return !notice.alerta && !notice.visto_por && notice_age_minutes(notice) >= overdue_minutes;
}

std::int64_t notice_age_minutes(const Notice& notice)
{
    // An unreadable or future time counts as zero minutes, so such a notice is not overdue.
    return std::max<std::int64_t>(minutes_since_timestamp(notice.en).value_or(0), 0);
}

bool is_notice_from_today(const Notice& notice)
{
    return notice.en.starts_with(today_text());
}

} // namespace tendora::web
