// What was changed from the phones.

function vistaBitacora() {
    vistaViva({
        activo: "mas",
        titulo: "Bitácora",
        porVez: 300,
        ruta: (auto, cuantos) => api(`/api/bitacora?cuantos=${cuantos}`, { auto }),
        cabeza: botonVolver,
        dibujar: (/** @type {ActionLogRow[]} */ cambios, vista) => [
            nota("Todo lo que se cambió desde el celular: quién, cuándo, qué, cómo estaba, cómo quedó y por qué."),
            porPartes(vista, cambios, (parte) =>
                filas(
                    parte,
                    filaDeBitacora,
                    vacio("Sin cambios todavía", "Aquí aparecerá cada acción que hagas desde el celular."),
                ),
            ),
        ],
    });
}

/** @param {ActionLogRow} cambio */
function filaDeBitacora(cambio) {
    return fila({
        llave: cambio.id,
        titulo: cambio.accion,
        esquina: `${cambio.fecha}, ${cambio.hora}`,
        detalle: conPuntos(cambio.objeto, cambio.usuario),
        chips: cambio.hecho ? chip("Hecho", "verde", "✓") : chip("No se hizo", "rojo", "✕"),
        abajo: [
            nota(`Antes: ${cambio.antes || "—"} → Después: ${cambio.despues || "—"}`),
            nota(`Motivo: ${cambio.motivo || "—"}`),
            !cambio.hecho && html`<p class="nota rojo">${cambio.resultado}</p>`,
        ],
    });
}
