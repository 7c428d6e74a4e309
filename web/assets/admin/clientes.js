// Customers: the list and one customer's file.

const CLIENTES_POR_VEZ = 300;

/** @type {Seccion<AdminCustomers>} */
const SECCION_CLIENTES = {
    ruta: "clientes",
    titulo: "Clientes",
    operacion: "ver_clientes",
    pregunta: ({ buscado, filtro, partes }) => ({
        buscar: buscado,
        solo_deuda: filtro === "deuda",
        solo_monedero: filtro === "monedero",
        cuantos: partes * CLIENTES_POR_VEZ,
    }),
    leerUno: (id) => siExiste(admLeer("ver_cliente", { id })),
    alCambiar: "sin-hoja",
    nuevo: ["Nuevo cliente", hojaNuevoCliente],
    buscar: "Buscar por nombre o teléfono",
    filtros: { todos: "Todos", deuda: "Con deuda", monedero: "Con monedero" },
    sinElegir: ["Elige un cliente", "Verás su crédito, su monedero y lo que puedes hacer con su cuenta."],
    lista({ clientes, total }, { buscado, id, verMas }) {
        const nadie = buscado ? "Nadie coincide con esa búsqueda." : "No hay clientes en esta lista.";
        return [
            ...listaAdm(clientes, ["cliente"], (cliente) => filaDeCliente(cliente, id), nadie, total),
            clientes.length < total && finDeLaParte(losPrimeros(clientes.length), verMas),
        ];
    },
    detalle: (datos, id, cliente) =>
        cliente?.id === id ? fichaDeCliente(cliente, datos) : vacio("Este cliente ya no está disponible."),
};

/** @param {AdminCustomers["clientes"][0]} cliente @param {number} elegido */
function filaDeCliente({ id, nombre, telefono, saldo, monedero, apartados }, elegido) {
    return fila({
        ...enlaceAdm("clientes", id, elegido),
        titulo: nombre,
        esquina: saldo > 0 && html`<b class="rojo">${pesos(saldo)}</b>`,
        detalle: telefono || "Sin teléfono",
        chips: [
            saldo > 0 && chip("Debe", "rojo"),
            monedero > 0 && chip(`Monedero ${pesos(monedero)}`, "verde"),
            apartados > 0 && chip(contar(apartados, "apartado"), "violeta"),
        ],
    });
}

/** @param {AdminCustomer} cliente @param {AdminCustomers} todos */
function fichaDeCliente(cliente, todos) {
    const { saldo, limite, mismo_telefono: repetidos } = cliente;
    const nombres = repetidos.map(({ nombre }) => nombre).join(", ");
    const monedero = cliente.movimientos_monedero.filter(({ monto }) => monto !== 0);
    return [
        tarjeta(
            cliente.nombre,
            [
                nota(conPuntos(cliente.telefono || "Sin teléfono", cliente.direccion)),
                repetidos.length > 0 &&
                    aviso(
                        "ambar",
                        `Hay ${plural(repetidos.length, "otro cliente", "otros clientes")} con el mismo teléfono: ${nombres}. Puedes unirlos en uno solo.`,
                    ),
                cifras(
                    ["Debe", pesos(saldo), saldo > 0 && "rojo"],
                    ["Límite de crédito", limite ? pesos(limite) : "Sin límite"],
                    limite > 0 && ["Disponible", pesos(Math.max(0, limite - saldo))],
                    (todos.monedero_activo || cliente.monedero !== 0) && ["Monedero", pesos(cliente.monedero)],
                    ["Ha pagado en compras", pesos(cliente.compras)],
                ),
                saldo > 0 && cliente.debe_desde && nota(`Debe desde el ${fechaCorta(cliente.debe_desde)}`),
                cliente.notas && html`<p class="parrafo">${cliente.notas}</p>`,
                botones(
                    saldo > 0 && boton("Registrar abono", () => hojaAbonoDeCredito(cliente), { clase: "primario" }),
                    boton("Cambiar límite de crédito", () => hojaLimite(cliente)),
                    boton("Ajustar monedero", () => hojaMonedero(cliente)),
                    boton("Unir con otro cliente", () => hojaUnir(cliente)),
                    html`<a class="boton" href="#/cliente/${cliente.id}">Ver sus compras</a>`,
                    boton("Desactivar cliente", () => hojaDesactivarCliente(cliente), { clase: "peligro" }),
                ),
            ],
            boton("Editar datos", () => hojaEditarCliente(cliente)),
        ),
        tarjeta(
            "Crédito",
            html`${renglones(cliente.credito, renglonDeCredito, "Todavía no tiene compras a crédito.")}${finDeLaCuenta(cliente.credito)}`,
        ),
        tarjeta(
            "Monedero",
            html`${renglones(monedero, renglonDeMonedero, "Todavía no tiene movimientos de monedero.")}${finDeLaCuenta(cliente.movimientos_monedero)}`,
        ),
    ];
}

/** The till sends the newest hundred lines of each account. @param {unknown[]} lineas */
function finDeLaCuenta(lineas) {
    return lineas.length >= 100 && nota("Se muestran los 100 más recientes.");
}

/** @param {AdminCustomer["credito"][0]} linea */
function renglonDeCredito({ que, fecha, forma, quien, cargo, abono }) {
    return renglon({
        titulo: que,
        detalle: conPuntos(fechaCorta(fecha), forma, quien),
        valor: cargo > 0 ? `+${pesos(cargo)}` : pesos(-abono),
        tono: cargo <= 0 && "verde",
    });
}

/** @param {AdminCustomer["movimientos_monedero"][0]} movimiento */
function renglonDeMonedero({ tipo, fecha, quien, monto, nota: razon }) {
    return renglon({
        titulo: tipo,
        detalle: conPuntos(fechaCorta(fecha), quien, razon),
        valor: `${monto > 0 ? "+" : ""}${pesos(monto)}`,
        tono: monto > 0 && "verde",
    });
}
