// "Retiros e ingresos": cash that leaves or enters the drawer in the open shift.

rutaDeAdmin(/^#\/adm\/caja$/, vistaCajaAdm);

/**
 * A screen that shows one read of the administration.
 * @template T
 * @param {string} titulo @param {string} operacion @param {(datos: T, vista: Vista) => Contenido} dibujar
 * @param {number} [porVez] @param {(cuantos: number) => object} [pregunta] for one with a long list
 */
function vistaDeLectura(titulo, operacion, dibujar, porVez, pregunta) {
    vistaViva({
        activo: "mas",
        titulo,
        porVez,
        ruta: (auto, cuantos) => admLeer(operacion, pregunta?.(cuantos), auto),
        alCambiar: "sin-hoja",
        cabeza: botonVolver,
        dibujar,
    });
}

function vistaCajaAdm() {
    vistaDeLectura("Retiros e ingresos", "ver_caja", htmlCaja);
}

/** @param {AdminCash} caja */
function htmlCaja(caja) {
    if (!caja.abierto)
        return vacio(
            "No hay turno abierto",
            "Los retiros e ingresos de efectivo se registran en el turno abierto de la caja.",
        );
    return [
        nota(`Turno ${caja.turno} · abrió ${caja.abrio} el ${fechaCorta(caja.desde)}`),
        heroe(
            "Efectivo que debe haber",
            pesos(caja.efectivo),
            cifras(
                ["Fondo inicial", pesos(caja.inicial)],
                ["Retiros", pesos(caja.retiros)],
                ["Ingresos", pesos(caja.ingresos)],
            ),
        ),
        botones(
            boton("Registrar retiro", () => hojaMovimiento("Retiro", caja.efectivo), { clase: "primario" }),
            boton("Registrar ingreso", () => hojaMovimiento("Ingreso", caja.efectivo)),
        ),
        tarjeta(
            "Movimientos del turno",
            renglones(caja.movimientos, renglonDeMovimiento, "Todavía no hay retiros ni ingresos en este turno."),
        ),
    ];
}

/** @typedef {AdminCash["movimientos"][0]} Movimiento */

/** @param {Movimiento} movimiento */
function queMovimiento({ tipo, nota: razon }) {
    return conPuntos(tipo === "retiro" ? "Retiro" : "Ingreso", razon);
}

/** @param {Movimiento} movimiento */
function renglonDeMovimiento(movimiento) {
    const { id, tipo, monto, fecha, quien, autorizo } = movimiento;
    const sale = tipo === "retiro";
    return renglon({
        llave: id,
        titulo: queMovimiento(movimiento),
        detalle: conPuntos(fechaCorta(fecha), quien, autorizo && `autorizó ${autorizo}`),
        valor: `${sale ? "−" : "+"}${pesos(monto)}`,
        tono: sale ? "rojo" : "verde",
        accion: boton("Borrar", () => hojaBorrarMovimiento(movimiento), { clase: "peligro" }),
    });
}

/** @param {Movimiento} elegido */
function hojaBorrarMovimiento(elegido) {
    const releer = async () =>
        (await admLeer("ver_caja")).movimientos?.find((/** @type {Movimiento} */ otro) => otro.id === elegido.id);
    hojaSobre(elegido, releer, (movimiento) =>
        borrado({
            titulo: "Borrar movimiento",
            operacion: "movimiento_borrar",
            id: movimiento.id,
            que: `el ${movimiento.tipo} de ${pesos(movimiento.monto)}`,
            explicacion: [
                conPuntos(queMovimiento(movimiento), pesos(movimiento.monto)),
                conPuntos(fechaCorta(movimiento.fecha), movimiento.quien),
                "Queda en la papelera de la caja.",
            ],
        }),
    );
}

/** @param {"Retiro" | "Ingreso"} tipo @param {number} efectivo */
function hojaMovimiento(tipo, efectivo) {
    const sale = tipo === "Retiro";
    hojaAdmin({
        titulo: `${tipo} de efectivo`,
        confirmar: `Registrar ${tipo.toLowerCase()}`,
        campos: [
            html`<p>Hoy debe haber <b>${pesos(efectivo)}</b> en la caja.</p>`,
            campoMonto("monto", "Cantidad"),
            campoLargo("razon", "Motivo (obligatorio)", 200),
        ],
        revisar(valores) {
            const monto = aCentavos(valores.monto);
            exigir(monto > 0, "Escribe una cantidad mayor a $0.");
            exigir(valores.razon, "Escribe el motivo.");
            exigir(!sale || monto <= efectivo, `En la caja solo debe haber ${pesos(efectivo)}.`);
            return [
                html`${tipo} de <b>${pesos(monto)}</b>.`,
                `En la caja deberá haber ${pesos(efectivo + (sale ? -monto : monto))}.`,
                `Motivo: ${valores.razon}`,
            ];
        },
        deLaCaja: ({ monto }) => (sale ? aCentavos(monto) : 0),
        guardar: ({ monto, razon }) =>
            admOp(sale ? "retiro_agregar" : "ingreso_agregar", { monto: aCentavos(monto), motivo: razon }, razon),
    });
}
