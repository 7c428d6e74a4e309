// Fields, and reading them.

/** Boxes give true or false, everything else its trimmed text. @typedef {Record<string, any>} Valores */
/** @typedef {{valor?: string | number, maximo?: number, tipo?: string, teclado?: string, atributos?: Marcado}} OpcionesDeCampo */

/** @param {string} nombre @param {string} etiqueta @param {OpcionesDeCampo} opciones */
function campo(nombre, etiqueta, { valor, maximo, tipo = "text", teclado, atributos } = {}) {
    return html`
        <label class="campo" data-llave="${nombre}"><span>${etiqueta}</span>
            <input id="campo-${nombre}" name="${nombre}" type="${tipo}" value="${valor}" ${atributos} autocomplete="off"
                ${maximo && html`maxlength="${maximo}"`} ${teclado && html`inputmode="${teclado}"`}>
        </label>`;
}

/** @param {string} nombre @param {string} etiqueta @param {number} [centavos] */
function campoMonto(nombre, etiqueta, centavos) {
    return campo(nombre, etiqueta, { teclado: "decimal", valor: centavos === undefined ? "" : sinSigno(centavos) });
}

/** @param {string} nombre @param {string} etiqueta @param {number | string} [valor] */
function campoEntero(nombre, etiqueta, valor) {
    return campo(nombre, etiqueta, { teclado: "numeric", valor });
}

/** @param {string} nombre @param {string} etiqueta @param {string} valor */
function campoFecha(nombre, etiqueta, valor) {
    return campo(nombre, etiqueta, { tipo: "date", valor });
}

/** @param {string} nombre @param {string} etiqueta @param {number} [maximo] */
function campoNip(nombre, etiqueta, maximo) {
    return campo(nombre, etiqueta, { tipo: "password", teclado: "numeric", maximo });
}

/** @param {string} nombre @param {string} etiqueta @param {number} maximo */
function campoLargo(nombre, etiqueta, maximo, valor = "") {
    return html`<label class="campo"><span>${etiqueta}</span><textarea name="${nombre}" rows="2" maxlength="${maximo}">${valor}</textarea></label>`;
}

/** @param {string} nombre @param {string} etiqueta @param {[string | number, string][]} opciones @param {string | number} elegida */
function campoLista(nombre, etiqueta, opciones, elegida) {
    const lista = opciones.map(
        ([valor, texto]) => html`<option value="${valor}" ${valor === elegida && html`selected`}>${texto}</option>`,
    );
    return html`<label class="campo"><span>${etiqueta}</span><select name="${nombre}">${lista}</select></label>`;
}

/** @param {string} nombre @param {string} etiqueta @param {Record<string, string>} opciones @param {string} elegida */
function campoOpciones(nombre, etiqueta, opciones, elegida) {
    const lista = Object.entries(opciones).map(
        ([valor, texto]) =>
            html`<label class="opcion"><input type="radio" name="${nombre}" value="${valor}" ${valor === elegida && html`checked`}>${texto}</label>`,
    );
    return html`<fieldset class="campo"><legend>${etiqueta}</legend><div class="opciones">${lista}</div></fieldset>`;
}

/** @param {string} nombre @param {string} etiqueta */
function casilla(nombre, etiqueta, marcada = false) {
    return html`<label class="opcion"><input type="checkbox" name="${nombre}" ${marcada && html`checked`}>${etiqueta}</label>`;
}

/** @param {Marcado} uno @param {Marcado} otro */
function dosCampos(uno, otro) {
    return html`<div class="dos-campos">${uno}${otro}</div>`;
}

const FORMAS_DE_PAGO = { efectivo: "Efectivo", tarjeta: "Tarjeta", transferencia: "Transferencia" };

function campoFormaDePago() {
    return campoOpciones("forma", "Forma de pago", FORMAS_DE_PAGO, "efectivo");
}

let finDeLaBusqueda = 0;

/**
 * @param {string} etiqueta @param {string} valor
 * @param {(texto: string) => void} escribir at every key
 * @param {() => void} buscar when the keys have rested for `espera` milliseconds
 */
function buscador(etiqueta, valor, escribir, buscar, espera = 0) {
    /** @param {HTMLInputElement} entrada */
    function input(entrada) {
        escribir(entrada.value);
        lugarAlVolver = null;
        clearTimeout(finDeLaBusqueda);
        finDeLaBusqueda = setTimeout(buscar, espera);
    }
    return html`
        <div data-llave="buscador" class="buscador">
            ${icono("buscar")}<input type="search" value="${valor}" placeholder="${etiqueta}" aria-label="${etiqueta}" autocomplete="off" ${al({ input })}>
        </div>`;
}

/** @param {HTMLFormElement} formulario */
function leerCampos(formulario) {
    /** @type {Valores} */
    const valores = {};
    for (const entrada of /** @type {NodeListOf<HTMLInputElement>} */ (formulario.querySelectorAll("[name]"))) {
        if (entrada.type === "checkbox") valores[entrada.name] = entrada.checked;
        else if (entrada.type !== "radio" || entrada.checked)
            valores[entrada.name] = (entrada.value || apartadas.get(entrada) || "").trim();
    }
    return valores;
}

/** What was stored is left alone. @param {HTMLFormElement} formulario */
function montosEscritos(formulario) {
    const montos = /** @type {NodeListOf<HTMLInputElement>} */ (formulario.querySelectorAll("[inputmode=decimal]"));
    return Array.from(montos, ({ value, defaultValue }) => (value === defaultValue ? "" : value.trim()));
}

/** Refuses "12,50", which could mean 12.50 or 1,250. @param {HTMLFormElement} formulario */
function exigirSinComa(formulario) {
    const malo = montosEscritos(formulario).find(terminaEnComa);
    exigir(!malo, `"${malo}" no es una cantidad válida: los centavos van con punto.`);
}

/** The till takes no greater amount, and would call it too small. @param {HTMLFormElement} formulario */
function exigirQueQuepan(formulario) {
    const cabe = (/** @type {string} */ monto) => !(Number(monto.replace(/[\s$,]/g, "")) >= 10_000_000);
    exigir(montosEscritos(formulario).every(cabe), "La cantidad más grande que se puede escribir es $9,999,999.99.");
}

/** A touched quantity makes room for typing, and comes back when nothing was typed. @type {WeakMap<EventTarget, string>} */
const apartadas = new WeakMap();

document.addEventListener("click", ({ target: entrada }) => {
    if (
        !(entrada instanceof HTMLInputElement) ||
        !entrada.matches(".ventana [inputmode]:not([type=password])") ||
        !entrada.value
    )
        return;
    apartadas.set(entrada, entrada.value);
    entrada.placeholder = entrada.value;
    entrada.value = "";
});

document.addEventListener("focusout", ({ target: entrada }) => {
    if (!(entrada instanceof HTMLInputElement) || !apartadas.has(entrada)) return;
    entrada.value ||= apartadas.get(entrada) ?? "";
    entrada.placeholder = "";
    apartadas.delete(entrada);
});

// Once something was typed, an empty field is meant: that is how a phone or a barcode is taken away.
document.addEventListener("input", ({ target: entrada }) => {
    if (entrada instanceof HTMLInputElement && apartadas.delete(entrada)) entrada.placeholder = "";
});
