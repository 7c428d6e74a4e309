// Every request to the till.

const SIN_RED =
    "No se pudo conectar con la caja. Revisa que la caja esté prendida y, en la tienda, que estés en su wifi.";
const ALGO_FALLO = "Algo falló. Intenta de nuevo.";
const SIN_RESPUESTA =
    "No llegó la respuesta de la caja. El cambio pudo haberse guardado. Vuelve a intentarlo desde aquí: no se hará dos veces.";

/** A sentence for the user, with the answer's status: 0 when there was no answer. */
class Falla extends Error {
    /** @param {number} status @param {string} mensaje @param {boolean} [yaGuardado] an earlier request under the same key was stored, and this one differs */
    constructor(status, mensaje, yaGuardado = false) {
        super(mensaje);
        this.status = status;
        this.yaGuardado = yaGuardado;
    }
}

/** What was caught, as a failure that can be shown. A fault of the page itself also reaches the console. @param {unknown} error */
function comoFalla(error) {
    if (error instanceof Falla) return error;
    console.error(error);
    return new Falla(500, ALGO_FALLO);
}

/** What is read again may be gone: then undefined. @template T @param {Promise<T>} lectura @returns {Promise<T | undefined>} */
async function siExiste(lectura) {
    try {
        return await lectura;
    } catch (error) {
        if (comoFalla(error).status !== 404) throw error;
    }
}

/** A check made on the phone, refused as the till would refuse it. @param {unknown} condicion @param {string} mensaje @returns {asserts condicion} */
function exigir(condicion, mensaje) {
    if (!condicion) throw new Falla(422, mensaje);
}

/** The till makes a change once for each key, however often the phone or its browser sends it. */
function nuevaLlave() {
    return crypto.randomUUID?.() ?? `${Date.now()}${Math.random()}`;
}

/**
 * An `auto` request is one that nobody asked for: it doesn't keep the session alive. A change has a `llave`.
 * @param {string} ruta @param {{metodo?: string, datos?: unknown, auto?: boolean, llave?: string, reintento?: boolean}} opciones
 * @returns {Promise<any>}
 */
async function api(ruta, { metodo = "GET", datos, auto = false, llave, reintento = false } = {}) {
    const headers = new Headers(auto ? { "X-Auto": "1" } : {});
    if (datos !== undefined) headers.set("Content-Type", "application/json");
    if (llave) headers.set("Idempotency-Key", llave);
    const quien = estado.yo;
    const vigente = vigencia();
    let respuesta, cuerpo;
    try {
        respuesta = await fetch(ruta, {
            method: metodo,
            credentials: "same-origin",
            headers,
            body: JSON.stringify(datos),
        });
        cuerpo = leerJson(await respuesta.text());
    } catch {
        // Told below, with the answers of whoever stands between the phone and the till.
    }
    if (!respuesta || (cuerpo === undefined && (respuesta.ok || respuesta.status >= 500)))
        throw new Falla(0, llave ? SIN_RESPUESTA : SIN_RED);
    if (respuesta.ok) return cuerpo;

    const mensaje = cuerpo?.error || ALGO_FALLO;
    // A late refusal of an earlier session must not wipe the login that is being typed, nor end the next session.
    const mismaSesion = quien !== null && quien === estado.yo;
    if (respuesta.status === 401 && mismaSesion && ruta !== "/api/yo") sesionTerminada(mensaje);
    if (respuesta.status === 403 && mismaSesion && ruta !== "/api/yo") comprobarUsuario();
    if (respuesta.status !== 428) throw new Falla(respuesta.status, mensaje, cuerpo?.ya_guardado);
    // Whoever has left the page has given up what it asked for.
    if (!reintento && mismaSesion && vigente() && (await pedirNip(mensaje)))
        return api(ruta, { metodo, datos, auto, llave, reintento: true });
    throw new Falla(428, "Escribe tu NIP para ver esta sección.");
}

/** Always with a body: the till takes no change that isn't JSON. @param {string} ruta @param {unknown} datos */
function enviar(ruta, datos = {}) {
    return api(ruta, { metodo: "POST", datos });
}

/** Undefined when it is none. @param {string} texto */
function leerJson(texto) {
    try {
        return JSON.parse(texto);
    } catch {
        return undefined;
    }
}
