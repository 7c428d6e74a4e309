// The stock, what is running out first.

function vistaInventario() {
    let buscado = "";
    vistaViva({
        activo: "mas",
        titulo: "Inventario",
        ruta: "/api/inventario",
        cabeza: (vista) => [
            botonVolver(),
            buscador("Buscar producto", buscado, (texto) => (buscado = texto), vista.redibujar),
        ],
        dibujar: (/** @type {InventoryRow[]} */ productos) => htmlInventario(productos, sinAcentos(buscado.trim())),
    });
}

/** @param {InventoryRow[]} productos @param {string} buscado */
function htmlInventario(productos, buscado) {
    const bajos = productos.filter((producto) => producto.bajo).length;
    const lista = productos
        .filter(({ nombre, codigo }) => sinAcentos(nombre).includes(buscado) || sinAcentos(codigo).includes(buscado))
        .sort((a, b) => Number(b.bajo) - Number(a.bajo) || a.existencia - b.existencia);
    return [
        bajos > 0 && aviso("ambar", `${contar(bajos, "producto")} con stock bajo. Van primero.`),
        filas(lista, filaProducto, vacio("No hay productos con ese nombre.")),
        nota(
            `Stock bajo: cuando quedan igual o menos piezas que el mínimo de la caja (o ${estado.yo?.stock_bajo ?? 3} si no tiene mínimo).`,
        ),
    ];
}

/** @param {InventoryRow} producto */
function filaProducto(producto) {
    return fila({
        llave: producto.id,
        titulo: producto.nombre,
        esquina: producto.precio_texto,
        importe: `${producto.existencia} pzas`,
        detalle: conPuntos(producto.minimo > 0 ? `Mínimo ${producto.minimo}` : "Sin mínimo", producto.codigo),
        chips: producto.bajo ? chip("Stock bajo", "rojo", "!") : chip("Suficiente", "verde", "✓"),
        abajo: boton("Ajustar cantidad", () => abrirHoja(accionInventario(producto))),
    });
}
