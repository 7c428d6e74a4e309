// Every screen of the administration, and every change that it can make.
import assert from "node:assert/strict";
import test from "node:test";
import { Caja, NEREA } from "./caja.js";
import { Celular, HOSTIL, TIENDA_HOSTIL } from "./celular.js";

const MOTIVO = { Motivo: HOSTIL };

async function comoNerea(prueba) {
    const caja = await Caja.abrir(prueba, { sql: TIENDA_HOSTIL });
    const celular = await Celular.abrir(prueba, caja);
    await celular.descartarAvisos();
    await celular.entrar(NEREA);
    return { caja, celular, pagina: celular.pagina };
}

test("the administration", { concurrency: true }, (todo) =>
    Promise.all([
        todo.test("of customers, categories and users", catalogos),
        todo.test("of pay, cash, settings and the bin", dinero),
    ]),
);

async function catalogos(prueba) {
    const { caja, celular, pagina } = await comoNerea(prueba);

    await celular.visitar("adm/clientes", HOSTIL);
    await celular.tocar("Nuevo cliente");
    await celular.rechaza({ Nombre: "Ángela", Teléfono: "+52 1 614 325 470" }, "El teléfono debe tener 10 números");
    await celular.cambiar(
        "",
        { Teléfono: "+52 614 555 0199", Notas: HOSTIL, Límite: "500" },
        "$500.00",
        "Registrar cliente",
    );
    await celular.ver("Todavía no tiene compras a crédito.");
    caja.sql("UPDATE customers SET phone = '5550199' WHERE phone = '6145550199'");
    await celular.cambiar("Ajustar monedero", { Cantidad: "50", ...MOTIVO }, "quedará en $50.00", "Guardar ajuste");
    await celular.ver("+$50.00", /^5550199/);
    await celular.cambiar("Editar datos", { Dirección: "Calle 5" }, "Calle 5", "Guardar");
    await celular.tocar("Ajustar monedero");
    await celular.rechaza(
        { Quitar: true, Cantidad: "50.01", ...MOTIVO },
        "No puedes quitar más de lo que tiene ($50.00).",
    );
    await celular.tocar("Cancelar");
    await celular.tocar("Unir con otro cliente");
    const repetido = caja.sql("SELECT name || '|' || substr(phone, 4) FROM customers WHERE id = 2").split("|");
    await celular.llenar({ "Buscar por nombre": `614 ${repetido[1]}` });
    await pagina.waitForFunction(() => document.querySelectorAll("[type=radio]").length === 1);
    await pagina.getByRole("radio").check();
    await celular.cambiar("", MOTIVO, repetido[0], "Unir clientes");
    await celular.ir("adm/clientes");
    await pagina.getByRole("searchbox").fill("angela");
    await celular.ver(/^\d clientes?$/, "5550199");
    await pagina.getByRole("searchbox").fill("");
    await celular.ver(/^\d{3} clientes$/);
    await celular.tocar("Con deuda");
    await pagina.locator("a.fila").first().click();
    await celular.revisar("adm cliente");
    await celular.cambiar("Registrar abono", { Monto: "1.35" }, "El efectivo cuenta en el turno", "Registrar abono");
    await celular.ver("−$1.35");
    await celular.cambiar("Cambiar límite de crédito", { Límite: "1", ...MOTIVO }, "Ojo: ya debe", "Guardar límite");
    await celular.ir(
        `adm/clientes/${caja.sql("INSERT INTO customers(name, created_at, imported_balance) VALUES('Sola', datetime(), 1200) RETURNING id")}`,
        "Sin teléfono",
    );
    await celular.cambiar("Ajustar monedero", { Cantidad: "7.50", ...MOTIVO }, "$7.50", "Guardar ajuste");
    await celular.ver("+$7.50");
    await celular.cambiar(
        "Desactivar cliente",
        MOTIVO,
        "Se desactiva a Sola, que tiene saldo de $12.00 y $7.50 en su monedero.",
        "Desactivar cliente",
    );
    assert.equal(
        caja.sql("SELECT active FROM customers WHERE name = 'Sola'; SELECT count(*) FROM movements WHERE amount = 135"),
        "0\n1",
    );

    await celular.ir("adm/clientes");
    await celular.tocar("Todos");
    await celular.ver(/^4\d\d clientes$/, "Se muestran los primeros 300.");
    const pideMas = (ruta) => (ruta.request().postData().includes("600") ? ruta.abort() : ruta.continue());
    await pagina.route("**/ver_clientes", pideMas);
    await celular.tocar("Ver más");
    await celular.ver("No se pudo conectar", "Se muestran los primeros 300.");
    await pagina.unroute("**/ver_clientes", pideMas);
    await celular.tocar("Ver más");
    await pagina.locator("a.fila").nth(300).waitFor({ state: "attached" });

    const nadie = pagina.getByText("Nadie coincide");
    await pagina.getByRole("searchbox").fill("Nadia");
    await nadie.waitFor();
    const lenta = (ruta) => nadie.waitFor({ state: "detached" }).then(() => ruta.continue());
    await pagina.route("**/ver_clientes", lenta, { times: 1 });
    await pagina.getByRole("searchbox").fill("la esperánza");
    await celular.ver(/^1 cliente$/);

    await celular.visitar("adm/inventario", HOSTIL);
    await celular.tocar("Nueva categoría");
    await celular.rechaza({ Nombre: "Rebozo", Precio: "150", Letra: "X" }, "la x se usa para cantidades");
    await celular.cambiar("", { Letra: "Z", Piezas: "2", Mínimo: "3" }, "escribe «150z»", "Crear categoría");
    await celular.ver("Quedan 2 piezas");
    await celular.tocar("Editar");
    await pagina.getByLabel("Precio").click();
    assert.equal(await pagina.getByLabel("Precio").inputValue(), "");
    await celular.rechaza({}, "No cambiaste nada.");
    await celular.cambiar("", { Precio: "175.5" }, "Precio: $150.00 → $175.50", "Guardar");
    await celular.cambiar(
        "Registrar entrada de mercancía",
        { Piezas: "10", Costo: "35", Lote: HOSTIL },
        "$350.00 en total",
        "Registrar entrada",
    );
    await celular.ver("+10 piezas");
    await celular.revisar("adm categoría");
    await celular.cambiar("Desactivar", {}, "Rebozo", "Desactivar");
    await celular.ver("Desactivada: no aparece en Cobrar");
    assert.equal(caja.sql("SELECT price, stock, active FROM categories WHERE name = 'Rebozo'"), "17550|12|0");
    await celular.cambiar("Borrar categoría", MOTIVO, "Rebozo", "Borrar categoría");
    await celular.tocar("Sin categoría");
    await celular.cambiar("Pasar al inventario", {}, "pasa al inventario", "Pasar al inventario");
    await celular.ver("En venta en Cobrar");

    await celular.visitar("adm/usuarios", "Tú", HOSTIL);
    await celular.tocar("Nuevo usuario");
    await celular.rechaza(
        { Nombre: "Beto", Administración: true, Masculino: true, NIP: "4815", Repite: "4815" },
        "al menos 6 números",
    );
    await celular.cambiar("", { Empleado: true }, "••••", "Crear usuario");
    await celular.ver("Un empleado vende y cobra");
    assert.equal(caja.sql("SELECT role, male FROM users WHERE name = 'Beto'"), "empleada|1");
    await celular.revisar("adm usuario");
    await celular.cambiar("Editar", { Nombre: "Alberto" }, "Beto → Alberto", "Guardar");
    await pagina.getByRole("heading", { name: "Alberto" }).waitFor();
    await celular.cambiar("Cambiar NIP", { NIP: "1623", Repite: "1623" }, "••••", "Cambiar NIP");
    await celular.tocar("Editar");
    await celular.rechaza({ Administración: true, NIP: "1623", Repite: "1623" }, "al menos 6 números");
    await celular.cambiar("", { NIP: "162335", Repite: "162335" }, "Empleado → Administración", "Guardar");
    await celular.ver("Administración hace cortes");
    await celular.cambiar("Desactivar", MOTIVO, "Alberto", "Desactivar");
    await celular.ver("Volver a activar");
    await celular.cambiar("Borrar usuario", MOTIVO, "Alberto", "Borrar usuario");
    assert.equal(caja.sql("SELECT count(*) FROM users"), "3");
    celular.terminar();
}

async function dinero(prueba) {
    const { caja, celular, pagina } = await comoNerea(prueba);

    await celular.visitar("adm/caja", "Efectivo que debe haber");
    await celular.cambiar("Registrar ingreso", { Cantidad: "2,000.07", ...MOTIVO }, "$2,000.07", "Registrar ingreso");
    await celular.ver("+$2,000.07");
    await celular.tocar("Registrar retiro");
    await celular.rechaza({ Cantidad: "999999", ...MOTIVO }, "En la caja solo debe haber");
    await celular.cambiar("", { Cantidad: "10.07" }, "$10.07", "Registrar retiro");
    await celular.ver("−$10.07");
    await celular.cambiar("Borrar", MOTIVO, "el retiro de $10.07", "Borrar movimiento");
    assert.equal(caja.sql("SELECT amount FROM movements WHERE amount % 100 = 7"), "200007");

    await celular.visitar("adm/pagos/personal", "Todavía no hay sueldos");
    await celular.cambiar("Poner sueldo", { Sueldo: "2800", "Cada día": true }, "cada día", "Guardar sueldo");
    await celular.tocar("Horas extra");
    await celular.ver("Por ley:");
    await celular.cambiar("", { Nota: HOSTIL }, "(se recalcula al pagar)", "Guardar horas extra");
    await celular.ver("1 h de");
    await celular.revisar("pagos personal");
    await celular.cambiar(
        "Otro pago",
        { Monto: "300", Descuentos: "20", Transferencia: true, Nota: HOSTIL },
        "Se paga $280.00",
        "Registrar pago",
    );
    await celular.visitar("adm/pagos/asistencia", "Quién trabajó");
    await celular.tocar("Otro día");
    await celular.rechaza({ Día: "2999-01-01" }, "No puedes anotar días que no han pasado.");
    await celular.tocar("Cancelar", "Anotar hoy");
    await celular.cambiar("", {}, "trabajó.", "Guardar asistencia");
    await celular.visitar("adm/pagos/resumen", "Pagos por hacer");
    await celular.cambiar("Pagar", {}, "queda como retiro del turno abierto", "Registrar pago");
    await celular.cambiar("Cambiar régimen", { Actividad: true }, "RESICO →", "Guardar");
    await celular.ver("Lo calcula tu contador");
    await celular.tocar("Pacas");
    await celular.cambiar(
        "Registrar paca",
        { "Precio total": "4500", "Pagado hoy": "1500", Proveedor: HOSTIL },
        "debiendo $3,000.00",
        "Registrar paca",
    );
    await celular.ver("Se le debe al proveedor");
    await celular.revisar("pagos pacas");
    await celular.cambiar("Abonar", { Monto: "1000" }, "debiendo $2,000.00", "Registrar abono");
    await celular.cambiar("Borrar", MOTIVO, "$4,500.00", "Borrar paca");
    await celular.visitar("adm/pagos/historial", "$280.00", "Pago según la ley", HOSTIL);
    await celular.cambiar("Borrar", MOTIVO, "Se borra el registro de", "Borrar horas extra");
    await celular.ver("No hay horas extra este mes.");
    await celular.tocar("Mes anterior");
    await celular.ver("No hay pagos en");

    await celular.visitar("adm/config", "Bitácora de la caja");
    await celular.cambiar("Editar Negocio y ticket", { Pie: HOSTIL }, `Pie del ticket: ${HOSTIL}`, "Guardar");
    await celular.cambiar(
        "Editar Seguridad y retiros",
        { "Con tope": true, "Tope de retiro": "750" },
        "Tope de retiro: $750.00",
        "Guardar",
    );
    await celular.ver("Tope de $750.00");
    const [enviado] = await Promise.all([
        pagina.waitForRequest("**/config_guardar"),
        celular.cambiar(
            "Editar Lo que pueden hacer los empleados",
            { "Ver reportes": true },
            "Ver reportes: Sí",
            "Guardar",
        ),
    ]);
    assert.deepEqual(enviado.postDataJSON(), { datos: { perm_reports: "1" }, motivo: "" });
    await celular.cambiar(
        "Editar Menú lateral de este equipo",
        { Retiros: true, Papelera: true },
        "Retiros e ingresos, Papelera",
        "Guardar menú",
    );
    await celular.tocar("Cerrar");
    await celular.confirmar("Hacer respaldo ahora");
    await celular.ver("Respaldo guardado en");

    const ticket = caja.sql("SELECT max(id) FROM sales WHERE kind = 'contado' AND customer_id IS NULL");
    await celular.ir(`ticket/${ticket}`);
    await celular.cambiar(`Borrar ticket ${ticket}`, MOTIVO, `ticket ${ticket}`, "Borrar por completo");
    await celular.ver("ticket promedio");
    const apartado = caja.sql("SELECT max(id) FROM layaways WHERE status = 'activo'");
    await celular.ir(`apartado/${apartado}`);
    await celular.cambiar(`Borrar apartado A-${apartado}`, MOTIVO, `A-${apartado}`, "Borrar por completo");
    await celular.visitar("adm/papelera", HOSTIL);
    await pagina
        .locator(".fila", { hasText: `icket ${ticket}` })
        .getByRole("button")
        .click();
    await celular.cambiar("", {}, ticket, "Recuperar");
    await celular.ver("Recuperado el");
    assert.equal(caja.sql(`SELECT count(*) FROM sales WHERE id = ${ticket}`), "1");
    await pagina.setViewportSize({ width: 768, height: 1024 });
    await celular.tocar("Retiros");
    await celular.ver("Movimientos del turno");
    celular.terminar();
}
