// Draws the PNG icons anew from icono.svg: `node iconos/dibujar.js`. They fill their square; the phone rounds it.
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { chromium } from "playwright-core";

const aqui = (nombre) => fileURLToPath(new URL(nombre, import.meta.url));
const dibujo = readFileSync(aqui("icono.svg"), "utf8").replace(' rx="16"', "");
const navegador = await chromium.launch({ executablePath: "/usr/bin/chromium" });
for (const lado of [180, 192, 512]) {
    const pagina = await navegador.newPage({ viewport: { width: lado, height: lado } });
    await pagina.setContent(`<body style="margin: 0; display: grid">${dibujo}`);
    await pagina.screenshot({ path: aqui(`icono-${lado}.png`) });
}
await navegador.close();
