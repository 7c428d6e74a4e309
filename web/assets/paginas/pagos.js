// What the month really left, to be read only.

function vistaPagos() {
    estado.pagosMes ||= diaLocal().slice(0, 7);
    vistaViva({
        activo: "mas",
        titulo: "Pagos",
        ruta: async (auto) => {
            const mes = estado.pagosMes;
            return { mes, .../** @type {PayrollPage} */ (await api(`/api/pagos?mes=${mes}`, { auto })) };
        },
        alCambiar: "nada",
        cabeza: (vista) => [
            botonVolver(),
            selectorDeMes(nombreDelMes(estado.pagosMes), (pasos) => {
                estado.pagosMes = moverMes(estado.pagosMes, pasos);
                vista.recargar();
            }),
        ],
        dibujar: (datos) => (datos.mes === estado.pagosMes ? htmlPagos(datos) : esqueleto()),
    });
}

/** @param {PayrollPage} mes */
function htmlPagos(mes) {
    const menos = (/** @type {string} */ etiqueta, /** @type {number} */ centavos) =>
        par(etiqueta, `− ${pesos(centavos)}`);
    const pendientes = mes.pendientes.map(({ nombre, dia, total, atrasado }) =>
        par(
            `${atrasado ? "⚠ Falta pagarle a" : "Toca pagarle a"} ${nombre} (${diaYMes(dia)})`,
            pesos(total),
            atrasado && "rojo",
        ),
    );
    return [
        tarjetas(
            pendientes.length > 0 &&
                tarjeta("Pendientes", [...pendientes, nota("Los pagos se registran en la caja, en Pagos.")]),
            tarjeta("Lo que de verdad quedó", [
                par("Vendido en el mes", pesos(mes.vendido)),
                menos(`Pacas (${mes.pacas_n})`, mes.pacas),
                menos("Sueldos pagados", mes.sueldos),
                menos("IMSS aprox.", mes.imss),
                menos("Impuesto sobre nómina (4 %)", mes.isn),
                menos("IVA aprox.", mes.iva),
                mes.isr === null
                    ? par(`ISR (${mes.regimen})`, "lo calcula su contador")
                    : menos(`ISR aprox. (${mes.regimen} ${porcentaje(mes.tasa_isr_milesimas)})`, mes.isr),
                html`<div class="totales">${par("Quedó (aprox.)", pesos(mes.queda), mes.queda < 0 ? "total rojo" : "total verde")}</div>`,
            ]),
            tarjeta("Para tener en cuenta", [
                par("Cobrado con tarjeta y transferencia", pesos(mes.tarjeta_transferencia)),
                par("Apartar al mes para aguinaldo y prima vacacional", pesos(mes.apartar)),
                ...mes.empleadas.map((persona) =>
                    horasExtraDeLaSemana(`${persona.nombre}: horas extra esta semana`, persona),
                ),
            ]),
        ),
        nota("Impuestos e IMSS son aproximados: lo oficial lo confirma su contador."),
    ];
}

/** @param {string} etiqueta @param {{extra_semana: number, tope: number}} persona */
function horasExtraDeLaSemana(etiqueta, { extra_semana: minutos, tope }) {
    return par(
        etiqueta,
        `${duracion(minutos)} de ${duracion(tope)}`,
        minutos > tope ? "rojo" : minutos * 10 >= tope * 7 && "ambar",
    );
}
