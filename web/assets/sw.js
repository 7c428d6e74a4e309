// Shows the till's pushed notices while the page is closed. It keeps no cache: the app always shows the present.
"use strict";

const servicio = /** @type {ServiceWorkerGlobalScope} */ (/** @type {unknown} */ (self));

/** @param {PushMessageData | null} datos @returns {{titulo?: string, texto?: string, url?: string, tag?: string}} */
function leerMensaje(datos) {
    try {
        return datos?.json() ?? {};
    } catch {
        return { texto: datos?.text() };
    }
}

/** @param {string} destino */
async function traerAlFrente(destino) {
    const ventanas = await servicio.clients.matchAll({ type: "window", includeUncontrolled: true });
    const abierta = ventanas.find((ventana) => new URL(ventana.url).origin === servicio.location.origin);
    await (abierta ? abierta.focus() : servicio.clients.openWindow(destino));
}

servicio.addEventListener("install", () => servicio.skipWaiting());
servicio.addEventListener("activate", (evento) => evento.waitUntil(servicio.clients.claim()));

servicio.addEventListener("push", (evento) => {
    const mensaje = leerMensaje(evento.data);
    const opciones = {
        body: mensaje.texto || "Tienes un aviso nuevo de la caja.",
        icon: "/a/icono-192.png",
        badge: "/a/icono-192.png",
        tag: mensaje.tag || undefined,
        renotify: Boolean(mensaje.tag),
        data: { url: mensaje.url || "/" },
    };
    evento.waitUntil(servicio.registration.showNotification(mensaje.titulo || "Tendora", opciones));
});

servicio.addEventListener("notificationclick", (evento) => {
    evento.notification.close();
    evento.waitUntil(traerAlFrente(new URL(evento.notification.data?.url || "/", servicio.location.origin).href));
});
