// "Cobrar con tarjeta": a sale from the phone, which never touches the drawer's cash.

/** @typedef {{categoria: number | null, nombre: string, precio: number, piezas: number}} Linea */

const SIN_TURNO = "La caja no tiene un turno abierto. Cuando la cajera abra el turno, podrás cobrar desde aquí.";

class Cobro {
    /** @type {Linea[]} */
    lineas = [];
    telefono = "";
    nombreNuevo = "";
    /** The digits last looked up, and whose they are. @type {{digitos: string, nombre: string | null} | null} */
    buscado = null;
    /** Sent again after a lost answer, the same key is not charged twice. */
    clave = nuevaLlave();
    /** While it is being registered, nobody changes it. */
    enCamino = false;
    /** What was to be registered each time that no answer came. @type {number[]} */
    dudas = [];

    get enDuda() {
        return this.dudas.at(-1) ?? 0;
    }
    get digitos() {
        return this.telefono.replace(/\D/g, "");
    }
    get total() {
        return this.lineas.reduce((suma, linea) => suma + linea.precio * linea.piezas, 0);
    }
    get piezas() {
        return this.lineas.reduce((suma, linea) => suma + linea.piezas, 0);
    }

    /** @param {number | null} categoria @param {string} nombre @param {number} precio */
    agregar(categoria, nombre, precio) {
        const igual = this.lineas.find((linea) => linea.categoria === categoria && linea.precio === precio);
        if (igual) this.sumar(igual, 1);
        else this.lineas.push({ categoria, nombre, precio, piezas: 1 });
    }

    /** @param {Linea} linea @param {number} piezas */
    sumar(linea, piezas) {
        linea.piezas = Math.min(999, linea.piezas + piezas);
        this.lineas = this.lineas.filter((otra) => otra.piezas > 0);
    }

    /** The garments that there still are, at their present prices. Gives whether that changed anything. @param {ChargePage} catalogo */
    ponerAlDia({ articulos }) {
        const antes = JSON.stringify(this.lineas);
        this.lineas = this.lineas.flatMap((linea) => {
            if (linea.categoria === null) return linea;
            const articulo = articulos.find(({ id, nombre }) => id === linea.categoria && nombre === linea.nombre);
            return articulo ? { ...linea, precio: articulo.precio } : [];
        });
        return JSON.stringify(this.lineas) !== antes;
    }
}

function cobroEnCurso() {
    return (estado.cobro ??= new Cobro());
}

/** @param {Contenido} contenido */
function mostrarCobro(contenido) {
    if (estado.yo && location.hash === "#/cobrar")
        mostrar([html`<div class="cabeza">${botonVolver()}</div>`, html`${contenido}`]);
}

function vistaCobrar() {
    marco("inicio", "", "Cobrar con tarjeta");
    mostrarCobro(html`<div class="pila">${esqueleto()}</div>`);
    const recibir = (/** @type {ChargePage} */ datos) => {
        estado.cobroDatos = datos;
        pintarCobro();
    };
    cargador(
        () => api("/api/cobrar"),
        recibir,
        (mensaje) => mostrarCobro(aviso("error", mensaje)),
    )(false);
}

/** @param {{precio?: string, cobro?: Marcado}} mensajes what went wrong, beside the free price or the big button */
function pintarCobro(mensajes = {}) {
    const cobro = cobroEnCurso();
    // After a cut, a sale in doubt can still be asked for.
    if (!estado.cobroDatos?.turno_abierto && !cobro.enDuda) return mostrarCobro(aviso("ambar", SIN_TURNO));
    if (cobro.enCamino) return mostrarCobro(aviso("info", `Registrando la venta de ${pesos(cobro.total)}…`));
    const hayPiezas = cobro.piezas > 0;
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
                <div id="cliente" class="pila">${clienteDelCobro(cobro)}</div>
                <div id="cobrar">
                    ${mensajes.cobro}${cobro.enDuda > 0 && aviso("ambar", ventaEnDuda(cobro))}
                    ${boton(hayPiezas ? `Cobrar ${pesos(cobro.total)} con tarjeta` : "Agrega lo que se lleva", confirmarCobro, { clase: "primario grande", apagado: !hayPiezas })}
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

/** @param {HTMLFormElement} formulario */
function agregarOtroPrecio(formulario) {
    const precio = aCentavos(leerCampos(formulario).precio);
    try {
        exigirSinComa(formulario);
        exigir(precio >= 1 && precio <= 5_000_000, "Escribe un precio entre $0.01 y $50,000.");
    } catch (error) {
        return pintarCobro({ precio: comoFalla(error).message });
    }
    cobroEnCurso().agregar(null, "Prenda", precio);
    formulario.reset();
    frenarDobleToque();
    pintarCobro();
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
    const escribirNombre = (/** @type {HTMLInputElement} */ entrada) => (cobro.nombreNuevo = entrada.value);
    return [
        campo("telefono", "Teléfono del cliente (opcional, para sus puntos)", {
            valor: cobro.telefono,
            maximo: 14,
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
    document.getElementById(respuesta.nombre ? "campo-telefono" : "campo-cliente")?.focus();
}

async function confirmarCobro() {
    const cobro = cobroEnCurso();
    const vigente = vigencia();
    await buscarClienteDelCobro(cobro);
    if (!vigente()) return;
    const cliente = cobro.digitos && (cobro.buscado?.nombre ?? cobro.nombreNuevo.trim());
    if (cobro.digitos && cobro.digitos.length !== 10)
        return pintarCobro({ cobro: aviso("error", "El teléfono debe tener 10 números, o déjalo vacío.") });
    if (cobro.digitos && !cliente)
        return pintarCobro({ cobro: aviso("error", "Escribe el nombre del cliente nuevo, o borra el teléfono.") });
    // The card is passed before the sale is sent, so the total has to be right by then.
    const esLaDudosa = cobro.enDuda === cobro.total;
    if (!esLaDudosa) {
        const falla = await releerPrecios(cobro);
        if (!vigente()) return;
        if (falla) return pintarCobro({ cobro: aviso("ambar", falla) });
    }
    pintarCobro();
    if (!cobro.piezas) return;
    if (!esLaDudosa && !estado.cobroDatos?.turno_abierto) return pintarCobro({ cobro: aviso("ambar", SIN_TURNO) });

    const ventana = nuevaHoja(`Cobrar ${pesos(cobro.total)} con tarjeta`, pintarCobro);
    async function registrar() {
        ventana.ocupada = cobro.enCamino = true;
        dibujar();
        try {
            const venta = await registrarCobro(cobro);
            estado.cobro = null;
            // The key is this sale's, so no other one that was sent under it ever reached the till.
            const perdidas = [...new Set(cobro.dudas)].filter((total) => total !== venta.total).map(ventaPerdida);
            if (!ventana.abierta()) return contarVentaTardia(venta, perdidas);
            ventana.cerrar();
            mostrarVenta(venta, perdidas);
        } catch (error) {
            const falla = comoFalla(error);
            if (falla.status === 0) cobro.dudas.push(cobro.total);
            if (falla.status === 409 || falla.status === 422) cobro.dudas = [];
            // The key belongs to another cart's sale. This one goes out only when she says so again.
            if (falla.yaGuardado) cobro.clave = nuevaLlave();
            if (falla.status === 409) await releerPrecios(cobro);
            ventana.ocupada = cobro.enCamino = false;
            const mensaje = falla.status === 0 ? ventaEnDuda(cobro) : falla.message;
            if (ventana.abierta() && falla.status !== 409) return dibujar(mensaje);
            ventana.cerrar();
            if (location.hash !== "#/cobrar") avisarFalla(new Falla(falla.status, mensaje));
            else pintarCobro(falla.status === 0 ? {} : { cobro: aviso("ambar", mensaje) });
        }
    }
    function dibujar(error = "") {
        ventana.pintar(html`
            <div class="pila resumen">
                <p>Pasa la tarjeta en la terminal por <b>${pesos(cobro.total)}</b>. Cuando la terminal diga que fue aprobada, toca "Ya se pagó".</p>
                ${cliente && nota(`Cliente: ${cliente}`)}
                ${pieDeVentana(error, boton("Regresar", ventana.salir, { apagado: ventana.ocupada }), boton("Ya se pagó", registrar, { clase: "primario", ocupado: "Registrando…" }))}
            </div>`);
    }
    dibujar(cobro.enDuda === cobro.total ? ventaEnDuda(cobro) : "");
    ventana.enfocar(".ventana");
}

/** @param {Cobro} cobro */
function ventaEnDuda({ enDuda }) {
    return `No llegó la respuesta de la caja. La venta de ${pesos(enDuda)} pudo quedar registrada: toca "Ya se pagó" otra vez, sin pasar la tarjeta. No se registra dos veces.`;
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
    });
}

/** @param {VentaConTarjeta} venta */
function textoDeVenta({ ticket, total, cliente }) {
    return conPuntos(`Ticket ${ticket}`, `${pesos(total)} con tarjeta`, cliente);
}

/** @param {number} total */
function ventaPerdida(total) {
    return `La venta de ${pesos(total)} que se quedó sin respuesta no está registrada. Si esa tarjeta sí se cobró, regístrala sin volver a pasarla.`;
}

/** @param {VentaConTarjeta} venta @param {string[]} perdidas */
function mostrarVenta(venta, perdidas) {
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
