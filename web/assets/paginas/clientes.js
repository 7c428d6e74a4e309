// The customers with their wallets, and what one of them has bought.

function vistaClientes() {
    vistaViva({
        activo: "mas",
        titulo: "Clientes y monedero",
        ruta: (auto) => api(`/api/clientes?${new URLSearchParams({ q: estado.clBuscar })}`, { auto }),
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

/** @param {CustomersWalletPage} pagina */
function htmlClientes({ lista, total, con_monedero, regla }) {
    const nadie = vacio(
        "No hay clientes aquí",
        estado.clBuscar.trim() ? "Prueba con otra búsqueda." : "Se registran en la caja con su teléfono.",
    );
    return [
        aviso(
            "info",
            conPuntos(contar(total, "cliente"), `${con_monedero} con monedero`, regla || "el monedero está apagado"),
        ),
        nota("El número grande es su monedero. Para corregirlo, hazlo en la caja (Clientes)."),
        filas(
            lista,
            (cliente) =>
                fila({
                    llave: cliente.id,
                    enlace: `#/cliente/${cliente.id}`,
                    titulo: cliente.nombre,
                    esquina: cliente.telefono,
                    importe: cliente.monedero_texto,
                    detalle: `Compró ${cliente.comprado_texto}`,
                    chips: chip(contar(cliente.compras, "ticket")),
                }),
            nadie,
        ),
    ];
}

/** @param {string} id */
function vistaCliente(id) {
    vistaViva({
        activo: "mas",
        titulo: "Cliente",
        ruta: `/api/cliente/${id}`,
        cabeza: botonVolver,
        dibujar: htmlCliente,
    });
}

/** @param {CustomerWalletDetail} cliente */
function htmlCliente(cliente) {
    const compras = renglones(
        cliente.compras,
        (compra) =>
            renglon({
                enlace: `#/ticket/${compra.id}`,
                titulo: `Ticket ${compra.id}`,
                detalle: conPuntos(
                    compra.fecha,
                    compra.tipo,
                    compra.monedero_texto && `usó ${compra.monedero_texto} de monedero`,
                    compra.cancelada && "cancelado",
                ),
                valor: compra.total_texto,
            }),
        "Todavía no tiene compras registradas.",
    );
    const movimientos = renglones(
        cliente.movimientos,
        ({ que, fecha, cantidad_texto, suma }) =>
            renglon({ titulo: que, detalle: fecha, valor: cantidad_texto, tono: suma ? "verde" : "rojo" }),
        "Todavía no gana ni usa monedero.",
    );
    return [
        tarjeta(cliente.nombre, [
            cliente.telefono && nota(cliente.telefono),
            cifras(["Monedero", cliente.monedero_texto, "violeta"], ["Ha comprado", cliente.comprado_texto]),
            cliente.falta && nota(cliente.falta),
        ]),
        tarjetas(tarjeta("Compras", compras), tarjeta("Movimientos del monedero", movimientos)),
    ];
}
