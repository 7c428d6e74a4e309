// The customers with their wallets, and what one of them has bought.

function vistaClientes() {
    vistaViva({
        activo: "mas",
        titulo: "Clientes y monedero",
        porVez: 300,
        ruta: (auto, cuantos) =>
            api(`/api/clientes?${new URLSearchParams({ q: estado.clBuscar, cuantos: String(cuantos) })}`, { auto }),
        cabeza: (vista) => [
            botonVolver(),
            buscador(
                "Buscar por nombre o teléfono",
                estado.clBuscar,
                (texto) => (estado.clBuscar = texto),
                vista.recargar,
                350,
            ),
        ],
        dibujar: htmlClientes,
    });
}

/** @param {CustomersWalletPage} pagina @param {Vista} vista */
function htmlClientes({ lista, total, con_monedero, regla }, vista) {
    const nadie = vacio(
        "No hay clientes aquí",
        estado.clBuscar.trim() ? "Prueba con otra búsqueda." : "Se registran en la caja con su teléfono.",
    );
    const filaDeMonedero = (/** @type {CustomersWalletPage["lista"][0]} */ cliente) =>
        fila({
            llave: cliente.id,
            enlace: `#/cliente/${cliente.id}`,
            titulo: cliente.nombre,
            esquina: cliente.telefono,
            importe: cliente.monedero_texto,
            detalle: `Compró ${cliente.comprado_texto}`,
            chips: chip(contar(cliente.compras, "ticket")),
        });
    return [
        aviso(
            "info",
            conPuntos(contar(total, "cliente"), `${con_monedero} con monedero`, regla || "el monedero está apagado"),
        ),
        nota("El número grande es su monedero. Para corregirlo, hazlo en la caja (Clientes)."),
        porPartes(vista, lista, (parte) => filas(parte, filaDeMonedero, nadie), losPrimeros(vista.cuantos)),
    ];
}

/** @param {string} id */
function vistaCliente(id) {
    vistaViva({
        activo: "mas",
        titulo: "Cliente",
        porVez: 100,
        ruta: (auto, cuantos) => api(`/api/cliente/${id}?cuantos=${cuantos}`, { auto }),
        cabeza: botonVolver,
        dibujar: htmlCliente,
    });
}

/** @param {CustomerWalletDetail} cliente @param {Vista} vista */
function htmlCliente(cliente, vista) {
    return [
        tarjeta(cliente.nombre, [
            cliente.telefono && nota(cliente.telefono),
            cifras(["Monedero", cliente.monedero_texto, "violeta"], ["Ha comprado", cliente.comprado_texto]),
            cliente.falta && nota(cliente.falta),
        ]),
        tarjetas(
            tarjeta(
                "Compras",
                porPartes(vista, cliente.compras, (parte) =>
                    renglones(parte, renglonDeCompra, "Todavía no tiene compras registradas."),
                ),
            ),
            tarjeta(
                "Movimientos del monedero",
                porPartes(vista, cliente.movimientos, (parte) =>
                    renglones(parte, renglonDelMonedero, "Todavía no gana ni usa monedero."),
                ),
            ),
        ),
    ];
}

/** @param {CustomerWalletDetail["compras"][0]} compra */
function renglonDeCompra({ id, fecha, tipo, total_texto, monedero_texto, cancelada }) {
    return renglon({
        enlace: `#/ticket/${id}`,
        titulo: `Ticket ${id}`,
        detalle: conPuntos(
            fecha,
            tipo,
            monedero_texto && `usó ${monedero_texto} de monedero`,
            cancelada && "cancelado",
        ),
        valor: total_texto,
    });
}

/** @param {CustomerWalletDetail["movimientos"][0]} movimiento */
function renglonDelMonedero({ que, fecha, cantidad_texto, suma }) {
    return renglon({ titulo: que, detalle: fecha, valor: cantidad_texto, tono: suma ? "verde" : "rojo" });
}
