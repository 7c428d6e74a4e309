/// The address under which the phones find this computer.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace tendora::web {

/// The local address of the route to the outside (no packet is sent), else the first private one of an interface,
/// else 127.0.0.1.
std::string find_computer_address();

struct Network {
    struct Interface {
        std::string address;
        std::string name = "wlan0";
        bool has_hardware = true; ///< false for networks that exist only inside this computer
        bool is_tunnel = false;
    };

    std::optional<std::string> route_address;
    std::vector<Interface> interfaces;
};

/// Tells a lasting change of address from a flicker of the Wi-Fi, and from its absence: no address is not a new
/// one, nor is that of a virtual machine's or a tunnel's network, which no phone is in.
class AddressWatch {
public:
    explicit AddressWatch(std::string address);

    /// Looks once. Gives the new address when the look before saw the same one.
    std::optional<std::string> look();

private:
    std::optional<std::string> find_address_of_phones(const Network& network) const;

    std::string m_address;
    std::string m_interface; ///< that had it at the start
    std::optional<std::string> m_last_seen;
};

/// Until the next call with nothing.
void set_network_for_tests(std::optional<Network> network);

} // namespace tendora::web
