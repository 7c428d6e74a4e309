/*
 * Calls prepare_certificate on a folder of the test's own, with the clock moved by days, and looks
 * at the files it leaves and at what the next call makes of them. What one call writes is what the
 * following call finds, so the order within a test matters. An equal chain means that the stored
 * certificate was used again.
 */
#include "comun/archivos.h"
#include "comun/openssl.h"
#include "pruebas/mundo/carpeta.h"
#include "web/servidor/certificado.h"

#include <gtest/gtest.h>
#include <openssl/x509v3.h>

#include <future>

namespace tendora::web {

namespace {

using std::chrono::days;

class CertificateTest : public testing::Test {
protected:
    Certificate prepare(const std::string& address = "192.168.1.20", days later = {})
    {
        return prepare_certificate(folder.path(), address, domain, std::chrono::system_clock::now() + later)
            .value();
    }

    TestFolder folder;
    std::string domain = "tienda.example";
};

TEST_F(CertificateTest, IsMadeForAllItsNamesAndKeptFromOthers)
{
    domain = "tienda.example:8443";
    const Certificate made = prepare();
    const OwnedX509 read = read_next_certificate(open_pem(made.chain));
    for (const char* address : {"192.168.1.20", "127.0.0.1"})
        EXPECT_EQ(X509_check_ip_asc(read.get(), address, 0), 1);
    for (const char* name : {"localhost", "tienda.example"})
        EXPECT_EQ(X509_check_host(read.get(), name, 0, 0, nullptr), 1);
    int lifetime = 0, seconds = 0;
    ASN1_TIME_diff(&lifetime, &seconds, X509_get0_notBefore(read.get()), X509_get0_notAfter(read.get()));
    EXPECT_LT(lifetime, 825);
    using enum std::filesystem::perms;
    EXPECT_EQ(status(folder / "llave.pem").permissions(), owner_read | owner_write);
}

TEST_F(CertificateTest, ProgramsThatBeginTogetherShareOne)
{
    std::vector<std::future<Certificate>> made;
    for (int program = 0; program < 4; ++program)
        made.push_back(std::async(std::launch::async, [&] { return prepare(); }));
    const std::string kept = made.front().get().chain;
    for (std::size_t other = 1; other < made.size(); ++other)
        EXPECT_EQ(made[other].get().chain, kept);
}

TEST_F(CertificateTest, TheProgramsOwnIsMadeAnewOnlyWhenItNoLongerServes)
{
    const Certificate first = prepare();
    EXPECT_TRUE(first.is_new);
    // About 123 days are still left at day 700 and the certificate is kept; at day 800, below,
    // some 23 are left and it is made anew.
    EXPECT_EQ(prepare("192.168.1.20", days(700)).chain, first.chain);
    EXPECT_TRUE(prepare("192.168.1.21").is_new);

    // The first key now lies beside the second chain. Address and domain still fit, so the
    // mismatched pair is the one reason for a new certificate.
    write_file(folder / "llave.pem", first.key).value();
    EXPECT_TRUE(prepare("192.168.1.21").is_new);

    // This text cannot be a host name, so it must not count as a name that the certificate lacks.
    domain = "ñandú, mi tienda";
    EXPECT_FALSE(prepare("192.168.1.21").is_new);
    domain = "otra.example";
    EXPECT_TRUE(prepare("192.168.1.21").is_new);
    EXPECT_TRUE(prepare("192.168.1.21", days(800)).is_new);
    const auto today = std::chrono::floor<days>(std::chrono::system_clock::now()).time_since_epoch().count();
    EXPECT_EQ(find_last_day(first), date_from_days(today + 823));
}

TEST_F(CertificateTest, AnAdministratorsIsNeverReplaced)
{
    const Certificate own = prepare();
    const OwnedX509 changed = read_next_certificate(open_pem(own.chain));
    // With an entry gone from the issuer, it no longer equals the subject, and the certificate
    // does not pass for the program's own. The deleted entry belongs to the caller, who frees it.
    X509_NAME_ENTRY_free(X509_NAME_delete_entry(X509_get_issuer_name(changed.get()), 0));
    X509_sign(changed.get(), read_key(open_pem(own.key)).get(), EVP_sha256());
    PEM_write_bio_X509(OwnedBio(BIO_new_file((folder / "certificado.pem").c_str(), "w")).get(), changed.get());
    const std::string theirs = read_file(folder / "certificado.pem").value();

    EXPECT_EQ(prepare("10.0.0.7", days(900)).chain, theirs);

    remove(folder / "llave.pem");
    EXPECT_TRUE(prepare_certificate(folder.path(), "10.0.0.7", "").error().text.contains("llave.pem"));
    EXPECT_EQ(read_file(folder / "certificado.pem"), theirs);
}

} // namespace

} // namespace tendora::web
