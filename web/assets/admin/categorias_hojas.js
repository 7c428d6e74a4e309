// What can be done with a category.

/** @param {AdminCategory | null} categoria none for a new one */
function camposDeCategoria(categoria) {
    const precio = campoMonto("precio", "Precio", categoria?.precio);
    return [
        campo("nombre", "Nombre", { valor: categoria?.nombre, maximo: 60 }),
        categoria ? precio : dosCampos(precio, campoEntero("existencia", "Piezas que hay hoy", 0)),
        campoEntero("minimo", "Mínimo para avisar (0 = sin mínimo)", categoria?.minimo ?? 0),
        campo("letra", "Letra (opcional)", {
            valor: categoria?.letra,
            maximo: 1,
            atributos: html`autocapitalize="none"`,
        }),
        campo("codigo", "Código de barras (opcional)", { valor: categoria?.codigo, maximo: 40, teclado: "numeric" }),
    ];
}

/** @param {Valores} valores @param {AdminCategory[]} otras */
function leerCategoria(valores, otras) {
    const { nombre, codigo } = valores;
    const precio = aCentavos(valores.precio);
    const minimo = aEntero(valores.minimo || "0");
    const letra = valores.letra.toLowerCase();
    exigir(nombre, "Escribe el nombre de la categoría.");
    exigir(precio > 0, "Escribe el precio, por ejemplo 150.00.");
    exigir(minimo >= 0, "Escribe el mínimo como número de piezas.");
    exigir(/^[a-wyz]?$/.test(letra), "La letra debe ser una sola letra de la a a la z (la x se usa para cantidades).");
    const dueña = letra && otras.find((otra) => otra.letra === letra);
    exigir(!dueña, `La letra «${letra}» ya es de ${dueña?.nombre}.`);
    return { nombre, precio, minimo, letra, codigo };
}

/** @param {{id: number}} categoria @returns {Promise<AdminCategory | undefined>} */
async function releerCategoria({ id }) {
    return (await admLeer("ver_categorias")).categorias.find((/** @type {AdminCategory} */ otra) => otra.id === id);
}

/** @param {{mensaje: string}} respuesta @param {number} id */
function irACategoria({ mensaje }, id) {
    memoriaDe(SECCION_CATEGORIAS).filtro = "activas";
    return { mensaje, ir: `#/adm/inventario/${id}` };
}

/** @param {AdminCategory[]} todas */
function hojaNuevaCategoria(todas) {
    const leer = (/** @type {Valores} */ valores) => ({
        ...leerCategoria(valores, todas),
        existencia: aEntero(valores.existencia || "0"),
        activa: true,
    });
    hojaAdmin({
        titulo: "Nueva categoría",
        confirmar: "Crear categoría",
        campos: camposDeCategoria(null),
        revisar(valores) {
            const { nombre, precio, existencia, minimo, letra, codigo } = leer(valores);
            exigir(existencia >= 0, "Escribe cuántas piezas hay hoy.");
            return [
                html`<b>${nombre}</b> a <b>${pesos(precio)}</b>, con ${contar(existencia, "pieza")}.`,
                minimo > 0 && `Mínimo para avisar: ${minimo}`,
                letra && `Letra «${letra}»: escribe «150${letra}» en Cobrar para venderla a $150.`,
                codigo && `Código de barras: ${codigo}`,
            ];
        },
        guardar: (valores) => admOp("categoria_guardar", leer(valores)),
        hecho: (respuesta) => irACategoria(respuesta, respuesta.id),
    });
}

/** @param {AdminCategory} elegida @param {AdminCategory[]} todas */
function hojaEditarCategoria(elegida, todas) {
    const otras = todas.filter(({ id }) => id !== elegida.id);
    hojaSobre(elegida, releerCategoria, (antes) => ({
        titulo: `Editar ${antes.nombre}`,
        campos: [
            ...camposDeCategoria(antes),
            nota("Las piezas solo cambian con una entrada de mercancía o un ajuste."),
        ],
        revisar(valores) {
            const ahora = leerCategoria(valores, otras);
            const lineas = cambiosEntre(
                ["Nombre", antes.nombre, ahora.nombre],
                ["Precio", pesos(antes.precio), pesos(ahora.precio)],
                ["Mínimo", antes.minimo, ahora.minimo],
                ["Letra", antes.letra, ahora.letra],
                ["Código de barras", antes.codigo, ahora.codigo],
            );
            return [
                ...lineas,
                ahora.precio !== antes.precio && "El precio nuevo aplica desde la siguiente venta en la caja.",
            ];
        },
        guardar: (valores) =>
            admOp("categoria_guardar", { id: antes.id, ...leerCategoria(valores, otras), activa: antes.activa }),
    }));
}

/** @param {AdminCategory} elegida */
function hojaEntrada(elegida) {
    const leer = (/** @type {Valores} */ valores) => ({
        id: elegida.id,
        ...valores,
        piezas: aEntero(valores.piezas),
        costo: centavosOCero(valores.costo),
    });
    /** Each sale changes how many there will be, and not what came. */
    const releer = async () => {
        const ahora = await releerCategoria(elegida);
        return ahora && { ...ahora, existencia: elegida.existencia };
    };
    hojaSobre(elegida, releer, ({ nombre, existencia }) => ({
        titulo: `Entrada de ${nombre}`,
        confirmar: "Registrar entrada",
        campos: [
            campoEntero("piezas", "Piezas que llegaron"),
            campoMonto("costo", "Costo por pieza (opcional)"),
            campo("lote", "Lote o paca (opcional)", { maximo: 60 }),
            campo("nota", "Nota (opcional)", { maximo: 200 }),
        ],
        revisar(valores) {
            const { piezas, costo } = leer(valores);
            exigir(piezas >= 1, "Escribe cuántas piezas llegaron.");
            exigir(costo >= 0, "Escribe el costo como cantidad, por ejemplo 35.00.");
            return [
                html`${plural(piezas, "Entra", "Entran")} <b>${contar(piezas, "pieza")}</b> de ${nombre}: habrá ${existencia + piezas} en total.`,
                costo > 0 && `Costo: ${pesos(costo)} por pieza, ${pesos(costo * piezas)} en total.`,
            ];
        },
        guardar: (valores) => admOp("categoria_entrada", leer(valores)),
    }));
}

/** @param {AdminCategory} elegida */
function hojaActivarCategoria(elegida) {
    hojaSobre(elegida, releerCategoria, ({ id, nombre, precio, minimo, letra, codigo, activa }) =>
        sinDatos({
            titulo: activa ? "Desactivar" : "Volver a poner en venta",
            explicacion: [
                activa
                    ? `${nombre} dejará de aparecer en Cobrar. Sus piezas y su historial se conservan.`
                    : `${nombre} volverá a aparecer en Cobrar.`,
            ],
            resumen: activa ? `Se desactiva ${nombre}.` : `${nombre} vuelve a estar en venta.`,
            guardar: () => admOp("categoria_guardar", { id, nombre, precio, minimo, letra, codigo, activa: !activa }),
        }),
    );
}

/** @param {AdminCategory} elegida */
function hojaBorrarCategoria(elegida) {
    hojaSobre(elegida, releerCategoria, ({ id, nombre }) =>
        borrado({
            titulo: "Borrar categoría",
            operacion: "categoria_borrar",
            id,
            que: `la categoría ${nombre}`,
            explicacion: [
                `Si ${nombre} nunca se usó, se borra y queda en la papelera de la caja. Si ya tiene historial, solo se desactiva para no perder nada.`,
            ],
            ir: "#/adm/inventario",
        }),
    );
}

/** @typedef {AdminCategories["automaticas"][0]} Suelta */

/** @param {Suelta} elegida */
function hojaPromover(elegida) {
    const releer = async () =>
        (await admLeer("ver_categorias")).automaticas.find((/** @type {Suelta} */ otra) => otra.id === elegida.id);
    hojaSobre(elegida, releer, ({ id, nombre, precio }) =>
        sinDatos({
            titulo: "Pasar al inventario",
            explicacion: [`${nombre} aparecerá en Cobrar como una categoría más y podrás llevar sus piezas.`],
            resumen: `${nombre} (${pesos(precio)}) pasa al inventario.`,
            guardar: () => admOp("categoria_promover", { id }),
            hecho: (respuesta) => irACategoria(respuesta, id),
        }),
    );
}
