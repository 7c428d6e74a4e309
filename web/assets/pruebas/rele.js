// A bad line between the phones and the till: it passes everything on, but for the changes, which it may spoil.
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { createServer, request } from "node:https";
import { pipeline } from "node:stream/promises";
import { setTimeout as pausa } from "node:timers/promises";

const ES_CAMBIO = /^\/api\/(accion|cobrar|admin\/(?!ver_).*)$/;

export class Rele {
    /**
     * "perder" loses the till's answer, "cortar" the request before it arrives; "tardar" holds the answer back a
     * while, "retener" until this changes.
     */
    falla = "";
    /** How many changes were spoilt. Browsers repeat some by themselves. */
    estropeados = 0;
    /** How many answers have been held back. */
    retenidos = 0;

    static async abrir(prueba, caja) {
        const rele = new Rele();
        const [llave, certificado] = ["rele.key", "rele.crt"].map((nombre) => `${caja.carpeta}/${nombre}`);
        execFileSync(
            "openssl",
            `req -x509 -newkey rsa:2048 -nodes -subj /CN=localhost -keyout ${llave} -out ${certificado}`.split(" "),
            { stdio: "ignore" },
        );
        const tls = { key: readFileSync(llave), cert: readFileSync(certificado) };
        const servidor = createServer(tls, (peticion, respuesta) =>
            rele.pasar(caja.puerto, peticion, respuesta).catch(() => peticion.socket.destroy()),
        ).listen(0, "127.0.0.1");
        await once(servidor, "listening");
        prueba.after(() => {
            servidor.close();
            servidor.closeAllConnections();
        });
        rele.url = `https://localhost:${servidor.address().port}`;
        return rele;
    }

    async pasar(puerto, peticion, respuesta) {
        const { method, url, headers } = peticion;
        const cuerpo = Buffer.concat(await peticion.toArray());
        // A preview changes nothing.
        const falla = method === "POST" && ES_CAMBIO.test(url) && !/"confirmar":false/.test(cuerpo) ? this.falla : "";
        if (falla) this.estropeados++;
        if (falla === "cortar") return peticion.socket.destroy();

        const ida = request({ port: puerto, method, path: url, headers, rejectUnauthorized: false });
        ida.end(cuerpo);
        const [vuelta] = await once(ida, "response");
        if (falla === "perder") {
            await vuelta.toArray();
            return peticion.socket.destroy();
        }
        if (falla === "tardar") await pausa(1500);
        if (falla === "retener") {
            const contestado = Buffer.concat(await vuelta.toArray()); // the till may be gone by then
            this.retenidos++;
            while (this.falla === falla) await pausa(50);
            return respuesta.writeHead(vuelta.statusCode, vuelta.headers).end(contestado);
        }
        respuesta.writeHead(vuelta.statusCode, vuelta.headers);
        await pipeline(vuelta, respuesta);
    }
}
