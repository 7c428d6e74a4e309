// What can be done with a customer's account.

/** @param {number} limite */
function textoDeLimite(limite) {
    return limite ? pesos(limite) : "sin límite";
}

/** @param {{id: number}} cliente @returns {Promise<AdminCustomer>} */
function releerCliente({ id }) {
    return admLeer("ver_cliente", { id });
}

function hojaNuevoCliente() {
    hojaAdmin(datosDeCliente(null));
}

/** @param {AdminCustomer} elegido */
function hojaEditarCliente(elegido) {
    hojaSobre(elegido, releerCliente, datosDeCliente);
}

/** @param {AdminCustomer | null} cliente none for a new one @returns {Hoja} */
function datosDeCliente(cliente) {
    /** What was stored is left alone. @param {string} telefono */
    function leerTelefono(telefono) {
        if (!telefono || telefono === cliente?.telefono) return telefono;
        const numeros = numerosDeTelefono(telefono);
        exigir(numeros.length === 10, TELEFONO_INCOMPLETO);
        return numeros;
    }
    return {
        titulo: cliente ? "Editar datos" : "Nuevo cliente",
        confirmar: cliente ? "Guardar" : "Registrar cliente",
        campos: [
            campo("nombre", "Nombre", { valor: cliente?.nombre, maximo: 80 }),
            campo("telefono", "Teléfono (10 dígitos, opcional)", { valor: cliente?.telefono, teclado: "numeric" }),
            campo("direccion", "Dirección (opcional)", { valor: cliente?.direccion, maximo: 200 }),
            campoLargo("notas", "Notas (opcional)", 500, cliente?.notas),
            !cliente && campoMonto("limite", "Límite de crédito (0 = sin límite)", 0),
        ],
        revisar({ nombre, telefono: escrito, direccion, notas, limite }) {
            exigir(nombre, "Escribe el nombre del cliente.");
            const telefono = leerTelefono(escrito);
            exigir(cliente || aCentavos(limite) >= 0, "Escribe el límite como cantidad, por ejemplo 500.00.");
            return [
                html`<b>${nombre}</b>`,
                telefono ? `Teléfono: ${telefono}` : "Sin teléfono",
                direccion && `Dirección: ${direccion}`,
                notas && `Notas: ${notas}`,
                !cliente && `Límite de crédito: ${textoDeLimite(aCentavos(limite))}`,
            ];
        },
        guardar(valores) {
            const datos = { ...valores, telefono: leerTelefono(valores.telefono) };
            return admOp(
                "cliente_guardar",
                cliente ? { id: cliente.id, ...datos } : { ...datos, limite: aCentavos(valores.limite) },
            );
        },
        hecho: ({ mensaje, id }) => ({ mensaje, ir: cliente ? undefined : `#/adm/clientes/${id}` }),
    };
}

/** @param {AdminCustomer} elegido */
function hojaAbonoDeCredito(elegido) {
    hojaSobre(elegido, releerCliente, ({ id, nombre, saldo, turno_abierto }) => ({
        titulo: `Abono de ${nombre}`,
        confirmar: "Registrar abono",
        motivo: "opcional",
        campos: [html`<p>Debe <b>${pesos(saldo)}</b>.</p>`, campoMonto("monto", "Monto del abono"), campoFormaDePago()],
        revisar(valores) {
            const monto = aCentavos(valores.monto);
            exigir(monto > 0, "Escribe el monto del abono, por ejemplo 200.00.");
            exigir(monto <= saldo, `El abono es mayor que lo que debe (${pesos(saldo)}).`);
            exigir(turno_abierto, "La caja no tiene un turno abierto. Abre el turno en la caja y vuelve a intentar.");
            return [
                html`Abono de <b>${pesos(monto)}</b> (${valores.forma}).`,
                `Quedará debiendo ${pesos(saldo - monto)}.`,
                valores.forma === "efectivo"
                    ? "El efectivo cuenta en el turno abierto de la caja."
                    : "No toca el efectivo de la caja.",
            ];
        },
        guardar: ({ monto, forma }, motivo) =>
            admOp("credito_abono", { cliente: id, monto: aCentavos(monto), forma }, motivo),
    }));
}

/** @param {AdminCustomer} elegido */
function hojaLimite(elegido) {
    hojaSobre(elegido, releerCliente, ({ id, nombre, saldo, limite }) => ({
        titulo: `Límite de crédito de ${nombre}`,
        confirmar: "Guardar límite",
        motivo: "obligatorio",
        campos: campoMonto("limite", "Límite de crédito (0 = sin límite)", limite),
        revisar(valores) {
            const nuevo = aCentavos(valores.limite);
            exigir(nuevo >= 0, "Escribe el límite como cantidad, por ejemplo 1500.00.");
            exigir(nuevo !== limite, "Es el mismo límite que ya tiene.");
            return {
                texto: [html`Límite de crédito: ${textoDeLimite(limite)} → <b>${textoDeLimite(nuevo)}</b>`],
                avisos: [nuevo > 0 && nuevo < saldo && `Ojo: ya debe ${pesos(saldo)}, más que el nuevo límite.`],
            };
        },
        guardar: (valores, motivo) => admOp("cliente_limite", { id, limite: aCentavos(valores.limite) }, motivo),
    }));
}

/** @param {AdminCustomer} elegido */
function hojaMonedero(elegido) {
    const conSigno = (/** @type {Valores} */ { sentido, monto }) => (sentido === "quitar" ? -1 : 1) * aCentavos(monto);
    hojaSobre(elegido, releerCliente, ({ id, nombre, monedero }) => ({
        titulo: `Monedero de ${nombre}`,
        confirmar: "Guardar ajuste",
        campos: [
            campoOpciones("sentido", `Tiene ${pesos(monedero)}`, { sumar: "Sumar", quitar: "Quitar" }, "sumar"),
            campoMonto("monto", "Cantidad"),
            campoLargo("nota", "Motivo (obligatorio, lo verá la caja)", 200),
        ],
        revisar(valores) {
            const monto = conSigno(valores);
            exigir(Math.abs(monto) > 0, "Escribe la cantidad, por ejemplo 50.00.");
            exigir(valores.nota, "Escribe el motivo del ajuste.");
            exigir(monto > 0 || monedero + monto >= 0, `No puedes quitar más de lo que tiene (${pesos(monedero)}).`);
            return [
                html`Se le ${monto > 0 ? "suman" : "quitan"} <b>${pesos(Math.abs(monto))}</b>.`,
                `Su monedero quedará en ${pesos(monedero + monto)}.`,
                `Motivo: ${valores.nota}`,
            ];
        },
        guardar: (valores) =>
            admOp("monedero_ajustar", { cliente: id, monto: conSigno(valores), nota: valores.nota }, valores.nota),
    }));
}

/** @param {AdminCustomer} elegido */
function hojaDesactivarCliente(elegido) {
    hojaSobre(elegido, releerCliente, ({ id, nombre, saldo, monedero }) => {
        const tiene = [
            saldo !== 0 && `saldo de ${pesos(saldo)}`,
            monedero !== 0 && `${pesos(monedero)} en su monedero`,
        ];
        const cuenta = tiene.filter(Boolean).join(" y ");
        return sinDatos({
            titulo: "Desactivar cliente",
            explicacion: [
                `${nombre} dejará de aparecer en la caja. Su historial se conserva y se puede recuperar desde la papelera.`,
            ],
            resumen: `Se desactiva a ${nombre}${cuenta && `, que tiene ${cuenta}`}.`,
            motivo: "obligatorio",
            peligro: true,
            guardar: (motivo) => admOp("cliente_desactivar", { id }, motivo),
            hecho: ({ mensaje }) => ({ mensaje, ir: "#/adm/clientes" }),
        });
    });
}
