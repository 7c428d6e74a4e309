// Which fragment shows which screen, and the start of the app.

/** @type {Ruta[]} */
const RUTAS = [
    [/^#\/ticket\/(\d+)$/, vistaTicket],
    [/^#\/corte\/(\d+)$/, vistaCorte],
    [/^#\/apartado\/(\d+)$/, vistaApartado],
    [/^#\/apartados(?:\/(\w+))?$/, vistaApartados],
    [/^#\/reportes$/, vistaReportes],
    [/^#\/corte$/, vistaCortes],
    [/^#\/cancelaciones$/, vistaCancelaciones],
    [/^#\/inventario$/, vistaInventario],
    [/^#\/cobrar$/, vistaCobrar],
    [/^#\/pagos$/, vistaPagos],
    [/^#\/bitacora$/, vistaBitacora],
    [/^#\/clientes$/, vistaClientes],
    [/^#\/cliente\/(\d+)$/, vistaCliente],
    [/^#\/mas$/, vistaMas],
    [/^#\/cuenta$/, vistaCuenta],
    [/^#\/avisos-celular$/, vistaAvisosCelular],
];

async function enrutar() {
    if (!estado.yo && !(await recuperarSesion())) return;
    if (!estado.vivo) cargarNotas();
    abrirVivo();
    if (!estado.avisos) cargarAvisos();

    estado.visita++;
    estado.recargar = null;
    for (const [patron, vista] of [...RUTAS, ...ganchos.rutas]) {
        const partes = patron.exec(location.hash);
        if (partes) return void vista(partes[1] ?? "");
    }
    vistaInicio();
}

/** A cookie that is still good logs in without the login screen. */
async function recuperarSesion() {
    try {
        await recibirUsuario(await api("/api/yo", { auto: true }));
        return true;
    } catch (error) {
        const falla = comoFalla(error);
        if (falla.status !== 0) pantallaEntrada(falla.status === 401 ? "" : falla.message);
        else pintarPortada([aviso("error", falla.message), boton("Intentar de nuevo", enrutar, { clase: "primario" })]);
        return false;
    }
}

/** @param {string} fragmento */
function irA(fragmento) {
    if (location.hash === fragmento) enrutar();
    else location.hash = fragmento;
}

/** Each entry of the history knows how many of the app's lie before it, so "Volver" never leaves the app. */
let profundidad = -1;

function anotarPaso() {
    profundidad = history.state?.profundidad ?? profundidad + 1;
    history.replaceState({ ...history.state, profundidad }, "");
}

function regresarDePantalla() {
    if (profundidad > 0) history.back();
    else irA("#/inicio");
}

/** For each page that was left by one of its links, by its fragment: the marks of that link, and of those below it. @type {Map<string, string[]>} */
const lugares = new Map();
/** On the way back, the marks or fragments of the links to look for until the page shows them. @type {string[] | null} */
let lugarAlVolver = null;
let cuadrosPorAcercar = 0;

function enlacesDeLaPagina() {
    /** @type {NodeListOf<HTMLAnchorElement>} */
    const enlaces = document.querySelectorAll("#contenido a");
    return Array.from(enlaces);
}

/** A layaway that was paid twice has two rows that lead to it. @param {HTMLAnchorElement} enlace */
function marcaDe({ hash, dataset }) {
    return `${hash} ${dataset.llave}`;
}

/** @param {HTMLAnchorElement} enlace */
function estaALaVista(enlace) {
    const { top, bottom } = enlace.getBoundingClientRect();
    return bottom > 0 && top < innerHeight;
}

/** @param {string} fragmento the one that was shown until now */
function anotarLugar(fragmento) {
    const pasos = (history.state?.profundidad ?? profundidad + 1) - profundidad;
    if (pasos === 0) return; // after two quick steps back, the second is told twice
    lugarAlVolver = null;
    const enlaces = enlacesDeLaPagina();
    if (pasos < 0) {
        // A list that stands beside what was opened from it stays as it is.
        const estaAlLado = enlaces.some((enlace) => enlace.hash === fragmento && enlace.getClientRects().length);
        if (!estaAlLado) lugarAlVolver = lugares.get(location.hash) ?? [fragmento];
        return;
    }
    const posibles = enlaces.filter(({ hash }) => hash === location.hash);
    const abierto = posibles.find(estaALaVista) ?? posibles[0];
    lugares.set(fragmento, abierto ? enlaces.slice(enlaces.indexOf(abierto)).map(marcaDe) : []);
}

/** A long list is shown again where it was left; if that row is gone, at the next one. */
function volverASuLugar() {
    const espera = "#contenido:empty, #contenido .hueso, #contenido [data-llave=espera]";
    if (!lugarAlVolver || document.querySelector(espera)) return;
    const enlaces = enlacesDeLaPagina();
    const quedan = new Set(enlaces.flatMap((enlace) => [enlace.hash, marcaDe(enlace)]));
    const lugar = lugarAlVolver.find((marca) => quedan.has(marca));
    const enlace = enlaces.find((otro) => otro.hash === lugar || marcaDe(otro) === lugar);
    lugarAlVolver = null;
    // Rows are measured only once they are in sight, and then push it away.
    cuadrosPorAcercar = 4;
    const acercar = () => {
        if (--cuadrosPorAcercar < 0) return;
        enlace?.scrollIntoView({ block: "center" });
        requestAnimationFrame(acercar);
    };
    acercar();
}

// Whoever scrolls by herself isn't pulled back.
for (const tipo of ["wheel", "touchmove"]) addEventListener(tipo, () => (cuadrosPorAcercar = 0), { passive: true });

addEventListener("hashchange", ({ oldURL }) => {
    frenarDobleToque("pagina");
    anotarLugar(new URL(oldURL).hash);
    anotarPaso();
    nipAbierto?.(false);
    cerrarHoja();
    scrollTo(0, 0);
    enrutar();
});

document.addEventListener("visibilitychange", () => {
    if (document.hidden || !estado.yo) return;
    frenarDobleToque("pagina");
    comprobarUsuario();
    refrescar();
});

// By then the administration's scripts have hung their hooks.
document.addEventListener("DOMContentLoaded", () => {
    history.scrollRestoration = "manual";
    anotarPaso();
    registrarServicio();
    enrutar();
});
