/// Backups of the five-year shop: what they cost the till meanwhile, and what a power cut leaves of them.
#include "db/respaldos/respaldos.h"

#include "bench/pantalla.h"
#include "comun/archivos.h"
#include "db/base/abrir.h"
#include "db/base/ajustes.h"
#include "db/caja/caja.h"
#include "db/respaldos/copias.h"
#include "db/respaldos/lista.h"
#include "db/ventas/ventas.h"
#include "servicios/respaldo.h"
#include "servicios/sesion.h"

#include <chrono>
#include <csignal>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

namespace tendora {

namespace {

namespace fs = std::filesystem;

// Lies beside the copy of the shop and is removed with all its contents at the end of the
// benchmark. Declare it before the till, so that it outlives the till's connection.
struct BackupFolder {
    ~BackupFolder() { fs::remove_all(path); }

    std::string path = big_shop_file().string() + "-respaldos";
};

/// On the clock: waiting is what counts here.
template <class Work>
double milliseconds_of(Work work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

/// No sale and no picture is to wait more than 50 ms for it. With 0, the same without a backup, to compare.
void selling_during_a_backup(benchmark::State& state)
{
    const BackupFolder folder;
    BenchTill till(Screen::Cobrar);
    App& app = till.app;
    set_setting(app.db, "backup_dirs", folder.path).value();
    reload_settings(app);
    const Id shift = get_open_shift(app.db).value().value().id;
    const Cart cart{{new_cart_line(1, "Blusa", 50'00)}};
    const auto sell = [&] { register_simple_sale(app.db, *app.user, shift, cart, 50'00, 0).value(); };
    // One sale and one picture beforehand, so that the cost of the very first ones does not pass
    // for waiting on the backup.
    sell();
    till.draw();

    double worst_sale = 0;
    double worst_picture = 0;
    for (auto _ : state) {
        if (state.range(0))
            run_daily_backup(app, true);
        // At least 50 sales, and more for as long as the backup runs. No pass therefore ends with
        // a backup still under way, and the next never starts one on top of it. With the pause of
        // 10 ms, 50 rounds take at least half a second.
        for (int sales = 0; sales < 50 || daily_backup_is_running(app); ++sales) {
            worst_sale = std::max(worst_sale, milliseconds_of(sell));
            worst_picture = std::max(worst_picture, milliseconds_of([&] { till.draw(); }));
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }
    // A message left in the status line is reported as the benchmark's error.
    if (app.status)
        state.SkipWithError(app.status->text.c_str());
    state.counters["worst_sale_ms"] = worst_sale;
    state.counters["worst_picture_ms"] = worst_picture;
}
BENCHMARK(selling_during_a_backup)->Arg(0)->Arg(1)->Iterations(5)->Unit(benchmark::kMillisecond);

// Opens and closes its own connection, so the benchmark below holds none when it forks: SQLite
// does not allow one to be carried into the child. Only one folder is given, hence `at(0)`.
void back_up_big_shop(const std::string& folder, bool force)
{
    Db db = open_light_database(big_shop_file()).value();
    run_daily_backups(db, std::span(&folder, 1), force, std::nullopt).at(0).made.value();
}

/// Whatever has a backup's name is sound, and the next run removes the rest.
void backups_killed_at_random_moments(benchmark::State& state)
{
    const BackupFolder folder;
    // Gives the length of one backup, and leaves a finished one in the folder before the first
    // kill.
    const double whole = milliseconds_of([&] { back_up_big_shop(folder.path, true); });
    std::mt19937 dice(std::random_device{}());
    double half_written = 0;
    for (auto _ : state) {
        const pid_t program = fork();
        // The child never leaves this loop, so it cannot return into the benchmark library; only
        // the signal ends it.
        while (program == 0)
            back_up_big_shop(folder.path, true);
        // If a backup takes 200 ms, the kill comes after 0 to 400 ms: during the first backup,
        // between two, or in a later one.
        std::this_thread::sleep_for(
            std::chrono::duration<double, std::milli>(std::uniform_real_distribution(0.0, 2 * whole)(dice)));
        kill(program, SIGKILL);
        // Once this returns the child is gone, and nothing writes to the folder while it is
        // listed.
        waitpid(program, nullptr, 0);

        const std::vector<std::string> names = list_file_names(folder.path).value();
        // Adds 1 or 0: a folder at rest holds a single file, as the check at the end of the pass
        // demands.
        half_written += names.size() > 1;
        for (const std::string& name : names)
            if (is_backup_name(name) && !check_backup_file(fs::path(folder.path) / name))
                return state.SkipWithError("a backup is damaged");
        back_up_big_shop(folder.path, false);
        if (list_file_names(folder.path).value().size() != 1)
            return state.SkipWithError("something half written stayed");
    }
    state.counters["backup_ms"] = whole;
    state.counters["half_written"] = half_written;
}
BENCHMARK(backups_killed_at_random_moments)->Iterations(20)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
