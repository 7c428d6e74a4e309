// "Corte de caja": the running shift, the closed ones, and one shift's cut.

/** Up to $10 either way, as at the till. @param {number} diferencia */
function cuadra(diferencia) {
    return Math.abs(diferencia) <= 1000;
}

function vistaCortes() {
    vistaViva({
        activo: "corte",
        titulo: "Corte de caja",
        porVez: 90,
        ruta: (auto, cuantos) => api(`/api/cortes?cuantos=${cuantos}`, { auto }),
        dibujar: htmlCortes,
    });
}

/** @param {string} id */
function vistaCorte(id) {
    vistaViva({
        activo: "corte",
        titulo: `Turno ${id}`,
        ruta: `/api/corte/${id}`,
        cabeza: botonVolver,
        dibujar: htmlCorte,
    });
}

/** @param {CashCutsPage} pagina @param {Vista} vista */
function htmlCortes(pagina, vista) {
    const sinTurno = esAdmin()
        ? vacio("No hay un turno abierto", "Cuando se abra la caja verás aquí el corte en curso.")
        : aviso("info", pagina.nota);
    return [
        pagina.en_curso ? htmlCorte(pagina.en_curso) : sinTurno,
        subtitulo(esAdmin() ? "Cortes anteriores" : "Tu último turno cerrado"),
        porPartes(vista, pagina.cerrados, (parte) =>
            filas(
                parte,
                filaCorte,
                nota(esAdmin() ? "Todavía no hay cortes cerrados." : "Todavía no hay un turno tuyo cerrado."),
            ),
        ),
    ];
}

/** @param {CashCutsPage["cerrados"][0]} corte */
function filaCorte(corte) {
    const { diferencia, diferencia_texto: texto } = corte;
    return fila({
        llave: corte.id,
        enlace: `#/corte/${corte.id}`,
        titulo: `Turno ${corte.id}`,
        esquina: corte.cierre,
        importe: corte.contado_texto,
        detalle: `Abrió ${corte.abrio} · cerró ${corte.cerro}`,
        chips: [
            cuadra(diferencia) ? chip(texto, "verde", "✓") : chip(texto, diferencia < 0 ? "rojo" : "violeta", "!"),
            corte.con_ajustes && chip("Tiene ajustes posteriores", "ambar"),
        ],
    });
}

/** @param {CashCut} corte */
function htmlCorte(corte) {
    const ajustes = corte.ajustes ?? [];
    return html`
        ${comoVaElCorte(corte)}
        ${ajustes.length > 0 && aviso("ambar", `Tiene ${contar(ajustes.length, "ajuste posterior", "ajustes posteriores")} al corte (abajo).`)}
        ${heroe(
            corte.abierto ? "Debe haber en efectivo ahora" : "Debía haber en efectivo",
            corte.esperado_texto,
            cifras(
                ["tarjeta", corte.tarjeta_texto],
                ["transferencia", corte.transferencia_texto],
                [contar(corte.ventas, "venta de contado", "ventas de contado"), corte.ventas_texto],
            ),
        )}
        ${tarjetas(
            tarjeta(`Turno ${corte.id}`, [
                par("Abrió", conPuntos(corte.abrio, corte.apertura)),
                corte.cierre && par("Cerró", conPuntos(corte.cerro ?? "—", corte.cierre)),
                corte.contado_texto && par("Efectivo contado", corte.contado_texto),
                par("Cancelaciones", corte.cancelaciones),
                corte.notas && nota(`Notas: ${corte.notas}`),
            ]),
            tarjeta("Cuentas del efectivo", [
                ...corte.efectivo.map(lineaDelCorte),
                html`<div class="totales">${par("Debe haber", corte.esperado_texto, "total")}</div>`,
                !corte.abierto && nota("El total es el que guardó la caja al cerrar el turno."),
            ]),
            tarjeta("Tarjeta, transferencia y otros datos", corte.otros.map(lineaDelCorte)),
            tarjeta("Retiros de efectivo", renglones(corte.retiros, renglonDeRetiro, "No hubo retiros.")),
            ajustes.length > 0 &&
                tarjeta("Ajustes posteriores al corte", [
                    nota(
                        "Se hicieron después de cerrar este corte. El corte no cambió: entraron al corte que estaba en curso.",
                    ),
                    ...ajustes.map(renglonDeAjuste),
                ]),
        )}
        ${esAdmin() && corte.abierto && botones(boton("Hacer el corte de este turno", () => abrirHoja(accionCorte(corte)), { clase: "primario" }))}`;
}

/** @param {CashCut} corte */
function comoVaElCorte(corte) {
    if (corte.abierto) {
        return aviso("info", [
            "Turno en curso: los números cambian con cada venta.",
            esAdmin() && " Puedes hacer el corte aquí abajo o en la caja.",
        ]);
    }
    const texto = html`<b>${corte.diferencia_texto}</b>. Se contaron ${corte.contado_texto} y debía haber ${corte.esperado_texto}.`;
    return corte.diferencia_texto && aviso(cuadra(corte.diferencia ?? 0) ? "info" : "ambar", texto);
}

/** @param {CashCutLine} linea */
function lineaDelCorte({ etiqueta, valor, signo }) {
    const resta = signo === "-";
    return par(etiqueta, `${resta ? "− " : signo && "+ "}${valor}`, resta && valor !== "$0.00" && "rojo");
}

/** @param {CashCut["retiros"][0]} retiro */
function renglonDeRetiro(retiro) {
    return renglon({
        titulo: retiro.motivo,
        detalle: conPuntos(
            retiro.quien,
            `${retiro.fecha}, ${retiro.hora}`,
            retiro.autorizo && `autorizó ${retiro.autorizo}`,
        ),
        valor: retiro.monto_texto,
    });
}

/** @param {ActionLogRow} ajuste */
function renglonDeAjuste(ajuste) {
    return renglon({
        titulo: conPuntos(ajuste.accion, ajuste.objeto, ajuste.usuario),
        detalle: html`${ajuste.fecha}, ${ajuste.hora}<br>${ajuste.antes} → ${ajuste.despues}<br>Motivo: ${ajuste.motivo}`,
    });
}
