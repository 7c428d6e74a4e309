// The owner's day: she looks at everything, sells by card, and mends things from her phone.
import assert from "node:assert/strict";
import test from "node:test";
import { Caja, hasta, NEREA } from "./caja.js";
import { Celular, HOSTIL, TIENDA_HOSTIL } from "./celular.js";

test("the owner's day", async (prueba) => {
    const caja = await Caja.abrir(prueba, { sql: TIENDA_HOSTIL });
    const celular = await Celular.abrir(prueba, caja);
    const { pagina } = celular;
    await celular.descartarAvisos();
    const ultimaVenta = () => Number(caja.sql("SELECT max(id) FROM sales"));

    await prueba.test("she logs in and sees every page", async () => {
        await celular.ver("Consulta de la caja");
        await celular.llenar({ "Tu nombre": "Nerea", NIP: "000000" });
        await celular.tocar("Entrar");
        await pagina.getByRole("alert").filter({ hasText: "NIP" }).waitFor();
        await celular.revisar("entrada");
        await celular.entrar(NEREA);
        await celular.visitar("inicio", "Vendido desde el último corte");
        await celular.ir("reportes");
        await celular.tocar("Rango");
        await celular.ver("Ventas por día", "Por cajera", HOSTIL);
        await pagina.locator(".columna").nth(2).click();
        await celular.ver(/: \$[\d,.]+ · \d+ tickets?/);
        await celular.revisar("reportes");
        await celular.llenar({ Desde: "2020-01-02", Hasta: "2020-01-01" });
        await celular.tocar("Ver");
        await celular.ver("La fecha inicial debe ser antes de la final.");
        await celular.llenar({ Hasta: "2020-01-03" });
        await celular.tocar("Ver");
        await celular.ver("Sin ventas en este periodo");
        await celular.tocar("Este mes");
        await celular.visitar("corte", "Debe haber en efectivo ahora", "Cortes anteriores");
        await celular.visitar("corte/2", "Debía haber en efectivo", HOSTIL);
        await celular.visitar("apartados/todos", HOSTIL);
        await celular.visitar("clientes", "con monedero", HOSTIL);
        await celular.visitar(`cliente/${caja.sql("SELECT max(customer_id) FROM sales")}`, "Ha comprado", HOSTIL);
        await celular.visitar("pagos", "Quedó (aprox.)");
        await celular.visitar("mas", "Papelera");
        // Text enlarged by half leaves a phone this much room.
        await pagina.setViewportSize({ width: 240, height: 490 });
        const { x, width } = await pagina.getByRole("link", { name: "Más", exact: true }).boundingBox();
        assert.ok(x + width <= 240, "the way to everything else is out of sight");
        await celular.ir("ticket/999999", "No se encontró");
        await celular.ir("no-existe", "ticket promedio");
    });

    await prueba.test(
        "going back from a layaway that is delivered meanwhile, she finds the next one of the long list",
        async () => {
            await celular.ir("apartados/avisos");
            await celular.tocar("Activos");
            const siguiente = await pagina.locator("a.fila").nth(101).getAttribute("href");
            const fila = pagina.locator("a.fila").nth(100);
            const id = (await fila.getAttribute("href")).split("/").pop();
            await fila.click();
            await celular.ver("Fecha límite");
            caja.sql(`UPDATE layaways SET status = 'liquidado' WHERE id = ${id}`);
            await pagina.reload();
            await celular.ver("Fecha límite");
            await celular.tocar("‹ Volver");
            await pagina.waitForFunction((href) => {
                const lugar = document.querySelector(`a.fila[href="${href}"]`)?.getBoundingClientRect();
                return lugar && lugar.top > 0 && lugar.bottom < innerHeight;
            }, siguiente);
        },
    );

    await prueba.test("going back finds the payment that she opened, but not across a login", async () => {
        // One layaway's first and last payments of the day.
        for (const hora of ["start of day", "+0 days"])
            caja.sql(`INSERT INTO movements SELECT (SELECT max(id) + 1 FROM movements), shift_id, user_id,
                datetime('now', 'localtime', '${hora}'), kind, method, 1, customer_id, ref_id, note, authorized_by
                FROM movements WHERE kind = 'apartado' ORDER BY id DESC LIMIT 1`);
        await celular.ir("inicio", "+$0.01");
        const primero = pagina.locator("a.fila", { hasText: "+$0.01" }).nth(1);
        await primero.click();
        await celular.ver("Fecha límite");
        await pagina.goBack();
        const seVe = (fila) => scrollY > innerHeight && fila.getBoundingClientRect().top < innerHeight;
        await hasta("the page shows the payment again", () => primero.evaluate(seVe));

        await primero.click();
        await celular.ver("Fecha límite");
        await pagina.context().clearCookies();
        await pagina.evaluate("sesionTerminada()");
        await pagina.goBack();
        await pagina.getByText("Tu sesión terminó.").waitFor({ state: "detached" });
        await celular.entrar(NEREA);
        assert.equal(await pagina.evaluate(() => scrollY), 0);
    });

    await prueba.test("a change at the till leaves her search as she is typing it", async () => {
        await celular.ir("apartados/todos");
        const buscador = pagina.getByRole("searchbox");
        await buscador.pressSequentially("ia");
        await buscador.press("ArrowLeft");
        caja.sql("UPDATE customers SET name = 'Zoila ' || name");
        await celular.ver("Zoila");
        await pagina.keyboard.type("lv");
        assert.equal(await buscador.inputValue(), "ilva");
        await buscador.fill("");
    });

    await prueba.test("a card sale whose price changes under it", async () => {
        const antes = ultimaVenta();
        await celular.ir("cobrar", "Agrega lo que se lleva");
        await pagina.locator(".articulos button").first().dblclick();
        caja.sql("UPDATE categories SET price = 10000");
        await celular.llenar({ "Otro precio": "12.345" });
        const cobrar = pagina.getByRole("button", { name: /^Cobrar \$/ });
        await cobrar.click();
        await celular.ver("Escribe un precio entre $0.01 y $50,000.");
        await cobrar.click(); // once she has been told, it holds her up no more
        await celular.ver("Algo cambió en la caja.");
        await celular.llenar({ "Otro precio": "$1,250.5" });
        await pagina.getByLabel("Teléfono del cliente").pressSequentially("+52 614 555 0199", { delay: 50 });
        await celular.llenar({ "Cliente nuevo": HOSTIL });
        await celular.revisar("cobrar");
        await celular.tocar("Cobrar $200.00 con tarjeta"); // without "Agregar"
        await celular.ver("Pasa la tarjeta en la terminal");
        await celular.tocar("Regresar");
        await celular.llenar({ "Otro precio": "12.345" }); // the next garment's, which she hasn't been told of
        await celular.tocar("Cobrar $1,450.50 con tarjeta");
        await celular.ver("Escribe un precio entre $0.01 y $50,000.");
        await celular.tocar("Cobrar $1,450.50 con tarjeta");
        await celular.ver("Pasa la tarjeta en la terminal");
        await celular.revisar("terminal");
        caja.sql("UPDATE categories SET price = 11000");
        await celular.confirmar("Ya se pagó");
        await celular.ver(`Ticket ${antes + 1} · $1,450.50 con tarjeta · ${HOSTIL}`);
        await celular.revisar("cobrado");
        const venta = "SELECT total, card, phone FROM sales s JOIN customers c ON c.id = customer_id";
        assert.equal(caja.sql(`${venta} WHERE s.id > ${antes}`), "145050|145050|6145550199");
    });

    await prueba.test("each action, and one at which the till is quicker", async () => {
        await celular.visitar(`ticket/${ultimaVenta()}`, "Prendas (3)", "Venta con tarjeta", HOSTIL);
        await celular.tocar("Cancelar ticket");
        await celular.rechaza({}, "Escribe el motivo. Es obligatorio.");
        await celular.cambiar("", { Motivo: HOSTIL }, `Motivo: ${HOSTIL}`, "Sí, cancelar el ticket");
        await celular.ver(`por Nerea. Motivo: ${HOSTIL}`);
        await celular.visitar("cancelaciones", `Motivo: ${HOSTIL}`);

        await celular.visitar("inventario", HOSTIL);
        await celular.tocar("Ajustar cantidad");
        await celular.rechaza({ "Nueva cantidad": "777", Motivo: "Conteo" }, "Corregir");
        caja.sql("UPDATE categories SET stock = 55");
        await celular.confirmar("Guardar la nueva cantidad");
        await celular.ver("Esto cambió en la caja mientras lo veías.", "55 pzas");
        await celular.cambiar(
            "Ajustar cantidad",
            { "Nueva cantidad": "777", Motivo: "Conteo" },
            "777 piezas",
            "Guardar la nueva cantidad",
        );
        await celular.ver("777 pzas");

        const apartado = caja.sql("SELECT max(id) FROM layaways WHERE status = 'activo'");
        await celular.visitar(`apartado/${apartado}`, "Fecha límite", HOSTIL);
        await celular.cambiar(
            "Registrar abono",
            { Monto: "1.25", Transferencia: true, Nota: "Depósito" },
            "$1.25",
            "Registrar el abono",
        );
        await celular.ver(/· Transferencia/);
        assert.equal(caja.sql("SELECT method FROM movements WHERE amount = 125"), "transferencia");
        await celular.cambiar(
            "Cancelar apartado",
            { Devolver: true, Motivo: "Ya no lo quiso" },
            "Ya no lo quiso",
            "Sí, cancelar el apartado",
        );
        await celular.ver("Devolución");

        await celular.ir("corte");
        await celular.cambiar(
            "Hacer el corte de este turno",
            { "Efectivo contado": "1,000", "Tu NIP": NEREA.nip, Comentario: HOSTIL },
            "$1,000.00",
            "Sí, cerrar el turno",
        );
        await celular.ver("No hay un turno abierto");
        assert.equal(await pagina.evaluate(() => scrollY), 0);
        await celular.visitar("bitacora", "Hecho", HOSTIL);
        await celular.visitar("inicio", "Ya se hizo el corte.", "Antes del último corte");
        await celular.ir("cobrar", "La caja no tiene un turno abierto.");
        caja.sql("UPDATE shifts SET closed_at = NULL WHERE id = (SELECT max(id) FROM shifts)");
        await celular.ver("Agrega lo que se lleva");
    });

    await prueba.test("the PIN is asked again", async () => {
        // The till asks after five minutes; here its refusal is played, and the PIN is really checked.
        const vencer = () =>
            pagina.route(
                "**/api/cortes?*",
                (ruta) => ruta.fulfill({ status: 428, json: { error: "Ya pasó un rato." } }),
                { times: 1 },
            );
        await vencer();
        await pagina.goto(`${caja.url}/#/corte`);
        await celular.ver("Ya pasó un rato.");
        await celular.tocar("Regresar");
        await celular.ver("ticket promedio");
        await vencer();
        await celular.tocar("Corte");
        await celular.ver("Ya pasó un rato.");
        await celular.llenar({ NIP: "111111" });
        await celular.tocar("Ver");
        await pagina.getByRole("dialog").getByRole("alert").waitFor();
        await celular.llenar({ NIP: NEREA.nip });
        await celular.tocar("Ver");
        await celular.ver("Cortes anteriores");
    });

    await prueba.test("the till restarts under her page", async () => {
        await pagina.reload();
        await celular.ver("En vivo", "Cortes anteriores");
        await caja.apagar();
        await celular.ver("Reconectando…", "Cortes anteriores");
        await caja.prender();
        await celular.ver("Tu sesión terminó.");
        assert.equal(await pagina.getByLabel("Tu nombre").inputValue(), "Nerea");
        await celular.entrar(NEREA);
    });
    celular.terminar();
});
