/*
 * Runs the update from publishing to confirmation in a test folder, against an HTTPS test server.
 * Mostly no program is really replaced: a callback notes the file name and the trial flag of the
 * next one, and Running values built from names stand for the successive processes. State passes
 * from step to step through the shelf's folder on disk, so the order of the calls in a test is its
 * scenario. One test needs a real second process, because the trial's lock belongs to a process.
 */
#include "actualizacion/actualizacion.h"
#include "actualizacion/descarga.h"
#include "actualizacion/relevo.h"
#include "comun/nip.h"
#include "plataforma/carpeta_datos.h"
#include "pruebas/mundo/https.h"
#include "pruebas/mundo/programa.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/x509.h>

#include <csignal>
#include <semaphore>

namespace tendora {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using Names = std::vector<std::string>;

class Signer {
public:
    // The default is the curve that fetch_update accepts; another one gives a key it must refuse.
    explicit Signer(const char* curve = "P-256") : m_key(EVP_EC_gen(curve), EVP_PKEY_free) {}

    std::string public_key() const
    {
        unsigned char der[256];
        unsigned char base64[512];
        unsigned char* end = der;
        // i2d_PUBKEY moves the pointer it is given, hence the separate `end`. As an argument it
        // runs before EVP_EncodeBlock does, so `der` is filled by then.
        const int length = EVP_EncodeBlock(base64, der, i2d_PUBKEY(m_key.get(), &end));
        return {base64, base64 + length};
    }

    std::string sign(std::string_view text) const
    {
        unsigned char signature[256];
        // Goes in as the room available and comes back as the real length, which varies with
        // ECDSA.
        std::size_t length = sizeof signature;
        EVP_MD_CTX* const signing = EVP_MD_CTX_new();
        EVP_DigestSignInit(signing, nullptr, EVP_sha256(), nullptr, m_key.get());
        EVP_DigestSign(signing, signature, &length, reinterpret_cast<const unsigned char*>(text.data()),
                       text.size());
        EVP_MD_CTX_free(signing);
        return {signature, signature + length};
    }

private:
    std::shared_ptr<EVP_PKEY> m_key;
};

std::string information(std::string_view version, std::string_view file = "programa")
{
    // Size and hash are those of "nuevo", the body that publish serves. In the raw string \n is a
    // JSON escape, so the parsed notes hold a real line break.
    return fmt::format(R"({{"version":"{}","notas":"Más\nrápido.","archivo":"{}","bytes":5,"sha256":"{}"}})",
                       version, file, sha256_hex("nuevo"));
}

/// Version 1.9 is installed; programs are named by their files: "tendora", "tendora-1.10.0".
class UpdateTest : public testing::Test {
protected:
    void publish(const std::string& text, const Signer& by)
    {
        server.serve("/version.json", {text});
        server.serve("/version.json.sig", {by.sign(text)});
        server.serve("/programa", {"nuevo"});
    }

    Running program(const std::string& name = "tendora") const
    {
        // The built version is 1.9 for shelf programs too, so their real version has to come from
        // their shelf entry.
        return {folder.path(), name == "tendora" ? folder / name : shelf / name, {{1, 9}}};
    }

    void download(std::string_view version)
    {
        publish(information(version), signer);
        // Success also covers a version that was not wanted, so tests look at the shelf or at
        // start() to see whether it arrived.
        ASSERT_TRUE(fetch_update(edition, program()));
    }

    /// Follows the hand-overs, and tells which program ends up running.
    std::string start(std::string name = "tendora")
    {
        // All steps run in one process, and a process does not see its own record locks as a
        // conflict. A second call of start() therefore treats an open trial as one whose program
        // has died.
        bool flag = false;
        const auto take_over = [&](const fs::path& next, bool on_trial) {
            name = next.filename();
            flag = on_trial;
            return true;
        };
        // The bound turns programs that keep handing over to each other into a failed comparison
        // instead of a hang.
        for (int step = 0; step < 5; ++step)
            if (const Start start = hand_over(program(name), flag, take_over); start != Start::HandedOver)
                return start == Start::Trial ? name + " on trial" : name;
        return "in circles";
    }

    void update_to(const std::string& version)
    {
        // Give the version with three numbers, as in "2.0.0": the file name carries the formatted
        // version, and the names are compared as text.
        download(version);
        ASSERT_EQ(start(), "tendora-" + version + " on trial");
        ASSERT_TRUE(confirm_trial(program("tendora-" + version)));
    }

    Names programs() const
    {
        // Leaves out the shelf's own two files, so that executables and leftovers remain to be
        // compared.
        Names names = list_file_names(shelf).value_or(Names{});
        std::erase_if(names,
                      [](const std::string& name) { return name == "estado.json" || name == "prueba.lock"; });
        return names;
    }

    const TestFolder folder;
    const fs::path shelf = folder / updates_folder;
    TestHttpsServer server;
    const Signer signer;
    // Depends on `server` and `signer` being declared above it. A first wait of zero makes the
    // checker look at once.
    Edition edition{.server = server.url(), .public_key = signer.public_key(), .first_check = 0ms};
};

TEST(VersionTest, IsNumbersBetweenPoints)
{
    // Parts compare as numbers: 10 is above 9, though "1.10" sorts before "1.9.9" as text.
    EXPECT_GT(parse_version("1.10").value(), parse_version("1.9.9").value());
    EXPECT_EQ(format_version(parse_version("01.2").value()), "1.2.0");
    EXPECT_EQ(format_version(parse_version("1.2.0.4").value()), "1.2.0.4");
    for (const char* text : {"", "1.", "1..2", "-1", "1.2b", " 1", "1/../2", "1.2.3.4.5", "99999999999"})
        EXPECT_FALSE(parse_version(text)) << text;
}

TEST_F(UpdateTest, TheCheckerFindsAVersionThatIsThenTriedAndConfirmed)
{
    publish(information("1.10"), signer);
    std::binary_semaphore looked(0);
    UpdateState old = start_update_checker(program(), [&] { looked.release(); }, true, edition);
    // `wake` runs after the slot has been set, so the version can be read from here on without a
    // race.
    looked.acquire();
    EXPECT_EQ(get_ready_update(old).value().notes, "Más\nrápido.");
    EXPECT_TRUE(restart_into_update(old));
    ASSERT_EQ(start(), "tendora-1.10.0 on trial");

    UpdateState update{.running = program("tendora-1.10.0"), .on_trial = true};
    confirm_trial_update(update, 100);
    // 119 - 100 is exactly the limit and does not confirm yet.
    confirm_trial_update(update, 119);
    EXPECT_FALSE(update.notice);
    confirm_trial_update(update, 119.5);
    EXPECT_EQ(update.notice, "Tendora se actualizó: Más rápido.");
    EXPECT_EQ(start(), "tendora-1.10.0");

    Running newly_built = program();
    // A program built as 2 is above the confirmed 1.10.0, so it keeps running.
    newly_built.version = {{2}};
    EXPECT_EQ(hand_over(newly_built, false, [](const fs::path&, bool) { return true; }), Start::Normal);
}

TEST_F(UpdateTest, ClosingDoesNotWaitForADownloadThatHangs)
{
    publish(information("2"), signer);
    server.serve("/programa", {.body = "nuevo", .ending = TestReply::Stalled});
    UpdateState update = start_update_checker(program(), [] {}, true, edition);
    // The third request, after the information and its signature, is the program itself: the
    // thread is now in the download.
    while (server.asked().size() < 3)
        std::this_thread::sleep_for(5ms);
    const auto begun = std::chrono::steady_clock::now();
    // Assigning an empty jthread asks the old thread to stop and joins it, so the time measured
    // includes its end.
    update.checker = {};
    EXPECT_LT(std::chrono::steady_clock::now() - begun, 10s);
}

TEST_F(UpdateTest, WhatIsNotSignedNewerAndPlainIsNotEvenDownloaded)
{
    publish(information("2"), Signer());
    EXPECT_FALSE(fetch_update(edition, program()));
    publish(information("2"), signer);
    // The signature served is still the one for version 2, so it does not match this text.
    server.serve("/version.json", {information("3")});
    EXPECT_FALSE(fetch_update(edition, program()));
    // These are properly signed, and must be turned down for their version, file name or syntax.
    // Some count as success and some as errors, so the proof is the list of requests below.
    for (const std::string& text :
         {information("1.9.0"), information("1.8"), information("../2"), information("2", "../programa"),
          information("2", "x/../programa"), std::string("[")}) {
        publish(text, signer);
        (void)fetch_update(edition, program());
    }
    const Signer weak("P-192");
    publish(information("2"), weak);
    EXPECT_FALSE(fetch_update({.server = server.url(), .public_key = weak.public_key()}, program()));
    for (const std::string& path : server.asked())
        EXPECT_TRUE(path.starts_with("/version.json")) << path;
}

TEST_F(UpdateTest, ADownloadThatIsNotWhatWasSignedLeavesNothing)
{
    publish(information("2"), signer);
    // "nuevO" has the right length and the wrong hash, "nuev" is a byte short, and the third has
    // the right body under a failing status.
    for (const TestReply& reply : {TestReply{"nuevO"}, TestReply{"nuev"}, TestReply{"nuevo", 500},
                                   TestReply{.body = "nuevo", .ending = TestReply::Endless}}) {
        server.serve("/programa", reply);
        EXPECT_FALSE(fetch_update(edition, program())) << reply.body;
        EXPECT_EQ(programs(), Names{});
    }
}

TEST_F(UpdateTest, AFileChangedOnDiskIsNeverStartedAndIsFetchedAgain)
{
    update_to("2.0.0");
    download("3");
    for (const char* name : {"tendora-2.0.0", "tendora-3.0.0"})
        ASSERT_TRUE(write_file(shelf / name, "otro"));
    // Both files fail their hash and are forgotten, so nothing is left to hand over to. Being
    // unlisted, 3.0.0 can be fetched again.
    EXPECT_EQ(start(), "tendora");
    EXPECT_EQ(programs(), Names{});
    update_to("3.0.0");
}

TEST_F(UpdateTest, AVersionThatDiedInItsTrialIsLeftForGood)
{
    update_to("2.0.0");
    download("3");
    ASSERT_EQ(start("tendora-2.0.0"), "tendora-3.0.0 on trial");
    // Started without the trial flag, 3.0.0 finds its own trial open and unlocked, becomes Bad and
    // goes back to the program that tried it.
    EXPECT_EQ(start("tendora-3.0.0"), "tendora-2.0.0"); // the shortcut had moved
    // The Bad entry stays listed, so this download brings nothing.
    download("3");
    EXPECT_EQ(start(), "tendora-2.0.0");

    ASSERT_TRUE(write_file(shelf / "tendora-2.0.0", "otro"));
    // The fallback 2.0.0 is damaged now, so its own fallback takes its place.
    EXPECT_EQ(start("tendora-3.0.0"), "tendora");
    download("4");
    EXPECT_EQ(start("tendora-3.0.0"), "tendora-4.0.0 on trial");
}

TEST_F(UpdateTest, ATrialThatTheComputersEndCutShortIsBegunAgainOnce)
{
    download("2");
    ASSERT_EQ(start(), "tendora-2.0.0 on trial");
    {
        // The block ends this Shelf, and with it the folder's lock, before start() opens another.
        Shelf yesterday(program());
        Descargada& tried = *yesterday.newest(Stage::InTrial);
        tried.tried_in = "ayer";
        ASSERT_TRUE(yesterday.set_stage(tried, Stage::InTrial));
    }
    // "ayer" is not the present boot, so the version gets a second trial. That one is marked as a
    // repeat, so the next start counts it as failed.
    EXPECT_EQ(start(), "tendora-2.0.0 on trial");
    EXPECT_EQ(start(), "tendora");
    EXPECT_TRUE(Shelf(program()).newest(Stage::Bad));
}

TEST_F(UpdateTest, TheDesktopGoesOnNamingTheInstalledProgram)
{
    // Only a regular file is accepted as the installed program, so it has to exist.
    ASSERT_TRUE(write_file(folder / "tendora", "viejo"));
    EXPECT_EQ(find_installed_program(program()), program().program);
    for (const char* version : {"2.0.0", "3.0.0", "4.0.0"}) {
        update_to(version);
        const Running updated = program(std::string("tendora-") + version);
        EXPECT_EQ(find_installed_program(updated), program().program) << version;
    }
    fs::remove(folder / "tendora");
    EXPECT_EQ(find_installed_program(program("tendora-4.0.0")).filename(), "tendora-4.0.0");
}

TEST_F(UpdateTest, ASecondStartLeavesARunningTrialAlone)
{
    download("2");
    const pid_t trial = start_program([&] { // it stops before the new version has done anything
        hand_over(program(), false, [](const fs::path&, bool) { return true; });
        return raise(SIGSTOP) == 0;
    });
    // WUNTRACED returns once the child has stopped: it is alive and still holds the trial's lock.
    waitpid(trial, nullptr, WUNTRACED);
    EXPECT_EQ(start(), "tendora");
    EXPECT_TRUE(Shelf(program()).newest(Stage::InTrial));
    kill(trial, SIGKILL);
    waitpid(trial, nullptr, 0);
    // Killing the child released its lock, so the open trial now counts as a failure.
    EXPECT_EQ(start(), "tendora");
    EXPECT_TRUE(Shelf(program()).newest(Stage::Bad));
}

TEST_F(UpdateTest, ClosingEarlyIsNoFailureUnlessTheDataDidNotOpen)
{
    download("2");
    // The callback reports that the program could not be started, so the version returns to
    // Pending and the next start tries it again.
    EXPECT_EQ(hand_over(program(), false, [](const fs::path&, bool) { return false; }), Start::Normal);
    ASSERT_EQ(start(), "tendora-2.0.0 on trial");
    leave_trial(program("tendora-2.0.0"), false);
    // The downloaded program is started directly here and begins its own trial, with no hand-over.
    ASSERT_EQ(start("tendora-2.0.0"), "tendora-2.0.0 on trial");
    leave_trial(program("tendora-2.0.0"), true);
    EXPECT_EQ(start("tendora-2.0.0"), "tendora");
}

TEST_F(UpdateTest, OnlyTheRunningVersionAndTheOneBeforeItStay)
{
    update_to("2.0.0");
    update_to("3.0.0");
    download("4");
    download("5");
    ASSERT_TRUE(write_file(shelf / ".tendora-1-1.tmp", "nue"));
    // Version 5 replaced 4 as the pending one, and 6 replaces 5. Confirming 6 keeps 3, the newest
    // confirmed before it, and drops 2; saving the shelf clears the .tmp file.
    update_to("6.0.0");
    EXPECT_EQ(programs(), (Names{"tendora-3.0.0", "tendora-6.0.0"}));
    download("5"); // an old file, played again
    EXPECT_EQ(programs().size(), 2u);
}

} // namespace
} // namespace tendora
