#include "web/servidor/direccion.h"

#include <algorithm>
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <mutex>
#include <net/if.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace tendora::web {

namespace {

struct Pretence {
    std::mutex mutex;
    std::optional<Network> network;
};

Pretence& pretence()
{
    static auto* const only = new Pretence; // Never destroyed: the program may end while a thread looks.
    return *only;
}

std::string to_text(const in_addr& address)
{
    char text[INET_ADDRSTRLEN]{};
    inet_ntop(AF_INET, &address, text, sizeof text);
    return text;
}

/// Connecting a datagram socket only chooses its route.
std::optional<std::string> find_route_address()
{
    const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (probe < 0)
        return std::nullopt;
    const sockaddr_in outside{.sin_family = AF_INET, .sin_port = htons(9), .sin_addr{inet_addr("203.0.113.1")}};
    sockaddr_in local{};
    socklen_t size = sizeof local;
    const bool found = connect(probe, reinterpret_cast<const sockaddr*>(&outside), sizeof outside) == 0 &&
                       getsockname(probe, reinterpret_cast<sockaddr*>(&local), &size) == 0 &&
                       local.sin_addr.s_addr != INADDR_ANY;
    close(probe);
    return found ? std::optional(to_text(local.sin_addr)) : std::nullopt;
}

std::vector<std::string> list_interface_addresses()
{
    std::vector<std::string> addresses;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0)
        return addresses;
    for (const ifaddrs* each = interfaces; each; each = each->ifa_next)
        if (each->ifa_addr && each->ifa_addr->sa_family == AF_INET && (each->ifa_flags & IFF_RUNNING))
            addresses.push_back(to_text(reinterpret_cast<const sockaddr_in*>(each->ifa_addr)->sin_addr));
    freeifaddrs(interfaces);
    return addresses;
}

Network look_at_network()
{
    {
        const std::lock_guard lock(pretence().mutex);
        if (pretence().network)
            return *pretence().network;
    }
    return {find_route_address(), list_interface_addresses()};
}

bool is_private(const std::string& address)
{
    const std::uint32_t number = ntohl(inet_addr(address.c_str()));
    return number >> 24 == 10 || number >> 20 == (172 << 4 | 1) || number >> 16 == (192 << 8 | 168);
}

} // namespace

std::string find_computer_address()
{
    const Network network = look_at_network();
    if (network.route_address)
        return *network.route_address;
    const auto found = std::ranges::find_if(network.interface_addresses, is_private);
    return found != network.interface_addresses.end() ? *found : "127.0.0.1";
}

std::optional<std::string> AddressWatch::look()
{
    const std::string before = std::exchange(m_last_seen, find_computer_address());
    if (m_last_seen == m_address || m_last_seen != before)
        return std::nullopt;
    return m_last_seen;
}

void set_network_for_tests(std::optional<Network> network)
{
    const std::lock_guard lock(pretence().mutex);
    pretence().network = std::move(network);
}

} // namespace tendora::web
