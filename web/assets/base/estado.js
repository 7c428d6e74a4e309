// What the page remembers, where the administration plugs in, and what the device keeps.

const estado = {
    yo: /** @type {UserInfo | null} */ (null),
    vivo: /** @type {EventSource | null} */ (null),
    conexion: /** @type {"activo" | "reconectando"} */ ("reconectando"),
    /** Tickets that the home page has shown: only new ones are animated. */
    conocidos: /** @type {Set<number>} */ (new Set()),
    primeraCarga: true,
    problema: /** @type {string | null} */ (null),
    inicio: /** @type {HomeData | null} */ (null),
    avisos: /** @type {DueCounts | null} */ (null),
    recargar: /** @type {((auto: boolean) => void) | null} */ (null),
    /** Rises with every screen: an answer asked for under an earlier number is dropped. */
    visita: 0,
    periodo: { periodo: "hoy", desde: "", hasta: "" },
    apFiltro: "activos",
    apBuscar: "",
    clBuscar: "",
    pagosMes: "",
    cobro: /** @type {Cobro | null} */ (null),
    cobroDatos: /** @type {ChargePage | null} */ (null),
    notasConocidas: /** @type {Set<string>} */ (new Set()),
};

/** @typedef {[RegExp, (parte: string) => unknown]} Ruta */
/** @typedef {{ruta: string, nombre: string, corto?: string, icono: NombreDeIcono}} Enlace */

const ganchos = {
    /** Further screens, by their fragment. */
    rutas: /** @type {Ruta[]} */ ([]),
    /** Further links of the navigation, for administrators. */
    enlaces: /** @type {(() => Enlace[])[]} */ ([]),
    /** Further sections under a ticket or a layaway, for administrators. */
    bajoTicket: /** @type {((ticket: TicketDetail) => Marcado)[]} */ ([]),
    bajoApartado: /** @type {((apartado: LayawayDetail) => Marcado)[]} */ ([]),
};

function esAdmin() {
    return estado.yo?.rol === "admin";
}

/** Gives a test of whether the screen shown now is still the one shown. */
function vigencia() {
    const visita = estado.visita;
    // The fragment changes at once; the router hears of it only later.
    const fragmento = location.hash;
    return () => estado.visita === visita && location.hash === fragmento;
}

/** What the browser didn't keep: this page remembers it. @type {Map<string, string>} */
const sinGuardar = new Map();

/** @param {string} llave */
function leerGuardado(llave) {
    try {
        return sinGuardar.get(llave) ?? localStorage.getItem(llave) ?? "";
    } catch {
        return "";
    }
}

/** @param {string} llave @returns {unknown[]} */
function leerListaGuardada(llave) {
    try {
        const lista = JSON.parse(leerGuardado(llave));
        return Array.isArray(lista) ? lista : [];
    } catch {
        return [];
    }
}

/** False where the browser keeps nothing, as in some private windows. @param {string} llave @param {string} valor */
function guardarEnEquipo(llave, valor) {
    try {
        localStorage.setItem(llave, valor);
        sinGuardar.delete(llave);
        return true;
    } catch {
        sinGuardar.set(llave, valor);
        return false;
    }
}
