// The recycle bin, and the complete deletion of a ticket or a layaway, which leads there.

rutaDeAdmin(/^#\/adm\/papelera$/, vistaPapeleraAdm);

function vistaPapeleraAdm() {
    /** @param {{papelera: TrashRow[]}} datos @param {Vista} vista */
    function dibujar({ papelera }, vista) {
        const nada = vacio("La papelera está vacía", "Aquí aparece lo que se borre.");
        return [
            nota("Lo que se borra en la caja o en la app queda aquí y se puede recuperar."),
            porPartes(vista, papelera, (parte) =>
                filas(parte, (borrada) => filaDePapelera(borrada, papelera.length), nada),
            ),
        ];
    }
    vistaDeLectura("Papelera", "ver_papelera", dibujar, 300, (cuantos) => ({ cuantos }));
}

/** @param {TrashRow} borrada @param {number} cuantos among how many it lies */
function filaDePapelera(borrada, cuantos) {
    const { id, que, fecha, quien, recuperado, recupero, nota: apunte } = borrada;
    return fila({
        llave: id,
        titulo: que,
        detalle: `Borrado el ${fechaCorta(fecha)} por ${quien || "—"}`,
        chips: recuperado
            ? chip("Recuperado", "verde", "✓")
            : boton("Recuperar", () => hojaRecuperar(borrada, cuantos)),
        abajo: recuperado && nota(conPuntos(`Recuperado el ${fechaCorta(recuperado)} por ${recupero || "—"}`, apunte)),
    });
}

/** @param {TrashRow} elegida @param {number} cuantos */
function hojaRecuperar(elegida, cuantos) {
    const releer = async () =>
        (await admLeer("ver_papelera", { cuantos: cuantos + 100 })).papelera.find(
            (/** @type {TrashRow} */ otra) => otra.id === elegida.id && !otra.recuperado,
        );
    hojaSobre(elegida, releer, ({ id, que }) =>
        sinDatos({
            titulo: "Recuperar",
            explicacion: [que, "Vuelve a quedar como estaba antes de borrarse."],
            resumen: `Se recupera: ${que}`,
            motivo: "opcional",
            guardar: (motivo) => admOp("papelera_recuperar", { id }, motivo),
        }),
    );
}

/**
 * @template T
 * @param {T} elegido @param {(elegido: T) => Promise<T>} releer
 * @param {{operacion: string, id: number, nombre: string, breve: string, cual: (cosa: T) => string, largo: string, ir: string}} partes
 */
function seccionDeBorrado(elegido, releer, { operacion, id, nombre, breve, cual, largo, ir }) {
    const titulo = "Borrar por completo";
    const borrar = () =>
        hojaSobre(elegido, releer, (cosa) =>
            borrado({
                titulo,
                operacion,
                id,
                que: `por completo el ${nombre}`,
                explicacion: [
                    cual(cosa),
                    largo,
                    "Para cancelar una venta normal usa «Cancelar ticket». Esto es para registros hechos por error.",
                    "Queda en la papelera de la caja.",
                ],
                ir,
            }),
        );
    return tarjeta(titulo, [nota(breve), botones(boton(`Borrar ${nombre}`, borrar, { clase: "peligro" }))]);
}

ganchos.bajoTicket.push((ticket) => {
    const { id } = ticket.venta;
    return seccionDeBorrado(ticket, releerTicket, {
        operacion: "ticket_borrar",
        id,
        nombre: `ticket ${id}`,
        breve: "Para registros hechos por error. Se borran sus piezas y movimientos de dinero, y queda en la papelera.",
        cual: ({ venta }) =>
            conPuntos(`${venta.fecha}, ${venta.hora}`, venta.total_texto, venta.cajero, venta.estado_texto),
        largo: `Se borran las piezas del ticket ${id}, sus movimientos de dinero y su pago inicial si fue a crédito. Si la venta seguía vigente, las piezas regresan al inventario.`,
        ir: "#/inicio",
    });
});

ganchos.bajoApartado.push((detalle) => {
    const { id } = detalle.apartado;
    return seccionDeBorrado(detalle, releerApartado, {
        operacion: "apartado_borrar",
        id,
        nombre: `apartado A-${id}`,
        breve: "Para registros hechos por error. Se borran el anticipo, los abonos y la entrega, y queda en la papelera.",
        cual: ({ apartado }) =>
            conPuntos(
                apartado.cliente,
                `total ${apartado.total_texto}`,
                `abonado ${apartado.abonado_texto}`,
                apartado.estado_texto,
            ),
        largo: `Se borran las piezas del apartado A-${id}, su anticipo, sus abonos, su devolución y su ticket de entrega. Si seguía activo, las piezas regresan al inventario.`,
        ir: "#/apartados",
    });
});
