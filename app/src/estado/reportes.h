/// What the screen "Reportes" remembers.
#pragma once

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"
#include "estado/dialogos.h"
#include "estado/exportar.h"
#include "estado/periodo.h"

#include <filesystem>
#include <optional>
#include <string>

namespace tendora {

/// In the order of the bar.
enum class ReportTab { Summary, Profit, Receivables, DaysAndHours, Employees, Categories, Sales, Movements, Excel };

enum class SeriesUnit { Day, Week, Month };

enum class CorrectionKind { DeleteTicket, DeleteMovement, EditMovement };

/// The window "Modificar el reporte".
struct ReportCorrection {
    static constexpr Right needs = Permission::Settings;

    enum Step { Form, Warning, Confirmation };

    CorrectionKind kind = CorrectionKind::DeleteTicket;
    Id target_id = 0;
    std::string made_at{};     ///< tells it from another that has been given its number since
    Movement stored{};         ///< as last read: a movement that is being changed
    std::string amount_text{}; ///< these three: of a movement that is being changed
    std::string method = PaymentMethod::cash;
    std::string note{};
    std::string error{};
    Step step = Warning;
};
bool draw_dialog(ReportCorrection& correction, App& app, Ui& ui); ///< reportes/correccion.cpp

struct ReportsState {
    std::string rep_desde = date_to_display(local_today());
    std::string rep_hasta = rep_desde;
    FollowedPeriod followed;
    ReportTab report_tab = ReportTab::Summary;
    SeriesUnit series_unit = SeriesUnit::Day;

    std::string pack_day_text; ///< empty: today
    FollowedPeriod followed_pack_day;
    std::string pack_amount_text;
    std::string pack_note_text;
    std::optional<Id> pack_pending_delete;

    ScreenDialog<ReportCorrection> report_correction;
    std::optional<std::filesystem::path> workbook_pending_delete;
    ExportState exporting; ///< also of the audit log

    /// The next person is not to save what this one was allowed to see, nor a bale on the day of the last one.
    void clear_at_logout()
    {
        exporting.dialog.reset();
        pack_day_text.clear();
    }
};

} // namespace tendora
