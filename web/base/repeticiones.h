/// A phone that got no answer sends its change again under the same key: it must not be made twice.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace tendora::web {

/// What the last changes were answered, by key. Any thread may call.
class RememberedAnswers {
public:
    struct Remembered {
        std::string request; ///< a digest: the request may hold a PIN
        std::string answer;
    };

    /// Has a key to itself while it lives; waits while another has it. An empty key is nobody's and keeps nothing.
    class Claim {
    public:
        Claim(RememberedAnswers& answers, std::string_view key);
        Claim(const Claim&) = delete;
        Claim& operator=(const Claim&) = delete;
        ~Claim();

        std::optional<Remembered> earlier() const;
        void remember(Remembered change);

    private:
        RememberedAnswers& m_answers;
        const std::string m_key;
        std::uint64_t m_store;
    };

    /// For a store that has been put in the place of the one that was changed. Changes that are still on their way
    /// to the old one are not remembered either.
    void forget_all();

private:
    struct Kept {
        std::string key;
        Remembered change;
    };

    std::mutex m_mutex;
    std::condition_variable m_released;
    std::set<std::string> m_claimed;
    std::deque<Kept> m_kept; ///< oldest first
    std::size_t m_bytes = 0; ///< of the answers
    std::uint64_t m_store = 0;
};

} // namespace tendora::web
