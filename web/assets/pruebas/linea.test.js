// The shop's Wi-Fi loses answers, and others change things meanwhile: each change is made once, and never on a guess.
import assert from "node:assert/strict";
import test from "node:test";
import { setTimeout as pausa } from "node:timers/promises";
import { Caja, IVET, NEREA } from "./caja.js";
import { Celular } from "./celular.js";

/** The till writes an entry with every change; that is what the pages hear. */
const AVISAR = "INSERT INTO audit(at, action, detail) VALUES(datetime(), 'usuario', '')";

test("a bad line", async (prueba) => {
    const caja = await Caja.abrir(prueba);
    await caja.ponerRele(prueba);
    const { rele } = caja;
    const celular = await Celular.abrir(prueba, caja);
    const { pagina } = celular;
    const ventana = pagina.getByRole("dialog");
    await celular.descartarAvisos();
    await celular.entrar(NEREA);
    caja.sql("UPDATE shifts SET opening_cash = 1000000 WHERE closed_at IS NULL");

    const retiros = () => caja.sql("SELECT amount FROM movements WHERE kind = 'retiro' AND note = 'Agua' ORDER BY id");
    const pedirRetiro = async (cantidad) => {
        await celular.ir("adm/caja", "Efectivo que debe haber");
        await celular.tocar("Registrar retiro");
        await celular.rechaza({ Cantidad: cantidad, Motivo: "Agua" }, "Corregir");
    };
    const retirarSinRespuesta = async (cantidad, falla) => {
        await pedirRetiro(cantidad);
        rele.falla = falla;
        await celular.tocar("Registrar retiro");
        await celular.ver("El cambio pudo haberse guardado.");
        rele.falla = "";
    };

    await prueba.test("a withdrawal whose answer is lost is stored once", async () => {
        await retirarSinRespuesta("50", "perder");
        assert.equal(retiros(), "5000");
        await celular.tocar("Registrar retiro");
        await celular.ver("Retiro de $50.00 registrado.");
        assert.equal(retiros(), "5000");

        await retirarSinRespuesta("60", "perder");
        await celular.tocar("Corregir");
        await celular.rechaza({ Cantidad: "6" }, "Corregir");
        await celular.tocar("Registrar retiro");
        await celular.sinVentana();
        assert.equal(retiros(), "5000\n6000");
        await pagina.locator("#capa-aviso").getByText("guard").waitFor();
    });

    await prueba.test("one that never arrives is stored by the second try", async () => {
        await retirarSinRespuesta("70", "cortar");
        assert.equal(retiros(), "5000\n6000");
        await celular.tocar("Registrar retiro");
        await celular.ver("Retiro de $70.00 registrado.");
        assert.equal(retiros(), "5000\n6000\n7000");
    });

    await prueba.test(
        "while it is stored there is no way back but the browser's, and that hears the outcome",
        async () => {
            await pedirRetiro("80");
            rele.falla = "retener";
            await celular.tocar("Registrar retiro");
            await celular.ver("Guardando…");
            assert.ok(await pagina.getByRole("button", { name: "Corregir" }).isDisabled());
            await pagina.keyboard.press("Escape");
            await pagina.mouse.click(180, 5);
            assert.ok(await ventana.isVisible());
            await pagina.goBack();
            await celular.tocar("Corte");
            await celular.ver("Cortes anteriores");
            await celular.tocar("Hacer el corte de este turno");
            await celular.ver("Efectivo contado");
            rele.falla = "";
            await celular.ver("Retiro de $80.00 registrado.");
            assert.match(pagina.url(), /#\/corte$/);
            await celular.tocar("Regresar");
        },
    );

    await prueba.test("leaving the PIN window gives up the change that waits for it", async () => {
        const antes = retiros();
        await pedirRetiro("90");
        const vencido = { status: 428, json: { error: "Ya pasó un rato." } };
        await pagina.route("**/retiro_agregar", (ruta) => ruta.fulfill(vencido), { times: 1 });
        await celular.tocar("Registrar retiro");
        await celular.ver("Ya pasó un rato.");
        await pagina.goBack();
        await celular.ver("El cambio no se guardó");
        await celular.sinVentana();
        assert.equal(retiros(), antes);
    });

    await prueba.test("a card sale without an answer is not taken for the next customer's", async () => {
        const ventas = () => caja.sql("SELECT card FROM sales ORDER BY id DESC LIMIT 2");
        await celular.ir("cobrar", "Agrega lo que se lleva");
        await celular.llenar({ "Otro precio": "80" });
        await celular.tocar("Agregar", "Cobrar $80.00 con tarjeta");
        rele.falla = "perder";
        await celular.tocar("Ya se pagó");
        await celular.ver("La venta de $80.00 pudo quedar registrada");
        rele.falla = "";
        await celular.tocar("Regresar", "Una pieza menos de Prenda");
        await celular.llenar({ "Otro precio": "700" });
        await celular.tocar("Agregar", "Cobrar $700.00 con tarjeta", "Ya se pagó");
        await celular.ver(`icket ${caja.sql("SELECT max(id) FROM sales")}`);
        assert.match(ventas(), /^8000\n/);
        await celular.tocar("Ya se pagó");
        await celular.ver("Venta registrada", "$700.00 con tarjeta");
        assert.equal(ventas(), "70000\n8000");
    });

    await prueba.test("nothing is changed that is no longer what she saw", async () => {
        caja.sql("INSERT INTO pay_profiles(user_id, weekly) SELECT id, 200000 FROM users WHERE name = 'Ivet'");
        await celular.ir("adm/pagos/personal");
        await celular.tocar("Aguinaldo");
        await celular.rechaza({ "Efectivo personal": true }, "aguinaldo del");
        caja.sql(`INSERT INTO payroll(user_id, kind, period_from, period_to, total, source, paid_at, paid_by)
            SELECT user_id, 'aguinaldo', date('now', 'localtime'), date('now', 'localtime'), 1, 'bolsa', '', 1
            FROM pay_profiles`);
        await celular.tocar("Registrar pago");
        await celular.ver("Esto cambió en la caja mientras lo veías.");

        await celular.ir("adm/caja");
        await pagina.locator(".renglon", { hasText: "$80.00" }).getByRole("button").click();
        await celular.rechaza({ Motivo: "Error" }, "Se borra el retiro de $80.00.");
        caja.sql("UPDATE movements SET amount = 80001 WHERE amount = 8000 AND note = 'Agua'");
        await celular.tocar("Borrar movimiento");
        await celular.ver("Esto cambió en la caja mientras lo veías.", "−$800.01");

        await celular.ir(`adm/usuarios/${caja.sql("SELECT id FROM users WHERE name LIKE 'Sarai %'")}`);
        await celular.tocar("Cambiar NIP");
        await celular.rechaza({ NIP: "162534", Repite: "162534" }, "Corregir");
        caja.sql("UPDATE users SET active = NOT active WHERE name LIKE 'Sarai %'");
        await celular.tocar("Cambiar NIP");
        await celular.ver("Esto cambió en la caja mientras lo veías.");

        const apartado = caja.sql("SELECT min(id) FROM layaways WHERE status = 'activo'");
        await celular.ir(`apartado/${apartado}`);
        await celular.tocar("Registrar abono");
        await celular.rechaza({ Monto: "1", Nota: "Efectivo" }, `al apartado A-${apartado}`);
        caja.sql(`UPDATE layaways SET customer_id = customer_id + 1 WHERE id = ${apartado}`);
        await celular.tocar("Registrar el abono");
        await celular.ver("Esto cambió en la caja mientras lo veías.");
    });

    await prueba.test(
        "a sale meanwhile spoils no arrival of goods, and no payment promises more than the drawer has",
        async () => {
            const id = caja.sql("SELECT min(id) FROM categories WHERE active AND NOT auto");
            await celular.ir(`adm/inventario/${id}`);
            await celular.tocar("Registrar entrada de mercancía");
            await celular.rechaza({ "Piezas que llegaron": "5" }, "Entran 5 piezas");
            caja.sql(`UPDATE categories SET stock = stock - 1 WHERE id = ${id}`);
            await celular.tocar("Registrar entrada");
            await celular.ver("Entrada de 5 piezas registrada.");

            await celular.ir("adm/pagos/pacas");
            await celular.tocar("Registrar paca");
            await celular.rechaza({ "Precio total": "99999", "Efectivo de caja": true }, "En caja solo debe haber");
            await celular.rechaza({ "Precio total": "1" }, "Paca de $1.00");
            await celular.tocar("Corregir", "Cancelar");
        },
    );

    await prueba.test("a customer who was merged away gets nothing", async () => {
        const id = caja.sql("SELECT min(id) FROM customers WHERE active");
        await celular.ir(`adm/clientes/${id}`);
        await celular.tocar("Ajustar monedero");
        await celular.rechaza({ Cantidad: "12,50", Motivo: "Regalo" }, "los centavos van con punto");
        await celular.rechaza({ Cantidad: "12.50" }, "Se le suman $12.50.");
        caja.sql(`UPDATE customers SET active = 0 WHERE id = ${id}`);
        await celular.tocar("Guardar ajuste");
        await celular.ver("Esto cambió en la caja mientras lo veías.", "Este cliente ya no está disponible.");
    });

    await prueba.test("the month that was asked for last is shown, under its own name", async () => {
        await celular.ir("adm/pagos/historial", "No hay pagos en");
        const tarde = async (ruta) => {
            await pausa(1500);
            await ruta.continue();
        };
        await pagina.route("**/ver_pagos", tarde, { times: 1 });
        await celular.tocar("Mes anterior", "Mes anterior");
        const mes = (await pagina.locator(".mes h2").innerText()).toLowerCase();
        const deOtro = pagina.getByText("No hay pagos en").filter({ hasNotText: mes });
        assert.equal(await deOtro.count(), 0);
        await celular.ver(`No hay pagos en ${mes}.`);
        await pausa(2000);
        assert.equal(await deOtro.count(), 0);
    });

    await prueba.test("a till that falls silent is found out, and found again", async () => {
        await celular.ir("inicio", "En vivo");
        await pagina.clock.install();
        await celular.ir("corte", "En vivo");
        caja.sql(AVISAR);
        await pagina.waitForResponse("**/api/avisos");
        caja.programa.kill("SIGSTOP");
        await pagina.clock.runFor("01:00");
        await pagina.clock.runFor("00:10");
        await celular.ver("Reconectando…", "No se pudo conectar con la caja.", "Cortes anteriores");
        caja.programa.kill("SIGCONT");
        await celular.ver("En vivo");
    });

    await prueba.test("a card sale in doubt outlives the cut, and one that never arrived is told", async () => {
        const dejarEnDuda = async (precio, falla) => {
            await celular.ir("cuenta");
            await celular.ir("cobrar");
            await celular.llenar({ "Otro precio": precio });
            await celular.tocar("Agregar", `Cobrar $${precio}.00 con tarjeta`);
            rele.falla = falla;
            await celular.tocar("Ya se pagó");
            await celular.ver(`La venta de $${precio}.00 pudo quedar registrada`);
            rele.falla = "";
            await celular.tocar("Regresar");
        };
        await dejarEnDuda("82", "perder");
        const turno = caja.sql("SELECT id FROM shifts WHERE closed_at IS NULL");
        caja.sql(`UPDATE shifts SET closed_at = datetime() WHERE id = ${turno}`);
        await celular.ir("cuenta");
        await celular.ir("cobrar");
        await celular.tocar("Una pieza más de Prenda", "Cobrar $164.00 con tarjeta");
        await celular.ver("La caja no tiene un turno abierto.");
        await celular.tocar("Una pieza menos de Prenda", "Cobrar $82.00 con tarjeta", "Ya se pagó");
        await celular.ver("Venta registrada", "$82.00 con tarjeta");
        assert.equal(caja.sql("SELECT count(*) FROM sales WHERE card = 8200"), "1");
        caja.sql(`UPDATE shifts SET closed_at = NULL WHERE id = ${turno}`);

        await dejarEnDuda("83", "cortar");
        await celular.tocar("Una pieza más de Prenda", "Cobrar $166.00 con tarjeta");
        rele.falla = "perder";
        await celular.tocar("Ya se pagó");
        await celular.ver("La venta de $166.00 pudo quedar registrada");
        rele.falla = "";
        await celular.tocar("Ya se pagó");
        await celular.ver("$166.00 con tarjeta", "La venta de $83.00 que se quedó sin respuesta no está registrada.");
        await celular.tocar("Cobrar otra venta");
    });

    await prueba.test("the next user finds nothing of hers, and she finds her cart again", async () => {
        const otra = await celular.contexto.newPage();
        await otra.goto(`${caja.url}/#/adm/pagos/personal`);
        await otra.getByText("Sueldo").first().waitFor();
        await pagina.bringToFront();
        const carrito = async () => {
            await celular.ir("cobrar");
            await celular.llenar({ "Otro precio": "33" });
            await celular.tocar("Agregar");
        };
        const salir = async () => {
            await celular.ir("cuenta");
            await celular.tocar("Cerrar sesión");
            await celular.ver("Cerraste tu sesión.");
        };
        await carrito();
        await celular.contexto.setOffline(true);
        await celular.ir("cuenta");
        await celular.tocar("Cerrar sesión");
        await celular.ver("No se pudo conectar con la caja.", "Nerea");
        await celular.contexto.setOffline(false);
        await salir();
        await otra.getByText("Consulta de la caja").waitFor();
        await celular.entrar(NEREA);
        await celular.ir("cobrar", "Cobrar $33.00 con tarjeta");
        await salir();
        await celular.entrar(IVET);
        await salir();
        await celular.entrar(NEREA);
        await celular.ir("cobrar", "Agrega lo que se lleva");

        await celular.ir("adm/pagos", "Gastos del mes");
        caja.sql(`UPDATE users SET role = 'empleada' WHERE name = 'Nerea'; ${AVISAR}`);
        await celular.ver("Tu nombre y cerrar sesión");
    });
    celular.terminar();
});
