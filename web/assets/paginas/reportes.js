// "Reportes" and "Cancelaciones y cambios", which share the chosen period.

const PERIODOS = { hoy: "Hoy", ayer: "Ayer", semana: "Esta semana", mes: "Este mes", rango: "Rango" };

/** @param {string} ruta */
function conPeriodo(ruta) {
    return (/** @type {boolean} */ auto, /** @type {number} */ cuantos) => {
        const periodo = esAdmin() ? estado.periodo.periodo : "hoy";
        const pregunta = { ...(periodo === "rango" ? estado.periodo : { periodo }), cuantos: String(cuantos) };
        return api(`${ruta}?${new URLSearchParams(pregunta)}`, { auto });
    };
}

/** @param {Vista} vista */
function selectorDePeriodo(vista) {
    if (!esAdmin()) return null;
    const elegido = estado.periodo;
    /** @param {string} periodo */
    function elegir(periodo) {
        elegido.periodo = periodo;
        if (periodo === "rango" && !elegido.desde && !elegido.hasta)
            Object.assign(elegido, { desde: diaLocal(6), hasta: diaLocal() });
        vista.recargar();
    }
    /** @param {HTMLFormElement} formulario */
    function submit(formulario) {
        Object.assign(elegido, leerCampos(formulario));
        vista.recargar();
    }
    return html`
        ${fichas(PERIODOS, elegido.periodo, elegir)}
        ${
            elegido.periodo === "rango" &&
            html`
            <form class="rango" novalidate ${al({ submit })}>
                ${campoFecha("desde", "Desde", elegido.desde)}${campoFecha("hasta", "Hasta", elegido.hasta)}${botonEnviar("Ver")}
            </form>`
        }`;
}

function vistaReportes() {
    columnaMarcada.clear();
    vistaViva({
        activo: "reportes",
        titulo: "Reportes",
        ruta: conPeriodo("/api/reporte"),
        cabeza: selectorDePeriodo,
        dibujar: htmlReporte,
    });
}

/** @param {ReportPage} reporte @param {Vista} vista */
function htmlReporte(reporte, vista) {
    const { tickets, canceladas, solo_mi_turno } = reporte;
    const alcance = reporte.turno_abierto
        ? "Aquí ves solo tus ventas del turno actual."
        : "La caja no tiene un turno abierto. Tus números aparecerán cuando se abra.";
    const cancelado = `${contar(canceladas, "ticket cancelado", "tickets cancelados")} por ${reporte.canceladas_texto}`;
    return [
        solo_mi_turno && aviso("info", alcance),
        subtitulo(reporte.periodo_texto),
        heroe(
            "Vendido",
            reporte.total_texto,
            cifras([plural(tickets, "ticket"), tickets], ["ticket promedio", reporte.promedio_texto]),
        ),
        canceladas > 0 && aviso("ambar", `${cancelado} (no cuentan en el total). Toca para ver.`, "#/cancelaciones"),
        tickets === 0 && vacio("Sin ventas en este periodo", "Prueba con otro periodo."),
        tarjetas(
            tickets > 0 &&
                html`
                ${reporte.por_dia.length > 1 && graficaDeColumnas("Ventas por día", reporte.por_dia, vista)}
                ${graficaDeColumnas("Ventas por hora", reporte.por_hora, vista)}
                ${graficaDeBarras("Por forma de pago", reporte.por_metodo, "Tickets")}
                ${!solo_mi_turno && graficaDeBarras("Por cajera", reporte.por_cajero, "Tickets")}
                ${graficaDeBarras("Por producto", deMayorAMenor(reporte.por_producto), "Piezas")}`,
            reporte.apartados.some((barra) => barra.cantidad > 0) &&
                graficaDeBarras("Apartados", reporte.apartados, "Cantidad"),
        ),
        tickets > 0 &&
            nota(
                "El importe por producto es antes del descuento al ticket completo; por eso puede sumar un poco más que el total.",
            ),
    ];
}

/** The till lists first what sold the most pieces, and the bars show money. @param {ReportRow[]} barras */
function deMayorAMenor(barras) {
    return [...barras].sort((a, b) => b.total - a.total);
}

function vistaCancelaciones() {
    vistaViva({
        activo: "mas",
        titulo: "Cancelaciones y cambios",
        porVez: 500,
        ruta: conPeriodo("/api/cancelaciones"),
        cabeza: (vista) => [botonVolver(), selectorDePeriodo(vista)],
        dibujar: htmlCancelaciones,
    });
}

/** @param {CancellationsPage} pagina @param {Vista} vista */
function htmlCancelaciones(pagina, vista) {
    return [
        pagina.solo_mi_turno && aviso("info", "Aquí ves solo lo tuyo del turno actual."),
        tarjeta(pagina.periodo_texto, [
            par("Tickets cancelados", `${pagina.cancelaciones} · ${pagina.cancelaciones_texto}`),
            par("Cambios de prendas", pagina.cambios),
            par("Apartados devueltos", pagina.devoluciones_apartado),
            nota("La caja no devuelve dinero en un cambio: el valor queda como saldo a favor para la clienta."),
        ]),
        porPartes(vista, pagina.lista, (parte) =>
            filas(
                parte,
                filaCancelacion,
                vacio("Nada que mostrar", "No hubo cancelaciones, cambios ni devoluciones en este periodo."),
            ),
        ),
    ];
}

/** @param {CancellationsPage["lista"][0]} suceso */
function filaCancelacion(suceso) {
    const esCancelacion = suceso.tipo === "Cancelación";
    return fila({
        enlace: esCancelacion && esAdmin() && suceso.ticket !== null && `#/ticket/${suceso.ticket}`,
        titulo: suceso.tipo,
        esquina: `${suceso.fecha}, ${suceso.hora}`,
        importe: suceso.importe_texto,
        detalle: conPuntos(suceso.folio, suceso.quien),
        abajo: suceso.motivo && nota(esCancelacion ? `Motivo: ${suceso.motivo}` : suceso.motivo),
    });
}
