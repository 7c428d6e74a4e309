/*
 * Checks which typed phones become a number for the link, and how a message is escaped in it.
 */
#include "servicios/whatsapp.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(WhatsApp, KnowsTheWaysToWriteANumber)
{
    for (const char* typed : {"(614) 555-0142", "+52 614 555 0142", "+52 1 614 555 0142"})
        EXPECT_EQ(whatsapp_phone(typed), "526145550142") << typed;
    // Ten digits that happen to begin with 52 are a whole number, not a country code with eight
    // digits behind it.
    EXPECT_EQ(whatsapp_phone("5245550142"), "525245550142");
    for (const char* typed : {"", "16145550142", "536145550142", "52161455501420"})
        EXPECT_EQ(whatsapp_phone(typed), std::nullopt) << typed;
}

TEST(WhatsApp, NothingInAMessageCanLeaveItsPlaceInTheLink)
{
    EXPECT_EQ(whatsapp_link("52", "¡Sí! a+b&c=#`$(x)`\nZ-._~"),
              "https://wa.me/52?text=%C2%A1S%C3%AD%21%20a%2Bb%26c%3D%23%60%24%28x%29%60%0AZ-._~");
}

} // namespace
} // namespace tendora
