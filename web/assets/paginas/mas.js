// "Más", which leads to everything that isn't in the navigation, and the account.

/** @type {[ruta: string, titulo: string, detalle: string, icono: NombreDeIcono, paraTodos?: true][]} */
const MENU = [
    [
        "cancelaciones",
        "Cancelaciones y cambios",
        "Tickets cancelados, cambios de prendas y apartados devueltos",
        "cancelaciones",
        true,
    ],
    ["cobrar", "Cobrar con tarjeta", "Vender desde aquí sin tocar el efectivo de la caja", "tarjeta"],
    ["adm/pagos", "Pagos", "Sueldos, asistencia, horas extra, pacas e impuestos del mes", "pagos"],
    ["adm/caja", "Retiros e ingresos", "Efectivo que sale o entra a la caja en el turno abierto", "caja"],
    ["adm/clientes", "Clientes", "Datos, crédito, abonos y monedero de cada cliente", "clientes"],
    ["adm/inventario", "Inventario", "Categorías, precios, entradas de mercancía y piezas", "inventario"],
    ["adm/usuarios", "Usuarios", "Quién entra a la caja, su tipo y su NIP", "usuarios"],
    ["adm/config", "Configuración", "Negocio, permisos, avisos, monedero, respaldos y menú lateral", "config"],
    ["adm/papelera", "Papelera", "Recupera lo que se borró", "papelera"],
    [
        "avisos-celular",
        "Avisos con sonido",
        "Que los avisos de la caja suenen en este celular aunque esté bloqueado",
        "campana",
    ],
    ["bitacora", "Bitácora", "Todo lo que se cambió desde el celular", "bitacora"],
    ["cuenta", "Mi cuenta", "Tu nombre y cerrar sesión", "cuenta", true],
];

function vistaMas() {
    const opciones = MENU.filter(([, , , , paraTodos]) => paraTodos || esAdmin()).map(
        ([ruta, titulo, detalle, signo]) =>
            html`<a href="#/${ruta}">${icono(signo)}<div><b>${titulo}</b>${nota(detalle)}</div><i aria-hidden="true">›</i></a>`,
    );
    marco("mas", html`<div class="menu">${opciones}</div>`, "Más");
}

function vistaCuenta() {
    const { yo } = estado;
    marco(
        "mas",
        yo &&
            html`
        <div class="cabeza">${botonVolver()}</div>
        <div class="pila angosta">
            ${tarjeta("", [par("Nombre", yo.nombre), par("Tipo", yo.rol_texto)])}
            ${nota(`Por seguridad, si no usas la página ${yo.minutos_sesion} minutos te pedirá tu NIP otra vez.`)}
            ${botones(boton("Cerrar sesión", cerrarSesion, { clase: "peligro" }))}
        </div>`,
        "Cuenta",
    );
}

async function cerrarSesion() {
    try {
        await api("/api/salir", { metodo: "POST" });
    } catch (error) {
        return avisarFalla(error);
    }
    guardarEnEquipo("tn_salida", String(Date.now()));
    pantallaEntrada("Cerraste tu sesión.");
}
