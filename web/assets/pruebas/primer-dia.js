// A shop's first day, from an empty folder to a sale on the owner's phone, with the keyboard alone. CI plays it with
// the optimised program. It takes the port of a new shop, so no other till may be running:
//     TENDORA_BUILD=$PWD/build/release node web/assets/pruebas/primer-dia.js
import assert from "node:assert/strict";
import test from "node:test";
import { Caja, ESPERAR_VENTANA, hasta, NEREA } from "./caja.js";
import { Celular } from "./celular.js";

test("the first day", { timeout: 120_000 }, async (prueba) => {
    const caja = await Caja.instalar(prueba);
    const guardado = (consulta, valor) => hasta(`${consulta} gives ${valor}`, () => caja.sql(consulta) === valor);
    caja.puerto = 8443;
    assert.ok(!(await caja.contesta()), `another program listens on port ${caja.puerto}`);

    caja.arrancar();
    await caja.usar(ESPERAR_VENTANA, "key Tab", "key space");
    await hasta("it starts again as the shop's till", () => caja.contesta());

    await caja.usar(ESPERAR_VENTANA, "type Lunares", "key Tab", `type ${NEREA.nombre}`, "key Tab Tab Tab");
    await caja.usar(`type ${NEREA.nip}`, "key Tab", `type ${NEREA.nip}`, "key Return");
    await guardado("SELECT name, role FROM users", "Nerea|admin");

    await caja.usar("type 500", "key Return");
    await guardado("SELECT opening_cash FROM shifts", "50000");

    await caja.usar("type 137.50", "key Return", "type 45", "key Return", "key F12", "type 200", "key Return");
    await guardado("SELECT id, total FROM sales", "1|18250");

    const celular = await Celular.abrir(prueba, caja);
    await celular.entrar(NEREA);
    await celular.ver("$182.50");
    await celular.pagina.getByText("Folio 1").click();
    await celular.ver("$137.50", "$45.00", "Efectivo recibido", "$200.00", "$17.50");
    celular.terminar();
});
