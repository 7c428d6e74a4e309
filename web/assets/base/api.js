// Every request to the till.

const SIN_RED = "No se pudo conectar con la caja. Revisa que estés en el mismo wifi.";
const ALGO_FALLO = "Algo falló. Intenta de nuevo.";

/** A sentence for the user, with the answer's status: 0 when there was no answer. */
class Falla extends Error {
    /** @param {number} status @param {string} mensaje */
    constructor(status, mensaje) {
        super(mensaje);
        this.status = status;
    }
}

/** What was caught, as a failure that can be shown. A fault of the page itself also reaches the console. @param {unknown} error */
function comoFalla(error) {
    if (error instanceof Falla) return error;
    console.error(error);
    return new Falla(500, ALGO_FALLO);
}

/** A check made on the phone, refused as the till would refuse it. @param {unknown} condicion @param {string} mensaje @returns {asserts condicion} */
function exigir(condicion, mensaje) {
    if (!condicion) throw new Falla(422, mensaje);
}

/**
 * An `auto` request is one that nobody asked for: it doesn't keep the session alive.
 * @param {string} ruta @param {{metodo?: string, datos?: unknown, auto?: boolean, reintento?: boolean}} opciones
 * @returns {Promise<any>}
 */
async function api(ruta, { metodo = "GET", datos, auto = false, reintento = false } = {}) {
    const headers = new Headers(auto ? { "X-Auto": "1" } : {});
    if (datos !== undefined) headers.set("Content-Type", "application/json");
    const quien = estado.yo;
    let respuesta, texto;
    try {
        respuesta = await fetch(ruta, {
            method: metodo,
            credentials: "same-origin",
            headers,
            body: JSON.stringify(datos),
        });
        texto = await respuesta.text();
    } catch {
        throw new Falla(0, SIN_RED);
    }
    const cuerpo = leerJson(texto);
    if (respuesta.ok) return cuerpo;

    const mensaje = cuerpo?.error || ALGO_FALLO;
    // A late refusal of an earlier session must not wipe the login that is being typed, nor end the next session.
    const mismaSesion = quien !== null && quien === estado.yo;
    if (respuesta.status === 401 && mismaSesion && ruta !== "/api/yo") sesionTerminada(mensaje);
    if (respuesta.status !== 428) throw new Falla(respuesta.status, mensaje);
    if (!reintento && mismaSesion && (await pedirNip(mensaje)))
        return api(ruta, { metodo, datos, auto, reintento: true });
    throw new Falla(428, "Escribe tu NIP para ver esta sección.");
}

/** Always with a body: the till takes no change that isn't JSON. @param {string} ruta @param {unknown} datos */
function enviar(ruta, datos = {}) {
    return api(ruta, { metodo: "POST", datos });
}

/** @param {string} texto */
function leerJson(texto) {
    try {
        return JSON.parse(texto);
    } catch {
        return {};
    }
}
