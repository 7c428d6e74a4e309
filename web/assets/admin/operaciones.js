// The administration's requests and its window.

/** @param {string} operacion @param {object} cuerpo @param {boolean} auto */
async function admPedir(operacion, cuerpo, auto) {
    try {
        return await api(`/api/admin/${operacion}`, { metodo: "POST", datos: cuerpo, auto });
    } catch (error) {
        if (!(error instanceof Falla && error.status === 404 && /página no existe/i.test(error.message))) throw error;
        throw new Falla(
            404,
            "La computadora de la caja tiene una versión anterior del programa. Instala ahí la versión nueva para usar esta sección.",
        );
    }
}

/** @param {string} operacion @param {object | null} datos @returns {Promise<{mensaje: string, id?: number}>} */
function admOp(operacion, datos = null, motivo = "") {
    return admPedir(operacion, { datos, motivo }, false);
}

/** @param {string} operacion @param {object | null} datos */
function admLeer(operacion, datos = null, auto = true) {
    return admPedir(operacion, { datos }, auto);
}

/** A screen for administrators; anybody else is sent to "Más". @param {RegExp} patron @param {Ruta[1]} vista */
function rutaDeAdmin(patron, vista) {
    ganchos.rutas.push([patron, (parte) => (esAdmin() ? vista(parte) : location.replace("#/mas"))]);
}

const MOTIVOS = {
    obligatorio: { etiqueta: "Motivo (obligatorio)", falta: "Escribe el motivo. Queda en la bitácora." },
    opcional: { etiqueta: "Motivo (opcional)" },
};

/**
 * @param {object} hoja
 * @param {string} hoja.titulo
 * @param {Contenido | (() => Contenido)} [hoja.campos]
 * @param {keyof typeof MOTIVOS} [hoja.motivo]
 * @param {(valores: Valores) => Pieza[] | Resumen} hoja.revisar says what will happen, or throws its refusal
 * @param {(valores: Valores, motivo: string) => Hecho | Promise<Hecho>} hoja.guardar
 * @param {string} [hoja.confirmar]
 * @param {boolean} [hoja.peligro]
 */
function hojaAdmin({ titulo, campos, motivo, revisar, guardar, confirmar = "Guardar", peligro }) {
    const ventana = hojaEnDosPasos({
        titulo,
        campos,
        guardar,
        confirmar,
        peligro,
        salir: "Cancelar",
        motivo: motivo && MOTIVOS[motivo],
        revisar(valores) {
            const resumen = revisar(valores);
            return Array.isArray(resumen) ? { texto: resumen } : resumen;
        },
    });
    // On a phone the keyboard would cover the window before it is read.
    ventana.enfocar(esAncha() ? PRIMER_CAMPO : ".ventana");
}

/**
 * A change that needs no data: it is explained, then confirmed.
 * @param {{titulo: string, explicacion: string[], resumen: string, motivo?: keyof typeof MOTIVOS, confirmar?: string, peligro?: boolean, guardar: (motivo: string) => Promise<Hecho>}} hoja
 */
function hojaSinDatos({ titulo, explicacion, resumen, motivo, confirmar = titulo, peligro, guardar }) {
    hojaAdmin({
        titulo,
        motivo,
        confirmar,
        peligro,
        campos: explicacion.map((linea) => html`<p>${linea}</p>`),
        revisar: () => [resumen],
        guardar: (_, razon) => guardar(razon),
    });
}

/**
 * @param {{titulo: string, operacion: string, id: number, que: string, explicacion: string[], ir?: string}} borrado
 */
function hojaDeBorrar({ titulo, operacion, id, que, explicacion, ir }) {
    hojaSinDatos({
        titulo,
        explicacion,
        resumen: `Se borra ${que}.`,
        motivo: "obligatorio",
        peligro: true,
        guardar: async (motivo) => ({ ...(await admOp(operacion, { id }, motivo)), ir }),
    });
}

function esAncha() {
    return matchMedia("(min-width: 760px)").matches;
}

/** An amount field that may stay empty. @param {string} texto */
function centavosOCero(texto) {
    return texto ? aCentavos(texto) : 0;
}

/** One line for each thing that differs. @param {[nombre: string, antes: string | number, despues: string | number][]} campos */
function cambiosEntre(...campos) {
    const lineas = campos
        .filter(([, antes, despues]) => antes !== despues)
        .map(([nombre, antes, despues]) => `${nombre}: ${antes || "—"} → ${despues || "—"}`);
    exigir(lineas.length, "No cambiaste nada.");
    return lineas;
}
