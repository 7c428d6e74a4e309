/// Reads that screens may repeat in every picture: remembered until the data, the day or the question changes.
///
///     const auto& categories = remembered(db, list_categories, true);
#pragma once

#include "comun/tarea.h"
#include "db/base/db.h"

#include <algorithm>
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

/// For a slow read: it is worked out in another thread, on a connection of its own, while the last answer to the
/// same question is given. Null until there is one. A store in memory answers at once, unless it is a large
/// received copy.
template <class R, class... Asked, class... Question>
const R* remembered_in_background(Db& db, R (*read)(Db&, Asked...), const Question&... question);

/// The same for figures that would blink: the first answer to a question is worked out at once.
template <class R, class... Asked, class... Question>
const R& remembered_and_renewed(Db& db, R (*read)(Db&, Asked...), const Question&... question);

template <class R>
struct Searched {
    const R* answer = nullptr;
    bool is_last_one = false; ///< to the question before this one
};

/// The same for a list that is searched letter by letter: the answer to the last question stays until the next one
/// is there, and only one is worked out at a time.
template <class R, class... Asked, class... Question>
Searched<R> searched_in_background(Db& db, R (*read)(Db&, Asked...), const Question&... question);

class Memory {
public:
    /// Called from another thread when an answer lies ready for the next picture.
    std::function<void()> wake;

    /// Called once a picture: finds out whether another connection has changed the store, or the day has.
    void start_picture(Db& db);

    /// Forgets everything: the store behind the handle was swapped or restored.
    void forget();

    /// The write that has just succeeded changed `count` rows in which no screen is interested (the saved ticket in
    /// progress): nothing need be forgotten for it.
    void ignore_changes(std::int64_t count) { m_ignored_changes += count; }

    /// A received copy keeps the bytes it was made from, for other threads to read.
    struct Origin {
        std::shared_ptr<const std::string> image;
        std::int64_t changes = 0; ///< the connection's count, while the copy is still the same as they are
    };
    Origin origin;

    /// Gives any thread a connection of its own that reads what `db` would, for as long as the function is kept.
    /// Empty when there can be none.
    std::function<Result<Db>()> reader_of(const Db& db) const;

private:
    template <class R, class... Asked, class... Question>
    friend const R& remembered(Db& db, R (*read)(Db&, Asked...), const Question&... question);
    template <class R, class... Asked, class... Question>
    friend const R* remembered_in_background(Db& db, R (*read)(Db&, Asked...), const Question&... question);
    template <class R, class... Asked, class... Question>
    friend const R& remembered_and_renewed(Db& db, R (*read)(Db&, Asked...), const Question&... question);
    template <class R, class... Asked, class... Question>
    friend Searched<R> searched_in_background(Db& db, R (*read)(Db&, Asked...), const Question&... question);

    /// Answers to questions that are no longer asked, such as former searches, would only fill the memory.
    static constexpr std::int64_t pictures_kept = 200;

    // Texts are kept by value, but compared where they lie.
    template <class Text, class... Asked>
    using QuestionOf = std::tuple<
        std::conditional_t<std::convertible_to<Asked, std::string_view>, Text, std::remove_cvref_t<Asked>>...>;

    struct Answers {
        virtual ~Answers() = default;
        virtual void start_picture(std::int64_t picture) = 0;
    };
    template <class Question, class R>
    struct AnswersOf;
    template <class Question, class R>
    struct SlowAnswersOf;
    using AnswersByRead = std::unordered_map<const void*, std::unique_ptr<Answers>>;

    template <class Kind, class Read>
    static Kind& answers_of(AnswersByRead& all, Read* read)
    {
        auto& answers = all[reinterpret_cast<const void*>(read)];
        if (!answers)
            answers = std::make_unique<Kind>();
        return static_cast<Kind&>(*answers);
    }

    /// What is given while a question has no answer yet.
    enum class Meanwhile : std::uint8_t { Nothing, LastAnswer, Wait };
    template <class R, class... Asked, class... Question>
    static Searched<R> slow_answer(Db& db, Meanwhile meanwhile, R (*read)(Db&, Asked...),
                                   const Question&... question);

    /// Forgets what the connection's own writes have outdated.
    void notice_own_changes(const Db& db)
    {
        const std::int64_t changes = db.in_transaction() ? -1 : db.total_changes() - m_ignored_changes;
        if (changes != m_own_changes || changes == -1)
            forget();
        m_own_changes = changes;
    }

    std::int64_t m_picture = 0;
    std::int64_t m_times_forgotten = 0;
    std::int64_t m_data_version = -1;
    std::int64_t m_own_changes = -1;
    std::int64_t m_ignored_changes = 0;
    std::string m_day;
    AnswersByRead m_answers;
    AnswersByRead m_slow_answers;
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
        std::erase_if(answers, [&](const Answer& answer) {
            if constexpr (requires { answer.value.error(); })
                if (!answer.value.has_value())
                    return true;
            return answer.last_picture + pictures_kept < picture;
        });
    }
};

template <class Question, class R>
struct Memory::SlowAnswersOf : Answers {
    struct Answer {
        Question question;
        std::optional<R> value;
        Task<R> work;
        std::int64_t begun_at = -1; ///< `m_times_forgotten` when the last work on it began
        std::int64_t last_picture = 0;
    };
    std::deque<Answer> answers;

    ~SlowAnswersOf() override
    {
        for (const Answer& answer : answers)
            answer.work.wait();
    }

    template <class Asked>
    Answer& find_or_add(const Asked& question)
    {
        for (Answer& answer : answers)
            if (answer.question == question)
                return answer;
        return answers.emplace_back(Question(question));
    }

    bool working() const
    {
        return std::ranges::any_of(answers, [](const Answer& answer) { return answer.work.running(); });
    }

    /// The one that was given last.
    Answer* last()
    {
        Answer* last = nullptr;
        for (Answer& answer : answers)
            if (answer.value && (!last || answer.last_picture >= last->last_picture))
                last = &answer;
        return last;
    }

    void start_picture(std::int64_t picture) override
    {
        for (Answer& answer : answers)
            if (auto fresh = answer.work.poll())
                answer.value = std::move(fresh);
        std::erase_if(answers, [&](const Answer& answer) {
            return !answer.work.running() && answer.last_picture + pictures_kept < picture;
        });
    }
};

template <class R, class... Asked, class... Question>
const R& remembered(Db& db, R (*read)(Db&, Asked...), const Question&... question)
{
    using Kept = Memory::QuestionOf<std::string, Asked...>;
    using Compared = Memory::QuestionOf<std::string_view, Asked...>;

    Memory& memory = db.memory();
    memory.notice_own_changes(db);
    const auto known_answers = [&]() -> auto& {
        return Memory::answers_of<Memory::AnswersOf<Kept, R>>(memory.m_answers, read);
    };
    if (auto* known = known_answers().find(Compared(question...))) {
        known->last_picture = memory.m_picture;
        return known->value;
    }
    R value = read(db, question...); // may itself remember reads, and so move what is known
    return known_answers().answers.emplace_back(Kept(question...), std::move(value), memory.m_picture).value;
}

template <class R, class... Asked, class... Question>
const R* remembered_in_background(Db& db, R (*read)(Db&, Asked...), const Question&... question)
{
    return Memory::slow_answer(db, Memory::Meanwhile::Nothing, read, question...).answer;
}

template <class R, class... Asked, class... Question>
const R& remembered_and_renewed(Db& db, R (*read)(Db&, Asked...), const Question&... question)
{
    return *Memory::slow_answer(db, Memory::Meanwhile::Wait, read, question...).answer;
}

template <class R, class... Asked, class... Question>
Searched<R> searched_in_background(Db& db, R (*read)(Db&, Asked...), const Question&... question)
{
    return Memory::slow_answer(db, Memory::Meanwhile::LastAnswer, read, question...);
}

template <class R, class... Asked, class... Question>
Searched<R> Memory::slow_answer(Db& db, Meanwhile meanwhile, R (*read)(Db&, Asked...), const Question&... question)
{
    using Kept = Memory::QuestionOf<std::string, Asked...>;
    using Compared = Memory::QuestionOf<std::string_view, Asked...>;

    Memory& memory = db.memory();
    if ((db.file().empty() && !memory.origin.image) || db.in_transaction())
        return {&remembered(db, read, question...)};
    memory.notice_own_changes(db);
    auto& answers = Memory::answers_of<Memory::SlowAnswersOf<Kept, R>>(memory.m_slow_answers, read);
    auto& answer = answers.find_or_add(Compared(question...));
    answer.last_picture = memory.m_picture;
    if (meanwhile == Meanwhile::Wait && !answer.value) {
        answer.work = {};
        answer.begun_at = memory.m_times_forgotten;
        answer.value = read(db, question...);
    }
    const bool busy = meanwhile == Meanwhile::LastAnswer ? answers.working() : answer.work.running();
    if (answer.begun_at != memory.m_times_forgotten && !busy) {
        const auto open_reader = memory.reader_of(db);
        const auto work = [open_reader, read, asked = answer.question]() -> R {
            Db reader = TRY(open_reader());
            const auto reading = TRY(ReadTransaction::begin(reader));
            return std::apply([&](const auto&... values) { return read(reader, values...); }, asked);
        };
        auto task = open_reader ? Task<R>::start(work, memory.wake, AtExit::Wait) : std::nullopt;
        answer.work = task ? std::move(*task) : Task<R>::finished(read(db, question...));
        if (!task && memory.wake)
            memory.wake();
        answer.begun_at = memory.m_times_forgotten;
    }
    auto* const given = answer.value || meanwhile != Meanwhile::LastAnswer ? &answer : answers.last();
    if (!given || !given->value)
        return {};
    given->last_picture = memory.m_picture;
    return {&*given->value, given != &answer};
}

} // namespace tendora
