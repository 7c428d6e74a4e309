/// Reads that screens may repeat in every picture: remembered until the data, the day or the question changes.
///
///     const auto& categories = remembered(db, list_categories, true);
#pragma once

#include "db/base/db.h"

#include <concepts>
#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

namespace tendora {

/// The answer of `read(db, question...)`, valid until the next picture begins. A failure is an answer like any
/// other, asked again in the next picture. Inside a transaction nothing is remembered.
template <class R, class... Asked, class... Question>
const R& remembered(Db& db, R (*read)(Db&, Asked...), const Question&... question);

class Memory {
public:
    /// Called once a picture: finds out whether another connection has changed the store, or the day has.
    void start_picture(Db& db);

    /// Forgets everything: the store behind the handle was swapped or restored.
    void forget();

    /// The write that has just succeeded changed `count` rows in which no screen is interested (the saved ticket in
    /// progress): nothing need be forgotten for it.
    void ignore_changes(std::int64_t count) { m_ignored_changes += count; }

private:
    template <class R, class... Asked, class... Question>
    friend const R& remembered(Db& db, R (*read)(Db&, Asked...), const Question&... question);

    struct Answers {
        virtual ~Answers() = default;
        virtual void start_picture(std::int64_t picture) = 0;
    };
    template <class Question, class R>
    struct AnswersOf;
    using AnswersByRead = std::unordered_map<const void*, std::unique_ptr<Answers>>;

    /// Forgets what the connection's own writes have outdated.
    void notice_own_changes(const Db& db)
    {
        const std::int64_t changes = db.in_transaction() ? -1 : db.total_changes() - m_ignored_changes;
        if (changes != m_own_changes || changes == -1)
            forget();
        m_own_changes = changes;
    }

    std::int64_t m_picture = 0;
    std::int64_t m_data_version = -1;
    std::int64_t m_own_changes = -1;
    std::int64_t m_ignored_changes = 0;
    std::string m_day;
    AnswersByRead m_answers;
    std::vector<AnswersByRead> m_outdated; ///< the picture being drawn may still refer to them
};

// ---------------------------------------------------------------------------------------------------------------------

template <class Question, class R>
struct Memory::AnswersOf : Answers {
    struct Answer {
        Question question;
        R value;
        std::int64_t last_picture;
    };
    std::deque<Answer> answers; // stay where they are while others are added
    std::size_t next = 0;

    /// A screen repeats its questions in the same order: the answer mostly lies right behind the last one.
    template <class Asked>
    Answer* find(const Asked& question)
    {
        for (std::size_t tried = 0; tried < answers.size(); ++tried) {
            next = next < answers.size() ? next : 0;
            if (Answer& answer = answers[next++]; answer.question == question)
                return &answer;
        }
        return nullptr;
    }

    void start_picture(std::int64_t picture) override
    {
        // Answers to questions that are no longer asked, such as former searches, would only fill the memory.
        constexpr std::int64_t pictures_kept = 200;
        std::erase_if(answers, [&](const Answer& answer) {
            if constexpr (requires { answer.value.error(); })
                if (!answer.value)
                    return true;
            return answer.last_picture + pictures_kept < picture;
        });
    }
};

template <class R, class... Asked, class... Question>
const R& remembered(Db& db, R (*read)(Db&, Asked...), const Question&... question)
{
    // Texts are kept by value, but compared where they lie.
    using Kept = std::tuple<std::conditional_t<std::convertible_to<Asked, std::string_view>, std::string,
                                               std::remove_cvref_t<Asked>>...>;
    using Compared = std::tuple<std::conditional_t<std::convertible_to<Asked, std::string_view>, std::string_view,
                                                   std::remove_cvref_t<Asked>>...>;
    using Answers = Memory::AnswersOf<Kept, R>;

    Memory& memory = db.memory();
    memory.notice_own_changes(db);
    const auto known_answers = [&]() -> Answers& {
        auto& answers = memory.m_answers[reinterpret_cast<const void*>(read)];
        if (!answers)
            answers = std::make_unique<Answers>();
        return static_cast<Answers&>(*answers);
    };
    if (auto* known = known_answers().find(Compared(question...))) {
        known->last_picture = memory.m_picture;
        return known->value;
    }
    R value = read(db, question...); // may itself remember reads, and so move what is known
    return known_answers().answers.emplace_back(Kept(question...), std::move(value), memory.m_picture).value;
}

} // namespace tendora
