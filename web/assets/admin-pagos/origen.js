// Where the money of a payment comes from.

/** @type {Record<string, string>} */
const ORIGENES = {
    caja: "Efectivo de caja",
    ventas: "Ventas del negocio",
    bolsa: "Efectivo personal",
    cuenta: "Transferencia",
};

/** The short name of one of the till's long ones. @param {string} largo */
function origenCorto(largo) {
    const texto = sinAcentos(largo);
    if (texto.includes("ventas")) return ORIGENES.ventas;
    if (texto.includes("caja")) return ORIGENES.caja;
    if (/bolsa|propio|personal/.test(texto)) return ORIGENES.bolsa;
    return /cuenta|transfer/.test(texto) ? ORIGENES.cuenta : largo;
}

/** @param {string} etiqueta @param {string} elegido */
function campoOrigen(etiqueta, elegido) {
    return campoOpciones("origen", etiqueta, ORIGENES, elegido);
}

/** The summary's line; refuses the drawer while no shift is open. @param {string} origen @param {AdminPayroll} pagos */
function revisarOrigen(origen, { turno_abierto }) {
    exigir(origen !== "caja" || turno_abierto, "Para sacar el dinero de la caja tiene que haber un turno abierto.");
    const efecto =
        origen === "caja"
            ? "Sale del efectivo de la caja y queda como retiro del turno abierto."
            : "No toca el efectivo de la caja.";
    return `Sale de: ${ORIGENES[origen]}. ${efecto}`;
}
