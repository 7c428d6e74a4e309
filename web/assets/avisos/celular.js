// "Avisos con sonido": the till's notices pushed to this phone while the page is closed.

/** @typedef {{disponible: boolean, dominio: string, llave: string}} Push */
/** @typedef {(mensaje?: Marcado) => void} Contar */

async function registrarServicio() {
    if (!("serviceWorker" in navigator) || !isSecureContext) return null;
    return navigator.serviceWorker.register("/sw.js", { scope: "/" }).catch(() => null);
}

function admitePush() {
    return "serviceWorker" in navigator && "PushManager" in window && "Notification" in window;
}

function esIphone() {
    return (
        /iPhone|iPad|iPod/.test(navigator.userAgent) ||
        (navigator.platform === "MacIntel" && navigator.maxTouchPoints > 1)
    );
}

/** With a key, only one made for it: a till that had to begin anew no longer knows the others. @param {string} [llave] */
async function suscripcionActual(llave) {
    const servicio = admitePush() ? await registrarServicio() : null;
    const suscripcion = (await servicio?.pushManager.getSubscription().catch(() => null)) ?? null;
    const suya = suscripcion?.options.applicationServerKey;
    if (!suscripcion || !llave || !suya || enBase64(suya) === llave) return suscripcion;
    await suscripcion.unsubscribe().catch(() => {});
    return null;
}

/** As the till writes its key. @param {ArrayBuffer} bytes */
function enBase64(bytes) {
    const texto = btoa(String.fromCharCode(...new Uint8Array(bytes)));
    return texto.replace(/\+/g, "-").replace(/\//g, "_").replace(/=+$/, "");
}

function vistaAvisosCelular() {
    /** @type {Marcado | undefined} */
    let mensaje;
    vistaViva({
        activo: "mas",
        titulo: "Avisos con sonido",
        alCambiar: "nada",
        cabeza: botonVolver,
        async ruta() {
            const push = await api("/api/push");
            return { push, suscrito: Boolean(await suscripcionActual(push.llave)) };
        },
        dibujar: ({ push, suscrito }, vista) => html`
            <div class="pila angosta">
                ${tarjeta(
                    "",
                    html`
                    <p><b>Te llegan con el sonido del celular, aunque la página esté cerrada o el teléfono bloqueado:</b>
                    los avisos que manda la caja, las alertas (por ejemplo, si se abre el cajón sin venta) y cuando alguien pide tu permiso.</p>`,
                )}
                ${mensaje}
                ${
                    impedimentoDePush(push) ??
                    botonesDePush(push, suscrito, (resultado) => {
                        mensaje = resultado;
                        vista.recargar();
                    })
                }
            </div>`,
    });
}

/** @param {Push} push */
function impedimentoDePush({ disponible, dominio }) {
    if (!disponible) {
        return aviso(
            "ambar",
            "Los avisos con sonido necesitan el dominio de la tienda. Escríbelo en config.toml (dominio) en la computadora de la caja.",
        );
    }
    if (location.hostname !== dominio && location.host !== dominio) {
        return aviso(
            "ambar",
            html`Para activar los avisos abre la página desde <b>https://${dominio}</b> (no desde la dirección de la red de la tienda).`,
        );
    }
    if (!admitePush()) {
        if (esIphone() && !matchMedia("(display-mode: standalone)").matches) return pasosEnIphone(dominio);
        return aviso("ambar", "Este navegador no permite avisos. En iPhone usa Safari; en Android, Chrome.");
    }
    if (Notification.permission !== "denied") return null;
    return aviso(
        "ambar",
        esIphone()
            ? "Los avisos están bloqueados. Actívalos en Ajustes › Notificaciones › Tendora y vuelve a esta pantalla."
            : "Los avisos están bloqueados para esta página. Permítelos en la configuración del navegador (el candado junto a la dirección).",
    );
}

/** @param {string} dominio */
function pasosEnIphone(dominio) {
    return tarjeta(
        "En iPhone primero hay que poner Tendora en la pantalla de inicio. Solo toma un minuto:",
        html`
        <ol>
            <li>Abre <b>https://${dominio}</b> en Safari.</li>
            <li>Toca <b>Compartir</b>.</li>
            <li>Elige <b>Agregar a pantalla de inicio</b> y luego <b>Agregar</b>.</li>
            <li>Abre Tendora desde el ícono nuevo, entra con tu NIP y vuelve a <b>Más › Avisos con sonido</b>.</li>
        </ol>
        ${nota("Necesitas iOS 16.4 o más nuevo (Ajustes › General › Información).")}`,
    );
}

/** @param {Push} push @param {boolean} suscrito @param {Contar} contarlo */
function botonesDePush(push, suscrito, contarlo) {
    /** @param {() => Promise<string | void>} paso */
    const hacer =
        (paso, siFalla = ALGO_FALLO) =>
        () =>
            paso().then(
                (texto) => contarlo(texto ? aviso("info", texto) : undefined),
                (error) => contarlo(aviso("error", error instanceof Falla ? error.message : siFalla)),
            );
    if (suscrito) {
        return [
            aviso("info", "Los avisos con sonido están activados en este celular."),
            botones(
                boton("Mandar un aviso de prueba", hacer(probarAvisos), { clase: "primario" }),
                boton("Desactivar en este celular", hacer(desactivarAvisos)),
            ),
        ];
    }
    return [
        boton(
            "Activar avisos con sonido",
            hacer(() => activarAvisos(push.llave), "No se pudieron activar los avisos."),
            { clase: "primario grande" },
        ),
        nota(html`El celular te va a preguntar si permites notificaciones: toca <b>Permitir</b>.`),
    ];
}

/** @param {string} llave the till's public key, in base64url */
async function activarAvisos(llave) {
    // First of all: an iPhone asks only within the tap.
    if ((await Notification.requestPermission()) !== "granted") return;
    exigir(await registrarServicio(), "No se pudo preparar el celular para los avisos.");
    const { pushManager } = await navigator.serviceWorker.ready;
    const base64 = llave
        .replace(/-/g, "+")
        .replace(/_/g, "/")
        .padEnd(Math.ceil(llave.length / 4) * 4, "=");
    const applicationServerKey = Uint8Array.from(atob(base64), (letra) => letra.charCodeAt(0));
    const suscripcion = await pushManager.subscribe({ userVisibleOnly: true, applicationServerKey });
    try {
        await enviar("/api/push/suscribir", suscripcion.toJSON());
    } catch (error) {
        // Else the screen would say they are on, while the till knows nothing of this phone.
        await suscripcion.unsubscribe();
        throw error;
    }
    await enviar("/api/push/prueba", { endpoint: suscripcion.endpoint });
    return "¡Activados! Te mandé un aviso de prueba.";
}

async function probarAvisos() {
    const suscripcion = await suscripcionActual();
    if (!suscripcion) return;
    await enviar("/api/push/prueba", { endpoint: suscripcion.endpoint });
    return "Listo. En unos segundos te llega el aviso de prueba. Si no llega, bloquea el celular y espera un momento.";
}

async function desactivarAvisos() {
    const suscripcion = await suscripcionActual();
    if (suscripcion) {
        await enviar("/api/push/quitar", { endpoint: suscripcion.endpoint }).catch(() => {});
        await suscripcion.unsubscribe();
    }
    return "Ya no te llegarán avisos en este celular.";
}
