// "Cobrar con tarjeta": a sale from the phone, which never touches the drawer's cash.

const SIN_TURNO = "La caja no tiene un turno abierto. Cuando la cajera abra el turno, podrás cobrar desde aquí.";

/** @param {Contenido} contenido */
function mostrarCobro(contenido) {
    if (estado.yo && location.hash === "#/cobrar")
        mostrar([html`<div class="cabeza">${botonVolver()}</div>`, html`${contenido}`]);
}

/** Of what the page shows: each sale at the till changes the stock too. @param {ChargePage | null} datos */
function retratoDelCatalogo(datos) {
    return JSON.stringify([
        datos?.turno_abierto,
        datos?.articulos.map(({ id, nombre, precio }) => [id, nombre, precio]),
    ]);
}

function vistaCobrar() {
    marco("inicio", "", "Cobrar con tarjeta");
    mostrarCobro(html`<div class="pila">${esqueleto()}</div>`);
    let cargada = false;
    const recibir = (/** @type {ChargePage} */ datos) => {
        // Else a message would go at every sale, and a garment come under the thumb unseen.
        const cambio = retratoDelCatalogo(datos) !== retratoDelCatalogo(estado.cobroDatos);
        estado.cobroDatos = datos;
        if (cargada && !cambio) return;
        cargada = true;
        pintarCobro();
        frenarDobleToque("contenido");
    };
    const cargar = cargador(
        (auto) => api("/api/cobrar", { auto }),
        recibir,
        (mensaje) => mostrarCobro(aviso("error", mensaje)),
    );
    empezarACargar(cargar, "sin-hoja");
}

/** @param {{precio?: string, cliente?: string, cobro?: Marcado}} mensajes what went wrong, beside the free price, the customer or the big button */
function pintarCobro(mensajes = {}) {
    if (!estado.yo) return;
    const cobro = cobroEnCurso();
    cobro.guardar();
    // After a cut, a sale in doubt can still be asked for.
    if (!estado.cobroDatos?.turno_abierto && !cobro.porTerminar) return mostrarCobro(aviso("ambar", SIN_TURNO));
    if (cobro.enCamino) return mostrarCobro(aviso("info", `Registrando la venta de ${pesos(cobro.total)}…`));
    const hayPiezas = cobro.piezas > 0;
    const importe = hayPiezas ? cobro.total : cobro.porTerminar;
    const hayAlgo = hayPiezas || importe > 0;
    mostrarCobro(html`
        <div id="cobro">
            <div class="pila">
                ${nota("Toca lo que se lleva. La venta se suma a la caja como pagada con tarjeta.")}
                <div class="articulos">${estado.cobroDatos?.articulos.map(botonDeArticulo)}</div>
                <form class="otro-precio" novalidate ${al({ submit: agregarOtroPrecio })}>${campoMonto("precio", "Otro precio")}${botonEnviar("Agregar", { clase: "" })}</form>
                ${mensajes.precio && aviso("error", mensajes.precio)}
            </div>
            <div class="pila cuenta">
                ${hayPiezas && tarjeta("", cobro.lineas.map(renglonDeCobro))}
                <div id="cliente" class="pila">${mensajes.cliente && aviso("error", mensajes.cliente)}${clienteDelCobro(cobro)}</div>
                <div id="cobrar">
                    ${mensajes.cobro}${cobro.porTerminar > 0 && aviso("ambar", ventaSinTerminar(cobro))}
                    ${boton(hayAlgo ? `Cobrar ${pesos(importe)} con tarjeta` : "Agrega lo que se lleva", confirmarCobro, { clase: "primario grande", apagado: !hayAlgo })}
                    ${hayPiezas && nota(`${contar(cobro.piezas, "pieza")} · no toca el efectivo de la caja.`)}
                </div>
            </div>
        </div>`);
}

/** @param {ChargePage["articulos"][0]} articulo */
function botonDeArticulo({ id, nombre, precio, precio_texto }) {
    const cobro = cobroEnCurso();
    const piezas = cobro.lineas.reduce((suma, linea) => suma + (linea.categoria === id ? linea.piezas : 0), 0);
    function click() {
        cobro.agregar(id, nombre, precio);
        pintarCobro();
    }
    return html`
        <button type="button" class="${piezas > 0 && "elegido"}" ${al({ click })}>
            <span>${nombre}</span><b>${precio_texto}</b>${piezas > 0 && html`<i class="insignia" aria-hidden="true">${piezas}</i>`}
        </button>`;
}

/** What each form's price was when it was last refused. @type {WeakMap<HTMLFormElement, string>} */
const preciosRechazados = new WeakMap();

/** @param {HTMLFormElement} formulario */
function agregarOtroPrecio(formulario) {
    const escrito = leerCampos(formulario).precio;
    const precio = aCentavos(escrito);
    try {
        exigirSinComa(formulario);
        exigir(precio >= 1 && precio <= 5_000_000, "Escribe un precio entre $0.01 y $50,000.");
    } catch (error) {
        preciosRechazados.set(formulario, escrito);
        return pintarCobro({ precio: comoFalla(error).message });
    }
    cobroEnCurso().agregar(null, "Prenda", precio);
    preciosRechazados.delete(formulario);
    formulario.reset();
    frenarDobleToque();
    pintarCobro();
}

/** What was typed is charged too, also without "Agregar". Gives false when it is refused for the first time. */
function tomarOtroPrecio() {
    /** @type {HTMLFormElement | null} */
    const formulario = document.querySelector(".otro-precio");
    const escrito = formulario && leerCampos(formulario).precio;
    if (!escrito || escrito === preciosRechazados.get(formulario)) return true;
    agregarOtroPrecio(formulario);
    if (escrito !== preciosRechazados.get(formulario)) return true;
    frenarDobleToque();
    document.getElementById("campo-precio")?.focus(); // the big button may be far from the message
    return false;
}

/** @param {Linea} linea */
function renglonDeCobro(linea) {
    /** @param {number} piezas */
    function sumar(piezas) {
        cobroEnCurso().sumar(linea, piezas);
        if (linea.piezas === 0) frenarDobleToque();
        pintarCobro();
    }
    return renglon({
        llave: `${linea.categoria} ${linea.precio}`,
        titulo: linea.nombre,
        detalle: `${pesos(linea.precio)} c/u`,
        valor: pesos(linea.precio * linea.piezas),
        accion: html`
            <span class="piezas">
                ${boton("−", () => sumar(-1), { nombre: `Una pieza menos de ${linea.nombre}` })}<b>${linea.piezas}</b>
                ${boton("+", () => sumar(1), { nombre: `Una pieza más de ${linea.nombre}` })}
            </span>`,
    });
}

/** @param {Cobro} cobro */
function clienteDelCobro(cobro) {
    const { digitos, buscado } = cobro;
    const escribirNombre = (/** @type {HTMLInputElement} */ entrada) => {
        cobro.nombreNuevo = entrada.value;
        cobro.guardar();
    };
    return [
        campo("telefono", "Teléfono del cliente (opcional, para sus puntos)", {
            valor: cobro.telefono,
            teclado: "numeric",
            atributos: html`placeholder="10 números" ${al({ input: escribirTelefono })}`,
        }),
        digitos.length > 0 && digitos.length !== 10 && nota("Escribe los 10 números."),
        buscado?.nombre && html`<p class="verde">✓ ${buscado.nombre}</p>`,
        buscado?.nombre === null &&
            campo("cliente", "Cliente nuevo: escribe su nombre", {
                valor: cobro.nombreNuevo,
                atributos: html`placeholder="Nombre y apellido" autocapitalize="words" ${al({ input: escribirNombre })}`,
            }),
    ];
}

/** @param {HTMLInputElement} entrada */
async function escribirTelefono(entrada) {
    const cobro = cobroEnCurso();
    cobro.telefono = entrada.value;
    if (cobro.buscado?.digitos !== cobro.digitos) cobro.buscado = null;
    pintarCobro();
    await buscarClienteDelCobro(cobro);
}

/** @param {Cobro} cobro */
async function buscarClienteDelCobro(cobro) {
    const { digitos } = cobro;
    if (digitos.length !== 10 || cobro.buscado) return;
    const respuesta = await api(`/api/cobrar/cliente?tel=${digitos}`).catch(() => null);
    if (!respuesta || cobro !== estado.cobro || cobro.digitos !== digitos) return;
    cobro.buscado = { digitos, nombre: respuesta.nombre };
    pintarCobro();
    // No number begins so: it is the country's code, and more is being typed.
    const sigueEscribiendo = /^(52|1)/.test(digitos);
    document.getElementById(respuesta.nombre || sigueEscribiendo ? "campo-telefono" : "campo-cliente")?.focus();
}

/** Beside the big button, the message would cover the very field. @param {"telefono" | "cliente"} nombre @param {string} mensaje */
function pedirDelCliente(nombre, mensaje) {
    pintarCobro({ cliente: mensaje });
    const campo = document.getElementById(`campo-${nombre}`);
    campo?.focus();
    campo?.scrollIntoView({ block: "nearest" }); // it may have had the focus all the time
}

async function confirmarCobro() {
    if (!tomarOtroPrecio()) return;
    const cobro = cobroEnCurso();
    const vigente = vigencia();
    cobro.recuperarPagadas();
    cobro.volverAlClienteEnviado();
    await buscarClienteDelCobro(cobro);
    if (!vigente()) return;
    const cliente = cobro.digitos && (cobro.buscado?.nombre ?? cobro.nombreNuevo.trim());
    if (cobro.digitos && cobro.digitos.length !== 10) return pedirDelCliente("telefono", TELEFONO_INCOMPLETO);
    if (cobro.digitos && !cliente)
        return pedirDelCliente("cliente", "Escribe el nombre del cliente nuevo, o borra el teléfono.");
    // The card is passed before the sale is sent, so the total has to be right by then.
    const yaPaso = cobro.tarjeta;
    if (!yaPaso) {
        const falla = await releerPrecios(cobro);
        if (!vigente()) return;
        if (falla) return pintarCobro({ cobro: aviso("ambar", falla) });
    }
    pintarCobro();
    if (!cobro.piezas) return;
    if (!yaPaso && !estado.cobroDatos?.turno_abierto) return pintarCobro({ cobro: aviso("ambar", SIN_TURNO) });
    hojaDeTarjeta(cobro, cliente);
}

/** @param {Cobro} cobro @param {string} cliente */
function hojaDeTarjeta(cobro, cliente) {
    const { total } = cobro;
    /** A card has been in the terminal for this sale, before this window or through it. */
    let yaPaso = Boolean(cobro.tarjeta);
    let problema = cobro.estaEnDuda ? ventaEnDuda(total) : "";
    const ventana = nuevaHoja(`Cobrar ${pesos(total)} con tarjeta`, () => {
        // Whoever leaves before "Ya se pagó" has not passed the card. At the end of a session nobody has said so.
        if (estado.yo && !yaPaso && !cobro.enCamino) cobro.quitarTarjeta();
        pintarCobro();
    });

    async function registrar() {
        const { dudas } = cobro;
        ventana.ocupada = cobro.enCamino = true;
        dibujar();
        // The session or the page may end before the answer comes.
        cobro.dudas = [...dudas, total];
        cobro.pasarTarjeta(true);
        try {
            terminar(await registrarCobro(cobro));
        } catch (error) {
            const falla = comoFalla(error);
            if (falla.status === 409 || falla.status === 422) cobro.dudas = [];
            else if (falla.status !== 0) cobro.dudas = dudas;
            if (falla.yaGuardado) {
                // The key belongs to another cart's sale. This one goes out only when she says so again.
                cobro.clave = nuevaLlave();
                cobro.tarjetas = cobro.otrasTarjetas.filter((otra) => !dudas.includes(otra.total));
                cobro.pasarTarjeta(true);
            }
            if (falla.status === 422) cobro.buscado = null; // the customer may have been merged away
            ventana.ocupada = cobro.enCamino = false;
            cobro.guardar();
            yaPaso = true;
            problema = falla.status === 0 ? ventaEnDuda(total) : falla.message;
            if (ventana.abierta()) return dibujar();
            if (location.hash !== "#/cobrar") avisarFalla(new Falla(falla.status, problema));
            else pintarCobro(falla.status === 0 ? {} : { cobro: aviso("ambar", problema) });
        }
    }

    /** @param {VentaConTarjeta} venta */
    function terminar(venta) {
        // The key is this sale's, so no other one that was sent under it ever reached the till.
        const perdidas = cobro.otrasTarjetas.map((otra) => ventaPerdida(otra.total, cobro.dudas.includes(otra.total)));
        cobro.terminar();
        if (!estado.yo) return contarAlEntrar(cobro.de, [textoDeVenta(venta), ...perdidas].join(". "), "si");
        if (!ventana.abierta()) return contarVentaTardia(venta, perdidas);
        ventana.cerrar();
        mostrarVenta(venta, perdidas);
    }

    async function noSeCobro() {
        if (cobro.estaEnDuda) {
            // It may be registered all the same, so the next card pays another sale.
            contarAlEntrar(
                cobro.de,
                `Venta de ${pesos(total)} con tarjeta, que no se cobró. Si está en Ventas, cancélala.`,
                "",
            );
            cobro.clave = nuevaLlave();
            cobro.dudas = [];
        }
        cobro.quitarTarjeta();
        ventana.cerrar();
        const cambio = await releerPrecios(cobro);
        pintarCobro(cambio ? { cobro: aviso("ambar", cambio) } : {});
    }

    function dibujar() {
        const apagado = ventana.ocupada;
        ventana.pintar(html`
            <div class="pila resumen">
                ${
                    yaPaso
                        ? deTarjetaYaPasada(cobro, total)
                        : html`<p>Pasa la tarjeta en la terminal por <b>${pesos(total)}</b>. Cuando la terminal diga que fue aprobada, toca "Ya se pagó".</p>`
                }
                ${cobro.otrasTarjetas.map((otra) => avisoDeOtraTarjeta(cobro, otra))}
                ${cliente && nota(`Cliente: ${cliente}`)}
                ${yaPaso && botones(boton("No se cobró", noSeCobro, { apagado }))}
                ${pieDeVentana(problema, boton("Regresar", ventana.salir, { apagado }), boton("Ya se pagó", registrar, { clase: "primario", ocupado: "Registrando…" }))}
            </div>`);
    }
    if (yaPaso) {
        frenarDobleToque("duda"); // "No se cobró" comes to where "Cobrar" was.
        releerPrecios(cobro).then(dibujar);
    } else {
        cobro.pasarTarjeta(false);
    }
    dibujar();
    ventana.enfocar(".ventana");
}

/** @param {Cobro} cobro @param {number} total */
function deTarjetaYaPasada(cobro, total) {
    const importe = html`<b>${pesos(total)}</b>`;
    const cambios = cobro.cambiosDesdeEntonces(estado.cobroDatos);
    return [
        cobro.tarjeta?.cobrada
            ? html`<p>La tarjeta ya se pasó por ${importe}. Solo falta registrar la venta: toca "Ya se pagó", sin pasarla otra vez.</p>`
            : html`<p>La tarjeta se quedó en la terminal por ${importe}. ¿Se cobró? Revísalo ahí. Si se cobró, toca "Ya se pagó", sin pasarla otra vez.</p>`,
        cambios.length > 0 &&
            aviso("info", `${cambios.join(". ")}. Esta venta se registra con los precios que se pagaron.`),
        estado.cobroDatos?.turno_abierto === false &&
            aviso("info", "La caja no tiene un turno abierto. La venta se podrá registrar cuando lo abran."),
    ];
}

/** @param {Cobro} cobro @param {TarjetaPasada} otra */
function avisoDeOtraTarjeta(cobro, { total, cobrada }) {
    const venta = cobro.dudas.includes(total) ? "su venta pudo quedar registrada" : "su venta no está registrada";
    return aviso(
        "ambar",
        `${cobrada ? "Ya se pasó" : "Se quedó en la terminal"} una tarjeta por ${pesos(total)}, y ${venta}. Si es esta misma compra, regresa, deja lo que se pagó y cobra aparte lo demás.`,
    );
}

/** @param {Cobro} cobro */
function ventaSinTerminar(cobro) {
    if (cobro.enDuda) return ventaEnDuda(cobro.enDuda);
    const { total, prendas, cobrada } = cobro.tarjetas[cobro.tarjetas.length - 1];
    const esOtroCarrito = cobro.piezas > 0 && cobro.prendas !== prendas;
    const como = esOtroCarrito ? 'Quita todas las prendas y toca "Cobrar"' : 'Toca "Cobrar"';
    return cobrada
        ? `La tarjeta ya se pasó por ${pesos(total)} y la venta no está registrada. ${como} para registrarla, sin pasarla otra vez.`
        : `La tarjeta se quedó en la terminal por ${pesos(total)}. ${como} para decir si se cobró.`;
}

/** @param {number} total */
function ventaEnDuda(total) {
    return `No llegó la respuesta de la caja. La venta de ${pesos(total)} pudo quedar registrada: toca "Ya se pagó" otra vez, sin pasar la tarjeta. No se registra dos veces.`;
}

/** @typedef {{ticket: number, total: number, cliente: string | null}} VentaConTarjeta */

/** @param {Cobro} cobro @returns {Promise<VentaConTarjeta>} */
function registrarCobro(cobro) {
    return enviar("/api/cobrar", {
        lineas: cobro.lineas.map(({ categoria, piezas, precio }) => ({ categoria, piezas, precio })),
        telefono: cobro.digitos,
        nombre: !cobro.digitos || cobro.buscado?.nombre ? "" : cobro.nombreNuevo.trim(),
        total: cobro.total,
        clave: cobro.clave,
        pagada: true,
    });
}

/** @param {VentaConTarjeta} venta */
function textoDeVenta({ ticket, total, cliente }) {
    return conPuntos(`Ticket ${ticket}`, `${pesos(total)} con tarjeta`, cliente);
}

/** @param {number} total @param {boolean} sinRespuesta */
function ventaPerdida(total, sinRespuesta) {
    return `La venta de ${pesos(total)}${sinRespuesta ? " que se quedó sin respuesta" : ""} no está registrada. Si esa tarjeta sí se cobró, regístrala sin volver a pasarla.`;
}

/** @param {VentaConTarjeta} venta @param {string[]} perdidas */
function mostrarVenta(venta, perdidas) {
    // Nothing that the till does takes this away.
    estado.visita++;
    estado.recargar = null;
    mostrarCobro(html`
        <div id="cobrado" class="pila angosta" role="status">
            <i aria-hidden="true">✓</i>
            <h2>Venta registrada</h2>
            <p>${textoDeVenta(venta)}</p>
            ${perdidas.map((texto) => aviso("ambar", texto))}
            ${nota("Ya cuenta en la caja: inventario, reportes, puntos y la parte de tarjeta del corte.")}
            ${boton("Cobrar otra venta", vistaCobrar, { clase: "primario grande" })}
        </div>`);
    scrollTo(0, 0);
}

/** She left the window with "Back", and may have come back to the page. @param {VentaConTarjeta} venta @param {string[]} perdidas */
function contarVentaTardia(venta, perdidas) {
    avisar(perdidas.length ? "ambar" : "info", [`Venta registrada: ${textoDeVenta(venta)}.`, ...perdidas].join(" "));
    pintarCobro();
}

/** Gives what has to be seen before anything is charged. @param {Cobro} cobro */
async function releerPrecios(cobro) {
    try {
        /** @type {ChargePage} */
        const catalogo = (estado.cobroDatos = await api("/api/cobrar"));
        return (
            cobro.ponerAlDia(catalogo) && "Algo cambió en la caja. Revisa las prendas y el total, y vuelve a cobrar."
        );
    } catch (error) {
        return comoFalla(error).message;
    }
}
