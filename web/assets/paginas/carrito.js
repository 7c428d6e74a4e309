// The cart of "Cobrar con tarjeta", and what is known of the cards that were passed for it.

/** @typedef {{categoria: number | null, nombre: string, precio: number, piezas: number}} Linea */

/**
 * A card for which no sale is registered: it may still be in the terminal, or she has said that it was charged. What it
 * paid tells it from the next customer's, who may take as much.
 * @typedef {{total: number, prendas: string, telefono: string, cobrada: boolean}} TarjetaPasada
 */

class Cobro {
    /** Whose it is. */
    de = estado.yo?.id ?? 0;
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
    /** While there is one, garments and prices stay as they were paid. @type {TarjetaPasada[]} */
    tarjetas = [];
    /** Whether it is the one that the phone keeps: another tab's is left alone. */
    guardado = false;
    /** As this page last found or left it there. Who only looks writes nothing: another tab may have finished it. */
    #texto = "";

    /** The one that the phone still keeps, or a new one. @returns {Cobro} */
    static empezar() {
        const cobro = new Cobro();
        const guardado = leerVentaPasada();
        if (guardado?.de !== cobro.de) return cobro;
        Object.assign(cobro, guardado, { enCamino: false });
        cobro.#texto = JSON.stringify(cobro);
        return cobro;
    }

    /** Once a card is in the terminal, a session or the page may end before its sale is registered. */
    guardar() {
        if (estado.cobro !== this || !(this.tarjetas.length || this.guardado)) return;
        this.guardado = this.tarjetas.length > 0;
        const texto = JSON.stringify(this);
        if (texto === this.#texto) return;
        this.#texto = texto;
        guardarVentaPasada(this.guardado ? this : null);
    }

    /** Empties it once its sale is registered. The cards whose sale is still missing stay. */
    terminar() {
        const { de, otrasTarjetas } = this;
        estado.cobro = Object.assign(new Cobro(), { de, tarjetas: otrasTarjetas, guardado: true });
        estado.cobro.guardar();
    }

    get enDuda() {
        return this.dudas[this.dudas.length - 1] ?? 0;
    }
    /** What the last card was passed for. */
    get porTerminar() {
        return this.tarjetas[this.tarjetas.length - 1]?.total ?? 0;
    }
    get digitos() {
        return numerosDeTelefono(this.telefono);
    }
    get total() {
        return this.lineas.reduce((suma, linea) => suma + linea.precio * linea.piezas, 0);
    }
    get piezas() {
        return this.lineas.reduce((suma, linea) => suma + linea.piezas, 0);
    }

    get prendas() {
        return JSON.stringify(this.lineas);
    }
    /** The one that was passed for just these garments. */
    get tarjeta() {
        return this.tarjetas.find(({ prendas }) => prendas === this.prendas);
    }
    get otrasTarjetas() {
        return this.tarjetas.filter(({ prendas }) => prendas !== this.prendas);
    }
    /** Whether the sale of just these garments may be registered. */
    get estaEnDuda() {
        return Boolean(this.tarjeta?.cobrada) && this.dudas.includes(this.total);
    }

    /** @param {boolean} cobrada */
    pasarTarjeta(cobrada) {
        const { total, prendas, telefono } = this;
        this.tarjetas = [...this.otrasTarjetas, { total, prendas, telefono, cobrada }];
        this.guardar();
    }

    /** With another customer, a sale in doubt would pass for a second one. */
    volverAlClienteEnviado() {
        if (!this.estaEnDuda || !this.tarjeta || this.tarjeta.telefono === this.telefono) return;
        this.telefono = this.tarjeta.telefono;
        this.buscado = null;
    }

    quitarTarjeta() {
        this.tarjetas = this.otrasTarjetas;
        this.guardar();
    }

    /** @param {number | null} categoria @param {string} nombre @param {number} precio */
    agregar(categoria, nombre, precio) {
        let linea = this.lineas.find((otra) => otra.categoria === categoria && otra.precio === precio);
        if (!linea) this.lineas.push((linea = { categoria, nombre, precio, piezas: 0 }));
        this.sumar(linea, 1);
    }

    /** @param {Linea} linea @param {number} piezas */
    sumar(linea, piezas) {
        linea.piezas = Math.min(999, linea.piezas + piezas);
        this.lineas = this.lineas.filter((otra) => otra.piezas > 0);
        this.reconocerPagadas();
    }

    /** Taken out and put back in another order, they are still the garments that a card has paid. */
    reconocerPagadas() {
        const juntas = (/** @type {Linea[]} */ lineas) =>
            lineas
                .map((linea) => JSON.stringify(linea))
                .sort()
                .join();
        const pagada = this.tarjetas.find(({ prendas }) => juntas(JSON.parse(prendas)) === juntas(this.lineas));
        if (pagada) this.lineas = JSON.parse(pagada.prendas);
    }

    /** Into an emptied cart: only with them can she say what became of the card. */
    recuperarPagadas() {
        const ultima = this.tarjetas[this.tarjetas.length - 1];
        if (!this.piezas && ultima) this.lineas = JSON.parse(ultima.prendas);
    }

    /** The garments that there still are, at their present prices. Gives whether that changed anything. @param {ChargePage} catalogo */
    ponerAlDia({ articulos }) {
        if (this.tarjetas.length) return false;
        const antes = JSON.stringify(this.lineas);
        this.lineas = this.lineas.flatMap((linea) => {
            if (linea.categoria === null) return linea;
            const articulo = articulos.find(({ id, nombre }) => id === linea.categoria && nombre === linea.nombre);
            return articulo ? { ...linea, precio: articulo.precio } : [];
        });
        return JSON.stringify(this.lineas) !== antes;
    }

    /** Of what a card has paid. @param {ChargePage | null} catalogo */
    cambiosDesdeEntonces(catalogo) {
        if (!catalogo) return [];
        return this.lineas.flatMap(({ categoria, nombre, precio }) => {
            if (categoria === null) return [];
            const articulo = catalogo.articulos.find(({ id }) => id === categoria);
            if (!articulo) return `${nombre} ya no está en venta`;
            return articulo.precio === precio ? [] : `${nombre} ahora cuesta ${pesos(articulo.precio)}`;
        });
    }
}

function cobroEnCurso() {
    return (estado.cobro ??= Cobro.empezar());
}

// A second tab shows the same card, and may have registered its sale.
addEventListener("storage", ({ key, oldValue, newValue }) => {
    const { cobro } = estado;
    if (key !== VENTA_PASADA || !cobro || cobro.enCamino || ventanas.has("capa-hoja")) return;
    const [antes, ahora] = [oldValue, newValue].map((texto) => leerJson(texto ?? "")?.clave);
    if (antes !== cobro.clave || (ahora && ahora !== antes)) return;
    estado.cobro = null;
    if (estado.yo && location.hash === "#/cobrar") vistaCobrar();
    else pintarPendientes();
});
