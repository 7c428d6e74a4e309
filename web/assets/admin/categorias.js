// Price categories: the list and one category.

/** @type {Seccion<AdminCategories>} */
const SECCION_CATEGORIAS = {
    ruta: "inventario",
    titulo: "Inventario",
    operacion: "ver_categorias",
    leerUno: (id) => admLeer("ver_entradas", { id }),
    alCambiar: "sin-hoja",
    nuevo: ["Nueva categoría", ({ categorias }) => hojaNuevaCategoria(categorias)],
    buscar: "Buscar por nombre, letra o código",
    filtros: { activas: "En venta", bajo: "Stock bajo", inactivas: "Desactivadas", auto: "Sin categoría" },
    sinElegir: ["Elige una categoría", "Verás su precio, sus piezas y sus entradas de mercancía."],
    lista({ categorias, automaticas }, { filtro, buscado, id }) {
        const ninguna = buscado && "Ninguna categoría coincide con esa búsqueda.";
        if (filtro === "auto") {
            const sueltas = automaticas.filter(({ nombre }) => sinAcentos(nombre).includes(buscado));
            return listaAdm(
                sueltas,
                ["precio"],
                filaSinCategoria,
                (automaticas.length > 0 && ninguna) || "Todo lo vendido tiene su categoría.",
            );
        }
        const lista = categorias
            .filter(({ activa, bajo }) => (filtro === "inactivas" ? !activa : activa && (filtro !== "bajo" || bajo)))
            .filter(
                ({ nombre, letra, codigo }) =>
                    sinAcentos(nombre).includes(buscado) || letra === buscado || sinAcentos(codigo).includes(buscado),
            );
        const siNoHay =
            ninguna || (filtro === "bajo" ? "Ninguna categoría tiene stock bajo." : "No hay categorías en esta lista.");
        return listaAdm(lista, ["categoría"], (categoria) => filaDeCategoria(categoria, id), siNoHay);
    },
    detalle({ categorias }, id, { entradas }) {
        const categoria = categorias.find((otra) => otra.id === id);
        return categoria
            ? fichaDeCategoria(categoria, categorias, entradas)
            : vacio("Esta categoría ya no está disponible.");
    },
};

/** @param {AdminCategory} categoria @param {number} elegida */
function filaDeCategoria({ id, nombre, letra, existencia, precio, activa, bajo }, elegida) {
    return fila({
        ...enlaceAdm("inventario", id, elegida),
        titulo: [nombre, letra && html` <kbd>${letra}</kbd>`],
        esquina: html`<b>${existencia} pzas</b>`,
        detalle: pesos(precio),
        chips: activa ? bajo && chip("Stock bajo", "rojo", "!") : chip("Desactivada"),
    });
}

/** @param {AdminCategories["automaticas"][0]} suelta */
function filaSinCategoria(suelta) {
    return fila({
        llave: suelta.id,
        titulo: suelta.nombre,
        esquina: html`<b>${pesos(suelta.precio)}</b>`,
        detalle: `${contar(suelta.piezas, "pieza vendida", "piezas vendidas")} · ${pesos(suelta.importe)}`,
        abajo: boton("Pasar al inventario", () => hojaPromover(suelta)),
    });
}

/** @param {AdminCategory} categoria @param {AdminCategory[]} categorias @param {StockEntry[]} entradas its own */
function fichaDeCategoria(categoria, categorias, entradas) {
    const { nombre, activa, existencia, bajo, codigo } = categoria;
    return [
        tarjeta(
            nombre,
            [
                nota(activa ? "En venta en Cobrar" : "Desactivada: no aparece en Cobrar"),
                cifras(
                    ["Precio", pesos(categoria.precio)],
                    ["Piezas", existencia, bajo && "rojo"],
                    ["Mínimo", categoria.minimo || "Sin mínimo"],
                    ["Letra", categoria.letra || "—"],
                ),
                codigo && nota(`Código de barras: ${codigo}`),
                bajo && aviso("ambar", `Quedan ${existencia} piezas, igual o menos que el mínimo.`),
                botones(
                    boton("Registrar entrada de mercancía", () => hojaEntrada(categoria), { clase: "primario" }),
                    activa && boton("Ajustar piezas", () => abrirHoja(accionInventario(categoria))),
                    boton(activa ? "Desactivar" : "Volver a poner en venta", () => hojaActivarCategoria(categoria)),
                    boton("Borrar categoría", () => hojaBorrarCategoria(categoria), { clase: "peligro" }),
                ),
            ],
            boton("Editar", () => hojaEditarCategoria(categoria, categorias)),
        ),
        tarjeta(
            "Entradas recientes",
            renglones(entradas, renglonDeEntrada, "No hay entradas recientes de esta categoría."),
        ),
    ];
}

/** @param {StockEntry} entrada */
function renglonDeEntrada(entrada) {
    return renglon({
        titulo: conPuntos(`+${contar(entrada.piezas, "pieza")}`, entrada.costo > 0 && `${pesos(entrada.costo)} c/u`),
        detalle: conPuntos(
            entrada.lote && `Lote o paca: ${entrada.lote}`,
            fechaCorta(entrada.fecha),
            entrada.quien,
            entrada.nota,
        ),
    });
}
