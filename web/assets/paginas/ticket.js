// One ticket.

/** @param {string} id */
function vistaTicket(id) {
    vistaViva({
        activo: "inicio",
        titulo: `Folio ${id}`,
        ruta: `/api/ticket/${id}`,
        cabeza: botonVolver,
        dibujar: htmlTicket,
        alCambiar: "nada",
    });
}

/** @param {TicketDetail} ticket @returns {Promise<TicketDetail>} */
function releerTicket({ venta }) {
    return api(`/api/ticket/${venta.id}`);
}

/** @param {TicketDetail} ticket */
function htmlTicket(ticket) {
    const { venta, cancelacion: baja } = ticket;
    return [
        baja &&
            aviso(
                "error",
                `Cancelado el ${baja.fecha} a las ${baja.hora} por ${baja.quien}. Motivo: ${baja.detalle || "sin motivo"}`,
            ),
        tarjetas(
            tarjeta(
                `Folio ${venta.id}`,
                [
                    par("Fecha", `${venta.fecha}, ${venta.hora}`),
                    par("Atendió", venta.cajero),
                    par("Caja", ticket.caja),
                    par("Tipo", ticket.tipo),
                    venta.cliente && par("Cliente", venta.cliente),
                ],
                chipDeVenta(venta),
            ),
            tarjeta(
                `Prendas (${ticket.piezas})`,
                html`
                ${renglones(ticket.renglones, renglonDePrenda, "Este ticket no tiene prendas registradas.")}
                <div class="totales">
                    ${par("Subtotal", ticket.subtotal_texto)}
                    ${ticket.descuentos_texto && par("Descuentos", `−${ticket.descuentos_texto}`)}
                    ${par("Total", ticket.total_texto, "total")}
                </div>`,
            ),
            tarjeta(
                `Pago: ${venta.pago}`,
                html`
                ${ticket.pagos.map((pago) => par(pago.etiqueta, pago.valor))}
                ${ticket.cambio_texto && par("Cambio", ticket.cambio_texto)}
                ${ticket.nota && nota(ticket.nota)}`,
            ),
            tarjeta("Historial de cambios", renglones(ticket.historial, renglonDeSuceso, "Sin cambios registrados.")),
            esAdmin() &&
                venta.estado === "pagado" &&
                tarjeta("Administración", [
                    botones(
                        boton("Cancelar ticket", () => abrirHoja(accionCancelarTicket(ticket)), { clase: "peligro" }),
                    ),
                    nota("La caja solo cancela tickets de contado del mismo día."),
                ]),
            esAdmin() && html`${ganchos.bajoTicket.map((seccion) => seccion(ticket))}`,
        ),
    ];
}

/** @param {TicketDetail["renglones"][0]} prenda */
function renglonDePrenda(prenda) {
    return renglon({
        titulo: prenda.descripcion,
        detalle: conPuntos(
            `${prenda.cantidad} × ${prenda.precio_texto}`,
            prenda.descuento > 0 && `descuento ${prenda.descuento_texto}`,
        ),
        valor: prenda.importe_texto,
    });
}

/** @param {TicketEvent} suceso */
function renglonDeSuceso({ que, quien, fecha, hora, detalle }) {
    return renglon({ titulo: conPuntos(que, quien), detalle: html`${fecha}, ${hora}<br>${detalle}` });
}
