/*
 * Checks send_http_request through real exchanges with an HTTPS server that belongs to the test.
 * The fixture starts the server with one page, and the tests add pages that redirect or misbehave.
 * They cover which answers count as success, whose certificate is accepted, where redirects may
 * lead and how the limits on size and time end a call.
 */
#include "comun/http.h"
#include "pruebas/mundo/https.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

using namespace std::chrono_literals;

class HttpTest : public testing::Test {
protected:
    HttpTest() { server.serve("/hola", {"buenos días"}); }

    TestHttpsServer server;
};

TEST_F(HttpTest, AnyStatusIsAnAnswer)
{
    const auto found = send_http_request({.url = server.url("/hola")});
    ASSERT_TRUE(found) << found.error().text;
    EXPECT_EQ(found->status, 200);
    EXPECT_EQ(found->body, "buenos días");
    EXPECT_EQ(send_http_request({.url = server.url("/nada")}).value().status, 404);
}

TEST_F(HttpTest, TalksOnlyToWhomTheCertificateProves)
{
    const auto foreign = send_http_request({.url = server.url("/hola").replace(8, 9, "localhost")});
    EXPECT_EQ(foreign.error().code, static_cast<int>(HttpFailure::ForeignCertificate)) << foreign.error().text;
    EXPECT_FALSE(send_http_request({.url = "file:///etc/passwd"}));
    // Back to the system's certificates, which don't vouch for the test's own server.
    set_http_authority_for_tests({});
    EXPECT_FALSE(send_http_request({.url = server.url("/hola")}));
    // None of the refused requests may have reached the server.
    EXPECT_TRUE(server.asked().empty());
}

TEST_F(HttpTest, FollowsRedirectsOnlyWhenAskedAndNeverOutOfHttps)
{
    server.serve("/antes", {.status = 302, .headers = "Location: /hola\r\n"});
    // Leads from HTTPS to plain HTTP, which has to fail before anything is fetched.
    server.serve("/claro", {.status = 302, .headers = "Location: http://127.0.0.1:9/\r\n"});
    EXPECT_EQ(send_http_request({.url = server.url("/antes")}).value().status, 302);
    EXPECT_EQ(send_http_request({.url = server.url("/antes"), .most_redirects = 1}).value().body, "buenos días");
    const auto plain = send_http_request({.url = server.url("/claro"), .most_redirects = 1});
    ASSERT_FALSE(plain);
    EXPECT_TRUE(plain.error().text.contains("Protocol")) << plain.error().text;
}

TEST_F(HttpTest, AnAnswerThatIsNotWholeIsAFailure)
{
    for (const auto ending : {TestReply::BrokenOff, TestReply::Endless, TestReply::Stalled}) {
        server.serve("/mal", {.body = "buenos días", .ending = ending});
        // The short time is for the stalled answer, which would otherwise hold the test for the
        // default minute.
        EXPECT_FALSE(send_http_request({.url = server.url("/mal"), .whole_time = 500ms})) << ending;
    }
    // The body has 11 letters and spaces but 12 bytes, as "í" takes two in UTF-8. So 12 just fits
    // and 11 is one too few.
    EXPECT_TRUE(send_http_request({.url = server.url("/hola"), .most_bytes = 12}));
    EXPECT_FALSE(send_http_request({.url = server.url("/hola"), .most_bytes = 11}));
}

} // namespace
} // namespace tendora
