/// The shop of five years that every benchmark measures on. It is made once, beside the benchmark program, and
/// again when that was built anew or another day has begun. Each run works on its own copy, so benchmarks may
/// write.
///
///     void list_users_of_five_years(benchmark::State& state)
///     {
///         Db db = open_big_shop();
///         for (auto _ : state)
///             benchmark::DoNotOptimize(list_users(db));
///     }
///     BENCHMARK(list_users_of_five_years);
#pragma once

#include "db/base/db.h"

#include <filesystem>

namespace tendora {

/// This run's copy.
const std::filesystem::path& big_shop_file();

/// A new handle on it, as the till opens its store. Ends the program when that fails: there is nothing to measure.
Db open_big_shop();

} // namespace tendora
