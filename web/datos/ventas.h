/// A sale as every list of the phones shows it, and the words for the till's codes.
#pragma once

#include "comun/dinero.h"
#include "comun/json_registro.h"
#include "web/datos/lector.h"

namespace tendora::web {

struct SaleRow {
    std::int64_t id = 0;
    std::string creada; ///< as stored
    std::string fecha;
    std::string hora;
    std::string cajero;
    std::string cliente;
    std::string tipo;
    Cents total = 0;
    std::string total_texto;
    std::string pago;
    std::string estado; ///< "pagado", "credito" or "cancelado"; inside a `TicketDetail` also "cambio"
    std::string estado_texto;
    std::int64_t turno_id = 0;
    Cents monedero = 0;

    // These are not sent.
    std::string kind; ///< a `SaleKind`
    Cents cash = 0;   ///< as handed over, before change
    Cents card = 0;
    Cents transfer = 0;
    Cents change_given = 0;
    Cents credit_used = 0;
    Cents discount = 0; ///< of the ticket, without those of its lines
    std::int64_t user_id = 0;
    std::optional<std::int64_t> ref_id;
    std::string cancel_reason;
    std::string canceller;
    std::optional<std::string> cancelled_at;

    bool is_cancelled() const { return estado == "cancelado"; }

    JSON_FIELDS(id, creada, fecha, hora, cajero, cliente, tipo, total, total_texto, pago, estado, estado_texto,
                turno_id, monedero)
};

SaleRow build_sale_row(const Row& row); ///< of `build_sale_row_query`
ReadResult<std::optional<SaleRow>> load_sale(TillReader& till, std::int64_t id);

std::string audit_action_text(std::string_view action);

/// To the nearest cent, halves away from zero; 0 without tickets.
Cents average_ticket(Cents total, std::int64_t tickets);

} // namespace tendora::web
