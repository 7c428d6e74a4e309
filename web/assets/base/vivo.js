// The till's live events, and the screens that reload themselves at each.

/** How long nothing may arrive before the page asks, and how long it waits for the answer, in milliseconds. */
const SILENCIO = 60_000;
const SIN_CONTESTAR = 10_000;

let proximaPregunta = 0;

function abrirVivo() {
    if (estado.vivo || !estado.yo) return;
    const vivo = (estado.vivo = new EventSource("/api/vivo"));
    for (const tipo of ["open", "cambio", "problema", "nota"]) vivo.addEventListener(tipo, () => preguntarEn(SILENCIO));
    preguntarEn(SILENCIO);
    let cortado = false;
    vivo.addEventListener("open", () => {
        ponerConexion("activo");
        hayRedOtraVez();
        if (cortado) comprobarUsuario();
        cortado = false;
    });
    vivo.addEventListener("cambio", () => {
        if (estado.problema !== SIN_RED) ponerProblema(null);
        refrescar();
    });
    vivo.addEventListener("problema", () =>
        ponerProblema("No se pudo leer la información de la caja. Cierra el programa de la caja y vuelve a abrirlo."),
    );
    vivo.addEventListener("salir", () => sesionTerminada());
    vivo.addEventListener("nota", () => cargarNotas());
    vivo.addEventListener("error", () => {
        cortado = true;
        ponerConexion("reconectando");
        if (vivo.readyState !== EventSource.CLOSED) return;
        estado.vivo = null;
        preguntar();
    });
}

/** @param {number} espera */
function preguntarEn(espera) {
    clearTimeout(proximaPregunta);
    proximaPregunta = setTimeout(preguntar, espera);
}

/**
 * Whether the till is there and the session still stands. A stream that the browser has given up doesn't say why, and
 * that of a till without power only falls silent, as in a quiet hour.
 */
async function preguntar() {
    const { yo, vivo } = estado;
    if (!yo) return;
    // The browser itself would wait for minutes.
    const nadie = new Promise((listo) => setTimeout(listo, SIN_CONTESTAR, new Falla(0, SIN_RED)));
    const falla = await Promise.race([comprobarUsuario(), nadie]);
    if (estado.yo !== yo || estado.vivo !== vivo) return;
    if (falla?.status === 0) {
        cerrarVivo();
        ponerProblema(SIN_RED);
        preguntarEn(5000);
    } else if (vivo) {
        preguntarEn(SILENCIO);
    } else if (!falla) {
        setTimeout(abrirVivo, 3000);
    }
}

function cerrarVivo() {
    estado.vivo?.close();
    estado.vivo = null;
    ponerConexion("reconectando");
}

/** @param {"activo" | "reconectando"} conexion */
function ponerConexion(conexion) {
    estado.conexion = conexion;
    pintarMarco();
}

function refrescar() {
    estado.recargar?.(true);
    cargarAvisos();
    cargarNotas();
}

/** After a change made from this phone. */
function recargarPantalla() {
    if (estado.recargar) estado.recargar(false);
    else enrutar();
}

async function cargarAvisos() {
    const yo = estado.yo;
    const avisos = await api("/api/avisos", { auto: true }).catch(() => null);
    if (!avisos || estado.yo !== yo) return;
    estado.avisos = avisos;
    pintarMarco();
    pintarNovedad("por-vencer", avisoDeApartados());
}

/**
 * Loads for the screen shown now. What the user asks for goes out at once, and only the latest answer is shown; what
 * nobody asked for waits until nothing is under way, fails into the banner and leaves the screen as it is.
 * @template T
 * @param {(auto: boolean) => Promise<T>} pedir @param {(datos: T) => void} recibir @param {(mensaje: string) => void} fallar
 */
function cargador(pedir, recibir, fallar) {
    const vigente = vigencia();
    let ultima = 0;
    let cargando = false;
    let otraVez = false;

    /** @param {boolean} auto */
    async function cargar(auto, siFalla = fallar) {
        if (!vigente()) return;
        if (auto && cargando) return void (otraVez = true);
        const esta = ++ultima;
        cargando = true;
        otraVez = false;
        try {
            const datos = await pedir(auto);
            if (!vigente() || esta !== ultima) return;
            hayRedOtraVez();
            recibir(datos);
        } catch (error) {
            const falla = comoFalla(error);
            if (!vigente() || esta !== ultima) return;
            // Whoever closed the PIN window isn't asked again at once.
            if (falla.status === 428) otraVez = false;
            (auto ? ponerProblema : siFalla)(falla.message);
        }
        cargando = false;
        if (otraVez) cargar(true);
    }
    return cargar;
}

/**
 * @typedef {object} Vista
 * @property {() => void} redibujar
 * @property {() => void} recargar
 * @property {number} cuantos how many rows of its list are shown
 * @property {() => Promise<void>} verMas
 */
/** @typedef {"recargar" | "nada" | "sin-hoja"} AlCambiar "sin-hoja" waits until no window is open. */

/** Makes a loader the screen's, and runs it. @param {(auto: boolean) => void} cargar @param {AlCambiar} alCambiar */
function empezarACargar(cargar, alCambiar = "recargar") {
    estado.recargar = (auto) => {
        if (!auto || alCambiar === "recargar") cargar(auto);
        else if (alCambiar === "sin-hoja") cuandoNoHayaHoja(() => cargar(true));
    };
    cargar(false);
}

/** How many rows each long list was last showing, by its fragment: who comes back to it finds them again. @type {Map<string, number>} */
const filasPedidas = new Map();

/**
 * A screen that shows one answer. Its `cabeza` (back button, filters) stands also while it loads and when it failed.
 * @template T
 * @param {object} pantalla
 * @param {string} pantalla.activo
 * @param {string} pantalla.titulo
 * @param {string | ((auto: boolean, cuantos: number) => Promise<T>)} pantalla.ruta
 * @param {(datos: T, vista: Vista) => Contenido} pantalla.dibujar
 * @param {(vista: Vista, datos: T | null) => Contenido} [pantalla.cabeza]
 * @param {AlCambiar} [pantalla.alCambiar]
 * @param {number} [pantalla.porVez] for a list that may be long: how many rows are shown at first, and more each time. The
 * till is asked for one more, so the page knows whether there are others.
 */
function vistaViva({ activo, titulo, ruta, dibujar, cabeza, alCambiar, porVez = 0 }) {
    const vigente = vigencia();
    /** @type {T | null} */
    let datos = null;
    let error = "";
    let pedidas = (lugarAlVolver && filasPedidas.get(location.hash)) || porVez;

    function redibujar() {
        const cuerpo = error ? aviso("error", error) : datos ? dibujar(datos, vista) : esqueleto();
        if (!vigente()) return;
        mostrar(html`
            <div class="cabeza">${cabeza?.(vista, datos)}</div>
            <div class="pila" data-llave="${datos && !error ? "datos" : "espera"}">${cuerpo}</div>`);
    }
    const cargar = cargador(
        async (auto) => {
            const cuantos = pedidas;
            return {
                cuantos,
                respuesta: await (typeof ruta === "string" ? api(ruta, { auto }) : ruta(auto, cuantos + 1)),
            };
        },
        ({ cuantos, respuesta }) => {
            // Most of what the till does changes nothing here, and a long list takes a while to draw.
            const esLoMismo =
                !error && cuantos === vista.cuantos && JSON.stringify(respuesta) === JSON.stringify(datos);
            vista.cuantos = cuantos;
            filasPedidas.set(location.hash, cuantos);
            datos = respuesta;
            error = "";
            if (!esLoMismo) redibujar();
        },
        (mensaje) => {
            error = mensaje;
            redibujar();
        },
    );
    /** @type {Vista} */
    const vista = {
        redibujar,
        recargar() {
            if (diceQueNoHay("#contenido")) datos = null;
            pedidas = porVez;
            lugarAlVolver = null;
            redibujar();
            cargar(false);
        },
        cuantos: porVez,
        verMas() {
            pedidas = vista.cuantos + porVez;
            // What is shown of the list stays when no more of it comes.
            return cargar(false, (mensaje) => avisar("ambar", mensaje));
        },
    };
    marco(activo, "", titulo);
    redibujar();
    empezarACargar(cargar, alCambiar);
}
