// The further links that each device chooses for its navigation.

/** @type {Enlace[]} */
const MENU_ELEGIBLE = [
    { ruta: "adm/pagos", nombre: "Pagos", icono: "pagos" },
    { ruta: "adm/caja", nombre: "Retiros e ingresos", corto: "Retiros", icono: "caja" },
    { ruta: "adm/clientes", nombre: "Clientes", icono: "clientes" },
    { ruta: "adm/inventario", nombre: "Inventario", icono: "inventario" },
    { ruta: "adm/usuarios", nombre: "Usuarios", icono: "usuarios" },
    { ruta: "cancelaciones", nombre: "Cancelaciones", icono: "cancelaciones" },
    { ruta: "adm/config", nombre: "Configuración", corto: "Ajustes", icono: "config" },
    { ruta: "adm/papelera", nombre: "Papelera", icono: "papelera" },
    { ruta: "bitacora", nombre: "Bitácora", icono: "bitacora" },
];

function menuElegido() {
    const rutas = leerListaGuardada("tn_menu");
    return MENU_ELEGIBLE.filter(({ ruta }) => rutas.includes(ruta));
}

ganchos.enlaces.push(menuElegido);
