// The administration's requests and its window.

/** @param {string} operacion @param {object | null} datos */
async function admLeer(operacion, datos = null, auto = true) {
    try {
        return await api(`/api/admin/${operacion}`, { metodo: "POST", datos: { datos }, auto });
    } catch (error) {
        if (!(error instanceof Falla && error.status === 404 && /página no existe/i.test(error.message))) throw error;
        throw new Falla(
            404,
            "La computadora de la caja tiene una versión anterior del programa. Instala ahí la versión nueva para usar esta sección.",
        );
    }
}

/** A change, for a window to send. @param {string} operacion @param {object | null} datos @returns {Pedido} */
function admOp(operacion, datos = null, motivo = "") {
    return { ruta: `/api/admin/${operacion}`, datos: { datos, motivo } };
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
 * @typedef {object} Hoja
 * @property {string} titulo
 * @property {Contenido | (() => Contenido)} [campos]
 * @property {keyof typeof MOTIVOS} [motivo]
 * @property {(valores: Valores) => Pieza[] | Resumen} revisar says what will happen, or throws its refusal
 * @property {(valores: Valores) => number} [deLaCaja] what leaves the drawer: the till says first whether it is there
 * @property {(valores: Valores, motivo: string) => Paso | Paso[]} [guardar] what to send
 * @property {(respuesta: any, valores: Valores) => Hecho} [hecho]
 * @property {string} [confirmar]
 * @property {boolean} [peligro]
 */

/** Adds something new. What changes or takes away goes through `hojaSobre`. @param {Hoja} hoja @param {(valores: Valores, motivo: string) => unknown} [comprobar] */
function hojaAdmin(hoja, comprobar) {
    const { titulo, campos, motivo, guardar, hecho, confirmar = "Guardar", peligro } = hoja;
    const ventana = hojaEnDosPasos({
        titulo,
        campos,
        comprobar,
        confirmar,
        peligro,
        salir: "Cancelar",
        motivo: motivo && MOTIVOS[motivo],
        async revisar(valores) {
            const resumen = resumenDe(hoja, valores);
            const monto = hoja.deLaCaja?.(valores) ?? 0;
            if (monto > 0) await admLeer("ver_salida", { monto }, false);
            return resumen;
        },
        pasos: (valores, razon) => [guardar?.(valores, razon) ?? []].flat(),
        hecho: hecho ?? (({ mensaje }) => ({ mensaje })),
    });
    // On a phone the keyboard would cover the window before it is read.
    ventana.enfocar(esAncha() ? PRIMER_CAMPO : ".ventana");
}

/** @param {Hoja} hoja @param {Valores} valores @returns {Resumen} */
function resumenDe({ revisar }, valores) {
    const resumen = revisar(valores);
    return Array.isArray(resumen) ? { texto: resumen } : resumen;
}

/**
 * Changes something that exists. While its window is open, the thing can change elsewhere, go, or leave its number to
 * another: it is read again before anything is sent, and the same change must still say and send the same.
 * @template T
 * @param {T} cosa @param {(cosa: T) => Promise<T | null | undefined>} releer @param {(cosa: T) => Hoja} definir
 */
function hojaSobre(cosa, releer, definir) {
    const hoja = definir(cosa);
    hojaAdmin(hoja, async (valores, razon) => {
        const ahora = await siExiste(releer(cosa));
        const otra = ahora && definir(ahora);
        if (!otra || retrato(otra, pasarCampos(hoja, otra, valores), razon) !== retrato(hoja, valores, razon))
            throw new Falla(409, CAMBIO_EN_LA_CAJA);
    });
}

/** @param {Hoja} hoja */
function formularioDe({ campos }) {
    const formulario = document.createElement("form");
    pintar(formulario, typeof campos === "function" ? campos() : campos);
    return formulario;
}

/** What another window would hold with the same things typed into it. @param {Hoja} hoja @param {Hoja} otra @param {Valores} valores */
function pasarCampos(hoja, otra, valores) {
    const antes = leerCampos(formularioDe(hoja));
    const ahora = leerCampos(formularioDe(otra));
    return Object.fromEntries(
        Object.entries(valores).map(([nombre, valor]) => [nombre, valor === antes[nombre] ? ahora[nombre] : valor]),
    );
}

/** All that a window tells and sends. @param {Hoja} hoja @param {Valores} valores @param {string} razon */
function retrato(hoja, valores, razon) {
    const dicho = Array.from(formularioDe(hoja).querySelectorAll("p, .aviso"), ({ textContent }) => textContent);
    try {
        return JSON.stringify([hoja.titulo, dicho, resumenDe(hoja, valores), hoja.guardar?.(valores, razon)]);
    } catch {
        return "";
    }
}

/**
 * A change that needs no data: it is explained, then confirmed.
 * @param {Pick<Hoja, "titulo" | "motivo" | "confirmar" | "peligro" | "hecho"> & {explicacion: string[], resumen: string, guardar: (motivo: string) => Pedido}} hoja
 * @returns {Hoja}
 */
function sinDatos({ explicacion, resumen, guardar, confirmar, ...hoja }) {
    return {
        ...hoja,
        confirmar: confirmar ?? hoja.titulo,
        campos: explicacion.map((linea) => html`<p>${linea}</p>`),
        revisar: () => [resumen],
        guardar: (_, razon) => guardar(razon),
    };
}

/** @param {{titulo: string, operacion: string, id: number, que: string, explicacion: string[], ir?: string}} borrado */
function borrado({ titulo, operacion, id, que, explicacion, ir }) {
    return sinDatos({
        titulo,
        explicacion,
        resumen: `Se borra ${que}.`,
        motivo: "obligatorio",
        peligro: true,
        guardar: (motivo) => admOp(operacion, { id }, motivo),
        hecho: ({ mensaje }) => ({ mensaje, ir }),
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
