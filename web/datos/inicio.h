/// The first page: what is happening at the till today.
#pragma once

#include "web/datos/alcance.h"
#include "web/datos/ventas.h"

namespace tendora::web {

/// Without the cancelled tickets.
struct Totals {
    Cents total = 0;
    std::string total_texto;
    std::int64_t tickets = 0;
    Cents promedio = 0;
    std::string promedio_texto;

    JSON_FIELDS(total, total_texto, tickets, promedio, promedio_texto)
};

/// A payment on a layaway or on credit.
struct IncomeRow {
    std::int64_t id = 0;
    std::string creada; ///< as stored
    std::string hora;
    std::string cajero;
    std::string cliente;
    std::string concepto;
    std::string referencia;
    std::string enlace;
    std::string forma;
    Cents monto = 0;
    std::string monto_texto;
    std::int64_t turno_id = 0;

    JSON_FIELDS(id, creada, hora, cajero, cliente, concepto, referencia, enlace, forma, monto, monto_texto,
                turno_id)
};

struct HomeData {
    std::string fecha_texto;
    std::string alcance_texto;
    bool turno_abierto = false;
    std::optional<std::int64_t> turno;
    Totals resumen;                    ///< of the open shift
    std::optional<Totals> resumen_dia; ///< only for an administrator
    std::vector<SaleRow> ventas;       ///< of both lists, the newest 500
    std::vector<IncomeRow> entradas;
    Cents entro = 0; ///< in the open shift by any method, less what cancelled tickets took back
    std::string entro_texto;

    JSON_FIELDS(fecha_texto, alcance_texto, turno_abierto, turno, resumen, resumen_dia, ventas, entradas, entro,
                entro_texto)
};

/// An administrator's lists are everybody's of today. An employee gets only her own part of the open shift.
ReadResult<HomeData> load_home_data(TillReader& till, const ActiveUser& user, Date today);

} // namespace tendora::web
