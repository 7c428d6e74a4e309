// The shield against second taps: what has just come into sight can't be pressed by a tap that was meant for what stood
// there before. Only taps are held back: keys and screen readers press an element, not a place.

/** How long each novelty has to have been in sight, in milliseconds. */
const EN_ESCUDO = { contenido: 500, pagina: 500, ventana: 500, mensaje: 600, aviso: 1000, paso: 700, duda: 1500 };

/** Taps that go on at one spot are still meant for what stood there. But in the end a button has to answer. */
const TOQUES_SEGUIDOS = 2000;

/** Where and when the thumb last was. */
let ultimoToque = { clientX: 0, clientY: 0, timeStamp: 0 };
/** A calm thumb, which waits for each answer, does not go on. */
let sigueTocando = false;
addEventListener(
    "pointerdown",
    (toque) => {
        sigueTocando = toque.timeStamp - ultimoToque.timeStamp < 700;
        ultimoToque = toque;
    },
    true,
);

/** The latest shield of each kind is the one that counts. @type {Record<string, number>} */
const escudos = {};

/** @param {keyof typeof EN_ESCUDO} novedad */
function frenarDobleToque(novedad = "ventana") {
    const escudo = capa(`escudo-${novedad}`);
    const tiempo = EN_ESCUDO[novedad];
    let limite = 0;
    function esperar() {
        const este = (escudos[novedad] = (escudos[novedad] ?? 0) + 1);
        // A page that rests in a pocket draws nothing, so what arrives there comes into sight later.
        requestAnimationFrame(() => {
            const ahora = performance.now();
            limite ||= ahora + TOQUES_SEGUIDOS;
            setTimeout(() => void (escudo.hidden ||= este === escudos[novedad]), Math.min(tiempo, limite - ahora));
        });
    }
    escudo.hidden = false;
    const { clientX: x, clientY: y, timeStamp } = ultimoToque;
    const estabaTocando = performance.now() - timeStamp < 700;
    escudo.onpointerdown = (toque) =>
        void (estabaTocando && sigueTocando && Math.hypot(toque.clientX - x, toque.clientY - y) < 50 && esperar());
    // A press would take the focus out of a field.
    escudo.onmousedown = (evento) => evento.preventDefault();
    // The finger scrolls.
    escudo.onpointercancel = () => void (escudo.hidden = true);
    esperar();
}

/**
 * For what comes and goes by itself, and moves its neighbours.
 * @param {string} id @param {Contenido} contenido @param {keyof typeof EN_ESCUDO} novedad
 */
function pintarNovedad(id, contenido, novedad = "pagina") {
    const antes = document.getElementById(id)?.textContent;
    pintarEn(id, contenido);
    if (document.getElementById(id)?.textContent !== antes) frenarDobleToque(novedad);
}
