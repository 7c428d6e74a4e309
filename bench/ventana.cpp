/// What the layout layer costs without any shop behind it: a full screen is to take less than 0.3 ms, a table of
/// 5,000 rows less than 4 ms.
#include "gui/context.h"
#include "widgets/galeria.h"

#include <benchmark/benchmark.h>

namespace tendora {

namespace {

struct Canvas {
    Canvas() { context.set_screen({1366, 800}); }

    Fonts fonts{1, window_font_sizes};
    Context context{fonts};
};

void full_screen(benchmark::State& state)
{
    Canvas canvas;
    Gallery gallery;
    for (auto _ : state)
        canvas.context.picture(.016, [&](Ui& ui) { draw_gallery(ui, gallery); });
}
BENCHMARK(full_screen)->Unit(benchmark::kMillisecond);

/// With `sees_all` the screen names every row, as a short table does.
void table_of_5000_rows(benchmark::State& state)
{
    constexpr std::size_t count = 5000;
    const bool sees_all = state.range(0) != 0;
    Canvas canvas;
    const auto draw_row = [](Ui& table, std::size_t row) {
        for (const std::string_view text : {"26/12/2026 18:49", "María", "Venta", "Begoña Ibáñez", "$1,254.00"})
            label(table, text);
        label(table, std::to_string(row));
        table.end_row();
    };
    const auto draw_table = [&](Ui& table) {
        if (sees_all)
            for (std::size_t row = 0; row < count; ++row)
                draw_row(table, row);
        else
            table.rows(count, [&](std::size_t row) { draw_row(table, row); });
    };
    for (auto _ : state)
        canvas.context.picture(
            .016, [&](Ui& ui) { ui.scroll(ui.avail().y, [&](Ui& view) { view.table(6, {}, draw_table); }); });
}
BENCHMARK(table_of_5000_rows)->ArgName("sees_all")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
