/// One ticket: its lines, how it was paid, and what has happened to it since.
#pragma once

#include "web/datos/usuarios.h"
#include "web/datos/ventas.h"

namespace tendora::web {

struct TicketLineView {
    std::string descripcion;
    std::int64_t cantidad = 0;
    std::string precio_texto;
    Cents descuento = 0;
    std::string descuento_texto;
    std::string importe_texto;

    JSON_FIELDS(descripcion, cantidad, precio_texto, descuento, descuento_texto, importe_texto)
};

struct PaymentLine {
    std::string etiqueta;
    std::string valor;

    JSON_FIELDS(etiqueta, valor)
};

struct TicketEvent {
    std::string fecha;
    std::string hora;
    std::string quien;
    std::string que;
    std::string detalle;

    JSON_FIELDS(fecha, hora, quien, que, detalle)
};

struct TicketDetail {
    SaleRow venta;
    std::string caja = "Caja principal";
    std::string tipo;
    std::vector<TicketLineView> renglones;
    std::int64_t piezas = 0;
    std::string subtotal_texto;
    std::optional<std::string> descuentos_texto;
    std::string total_texto;
    std::vector<PaymentLine> pagos;
    std::optional<std::string> cambio_texto;
    std::optional<std::string> nota;
    std::optional<TicketEvent> cancelacion;
    std::vector<TicketEvent> historial; ///< oldest first

    JSON_FIELDS(venta, caja, tipo, renglones, piezas, subtotal_texto, descuentos_texto, total_texto, pagos,
                cambio_texto, nota, cancelacion, historial)
};

ReadResult<TicketDetail> build_ticket_detail(TillReader& till, const SaleRow& sale);

/// None also when it is not the user's to see: an employee has only her own tickets of the open shift.
ReadResult<std::optional<TicketDetail>> load_ticket_page(TillReader& till, const ActiveUser& user, std::int64_t id);

} // namespace tendora::web
