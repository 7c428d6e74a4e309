// Who worked each day.

/** @param {AdminPayroll} pagos */
function pestañaAsistencia(pagos) {
    const sinAnotar = pagos.asistencia_falta.map((dia) =>
        boton(`Anotar el ${diaYMes(dia)}`, () => hojaAsistencia(dia, pagos)),
    );
    return tarjetas(
        tarjeta("Quién trabajó", [
            nota("Anota quién vino cada día. A quien se le paga por día, puedes pagarle aquí mismo."),
            botones(
                boton("Anotar hoy", () => hojaAsistencia(pagos.hoy, pagos), { clase: "primario" }),
                boton("Otro día", () => hojaOtroDia(pagos)),
            ),
        ]),
        sinAnotar.length > 0 && tarjeta("Días con corte sin anotar", botones(...sinAnotar)),
    );
}

/** @param {AdminPayroll} pagos */
function hojaOtroDia(pagos) {
    hojaAdmin({
        titulo: "Anotar otro día",
        confirmar: "Continuar",
        campos: campoFecha("dia", "Día", diaLocal(1)),
        revisar({ dia }) {
            exigir(dia, "Elige el día.");
            exigir(dia <= pagos.hoy, "No puedes anotar días que no han pasado.");
            return [`Vas a anotar quién trabajó el ${diaYMes(dia)}.`];
        },
        hecho: (_, { dia }) => ({ despues: () => hojaAsistencia(dia, pagos) }),
    });
}

/** @param {string} dia @param {AdminPayroll} pagos */
async function hojaAsistencia(dia, pagos) {
    const vigente = vigencia();
    /** @returns {Promise<AttendanceRow[]>} */
    const leer = async () => (await admLeer("ver_asistencia", { dia })).filas;
    const personas = await leer().catch(avisarFalla);
    if (!personas || !vigente()) return;
    if (!personas.length)
        return avisar("info", "No hay personal para anotar. Pon el sueldo de cada persona en la pestaña Personal.");
    hojaSobre(personas, leer, (anotadas) => asistenciaDelDia(dia, anotadas, pagos));
}

/** @param {string} dia @param {AttendanceRow[]} personas @param {AdminPayroll} pagos @returns {Hoja} */
function asistenciaDelDia(dia, personas, pagos) {
    /** @param {Valores} valores */
    const leer = (valores) =>
        personas.map(({ usuario, debe }) => {
            const trabajo = valores[`trabajo${usuario}`];
            return { usuario, trabajo, pago: trabajo && valores[`pagar${usuario}`] ? debe : null };
        });
    return {
        titulo: `Quién trabajó el ${diaYMes(dia)}`,
        confirmar: "Guardar asistencia",
        campos: [
            ...personas.map(casillasDeAsistencia),
            personas.some(sePuedePagar) && campoOrigen("Si pagas hoy, de dónde sale el dinero", "caja"),
        ],
        revisar(valores) {
            const marcas = leer(valores);
            const lineas = marcas.map(
                ({ trabajo, pago }, i) =>
                    html`<b>${personas[i].nombre}</b>: ${trabajo ? "trabajó" : "no trabajó"}${pago && ` y se le pagan ${pesos(pago)}`}.`,
            );
            return [...lineas, marcas.some(({ pago }) => pago) && revisarOrigen(valores.origen, pagos)];
        },
        deLaCaja: (valores) =>
            valores.origen === "caja" ? leer(valores).reduce((suma, { pago }) => suma + (pago ?? 0), 0) : 0,
        guardar: (valores) =>
            admOp("asistencia_guardar", { dia, origen: valores.origen ?? "caja", filas: leer(valores) }),
    };
}

/** @param {AttendanceRow} persona */
function sePuedePagar({ diaria, pagado, debe }) {
    return diaria && !pagado && debe > 0;
}

/** @param {AttendanceRow} persona */
function casillasDeAsistencia(persona) {
    return html`
        <div class="opciones" role="group" aria-label="${persona.nombre}">
            ${casilla(`trabajo${persona.usuario}`, persona.nombre, persona.trabajo)}
            ${sePuedePagar(persona) && casilla(`pagar${persona.usuario}`, `Pagarle hoy ${pesos(persona.debe)}`)}
            ${persona.pagado && chip("Pagado", "verde", "✓")}
        </div>`;
}
