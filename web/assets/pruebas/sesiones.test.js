// The till starts anew, and with that every session ends, at each step of a change and of a card sale. What was sent is
// made once or not at all, and the phone never says the opposite.
import assert from "node:assert/strict";
import test from "node:test";
import { Caja, hasta, IVET, NEREA } from "./caja.js";
import { Celular } from "./celular.js";

test("the end of a session", async (prueba) => {
    const caja = await Caja.abrir(prueba);
    await caja.ponerRele(prueba);
    const { rele } = caja;
    const celular = await Celular.abrir(prueba, caja);
    const { pagina } = celular;
    await celular.descartarAvisos();
    await celular.entrar(NEREA);
    caja.sql("UPDATE shifts SET opening_cash = 1000000 WHERE closed_at IS NULL");

    const terminarSesion = async () => {
        await caja.apagar();
        await caja.prender();
        await celular.ver("Consulta de la caja");
    };
    const retiros = () => caja.sql("SELECT count(*) FROM movements WHERE kind = 'retiro' AND note = 'Agua'");
    const ventas = () => caja.sql("SELECT id, card FROM sales ORDER BY id DESC LIMIT 1");
    const noDice = async (texto) => assert.equal(await pagina.getByText(texto).count(), 0, texto);

    const pasos = [
        { cuando: "before the tap", guardados: 0, despues: "no se guardó" },
        { cuando: "with the request on its way", falla: "cortar", guardados: 0, despues: "pudo haberse guardado" },
        { cuando: "with the answer on its way", falla: "retener", guardados: 1, despues: "sí se guardó" },
        {
            cuando: "with its window left",
            falla: "retener",
            atras: true,
            guardados: 1,
            despues: "sí se guardó",
        },
        { cuando: "with the answer lost", falla: "perder", guardados: 1, despues: "pudo haberse guardado" },
    ];
    for (const { cuando, falla = "", atras, guardados, despues } of pasos) {
        await prueba.test(`${cuando}, a withdrawal is told after the login and stored once at most`, async () => {
            const antes = Number(retiros());
            const { retenidos } = rele;
            await celular.ir("adm/caja", "Efectivo que debe haber");
            await celular.tocar("Registrar retiro");
            await celular.rechaza({ Cantidad: "50", Motivo: "Agua" }, "Corregir");
            rele.falla = falla;
            if (falla) await celular.tocar("Registrar retiro");
            if (falla === "retener") await hasta("the answer is on its way", () => rele.retenidos > retenidos);
            else if (falla) await celular.ver("El cambio pudo haberse guardado.");
            else await pagina.context().clearCookies();
            if (atras) await pagina.goBack();
            if (falla) await terminarSesion();
            else await celular.tocar("Registrar retiro");
            rele.falla = "";
            await celular.ver("Consulta de la caja");
            await noDice("Retiro de");
            if (falla) await celular.ver("Un cambio pudo haberse guardado.");

            await celular.entrar(NEREA);
            await celular.ver(`Este cambio ${despues}`, "Retiro de $50.00");
            assert.equal(Number(retiros()), antes + guardados);
            await pagina.reload();
            await celular.ver("Retiro de $50.00");
            await celular.revisar(`despues de ${falla || "nada"}`);
            await celular.tocar("Entendido");
            await noDice("Retiro de $50.00");
            await pagina.reload();
            await celular.ver("ticket promedio");
            await noDice("Retiro de $50.00");
        });
    }

    const llevar = async (...precios) => {
        await celular.ir("inicio");
        await celular.ir("cobrar", "Toca lo que se lleva");
        for (const precio of precios) {
            await celular.llenar({ "Otro precio": precio });
            await celular.tocar("Agregar");
        }
    };

    await prueba.test("with the card in the terminal, the phone asks, and what was shown is booked", async () => {
        const [id, nombre, precio] = caja
            .sql("SELECT id, name, price / 100 FROM categories WHERE active AND NOT auto AND price > 10000 LIMIT 1")
            .split("|");
        await celular.ir("cobrar", "Toca lo que se lleva");
        await pagina.locator(".articulos button", { hasText: nombre }).first().click();
        const cobrar = `Cobrar $${precio}.00 con tarjeta`;
        await celular.tocar(cobrar);
        await celular.ver("Pasa la tarjeta en la terminal por");
        caja.sql(`UPDATE categories SET price = price + 500 WHERE id = ${id}`);
        await terminarSesion();
        await noDice("Un cambio pudo haberse guardado.");
        await celular.entrar(NEREA);
        await celular.ver(`Falta terminar la venta de $${precio}.00 con tarjeta.`);
        await celular.ir("cobrar");
        await celular.llenar({ "Teléfono del cliente": "6140000000" });
        await celular.tocar(cobrar);
        await celular.ver("Escribe el nombre del cliente nuevo");
        const seVe = () => {
            const { x, bottom } = document.activeElement.getBoundingClientRect();
            return document.elementFromPoint(x + 20, bottom - 5) === document.activeElement;
        };
        await hasta("nothing covers the field that she is sent to", () => pagina.evaluate(seVe));
        await celular.llenar({ "Teléfono del cliente": "" });
        await celular.tocar(cobrar);
        await celular.ver("¿Se cobró?", `${nombre} ahora cuesta $${Number(precio) + 5}.00`);
        await celular.revisar("tarjeta en la terminal");
        caja.sql(`UPDATE categories SET active = 0 WHERE id = ${id}`);
        await celular.tocar("Ya se pagó");
        await celular.ver("Venta registrada", `$${precio}.00 con tarjeta`);
        assert.match(ventas(), new RegExp(`\\|${precio}00$`));
        await celular.ir("inicio", "ticket promedio");
        await noDice("Falta terminar la venta");
    });

    await prueba.test("a card that was passed is not asked for again, whatever refuses the sale", async () => {
        const antes = ventas();
        await llevar("91");
        const turno = caja.sql("SELECT id FROM shifts WHERE closed_at IS NULL");
        await celular.tocar("Cobrar $91.00 con tarjeta");
        await celular.ver("Pasa la tarjeta en la terminal por");
        caja.sql(`UPDATE shifts SET closed_at = datetime() WHERE id = ${turno}`);
        await celular.tocar("Ya se pagó");
        await celular.ver("La caja no tiene un turno abierto.", "La tarjeta ya se pasó por");
        await pagina.reload();
        await celular.ver("La tarjeta ya se pasó por $91.00");
        await terminarSesion();
        await celular.entrar(NEREA);
        assert.equal(ventas(), antes);
        caja.sql(`UPDATE shifts SET closed_at = NULL WHERE id = ${turno}`);
        await celular.ir("cobrar");
        await celular.tocar("Cobrar $91.00 con tarjeta");
        await celular.ver("Solo falta registrar la venta");
        await celular.tocar("Ya se pagó");
        await celular.ver("Venta registrada", "$91.00 con tarjeta");
        assert.match(ventas(), /\|9100$/);
    });

    await prueba.test("with the sale on its way, it is registered once", async () => {
        await llevar("92");
        await celular.tocar("Cobrar $92.00 con tarjeta");
        rele.falla = "perder";
        await celular.tocar("Ya se pagó");
        await celular.ver("La venta de $92.00 pudo quedar registrada");
        await terminarSesion();
        rele.falla = "";
        await celular.ver("Un cambio pudo haberse guardado.");
        await celular.entrar(NEREA);
        await celular.ir("cobrar", "La venta de $92.00 pudo quedar registrada");
        const telefono = caja.sql("SELECT phone FROM customers WHERE length(phone) = 10 LIMIT 1");
        await celular.llenar({ "Teléfono del cliente": telefono });
        await celular.tocar("Cobrar $92.00 con tarjeta", "Ya se pagó");
        await celular.ver("Venta registrada", "$92.00 con tarjeta");
        assert.equal(caja.sql("SELECT count(*) FROM sales WHERE card = 9200"), "1");
    });

    await prueba.test("garments taken out and put back, or a second tab, leave what a card has paid", async () => {
        await llevar("95", "96");
        await celular.tocar("Cobrar $191.00 con tarjeta");
        await celular.ver("Pasa la tarjeta en la terminal por");
        const otra = await celular.contexto.newPage();
        await otra.goto(`${caja.url}/#/cobrar`);
        await otra.getByText("La tarjeta se quedó en la terminal por $191.00").waitFor();
        const loQueEscribe = await otra.evaluate(() => {
            const guardado = localStorage.tn_cobro;
            localStorage.tn_cobro = ""; // as if its sale had just been registered
            pintarCobro();
            const escrito = localStorage.tn_cobro;
            localStorage.tn_cobro = guardado;
            return escrito;
        });
        assert.equal(loQueEscribe, "", "a page that only shows the card brings it back");
        await pagina.bringToFront();
        await pagina.reload();
        const menos = async () => (await celular.control("Una pieza menos de Prenda")).click();
        await menos();
        await celular.ver("Cobrar $96.00 con tarjeta");
        await celular.llenar({ "Otro precio": "95" });
        await celular.tocar("Agregar", "Cobrar $191.00 con tarjeta");
        await celular.ver("¿Se cobró?");
        await celular.tocar("Regresar");
        await menos();
        await celular.ver("Cobrar $96.00 con tarjeta");
        await menos();
        await celular.tocar("Cobrar $191.00 con tarjeta", "Ya se pagó");
        await celular.ver("Venta registrada", "$191.00 con tarjeta");
        await otra.getByText("Agrega lo que se lleva").waitFor();

        await llevar("97");
        await celular.tocar("Cobrar $97.00 con tarjeta");
        await celular.ver("Pasa la tarjeta en la terminal por");
        await otra.bringToFront();
        await otra.locator(".articulos button").first().click();
        await otra.close();
        await pagina.reload();
        await celular.tocar("Cobrar $97.00 con tarjeta", "Ya se pagó");
        await celular.ver("Venta registrada", "$97.00 con tarjeta");
    });

    await prueba.test("she says that it was not charged, and another's login leaves nothing of a card", async () => {
        await llevar("93");
        await celular.tocar("Cobrar $93.00 con tarjeta");
        await celular.ver("Pasa la tarjeta en la terminal por");
        await pagina.reload();
        await celular.tocar("Cobrar $93.00 con tarjeta", "No se cobró");
        await celular.tocar("Cobrar $93.00 con tarjeta");
        await celular.ver("Pasa la tarjeta en la terminal por");
        await pagina.reload();
        await celular.ver("La tarjeta se quedó en la terminal por $93.00");
        await pagina.context().clearCookies();
        await pagina.reload();
        await celular.entrar(IVET);
        assert.doesNotMatch(await pagina.evaluate(() => JSON.stringify(localStorage)), /9300/);
        assert.equal(caja.sql("SELECT count(*) FROM sales WHERE card = 9300"), "0");
        await pagina.context().clearCookies();
        await pagina.reload();
        await celular.entrar(NEREA);
        await celular.ver("Venta de $93.00 con tarjeta. Si la tarjeta se cobró");
    });

    await prueba.test("a corrected name is no other person", async () => {
        await llevar("94");
        caja.sql("UPDATE users SET name = 'Nerea Ruiz' WHERE name = 'Nerea'");
        caja.sql("INSERT INTO audit(at, action, detail) VALUES(datetime(), 'usuario', '')");
        await pagina.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
        await pagina.waitForFunction(() => localStorage.tn_nombre === "Nerea Ruiz");
        await celular.ir("cuenta", "Nerea Ruiz");
        await celular.ir("cobrar", "Cobrar $94.00 con tarjeta");
    });
    celular.terminar();
});
