/// Writes a made-up shop to try the program with.
#include "comun/archivos.h"
#include "muestra/surtido.h"
#include "muestra/tienda.h"

#include <fmt/format.h>

#include <cstdio>
#include <span>

using namespace tendora;

namespace {

constexpr std::string_view usage = R"(Uso: tendora_tienda ARCHIVO [--grande | --vieja] [clave=valor …]

Escribe una tienda inventada: dos meses de ventas; con --grande, cinco años; con --vieja, diez.
Cada clave=valor es un ajuste de la tienda, por ejemplo:
    tendora_tienda programa/datos/tendora.db printer=Tickets withdraw_policy=tope lock_minutes=5
)";

} // namespace

int main(int count, char** texts)
{
    const std::span arguments(texts, static_cast<std::size_t>(count));
    // The file has to come first; an option in its place shows the usage. Misuse exits with 2, a
    // failure while writing with 1.
    if (arguments.size() < 2 || std::string_view(arguments[1]).starts_with('-')) {
        fmt::print(stderr, "{}", usage);
        return 2;
    }
    const std::filesystem::path path = arguments[1];
    ShopOptions options;
    for (const std::string_view argument : arguments.subspan(2)) {
        // Splits at the first equals sign, so a value may contain more of them or be empty, but a
        // key may not be empty.
        const std::size_t equals = argument.find('=');
        if (argument == "--grande") {
            // Replaces all the options, so the settings read so far are handed over. If both sizes
            // are given, the later one wins.
            options = five_years(std::move(options.settings));
        } else if (argument == "--vieja") {
            options = ten_years(std::move(options.settings));
        } else if (equals != std::string_view::npos && equals > 0) {
            options.settings.emplace_back(argument.substr(0, equals), argument.substr(equals + 1));
        } else {
            fmt::print(stderr, "No se entiende \"{}\".\n\n{}", argument, usage);
            return 2;
        }
    }

    // A bare file name has no folder to make, and that counts as success.
    Result<void> done = path.has_parent_path() ? create_folders(path.parent_path()) : Result<void>{};
    if (done)
        done = generate_shop(path, options);
    if (!done) {
        fmt::print(stderr, "{}\n", display_app_error(done.error()));
        return 1;
    }
    fmt::print("{}\n", path.string());
    // Reached only when the shop has been written, so these names and PINs belong to a finished
    // store.
    for (const StaffMember& member : sample_staff)
        fmt::print("    {:<38}{:<10}NIP {}\n", member.name, member.role, member.pin);
    return 0;
}
