#include "comun/ip.h"
#include "web/servidor/direccion.h"

#include <gtest/gtest.h>

namespace tendora::web {

TEST(Address, IsTheRoutesElseAPrivateOneElseLoopback)
{
    EXPECT_TRUE(is_ipv4_address(find_computer_address()));
    const std::pair<Network, std::string> cases[]{
        {{"100.64.0.9", {"192.168.1.20"}}, "100.64.0.9"},
        {{{}, {"127.0.0.1", "169.254.3.3", "172.32.0.1", "172.31.0.1", "10.0.0.2"}}, "172.31.0.1"},
        {{{}, {"192.169.0.1", "192.168.1.20"}}, "192.168.1.20"},
        {{{}, {"169.254.3.3"}}, "127.0.0.1"},
    };
    for (const auto& [network, address] : cases) {
        set_network_for_tests(network);
        EXPECT_EQ(find_computer_address(), address);
    }
    set_network_for_tests({});
}

TEST(Address, ChangesOnlyWhenTwoLooksInARowAgree)
{
    AddressWatch watch("10.0.0.1");
    for (const char* seen : {"10.0.0.1", "10.0.0.1", "10.0.0.2", "10.0.0.1", "10.0.0.2", "10.0.0.3"}) {
        set_network_for_tests(Network{seen});
        EXPECT_EQ(watch.look(), std::nullopt) << seen;
    }
    EXPECT_EQ(watch.look(), "10.0.0.3");
    set_network_for_tests({});
}

} // namespace tendora::web
