// The layaways, and one of them.

const FILTROS_DE_APARTADOS = {
    activos: "Activos",
    avisos: "Con aviso",
    liquidados: "Entregados",
    cancelados: "Cancelados",
    todos: "Todos",
};

/** @type {Record<string, [Tono, string]>} */
const ESTADOS_DE_APARTADO = {
    vencido: ["rojo", "!"],
    por_vencer: ["ambar", "⏱"],
    activo: ["violeta", "•"],
    liquidado: ["verde", "✓"],
    cancelado: ["", "✕"],
};

/** @param {LayawayView} apartado */
function chipDeApartado(apartado) {
    return chip(apartado.estado_texto, ...ESTADOS_DE_APARTADO[apartado.estado]);
}

/** @param {string} filtro */
function vistaApartados(filtro) {
    const pedido = history.state?.filtro ?? filtro;
    if (Object.keys(FILTROS_DE_APARTADOS).includes(pedido)) estado.apFiltro = pedido;
    vistaViva({
        activo: "apartados",
        titulo: "Apartados",
        porVez: 500,
        ruta: async (auto, cuantos) => {
            const pregunta = { filtro: estado.apFiltro, q: estado.apBuscar, cuantos: String(cuantos) };
            const pagina = await api(`/api/apartados?${new URLSearchParams(pregunta)}`, { auto });
            return { filtro: pregunta.filtro, .../** @type {LayawaysPage} */ (pagina) };
        },
        cabeza: (vista) => [
            buscador(
                "Buscar por clienta, teléfono o número",
                estado.apBuscar,
                (texto) => (estado.apBuscar = texto),
                vista.recargar,
                350,
            ),
            fichas(FILTROS_DE_APARTADOS, estado.apFiltro, (elegido) => {
                estado.apFiltro = elegido;
                history.replaceState({ ...history.state, filtro: elegido }, ""); // for whoever comes back to it
                vista.recargar();
            }),
        ],
        dibujar: (pagina, vista) => (pagina.filtro === estado.apFiltro ? htmlApartados(pagina, vista) : esqueleto()),
    });
}

/** @param {LayawaysPage} pagina @param {Vista} vista */
function htmlApartados({ solo_mios, avisos: { vencidos, por_vencer, dias }, lista }, vista) {
    const consejo = estado.apBuscar.trim() ? "Prueba con otra búsqueda." : "Prueba con otro filtro.";
    const dibujar = (/** @type {LayawayView[]} */ parte) =>
        filas(parte, filaApartado, vacio("No hay apartados aquí", consejo));
    // The oldest of the active ones are those that nobody fetches: the ones that are due come after them.
    const enteros = ["activos", "avisos"].includes(estado.apFiltro);
    return [
        solo_mios && aviso("info", "Aquí ves solo los apartados que tú registraste."),
        vencidos + por_vencer > 0 &&
            aviso("ambar", `${contar(vencidos, "vencido")} · ${por_vencer} por vencer en ${dias} días o menos`),
        nota("El número grande es lo que falta por pagar."),
        enteros ? dibujar(lista) : porPartes(vista, lista, dibujar),
    ];
}

/** @param {LayawayView} apartado */
function filaApartado(apartado) {
    return fila({
        llave: apartado.id,
        enlace: `#/apartado/${apartado.id}`,
        titulo: apartado.cliente,
        esquina: `A-${apartado.id}`,
        importe: apartado.saldo_texto,
        detalle: conPuntos(apartado.prendas, `límite ${apartado.limite}`),
        chips: chipDeApartado(apartado),
    });
}

/** @param {string} id */
function vistaApartado(id) {
    vistaViva({
        activo: "apartados",
        titulo: `Apartado A-${id}`,
        ruta: `/api/apartado/${id}`,
        cabeza: botonVolver,
        dibujar: htmlApartado,
    });
}

/** @param {{apartado: LayawayView}} detalle @returns {Promise<LayawayDetail>} */
function releerApartado({ apartado }) {
    return api(`/api/apartado/${apartado.id}`);
}

/** @param {LayawayDetail} detalle */
function htmlApartado(detalle) {
    const { apartado, renglones: prendas, abonos, importado_texto } = detalle;
    const { telefono } = apartado;
    const pagos = [
        ...(importado_texto ? [renglon({ titulo: `${importado_texto} abonado en el sistema anterior` })] : []),
        ...abonos.map((abono) =>
            renglon({
                titulo: conPuntos(abono.tipo, abono.forma),
                detalle: `${abono.fecha}, ${abono.hora} · recibió ${abono.quien}`,
                valor: abono.monto_texto,
            }),
        ),
    ];
    return tarjetas(
        tarjeta(
            apartado.cliente,
            html`
            ${par("Número", `A-${apartado.id}`)}
            ${telefono && par("Teléfono", html`<a href="tel:${telefono}">${telefono}</a>`)}
            ${par("Registró", apartado.registro)}${par("Creado", apartado.creado)}${par("Fecha límite", apartado.limite)}
            <div class="totales">
                ${par("Total", apartado.total_texto)}${par("Abonado", apartado.abonado_texto)}${par("Falta", apartado.saldo_texto, "total")}
            </div>`,
            chipDeApartado(apartado),
        ),
        tarjeta(
            "Prendas",
            renglones(
                prendas,
                ([titulo, piezas, valor]) => renglon({ titulo, detalle: contar(piezas, "pieza"), valor }),
                "Sin prendas registradas.",
            ),
        ),
        tarjeta("Abonos", pagos.length ? pagos : nota("Sin abonos.")),
        esAdmin() &&
            apartado.estado_base === "activo" &&
            tarjeta(
                "Administración",
                botones(
                    boton("Registrar abono", () => abrirHoja(accionAbono(apartado)), { clase: "primario" }),
                    boton("Cancelar apartado", () => abrirHoja(accionCancelarApartado(apartado)), { clase: "peligro" }),
                ),
            ),
        esAdmin() && html`${ganchos.bajoApartado.map((seccion) => seccion(detalle))}`,
    );
}
