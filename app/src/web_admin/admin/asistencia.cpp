/*
 * Answers the web admin's requests about attendance and overtime. Handlers that take a day parse
 * it before anything else, so a bad date ends the request before the database is read or written.
 * TRY passes an error on as the answer, and what follows it runs on success. Amounts and minutes
 * go out as plain numbers in Json, while changes are answered with a sentence to show.
 */
#include "db/pagos/asistencia.h"

#include "comun/nomina.h"
#include "comun/origen_dinero.h"
#include "db/pagos/horas_extra.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

namespace tendora::web_admin {
namespace {

Json attendance_rows(std::span<const AttendanceRow> sheet)
{
    // "debe" is 0 both for a day pay of zero and for none at all; "diaria" tells the two apart.
    Json rows = Json::array();
    for (const AttendanceRow& line : sheet)
        rows.push_back({
            {"usuario", line.user_id},
            {"nombre", line.name},
            {"anotado", line.recorded},
            {"trabajo", line.worked},
            {"pagado", line.paid},
            {"diaria", line.day_pay.has_value()},
            {"debe", line.day_pay.value_or(0)},
            {"frecuencia", line.frequency_label},
        });
    return rows;
}

std::vector<AttendanceMark> to_attendance_marks(std::span<const FilaAsistencia> rows)
{
    std::vector<AttendanceMark> marks;
    for (const FilaAsistencia& row : rows)
        marks.push_back({.user_id = row.usuario, .worked = row.trabajo, .pay = row.pago});
    return marks;
}

} // namespace

Answer show_attendance(Db& db, const User&, const Dia& body)
{
    const Date day = TRY(parse_day(body.dia));
    const auto sheet = TRY(get_attendance_sheet(db, to_stored_day(day)));
    return Json{{"dia", to_stored_day(day)}, {"filas", attendance_rows(sheet)}};
}

Answer edit_attendance(Db& db, const User& user, const AsistenciaD& body)
{
    const Date day = TRY(parse_day(body.dia));
    // Without a source the money comes from the drawer. The view points into body or at the
    // constant, so it holds for the whole call.
    const std::string_view source = body.origen.empty() ? drawer_source : body.origen;
    const std::int64_t payments =
        TRY(mark_attendance(db, user, to_stored_day(day), to_attendance_marks(body.filas), source));
    // Attendance can be saved without a payment, and then the message doesn't mention any.
    if (payments == 0)
        return done("Asistencia guardada.");
    return done(
        fmt::format("Asistencia guardada. Se registraron {} pago{} del día.", payments, payments == 1 ? "" : "s"));
}

Answer show_overtime_quote(Db& db, const User&, const ExtraQ& body)
{
    const Date day = TRY(parse_day(body.dia));
    const Cents pay = TRY(quote_overtime_pay(db, body.usuario, day, body.minutos));
    const std::int64_t week = TRY(sum_week_overtime_minutes(db, body.usuario, day));
    // The cap is looked up by the year of the day asked for and, like "semana", goes out in
    // minutes.
    return Json{{"pago", pay}, {"semana", week}, {"tope", get_double_pay_cap_minutes(day.year)}};
}

Answer record_overtime(Db& db, const User& user, const ExtraD& body)
{
    const Date day = TRY(parse_day(body.dia));
    TRY(add_overtime(db, user, body.usuario, to_stored_day(day), body.minutos, body.pago, body.nota));
    // Appended right behind a full stop in both messages, so a warning has to bring its own
    // leading space.
    const std::string warning = warn_of_paid_day(db, body.usuario, day);
    // The hours are stored: an error now would have them entered a second time.
    const Result<std::int64_t> week = sum_week_overtime_minutes(db, body.usuario, day);
    const std::int64_t cap = get_double_pay_cap_minutes(day.year);
    // A sum that couldn't be read is treated like one within the cap: the hours are confirmed
    // without a remark. Reaching the cap exactly isn't over it.
    if (!week || *week <= cap)
        return done("Horas extra guardadas." + warning);
    // The cap is in minutes and shown in whole hours: 540 would read as 9 h.
    return done(fmt::format("Horas extra guardadas. Esa semana suma {} y supera el límite de {} h.{}",
                            format_minutes_as_hours(*week), cap / 60, warning));
}

Answer remove_overtime(Db& db, const User& user, const SoloId& body)
{
    TRY(delete_overtime(db, user, body.id));
    return done("Horas extra borradas.");
}

} // namespace tendora::web_admin
