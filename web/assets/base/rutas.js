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
    history.replaceState({ profundidad }, "");
}

function regresarDePantalla() {
    if (profundidad > 0) history.back();
    else irA("#/inicio");
}

/** The fragment that was left for an earlier one, until the page shows the link that led to it. */
let deDondeVuelve = "";

/** A long list is shown again where it was left. */
function volverASuLugar() {
    if (!deDondeVuelve || document.querySelector("#contenido:empty, #contenido .hueso")) return;
    /** @type {NodeListOf<HTMLAnchorElement>} */
    const enlaces = document.querySelectorAll("#contenido a");
    const enlace = Array.from(enlaces).find(({ hash }) => hash === deDondeVuelve);
    deDondeVuelve = "";
    // Rows are measured only once they are in sight, and then push it away.
    let cuadros = 4;
    const acercar = () => {
        enlace?.scrollIntoView({ block: "center" });
        if (--cuadros) requestAnimationFrame(acercar);
    };
    acercar();
}

addEventListener("hashchange", ({ oldURL }) => {
    frenarDobleToque("pagina");
    deDondeVuelve = history.state?.profundidad < profundidad ? new URL(oldURL).hash : "";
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
