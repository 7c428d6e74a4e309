/*
 * Reads and writes the small text file that holds the till's address and the tunnel's key. Lines
 * starting with "#" are remarks, `cf_id=` and `cf_secret=` carry the key, and the first other line
 * is the address. Both directions clean the values in the same way, so a file edited by hand reads
 * like one written here; the secret is sealed on writing.
 */
#include "remoto/conexion.h"

#include "comun/archivos.h"
#include "comun/texto.h"
#include "plataforma/carpeta_datos.h"
#include "plataforma/secretos.h"

#include <fmt/core.h>

namespace tendora {
namespace {

constexpr std::string_view id_prefix = "cf_id=";
constexpr std::string_view secret_prefix = "cf_secret=";

std::string read_secret(std::string_view written)
{
    // An unsealed value is taken as it stands, so a secret may be typed into the file. One that
    // cannot be unsealed becomes empty, and then no key is sent.
    const std::string value = clean_key_value(written);
    return is_sealed_secret(value) ? unseal_secret(value).value_or("") : value;
}

std::string normalize_page_address(std::string_view typed)
{
    std::string_view address = trim(typed);
    while (address.ends_with('/'))
        address.remove_suffix(1);
    const bool has_scheme = address.starts_with("https://") || address.starts_with("http://");
    return fmt::format("{}{}", has_scheme ? "" : "https://", address);
}

} // namespace

std::optional<RemoteConfig> read_remote_config(const std::filesystem::path& data_folder)
{
    const auto text = read_file(data_folder / connection_file);
    // A single invalid byte anywhere rejects the whole file, address included.
    if (!text || !is_valid_utf8(*text))
        return std::nullopt;
    RemoteConfig config;
    // The first address stays, but a later key line replaces an earlier one. `trim` also removes
    // the "\r" of Windows line ends.
    for (const std::string& whole_line : split(*text, '\n')) {
        const std::string_view line = trim(whole_line);
        if (line.starts_with(id_prefix))
            config.cf_id = clean_key_value(line.substr(id_prefix.size()));
        else if (line.starts_with(secret_prefix))
            config.cf_secret = read_secret(line.substr(secret_prefix.size()));
        else if (config.url.empty() && !line.empty() && !line.starts_with('#'))
            config.url = normalize_page_address(line);
    }
    return config.url.empty() ? std::nullopt : std::optional(config);
}

Result<void> write_remote_config(const std::filesystem::path& data_folder, const RemoteConfig& typed)
{
    std::string text = fmt::format("# Esta computadora NO es la caja del negocio: solo se conecta a ella.\n"
                                   "# Para volverla caja, borra este archivo.\n{}\n",
                                   normalize_page_address(typed.url));
    // Without an id the secret is not written either, even if one was typed.
    if (!trim(typed.cf_id).empty()) {
        // `TRY` returns before the file is touched, so a failed sealing leaves the existing one as
        // it was.
        const std::string sealed = TRY(seal_secret(clean_key_value(typed.cf_secret)));
        text += fmt::format("# Llave de servicio de Cloudflare Access (no la compartas).\n{}{}\n{}{}\n", id_prefix,
                            clean_key_value(typed.cf_id), secret_prefix, sealed);
    }
    return write_file(data_folder / connection_file, text, Access::OwnerOnly);
}

std::string clean_key_value(std::string_view pasted)
{
    std::string_view value = trim(pasted);
    // Only ASCII letters are lowered, which keeps the length, so the label's size fits the
    // original text too.
    for (const std::string_view label :
         {"cf-access-client-id:", "cf-access-client-secret:", "client id:", "client secret:"})
        if (to_ascii_lower(value).starts_with(label))
            value.remove_prefix(label.size());

    std::string key;
    // Blanks and quotes are dropped everywhere, not just at the ends: "muy secreto" gives
    // "muysecreto".
    for (std::size_t position = 0; position < value.size();)
        if (const char32_t character = next_character(value, position);
            !is_white_space(character) && character != '"' && character != '\'')
            append_character(key, character);
    return key;
}

} // namespace tendora
