/// Imports far larger than a small shop's, into the shop of five years.
#include "db/importar/importar.h"

#include "bench/tienda_grande.h"
#include "db/base/abrir.h"
#include "db/usuarios/usuarios.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

namespace tendora {
namespace {

/// On a copy, so that the other benchmarks keep their shop. "{0}" in a cell is the number of its row.
void import_rows(benchmark::State& state, const ImportSheet& pattern)
{
    // The pattern's first row is the header and is copied as it is; its last row is the model for
    // all the others.
    ImportSheet sheet = {pattern.front()};
    for (std::int64_t number = 1; number <= state.range(); ++number) {
        sheet.emplace_back();
        // The cells are known only at run time, hence fmt::runtime. A cell without a placeholder,
        // such as "Talla M", comes out unchanged.
        for (const std::string& cell : pattern.back())
            sheet.back().push_back(fmt::format(fmt::runtime(cell), number));
    }
    const std::filesystem::path copy = big_shop_file().string() + ".importar";
    Db shop = open_big_shop();
    vacuum_into(shop, copy).value();
    {
        // The inner block ends the life of `db` before its file is removed.
        Db db = open_light_database(copy).value();
        const User admin = list_active_admins(db).value().front();
        // The header is not a created row: 20,001 rows in the sheet must give 20,000.
        for (auto _ : state)
            if (import_sheet_rows(db, admin, sheet, ImportKind::Detect).value().created != sheet.size() - 1)
                state.SkipWithError("not every row came in");
    }
    std::filesystem::remove(copy);
}

// Row 42 becomes "maría núñez 42" with the telephone 614-0000042 and the balance $42.50.
const ImportSheet customers = {
    {"Nombre", "Teléfono", "Dirección", "Notas", "Límite", "Saldo", "Fecha"},
    {"maría núñez {0}", "614-{0:07}", "Calle {0}", "Talla M", "2000", "${0}.50", "5/3/2024"}};
// The row number ends the ticket, which keeps the tickets distinct: row 42 has 25031214300542.
const ImportSheet layaways = {{"Ticket", "Cliente", "Total", "Abonado", "Vencimiento"},
                              {"250312143005{0}", "maría núñez {0}", "900", "100", "5/3/2026"}};
const ImportSheet catalogue = {{"Producto", "Precio", "Existencia", "Costo"}, {"Artículo {0}", "{0}", "3", "40"}};

// A single pass, because a second would bring the same rows into a copy that already has them.
BENCHMARK_CAPTURE(import_rows, customers, customers)->Arg(20'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(import_rows, layaways, layaways)->Arg(20'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(import_rows, catalogue, catalogue)->Arg(20'000)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace tendora
