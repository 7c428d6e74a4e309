/*
 * Decides when remembered reads stop being valid, and how another thread can read the same store.
 * Each new picture releases what the last one outdated; a change then calls `forget`, which sets
 * quick answers aside but leaves slow ones in place, stale by their count.
 */
#include "db/base/lecturas.h"

#include "comun/fechas.h"
#include "db/base/abrir.h"

namespace tendora {

void Memory::start_picture(Db& db)
{
    m_outdated.clear();
    ++m_picture;
    for (const AnswersByRead* all : {&m_answers, &m_slow_answers})
        for (const auto& [read, answers] : *all)
            answers->start_picture(m_picture);

    // SQLite moves this number only for commits of other connections; `notice_own_changes` covers
    // the writes of this one.
    const auto data_version = db.value<std::int64_t>("PRAGMA data_version");
    std::string day = today_text();
    if (!data_version || *data_version != m_data_version || day != m_day)
        forget();
    m_data_version = data_version.value_or(-1);
    m_day = std::move(day);
}

void Memory::forget()
{
    ++m_times_forgotten;
    if (!m_answers.empty())
        m_outdated.push_back(std::exchange(m_answers, {}));
}

std::function<Result<Db>()> Memory::reader_of(const Db& db) const
{
    if (std::string file = db.file(); !file.empty())
        return [file = std::move(file)] { return open_database_for_reading(file); };
    if (origin.image && origin.changes == db.total_changes())
        return [image = origin.image] { return open_image_for_reading(*image); };
    return {};
}

} // namespace tendora
