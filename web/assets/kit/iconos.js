// The app's signs: outlines on a square of 24.

const ICONOS = {
    ventas: "M6 3h12v18l-3-2-3 2-3-2-3 2zM9.5 8h5M9.5 12h5",
    reportes: "M5 20v-7M12 20V4M19 20V9",
    corte: "M3 7h18v11H3zM12 10a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5M6.5 12.5h.01M17.5 12.5h.01",
    apartados: "M4 4h7.5l9 9-7.5 7.5-9-9zM8.5 8.5h.01",
    mas: "M4 4h6v6H4zM14 4h6v6h-6zM4 14h6v6H4zM14 14h6v6h-6z",
    visible: "M2 12q4-7 10-7t10 7q-4 7-10 7T2 12M12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6",
    oculto: "M2 12q4-7 10-7t10 7q-4 7-10 7T2 12M4 3l16 18",
    tarjeta: "M3 6h18v13H3zM3 10.5h18M7 15h3",
    pagos: "M12 3v18M16.5 7.5C16 5 7.5 4.5 7.5 8.7c0 4.3 9 2.3 9 6.6 0 4.2-8.5 3.7-9 1.2",
    caja: "M8 20V5M4 9l4-4 4 4M16 4v15M12 15l4 4 4-4",
    clientes: "M9 4a3.5 3.5 0 1 0 0 7 3.5 3.5 0 0 0 0-7M2.5 20c0-7 13-7 13 0M16 4.5c3 1 3 5 0 6M18.5 15q3 1.5 3 5",
    inventario: "M8.5 4 3 7.5l2 4 2.5-1V20h9v-9.5l2.5 1 2-4L15.5 4c-1 3-6 3-7 0",
    usuarios: "M4 4h16v16H4zM12 7.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5M8 17c1-2.5 7-2.5 8 0",
    cancelaciones: "M8 4 4 8l4 4M4 8h10a6 6 0 0 1 0 12H8",
    config: "M4 7h8M17 7h3M4 17h3M12 17h8M14.5 4.5v5M9.5 14.5v5",
    papelera: "M4 7h16M9 7V4h6v3M6 7l1 13h10l1-13M10 11v5M14 11v5",
    bitacora: "M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18M12 7.5V12l3 2",
    campana: "M4.5 17h15L18 14v-4a6 6 0 0 0-12 0v4zM10 20.5h4",
    cuenta: "M12 4a4 4 0 1 0 0 8 4 4 0 0 0 0-8M4.5 21c0-8 15-8 15 0",
    buscar: "M10.5 4a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13M15.5 15.5 20 20",
};

/** @typedef {keyof typeof ICONOS} NombreDeIcono */

/** @param {NombreDeIcono} nombre */
function icono(nombre) {
    return html`<svg class="icono" viewBox="0 0 24 24" aria-hidden="true"><path d="${ICONOS[nombre]}"/></svg>`;
}
