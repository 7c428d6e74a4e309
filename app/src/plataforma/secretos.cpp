/*
 * Seals texts with AES-GCM under a key kept in the user's configuration folder. Sealing makes the
 * key when there is none; unsealing only reads it, since a new key could open nothing. The sealed
 * text is the mark followed by the base64url of nonce and sealed bytes, and unsealing takes it
 * apart in the same order.
 */
#include "plataforma/secretos.h"

#include "comun/archivos.h"
#include "comun/cifrado.h"
#include "plataforma/carpeta_datos.h"

namespace tendora {
namespace {

constexpr std::string_view mark = "sellado:";
constexpr int key_size = 32;

std::filesystem::path key_file()
{
    return user_config_home() / "tendora" / "llave";
}

/// A damaged key opens nothing any more, and gives way to a new one.
Result<std::string> find_or_make_key()
{
    const std::filesystem::path file = key_file();
    TRY(create_folders(file.parent_path()));
    const FolderLock lock(file.parent_path());
    if (std::error_code unreadable; std::filesystem::exists(file, unreadable)) {
        std::string kept = TRY(read_file(file));
        // A failed read leaves through TRY and spares the file; only a key of another length than
        // 32 falls through and is replaced.
        if (kept.size() == key_size)
            return kept;
    }
    std::string key = TRY(draw_random_bytes(key_size));
    TRY(write_file(file, key, Access::OwnerOnly));
    return key;
}

} // namespace

Result<std::string> seal_secret(std::string_view secret)
{
    const std::string key = TRY(find_or_make_key());
    const std::string nonce = TRY(draw_random_bytes(gcm_nonce_size));
    const std::string sealed = TRY(seal_with_aes_gcm(key, nonce, secret));
    return std::string(mark) + encode_base64url(nonce + sealed);
}

bool is_sealed_secret(std::string_view text)
{
    return text.starts_with(mark);
}

std::optional<std::string> unseal_secret(std::string_view sealed)
{
    const auto key = read_file(key_file());
    const auto bytes = is_sealed_secret(sealed) ? decode_base64url(sealed.substr(mark.size())) : std::nullopt;
    // The length is checked first because substr() throws when the start lies past the end.
    if (!key || !bytes || bytes->size() < gcm_nonce_size)
        return std::nullopt;
    return open_with_aes_gcm(*key, bytes->substr(0, gcm_nonce_size), bytes->substr(gcm_nonce_size));
}

} // namespace tendora
