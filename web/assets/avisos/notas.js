// The till's notices and its requests for permission, above every screen of an administrator. What she has granted
// lasts, so it stands in the page itself.

let ultimaCargaDeNotas = 0;

async function cargarNotas() {
    if (!esAdmin()) return;
    const carga = ++ultimaCargaDeNotas;
    const respuestas = await Promise.all([
        api("/api/notas", { auto: true }),
        api("/api/permisos", { auto: true }),
    ]).catch(() => null);
    if (respuestas && esAdmin() && carga === ultimaCargaDeNotas) pintarNotas(...respuestas);
}

/** @param {Notice[]} todas @param {PermissionRequest[]} permisos */
function pintarNotas(todas, permisos) {
    const descartadas = leerListaGuardada("avisosDescartados");
    const notas = todas
        .filter(({ id, yo_visto }) => !yo_visto && !descartadas.includes(id))
        .sort((a, b) => Number(b.vencida) - Number(a.vencida));
    anunciar([
        ...notas.map(({ id, vencida }) => `${vencida ? "v" : ""}${id}`),
        ...permisos.filter(({ activo }) => !activo).map(({ id }) => `p${id}`),
    ]);

    /** @param {number} id */
    function descartar(id) {
        const lista = [...leerListaGuardada("avisosDescartados").filter((otro) => otro !== id), id];
        guardarEnEquipo("avisosDescartados", JSON.stringify(lista.slice(-200)));
        pintarNotas(
            notas.filter((otra) => otra.id !== id),
            permisos,
        );
    }
    capa("capa-notas").setAttribute("role", "alert");
    pintarNovedad(
        "capa-notas",
        [
            permisos.filter(({ activo }) => !activo).map(tarjetaDePermiso),
            notas.map((recado) => tarjetaDeNota(recado, () => descartar(recado.id))),
        ],
        "aviso",
    );
    medirPrimera();
    hacerLugar();
    pintarNovedad("permisos", permisos.filter(({ activo }) => activo).map(tarjetaDePermiso));
}

/** The first one is shown whole, with its buttons, and the next one's edge tells that there are more. */
function medirPrimera() {
    const [primera, segunda] = /** @type {HTMLCollectionOf<HTMLElement>} */ (capa("capa-notas").children);
    const alto = primera ? 16 + primera.offsetHeight + (segunda ? 24 : 0) : 0;
    document.documentElement.style.setProperty("--primera", `${alto}px`);
}
addEventListener("resize", medirPrimera);

/**
 * The page makes room for them, so that nothing is out of reach. Unless it has only just come into sight, it is scrolled
 * by as much, and nothing moves under the thumb.
 */
function hacerLugar() {
    const { style } = document.documentElement;
    const [notas, notasAntes] = [`${capa("capa-notas").offsetHeight}px`, style.getPropertyValue("--notas")];
    if (notas === notasAntes) return;
    const acabaDeVerse = document.querySelector(".hueso, :is(#escudo-contenido, #escudo-pagina):not([hidden])");
    const altura = () => capa("app").getBoundingClientRect().top;
    const antes = altura();
    style.setProperty("--notas", notas);
    style.setProperty("--notas-antes", notasAntes || "0px");
    if (!acabaDeVerse) scrollBy(0, altura() - antes);
    if (altura() !== antes) frenarDobleToque("pagina");
    if (ventanas.has("capa-hoja")) frenarDobleToque("ventana");
}
new ResizeObserver(hacerLugar).observe(capa("capa-notas"));

/** @param {string[]} llaves */
function anunciar(llaves) {
    if (llaves.every((llave) => estado.notasConocidas.has(llave))) return;
    for (const llave of llaves) estado.notasConocidas.add(llave);
    sonarAviso();
    if (navigator.userActivation?.hasBeenActive !== false) navigator.vibrate?.([200, 100, 200]);
}

/** @param {{llave: string, signo: string, titulo: string, texto: string, antes?: Contenido, despues?: Contenido, roja?: boolean}} partes @param {Marcado[]} acciones */
function tarjetaDelPanel({ llave, signo, titulo, texto, antes, despues, roja }, ...acciones) {
    return html`
        <div class="recado ${roja && "vencido"}" data-llave="${llave}">
            <h2><i aria-hidden="true">${signo}</i>${titulo}</h2>${antes}<p class="texto">${texto}</p>${despues}${botones(...acciones)}
        </div>`;
}

/** @param {Notice} recado @param {() => void} descartar */
function tarjetaDeNota(recado, descartar) {
    const hoy = diaLocal().split("-").reverse().join("/");
    const hora = recado.fecha === hoy ? recado.hora : `${recado.fecha} ${recado.hora}`;
    let [signo, titulo] = ["🔔", `Aviso de la caja · ${recado.de} · ${hora}`];
    if (recado.alerta) [signo, titulo] = ["⚠️", `Alerta de la caja · ${hora}`];
    else if (recado.vencida) [signo, titulo] = ["⏰", `Aviso vencido · ${recado.de} · sin ver desde las ${hora}`];
    const antes = [
        recado.visto_por &&
            nota(
                `Ya lo vio ${recado.visto_por}${recado.visto_hora ? ` a las ${recado.visto_hora}` : ""}.`.replace(
                    /\.\.$/,
                    ".",
                ),
            ),
        recado.vencida &&
            nota("Pasaron más de 10 minutos y nadie lo ha visto. En la caja ya saben que sigue pendiente."),
    ];
    const enterado = () =>
        contestar(`/api/notas/${recado.id}/visto`, {}, (error) => estado.yo && ponerProblema(comoFalla(error).message));
    return tarjetaDelPanel(
        { llave: `n${recado.id}`, signo, titulo, antes, texto: recado.texto, roja: recado.vencida },
        boton("Descartar", descartar, { pista: "Lo quita de tu pantalla sin avisarle a la caja" }),
        boton("Enterado", enterado, { clase: "primario", ocupado: "Avisando a la caja…" }),
    );
}

/** @param {PermissionRequest} permiso */
function tarjetaDePermiso({ id, de, que, hora, activo, autorizo }) {
    const ruta = `/api/permisos/${id}`;
    if (activo) {
        return tarjetaDelPanel(
            {
                llave: `a${id}`,
                signo: "🔓",
                titulo: `Permiso activo · ${de} · desde las ${hora}`,
                texto: que,
                despues: nota(`Lo autorizó ${autorizo}`),
            },
            boton("Quitar permiso", () => contestar(`${ruta}/quitar`, {}), { clase: "peligro", ocupado: "Quitando…" }),
        );
    }
    function autorizar() {
        const mensaje = `${de} pide: ${que}. Escribe tu NIP para autorizarlo.`;
        ventanaNip({
            titulo: "Autorizar",
            mensaje,
            confirmar: "Autorizar",
            mandar: (nip) => enviar(ruta, { aceptar: true, nip }),
        }).then(cargarNotas);
    }
    return tarjetaDelPanel(
        { llave: `p${id}`, signo: "🔐", titulo: `${de} pide permiso · ${hora}`, texto: que },
        boton("Rechazar", () => contestar(ruta, { aceptar: false })),
        boton("Autorizar", autorizar, { clase: "primario" }),
    );
}

/** @param {string} ruta @param {object} datos @param {(error: unknown) => void} fallar */
async function contestar(ruta, datos, fallar = avisarFalla) {
    await enviar(ruta, datos).catch(fallar);
    await cargarNotas();
}
