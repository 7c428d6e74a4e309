/// Owning pointers to OpenSSL's objects, and reading them from PEM.
#pragma once

#include <openssl/pem.h>

#include <memory>
#include <string_view>

namespace tendora {

template <auto release>
struct Releases {
    void operator()(auto* object) const { release(object); }
};

template <class T, auto release>
using Owned = std::unique_ptr<T, Releases<release>>;

using OwnedBio = Owned<BIO, BIO_free>;
using OwnedKey = Owned<EVP_PKEY, EVP_PKEY_free>;
using OwnedX509 = Owned<X509, X509_free>;

inline OwnedBio open_pem(std::string_view pem)
{
    return OwnedBio(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())));
}

inline OwnedX509 read_next_certificate(const OwnedBio& pem)
{
    return OwnedX509(pem ? PEM_read_bio_X509(pem.get(), nullptr, nullptr, nullptr) : nullptr);
}

inline OwnedKey read_key(const OwnedBio& pem)
{
    char no_password[] = ""; // Without one, a locked key is asked about on the terminal.
    return OwnedKey(pem ? PEM_read_bio_PrivateKey(pem.get(), nullptr, nullptr, no_password) : nullptr);
}

} // namespace tendora
