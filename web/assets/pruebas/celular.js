// A phone in Chromium: it taps what it sees, and holds every page that it is shown to the same rules.
import axe from "axe-core";
import assert from "node:assert/strict";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { hasta } from "./caja.js";

/** With a folder named here, every page and window is also checked and pictured at the other widths. */
const FOTOS = process.env.TENDORA_FOTOS;
/** The narrowest is a phone with its text enlarged by half. */
const ALTURAS = { 240: 490, 360: 740, 390: 844, 768: 1024, 1440: 900 };

/** Must be shown as it stands, wherever it is typed or stored. */
export const HOSTIL = `<u id=x>"&lt;'</u>`;

/** Puts it into every name and note of a shop, but for those who log in. */
export const TIENDA_HOSTIL = [
    ["users", "name", "name LIKE 'Sarai %'"],
    ["customers", "name"],
    ["customers", "notes"],
    ["customers", "address"],
    ["categories", "name"],
    ["sale_items", "description"],
    ["layaway_items", "description"],
    ["sales", "cancel_reason", "cancel_reason <> ''"],
    ["shifts", "notes"],
    ["movements", "note", "kind IN ('retiro', 'ingreso')"],
    ["audit", "detail"],
    ["stock_entries", "note"],
]
    .map(
        ([tabla, columna, donde = "true"]) =>
            `UPDATE ${tabla} SET ${columna} = ${columna} || ' ${HOSTIL.replace("'", "''")}' WHERE ${donde};`,
    )
    .join("");

export class Celular {
    fallas = [];

    static async abrir(prueba, caja) {
        const celular = new Celular();
        celular.caja = caja;
        const perfil = mkdtempSync(join(tmpdir(), "tendora-celular-"));
        celular.contexto = await chromium.launchPersistentContext(perfil, {
            executablePath: "/usr/bin/chromium",
            args: ["--ignore-certificate-errors"],
            viewport: { width: 360, height: ALTURAS[360] },
            hasTouch: true,
            ignoreHTTPSErrors: true,
            locale: "es-MX",
            reducedMotion: "reduce",
        });
        prueba.after(async () => {
            await celular.contexto.close();
            rmSync(perfil, { recursive: true, force: true });
        });
        const pagina = (celular.pagina = celular.contexto.pages()[0]);
        pagina.setDefaultTimeout(30_000);
        pagina.on("pageerror", (error) => celular.fallas.push(error.stack));
        // A violation of the content security policy is told on the console too.
        pagina.on("console", (mensaje) => {
            if (mensaje.type() === "error" && !mensaje.text().startsWith("Failed to load resource"))
                celular.fallas.push(mensaje.text());
        });
        await pagina.goto(caja.url);
        return celular;
    }

    /** The topmost window, or else the page. */
    async alFrente() {
        const ventanas = this.pagina.getByRole("dialog");
        for (const capa of ["#capa-nip", "#capa-hoja"])
            if (await this.pagina.locator(capa).locator(ventanas).count()) return this.pagina.locator(capa);
        return this.pagina;
    }

    async control(nombre) {
        await this.pagina.waitForFunction(() => !document.querySelector("[id^=escudo-]:not([hidden])"));
        const donde = await this.alFrente();
        const como = { name: nombre, exact: true };
        return donde.getByRole("button", como).or(donde.getByRole("link", como)).first();
    }

    async tocar(...nombres) {
        for (const nombre of nombres) await (await this.control(nombre)).click();
    }

    /** By the beginning of each field's label: a text is typed, true ticks, [n] chooses from a list. */
    async llenar(campos) {
        for (const [etiqueta, valor] of Object.entries(campos)) {
            const campo = (await this.alFrente())
                .getByLabel(new RegExp(`^\\s*${etiqueta.replace(/[()$]/g, "\\$&")}`))
                .and(this.pagina.locator("input, textarea, select"))
                .first();
            if (Array.isArray(valor)) await campo.selectOption({ index: valor[0] });
            else if (typeof valor === "boolean") await campo.setChecked(valor);
            else await campo.fill(valor);
        }
    }

    async ver(...textos) {
        for (const texto of textos) {
            await this.pagina
                .getByText(texto)
                .filter({ visible: true })
                .first()
                .waitFor()
                .catch(async () => {
                    assert.fail(
                        `${texto} is not shown:\n${(await this.pagina.innerText("body")).slice(-1500)}\n${this.fallas}`,
                    );
                });
        }
    }

    async sinVentana() {
        await this.pagina
            .getByRole("dialog")
            .waitFor({ state: "detached" })
            .catch(async () => assert.fail(await this.pagina.getByRole("dialog").innerText()));
    }

    async ir(ruta, ...textos) {
        await this.pagina.evaluate(
            (fragmento) =>
                new Promise((listo) => {
                    if (location.hash === fragmento) listo();
                    addEventListener("hashchange", listo, { once: true });
                    location.hash = fragmento;
                }),
            `#/${ruta}`,
        );
        await this.cargada();
        await this.ver(...textos);
    }

    async cargada() {
        await this.pagina.locator(".hueso").first().waitFor({ state: "detached" });
    }

    /** Beforehand, so that the alerts which a journey raises don't lie over its pages. */
    async descartarAvisos() {
        await this.pagina.evaluate(() => (localStorage.avisosDescartados = JSON.stringify([...Array(200).keys()])));
    }

    async entrar({ nombre, nip }) {
        await this.llenar({ "Tu nombre": nombre, NIP: nip });
        await this.tocar("Entrar");
        await this.ver("En vivo", "ticket promedio");
    }

    /** A whole change: its button, its fields, what it says will happen, and the confirmation, tapped twice. */
    async cambiar(boton, campos, resumen, confirmar) {
        if (boton) await this.tocar(boton);
        const ventana = this.pagina.getByRole("dialog");
        const titulo = await ventana.getByRole("heading").innerText();
        await this.llenar(campos);
        await this.revisar(titulo);
        await this.tocar("Revisar");
        await this.ver("Corregir", resumen);
        await this.revisar(`${titulo} resumen`, { conAxe: false });
        await this.confirmar(confirmar);
        await this.sinVentana();
    }

    /**
     * Taps twice. On a bad line the page must say that the answer is missing, and a second try must change nothing
     * twice: each change leaves one entry in the log.
     */
    async confirmar(boton) {
        const { rele } = this.caja;
        const antes = rele && this.caja.cambios();
        await (await this.control(boton)).dblclick();
        if (!rele?.falla) return;
        const { falla } = rele;
        const duda = this.pagina.getByText("No llegó la respuesta de la caja").first();
        const abierto = this.pagina.locator("[role=dialog], [data-ocupado]:disabled");
        await hasta(`${boton} ends`, async () => (await duda.isVisible()) || !(await abierto.count()));
        if (await duda.isVisible()) {
            if (falla === "cortar") assert.deepEqual(this.caja.cambios(), antes);
            rele.falla = "";
            await this.tocar(boton);
            await hasta(`${boton} ends`, async () => !(await abierto.count()));
            rele.falla = falla;
        }
        const nuevos = this.caja
            .cambios()
            .slice(antes.length)
            .filter((linea) => !linea.includes("|Respaldo|")); // each tap makes another
        assert.equal(new Set(nuevos.map((linea) => linea.replace(/^\d+/, ""))).size, nuevos.length, nuevos.join("\n"));
    }

    /** The open window refuses these values, and stays. */
    async rechaza(campos, mensaje) {
        await this.llenar(campos);
        await this.tocar("Revisar");
        await this.ver(mensaje);
    }

    async visitar(ruta, ...textos) {
        await this.ir(ruta, ...textos);
        await this.revisar(ruta);
    }

    async revisar(nombre, { conAxe = true } = {}) {
        await this.cargada();
        for (const ancho of FOTOS ? [1440, 768, 390, 240, 360] : [240, 360]) {
            await this.pagina.setViewportSize({ width: ancho, height: ALTURAS[ancho] });
            for (const falta of await this.pagina.evaluate(buscarFaltas))
                this.fallas.push(`${nombre} (${ancho}): ${falta}`);
            if (FOTOS) await this.retratar(nombre, ancho);
        }
        if (!conAxe) return;
        if (!(await this.pagina.evaluate(() => "axe" in window))) await this.pagina.evaluate(axe.source);
        this.fallas.push(...(await this.pagina.evaluate(faltasDeAxe)).map((falta) => `${nombre}: ${falta}`));
    }

    async retratar(nombre, ancho) {
        const archivo = `${process.argv[1].match(/(\w+)\.test/)[1]}-${nombre.replace(HOSTIL, "").replace(/[^\p{L}\d]+/gu, "-")}.png`;
        await this.pagina.screenshot({ path: join(FOTOS, String(ancho), archivo) });
    }

    terminar() {
        if (this.caja.rele?.falla) console.log(`${this.caja.rele.estropeados} changes were spoilt on their way`);
        assert.deepEqual(this.fallas, []);
    }
}

// These two run in the page.

function buscarFaltas() {
    const faltas = [];
    const nombrar = (elemento) => elemento.outerHTML.slice(0, 120);
    if (document.querySelector("u")) faltas.push("stored text became markup");
    if (/undefined|NaN|\bnull\b|\[object/.test(document.body.innerText.replace(/\{.*\}/g, "")))
        faltas.push("a value is missing");
    for (const caja of document.querySelectorAll("html, .ventana, .tarjeta, .fila, .heroe, .boton, #barra")) {
        if (caja.scrollWidth > caja.clientWidth + 1) faltas.push(`too wide: ${nombrar(caja)}`);
    }
    for (const texto of document.querySelectorAll("#contenido *, .ventana *")) {
        const { offsetWidth: ancho, offsetHeight: alto } = texto;
        if (!texto.childElementCount && ancho < 45 && alto > 70 && texto.checkVisibility())
            faltas.push(`letter below letter: ${nombrar(texto)}`);
    }
    for (const control of document.querySelectorAll("a, button, input, select, textarea, summary")) {
        const { width, height } = (control.closest(".opcion") ?? control).getBoundingClientRect();
        if (width > 0 && Math.min(width, height) < 43.5) faltas.push(`too small: ${nombrar(control)}`);
    }
    return faltas;
}

async function faltasDeAxe() {
    // The first entries of a long list stand for the others.
    const exclude = [".filas > :nth-child(n + 7)", ".renglon:nth-child(n + 7)", "option"];
    // A sale's row is read aloud as "Ticket 12, …" on purpose, though it shows "Folio 12".
    const rules = { "label-content-name-mismatch": { enabled: false } };
    const { violations } = await window.axe.run({ exclude }, { resultTypes: ["violations"], preload: false, rules });
    return violations
        .filter(({ impact }) => impact === "serious" || impact === "critical")
        .map(({ id, nodes }) => `${id}: ${nodes[0].html} ${nodes[0].failureSummary}`);
}
