/// A phone that got no answer sends its card sale again, under the same key: it must not be charged twice.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include <string>

namespace tendora::web {

/// The answers of the last sales, by key.
class ChargeAnswers {
public:
    /// Has a key to itself while it lives; waits while another has it. An empty key is nobody's and keeps nothing.
    class Claim {
    public:
        Claim(ChargeAnswers& answers, std::string key);
        Claim(const Claim&) = delete;
        Claim& operator=(const Claim&) = delete;
        ~Claim();

        std::optional<std::string> earlier_answer() const;
        void keep(std::string answer);

    private:
        ChargeAnswers& m_answers;
        const std::string m_key;
    };

private:
    std::mutex m_mutex;
    std::condition_variable m_released;
    std::set<std::string> m_claimed;
    std::deque<std::pair<std::string, std::string>> m_kept; ///< oldest first
};

} // namespace tendora::web
