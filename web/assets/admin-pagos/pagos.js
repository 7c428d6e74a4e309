// "Pagos": the month, its tabs, and the two that only tell.

const PESTAÑAS = {
    resumen: "Resumen",
    personal: "Personal",
    asistencia: "Asistencia",
    pacas: "Pacas",
    historial: "Historial",
};
/** An empty month is the current one. */
const enPagos = { pestaña: "resumen", mes: "" };

rutaDeAdmin(/^#\/adm\/pagos(?:\/(\w+))?$/, vistaPagosAdm);

/** The month that is shown. @returns {Promise<AdminPayroll>} */
function leerPagos() {
    return admLeer("ver_pagos", enPagos.mes ? { mes: enPagos.mes } : null);
}

/** @param {string} pestaña */
function vistaPagosAdm(pestaña) {
    if (Object.keys(PESTAÑAS).includes(pestaña)) enPagos.pestaña = pestaña;
    /** @type {Record<string, (pagos: AdminPayroll) => Contenido>} */
    const contenidos = {
        resumen: pestañaResumen,
        personal: pestañaPersonal,
        asistencia: pestañaAsistencia,
        pacas: pestañaPacas,
        historial: pestañaHistorial,
    };
    vistaViva({
        activo: "mas",
        titulo: "Pagos",
        ruta: leerPagos,
        alCambiar: "sin-hoja",
        cabeza: (vista, /** @type {AdminPayroll | null} */ pagos) => {
            const mes = enPagos.mes || pagos?.mes;
            /** @param {number} pasos */
            function mover(pasos) {
                enPagos.mes = moverMes(mes ?? diaLocal().slice(0, 7), pasos);
                vista.recargar();
            }
            return html`
                <div class="entre">${botonVolver()}${selectorDeMes(mes ? nombreDelMes(mes) : "Este mes", mover)}</div>
                ${fichas(PESTAÑAS, enPagos.pestaña, (elegida) => {
                    enPagos.pestaña = elegida;
                    vista.redibujar();
                })}`;
        },
        dibujar: (pagos) =>
            pagos.mes === (enPagos.mes || pagos.mes) ? contenidos[enPagos.pestaña](pagos) : esqueleto(),
    });
}

/** @param {AdminPayroll} pagos */
function pestañaResumen(pagos) {
    const { resumen, recordatorios, asistencia_falta: sinAnotar } = pagos;
    return [
        recordatorios.length > 0 &&
            tarjeta(
                "Pagos por hacer",
                recordatorios.map((pago) => renglonPorPagar(pago, pagos)),
            ),
        sinAnotar.length > 0 &&
            aviso(
                "ambar",
                `Falta anotar quién trabajó: ${sinAnotar.map(diaYMes).join(", ")}. Hazlo en la pestaña Asistencia.`,
            ),
        heroe(
            "Lo que de verdad quedó",
            html`<span class="${resumen.queda < 0 ? "rojo" : "verde"}">${pesos(resumen.queda)}</span>`,
            cifras(["Vendido", pesos(resumen.vendido)], ["Para apartar", pesos(resumen.apartar)]),
        ),
        tarjetas(
            tarjeta("Gastos del mes", [
                par(`Pacas (${resumen.pacas_n})`, pesos(resumen.pacas)),
                par("Sueldos pagados", pesos(resumen.sueldos)),
                par("IMSS aproximado", pesos(resumen.imss)),
                par("Impuesto sobre nómina", pesos(resumen.isn)),
            ]),
            tarjeta("Impuestos aproximados", [
                par("Cobrado con tarjeta o transferencia", pesos(resumen.tarjeta_transferencia)),
                par("IVA", pesos(resumen.iva)),
                resumen.isr === null
                    ? par("ISR", "Lo calcula tu contador")
                    : par(`ISR (${porcentaje(resumen.tasa_isr_milesimas)})`, pesos(resumen.isr)),
                par("Régimen", pagos.regimen_nombre),
                botones(boton("Cambiar régimen", () => hojaRegimen(pagos))),
            ]),
        ),
        nota(
            "«Para apartar» es lo que conviene guardar cada mes para el aguinaldo y la prima vacacional de todo el personal. Los impuestos son aproximados; confírmalos con tu contador.",
        ),
    ];
}

/** @param {AdminPayroll["recordatorios"][0]} pago @param {AdminPayroll} pagos */
function renglonPorPagar({ usuario, nombre, dia, atrasado, base, extra }, pagos) {
    async function pagar() {
        const vigente = vigencia();
        /** @returns {Promise<Pago>} */
        const leer = async () => ({ id: usuario, nombre, ...(await admLeer("ver_preview", { usuario, dia })) });
        const pago = await leer().catch(avisarFalla);
        if (pago && vigente()) hojaPago("sueldo", pago, leer, pagos);
    }
    return renglon({
        llave: `${usuario} ${dia}`,
        titulo: nombre,
        detalle: html`${atrasado ? html`<span class="rojo">atrasado</span>` : "toca"} · ${diaYMes(dia)}<br>Sueldo ${pesos(base)}${extra > 0 && ` + extra ${pesos(extra)}`}`,
        valor: pesos(base + extra),
        accion: boton("Pagar", pagar, { clase: "primario" }),
    });
}

/** @param {AdminPayroll} losDeAhora */
function hojaRegimen(losDeAhora) {
    /** @type {Record<string, string>} */
    const regimenes = { resico: "RESICO", empresarial: "Actividad Empresarial" };
    hojaSobre(losDeAhora, leerPagos, (pagos) => ({
        titulo: "Régimen fiscal",
        campos: campoOpciones("regimen", "Régimen", regimenes, pagos.regimen),
        revisar({ regimen }) {
            exigir(regimen !== pagos.regimen, "Es el mismo régimen.");
            return [html`Régimen: ${pagos.regimen_nombre} → <b>${regimenes[regimen]}</b>`];
        },
        guardar: ({ regimen }) => admOp("regimen_guardar", { regimen }),
    }));
}

/** @param {{desde: string, hasta: string}} periodo */
function textoDePeriodo({ desde, hasta }) {
    return desde === hasta ? diaYMes(desde) : `${diaYMes(desde)} al ${diaYMes(hasta)}`;
}

/** @param {AdminPayroll} pagos */
function pestañaHistorial(pagos) {
    const mes = nombreDelMes(pagos.mes);
    return tarjetas(
        tarjeta(`Pagos de ${mes}`, renglones(pagos.pagos_mes, renglonDePago, `No hay pagos en ${mes}.`)),
        tarjeta("Horas extra", renglones(pagos.extras_mes, renglonDeHorasExtra, "No hay horas extra este mes.")),
    );
}

/** @param {AdminPayroll["pagos_mes"][0]} pago */
function renglonDePago(pago) {
    const como = conPuntos(
        `Pagado el ${fechaCorta(pago.fecha)}`,
        origenCorto(pago.origen_texto),
        pago.quien,
        pago.extra > 0 && `horas extra ${pesos(pago.extra)}`,
        pago.descuentos > 0 && `descuentos ${pesos(pago.descuentos)}`,
        pago.nota,
    );
    return renglon({
        titulo: conPuntos(pago.nombre, TIPOS_DE_PAGO[pago.tipo]),
        detalle: html`${textoDePeriodo(pago)}<br>${como}`,
        valor: pesos(pago.total),
    });
}

/** @typedef {AdminPayroll["extras_mes"][0]} HorasExtra */

/** @param {HorasExtra} extra */
function cuantasHorasExtra({ minutos, dia }) {
    return `${duracion(minutos)} el ${diaYMes(dia)}`;
}

/** @param {HorasExtra} extra */
function pagoDeHorasExtra({ pago, nota: apunte }) {
    return conPuntos(pago > 0 ? `Pago acordado ${pesos(pago)}` : "Pago según la ley", apunte);
}

/** @param {HorasExtra} extra */
function renglonDeHorasExtra(extra) {
    return renglon({
        llave: extra.id,
        titulo: conPuntos(extra.nombre, cuantasHorasExtra(extra)),
        detalle: pagoDeHorasExtra(extra),
        accion: boton("Borrar", () => hojaBorrarHorasExtra(extra), { clase: "peligro" }),
    });
}

/** @param {HorasExtra} elegidas */
function hojaBorrarHorasExtra(elegidas) {
    const releer = async () => (await leerPagos()).extras_mes.find(({ id }) => id === elegidas.id);
    hojaSobre(elegidas, releer, (extra) =>
        borrado({
            titulo: "Borrar horas extra",
            operacion: "extra_borrar",
            id: extra.id,
            que: `el registro de ${extra.nombre}: ${cuantasHorasExtra(extra)}`,
            explicacion: [`${extra.nombre}: ${cuantasHorasExtra(extra)}.`, pagoDeHorasExtra(extra)],
        }),
    );
}
