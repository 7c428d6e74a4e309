/*
 * Provides the server's certificate and private key from two PEM files in a folder.
 * `prepare_certificate` returns what an administrator put there as it stands, reuses the program's
 * own while it still fits, and otherwise makes and stores a new self-signed one. The mark in the
 * issuer's organisational unit separates the two cases, so what `set_subject_and_issuer` writes
 * must remain what `is_own` looks for. A folder lock covers the whole sequence of reading,
 * deciding and writing.
 */
#include "web/servidor/certificado.h"

#include "comun/archivos.h"
#include "comun/ip.h"
#include "comun/openssl.h"

#include <openssl/x509v3.h>

#include <algorithm>
#include <vector>

namespace tendora::web {

namespace {

using std::chrono::days;
using Moment = std::chrono::system_clock::time_point;
using Names = std::vector<std::string>;

constexpr std::string_view chain_file = "certificado.pem";
constexpr std::string_view key_file = "llave.pem";

/// Its organisational unit: how the program knows its own.
constexpr std::string_view own_mark = "Certificado propio de Tendora";

constexpr days lifetime{824}; // iPhones refuse more than 825.
constexpr days backdating{1}; // for a phone whose clock is behind
// The program's own certificate is replaced once 30 days or fewer remain.
constexpr days last_stretch{30};

std::time_t to_seconds(Moment moment)
{
    return std::chrono::system_clock::to_time_t(moment);
}

/// The domain is typed by hand and may carry a port or a path; what is no host name cannot stand in a certificate.
Names list_names(const std::string& address, const std::string& domain)
{
    // The allowed letters also keep commas and colons out of the names, which `add_extensions`
    // relies on when it joins them into one list.
    const auto is_of_host_name = [](char letter) {
        return (letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9') || letter == '-' ||
               letter == '.';
    };
    Names names;
    // A domain typed as "caja.local:8443/x" gives "caja.local". An empty one adds nothing, and a
    // name already listed is not added twice.
    for (const std::string& name :
         Names{address, "127.0.0.1", "localhost", domain.substr(0, domain.find_first_of(":/"))})
        if (!name.empty() && std::ranges::all_of(name, is_of_host_name) && std::ranges::count(names, name) == 0)
            names.push_back(name);
    return names;
}

bool is_own(const X509* certificate)
{
    // The buffer starts zeroed, so an issuer without this field compares as empty text. A longer
    // text is cut to 63 characters, still more than the mark has.
    char unit[64]{};
    X509_NAME_get_text_by_NID(X509_get_issuer_name(certificate), NID_organizationalUnitName, unit, sizeof unit);
    return unit == own_mark;
}

// Asks whether the program's own certificate can be used again: the key reads and fits, every
// wanted name is covered, and the dates leave enough time. A new address of the till thus leads to
// a new certificate.
bool still_serves(X509* certificate, const std::string& key_pem, const Names& names, Moment now)
{
    // An IP address matches only entries of the IP kind, and a host name only those for DNS. Both
    // calls return 1 for a match; 0 and the negative error codes count as no.
    const auto is_named = [&](const std::string& name) {
        return (is_ipv4_address(name) ? X509_check_ip_asc(certificate, name.c_str(), 0)
                                      : X509_check_host(certificate, name.c_str(), 0, 0, nullptr)) == 1;
    };
    const OwnedKey key = read_key(open_pem(key_pem));
    return key && X509_check_private_key(certificate, key.get()) == 1 && std::ranges::all_of(names, is_named) &&
           ASN1_TIME_cmp_time_t(X509_get0_notBefore(certificate), to_seconds(now)) <= 0 &&
           ASN1_TIME_cmp_time_t(X509_get0_notAfter(certificate), to_seconds(now + last_stretch)) > 0;
}

/// A browser refuses a second certificate of one issuer with the same number.
bool set_random_serial(X509* certificate)
{
    // 127 bits with the top one set are always positive, never zero, and fit in 16 bytes, within
    // the 20 that X.509 allows.
    const Owned<BIGNUM, BN_free> serial(BN_new());
    return serial && BN_rand(serial.get(), 127, BN_RAND_TOP_ONE, BN_RAND_BOTTOM_ANY) &&
           BN_to_ASN1_INTEGER(serial.get(), X509_get_serialNumber(certificate));
}

bool set_subject_and_issuer(X509* certificate)
{
    X509_NAME* subject = X509_get_subject_name(certificate);
    const auto add = [&](int field, std::string_view text) {
        return X509_NAME_add_entry_by_NID(subject, field, MBSTRING_UTF8,
                                          reinterpret_cast<const unsigned char*>(text.data()),
                                          static_cast<int>(text.size()), -1, 0);
    };
    // The issuer is a copy of the subject, as in any self-signed certificate, so the subject has
    // to be complete first.
    return add(NID_organizationalUnitName, own_mark) && add(NID_commonName, "Tendora") &&
           X509_set_issuer_name(certificate, subject);
}

bool add_extensions(X509* certificate, const Names& names)
{
    const auto add = [&](int kind, const std::string& value) {
        // No context is needed, because none of these values refers to the issuer or to a key.
        // `X509_add_ext` stores a copy, which is why the extension can be freed here.
        const Owned<X509_EXTENSION, X509_EXTENSION_free> extension(
            X509V3_EXT_conf_nid(nullptr, nullptr, kind, value.c_str()));
        return extension && X509_add_ext(certificate, extension.get(), -1);
    };
    std::string listed;
    for (const std::string& name : names)
        listed.append(listed.empty() ? "" : ",").append(is_ipv4_address(name) ? "IP:" : "DNS:").append(name);
    // `CA:FALSE` keeps a device that trusts this certificate from accepting others signed with its
    // key.
    return add(NID_basic_constraints, "critical,CA:FALSE") && add(NID_key_usage, "critical,digitalSignature") &&
           add(NID_ext_key_usage, "serverAuth") && add(NID_subject_alt_name, listed);
}

std::string text_of(const OwnedBio& written)
{
    char* text = nullptr;
    // The pointer leads into the BIO's own memory, so the text is copied while the BIO is alive.
    const long size = BIO_get_mem_data(written.get(), &text);
    return std::string(text, size);
}

Result<Certificate> make_certificate(const Names& names, Moment now)
{
    const OwnedKey key(EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256"));
    const OwnedX509 owned(X509_new());
    const OwnedBio chain_pem(BIO_new(BIO_s_mem()));
    const OwnedBio key_pem(BIO_new(BIO_s_mem()));
    X509* certificate = owned.get();
    // The chain stops at the first failure, and the null checks stand before the first use.
    // Signing comes after every field is set, because the signature covers them all. The lifetime
    // is counted from the backdated start: the end is 823 days from now, and with the last 30 days
    // excluded the certificate serves for about 793. The key is written without a passphrase.
    const bool is_made =
        key && certificate && chain_pem && key_pem && X509_set_version(certificate, X509_VERSION_3) &&
        set_random_serial(certificate) && set_subject_and_issuer(certificate) &&
        ASN1_TIME_set(X509_getm_notBefore(certificate), to_seconds(now - backdating)) &&
        ASN1_TIME_set(X509_getm_notAfter(certificate), to_seconds(now - backdating + lifetime)) &&
        X509_set_pubkey(certificate, key.get()) && add_extensions(certificate, names) &&
        X509_sign(certificate, key.get(), EVP_sha256()) && PEM_write_bio_X509(chain_pem.get(), certificate) &&
        PEM_write_bio_PrivateKey(key_pem.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    if (!is_made)
        return invalid("No se pudo crear el certificado.");
    return Certificate{text_of(chain_pem), text_of(key_pem), true};
}

Result<std::string> read_part(const std::filesystem::path& folder, std::string_view file)
{
    auto text = read_file(folder / file);
    if (!text)
        return invalid("No se pudo leer " + std::string(file) + ": " + text.error().text);
    return text;
}

Result<void> write_part(const std::filesystem::path& folder, std::string_view file, std::string_view text)
{
    auto written = create_folders(folder);
    // A failure to create the folder skips the writing and is reported in the same words, with its
    // own reason. Both files are readable by the owner only, which the unencrypted key needs.
    if (written)
        written = write_file(folder / file, text, Access::OwnerOnly);
    if (!written)
        return invalid("No se pudo guardar " + std::string(file) + ": " + written.error().text);
    return {};
}

} // namespace

Result<Certificate> prepare_certificate(const std::filesystem::path& folder, const std::string& address,
                                        const std::string& domain, Moment now)
{
    const Names names = list_names(address, domain);
    (void)create_folders(folder);     // `write_part` says why, should one be needed
    // Held until the function returns, so a second program waits and then finds the files of the
    // first.
    const FolderLock in_turn(folder); // two programs that begin together would each make one
    // An administrator's may be a link to where it is renewed.
    if (std::error_code error; exists(symlink_status(folder / chain_file, error))) {
        // The check above does not follow links, so a link whose target is missing gets here too.
        // The failed read then returns an error, and the link is not overwritten.
        const std::string chain = TRY(read_part(folder, chain_file));
        // Not passed on at once: for the program's own certificate a missing key is cured by
        // making a new pair, and only for a foreign one is it an error.
        const Result<std::string> key = read_part(folder, key_file);
        const OwnedX509 found = read_next_certificate(open_pem(chain));
        // A chain that cannot be parsed counts as foreign, so it is never replaced by one of our
        // own.
        const bool is_foreign = !found || !is_own(found.get());
        if (is_foreign && !key)
            return std::unexpected(key.error());
        // A foreign certificate is returned without looking at its names, dates or key; those are
        // the administrator's matter.
        if (is_foreign || (key && still_serves(found.get(), *key, names, now)))
            return Certificate{chain, *key};
    }
    // A power cut between the two leaves no certificate, or our own with a key that does not fit: made anew.
    const Certificate made = TRY(make_certificate(names, now));
    TRY(write_part(folder, key_file, made.key));
    TRY(write_part(folder, chain_file, made.chain));
    return made;
}

// Reads the first certificate of the chain, the server's own. The day is in UTC, and nothing is
// returned when the text or the date cannot be read.
std::optional<Date> find_last_day(const Certificate& certificate)
{
    const OwnedX509 found = read_next_certificate(open_pem(certificate.chain));
    std::tm end{};
    if (!found || !ASN1_TIME_to_tm(X509_get0_notAfter(found.get()), &end))
        return std::nullopt;
    // `tm` counts years from 1900 and months from 0, so 126 and 2 stand for March 2026.
    return Date{end.tm_year + 1900, end.tm_mon + 1, end.tm_mday};
}

} // namespace tendora::web
