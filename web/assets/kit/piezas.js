// What the pages are made of: notices, cards, rows, figures, buttons.

/** @typedef {"verde" | "rojo" | "ambar" | "violeta" | "" | false} Tono */

/** @param {"error" | "ambar" | "info"} tipo @param {Contenido} texto @param {string} [enlace] */
function aviso(tipo, texto, enlace) {
    const dentro = html`<i aria-hidden="true">${{ error: "✕", ambar: "!", info: "i" }[tipo]}</i><span>${texto}</span>`;
    if (enlace) return html`<a class="aviso ${tipo}" href="${enlace}">${dentro}</a>`;
    return html`<div class="aviso ${tipo}" ${tipo === "error" && html`role="alert"`}>${dentro}</div>`;
}

/** @param {Contenido} texto */
function nota(texto) {
    return html`<p class="nota">${texto}</p>`;
}

/** @param {Contenido} texto */
function subtitulo(texto) {
    return html`<h2 class="subtitulo">${texto}</h2>`;
}

/** @param {string} titulo @param {string} [texto] */
function vacio(titulo, texto) {
    return html`<div class="vacio"><p>${titulo}</p>${texto && nota(texto)}</div>`;
}

/** That answers no other question, so it must not stand while the next answer is on its way. @param {string} donde */
function diceQueNoHay(donde) {
    return document.querySelector(`${donde} .vacio`) !== null;
}

function esqueleto(filas = 4, conBloque = true) {
    return html`
        ${conBloque && html`<div class="hueso grande"></div>`}
        ${Array.from({ length: filas }, () => html`<div class="hueso"></div>`)}
        <p class="solo-lector" role="status">Cargando ventas…</p>`;
}

/** @param {string} texto @param {Tono} [tono] @param {string} [signo] */
function chip(texto, tono, signo) {
    return html`<span class="chip ${tono}">${signo && html`<i aria-hidden="true">${signo}</i>`}${texto}</span>`;
}

/** @param {Contenido} titulo @param {Contenido} contenido @param {Contenido} [alLado] */
function tarjeta(titulo, contenido, alLado) {
    return html`<section class="tarjeta">${titulo && html`<header><h2>${titulo}</h2>${alLado}</header>`}${contenido}</section>`;
}

/** Cards, in two columns where there is room. @param {Pieza[]} lista */
function tarjetas(...lista) {
    return html`<div class="tarjetas">${lista}</div>`;
}

/** A caption and its value. @param {Contenido} etiqueta @param {Contenido} valor @param {string | false} [clase] */
function par(etiqueta, valor, clase) {
    return html`<div class="par ${clase}"><span>${etiqueta}</span><b>${valor}</b></div>`;
}

/**
 * One entry of a list inside a card.
 * @param {{titulo: Contenido, detalle?: Contenido, valor?: Contenido, tono?: Tono, accion?: Pieza, enlace?: string, llave?: string | number}} partes
 */
function renglon({ titulo, detalle, valor, tono, accion, enlace, llave }) {
    const dentro = html`<div><p>${titulo}</p>${detalle && nota(detalle)}</div>${valor && html`<b class="${tono}">${valor}</b>`}${accion}`;
    if (enlace) return html`<a class="renglon" href="${enlace}">${dentro}</a>`;
    return html`<div class="renglon" data-llave="${llave}">${dentro}</div>`;
}

/** @template T @param {T[]} lista @param {(cosa: T) => Marcado} dibujar @param {string} siNoHay */
function renglones(lista, dibujar, siNoHay) {
    return lista.length ? lista.map(dibujar) : nota(siNoHay);
}

/**
 * One entry of a page's list: a card of its own, tappable when it leads somewhere.
 * @param {object} partes
 * @param {Contenido} partes.titulo
 * @param {Contenido} [partes.esquina]
 * @param {Contenido} [partes.importe]
 * @param {Contenido} [partes.detalle]
 * @param {Contenido} [partes.chips]
 * @param {Contenido} [partes.abajo]
 * @param {string | false} [partes.enlace]
 * @param {string} [partes.leido] what a screen reader says instead
 * @param {string | false} [partes.clase]
 * @param {string | number} [partes.llave]
 */
function fila({ titulo, esquina, importe, detalle, chips, abajo, enlace, leido, clase, llave }) {
    const dentro = [
        html`<div class="linea"><b>${titulo}</b><small>${esquina}</small></div>`,
        importe && html`<div class="importe">${importe}</div>`,
        html`<div class="linea ultima"><span>${detalle}</span>${chips}</div>`,
    ];
    if (!enlace) return html`<div class="fila ${clase}" data-llave="${llave}">${dentro}${abajo}</div>`;
    return html`<a class="fila ${clase}" data-llave="${llave}" href="${enlace}" ${leido && html`aria-label="${leido}"`}>${dentro}${abajo}</a>`;
}

const PRIMERAS_FILAS = 30;
let restoDeLasFilas = 0;

/**
 * The one list of a page. When it is new, its first screenfuls are shown before the rest is made, unless it is shown again
 * where it was left.
 * @template T @param {T[]} lista @param {(cosa: T) => Marcado} dibujar @param {Marcado} siNoHay
 */
function filas(lista, dibujar, siNoHay) {
    const turno = ++restoDeLasFilas;
    if (!lista.length) return siNoHay;
    const cuantas = lugarAlVolver
        ? lista.length
        : (document.getElementById("filas")?.childElementCount ?? 0) + PRIMERAS_FILAS;
    if (lista.length > cuantas) {
        const vigente = vigencia();
        const completar = () => turno === restoDeLasFilas && vigente() && pintarEn("filas", lista.map(dibujar));
        requestAnimationFrame(() => setTimeout(completar, 50));
    }
    return html`<div id="filas" class="filas">${lista.slice(0, cuantas).map(dibujar)}</div>`;
}

/**
 * As much of a long list as the page shows, and the way to the rest.
 * @template T @param {Vista} vista @param {T[]} lista @param {(parte: T[]) => Contenido} dibujar
 */
function porPartes(vista, lista, dibujar, hasta = `Se muestran los ${vista.cuantos} más recientes.`) {
    return html`${dibujar(lista.slice(0, vista.cuantos))}${lista.length > vista.cuantos && finDeLaParte(hasta, vista.verMas)}`;
}

/** Of customers, whom a search finds too. @param {number} cuantos */
function losPrimeros(cuantos) {
    return `Se muestran los primeros ${cuantos}. Escribe para buscar a alguien más.`;
}

/** @param {string} hasta says where the list ends @param {() => Promise<void>} verMas */
function finDeLaParte(hasta, verMas) {
    async function seguir() {
        await verMas();
        frenarDobleToque("contenido");
    }
    return html`<div class="fin-de-la-parte">${nota(hasta)}${boton("Ver más", seguir, { ocupado: "Cargando…" })}</div>`;
}

/** @typedef {[etiqueta: string, valor: Contenido, tono?: Tono] | false} Cifra */

/** @param {Cifra[]} lista */
function cifras(...lista) {
    const dibujar = (/** @type {Cifra} */ cifra) =>
        cifra && html`<div><b class="${cifra[2]}">${cifra[1]}</b><span>${cifra[0]}</span></div>`;
    return html`<div class="cifras">${lista.map(dibujar)}</div>`;
}

/** The one amount that a page is about. @param {string} etiqueta @param {Contenido} importe @param {Contenido} resto */
function heroe(etiqueta, importe, resto) {
    return html`<section class="heroe"><div><h2>${etiqueta}</h2><p class="importe">${importe}</p></div><div class="pila">${resto}</div></section>`;
}

/** @typedef {{clase?: string, ocupado?: string, pista?: string, nombre?: string, apagado?: boolean}} OpcionesDeBoton */

/** When its work is a promise, the button waits for it. @param {Contenido} texto @param {() => unknown} hacer @param {OpcionesDeBoton} opciones */
function boton(texto, hacer, { clase, ocupado, pista, nombre, apagado } = {}) {
    return html`<button type="button" class="boton ${clase}" ${ocupado && html`data-ocupado="${ocupado}"`} ${pista && html`title="${pista}"`}
        ${nombre && html`aria-label="${nombre}"`} ${apagado && html`disabled`} ${al({ click: () => hacer() })}>${texto}</button>`;
}

/** @param {string} texto @param {OpcionesDeBoton} opciones */
function botonEnviar(texto, { clase = "primario", ocupado } = {}) {
    return html`<button type="submit" class="boton ${clase}" data-ocupado="${ocupado}">${texto}</button>`;
}

/** @param {Pieza[]} lista */
function botones(...lista) {
    return html`<div class="botones">${lista}</div>`;
}

function botonVolver() {
    return boton("‹ Volver", regresarDePantalla, { clase: "volver" });
}

/** One choice of a few. @param {Record<string, string>} opciones @param {string} elegida @param {(valor: string) => void} elegir */
function fichas(opciones, elegida, elegir) {
    const dibujar = (/** @type {string[]} */ [valor, texto]) =>
        html`<button type="button" aria-pressed="${String(valor === elegida)}" ${al({ click: () => void elegir(valor) })}><span>${texto}</span></button>`;
    return html`<div class="fichas">${Object.entries(opciones).map(dibujar)}</div>`;
}

/** @param {string} texto @param {(pasos: number) => void} mover */
function selectorDeMes(texto, mover) {
    return html`
        <div class="mes">
            ${boton("‹", () => mover(-1), { nombre: "Mes anterior" })}<h2 aria-live="polite">${texto}</h2>${boton("›", () => mover(1), { nombre: "Mes siguiente" })}
        </div>`;
}

let finDelAviso = 0;

/** A passing message above the navigation, for whoever is logged in. @param {"error" | "ambar" | "info"} tipo @param {string} texto */
function avisar(tipo, texto) {
    if (!estado.yo) return;
    quitarAviso();
    capa("capa-aviso").setAttribute("role", "status");
    pintar(capa("capa-aviso"), html`<div class="pasajero">${aviso(tipo, texto)}${boton("Cerrar", quitarAviso)}</div>`);
    frenarDobleToque("mensaje");
    finDelAviso = setTimeout(quitarAviso, 10_000);
}

/** The end of a session is told by the login screen. @param {unknown} error */
function avisarFalla(error) {
    const falla = comoFalla(error);
    if (falla.status !== 401) avisar("ambar", falla.message);
}

function quitarAviso() {
    clearTimeout(finDelAviso);
    pintarEn("capa-aviso", "");
}
