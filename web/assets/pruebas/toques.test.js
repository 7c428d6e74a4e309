// A thumb that taps twice, as thumbs do: the second tap answers nothing that came after the first. One that taps on is
// answered all the same.
import assert from "node:assert/strict";
import { join } from "node:path";
import test from "node:test";
import { setTimeout as pausa } from "node:timers/promises";
import { Caja, NEREA } from "./caja.js";
import { Celular } from "./celular.js";

test("a second tap", async (prueba) => {
    const caja = await Caja.abrir(prueba);
    const celular = await Celular.abrir(prueba, caja);
    const { pagina } = celular;
    const bitacora = join(caja.carpeta, "datos/web/bitacora.db");
    await celular.entrar(NEREA);

    /** Taps where it stands now, whatever comes there. */
    async function pulgarEn(nombre) {
        const { x, y, width, height } = await (await celular.control(nombre)).boundingBox();
        return () => pagina.touchscreen.tap(x + width / 2, y + height / 2);
    }

    async function tocarSeguido(nombre, veces = 2) {
        const tocar = await pulgarEn(nombre);
        for (let vez = 0; vez < veces; vez++) {
            await tocar();
            await pausa(450);
        }
    }

    await prueba.test("marks no second notice as seen", async () => {
        caja.sql(
            `INSERT INTO notas_caja(en, de_id, de, texto)
             SELECT datetime('now', 'localtime'), -1, 'Alerta', 'Cajón abierto ' || value FROM generate_series(1, 30)`,
            bitacora,
        );
        await pagina.reload();
        await celular.ver("Cajón abierto 30");
        const { height } = await pagina.locator("#capa-notas").boundingBox();
        assert.ok(height <= pagina.viewportSize().height / 3, `the notices take ${height} px`);
        await tocarSeguido("Enterado");
        await celular.ver("Cajón abierto 29");
        assert.equal(caja.sql("SELECT count(*) FROM notas_vistas", bitacora), "1");
    });

    await prueba.test("does not hold up a calm thumb", async () => {
        const tocar = await pulgarEn("Enterado");
        await tocar();
        await pagina.getByText("Cajón abierto 29").waitFor({ state: "detached" });
        await pausa(700);
        await tocar();
        await pausa(600);
        await tocar();
        await pagina.getByText("Cajón abierto 28").waitFor({ state: "detached" });
    });

    await prueba.test(
        "needs no scrolling to the first notice's buttons, on a small phone with large letters",
        async () => {
            caja.sql(`UPDATE notas_caja SET texto = '${"Cajón abierto sin venta. ".repeat(6)}'`, bitacora);
            await pagina.setViewportSize({ width: 277, height: 492 });
            await pagina.reload();
            await celular.ver("Cajón abierto sin venta.");
            const [panel, primera] = await Promise.all(
                ["#capa-notas", ".recado"].map((cual) => pagina.locator(cual).first().boundingBox()),
            );
            assert.ok(primera.height > panel.height / 2 && primera.y + primera.height <= panel.height);
            await pagina.setViewportSize({ width: 360, height: 740 });
            await celular.descartarAvisos();
            await pagina.reload();
        },
    );

    await prueba.test("puts nothing into the cart", async () => {
        await celular.tocar("Más");
        await tocarSeguido(/^Cobrar con tarjeta/);
        await celular.ver("Agrega lo que se lleva");
    });

    await prueba.test("forgets no card that was left in the terminal", async () => {
        await celular.llenar({ "Otro precio": "80" });
        await celular.tocar("Agregar", "Cobrar $80.00 con tarjeta");
        await celular.ver("Pasa la tarjeta en la terminal por");
        await pagina.reload();
        await tocarSeguido("Cobrar $80.00 con tarjeta", 3);
        await celular.ver("¿Se cobró?");
        await celular.tocar("No se cobró");
    });

    await prueba.test("takes no piece of the next garment, nor does a third", async () => {
        await celular.tocar(/^Playera/, /^Pantalón/);
        const menos = await celular.control("Una pieza menos de Prenda");
        // From outside, taps come late on a busy machine. Timers within the page keep their order.
        await menos.evaluate(async (boton) => {
            boton.scrollIntoView({ block: "center" });
            const { x: clientX, y: clientY } = boton.getBoundingClientRect();
            const tocar = () => {
                const tocado = document.elementFromPoint(clientX + 20, clientY + 20);
                tocado.dispatchEvent(new PointerEvent("pointerdown", { clientX, clientY, bubbles: true }));
                tocado.click();
            };
            for (const cuando of [0, 300]) setTimeout(tocar, cuando);
            await new Promise((listo) => setTimeout(listo, 600));
            tocar();
        });
        await celular.ver("2 piezas ·");
    });

    await prueba.test("confirms nothing that nobody has read, while the keyboard is free", async () => {
        await celular.ir("adm/caja");
        await celular.tocar("Registrar ingreso");
        await celular.llenar({ Cantidad: "10,000,000", Motivo: "Cambio" });
        await celular.tocar("Revisar");
        await celular.ver("La cantidad más grande que se puede escribir es $9,999,999.99.");
        await celular.llenar({ Cantidad: "20" });
        await tocarSeguido("Revisar");
        await celular.ver("Ingreso de $20.00.");
        assert.deepEqual(caja.cambios(), []);
        await pagina.keyboard.press("Tab");
        await pagina.keyboard.press("Enter");
        await tocarSeguido("Revisar", 6);
        await celular.ver("Ingreso de $20.00 registrado.");
        assert.equal(caja.cambios().length, 1);
    });
    celular.terminar();
});
