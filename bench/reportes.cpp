// "Reportes" on the five-year shop. A tab's figures are to take less than 50 ms for a month, 250 ms for a year and
// 1 s for all five years ("Por cobrar": 180 ms); a month's workbook less than 1 s.
#include "estado/reportes.h"

#include "bench/pantalla.h"
#include "db/base/lecturas.h"
#include "reportes/libro.h"
#include "reportes/pantalla.h"

namespace tendora {

namespace {

/// The arguments: the tab, and the days of the period.
struct ReportsDesk : BenchTill {
    explicit ReportsDesk(const benchmark::State& state) : BenchTill(Screen::Reportes)
    {
        app.reports.report_tab = static_cast<ReportTab>(state.range(0));
        app.reports.rep_desde = date_to_display(add_days(local_today(), 1 - state.range(1)));
    }

    /// With what is read in the background, but without the frame, whose badge would have all alerts worked out.
    void read_figures()
    {
        const auto draw_alone = [&](Ui& ui) { draw_reports_screen(app, ui); };
        for (int picture = 0; picture < 2; ++picture) {
            app.db.memory().start_picture(app.db);
            context.picture(.016, draw_alone);
            wait_for_tasks();
        }
    }
};

const std::vector<std::int64_t> all_tabs = benchmark::CreateDenseRange(0, 8, 1);

void reports_picture(benchmark::State& state)
{
    ReportsDesk desk(state);
    desk.read_figures();
    desk.read_figures();
    measure_pictures(state, desk);
}
BENCHMARK(reports_picture)->ArgsProduct({all_tabs, {1826}})->Iterations(500)->Unit(benchmark::kMillisecond);

void reports_figures(benchmark::State& state)
{
    ReportsDesk desk(state);
    desk.read_figures();
    for (auto _ : state) {
        desk.app.db.memory().forget();
        desk.read_figures();
    }
}
BENCHMARK(reports_figures)
    ->ArgsProduct({all_tabs, {31, 365, 1826}})
    ->Iterations(3)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

void workbook_of_a_month(benchmark::State& state)
{
    Db db = open_big_shop();
    const User admin = find_user(db, 1).value().value();
    for (auto _ : state)
        if (!export_report_to_excel(db, admin, "Tienda", date_in_days(-30), today_text(),
                                    big_shop_file().parent_path() / "mes.xlsx"))
            std::abort();
}
BENCHMARK(workbook_of_a_month)->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace tendora
