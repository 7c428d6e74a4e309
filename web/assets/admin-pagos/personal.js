// The staff: what each earns, paying them, and their overtime.

/** @type {Record<string, string>} */
const TIPOS_DE_PAGO = { sueldo: "Sueldo", aguinaldo: "Aguinaldo", vacaciones: "Vacaciones", otro: "Otro pago" };
/** @type {Record<string, string>} */
const FRECUENCIAS = { diaria: "Cada día", semanal: "Cada semana", quincenal: "Cada quincena" };
const DIAS_DE_PAGO = ["lunes", "martes", "miércoles", "jueves", "viernes", "sábado", "domingo"];

/** @typedef {{id: number, nombre: string}} Persona */

/** @param {AdminPayroll} pagos */
function pestañaPersonal(pagos) {
    const sinSueldo = pagos.sin_sueldo.map((persona) =>
        renglon({
            llave: persona.id,
            titulo: persona.nombre,
            detalle: persona.tipo,
            accion: boton("Poner sueldo", () => hojaSueldo(persona)),
        }),
    );
    return [
        !pagos.personal.length &&
            vacio(
                "Todavía no hay sueldos",
                "Pon el sueldo de cada persona para llevar sus pagos, horas extra y aguinaldo.",
            ),
        tarjetas(
            ...pagos.personal.map((persona) => tarjetaDePersona(persona, pagos)),
            sinSueldo.length > 0 && tarjeta("Sin sueldo configurado", sinSueldo),
        ),
    ];
}

/** @param {string} frecuencia @param {number} dia */
function cuandoCobra(frecuencia, dia) {
    const cuando =
        frecuencia === "semanal"
            ? ` (${DIAS_DE_PAGO[Math.min(dia, 6)]})`
            : frecuencia === "quincenal"
              ? " (15 y fin de mes)"
              : "";
    return FRECUENCIAS[frecuencia].toLowerCase() + cuando;
}

/** @param {{semanal: number, frecuencia: string, dia_pago: number, imss: boolean}} sueldo */
function textoDeSueldo({ semanal, frecuencia, dia_pago, imss }) {
    return `${pesos(semanal)} a la semana · ${cuandoCobra(frecuencia, dia_pago)} · ${imss ? "con IMSS" : "sin IMSS"}`;
}

/** @param {Employee} persona @param {AdminPayroll} pagos */
function tarjetaDePersona(persona, pagos) {
    const { deuda, proximo } = persona;
    /** @param {string} tipo */
    function pagar(tipo) {
        const releer = async () => {
            const ahora = (await leerPagos()).personal.find(({ id }) => id === persona.id);
            return ahora && proponerPago(tipo, ahora, pagos.hoy);
        };
        hojaPago(tipo, proponerPago(tipo, persona, pagos.hoy), releer, pagos);
    }
    const unidad = persona.frecuencia === "diaria" ? "día" : "pago";
    return tarjeta(
        persona.nombre,
        [
            nota(textoDeSueldo(persona)),
            persona.abajo_minimo &&
                aviso(
                    "error",
                    `Gana menos del salario mínimo (${pesos(persona.minimo_diario)} al día). Revisa su sueldo.`,
                ),
            deuda &&
                aviso(
                    "error",
                    `Se le debe ${pesos(deuda.total)} (${contar(deuda.periodos, unidad)} sin pagar desde el ${diaYMes(deuda.desde)}).`,
                ),
            horasExtraDeLaSemana("Horas extra esta semana", persona),
            par(`Próximo pago (${diaYMes(proximo.dia)})`, pesos(proximo.base + proximo.extra)),
            botones(
                boton("Pagar", () => pagar("sueldo"), { clase: "primario" }),
                boton("Horas extra", () => hojaHorasExtra(persona, pagos.hoy)),
                boton("Aguinaldo", () => pagar("aguinaldo")),
                boton("Vacaciones", () => pagar("vacaciones")),
                boton("Otro pago", () => pagar("otro")),
            ),
        ],
        boton("Sueldo", () => hojaSueldo(persona)),
    );
}

/** A payment that the till proposes. @typedef {Persona & Partial<PeriodPay> & {desde: string, hasta: string, nota?: string}} Pago */

/** @param {string} tipo @param {Employee} persona @param {string} hoy @returns {Pago} */
function proponerPago(tipo, { id, nombre, proximo, aguinaldo, vacaciones }, hoy) {
    const deHoy = { id, nombre, desde: hoy, hasta: hoy };
    if (tipo === "sueldo") return { ...deHoy, ...proximo };
    if (tipo === "aguinaldo") return { ...deHoy, ...aguinaldo, base: aguinaldo.monto };
    return tipo === "vacaciones" ? { ...deHoy, ...vacaciones, base: vacaciones.monto } : deHoy;
}

/** @param {string} tipo @param {Pago} propuesta @param {() => Promise<Pago | undefined>} releer @param {AdminPayroll} pagos */
function hojaPago(tipo, propuesta, releer, pagos) {
    hojaSobre(propuesta, releer, (ahora) => pagoDe(tipo, ahora, pagos));
}

/** @param {string} tipo @param {Pago} propuesta @param {AdminPayroll} pagos @returns {Hoja} */
function pagoDe(tipo, propuesta, pagos) {
    const { id: usuario, nombre, extra_min = 0 } = propuesta;
    /** @param {Valores} valores */
    function leer({ desde, hasta, origen, nota: apunte, ...montos }) {
        const [base, extra, otros, descuentos] = [montos.base, montos.extra, montos.otros, montos.descuentos].map(
            centavosOCero,
        );
        return {
            usuario,
            tipo,
            desde,
            hasta,
            base,
            extra_min,
            extra,
            otros,
            descuentos,
            origen,
            nota: apunte,
        };
    }
    /** @param {ReturnType<typeof leer>} pago */
    const totalDe = ({ base, extra, otros, descuentos }) => base + extra + otros - descuentos;
    return {
        titulo: `${TIPOS_DE_PAGO[tipo]} de ${nombre}`,
        confirmar: "Registrar pago",
        campos: [
            propuesta.nota && aviso("info", propuesta.nota),
            dosCampos(campoFecha("desde", "Desde", propuesta.desde), campoFecha("hasta", "Hasta", propuesta.hasta)),
            dosCampos(
                campoMonto("base", tipo === "sueldo" ? "Sueldo del periodo" : "Monto", propuesta.base),
                campoMonto(
                    "extra",
                    extra_min ? `Horas extra (${duracion(extra_min)})` : "Horas extra",
                    propuesta.extra ?? 0,
                ),
            ),
            dosCampos(campoMonto("otros", "Otros (bonos)", 0), campoMonto("descuentos", "Descuentos", 0)),
            campoOrigen("De dónde sale el dinero", pagos.turno_abierto ? "caja" : "bolsa"),
            campo("nota", "Nota (opcional)", { maximo: 120 }),
        ],
        revisar(valores) {
            const pago = leer(valores);
            const total = totalDe(pago);
            exigir(!Number.isNaN(total), "Revisa las cantidades: escríbelas como 1500.00.");
            exigir(pago.desde && pago.hasta, "Elige las fechas del periodo.");
            exigir(total > 0, "El total a pagar debe ser mayor a $0.");
            return {
                texto: [
                    html`Se paga <b>${pesos(total)}</b> a ${nombre}: ${TIPOS_DE_PAGO[tipo].toLowerCase()} del ${textoDePeriodo(pago)}.`,
                    revisarOrigen(pago.origen, pagos),
                ],
                avisos: [
                    propuesta.ya_pagado && "Ojo: ya hay un pago de sueldo registrado para ese periodo.",
                    propuesta.paso_tope &&
                        "Alguna semana pasó del tope de horas extra: la ley paga lo de más al triple.",
                ],
            };
        },
        deLaCaja: (valores) => (valores.origen === "caja" ? totalDe(leer(valores)) : 0),
        guardar: (valores) => admOp("pago_registrar", leer(valores)),
    };
}

/** @param {Persona} persona @param {string} hoy */
function hojaHorasExtra({ id: usuario, nombre }, hoy) {
    /** @type {number | null} */
    let sugerido = null;
    let ultimaConsulta = 0;
    let ley = "Calculando el pago de ley…";

    async function sugerir() {
        const formulario = document.getElementById("horas-extra")?.closest("form");
        if (!formulario) return;
        const consulta = ++ultimaConsulta;
        const { dia, minutos } = leerCampos(formulario);
        const legal = await admLeer("ver_extra_sugerido", { usuario, dia, minutos: Number(minutos) }).catch(() => null);
        if (consulta !== ultimaConsulta || !formulario.isConnected) return;
        ley = legal ? textoDeLey(legal, Number(minutos)) : "";
        pintarEn("pago-de-ley", ley);
        if (!legal) return;
        const { pago } = formulario;
        if (!pago.value || aCentavos(pago.value) === sugerido) pago.value = sinSigno(legal.pago);
        sugerido = legal.pago;
    }
    // At 0 the till works the legal amount out when it pays. Settled with the summary: a suggestion may come after it.
    let acordado = 0;
    /** @type {[number, string][]} */
    const duraciones = Array.from({ length: 24 }, (_, i) => [(i + 1) * 30, duracion((i + 1) * 30)]);
    hojaAdmin({
        titulo: `Horas extra de ${nombre}`,
        confirmar: "Guardar horas extra",
        campos: () => [
            html`<div id="horas-extra" ${al({ change: sugerir })}>${dosCampos(campoFecha("dia", "Día", hoy), campoLista("minutos", "Horas extra", duraciones, 60))}</div>`,
            campoMonto("pago", "Pago"),
            html`<p id="pago-de-ley" class="nota" aria-live="polite">${ley}</p>`,
            campo("nota", "Nota (opcional)", { maximo: 80 }),
        ],
        revisar(valores) {
            const pago = centavosOCero(valores.pago);
            acordado = pago === sugerido ? 0 : pago;
            exigir(acordado >= 0, "El pago no es válido.");
            exigir(valores.dia, "Elige el día.");
            return [
                html`<b>${duracion(Number(valores.minutos))}</b> de ${nombre} el ${diaYMes(valores.dia)}.`,
                acordado
                    ? `Pago acordado ${pesos(acordado)}.`
                    : `Pago según la ley${sugerido ? `: ${pesos(sugerido)}` : ""} (se recalcula al pagar).`,
            ];
        },
        guardar: (valores) =>
            admOp("extra_agregar", { usuario, ...valores, minutos: Number(valores.minutos), pago: acordado }),
    });
    sugerir();
}

/** @param {{pago: number, semana: number, tope: number}} legal @param {number} minutos */
function textoDeLey({ pago, semana, tope }, minutos) {
    const final = semana + minutos > tope ? "; con estas pasa del tope." : ".";
    return `Por ley: ${pesos(pago)} (doble; triple después de ${tope / 60} h a la semana). Esa semana lleva ${duracion(semana)}${final}`;
}

/** @param {Persona & Partial<Employee>} elegida */
function hojaSueldo(elegida) {
    const releer = async () => {
        const { personal, sin_sueldo } = await leerPagos();
        return [...personal, ...sin_sueldo].find(({ id }) => id === elegida.id);
    };
    hojaSobre(elegida, releer, sueldoDe);
}

/** @param {Persona & Partial<Employee>} persona @returns {Hoja} */
function sueldoDe({
    id,
    nombre,
    semanal = 0,
    horas = 46,
    frecuencia = "semanal",
    dia_pago = 4,
    imss = false,
    inicio = "",
}) {
    /** @param {Valores} valores */
    const leer = (valores) => ({
        usuario: id,
        semanal: aCentavos(valores.semanal),
        horas: aEntero(valores.horas),
        frecuencia: valores.frecuencia,
        dia_pago: Number(valores.dia_pago),
        imss: valores.imss,
        inicio: valores.inicio,
    });
    return {
        titulo: `Sueldo de ${nombre}`,
        confirmar: "Guardar sueldo",
        campos: [
            dosCampos(
                campoMonto("semanal", "Sueldo a la semana", semanal),
                campoEntero("horas", "Horas a la semana", horas),
            ),
            campoOpciones("frecuencia", "Se le paga", FRECUENCIAS, frecuencia),
            campoLista("dia_pago", "Día de pago (si es semanal)", [...DIAS_DE_PAGO.entries()], Math.min(dia_pago, 6)),
            campoFecha("inicio", "Fecha en que entró (opcional)", inicio),
            casilla("imss", "Está dada de alta en el IMSS", imss),
            nota("Con 0 de sueldo deja de aparecer en Pagos."),
        ],
        revisar(valores) {
            const sueldo = leer(valores);
            exigir(sueldo.semanal >= 0, "Escribe el sueldo, por ejemplo 2800.00.");
            exigir(sueldo.horas >= 1 && sueldo.horas <= 72, "Las horas de la semana van de 1 a 72.");
            if (!sueldo.semanal) return [`${nombre} deja de aparecer en Pagos.`];
            return [
                textoDeSueldo(sueldo),
                `${contar(sueldo.horas, "hora")} a la semana.`,
                sueldo.inicio && `Entró el ${fechaCorta(sueldo.inicio)}.`,
            ];
        },
        guardar: (valores) => admOp("sueldo_guardar", leer(valores)),
    };
}
