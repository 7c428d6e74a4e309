// The list-and-detail frame of customers, categories and users.

/**
 * @template T the list's answer
 * @typedef {object} Seccion
 * @property {string} ruta
 * @property {string} titulo
 * @property {string} operacion reads the list
 * @property {(memoria: Memoria) => object} [pregunta] where the till searches and filters: what it is asked
 * @property {(id: number) => Promise<any>} [leerUno] reads the detail, where the list's answer doesn't hold it
 * @property {AlCambiar} alCambiar
 * @property {[texto: string, abrir: (datos: T) => void]} nuevo
 * @property {string} buscar
 * @property {Record<string, string>} filtros the first is chosen at the start
 * @property {(datos: T, vista: {filtro: string, buscado: string, id: number, verMas: () => Promise<void>}) => Contenido} lista
 * @property {(datos: T, id: number, uno: any) => Contenido} detalle
 * @property {[titulo: string, texto: string]} sinElegir
 */

/** `leido` is the filter of `datos`. @typedef {{datos: any, leido: string, filtro: string, buscado: string, partes: number, altura: number}} Memoria */

/** What each section shows at once on return. @type {Map<string, Memoria>} */
const adm = new Map();

rutaDeAdmin(/^#\/adm\/clientes(?:\/(\d+))?$/, (id) => vistaAdm(SECCION_CLIENTES, Number(id)));
rutaDeAdmin(/^#\/adm\/inventario(?:\/(\d+))?$/, (id) => vistaAdm(SECCION_CATEGORIAS, Number(id)));
rutaDeAdmin(/^#\/adm\/usuarios(?:\/(\d+))?$/, (id) => vistaAdm(SECCION_USUARIOS, Number(id)));

/** @param {Seccion<any>} seccion */
function memoriaDe({ ruta, filtros }) {
    const nueva = { datos: null, leido: "", filtro: Object.keys(filtros)[0], buscado: "", partes: 1, altura: 0 };
    const memoria = adm.get(ruta) ?? nueva;
    adm.set(ruta, memoria);
    return memoria;
}

/** @template T @param {Seccion<T>} seccion @param {number} id 0 for the list alone */
function vistaAdm(seccion, id) {
    const vigente = vigencia();
    const memoria = memoriaDe(seccion);
    /** @type {{uno: unknown} | null} */
    let leido = null;
    let error = "";

    function lista() {
        if (error && !id) return aviso("error", error);
        if (!memoria.datos || (seccion.pregunta && memoria.leido !== memoria.filtro))
            return !error && esqueleto(6, false);
        return seccion.lista(memoria.datos, {
            filtro: memoria.filtro,
            buscado: sinAcentos(memoria.buscado.trim()),
            id,
            verMas,
        });
    }
    function detalle() {
        if (!id) return vacio(...seccion.sinElegir);
        if (error) return aviso("error", error);
        return leido ? seccion.detalle(memoria.datos, id, leido.uno) : esqueleto(2);
    }
    function buscar() {
        if (seccion.pregunta && diceQueNoHay("#seccion .lista")) memoria.leido = "";
        redibujar();
        if (!seccion.pregunta) return;
        memoria.partes = 1;
        admCargar(false);
    }
    /** @param {string} filtro */
    function filtrar(filtro) {
        memoria.filtro = filtro;
        buscar();
    }
    function verMas() {
        memoria.partes++;
        return admCargar(false, (mensaje) => {
            memoria.partes--;
            avisar("ambar", mensaje);
        });
    }
    const [textoNuevo, abrirNuevo] = seccion.nuevo;
    const contenido = () => html`
        <div id="seccion" class="${id > 0 && "con-detalle"}">
            <div class="lista pila" ${al({ click: () => id || (memoria.altura = scrollY) })}>
                <div class="entre">
                    <a class="boton volver" href="#/mas">‹ Más</a>
                    ${boton(textoNuevo, () => abrirNuevo(memoria.datos), { clase: "primario", apagado: !memoria.datos })}
                </div>
                ${buscador(seccion.buscar, memoria.buscado, (texto) => (memoria.buscado = texto), buscar, seccion.pregunta ? 350 : 150)}
                ${fichas(seccion.filtros, memoria.filtro, filtrar)}
                ${lista()}
            </div>
            <div class="detalle pila" data-llave="${id}">
                <a class="boton volver" href="#/adm/${seccion.ruta}">‹ ${seccion.titulo}</a>${detalle()}
            </div>
        </div>`;
    function redibujar() {
        if (vigente()) mostrar(contenido());
    }

    marco("mas", contenido(), seccion.titulo);
    if (!id && !esAncha()) scrollTo(0, memoria.altura);
    if (!id) memoria.altura = 0;
    const admCargar = cargador(
        () => {
            const { filtro } = memoria;
            const lista = admLeer(seccion.operacion, seccion.pregunta?.(memoria));
            return Promise.all([lista, id && seccion.leerUno?.(id), filtro]);
        },
        ([datos, uno, filtro]) => {
            Object.assign(memoria, { datos, leido: filtro });
            leido = { uno };
            error = "";
            redibujar();
        },
        (mensaje) => {
            error = mensaje;
            redibujar();
        },
    );
    empezarACargar(admCargar, seccion.alCambiar);
}

/**
 * @template T
 * @param {T[]} lista @param {[uno: string, varios?: string]} nombre @param {(cosa: T) => Marcado} dibujar @param {string} siNoHay
 */
function listaAdm(lista, nombre, dibujar, siNoHay, total = lista.length) {
    return [nota(contar(total, ...nombre)), filas(lista, dibujar, vacio(siNoHay))];
}

/** @param {string} ruta @param {number} id @param {number} elegido */
function enlaceAdm(ruta, id, elegido) {
    return { llave: id, enlace: `#/adm/${ruta}/${id}`, clase: id === elegido && "elegida" };
}
