/*
 * Works out under which IPv4 address the phones can reach this computer, first at the start and
 * then by watching for a change. Both begin with look_at_network, a snapshot of the route's
 * address and the interfaces, or the network that a test has set. find_computer_address chooses
 * from it simply, while AddressWatch also weighs hardware and tunnels. It compares each look with
 * the one before, so it has to be asked again and again.
 */
#include "web/servidor/direccion.h"

#include <algorithm>
#include <arpa/inet.h>
#include <filesystem>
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
    // Once connected, the socket has the local address that the kernel chose for the route, and
    // getsockname reads it. Without a route connect fails and there is no address.
    const bool found = connect(probe, reinterpret_cast<const sockaddr*>(&outside), sizeof outside) == 0 &&
                       getsockname(probe, reinterpret_cast<sockaddr*>(&local), &size) == 0 &&
                       local.sin_addr.s_addr != INADDR_ANY;
    close(probe);
    return found ? std::optional(to_text(local.sin_addr)) : std::nullopt;
}

/// Itself, or below it, as under a bridge that the network card is part of.
bool has_hardware(const std::filesystem::path& interface)
{
    std::error_code failure;
    if (std::filesystem::exists(interface / "device", failure))
        return true;
    // An interface's folder links to those beneath it as lower_ and their name, so a bridge over
    // eth0 is followed through lower_eth0 to its device. A folder that cannot be opened gives an
    // empty loop.
    for (const auto& entry : std::filesystem::directory_iterator(interface, failure))
        if (entry.path().filename().string().starts_with("lower_") && has_hardware(entry.path()))
            return true;
    return false;
}

std::vector<Network::Interface> list_interfaces()
{
    std::vector<Network::Interface> found;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0)
        return found;
    // A tunnel that has lost its other end can still be the route's.
    constexpr unsigned in_use = IFF_RUNNING | IFF_POINTOPOINT;
    for (const ifaddrs* each = interfaces; each; each = each->ifa_next)
        if (each->ifa_addr && each->ifa_addr->sa_family == AF_INET && (each->ifa_flags & in_use))
            found.push_back({.address = to_text(reinterpret_cast<const sockaddr_in*>(each->ifa_addr)->sin_addr),
                             .name = each->ifa_name,
                             .has_hardware = has_hardware(std::filesystem::path("/sys/class/net") / each->ifa_name),
                             .is_tunnel = (each->ifa_flags & IFF_POINTOPOINT) != 0});
    freeifaddrs(interfaces);
    return found;
}

Network look_at_network()
{
    {
        const std::lock_guard lock(pretence().mutex);
        if (pretence().network)
            return *pretence().network;
    }
    return {find_route_address(), list_interfaces()};
}

bool is_private(const std::string& address)
{
    const std::uint32_t number = ntohl(inet_addr(address.c_str()));
    return number >> 24 == 10 || number >> 20 == (172 << 4 | 1) || number >> 16 == (192 << 8 | 168);
}

constexpr std::string_view loopback = "127.0.0.1";

const Network::Interface* find_interface(const Network& network, const std::string& address)
{
    const auto found = std::ranges::find(network.interfaces, address, &Network::Interface::address);
    return found == network.interfaces.end() ? nullptr : &*found;
}

} // namespace

std::string find_computer_address()
{
    const Network network = look_at_network();
    if (network.route_address)
        return *network.route_address;
    const auto found = std::ranges::find_if(network.interfaces, is_private, &Network::Interface::address);
    return found != network.interfaces.end() ? found->address : std::string(loopback);
}

AddressWatch::AddressWatch(std::string address) : m_address(std::move(address))
{
    const Network network = look_at_network();
    if (const Network::Interface* ours = find_interface(network, m_address))
        m_interface = ours->name;
}

std::optional<std::string> AddressWatch::find_address_of_phones(const Network& network) const
{
    const auto may_have_phones = [&](const Network::Interface& one) {
        // A network without hardware counts if the computer had its address there from the start,
        // as inside a virtual machine, or if it had nothing but loopback so far.
        return one.has_hardware || one.name == m_interface || m_address == loopback;
    };
    if (network.route_address) {
        const Network::Interface* way_out = find_interface(network, *network.route_address);
        // The route decides unless it leads into a tunnel that no phone is in. An address that no
        // listed interface bears is accepted too.
        if (!way_out || !way_out->is_tunnel || may_have_phones(*way_out))
            return network.route_address;
    }
    // Without a usable route the old address is kept while a real interface still has it, even if
    // another private one stands earlier in the list.
    if (const Network::Interface* ours = find_interface(network, m_address);
        ours && ours->has_hardware && m_address != loopback)
        return m_address;
    for (const Network::Interface& one : network.interfaces)
        if (is_private(one.address) && may_have_phones(one))
            return one.address;
    return std::nullopt;
}

std::optional<std::string> AddressWatch::look()
{
    const auto before = std::exchange(m_last_seen, find_address_of_phones(look_at_network()));
    // A new address has to be seen twice in a row: the first look stores it and the second returns
    // it. m_address stays that of the start, so later looks return the same address again as long
    // as it lasts.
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
