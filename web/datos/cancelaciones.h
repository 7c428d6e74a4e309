/// What went back at the till: cancelled tickets, exchanged garments, refunds of layaways.
#pragma once

#include "comun/json_registro.h"
#include "web/datos/lector.h"
#include "web/datos/periodo.h"

namespace tendora::web {

struct CancellationRow {
    std::string tipo;
    std::string fecha;
    std::string hora;
    std::string folio = "—";
    std::optional<std::int64_t> ticket;
    std::string quien;
    std::string motivo;
    std::string importe_texto;

    std::string at; ///< as stored; not sent

    JSON_FIELDS(tipo, fecha, hora, folio, ticket, quien, motivo, importe_texto)
};

struct CancellationsPage {
    bool solo_mi_turno = false;
    std::string periodo_texto;
    std::vector<CancellationRow> lista; ///< newest first; the figures count all, also those that it leaves out
    std::int64_t cancelaciones = 0;
    std::string cancelaciones_texto;
    std::int64_t cambios = 0;
    std::int64_t devoluciones_apartado = 0;

    JSON_FIELDS(solo_mi_turno, periodo_texto, lista, cancelaciones, cancelaciones_texto, cambios,
                devoluciones_apartado)
};

/// Everybody's of the period; without one, what concerns the user in the open shift. At most `most` of each kind.
ReadResult<CancellationsPage> list_cancellations(TillReader& till, const std::optional<ReportPeriod>& period,
                                                 std::int64_t user, std::int64_t most);

} // namespace tendora::web
