/*
 * Checks the choice of the computer's address, and the watch over it, on invented networks given
 * to set_network_for_tests. That setting holds for the whole process, so each test clears it at
 * its end; otherwise the next one would still look at the last case.
 */
#include "comun/ip.h"
#include "web/servidor/direccion.h"

#include <gtest/gtest.h>

namespace tendora::web {

TEST(Address, IsTheRoutesElseAPrivateOneElseLoopback)
{
    // Here the real network of the machine is looked at, so nothing but the form of the address
    // can be expected.
    EXPECT_TRUE(is_ipv4_address(find_computer_address()));
    const std::pair<Network, std::string> cases[]{
        {{"100.64.0.9", {{"192.168.1.20"}}}, "100.64.0.9"},
        {{{}, {{"127.0.0.1"}, {"169.254.3.3"}, {"172.32.0.1"}, {"172.31.0.1"}, {"10.0.0.2"}}}, "172.31.0.1"},
        {{{}, {{"192.169.0.1"}, {"192.168.1.20"}}}, "192.168.1.20"},
        {{{}, {{"169.254.3.3"}}}, "127.0.0.1"},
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

TEST(Address, IsNotNewWhileThereIsNoneThatPhonesAreIn)
{
    const Network::Interface wifi{"192.168.1.50"}, cable{"192.168.7.3", "eth0"};
    const Network::Interface machines{"172.17.0.1", "docker0", false}, tunnel{"10.8.0.2", "wg0", false, true};
    const Network::Interface guest{"192.168.50.2", "veth0", false}, moved{"192.168.50.3", "veth0", false};
    const struct {
        Network before, now;
        std::optional<std::string> is_new;
    } cases[]{
        {{"192.168.1.50", {wifi, machines}}, {}, {}},
        {{"192.168.1.50", {wifi, machines}}, {{}, {machines, tunnel}}, {}},
        {{"192.168.1.50", {wifi}}, {"10.8.0.2", {wifi, tunnel}}, {}},
        {{"192.168.1.50", {wifi}}, {{}, {cable, wifi}}, {}},
        {{"192.168.1.50", {wifi, machines}}, {{}, {machines, cable}}, "192.168.7.3"},
        {{"192.168.1.50", {wifi}}, {"192.168.7.3", {wifi, cable}}, "192.168.7.3"},
        {{"192.168.50.2", {guest}}, {{}, {machines, moved}}, "192.168.50.3"}, // a till inside a virtual machine
        {{}, {{}, {wifi}}, "192.168.1.50"},
        {{{}, {machines}}, {{}, {wifi, machines}}, "192.168.1.50"},
    };
    for (const auto& [before, now, is_new] : cases) {
        set_network_for_tests(before);
        // Made while the earlier network is set, because the constructor notes which interface has
        // the address.
        AddressWatch watch(find_computer_address());
        set_network_for_tests(now);
        EXPECT_EQ(watch.look(), std::nullopt);
        EXPECT_EQ(watch.look(), is_new) << &now - &cases[0].now;
    }
    set_network_for_tests({});
}

} // namespace tendora::web
