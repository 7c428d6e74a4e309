// The window in which every change is made: the data and the reason first, then what will happen, to be confirmed.

/** What is sent to the till. @typedef {{ruta: string, datos: object}} Pedido */
/** One that needs the first one's answer is a function of it. @typedef {Pedido | false | ((respuesta: any) => Pedido)} Paso */
/** @typedef {{mensaje?: string, ir?: string, despues?: () => void}} Hecho */
/** @typedef {{texto: Pieza[], avisos?: Pieza[]}} Resumen */

/** As the till says it. */
const CAMBIO_EN_LA_CAJA =
    "Esto cambió en la caja mientras lo veías. Ya se cargó otra vez con los datos nuevos: revísalo y vuelve a intentar.";

const SIN_TERMINAR = "El cambio no se guardó: saliste antes de terminar.";

const PRIMER_CAMPO = "input:not([type=radio], [type=checkbox], [type=date]), textarea";

/**
 * @param {object} hoja
 * @param {string} hoja.titulo
 * @param {Contenido | (() => Contenido)} hoja.campos
 * @param {{etiqueta: string, falta?: string}} [hoja.motivo] required when it says what to answer without one
 * @param {(valores: Valores, motivo: string) => Resumen | Promise<Resumen>} hoja.revisar throws its refusal
 * @param {(valores: Valores, motivo: string) => unknown} [hoja.comprobar] runs before anything is sent, and throws when that is out of date
 * @param {(valores: Valores, motivo: string) => Paso[]} hoja.pasos
 * @param {(respuesta: any, valores: Valores) => Hecho} hoja.hecho of the first answer
 * @param {string} hoja.confirmar
 * @param {string} hoja.salir
 * @param {boolean} [hoja.peligro]
 */
function hojaEnDosPasos({ titulo, campos, motivo, revisar, comprobar, pasos, hecho, confirmar, salir, peligro }) {
    const llave = nuevaLlave();
    /** Something was stored, or its answer never came. From then on a repeat goes straight out under its key. */
    let pudoGuardarse = false;
    /** The one in which it was first sent. The till knows the key for as long as that lasts. */
    let sesion = "";
    /** @type {{valores: Valores, razon: string, resumen: Resumen} | null} */
    let revisado = null;
    const quien = estado.yo;
    /** Then the end of what is on its way is told after the next login, also to her who had left the window before. */
    const terminoLaSesion = () => estado.yo !== quien;
    const ventana = nuevaHoja(titulo, () => {
        if (terminoLaSesion() || !pudoGuardarse) return;
        olvidarPendiente(llave);
        avisar("ambar", "El cambio pudo haberse guardado. Revísalo antes de repetirlo.");
    });

    /** @param {HTMLFormElement} formulario */
    async function pasarARevisar(formulario) {
        const { motivo: razon = "", ...valores } = leerCampos(formulario);
        if (motivo?.falta && !razon) {
            dibujar(motivo.falta);
            return ventana.enfocar("[name=motivo]");
        }
        try {
            exigirSinComa(formulario);
            exigirQueQuepan(formulario);
            revisado = { valores, razon, resumen: await revisar(valores, razon) };
            if (ventana.abierta()) cambiarDePaso();
        } catch (error) {
            if (ventana.abierta()) fallar(comoFalla(error));
        }
    }

    async function hacerlo() {
        if (!revisado) return;
        const { valores, razon } = revisado;
        ventana.ocupada = true;
        dibujar();
        anotarPendiente(llave, textoDe([titulo, ": ", revisado.resumen.texto[0]]));
        try {
            await (pudoGuardarse ? comprobarUsuario() : comprobar?.(valores, razon));
            if (pudoGuardarse && estado.yo?.sesion !== sesion) return ventana.cerrar();
            if (!ventana.abierta()) throw new Falla(428, SIN_TERMINAR);
            terminar(hecho(await mandar(pasos(valores, razon)), valores));
        } catch (error) {
            ventana.ocupada = false;
            const falla = comoFalla(error);
            if (ventana.abierta()) return fallar(falla);
            if (terminoLaSesion()) return void (pudoGuardarse || acabarPendiente(llave, "no"));
            olvidarPendiente(llave);
            contarFallaTardia(falla);
        }
    }

    /** @param {Paso[]} lista */
    async function mandar(lista) {
        sesion = estado.yo?.sesion ?? "";
        let primera;
        for (const [i, paso] of lista.entries()) {
            if (!paso) continue;
            const { ruta, datos } = typeof paso === "function" ? paso(primera) : paso;
            try {
                const respuesta = await api(ruta, { metodo: "POST", datos, llave: `${llave}-${i}` });
                primera ??= respuesta;
                pudoGuardarse = true;
            } catch (error) {
                pudoGuardarse ||= comoFalla(error).status === 0;
                throw error;
            }
        }
        return primera;
    }

    /** Who has left with "Back" is told the outcome, and stays where she is. @param {Hecho} final */
    function terminar({ mensaje, ir, despues }) {
        if (terminoLaSesion()) return acabarPendiente(llave, "si");
        const sigueAqui = ventana.abierta();
        pudoGuardarse = false;
        olvidarPendiente(llave);
        if (sigueAqui) ventana.cerrar();
        if (mensaje) avisar("info", mensaje);
        if (!sigueAqui) return;
        if (ir) irA(ir);
        else (despues ?? recargarPantalla)();
    }

    /** @param {Falla} falla */
    function fallar(falla) {
        const cambio = falla.status === 409 || falla.yaGuardado;
        if (cambio) pudoGuardarse = false;
        if (!pudoGuardarse) olvidarPendiente(llave);
        if (falla.status !== 401 && !cambio) return dibujar(falla.message);
        ventana.cerrar();
        avisarFalla(falla);
        if (cambio) recargarPantalla();
    }

    function corregir() {
        revisado = null;
        cambiarDePaso();
    }

    function cambiarDePaso() {
        dibujar();
        frenarDobleToque("paso");
        ventana.enfocar(".ventana");
    }

    // The fields are only hidden during the second step, so "Corregir" finds them as they were.
    function dibujar(error = "") {
        ventana.pintar(html`
            <form class="pila" novalidate ${revisado && html`hidden`} ${al({ submit: pasarARevisar })}>
                ${typeof campos === "function" ? campos() : campos}${motivo && campoLargo("motivo", motivo.etiqueta, 300)}
                ${pieDeVentana(revisado ? "" : error, boton(salir, ventana.salir), botonEnviar("Revisar"))}
            </form>
            ${
                revisado &&
                html`
                <div class="pila resumen">
                    ${revisado.resumen.texto.map((linea) => linea && html`<p>${linea}</p>`)}
                    ${revisado.resumen.avisos?.map((linea) => linea && aviso("ambar", linea))}
                    ${revisado.razon && nota(`Motivo: ${revisado.razon}`)}
                    ${pieDeVentana(error, boton("Corregir", corregir, { apagado: ventana.ocupada }), boton(confirmar, hacerlo, { clase: peligro ? "peligro lleno" : "primario", ocupado: "Guardando…" }))}
                </div>`
            }`);
    }
    dibujar();
    return ventana;
}

/** For whoever has left the window meanwhile. @param {Falla} falla */
function contarFallaTardia(falla) {
    if (falla.status === 0)
        avisar("ambar", "No llegó la respuesta de la caja. Revisa si el cambio se guardó antes de repetirlo.");
    else if (falla.status === 428) avisar("ambar", SIN_TERMINAR);
    else avisarFalla(falla);
}
