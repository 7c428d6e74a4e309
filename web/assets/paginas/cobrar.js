// "Cobrar con tarjeta": a sale from the phone, which never touches the drawer's cash.

/** @typedef {{categoria: number | null, nombre: string, precio: number, piezas: number}} Linea */

class Cobro {
    /** @type {Linea[]} */
    lineas = [];
    telefono = "";
    nombreNuevo = "";
    /** The digits last looked up, and whose they are. @type {{digitos: string, nombre: string | null} | null} */
    buscado = null;
    /** Sent again after a lost answer, the same key is not charged twice. */
    clave = crypto.randomUUID?.() ?? `${Date.now()}${Math.random()}`;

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

    /** @param {ChargePage} catalogo */
    ponerPrecios({ articulos }) {
        for (const linea of this.lineas)
            linea.precio = articulos.find(({ id }) => id === linea.categoria)?.precio ?? linea.precio;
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
    if (!estado.cobroDatos?.turno_abierto) {
        return mostrarCobro(
            aviso(
                "ambar",
                "La caja no tiene un turno abierto. Cuando la cajera abra el turno, podrás cobrar desde aquí.",
            ),
        );
    }
    const hayPiezas = cobro.piezas > 0;
    mostrarCobro(html`
        <div id="cobro">
            <div class="pila">
                ${nota("Toca lo que se lleva. La venta se suma a la caja como pagada con tarjeta.")}
                <div class="articulos">${estado.cobroDatos.articulos.map(botonDeArticulo)}</div>
                <form class="otro-precio" novalidate ${al({ submit: agregarOtroPrecio })}>${campoMonto("precio", "Otro precio")}${botonEnviar("Agregar", { clase: "" })}</form>
                ${mensajes.precio && aviso("error", mensajes.precio)}
            </div>
            <div class="pila cuenta">
                ${hayPiezas && tarjeta("", cobro.lineas.map(renglonDeCobro))}
                <div id="cliente" class="pila">${clienteDelCobro(cobro)}</div>
                <div id="cobrar">
                    ${mensajes.cobro}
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
    if (!(precio >= 1 && precio <= 5_000_000))
        return pintarCobro({ precio: "Escribe un precio entre $0.01 y $50,000." });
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
    pintarCobro();

    const ventana = nuevaHoja(`Cobrar ${pesos(cobro.total)} con tarjeta`);
    async function registrar() {
        try {
            await registrarCobro(cobro);
            ventana.cerrar();
        } catch (error) {
            const falla = comoFalla(error);
            if (falla.status === 409) await releerPrecios(cobro, falla.message);
            else if (ventanas.get("capa-hoja") === ventana) dibujar(falla.message);
            else avisarFalla(falla);
        }
    }
    function dibujar(error = "") {
        ventana.pintar(html`
            <div class="pila resumen">
                <p>Pasa la tarjeta en la terminal por <b>${pesos(cobro.total)}</b>. Cuando la terminal diga que fue aprobada, toca "Ya se pagó".</p>
                ${cliente && nota(`Cliente: ${cliente}`)}
                ${pieDeVentana(error, boton("Regresar", ventana.cerrar), boton("Ya se pagó", registrar, { clase: "primario", ocupado: "Registrando…" }))}
            </div>`);
    }
    dibujar();
    ventana.enfocar(".ventana");
}

/** @param {Cobro} cobro */
async function registrarCobro(cobro) {
    /** @type {{ticket: number, total: number, cliente: string | null}} */
    const venta = await enviar("/api/cobrar", {
        lineas: cobro.lineas.map(({ categoria, piezas, precio }) => ({ categoria, piezas, precio })),
        telefono: cobro.digitos,
        nombre: !cobro.digitos || cobro.buscado?.nombre ? "" : cobro.nombreNuevo.trim(),
        total: cobro.total,
        clave: cobro.clave,
    });
    estado.cobro = null;
    mostrarCobro(html`
        <div id="cobrado" class="pila angosta" role="status">
            <i aria-hidden="true">✓</i>
            <h2>Venta registrada</h2>
            <p>${conPuntos(`Ticket ${venta.ticket}`, `${pesos(venta.total)} con tarjeta`, venta.cliente)}</p>
            ${nota("Ya cuenta en la caja: inventario, reportes, puntos y la parte de tarjeta del corte.")}
            ${boton("Cobrar otra venta", vistaCobrar, { clase: "primario grande" })}
        </div>`);
    scrollTo(0, 0);
}

/** The till changed a price meanwhile: the new total is seen before anything is charged. @param {Cobro} cobro @param {string} mensaje */
async function releerPrecios(cobro, mensaje) {
    /** @type {ChargePage | null} */
    const catalogo = await api("/api/cobrar").catch(() => null);
    if (catalogo) cobro.ponerPrecios((estado.cobroDatos = catalogo));
    cerrarHoja();
    pintarCobro({ cobro: aviso("ambar", mensaje) });
}
