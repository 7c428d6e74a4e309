// The report's charts, as SVG: the page's security policy allows no style attributes.

/** The marked column of each chart, by the chart's title. @type {Map<string, string>} */
const columnaMarcada = new Map();

/** @param {string} titulo @param {ReportRow[]} barras @param {Vista} vista */
function graficaDeColumnas(titulo, barras, vista) {
    if (!barras.length) return null;
    const mayor = Math.max(1, ...barras.map((barra) => barra.total));
    const ancho = Math.max(320, 28 * barras.length);
    const paso = ancho / barras.length;
    const grosor = Math.min(28, 0.7 * paso);
    // A day of another year is twice as long, and a phone with large text has little room.
    const masLarga = Math.max(...barras.map((barra) => barra.etiqueta.length));
    const caben = Math.floor((Math.min(innerWidth, 360) - 64) / (6 * masLarga));
    const cadaCuantas = Math.ceil(barras.length / Math.max(1, Math.min(6, caben)));
    const marcada = barras.find((barra) => barra.etiqueta === columnaMarcada.get(titulo));

    const columnas = barras.map((barra, i) => {
        const alto = Math.max(4, (barra.total / mayor) * 120);
        const marcar = () => {
            columnaMarcada.set(titulo, barra.etiqueta);
            vista.redibujar();
        };
        return html`
            <g class="columna ${barra === marcada && "marcada"}" tabindex="0" role="img" aria-label="${barra.etiqueta}: ${barra.total_texto}" ${al({ click: marcar, focusin: marcar })}>
                <rect class="zona" x="${i * paso}" y="0" width="${paso}" height="150"/>
                ${barra.total > 0 && html`<rect x="${(i + 0.5) * paso - grosor / 2}" y="${128 - alto}" width="${grosor}" height="${alto}" rx="4"/>`}
            </g>`;
    });
    // The labels stand outside the stretched drawing, so they keep their size however many days there are.
    const etiquetas = barras.map((barra, i) => {
        const lugar = Math.max(5, Math.min(95, ((16 + (i + 0.5) * paso) / (ancho + 32)) * 100));
        return i % cadaCuantas === 0 && html`<text x="${lugar}%" y="146">${barra.etiqueta}</text>`;
    });
    const lectura = marcada
        ? html`${marcada.etiqueta}: <b>${marcada.total_texto}</b> · ${contar(marcada.cantidad, "ticket")}`
        : "Toca una columna para ver su importe.";
    return tarjeta(
        titulo,
        html`
        ${nota(lectura)}
        <svg class="columnas" width="100%" height="150" role="group" aria-label="${titulo}">
            <line x1="0" x2="100%" y1="128.5" y2="128.5"/>
            <svg viewBox="-16 0 ${ancho + 32} 150" preserveAspectRatio="none">${columnas}</svg>
            <g aria-hidden="true">${etiquetas}</g>
        </svg>
        ${comoTabla(titulo, barras, "Tickets")}`,
    );
}

const BARRAS_A_LA_VISTA = 50;

/** @param {string} titulo @param {ReportRow[]} barras @param {"Tickets" | "Piezas" | "Cantidad"} unidad */
function graficaDeBarras(titulo, barras, unidad) {
    if (!barras.length) return null;
    const mayor = Math.max(1, ...barras.map((barra) => Math.abs(barra.total)));
    const lista = barras.map(({ etiqueta, total, total_texto, cantidad }) => {
        const largo = Math.max(total > 0 ? 1.5 : 0, (Math.abs(total) / mayor) * 100);
        const cuantos =
            unidad === "Cantidad"
                ? `Cantidad: ${cantidad}`
                : contar(cantidad, unidad === "Piezas" ? "pieza" : "ticket");
        return html`
            <div class="barra">
                <span>${etiqueta}</span><b>${total_texto}</b>
                <svg width="100%" height="8" aria-hidden="true"><rect width="${largo}%" height="8" rx="4"/></svg><small>${cuantos}</small>
            </div>`;
    });
    const resto = barras.slice(BARRAS_A_LA_VISTA);
    const delResto = pesos(resto.reduce((suma, { total }) => suma + total, 0));
    return tarjeta(titulo, [
        ...lista.slice(0, BARRAS_A_LA_VISTA),
        resto.length > 0 &&
            html`<details data-llave="resto"><summary>Ver ${resto.length} más (${delResto})</summary><div class="pila">${lista.slice(BARRAS_A_LA_VISTA)}</div></details>`,
        comoTabla(titulo, barras, unidad),
    ]);
}

/** @param {string} titulo @param {ReportRow[]} barras @param {string} unidad */
function comoTabla(titulo, barras, unidad) {
    const lista = barras.map(
        (barra) => html`<tr><td>${barra.etiqueta}</td><td>${barra.cantidad}</td><td>${barra.total_texto}</td></tr>`,
    );
    return html`
        <details><summary>Ver como tabla</summary>
            <table><thead><tr><th>${titulo}</th><th>${unidad}</th><th>Importe</th></tr></thead><tbody>${lista}</tbody></table>
        </details>`;
}
