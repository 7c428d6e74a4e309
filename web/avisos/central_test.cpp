/*
 * Checks that the hub wakes the window only when something changed, and that stop signals do not
 * pile up.
 */
#include "web/avisos/central.h"

#include <gtest/gtest.h>

namespace tendora::web {
namespace {

using Names = std::vector<std::string>;

TEST(Hub, TheWindowIsWokenOnlyByAChangeAndMayAskTheHubAtOnce)
{
    const auto hub = new_notice_hub();
    std::vector<Names> shown;
    // The hook takes the hub's lock itself, so this would hang if it were called with that lock
    // held.
    set_repaint_hook(*hub, [&] { shown.push_back(list_notice_receivers(*hub)); });

    set_notified_admins(*hub, {"Maite", "Rosa"});
    set_page_viewers(*hub, {"Rosa"});
    set_page_viewers(*hub, {"Rosa"});
    set_page_stopped(*hub);
    // Three entries for four calls: setting the same viewers again woke nobody.
    EXPECT_EQ(shown, (std::vector<Names>{{"Maite", "Rosa"}, {"Rosa", "Maite"}, {"Maite", "Rosa"}}));
}

TEST(Hub, OneStopSignalIsKeptAndAFailedChangeGivesNone)
{
    const auto hub = new_notice_hub();
    EXPECT_EQ(change_page_ip(*hub, "10.0.0.7").error().text,
              "La página del celular no está funcionando en este momento.");
    EXPECT_FALSE(hub->stop_signal.wait_for({}));

    hub->stop_signal.give();
    hub->stop_signal.give();
    // A zero wait only looks; the first look uses up both signals.
    EXPECT_TRUE(hub->stop_signal.wait_for({}));
    EXPECT_FALSE(hub->stop_signal.wait_for({}));
}

} // namespace
} // namespace tendora::web
