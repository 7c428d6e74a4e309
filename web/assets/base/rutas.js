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
    anotarSalida();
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

/** On the way back, the marks of the links to look for until the page shows them. @type {string[] | null} */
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

/** The history notes by which link its page is left, and those below it. @param {HTMLAnchorElement} [enlace] */
function anotarSalida(enlace) {
    const enlaces = enlacesDeLaPagina();
    const abierto = enlaces.findIndex((otro) => otro === enlace);
    const lugar = abierto < 0 ? [] : enlaces.slice(abierto).map(marcaDe);
    history.replaceState({ ...history.state, lugar }, "");
}

addEventListener("click", ({ target }) => {
    const enlace = target instanceof Element && target.closest("a");
    if (enlace) anotarSalida(enlace);
});

/** @param {string} fragmento the one that was shown until now */
function recordarLugar(fragmento) {
    const vuelve = history.state?.profundidad <= profundidad; // after two quick steps back, the second is told twice
    // A list that stands beside what was opened from it stays as it is.
    const estaAlLado = enlacesDeLaPagina().some(
        (enlace) => enlace.hash === fragmento && enlace.getClientRects().length,
    );
    lugarAlVolver = vuelve && !estaAlLado ? history.state.lugar : null;
}

/** A long list is shown again where it was left; if that row is gone, at the next one. */
function volverASuLugar() {
    const espera = "#contenido:empty, #contenido .hueso, #contenido [data-llave=espera]";
    if (!lugarAlVolver || document.querySelector(espera)) return;
    const enlaces = new Map(enlacesDeLaPagina().map((enlace) => [marcaDe(enlace), enlace]));
    const enlace = enlaces.get(lugarAlVolver.find((marca) => enlaces.has(marca)) ?? "");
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
    recordarLugar(new URL(oldURL).hash);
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
