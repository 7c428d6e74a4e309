// Bales of clothing, and what is owed for them.

/** @param {AdminPayroll} pagos */
function pestañaPacas(pagos) {
    const mes = nombreDelMes(pagos.mes);
    return [
        botones(boton("Registrar paca", () => hojaPaca(pagos), { clase: "primario" })),
        tarjetas(
            pagos.pacas_debe.length > 0 &&
                tarjeta(
                    "Se le debe al proveedor",
                    pagos.pacas_debe.map((paca) => renglonDePacaDebida(paca, pagos)),
                ),
            tarjeta(`Pacas de ${mes}`, renglones(pagos.pacas_mes, renglonDePaca, `No hay pacas en ${mes}.`)),
        ),
    ];
}

/** @param {Pack} paca */
function nombreDePaca({ proveedor, dia }) {
    return `${proveedor || "Sin proveedor"} · ${diaYMes(dia)}`;
}

/** @param {Pack} paca @param {AdminPayroll} pagos */
function renglonDePacaDebida(paca, pagos) {
    return renglon({
        llave: paca.id,
        titulo: nombreDePaca(paca),
        detalle: conPuntos(`Total ${pesos(paca.total)}`, paca.piezas > 0 && contar(paca.piezas, "pieza"), paca.nota),
        valor: pesos(paca.debe),
        tono: "rojo",
        accion: boton("Abonar", () => hojaAbonoDePaca(paca, pagos)),
    });
}

/** @param {Pack} elegida */
function hojaBorrarPaca(elegida) {
    const releer = async () => (await leerPagos()).pacas_mes.find(({ id }) => id === elegida.id);
    hojaSobre(elegida, releer, (paca) =>
        borrado({
            titulo: "Borrar paca",
            operacion: "paca_borrar",
            id: paca.id,
            que: `la paca de ${pesos(paca.total)} del ${diaYMes(paca.dia)}`,
            explicacion: [
                conPuntos(nombreDePaca(paca), pesos(paca.total), paca.debe > 0 && `se deben ${pesos(paca.debe)}`),
                "Queda en la papelera de la caja.",
            ],
        }),
    );
}

/** @param {Pack} paca */
function renglonDePaca(paca) {
    return renglon({
        llave: paca.id,
        titulo: nombreDePaca(paca),
        detalle: conPuntos(
            origenCorto(paca.origen_texto),
            paca.piezas > 0 && contar(paca.piezas, "pieza"),
            paca.debe > 0 && `se deben ${pesos(paca.debe)}`,
            paca.nota,
            paca.quien,
        ),
        valor: pesos(paca.total),
        accion: boton("Borrar", () => hojaBorrarPaca(paca), { clase: "peligro" }),
    });
}

/** @param {AdminPayroll} pagos */
function hojaPaca(pagos) {
    /** @param {Valores} valores */
    const leer = (valores) => ({
        ...valores,
        total: aCentavos(valores.total),
        pagado: aCentavos(valores.pagado || valores.total),
        piezas: aEntero(valores.piezas || "0"),
    });
    hojaAdmin({
        titulo: "Registrar paca",
        confirmar: "Registrar paca",
        campos: [
            dosCampos(campoFecha("dia", "Día", pagos.hoy), campoEntero("piezas", "Piezas (opcional)")),
            dosCampos(campoMonto("total", "Precio total"), campoMonto("pagado", "Pagado hoy (vacío = todo)")),
            campo("proveedor", "Proveedor", { maximo: 60 }),
            campoOrigen("De dónde sale lo pagado", "cuenta"),
            campo("nota", "Nota (opcional)", { maximo: 120 }),
        ],
        revisar(valores) {
            const { total, pagado, piezas } = leer(valores);
            exigir(total > 0, "Escribe el precio total de la paca.");
            exigir(pagado >= 0, "Revisa las cantidades: escríbelas como 1500.00.");
            exigir(pagado <= total, "Lo pagado no puede ser mayor al precio de la paca.");
            exigir(piezas >= 0, "Escribe las piezas con números, o déjalo vacío.");
            exigir(valores.dia, "Elige el día.");
            return [
                html`Paca de <b>${pesos(total)}</b> del ${conPuntos(diaYMes(valores.dia), valores.proveedor, piezas > 0 && contar(piezas, "pieza"))}`,
                pagado < total
                    ? `Hoy se pagan ${pesos(pagado)} y se le quedan debiendo ${pesos(total - pagado)}.`
                    : "Se paga completa hoy.",
                pagado > 0 && revisarOrigen(valores.origen, pagos),
            ];
        },
        deLaCaja: (valores) => (valores.origen === "caja" ? leer(valores).pagado : 0),
        guardar: (valores) => admOp("paca_agregar", leer(valores)),
    });
}

/** @param {Pack} elegida @param {AdminPayroll} pagos */
function hojaAbonoDePaca(elegida, pagos) {
    const releer = async () => (await leerPagos()).pacas_debe.find(({ id }) => id === elegida.id);
    hojaSobre(elegida, releer, ({ id, proveedor, debe }) => ({
        titulo: `Abono a ${proveedor || "proveedor"}`,
        confirmar: "Registrar abono",
        campos: [
            html`<p>Se le deben <b>${pesos(debe)}</b>.</p>`,
            campoMonto("monto", "Monto del abono", debe),
            campoOrigen("De dónde sale el dinero", "cuenta"),
        ],
        revisar(valores) {
            const monto = aCentavos(valores.monto);
            exigir(monto > 0, "Escribe cuánto se abona.");
            exigir(monto <= debe, `El abono es mayor a lo que se debe (${pesos(debe)}).`);
            return [
                html`Se abonan <b>${pesos(monto)}</b>.`,
                monto < debe ? `Se le quedan debiendo ${pesos(debe - monto)}.` : "La paca queda pagada.",
                revisarOrigen(valores.origen, pagos),
            ];
        },
        deLaCaja: ({ monto, origen }) => (origen === "caja" ? aCentavos(monto) : 0),
        guardar: ({ monto, origen }) => admOp("paca_abonar", { id, monto: aCentavos(monto), origen }),
    }));
}
