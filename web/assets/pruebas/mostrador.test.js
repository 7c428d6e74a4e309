// Ivet works at the till's own window while the phones watch: hers, then the owner's.
import assert from "node:assert/strict";
import test from "node:test";
import { Caja, hasta, IVET, NEREA } from "./caja.js";
import { Celular, HOSTIL } from "./celular.js";

test("the counter and the phones", async (prueba) => {
    const caja = await Caja.abrir(prueba, { dominio: "localhost" });
    const celular = await Celular.abrir(prueba, caja);
    const { pagina, contexto } = celular;

    await prueba.test("an employee sees her sale arrive, and only what is hers", async () => {
        await celular.entrar(IVET);
        await celular.revisar("empleada inicio");
        const folio = Number(caja.sql("SELECT max(id) + 1 FROM sales"));
        await caja.entrar(IVET);
        await caja.usar("type 137", "key Return", "key F12", "type 200");
        const vendida = hasta(
            "the till sells",
            () => caja.sql(`SELECT total FROM sales WHERE id = ${folio}`) === "13700",
        ).then(Date.now);
        const vista = pagina
            .locator(".fila.nueva", { hasText: `Folio ${folio}` })
            .waitFor()
            .then(Date.now);
        await caja.usar("key Return");
        const [desde, llegada] = await Promise.all([vendida, vista]);
        console.log(`the sale was shown ${llegada - desde} ms after it was stored`);
        assert.ok(llegada - desde < 5000, "the sale took its time");
        // There is no printer: its warning lies over the change.
        await caja.usar("sleep 1", "key Escape", "key Escape");

        await pagina.getByText(`Folio ${folio}`).click();
        await celular.ver("Efectivo recibido", "$63.00");
        assert.doesNotMatch(await pagina.innerText("main"), /Cancelar ticket|Borrar/);
        await celular.tocar("‹ Volver", "Reportes");
        await celular.ver("Aquí ves solo tus ventas del turno actual.", "Por producto");
        assert.doesNotMatch(await pagina.innerText("main"), /Ayer|Por cajera/);
        await celular.visitar("corte", "Tu último turno cerrado");
        await celular.visitar("apartados", "Aquí ves solo los apartados que tú registraste.");
        await celular.visitar("cancelaciones", "Aquí ves solo lo tuyo del turno actual.");
        await celular.ir("bitacora", "Esta sección es solo para administración.");
        await celular.ir("adm/usuarios", "Tu nombre y cerrar sesión");
        assert.deepEqual(await pagina.locator(".menu b").allInnerTexts(), ["Cancelaciones y cambios", "Mi cuenta"]);
        await celular.visitar("cuenta", "Empleada");
        await celular.tocar("Cerrar sesión");
        await celular.ver("Cerraste tu sesión.");
        await pagina.reload();
        await celular.ver("Consulta de la caja");
    });

    await prueba.test("the app can be installed, and shows what is pushed to it", async () => {
        await celular.entrar(NEREA);
        const chrome = await contexto.newCDPSession(pagina);
        await pagina.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
        assert.deepEqual((await chrome.send("Page.getInstallabilityErrors")).installabilityErrors, []);
        await contexto.grantPermissions(["notifications"]);
        await celular.visitar("avisos-celular", "Activar avisos con sonido");

        const registrado = new Promise((listo) =>
            chrome.on("ServiceWorker.workerRegistrationUpdated", ({ registrations: [uno] }) => uno && listo(uno)),
        );
        await chrome.send("ServiceWorker.enable");
        const { registrationId } = await registrado;
        const mostradas = () =>
            pagina.evaluate(async () =>
                (await (await navigator.serviceWorker.ready).getNotifications()).map(
                    ({ title, body }) => `${title}: ${body}`,
                ),
            );
        for (const [data, esperada] of [
            [JSON.stringify({ titulo: "Aviso", texto: HOSTIL, tag: "n1" }), `Aviso: ${HOSTIL}`],
            ["sin forma", "Tendora: sin forma"],
        ]) {
            // Asking for the notifications while one is being shown can make Chromium forget it: push until it is there.
            await hasta(esperada, async () => {
                await chrome.send("ServiceWorker.deliverPushMessage", { origin: caja.url, registrationId, data });
                await pagina.waitForTimeout(500);
                return (await mostradas()).includes(esperada);
            });
        }
    });

    await prueba.test("a permission is granted and taken back, and a notice is seen", async () => {
        await celular.tocar("Ventas");
        await caja.pedirPermiso();
        await celular.ver("Ivet pide permiso");
        await celular.revisar("permiso");
        await celular.tocar("Autorizar");
        await celular.llenar({ NIP: NEREA.nip });
        await celular.revisar("autorizar");
        await celular.tocar("Autorizar");
        await celular.ver("Permiso activo · Ivet", "Lo autorizó Nerea");
        assert.equal(caja.sql("SELECT count(*) FROM audit WHERE action = 'autorizado_celular'"), "1");
        await celular.tocar("Quitar permiso");
        await pagina.getByText("Permiso activo").waitFor({ state: "detached" });

        await caja.avisar("<u>bolsas</u>");
        await celular.ver("Aviso de la caja · Ivet", "<u>bolsas</u>");
        await celular.revisar("aviso");
        const recado = pagina.locator(".recado", { hasText: "bolsas" });
        await recado.getByRole("button", { name: "Descartar" }).click();
        await pagina.reload();
        await celular.ver("En vivo", "ticket promedio");
        assert.equal(await recado.count(), 0);
        await pagina.evaluate(() => localStorage.removeItem("avisosDescartados"));
        await pagina.reload();
        await recado.getByRole("button", { name: "Enterado" }).click();
        await recado.waitFor({ state: "detached" });
        await celular.tocar("Visible");
        await celular.ver("Te ocultaste", /^\s*Oculto\s*$/);
    });
    celular.terminar();
});
