/// The address under which the phones find this computer.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace tendora::web {

/// The local address of the route to the outside (no packet is sent), else the first private one of an interface,
/// else 127.0.0.1.
std::string find_computer_address();

/// Tells a lasting change of address from a flicker of the Wi-Fi.
class AddressWatch {
public:
    explicit AddressWatch(std::string address) : m_address(std::move(address)) {}

    /// Looks once. Gives the new address when the look before saw the same one.
    std::optional<std::string> look();

private:
    std::string m_address;
    std::string m_last_seen;
};

struct Network {
    std::optional<std::string> route_address;
    std::vector<std::string> interface_addresses;
};

/// Until the next call with nothing.
void set_network_for_tests(std::optional<Network> network);

} // namespace tendora::web
