// Windows. They are layers of our own, not <dialog>s, since the till's notices must stay usable above them.

/**
 * @typedef {object} Ventana
 * @property {(contenido: Contenido) => void} pintar
 * @property {(selector: string) => void} enfocar
 * @property {() => void} cerrar
 * @property {() => void} salir closes it for the user; while a request runs there is no way out
 * @property {boolean} ocupada
 * @property {() => boolean} abierta
 */

/** The open ones, by their layer. @type {Map<string, Ventana>} */
const ventanas = new Map();

/** @param {"capa-hoja" | "capa-nip"} id @param {string} titulo @param {() => void} [alCerrar] @returns {Ventana} */
function abrirVentana(id, titulo, alCerrar) {
    ventanas.get(id)?.cerrar();
    const fondo = capa(id);
    const quienAbrio = document.activeElement;
    const abierta = () => ventanas.get(id) === ventana;

    /** @type {Ventana} */
    const ventana = {
        ocupada: false,
        abierta,
        salir: () => ventana.ocupada || ventana.cerrar(),
        pintar(contenido) {
            if (!abierta()) return;
            pintar(
                fondo,
                html`
                <div class="ventana" role="dialog" aria-modal="true" aria-labelledby="${id}-titulo" tabindex="-1">
                    <h2 id="${id}-titulo">${titulo}</h2>${contenido}
                </div>`,
            );
        },
        enfocar(selector) {
            const elemento = fondo.querySelector(selector) ?? fondo.firstElementChild;
            if (abierta() && elemento instanceof HTMLElement) elemento.focus();
        },
        cerrar() {
            if (!abierta()) return;
            ventanas.delete(id);
            pintar(fondo, "");
            ordenarCapas();
            if (quienAbrio instanceof HTMLElement) quienAbrio.focus({ preventScroll: true });
            alCerrar?.();
        },
    };
    // A selection dragged out of a field ends in a click on the backdrop too.
    let empezoFuera = false;
    fondo.onpointerdown = (evento) => void (empezoFuera = evento.target === fondo);
    fondo.onclick = () => void (id === "capa-hoja" && empezoFuera && ventana.salir());
    ventanas.set(id, ventana);
    ordenarCapas();
    return ventana;
}

function ordenarCapas() {
    capa("app").inert = ventanas.size > 0;
    capa("capa-hoja").inert = capa("capa-notas").inert = ventanas.has("capa-nip");
    document.documentElement.classList.toggle("con-ventana", ventanas.size > 0);
    frenarDobleToque();
}

document.addEventListener("keydown", (evento) => {
    if (evento.key === "Escape" && !evento.repeat) (ventanas.get("capa-nip") ?? ventanas.get("capa-hoja"))?.salir();
    if (evento.key === "Enter" && evento.repeat && !(evento.target instanceof HTMLTextAreaElement))
        evento.preventDefault();
});

// A phone's keyboard covers the page without making it shorter: windows keep to what is left in sight.
visualViewport?.addEventListener("resize", medirTeclado);
visualViewport?.addEventListener("scroll", medirTeclado);

function medirTeclado() {
    if (!visualViewport || visualViewport.scale !== 1) return;
    const { style } = document.documentElement;
    style.setProperty("--fuera-arriba", `${visualViewport.offsetTop}px`);
    style.setProperty("--teclado", `${Math.max(0, innerHeight - visualViewport.height - visualViewport.offsetTop)}px`);
}

/** @type {(() => void) | null} */
let trasLaHoja = null;

/** The window of an action: there is one at most. @param {string} titulo @param {() => void} [alCerrar] */
function nuevaHoja(titulo, alCerrar) {
    quitarAviso();
    return abrirVentana("capa-hoja", titulo, () => {
        const pendiente = trasLaHoja;
        trasLaHoja = null;
        pendiente?.();
        alCerrar?.();
    });
}

function cerrarHoja() {
    ventanas.get("capa-hoja")?.cerrar();
}

/** @param {() => void} hacer */
function cuandoNoHayaHoja(hacer) {
    if (ventanas.has("capa-hoja")) trasLaHoja = hacer;
    else hacer();
}

/** Stays in sight while the window scrolls. @param {string} error @param {Marcado} no @param {Marcado} si */
function pieDeVentana(error, no, si) {
    return html`<footer>${error && aviso("error", error)}${no}${si}</footer>`;
}
