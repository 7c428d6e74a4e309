/// The phones' sales report. A ticket counts on the day it was sold; a cancelled one only among the cancelled.
#pragma once

#include "comun/dinero.h"
#include "comun/json_registro.h"
#include "web/datos/lector.h"
#include "web/datos/periodo.h"

namespace tendora::web {

struct ReportRow {
    std::string etiqueta;
    std::int64_t cantidad = 0;
    Cents total = 0;
    std::string total_texto;

    JSON_FIELDS(etiqueta, cantidad, total, total_texto)
};

struct ReportAnswer {
    bool solo_mi_turno = false;
    bool turno_abierto = true; ///< false only for an employee
    std::string periodo_texto;
    std::string total_texto;
    Cents total = 0;
    std::int64_t tickets = 0;
    std::string promedio_texto;
    std::int64_t canceladas = 0;
    std::string canceladas_texto;
    std::vector<ReportRow> por_cajero;
    std::vector<ReportRow> por_producto; ///< the 50 with most pieces, before the discounts of whole tickets
    std::vector<ReportRow> por_metodo;   ///< without those that come to 0
    std::vector<ReportRow> por_hora;
    std::vector<ReportRow> por_dia;
    std::vector<ReportRow> apartados;

    JSON_FIELDS(solo_mi_turno, turno_abierto, periodo_texto, total_texto, total, tickets, promedio_texto,
                canceladas, canceladas_texto, por_cajero, por_producto, por_metodo, por_hora, por_dia, apartados)
};

/// Everybody's sales of the period; without one, the user's own of the open shift.
ReadResult<ReportAnswer> load_sales_report_answer(TillReader& till, const std::optional<ReportPeriod>& period,
                                                  std::int64_t user);

} // namespace tendora::web
