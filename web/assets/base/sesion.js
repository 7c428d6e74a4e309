// Logging in, typing the PIN again, and the end of a session.

/** The last to use this page. @type {UserInfo | null} */
let ultimoUsuario = null;

/**
 * The same user finds her cart and her searches again, also under a corrected name. Nothing of hers may reach another
 * one, and only a new page is sure to have forgotten everything.
 * @param {UserInfo} yo
 */
async function recibirUsuario(yo) {
    const antes = ultimoUsuario;
    if (antes && (antes.id !== yo.id || antes.rol !== yo.rol)) {
        document.body.replaceChildren();
        location.reload();
        await new Promise(() => {});
    }
    if (antes && antes.nombre !== yo.nombre) guardarEnEquipo("tn_nombre", yo.nombre);
    ultimoUsuario = { ...yo };
    estado.yo = yo;
    olvidarVentaDeOtros(yo);
}

/** Another tab may have changed who is logged in, or the till what she is, while this page heard nothing. */
async function comprobarUsuario() {
    const { yo } = estado;
    if (!yo) return null;
    try {
        const ahora = await api("/api/yo", { auto: true });
        if (estado.yo === yo) await recibirUsuario(Object.assign(yo, ahora));
        return null;
    } catch (error) {
        const falla = comoFalla(error);
        if (falla.status === 401 && estado.yo === yo) sesionTerminada(falla.message);
        return falla;
    }
}

// A tab without a network, or one that slept, learns of the logout in another one.
addEventListener("storage", ({ key }) => {
    if (key === "tn_salida" && estado.yo) sesionTerminada();
});

/** @param {string} [mensaje] */
function pantallaEntrada(mensaje) {
    cerrarVivo();
    Object.assign(estado, { yo: null, avisos: null, inicio: null, recargar: null, problema: null });
    estado.visita++;
    lugarAlVolver = null;
    dejarPendientes();
    nipAbierto?.(false);
    cerrarHoja();
    quitarAviso();
    pintarNotas([], []);
    document.title = "Entrar · Tendora";

    const nombre = leerGuardado("tn_nombre");
    pintarPortada(html`
        <form id="entrar" class="pila" novalidate ${al({ submit: entrar })}>
            <div id="mensaje">${mensaje && aviso("info", mensaje)}</div>
            <div id="pendientes"></div>
            ${campo("nombre", "Tu nombre", { valor: nombre, atributos: html`autocomplete="username" autocapitalize="words"` })}
            ${campoNip("nip", "NIP")}
            ${botonEnviar("Entrar", { ocupado: "Entrando…" })}
            ${nota("Usa el mismo nombre y NIP que en la caja.")}
        </form>`);
    pintarPendientes();
    document.getElementById(nombre ? "campo-nip" : "campo-nombre")?.focus();
}

/** @param {Contenido} contenido */
function pintarPortada(contenido) {
    pintarEn("app", "");
    pintarEn(
        "app",
        html`
        <main class="entrada">
            <header><img src="/a/icono.svg" alt="" width="80" height="80"><h1>Tendora</h1>${nota("Consulta de la caja")}</header>
            ${contenido}
        </main>`,
    );
}

/** @param {HTMLFormElement} formulario */
async function entrar(formulario) {
    const { nombre, nip } = leerCampos(formulario);
    if (!nombre || !nip) return pintarEn("mensaje", aviso("error", "Escribe tu nombre y tu NIP."));
    /** @type {UserInfo} */
    let yo;
    try {
        yo = await enviar("/api/entrar", { nombre, nip });
    } catch (error) {
        pintarEn("mensaje", aviso("error", comoFalla(error).message));
        return vaciarNip(formulario);
    }
    guardarEnEquipo("tn_nombre", nombre);
    history.replaceState(history.state, "", "#/inicio");
    await recibirUsuario(yo);
    estado.primeraCarga = true;
    estado.conocidos.clear();
    frenarDobleToque();
    scrollTo(0, 0);
    enrutar();
}

/** @param {HTMLFormElement} formulario */
function vaciarNip(formulario) {
    formulario.nip.value = "";
    formulario.nip.focus();
}

/** @param {string} [mensaje] */
function sesionTerminada(mensaje) {
    pantallaEntrada(mensaje || "Tu sesión terminó. Vuelve a entrar con tu NIP.");
}

/** Closes the PIN window, while there is one. @type {((aceptado: boolean) => void) | null} */
let nipAbierto = null;
/** @type {Promise<boolean> | null} */
let nipPedido = null;

/** One window, however many requests ask at once. @param {string} mensaje */
function pedirNip(mensaje) {
    nipPedido ??= ventanaNip({
        titulo: "Escribe tu NIP",
        mensaje,
        confirmar: "Ver",
        mandar: (nip) => enviar("/api/nip", { nip }),
        alRegresar: () => irA("#/inicio"),
    }).finally(() => (nipPedido = null));
    return nipPedido;
}

/**
 * @param {{titulo: string, mensaje: string, confirmar: string, mandar: (nip: string) => Promise<unknown>, alRegresar?: () => void}} pregunta
 * @returns {Promise<boolean>} whether the PIN was accepted
 */
function ventanaNip({ titulo, mensaje, confirmar, mandar, alRegresar }) {
    nipAbierto?.(false);
    return new Promise((resolver) => {
        const ventana = abrirVentana("capa-nip", titulo, () => {
            nipAbierto = null;
            resolver(false);
        });
        const cerrar = (nipAbierto = (/** @type {boolean} */ aceptado) => {
            resolver(aceptado);
            ventana.cerrar();
        });

        /** @param {HTMLFormElement} formulario */
        async function probar(formulario) {
            const { nip } = leerCampos(formulario);
            try {
                exigir(nip, "Escribe tu NIP.");
                ventana.ocupada = true;
                dibujar();
                await mandar(nip);
                cerrar(true);
            } catch (error) {
                ventana.ocupada = false;
                const falla = comoFalla(error);
                if (falla.status === 409) avisar("ambar", falla.message);
                if (falla.status === 401 || falla.status === 409) return cerrar(false);
                dibujar(falla.message);
                vaciarNip(formulario);
            }
        }
        function regresar() {
            cerrar(false);
            alRegresar?.();
        }
        function dibujar(error = "") {
            ventana.pintar(html`
                <form class="pila" novalidate ${al({ submit: probar })}>
                    <p>${mensaje}</p>${campoNip("nip", "NIP")}
                    ${pieDeVentana(error, boton("Regresar", regresar, { apagado: ventana.ocupada }), botonEnviar(confirmar))}
                </form>`);
        }
        dibujar();
        ventana.enfocar("input");
    });
}
