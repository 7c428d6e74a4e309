/// Reading the binary formats: little-endian numbers out of bytes that may end too soon, and what xls and xlsb
/// share.
#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

namespace tendora::hojas {

/// Past the end everything reads as zero or empty, and `failed` says so from then on.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : m_rest(bytes) {}

    /// `Number` is a number type; the machine's own byte order is little-endian.
    template <class Number>
    Number read()
    {
        Number number{};
        const std::string_view bytes = take(sizeof(Number));
        if (!bytes.empty())
            std::memcpy(&number, bytes.data(), sizeof(Number));
        return number;
    }

    std::string_view take(std::size_t count)
    {
        if (count > m_rest.size()) {
            m_failed = true;
            m_rest = {};
            return {};
        }
        const std::string_view taken = m_rest.substr(0, count);
        m_rest.remove_prefix(count);
        return taken;
    }

    void skip(std::size_t count) { take(count); }
    std::string_view rest() const { return m_rest; }
    bool at_end() const { return m_rest.empty(); }
    bool failed() const { return m_failed; }

private:
    std::string_view m_rest;
    bool m_failed = false;
};

std::string utf16_to_utf8(std::string_view bytes); ///< little-endian
void append_utf16_unit(std::string& bytes, std::uint16_t unit);

/// A number packed into 30 bits, as a whole number or the upper half of a `double`, perhaps in hundredths.
double unpack_number(std::uint32_t packed);

std::string_view error_name(std::uint8_t code); ///< "#N/A"

} // namespace tendora::hojas
