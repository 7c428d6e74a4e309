#pragma once

#include <arpa/inet.h>
#include <string>
#include <string_view>

namespace tendora {

/// Four numbers from 0 to 255, and nothing else.
inline bool is_ipv4_address(std::string_view text)
{
    in_addr address{};
    return !text.contains('\0') && inet_pton(AF_INET, std::string(text).c_str(), &address) == 1;
}

} // namespace tendora
