// The recycle bin, and the complete deletion of a ticket or a layaway, which leads there.

rutaDeAdmin(/^#\/adm\/papelera$/, vistaPapeleraAdm);

function vistaPapeleraAdm() {
    vistaDeLectura("Papelera", "ver_papelera", (/** @type {{papelera: TrashRow[]}} */ { papelera }) => [
        nota("Lo que se borra en la caja o en la app queda aquí y se puede recuperar."),
        filas(papelera, filaDePapelera, vacio("La papelera está vacía", "Aquí aparece lo que se borre.")),
    ]);
}

/** @param {TrashRow} borrado */
function filaDePapelera({ id, que, fecha, quien, recuperado, recupero, nota: apunte }) {
    const recuperar = () =>
        hojaSinDatos({
            titulo: "Recuperar",
            explicacion: [que, "Vuelve a quedar como estaba antes de borrarse."],
            resumen: `Se recupera: ${que}`,
            motivo: "opcional",
            guardar: (motivo) => admOp("papelera_recuperar", { id }, motivo),
        });
    return fila({
        llave: id,
        titulo: que,
        detalle: `Borrado el ${fechaCorta(fecha)} por ${quien || "—"}`,
        chips: recuperado ? chip("Recuperado", "verde", "✓") : boton("Recuperar", recuperar),
        abajo: recuperado && nota(conPuntos(`Recuperado el ${fechaCorta(recuperado)} por ${recupero || "—"}`, apunte)),
    });
}

/** @param {{operacion: string, id: number, nombre: string, breve: string, largo: string, ir: string}} borrado */
function seccionDeBorrado({ operacion, id, nombre, breve, largo, ir }) {
    const titulo = "Borrar por completo";
    const explicacion = [
        largo,
        "Para cancelar una venta normal usa «Cancelar ticket». Esto es para registros hechos por error.",
        "Queda en la papelera de la caja.",
    ];
    const borrar = () => hojaDeBorrar({ titulo, operacion, id, que: `por completo el ${nombre}`, explicacion, ir });
    return tarjeta(titulo, [nota(breve), botones(boton(`Borrar ${nombre}`, borrar, { clase: "peligro" }))]);
}

ganchos.bajoTicket.push((id) =>
    seccionDeBorrado({
        operacion: "ticket_borrar",
        id,
        nombre: `ticket ${id}`,
        breve: "Para registros hechos por error. Se borran sus piezas y movimientos de dinero, y queda en la papelera.",
        largo: `Se borran las piezas del ticket ${id}, sus movimientos de dinero y su pago inicial si fue a crédito. Si la venta seguía vigente, las piezas regresan al inventario.`,
        ir: "#/inicio",
    }),
);

ganchos.bajoApartado.push((id) =>
    seccionDeBorrado({
        operacion: "apartado_borrar",
        id,
        nombre: `apartado A-${id}`,
        breve: "Para registros hechos por error. Se borran el anticipo, los abonos y la entrega, y queda en la papelera.",
        largo: `Se borran las piezas del apartado A-${id}, su anticipo, sus abonos, su devolución y su ticket de entrega. Si seguía activo, las piezas regresan al inventario.`,
        ir: "#/apartados",
    }),
);
