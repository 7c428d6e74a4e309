// Windows. They are layers of our own, not <dialog>s, since the till's notices must stay usable above them.

/** @typedef {{pintar: (contenido: Contenido) => void, enfocar: (selector: string) => void, cerrar: () => void}} Ventana */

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
    fondo.onclick = () => void (id === "capa-hoja" && empezoFuera && ventana.cerrar());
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
    if (evento.key === "Escape" && !evento.repeat) (ventanas.get("capa-nip") ?? ventanas.get("capa-hoja"))?.cerrar();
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

/** The window of an action: there is one at most. @param {string} titulo */
function nuevaHoja(titulo) {
    quitarAviso();
    return abrirVentana("capa-hoja", titulo, () => {
        const pendiente = trasLaHoja;
        trasLaHoja = null;
        pendiente?.();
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

/** @typedef {{mensaje?: string, ir?: string, despues?: () => void} | void} Hecho */
/** @typedef {{texto: Pieza[], avisos?: Pieza[]}} Resumen */

/**
 * Every change is made so: the data and the reason first, then what will happen, to be confirmed.
 * @param {object} hoja
 * @param {string} hoja.titulo
 * @param {Contenido | (() => Contenido)} hoja.campos
 * @param {{etiqueta: string, falta?: string}} [hoja.motivo] required when it says what to answer without one
 * @param {(valores: Valores, motivo: string) => Resumen | Promise<Resumen>} hoja.revisar throws its refusal
 * @param {(valores: Valores, motivo: string) => Hecho | Promise<Hecho>} hoja.guardar
 * @param {string} hoja.confirmar
 * @param {string} hoja.salir
 * @param {boolean} [hoja.peligro]
 */
function hojaEnDosPasos({ titulo, campos, motivo, revisar, guardar, confirmar, salir, peligro }) {
    const ventana = nuevaHoja(titulo);
    /** @type {{valores: Valores, razon: string, resumen: Resumen} | null} */
    let revisado = null;

    /** @param {HTMLFormElement} formulario */
    async function pasarARevisar(formulario) {
        const { motivo: razon = "", ...valores } = leerCampos(formulario);
        if (motivo?.falta && !razon) {
            dibujar(motivo.falta);
            return ventana.enfocar("[name=motivo]");
        }
        try {
            revisado = { valores, razon, resumen: await revisar(valores, razon) };
            cambiarDePaso();
        } catch (error) {
            fallar(error);
        }
    }

    async function hacerlo() {
        if (!revisado) return;
        try {
            const hecho = (await guardar(revisado.valores, revisado.razon)) || {};
            ventana.cerrar();
            if (hecho.mensaje) avisar("info", hecho.mensaje);
            if (hecho.ir) irA(hecho.ir);
            else (hecho.despues ?? recargarPantalla)();
        } catch (error) {
            fallar(error);
        }
    }

    /** @param {unknown} error */
    function fallar(error) {
        const falla = comoFalla(error);
        const sigueAbierta = ventanas.get("capa-hoja") === ventana;
        if (falla.status !== 401 && falla.status !== 409 && sigueAbierta) return dibujar(falla.message);
        ventana.cerrar();
        avisarFalla(falla);
        if (falla.status === 409) recargarPantalla();
    }

    function corregir() {
        revisado = null;
        cambiarDePaso();
    }

    function cambiarDePaso() {
        dibujar();
        frenarDobleToque();
        ventana.enfocar(".ventana");
    }

    // The fields are only hidden during the second step, so "Corregir" finds them as they were.
    function dibujar(error = "") {
        ventana.pintar(html`
            <form class="pila" novalidate ${revisado && html`hidden`} ${al({ submit: pasarARevisar })}>
                ${typeof campos === "function" ? campos() : campos}${motivo && campoLargo("motivo", motivo.etiqueta, 300)}
                ${pieDeVentana(revisado ? "" : error, boton(salir, ventana.cerrar), botonEnviar("Revisar"))}
            </form>
            ${
                revisado &&
                html`
                <div class="pila resumen">
                    ${revisado.resumen.texto.map((linea) => linea && html`<p>${linea}</p>`)}
                    ${revisado.resumen.avisos?.map((linea) => linea && aviso("ambar", linea))}
                    ${revisado.razon && nota(`Motivo: ${revisado.razon}`)}
                    ${pieDeVentana(error, boton("Corregir", corregir), boton(confirmar, hacerlo, { clase: peligro ? "peligro lleno" : "primario", ocupado: "Guardando…" }))}
                </div>`
            }`);
    }
    dibujar();
    return ventana;
}

const PRIMER_CAMPO = "input:not([type=radio], [type=checkbox], [type=date]), textarea";
