/*
 * Joins all embedded files into one text and looks in it for the PIN lengths and payment labels
 * that the C++ code holds, so a rule changed on one side alone fails here.
 */
#include "comun/codigos.h"
#include "comun/nip.h"
#include "web/rutas/archivos.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <string>

namespace tendora::web {
namespace {

/// What the pages must know before they ask the till.
TEST(WebApp, HoldsTheTillsRulesAndWords)
{
    std::string pages;
    for (const EmbeddedAsset& asset : embedded_assets())
        pages += asset.bytes;

    // The match is literal: spacing and field order in the pages must agree with this.
    const std::string pins = fmt::format("{{ empleada: {}, admin: {}, maximo: {} }}", pin_length("empleada").fewest,
                                         pin_length("admin").fewest, longest_pin);
    EXPECT_TRUE(pages.contains(pins)) << pins;
    for (const char* method : {PaymentMethod::cash, PaymentMethod::card, PaymentMethod::transfer}) {
        const std::string label = fmt::format("{}: \"{}\"", method, payment_method_label(method));
        EXPECT_TRUE(pages.contains(label)) << label;
    }
}

} // namespace
} // namespace tendora::web
