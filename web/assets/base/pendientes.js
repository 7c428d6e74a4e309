// What outlives a session on this phone, for the person whose it is: the changes whose end she has not seen, and the
// cart that a card was passed for. The next one to log in may be somebody else.

/**
 * A change that was sent. `fin` is empty while it may have been stored.
 * @typedef {{de: number, llave: string, que: string, fin: "" | "si" | "no"}} Pendiente
 */

const PENDIENTES = "tn_pendientes";
const VENTA_PASADA = "tn_cobro";

/** Those that an open window still tells the end of. @type {Set<string>} */
const enVentana = new Set();

function leerPendientes() {
    return /** @type {Pendiente[]} */ (leerListaGuardada(PENDIENTES));
}

/** @param {Pendiente[]} lista */
function guardarPendientes(lista) {
    guardarEnEquipo(PENDIENTES, JSON.stringify(lista.slice(-20)));
    pintarPendientes();
}

/** Before it is sent: the page may be gone by the time of the answer. @param {string} llave @param {string} que */
function anotarPendiente(llave, que) {
    enVentana.add(llave);
    const otros = leerPendientes().filter((otro) => otro.llave !== llave);
    if (estado.yo) guardarPendientes([...otros, { de: estado.yo.id, llave, que, fin: "" }]);
}

/** She knows how it ended. @param {string} llave */
function olvidarPendiente(llave) {
    enVentana.delete(llave);
    guardarPendientes(leerPendientes().filter((otro) => otro.llave !== llave));
}

/** The session has ended, so the next login tells of them. */
function dejarPendientes() {
    enVentana.clear();
}

/** The answer came after that. @param {string} llave @param {"si" | "no"} fin */
function acabarPendiente(llave, fin) {
    guardarPendientes(leerPendientes().map((otro) => (otro.llave === llave ? { ...otro, fin } : otro)));
}

/** For her who is not there to see it, or has to look into it. @param {number} de @param {string} que @param {Pendiente["fin"]} fin */
function contarAlEntrar(de, que, fin) {
    guardarPendientes([...leerPendientes(), { de, llave: nuevaLlave(), que, fin }]);
}

/** Nothing that a card has paid stays for another one. Whose it was is told what is missing. @param {UserInfo} yo */
function olvidarVentaDeOtros(yo) {
    const venta = leerVentaPasada();
    if (!venta || venta.de === yo.id) return;
    for (const { total } of venta.tarjetas) {
        const que = `Venta de ${pesos(total)} con tarjeta.`;
        if (venta.dudas.includes(total)) contarAlEntrar(venta.de, que, "");
        else contarAlEntrar(venta.de, `${que} Si la tarjeta se cobró, regístrala sin volver a pasarla.`, "no");
    }
    guardarVentaPasada(null);
}

/** @returns {any} */
function leerVentaPasada() {
    return leerJson(leerGuardado(VENTA_PASADA));
}

/** @param {object | null} venta */
function guardarVentaPasada(venta) {
    const texto = venta ? JSON.stringify(venta) : "";
    if (texto === leerGuardado(VENTA_PASADA)) return;
    guardarEnEquipo(VENTA_PASADA, texto);
    pintarPendientes();
}

/** On the login screen they have no names: anybody may be reading. */
function pintarPendientes() {
    const { yo } = estado;
    if (yo) return pintarNovedad("pendientes", [ventaPorTerminar(), ...pendientesDe(yo).map(avisoDePendiente)]);
    const pudoGuardarse = leerPendientes().some(({ fin }) => fin !== "no") || leerVentaPasada()?.dudas.length > 0;
    pintarEn(
        "pendientes",
        pudoGuardarse && aviso("ambar", "Un cambio pudo haberse guardado. Quien lo hizo verá cuál al entrar."),
    );
}

// Another tab's change is in doubt here only for as long as it is there.
addEventListener("storage", ({ key }) => {
    if (key === PENDIENTES) pintarPendientes();
});

/** @param {UserInfo} yo */
function pendientesDe(yo) {
    return leerPendientes().filter(({ de, llave }) => de === yo.id && !enVentana.has(llave));
}

/** @param {Pendiente} pendiente */
function avisoDePendiente({ llave, que, fin }) {
    const comoAcabo = {
        "": "Este cambio pudo haberse guardado. Revísalo antes de repetirlo.",
        si: "Este cambio sí se guardó.",
        no: "Este cambio no se guardó.",
    };
    return html`
        <div class="aviso ambar con-boton" data-llave="${llave}">
            <i aria-hidden="true">!</i><span><b>${que}</b> ${comoAcabo[fin]}</span>${boton("Entendido", () => olvidarPendiente(llave))}
        </div>`;
}

function ventaPorTerminar() {
    const importe = esAdmin() && location.hash !== "#/cobrar" ? cobroEnCurso().porTerminar : 0;
    return importe > 0 && aviso("ambar", `Falta terminar la venta de ${pesos(importe)} con tarjeta.`, "#/cobrar");
}
