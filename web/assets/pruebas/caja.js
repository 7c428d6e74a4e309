// The real program in a folder and on a screen of its own.
import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { copyFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pausa } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { Rele } from "./rele.js";

const PROGRAMAS = process.env.TENDORA_BUILD ?? fileURLToPath(new URL("../../../build/test", import.meta.url));

export const ESPERAR_VENTANA = "search --sync --onlyvisible --name ^Tendora$";

export const NEREA = { nombre: "Nerea", nip: "907381" };
export const IVET = { nombre: "Ivet", nip: "6071" };

/** Waits until `probar` gives something true, and gives that. */
export async function hasta(que, probar, limite = 30_000) {
    for (const fin = Date.now() + limite; Date.now() < fin; await pausa(50)) {
        const resultado = await probar();
        if (resultado) return resultado;
    }
    throw new Error(`It never happened: ${que}`);
}

async function puertoLibre() {
    const servidor = createServer().listen(0);
    await once(servidor, "listening");
    const { port } = servidor.address();
    await once(servidor.close(), "close");
    return port;
}

export class Caja {
    carpeta = mkdtempSync(join(tmpdir(), "tendora-web-"));
    base = join(this.carpeta, "datos/tendora.db");

    /** The program alone in its folder, not started yet. */
    static async instalar(prueba) {
        const caja = new Caja();
        prueba.after(() => caja.cerrar());
        copyFileSync(join(PROGRAMAS, "tendora"), join(caja.carpeta, "tendora"));
        caja.pantalla = spawn("Xvfb", ["-displayfd", "1", "-noreset", "-screen", "0", "1366x768x24"], {
            stdio: ["ignore", "pipe", "ignore"],
        });
        const [numero] = await once(caja.pantalla.stdout, "data");
        caja.entorno = {
            PATH: process.env.PATH,
            HOME: caja.carpeta,
            LANG: "C.UTF-8",
            DISPLAY: `:${String(numero).trim()}`,
            LP_NUM_THREADS: "0",
        };
        return caja;
    }

    /** `opciones` are those of tendora_tienda; `sql` changes the shop before the program starts. */
    static async abrir(prueba, { opciones = [], sql, dominio = "" } = {}) {
        const caja = await Caja.instalar(prueba);
        execFileSync(join(PROGRAMAS, "tendora_tienda"), [caja.base, "lock_minutes=0", ...opciones]);
        if (sql) caja.sql(sql);
        caja.puerto = await puertoLibre();
        mkdirSync(join(caja.carpeta, "datos/web"));
        writeFileSync(
            join(caja.carpeta, "datos/web/config.toml"),
            `ip = "127.0.0.1"\npuerto = ${caja.puerto}\ndominio = "${dominio}"\n`,
        );
        await caja.prender();
        if (process.env.TENDORA_LINEA) await caja.ponerRele(prueba, process.env.TENDORA_LINEA);
        return caja;
    }

    /** From now on the phones speak through it. */
    async ponerRele(prueba, falla = "") {
        this.rele = await Rele.abrir(prueba, this);
        this.rele.falla = falla;
    }

    get url() {
        return this.rele?.url ?? `https://localhost:${this.puerto}`;
    }

    arrancar() {
        this.programa = spawn(join(this.carpeta, "tendora"), {
            env: this.entorno,
            stdio: ["ignore", "ignore", "inherit"],
        });
    }

    async prender() {
        this.arrancar();
        await hasta("the till's page answers", () => this.contesta(), 120_000);
    }

    contesta() {
        return new Promise((resolver) => {
            const enchufe = connect(this.puerto, "127.0.0.1", () => resolver(enchufe.destroy()));
            enchufe.on("error", () => resolver(false));
        });
    }

    async apagar() {
        if (this.programa?.kill("SIGKILL")) await once(this.programa, "exit");
    }

    async cerrar() {
        await this.apagar();
        this.pantalla?.kill();
        rmSync(this.carpeta, { recursive: true, force: true });
    }

    sql(texto, base = this.base) {
        return execFileSync("sqlite3", ["-bail", "-cmd", ".timeout 5000", base, texto], { encoding: "utf8" }).trim();
    }

    /** Everything that the phones have changed, a line each. */
    cambios() {
        const hechos = "SELECT id, accion, objeto, despues FROM acciones WHERE resultado = 'hecho' ORDER BY id";
        return this.sql(hechos, join(this.carpeta, "datos/web/bitacora.db")).split("\n").filter(Boolean);
    }

    // These three click by place: they follow the till's window when its layout changes.

    entrar(quien) {
        return this.usar(
            ESPERAR_VENTANA,
            `mousemove ${quien === NEREA ? 484 : 664} 274`,
            "click 1",
            `type ${quien.nip}`,
            "key Return",
        );
    }

    /** "Reportes" in the navigation, then "Pedir permiso al celular". */
    pedirPermiso() {
        return this.usar("mousemove 100 506", "click 1", "mousemove 584 475", "click 1");
    }

    /** "Avisar" in the top bar, then "Enviar aviso". */
    avisar(palabra) {
        return this.usar("mousemove 1108 27", "click 1", `type ${palabra}`, "mousemove 540 514", "click 1");
    }

    /** Uses the till's own window; each step is a line of xdotool. */
    async usar(...pasos) {
        for (const paso of pasos) {
            execFileSync("xdotool", paso.split(" "), { env: this.entorno });
            await hasta("the till's window rests", () => this.descansa());
        }
    }

    /** The window draws only when something happened, so a sleeping thread has taken in every key, however busy the machine. */
    async descansa() {
        const { pid } = this.programa;
        for (let vez = 0; vez < 10; vez++) {
            await pausa(20);
            if (!readFileSync(`/proc/${pid}/task/${pid}/stat`, "utf8").includes(") S ")) return false;
        }
        return true;
    }
}
