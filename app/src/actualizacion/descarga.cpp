/*
 * Fetches a short description of the newest version with its detached signature, and parses it
 * only once the signature fits the edition's key. If the shelf wants that version, the program is
 * downloaded into memory and compared with the signed size and SHA-256 before it is stored. Any
 * failed step ends fetch_update with its error. The shelf is asked before and after the download,
 * because its lock is not held in between.
 */
#include "actualizacion/descarga.h"

#include "comun/http.h"
#include "comun/json.h"
#include "comun/nip.h"
#include "comun/openssl.h"
#include "comun/texto.h"
#include "plataforma/carpeta_datos.h"

#include <fmt/format.h>
#include <openssl/evp.h>
#include <openssl/x509.h>

#include <algorithm>
#include <memory>

namespace tendora {

namespace {

using namespace std::chrono_literals;

constexpr std::string_view information_file = "version.json";
constexpr std::size_t largest_information = 64 << 10;
constexpr std::size_t largest_signature = 256;
// 268435456 bytes, which still fits the int in which the shift is computed.
constexpr std::int64_t largest_program = 256 << 20;

struct Offer {
    Descargada version;
    std::string file;
    std::size_t bytes = 0;
};

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;

/// Null unless it is a key on the curve P-256.
Key read_public_key(std::string_view base64)
{
    std::vector<unsigned char> der(base64.size());
    // Four characters give three bytes, so the buffer is large enough. Padding is counted as zero
    // bytes in `length`; d2i_PUBKEY goes by the DER's own length and ignores them.
    const int length = EVP_DecodeBlock(der.data(), bytes_of(base64), static_cast<int>(base64.size()));
    const unsigned char* start = der.data();
    Key key(length > 0 ? d2i_PUBKEY(nullptr, &start, length) : nullptr, EVP_PKEY_free);
    char curve[32] = "";
    // A key whose group can't be named is dropped like one on another curve.
    if (key && (!EVP_PKEY_get_group_name(key.get(), curve, sizeof curve, nullptr) ||
                std::string_view(curve) != SN_X9_62_prime256v1))
        key.reset();
    return key;
}

bool is_signed(std::string_view text, std::string_view signature, std::string_view public_key)
{
    const Key key = read_public_key(public_key);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // Compared with 1 because OpenSSL may report an error as a negative number, which would pass
    // as true.
    return key && check && EVP_DigestVerifyInit(check.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
           EVP_DigestVerify(check.get(), bytes_of(signature), signature.size(), bytes_of(text), text.size()) == 1;
}

/// A file beside the information, and nowhere else on the server.
bool is_plain_name(std::string_view name)
{
    // Slashes, percent signs and question marks fail, so "x/../programa" is refused; the ban on a
    // leading dot also rules out "..".
    const auto is_plain = [](char character) {
        const char letter = lower_ascii_letter(character);
        return (letter >= 'a' && letter <= 'z') || std::string_view("0123456789._-").contains(letter);
    };
    return !name.empty() && !name.starts_with('.') && std::ranges::all_of(name, is_plain);
}

Result<Offer> parse_offer(std::string_view text)
{
    // Text that is no JSON becomes an empty value, so it fails the checks below like any missing
    // member.
    const Json json = parse_json(text).value_or(Json());
    const auto version = parse_version(text_member(json, "version").value_or(""));
    const std::string file = text_member(json, "archivo").value_or("");
    // Stays signed until its range is checked: a missing or negative size must not turn into a
    // huge size_t.
    const std::int64_t bytes = integer_member(json, "bytes").value_or(0);
    const auto sha256 = text_member(json, "sha256");
    if (!version || !is_plain_name(file) || bytes <= 0 || bytes > largest_program || !sha256)
        return invalid("La información de la versión nueva no es válida.");
    return Offer{.version = {.version = *version,
                             .notes = text_member(json, "notas").value_or(""),
                             .sha256 = to_ascii_lower(*sha256)},
                 .file = file,
                 .bytes = static_cast<std::size_t>(bytes)};
}

class Server {
public:
    Server(const Edition& edition, std::stop_token stop) : m_edition(edition), m_stop(std::move(stop)) {}

    Result<Offer> read_offer() const
    {
        const std::string text = TRY(get(information_file, largest_information, 2min));
        const std::string signature = TRY(get(fmt::format("{}.sig", information_file), largest_signature, 2min));
        if (!is_signed(text, signature, m_edition.public_key))
            return invalid("La firma de la versión nueva no es válida.");
        return parse_offer(text);
    }

    Result<std::string> download(const Offer& offer) const
    {
        std::string program = TRY(get(offer.file, offer.bytes, 1h));
        // Both values come from the signed text, so a program swapped on the server fails here.
        if (program.size() != offer.bytes || sha256_hex(program) != offer.version.sha256)
            return invalid("La descarga no es la que se firmó.");
        return program;
    }

private:
    Result<std::string> get(std::string_view name, std::size_t most_bytes, std::chrono::milliseconds time) const
    {
        const std::string& folder = m_edition.server;
        const HttpRequest request{.url = fmt::format("{}{}{}", folder, folder.ends_with('/') ? "" : "/", name),
                                  .connect_time = 30s,
                                  .whole_time = time,
                                  .most_bytes = most_bytes,
                                  .most_redirects = 5,
                                  .stop = m_stop};
        HttpAnswer answer = TRY(send_http_request(request));
        if (answer.status != 200)
            return invalid(fmt::format("El servidor respondió con el código {}.", answer.status));
        return std::move(answer.body);
    }

    // Only a reference: the Edition must outlive the Server, as it does in fetch_update.
    const Edition& m_edition;
    std::stop_token m_stop;
};

bool is_wanted(Shelf& shelf, const Version& version)
{
    // An entry of the same or a higher version outdoes the offer: with 6.0.0 confirmed, 5.0.0 is
    // refused. Bad is not among these stages, so a bad 3.0.0 blocks only itself, through find.
    const auto is_outdone = [&](Stage stage) {
        const Descargada* const newest = shelf.newest(stage);
        return newest && newest->version >= version;
    };
    return version > shelf.running_version() && !shelf.find(version) &&
           std::ranges::none_of(std::array{Stage::Pending, Stage::InTrial, Stage::Confirmed}, is_outdone);
}

} // namespace

Result<void> fetch_update(const Edition& edition, const Running& running, std::stop_token stop)
{
    const Server server(edition, std::move(stop));
    Offer offer = TRY(server.read_offer());
    // This Shelf ends with the if statement. Kept through a download of up to an hour, its lock
    // would hold up other windows and starts.
    if (Shelf shelf(running); !is_wanted(shelf, offer.version.version))
        return {};
    const std::string program = TRY(server.download(offer));

    TRY(create_folders(running.data_dir / updates_folder));
    Shelf shelf(running);
    if (!is_wanted(shelf, offer.version.version)) // another window of the program was faster
        return {};
    // A first fallback; start_pending replaces it with the program that really begins the trial.
    offer.version.before = running.program;
    return shelf.add(std::move(offer.version), program);
}

} // namespace tendora
