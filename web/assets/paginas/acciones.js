// The five actions. Each carries the `huella` of what the user saw: the till refuses it when that has changed.

/**
 * @typedef {object} Accion
 * @property {{tipo: string, id: number, huella: string}} pedido
 * @property {string} titulo
 * @property {string} confirmar
 * @property {boolean} [peligro]
 * @property {string} [motivo]
 * @property {Contenido} [campos] named as the request names them
 * @property {() => Promise<unknown>} [comprobar] where the `huella` alone doesn't tell one record from the next
 * @property {() => void} [despues] in place of loading the page again
 */

/** @param {Accion} accion */
function abrirHoja({ pedido, titulo, confirmar, peligro, motivo = "Motivo", campos, comprobar, despues }) {
    /** @param {Valores} valores @param {string} razon @param {boolean} deVerdad @returns {Pedido} */
    function pedir(valores, razon, deVerdad) {
        const nueva = "nueva" in valores ? aEntero(valores.nueva) : undefined;
        exigir(!Number.isNaN(nueva), "Escribe la nueva cantidad de piezas.");
        const datos = { ...pedido, ...valores, nueva, motivo: razon, confirmar: deVerdad };
        return { ruta: "/api/accion", datos };
    }
    hojaEnDosPasos({
        titulo,
        campos,
        confirmar,
        peligro,
        salir: "Regresar",
        motivo: { etiqueta: `${motivo} (obligatorio)`, falta: "Escribe el motivo. Es obligatorio." },
        comprobar,
        revisar(valores, razon) {
            const { ruta, datos } = pedir(valores, razon, false);
            return enviar(ruta, datos);
        },
        pasos: (valores, razon) => [pedir(valores, razon, true)],
        hecho: ({ mensaje }) => ({ mensaje, despues }),
    }).enfocar(PRIMER_CAMPO);
}

/** The number of a deleted ticket or layaway goes to the next one. @param {object} visto @param {object | undefined} ahora */
function exigirElMismo(visto, ahora) {
    if (JSON.stringify(visto) !== JSON.stringify(ahora)) throw new Falla(409, CAMBIO_EN_LA_CAJA);
}

/** @param {TicketDetail} ticket @returns {Accion} */
function accionCancelarTicket(ticket) {
    const { venta } = ticket;
    return {
        comprobar: async () => exigirElMismo(venta, (await siExiste(releerTicket(ticket)))?.venta),
        pedido: { tipo: "cancelar_ticket", id: venta.id, huella: venta.estado },
        titulo: `Cancelar el ticket ${venta.id}`,
        confirmar: "Sí, cancelar el ticket",
        peligro: true,
    };
}

/** @param {{id: number, nombre: string, existencia: number}} categoria @returns {Accion} */
function accionInventario({ id, nombre, existencia }) {
    return {
        pedido: { tipo: "inventario", id, huella: String(existencia) },
        titulo: `Ajustar ${nombre}`,
        confirmar: "Guardar la nueva cantidad",
        campos: campoEntero("nueva", `Nueva cantidad de piezas (hoy hay ${existencia})`, existencia),
    };
}

/** @param {CashCut} corte @returns {Accion} */
function accionCorte(corte) {
    return {
        pedido: { tipo: "corte", id: corte.id, huella: String(corte.esperado) },
        titulo: `Hacer el corte del Turno ${corte.id}`,
        confirmar: "Sí, cerrar el turno",
        peligro: true,
        motivo: "Comentario del corte",
        campos: [
            html`<p>Debe haber <b>${corte.esperado_texto}</b> en efectivo.</p>`,
            campoMonto("monto", "Efectivo contado"),
            campoNip("nip", "Tu NIP"),
        ],
        // Where the running shift was shown there would be last week's cuts.
        despues() {
            scrollTo(0, 0);
            recargarPantalla();
        },
    };
}

/** @param {LayawayView} apartado */
async function exigirElMismoApartado(apartado) {
    exigirElMismo(apartado, (await siExiste(releerApartado({ apartado })))?.apartado);
}

/** @param {LayawayView} apartado @returns {Accion} */
function accionAbono(apartado) {
    const { id, huella, saldo_texto } = apartado;
    return {
        comprobar: () => exigirElMismoApartado(apartado),
        pedido: { tipo: "abono", id, huella },
        titulo: `Abono al apartado A-${id}`,
        confirmar: "Registrar el abono",
        motivo: "Nota del abono",
        campos: [html`<p>Falta <b>${saldo_texto}</b>.</p>`, campoMonto("monto", "Monto del abono"), campoFormaDePago()],
    };
}

/** @param {LayawayView} apartado @returns {Accion} */
function accionCancelarApartado(apartado) {
    const { id, huella, abonado_texto } = apartado;
    return {
        comprobar: () => exigirElMismoApartado(apartado),
        pedido: { tipo: "cancelar_apartado", id, huella },
        titulo: `Cancelar el apartado A-${id}`,
        confirmar: "Sí, cancelar el apartado",
        peligro: true,
        campos: abonado_texto !== "$0.00" && casilla("devolver", `Devolver lo abonado (${abonado_texto}) en efectivo`),
    };
}
