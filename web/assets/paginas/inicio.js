// "Ventas": the day's tickets as they happen.

/** The tickets that came with the last answer that brought any. @type {Set<number>} */
let recienLlegados = new Set();

function vistaInicio() {
    recienLlegados.clear();
    marco("inicio", estado.inicio ? htmlInicio(estado.inicio) : html`<div class="pila">${esqueleto()}</div>`, "Ventas");
    const cargarInicio = cargador(
        (auto) => api("/api/inicio", { auto }),
        recibirInicio,
        (mensaje) => {
            ponerProblema(mensaje);
            if (!estado.inicio) mostrar("");
        },
    );
    empezarACargar(cargarInicio);
}

/** @param {HomeData} datos */
function recibirInicio(datos) {
    const nuevos = datos.ventas.map((venta) => venta.id).filter((id) => !estado.conocidos.has(id));
    if (nuevos.length && !estado.primeraCarga) recienLlegados = new Set(nuevos);
    for (const id of nuevos) estado.conocidos.add(id);
    estado.primeraCarga = false;
    estado.inicio = datos;
    mostrar(htmlInicio(datos));
}

/** @param {HomeData} datos */
function htmlInicio(datos) {
    const { resumen, resumen_dia: dia } = datos;
    return html`
        <div id="inicio">
            <div class="pila al-frente">
                <div id="por-vencer">${avisoDeApartados()}</div>
                ${esAdmin() && html`<a class="boton primario grande" href="#/cobrar">${icono("tarjeta")}Cobrar con tarjeta</a>`}
                <div class="dia"><h2>${datos.fecha_texto}</h2>${nota(datos.alcance_texto)}</div>
                ${heroe(esAdmin() ? "Vendido desde el último corte" : "Vendido", resumen.total_texto, [
                    esAdmin() &&
                        !datos.turno_abierto &&
                        nota("Ya se hizo el corte. Lo que se venda en el siguiente turno se sumará aquí."),
                    cifras(
                        [plural(resumen.tickets, "ticket"), resumen.tickets],
                        ["ticket promedio", resumen.promedio_texto],
                        ["entró de dinero (con abonos)", datos.entro_texto],
                    ),
                    dia &&
                        dia.total !== resumen.total &&
                        nota(html`Todo el día: <b>${dia.total_texto}</b> · ${contar(dia.tickets, "ticket")}`),
                ])}
                ${[datos.ventas, datos.entradas].some(({ length }) => length >= 500) && nota("La lista muestra lo más reciente; las cantidades cuentan todo.")}
            </div>
            ${movimientosDelDia(datos)}
        </div>`;
}

function avisoDeApartados() {
    const { vencidos = 0, por_vencer = 0, dias = 0 } = estado.avisos ?? {};
    const partes = [
        vencidos > 0 && contar(vencidos, "apartado vencido", "apartados vencidos"),
        por_vencer > 0 && `${por_vencer} por vencer en los próximos ${dias} días`,
    ].filter(Boolean);
    return partes.length > 0 && aviso("ambar", `${partes.join(" y ")}. Toca para verlos.`, "#/apartados/avisos");
}

/** @param {HomeData} datos */
function movimientosDelDia(datos) {
    const anterior = (/** @type {SaleRow | IncomeRow} */ cosa) => esAdmin() && cosa.turno_id !== datos.turno;
    const todo = [...datos.ventas, ...datos.entradas]
        .sort((a, b) => Number(a.creada < b.creada) - Number(a.creada > b.creada))
        .sort((a, b) => Number(anterior(a)) - Number(anterior(b)));
    const primeroAnterior = todo.find(anterior);
    return filas(
        todo,
        (cosa) => {
            const clase = anterior(cosa) ? "anterior" : "";
            const separador =
                cosa === primeroAnterior &&
                html`<p class="separador">Antes del último corte · ya no cuentan en el total</p>`;
            return html`${separador}${"concepto" in cosa ? filaEntrada(cosa, clase) : filaVenta(cosa, clase)}`;
        },
        sinVentas(datos),
    );
}

/** @param {HomeData} datos */
function sinVentas(datos) {
    if (!esAdmin() && !datos.turno_abierto) {
        return vacio(
            "La caja no tiene un turno abierto",
            "Tus ventas aparecerán aquí cuando se abra el turno y empieces a vender.",
        );
    }
    return vacio(
        esAdmin() ? "Aún no hay ventas hoy" : "Aún no tienes ventas en este turno",
        "Cuando la caja registre una venta, aparecerá aquí sola.",
    );
}

/** @param {SaleRow} venta */
function chipDeVenta({ estado: como, estado_texto }) {
    if (como === "pagado") return chip(estado_texto, "verde", "✓");
    return como === "cancelado" ? chip(estado_texto, "rojo", "✕") : chip(estado_texto, "violeta", "•");
}

/** @param {SaleRow} venta @param {string} clase */
function filaVenta(venta, clase) {
    return fila({
        llave: `v${venta.id}`,
        enlace: `#/ticket/${venta.id}`,
        clase: recienLlegados.has(venta.id) ? `${clase} nueva` : clase,
        leido: [`Ticket ${venta.id}`, venta.hora, venta.cajero, venta.total_texto, venta.pago, venta.estado_texto].join(
            ", ",
        ),
        titulo: `Folio ${venta.id}`,
        esquina: venta.hora,
        importe: venta.total_texto,
        detalle: conPuntos(venta.cajero, venta.pago, venta.cliente),
        chips: chipDeVenta(venta),
    });
}

/** @param {IncomeRow} entrada @param {string} clase */
function filaEntrada(entrada, clase) {
    return fila({
        llave: `e${entrada.id}`,
        enlace: entrada.enlace,
        clase,
        titulo: entrada.concepto,
        esquina: entrada.hora,
        importe: `+${entrada.monto_texto}`,
        detalle: conPuntos(entrada.cajero, entrada.forma, entrada.cliente, entrada.referencia),
        chips: chip("Entrada", "verde"),
    });
}
