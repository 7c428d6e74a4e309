/// Owning pointers to OpenSSL's objects, reading them from PEM, and strings as the bytes that it takes.
#pragma once

#include <openssl/pem.h>

#include <memory>
#include <string>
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

inline const unsigned char* bytes_of(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

inline unsigned char* room_in(std::string& text)
{
    return reinterpret_cast<unsigned char*>(text.data());
}

inline int size_of(std::string_view text)
{
    return static_cast<int>(text.size());
}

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
