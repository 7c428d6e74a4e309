// How fast the pages are with the five-year shop and a processor four times slower. Run on demand:
//     TENDORA_BUILD=$PWD/build/release node web/assets/pruebas/medir.js
import test from "node:test";
import { Caja, NEREA } from "./caja.js";
import { Celular } from "./celular.js";

const PAGINAS = [
    "apartados/activos",
    "apartados/todos",
    "reportes",
    "corte",
    "cancelaciones",
    "clientes",
    "inventario",
    "cobrar",
    "adm/clientes",
    "adm/inventario",
    "adm/pagos/historial",
    "adm/config",
];
const VECES = 3;

/** In the page: from `desde`, or else from the last answer, until the picture with the data is drawn. */
function cronometrar(desde) {
    return new Promise((listo) => {
        const vigia = new MutationObserver(() => {
            if (!document.querySelector("#contenido > *") || document.querySelector(".hueso")) return;
            const respuesta = performance.getEntriesByType("resource").findLast(({ name }) => name.includes("/api/"));
            if (!respuesta) return;
            vigia.disconnect();
            requestAnimationFrame(() => setTimeout(() => listo(performance.now() - (desde ?? respuesta.responseEnd))));
        });
        vigia.observe(document, { subtree: true, childList: true });
    });
}

test("the pages' speed", async (prueba) => {
    const caja = await Caja.abrir(prueba, { opciones: ["--grande"] });
    const celular = await Celular.abrir(prueba, caja);
    const { pagina, contexto } = celular;
    const chrome = await contexto.newCDPSession(pagina);
    await chrome.send("Performance.enable");
    const trabajado = async () =>
        (await chrome.send("Performance.getMetrics")).metrics.find(({ name }) => name === "ThreadTime").value * 1000;

    /** The clock with the processor slowed; and, as a busy machine spoils that, four times the page's processor time. */
    async function medir(nombre, preparar, abrir) {
        const tiempos = { 1: [], 4: [] };
        for (const rate of [1, 4]) {
            await chrome.send("Emulation.setCPUThrottlingRate", { rate });
            for (let vez = 0; vez < VECES; vez++) {
                await preparar();
                await pagina.waitForTimeout(200);
                const antes = await trabajado();
                const reloj = await abrir();
                tiempos[rate].push(rate === 4 ? reloj : 4 * ((await trabajado()) - antes));
            }
        }
        const [procesador, reloj] = Object.values(tiempos).map((lista) =>
            Math.round(lista.sort((a, b) => a - b)[VECES >> 1]),
        );
        console.log(`${nombre}: ${reloj} ms by the clock, ${procesador} ms of the processor`);
    }

    await celular.entrar(NEREA);
    await pagina.addInitScript(`window.abierta = (${cronometrar})(0)`);
    await medir(
        "inicio, from opening",
        () => {},
        () => pagina.reload().then(() => pagina.evaluate("abierta")),
    );
    await pagina.evaluate(`estado.periodo.periodo = "mes"`);
    for (const ruta of PAGINAS) {
        const abrir = `adm.clear(); performance.clearResourceTimings(); location.hash = "#/${ruta}"; (${cronometrar})()`;
        await medir(
            ruta,
            () => pagina.evaluate(`location.hash = "#/cuenta"`),
            () => pagina.evaluate(abrir),
        );
    }
});
