/*
 * Provides the benchmarks with a five-year shop, generated beside the program, kept between runs
 * and copied at first use, so that what they write goes to the copy. Each `open_big_shop` gives a
 * new connection to that same copy, and one connection's changes are there for the others. If the
 * shop cannot be generated or opened, the program ends with 1.
 */
#include "bench/tienda_grande.h"

#include "comun/fechas.h"
#include "db/base/abrir.h"
#include "db/caja/caja.h"
#include "muestra/tienda.h"

#include <fmt/format.h>

#include <cstdlib>

namespace tendora {

namespace {

namespace fs = std::filesystem;

[[noreturn]] void give_up(const AppError& error)
{
    fmt::print(stderr, "No five-year shop: {}\n", display_app_error(error));
    std::exit(1);
}

bool is_open_today(const fs::path& shop)
{
    auto db = open_database(shop);
    const auto shift = db ? get_open_shift(*db) : std::nullopt;
    return shift && *shift && (*shift)->opened_at.starts_with(today_text());
}

/// A copy that lasts as long as the program.
struct Copy {
    fs::path path;

    Copy()
    {
        const fs::path program = fs::read_symlink("/proc/self/exe");
        const fs::path shop = program.parent_path() / "cinco-años.db";
        // The order matters: `last_write_time` throws for a missing file. A shop older than the
        // program is made again, and so is one whose open shift is not from today.
        if (!fs::exists(shop) || fs::last_write_time(shop) < fs::last_write_time(program) || !is_open_today(shop)) {
            fs::remove(shop);
            if (const auto made = generate_shop(shop, five_years()); !made)
                give_up(made.error());
        }
        path = shop.string() + ".copia";
        fs::copy_file(shop, path, fs::copy_options::overwrite_existing);
    }
    ~Copy()
    {
        // SQLite may leave its "-wal" and "-shm" files beside the copy; removing one that does not
        // exist is no error.
        for (const char* ending : {"", "-wal", "-shm"})
            fs::remove(path.string() + ending);
    }
};

} // namespace

const fs::path& big_shop_file()
{
    static const Copy copy;
    return copy.path;
}

Db open_big_shop()
{
    auto db = open_database(big_shop_file());
    if (!db)
        give_up(db.error());
    return std::move(*db);
}

} // namespace tendora
