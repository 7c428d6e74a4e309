// The settings that a phone may change: how each is asked for, and how each section tells them.

/** @typedef {Record<string, string>} Ajustes */
/** @typedef {[clave: string, forma: "nombre" | "texto" | "entero" | "monto" | "casilla" | "retiros", corta: string, etiqueta?: string]} Ajuste */
/** @typedef {{titulo: string, ajustes: Ajuste[], resumen: (ajustes: Ajustes) => [string, Contenido][]}} SeccionDeAjustes */

/** @type {Record<string, string>} */
const POLITICAS_DE_RETIRO = {
    libre: "Libres (solo se registra quién, cuánto y por qué)",
    tope: "Con tope: arriba del tope necesitan el NIP de administración",
    autorizacion: "Todos necesitan el NIP de administración",
};

/** @param {string} valor */
function siONo(valor) {
    return valor === "1" ? "Sí" : "No";
}

/** The till drops every comma of a stored amount. @param {string} valor */
function centavosDeAjuste(valor) {
    return aCentavos(valor.replaceAll(",", ""));
}

/** @param {string} valor */
function montoDeAjuste(valor) {
    const centavos = centavosDeAjuste(valor);
    return Number.isNaN(centavos) ? valor || "—" : pesos(centavos);
}

/** @param {string} valor */
function montoOSinAviso(valor, antes = "") {
    return centavosDeAjuste(valor) > 0 ? antes + montoDeAjuste(valor) : "Sin aviso";
}

/** @type {SeccionDeAjustes[]} */
const SECCIONES_DE_AJUSTES = [
    {
        titulo: "Negocio y ticket",
        ajustes: [
            ["business_name", "nombre", "Nombre del negocio"],
            ["ticket_header", "texto", "Encabezado del ticket"],
            ["ticket_footer", "texto", "Pie del ticket"],
        ],
        resumen: (a) => [
            ["Nombre", a.business_name],
            ["Encabezado", a.ticket_header],
            ["Pie", a.ticket_footer],
        ],
    },
    {
        titulo: "Apartados y crédito",
        ajustes: [
            ["layaway_days", "entero", "Días para liquidar", "Días para liquidar un apartado"],
            ["layaway_min_pct", "entero", "Anticipo mínimo (%)"],
            ["credit_days", "entero", "Días de crédito"],
        ],
        resumen: (a) => [
            ["Días para liquidar", a.layaway_days],
            ["Anticipo mínimo", `${a.layaway_min_pct} %`],
            ["Días de crédito", a.credit_days],
        ],
    },
    {
        titulo: "Lo que pueden hacer los empleados",
        ajustes: [
            ["perm_discounts", "casilla", "Dar descuentos"],
            [
                "max_discount_pct",
                "entero",
                "Descuento máximo (%)",
                "Descuento máximo sin NIP de administración (%, 0 = sin tope)",
            ],
            ["perm_cancel", "casilla", "Cancelar y cambios", "Cancelar ventas y hacer cambios (mismo día)"],
            ["perm_reports", "casilla", "Ver reportes"],
        ],
        resumen: (a) => [
            [
                "Dar descuentos",
                [
                    siONo(a.perm_discounts),
                    a.perm_discounts === "1" && a.max_discount_pct !== "0" && ` (hasta ${a.max_discount_pct} %)`,
                ],
            ],
            ["Cancelar y cambios", siONo(a.perm_cancel)],
            ["Ver reportes", siONo(a.perm_reports)],
        ],
    },
    {
        titulo: "Seguridad y retiros",
        ajustes: [
            [
                "lock_minutes",
                "entero",
                "Minutos para bloquear",
                "Bloquear la caja si nadie la usa en (minutos, 0 = nunca)",
            ],
            ["withdraw_policy", "retiros", "Retiros", "Retiros de efectivo de los empleados"],
            ["withdraw_limit", "monto", "Tope de retiro", "Tope de retiro sin NIP"],
        ],
        resumen: (a) => [
            ["Bloquear la caja", a.lock_minutes === "0" ? "Nunca" : `A los ${a.lock_minutes} min`],
            [
                "Retiros",
                { tope: `Tope de ${montoDeAjuste(a.withdraw_limit)}`, autorizacion: "Con NIP de administración" }[
                    a.withdraw_policy
                ] ?? "Libres",
            ],
        ],
    },
    {
        titulo: "Avisos",
        ajustes: [
            [
                "alert_days",
                "entero",
                "Aviso de apartados (días)",
                "Avisar de apartados que vencen en los próximos (días)",
            ],
            [
                "credit_warn_days",
                "entero",
                "Aviso de crédito (días)",
                "Avisar de crédito cuando falten (días para el mes)",
            ],
            ["cash_alert", "monto", "Recomendar retiro arriba de", "Recomendar un retiro arriba de (0 = sin aviso)"],
        ],
        resumen: (a) => [
            ["Apartados por vencer", `${a.alert_days} días antes`],
            ["Crédito", `${a.credit_warn_days} días antes del mes`],
            ["Recomendar retiro", montoOSinAviso(a.cash_alert, "Arriba de ")],
        ],
    },
    {
        titulo: "Monedero",
        ajustes: [
            ["wallet_on", "casilla", "Monedero encendido"],
            ["wallet_reward", "monto", "Se gana"],
            ["wallet_every", "monto", "Por cada", "Por cada (en compras)"],
            ["wallet_notify", "monto", "Aviso de monedero", "Recomendar avisarle al llegar a (0 = sin aviso)"],
        ],
        resumen: (a) =>
            a.wallet_on === "1"
                ? [
                      ["Gana", `${montoDeAjuste(a.wallet_reward)} por cada ${montoDeAjuste(a.wallet_every)}`],
                      ["Avisar al llegar a", montoOSinAviso(a.wallet_notify)],
                  ]
                : [["Estado", "Apagado"]],
    },
];

/** @param {Ajuste} ajuste @param {string} valor */
function campoDeAjuste([clave, forma, corta, etiqueta = corta], valor) {
    return {
        nombre: () => campo(clave, etiqueta, { valor, maximo: 60 }),
        texto: () => campoLargo(clave, etiqueta, 400, valor),
        entero: () => campoEntero(clave, etiqueta, valor),
        monto: () => campo(clave, etiqueta, { valor, teclado: "decimal" }),
        casilla: () => casilla(clave, etiqueta, valor === "1"),
        retiros: () => campoOpciones(clave, etiqueta, POLITICAS_DE_RETIRO, valor),
    }[forma]();
}

/** @param {Ajuste} ajuste @param {string} valor */
function lineaDeAjuste([, forma, corta], valor) {
    if (forma === "casilla") return `${corta}: ${siONo(valor)}`;
    if (forma === "monto") return `${corta}: ${montoDeAjuste(valor)}`;
    return `${corta}: ${forma === "retiros" ? POLITICAS_DE_RETIRO[valor] : valor || "—"}`;
}

/** @param {string} titulo @param {Ajuste[]} lista @param {Ajustes} losDeAhora */
function hojaAjustes(titulo, lista, losDeAhora) {
    const releer = async () => (await admLeer("ver_config")).ajustes;
    hojaSobre(losDeAhora, releer, (actuales) => cambioDeAjustes(titulo, lista, actuales));
}

/** @param {string} titulo @param {Ajuste[]} lista @param {Ajustes} actuales @returns {Hoja} */
function cambioDeAjustes(titulo, lista, actuales) {
    /** @param {Valores} valores */
    function cambiados(valores) {
        /** @type {Ajustes} */
        const cambios = {};
        for (const [clave, forma] of lista) {
            const nuevo = forma === "casilla" ? String(Number(valores[clave])) : (valores[clave] ?? actuales[clave]);
            if (nuevo !== actuales[clave].trim()) cambios[clave] = nuevo;
        }
        return cambios;
    }
    return {
        titulo,
        motivo: "opcional",
        campos: lista.map((ajuste) => campoDeAjuste(ajuste, actuales[ajuste[0]])),
        revisar(valores) {
            const cambios = cambiados(valores);
            const lineas = lista
                .filter(([clave]) => clave in cambios)
                .map((ajuste) => lineaDeAjuste(ajuste, cambios[ajuste[0]]));
            exigir(lineas.length, "No cambiaste nada.");
            return [...lineas, "La caja usará los valores nuevos de inmediato."];
        },
        guardar: (valores, motivo) => admOp("config_guardar", cambiados(valores), motivo),
    };
}
