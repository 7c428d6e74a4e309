/*
 * Reads config.toml into a Config and rewrites its ip line in place. Loading and saving both go
 * through read_config_text, which writes the example when the file is missing; parse_config then
 * checks types, brings numbers within bounds and resolves paths against the folder. Saving works
 * on the lines of the text and not on the parsed table, so comments and order survive. The first
 * failure ends the call and is returned as a Spanish sentence.
 */
#include "web/base/config.h"

#include "comun/archivos.h"
#include "comun/ip.h"
#include "comun/texto.h"

#include <fmt/core.h>

#include <algorithm>

// Must stand before the include: without exceptions, toml::parse returns a result that has to be
// tested before its table is used.
#define TOML_EXCEPTIONS 0
#define TOML_ENABLE_FORMATTERS 0
#include <toml++/toml.h>

namespace tendora::web {
namespace {

constexpr std::string_view file_name = "config.toml";

// The values must equal the defaults in Config and parse_config, and the ranges in the comments
// those of the numbers table there.
constexpr std::string_view example = R"(# La página del celular. Los cambios valen al volver a abrir el programa.

# Base de datos de la caja. El programa de la caja siempre usa la suya.
ruta_base = "../tendora.db"

# Dirección de esta computadora en el Wi-Fi de la tienda. Vacía: se averigua sola.
ip = ""

# Puerto de la página (de 1 a 65535).
puerto = 8443

# Con cuántos días de anticipación se avisa de un apartado por vencer (de 0 a 365).
dias_por_vencer = 3

# Con estas piezas o menos, una categoría sin mínimo propio cuenta como baja.
stock_bajo = 3

# Minutos sin usarse tras los que se cierra la sesión de un celular (de 1 a 1440).
minutos_sesion = 30

# Días que se guardan los registros (de 1 a 3650).
dias_registros = 30

# Base de datos propia de la página: cambios hechos desde el celular y avisos.
ruta_bitacora = "bitacora.db"

# Nombre con el que se llega a la página desde fuera de la tienda, si lo hay.
dominio = ""
)";

std::unexpected<AppError> unreadable(std::string_view why)
{
    return invalid(fmt::format("No se pudo leer config.toml: {}", why));
}

Result<std::string> read_config_text(const std::filesystem::path& folder)
{
    std::error_code failure;
    // When the check itself fails, nothing is written, so a file that may exist is not replaced by
    // the example.
    if (!std::filesystem::exists(folder / file_name, failure) && !failure)
        if (const auto written = write_file(folder / file_name, example); !written)
            return unreadable(written.error().text);
    auto text = read_file(folder / file_name);
    if (!text)
        return unreadable(text.error().text);
    return text;
}

// A missing key gives otherwise; a value of another type is a failure that names its line. Nothing
// is converted: 3.0 or '3' is no integer.
template <class T>
Result<T> read_value(const toml::table& table, std::string_view key, T otherwise)
{
    const toml::node* value = table.get(key);
    if (!value)
        return otherwise;
    if (!value->is<T>())
        return unreadable(fmt::format("en la línea {} debe ir {}.", value->source().begin.line,
                                      std::integral<T> ? "un número entero" : "un texto entre comillas"));
    return value->as<T>()->get();
}

Result<std::string> read_text(const toml::table& table, std::string_view key, std::string_view otherwise = "")
{
    const std::string text = TRY(read_value<std::string>(table, key, ""));
    return std::string(trim(text).empty() ? otherwise : trim(text));
}

std::string describe_bad_ip(std::string_view ip)
{
    return fmt::format("«{}» no es una IP válida. Son cuatro números, como 192.168.1.50.", ip);
}

Result<Config> parse_config(const std::filesystem::path& folder, std::string_view text)
{
    const toml::parse_result parsed = toml::parse(text);
    if (!parsed)
        return unreadable(fmt::format("hay un error en la línea {} ({}).", parsed.error().source().begin.line,
                                      parsed.error().description()));
    const toml::table& table = parsed.table();

    Config config{.folder = folder};
    // Each value is a reference into config, so it holds the default going in and the clamped
    // number coming out: puerto = 0 becomes 1, and minutos_sesion = 99999 becomes 1440.
    const struct {
        std::string_view key;
        std::int64_t& value;
        std::int64_t lowest, highest;
    } numbers[]{{"puerto", config.puerto, 1, 65535},
                {"dias_por_vencer", config.dias_por_vencer, 0, 365},
                {"stock_bajo", config.stock_bajo, 0, 1'000'000},
                {"minutos_sesion", config.minutos_sesion, 1, 1440},
                {"dias_registros", config.dias_registros, 1, 3650}};
    for (const auto& number : numbers) {
        const std::int64_t value = TRY(read_value(table, number.key, number.value));
        number.value = std::clamp(value, number.lowest, number.highest);
    }

    const std::string till = TRY(read_text(table, "ruta_base", "../tendora.db"));
    const std::string bitacora = TRY(read_text(table, "ruta_bitacora", "bitacora.db"));
    const std::string ip = TRY(read_text(table, "ip"));
    const std::string domain = TRY(read_text(table, "dominio"));
    // An absolute path in the file replaces the folder, as operator/ does with one.
    config.ruta_base = folder / till;
    config.ruta_bitacora = folder / bitacora;
    if (is_ipv4_address(ip))
        config.ip = ip;
    else if (!ip.empty())
        return unreadable(describe_bad_ip(ip));
    // Lower case comes first, as remove_scheme knows the schemes only in small letters. The view
    // it returns points into the temporary, which lives until the assignment has copied it.
    config.dominio = remove_scheme(to_ascii_lower(domain));
    // With nothing but slashes, or nothing at all, npos + 1 is 0 and the whole text is erased.
    config.dominio.erase(config.dominio.find_last_not_of('/') + 1);
    return config;
}

bool is_ip_line(std::string_view line)
{
    const std::string_view key = trim(line.substr(0, line.find('=')));
    return line.contains('=') && (key == "ip" || key == "\"ip\"" || key == "'ip'");
}

} // namespace

Result<Config> load_web_config(const std::filesystem::path& folder)
{
    const std::string text = TRY(read_config_text(folder));
    return parse_config(folder, text);
}

Result<void> save_page_ip(const std::filesystem::path& folder, std::string_view ip)
{
    ip = trim(ip);
    if (!is_ipv4_address(ip))
        return invalid(describe_bad_ip(ip));

    const std::string text = TRY(read_config_text(folder));
    std::vector<std::string> lines = split(text, '\n');
    // Below a table's head, a key belongs to that table.
    const auto top_end = std::ranges::find_if(lines, [](const auto& line) { return trim(line).starts_with('['); });
    const std::string line = fmt::format("ip = \"{}\"", ip);
    // Only lines above the first table are searched. If none is the ip line, the new one goes in
    // front of that table, or at the end. A text closed by a newline has an empty last element
    // there, and the line goes before it so that the file still ends in a newline.
    if (const auto old = std::find_if(lines.begin(), top_end, is_ip_line); old != top_end)
        *old = old->ends_with('\r') ? line + '\r' : line;
    else
        lines.insert(top_end == lines.end() && !lines.empty() && lines.back().empty() ? top_end - 1 : top_end,
                     line);

    if (const auto written = write_file(folder / file_name, join(lines, "\n")); !written)
        return invalid(fmt::format("No se pudo guardar config.toml: {}", written.error().text));
    return {};
}

std::string_view remove_scheme(std::string_view address)
{
    for (const std::string_view scheme : {"https://", "http://"})
        while (address.starts_with(scheme))
            address.remove_prefix(scheme.size());
    return address;
}

} // namespace tendora::web
