// The frame around every screen: title bar, problem banner, navigation.

const enMarco = { activo: "", titulo: "" };

/** @param {string} activo the navigation's current link @param {Contenido} contenido @param {string} titulo */
function marco(activo, contenido, titulo) {
    if (!document.getElementById("contenido")) {
        pintarEn("app", "");
        pintarEn(
            "app",
            html`
            <header id="barra"></header>
            <main><div id="permisos"></div><div id="problema"></div><div id="pendientes" class="pila"></div><div id="contenido"></div></main>
            <nav id="navegacion" aria-label="Secciones"></nav>`,
        );
    }
    if (titulo !== enMarco.titulo) mostrar("");
    Object.assign(enMarco, { activo, titulo });
    document.title = `${titulo} · Tendora`;
    document.body.dataset.vista = location.hash.split("/")[1] || "inicio";
    pintarMarco();
    mostrar(contenido);
}

/** @param {Contenido} contenido */
function mostrar(contenido) {
    const estabaCargando = document.querySelector("#contenido .hueso");
    pintarEn("contenido", contenido);
    if (estabaCargando && !document.querySelector("#contenido .hueso")) frenarDobleToque("contenido");
    volverASuLugar();
}

function pintarMarco() {
    const enVivo = estado.conexion === "activo";
    pintarEn(
        "barra",
        html`
        <h1>${enMarco.titulo}</h1>
        ${esAdmin() && botonOjo()}
        <span class="vivo ${estado.conexion}" role="status">${enVivo ? "En vivo" : "Reconectando…"}</span>`,
    );
    pintarNovedad("problema", estado.problema && aviso("error", estado.problema));
    pintarPendientes();
    pintarEn("navegacion", htmlNavegacion());
}

/** @param {string | null} texto */
function ponerProblema(texto) {
    if (texto === estado.problema) return;
    estado.problema = texto;
    pintarMarco();
}

function hayRedOtraVez() {
    if (estado.problema === SIN_RED) ponerProblema(null);
}

/** @type {Enlace[]} */
const ENLACES = [
    { ruta: "inicio", nombre: "Ventas", icono: "ventas" },
    { ruta: "reportes", nombre: "Reportes", icono: "reportes" },
    { ruta: "corte", nombre: "Corte", icono: "corte" },
    { ruta: "apartados", nombre: "Apartados", icono: "apartados" },
];

function htmlNavegacion() {
    const extras = esAdmin() ? ganchos.enlaces.flatMap((dar) => dar()) : [];
    const aLaVista = matchMedia("(min-width: 600px)").matches;
    const extraActual = extras.find(({ ruta }) => aLaVista && `${location.hash}/`.startsWith(`#/${ruta}/`));
    const actual = extraActual?.ruta ?? enMarco.activo;
    const conAviso = estado.avisos ? estado.avisos.vencidos + estado.avisos.por_vencer : 0;

    /** @param {Enlace} enlace */
    const dibujar = (enlace, clase = "") => html`
        <a href="#/${enlace.ruta}" data-llave="${enlace.ruta}" class="${clase}" ${enlace.ruta === actual && html`aria-current="page"`}>
            ${icono(enlace.icono)}<span class="largo">${enlace.nombre}</span><span class="corto">${enlace.corto ?? enlace.nombre}</span>
            ${enlace.ruta === "apartados" && conAviso > 0 && html`<b class="insignia" role="img" aria-label="${conAviso} con aviso">${conAviso}</b>`}
        </a>`;
    return html`
        <div class="marca"><img src="/a/icono.svg" alt="" width="36" height="36">Tendora</div>
        ${ENLACES.map((enlace) => dibujar(enlace))}
        ${extras.map((enlace) => dibujar(enlace, "extra"))}
        ${dibujar({ ruta: "mas", nombre: "Más", icono: "mas" })}`;
}

function botonOjo() {
    const oculto = estado.yo?.oculto;
    const pista = oculto
        ? "Estás oculto: la caja no te ve activo y no te llegan avisos. Toca para aparecer."
        : "Estás visible para la caja. Toca para ocultarte.";
    return html`
        <button type="button" class="ojo ${oculto && "ambar"}" title="${pista}" ${al({ click: cambiarOculto })}>
            ${icono(oculto ? "oculto" : "visible")}${oculto ? "Oculto" : "Visible"}
        </button>`;
}

async function cambiarOculto() {
    const yo = estado.yo;
    if (!yo) return;
    try {
        yo.oculto = (await enviar("/api/oculto", { oculto: !yo.oculto })).oculto;
    } catch (error) {
        return avisarFalla(error);
    }
    pintarMarco();
    avisar(
        "info",
        yo.oculto
            ? "Te ocultaste: la caja ya no te ve activo y no te llegan sus avisos. Las alertas automáticas sí."
            : "Volviste a aparecer: la caja te ve activo y te llegan sus avisos.",
    );
    cargarNotas();
}
