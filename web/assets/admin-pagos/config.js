// "Configuración": the till's settings, this device's menu, backups and the till's own log.

rutaDeAdmin(/^#\/adm\/config$/, vistaConfigAdm);

/** @type {Ajuste} */
const RESPALDO_DIARIO = [
    "auto_backup",
    "casilla",
    "Respaldo automático diario",
    "Hacer un respaldo automático cada día al abrir la caja (guarda los últimos 30)",
];

const RESPALDO_EN_DUDA =
    "No llegó la respuesta de la caja. El respaldo pudo haberse hecho. Si no estás seguro, haz otro.";

function vistaConfigAdm() {
    let buscado = "";
    /** @param {AdminSettings} config @param {Vista} vista */
    const dibujar = (config, vista) => [
        nota(
            "La impresora, el cajón, importar archivos y restaurar respaldos se manejan en la computadora de la caja.",
        ),
        tarjetas(
            ...SECCIONES_DE_AJUSTES.map((seccion) => tarjetaDeAjustes(seccion, config.ajustes)),
            tarjetaDelMenu(vista),
            tarjetaDeRespaldos(config),
        ),
        tarjeta(
            "Bitácora de la caja",
            html`
            ${buscador("Buscar en la bitácora", buscado, (texto) => (buscado = texto), vista.recargar, 350)}
            ${porPartes(vista, config.bitacora, (parte) => renglones(parte, renglonDeLaCaja, "Sin registros."))}`,
        ),
    ];
    vistaDeLectura("Configuración", "ver_config", dibujar, 200, (cuantos) => ({ buscar: buscado, cuantos }));
}

/** @param {string} titulo @param {() => void} abrir */
function botonEditar(titulo, abrir) {
    return boton("Editar", abrir, { nombre: `Editar ${titulo}` });
}

/** @param {SeccionDeAjustes} seccion @param {Ajustes} actuales */
function tarjetaDeAjustes({ titulo, ajustes, resumen }, actuales) {
    const lineas = resumen(actuales).map(([etiqueta, valor]) => par(etiqueta, valor || "—", "parrafo"));
    return tarjeta(
        titulo,
        lineas,
        botonEditar(titulo, () => hojaAjustes(titulo, ajustes, actuales)),
    );
}

/** @param {Enlace[]} enlaces */
function nombresDe(enlaces) {
    return enlaces.map(({ nombre }) => nombre).join(", ");
}

/** @param {Vista} vista */
function tarjetaDelMenu(vista) {
    const titulo = "Menú lateral de este equipo";
    return tarjeta(
        titulo,
        [
            nota(
                "Pantallas extra junto a Ventas, Reportes, Corte y Apartados. Se ven en tablet y computadora, y se guardan solo en este equipo.",
            ),
            par("Pantallas", nombresDe(menuElegido()) || "Ninguna"),
        ],
        botonEditar(titulo, () => hojaMenu(titulo, vista)),
    );
}

/** @param {string} titulo @param {Vista} vista */
function hojaMenu(titulo, vista) {
    const antes = menuElegido();
    const leer = (/** @type {Valores} */ valores) => MENU_ELEGIBLE.filter(({ ruta }) => valores[ruta]);
    const casillas = MENU_ELEGIBLE.map((enlace) => casilla(enlace.ruta, enlace.nombre, antes.includes(enlace)));
    hojaAdmin({
        titulo,
        confirmar: "Guardar menú",
        campos: html`<p>Elige las pantallas que quieres tener a un toque.</p><div class="opciones">${casillas}</div>`,
        revisar(valores) {
            const nombres = nombresDe(leer(valores));
            exigir(nombres !== nombresDe(antes), "No cambiaste nada.");
            return [
                nombres
                    ? `El menú lateral tendrá: ${nombres}.`
                    : "El menú lateral quedará solo con Ventas, Reportes, Corte, Apartados y Más.",
                "Solo cambia en este equipo.",
            ];
        },
        hecho(_, valores) {
            const rutas = leer(valores).map(({ ruta }) => ruta);
            exigir(guardarEnEquipo("tn_menu", JSON.stringify(rutas)), "Este navegador no permite guardar el menú.");
            pintarMarco();
            return { mensaje: "Menú guardado.", despues: vista.redibujar };
        },
    });
}

/** @param {AdminSettings} config */
function tarjetaDeRespaldos({ ajustes, respaldo_en }) {
    function respaldar() {
        const { ruta, datos } = admOp("respaldo_ahora");
        // Each tap is a backup of its own, also after a lost answer: the till's data have changed since.
        return api(ruta, { metodo: "POST", datos, llave: nuevaLlave() }).then(
            ({ mensaje }) => avisar("info", mensaje),
            (falla) => avisarFalla(falla.status === 0 ? new Falla(0, RESPALDO_EN_DUDA) : falla),
        );
    }
    return tarjeta(
        "Respaldos",
        [
            par("Respaldo automático diario", siONo(ajustes.auto_backup)),
            par("Se guardan en", respaldo_en ?? "Sin carpeta", "valor-largo"),
            botones(boton("Hacer respaldo ahora", respaldar, { ocupado: "Respaldando…" })),
        ],
        botonEditar("Respaldos", () => hojaAjustes("Respaldos", [RESPALDO_DIARIO], ajustes)),
    );
}

/** @param {AdminSettings["bitacora"][0]} registro */
function renglonDeLaCaja({ accion, detalle, fecha, quien }) {
    return renglon({ titulo: accion, detalle: html`${detalle}<br>${fechaCorta(fecha)} · ${quien}` });
}
