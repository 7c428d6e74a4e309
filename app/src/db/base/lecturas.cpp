#include "db/base/lecturas.h"

#include "comun/fechas.h"

namespace tendora {

void Memory::start_picture(Db& db)
{
    m_outdated.clear();
    ++m_picture;
    for (const auto& [read, answers] : m_answers)
        answers->start_picture(m_picture);

    const auto data_version = db.value<std::int64_t>("PRAGMA data_version");
    std::string day = today_text();
    if (!data_version || *data_version != m_data_version || day != m_day)
        forget();
    m_data_version = data_version.value_or(-1);
    m_day = std::move(day);
}

void Memory::forget()
{
    if (!m_answers.empty())
        m_outdated.push_back(std::exchange(m_answers, {}));
}

} // namespace tendora
