// Users: who may log in, as what, and with which PIN.

const ROLES = { empleada: "Empleado de caja", admin: "Administración" };
const GENEROS = { mujer: "Femenino (Empleada, Administradora)", hombre: "Masculino (Empleado, Administrador)" };
const NUMEROS_DEL_NIP = { empleada: 4, admin: 6, maximo: 12 };

/** @type {Seccion<{usuarios: AdminUser[], yo: number}>} */
const SECCION_USUARIOS = {
    ruta: "usuarios",
    titulo: "Usuarios",
    operacion: "ver_usuarios",
    alCambiar: "nada",
    nuevo: ["Nuevo usuario", hojaNuevoUsuario],
    buscar: "Buscar por nombre",
    filtros: { todos: "Todos", activos: "Activos", inactivos: "Desactivados" },
    sinElegir: ["Elige un usuario", "Podrás cambiar su nombre, su tipo, su NIP o desactivarlo."],
    lista({ usuarios, yo }, { filtro, buscado, id }) {
        const lista = usuarios.filter(
            ({ nombre, activo }) =>
                (filtro === "todos" || activo === (filtro === "activos")) && sinAcentos(nombre).includes(buscado),
        );
        const dibujar = (/** @type {AdminUser} */ usuario) =>
            fila({
                ...enlaceAdm("usuarios", usuario.id, id),
                titulo: usuario.nombre,
                esquina: usuario.id === yo && chip("Tú", "violeta"),
                detalle: usuario.tipo,
                chips: usuario.activo ? chip("Activo", "verde") : chip("Desactivado"),
            });
        return listaAdm(lista, ["usuario"], dibujar, "No hay usuarios en esta lista.");
    },
    detalle({ usuarios, yo }, id) {
        const usuario = usuarios.find((otro) => otro.id === id);
        return usuario ? fichaDeUsuario(usuario, id === yo) : vacio("Este usuario ya no está disponible.");
    },
};

/** @param {string} rol */
function nombreDeRol(rol) {
    return rol === "admin" ? "Administración" : "Empleado";
}

/** @param {boolean} hombre */
function nombreDeGenero(hombre) {
    return hombre ? "Masculino" : "Femenino";
}

/** @param {AdminUser} usuario @param {boolean} soyYo */
function fichaDeUsuario(usuario, soyYo) {
    return tarjeta(
        usuario.nombre,
        [
            cifras(
                ["Tipo", nombreDeRol(usuario.rol)],
                ["Estado", usuario.activo ? "Activo" : "Desactivado", usuario.activo && "verde"],
            ),
            nota(
                usuario.rol === "admin"
                    ? "Administración hace cortes, cancela, cambia precios y administra la tienda desde esta app."
                    : "Un empleado vende y cobra en la caja, sin permisos de administración.",
            ),
            botones(
                boton("Cambiar NIP", () => hojaCambiarNip(usuario)),
                !soyYo && boton(usuario.activo ? "Desactivar" : "Volver a activar", () => hojaActivarUsuario(usuario)),
                !soyYo && boton("Borrar usuario", () => hojaBorrarUsuario(usuario), { clase: "peligro" }),
            ),
        ],
        boton("Editar", () => hojaEditarUsuario(usuario, soyYo)),
    );
}

/** @param {AdminUser | null} usuario */
function camposDeUsuario(usuario, soyYo = false) {
    return [
        campo("nombre", "Nombre", { valor: usuario?.nombre, maximo: 40 }),
        !soyYo && campoOpciones("rol", "Tipo de usuario", ROLES, usuario?.rol ?? "empleada"),
        campoOpciones("genero", "Cómo se le nombra", GENEROS, usuario?.hombre ? "hombre" : "mujer"),
    ];
}

function camposDeNip() {
    const { empleada, admin, maximo } = NUMEROS_DEL_NIP;
    return [
        dosCampos(campoNip("nip", "NIP", maximo), campoNip("repetido", "Repite el NIP", maximo)),
        nota(
            `Administración usa un NIP de ${admin} a ${maximo} números; un empleado, de ${empleada} a ${maximo}. Compártelo en persona.`,
        ),
    ];
}

/** @param {Valores} valores @param {string} rol */
function exigirNip({ nip, repetido }, rol) {
    const { empleada, admin, maximo } = NUMEROS_DEL_NIP;
    const largoValido = nip.length >= empleada && nip.length <= maximo;
    exigir(/^\d+$/.test(nip) && largoValido, `El NIP lleva de ${empleada} a ${maximo} números.`);
    exigir(nip === repetido, "Los dos NIP no coinciden.");
    exigir(rol !== "admin" || nip.length >= admin, `Para administración el NIP lleva al menos ${admin} números.`);
}

function hojaNuevoUsuario() {
    hojaAdmin({
        titulo: "Nuevo usuario",
        confirmar: "Crear usuario",
        campos: [camposDeUsuario(null), camposDeNip()],
        revisar(valores) {
            exigir(valores.nombre, "Escribe el nombre.");
            exigirNip(valores, valores.rol);
            return [
                html`<b>${valores.nombre}</b>`,
                `Tipo: ${nombreDeRol(valores.rol)}`,
                `Cómo se le nombra: ${nombreDeGenero(valores.genero === "hombre")}`,
                "NIP: ••••",
            ];
        },
        guardar: ({ nombre, nip, rol, genero }) => [
            admOp("usuario_crear", { nombre, nip, rol }),
            genero === "hombre" && (({ id }) => admOp("usuario_genero", { id, hombre: true })),
        ],
        hecho: ({ id, mensaje }) => ({ mensaje, ir: `#/adm/usuarios/${id}` }),
    });
}

/** @param {{id: number}} usuario @returns {Promise<AdminUser | undefined>} */
async function releerUsuario({ id }) {
    return (await admLeer("ver_usuarios")).usuarios.find((/** @type {AdminUser} */ otro) => otro.id === id);
}

/** @param {AdminUser} usuario @param {object} cambios */
function guardarUsuario({ id, nombre, rol, activo }, cambios, motivo = "") {
    return admOp("usuario_guardar", { id, nombre, rol, activo, ...cambios }, motivo);
}

/** @param {AdminUser} elegido @param {boolean} soyYo */
function hojaEditarUsuario(elegido, soyYo) {
    /** Whoever becomes an administrator needs a new PIN. */
    let asciende = false;
    const nipNuevo = () => asciende && camposDeNip();
    /** @param {Element} opciones */
    function change(opciones) {
        asciende = elegido.rol !== "admin" && opciones.querySelector("[value=admin]:checked") !== null;
        pintarEn("nip-nuevo", nipNuevo());
    }
    hojaSobre(elegido, releerUsuario, (usuario) => ({
        titulo: `Editar a ${usuario.nombre}`,
        campos: () => [
            html`<div class="pila" ${al({ change })}>${camposDeUsuario(usuario, soyYo)}</div>`,
            html`<div id="nip-nuevo" class="pila">${nipNuevo()}</div>`,
        ],
        revisar({ nombre, rol = usuario.rol, genero, ...nips }) {
            exigir(nombre, "Escribe el nombre.");
            if (asciende) exigirNip(nips, rol);
            return [
                ...cambiosEntre(
                    ["Nombre", usuario.nombre, nombre],
                    ["Tipo", nombreDeRol(usuario.rol), nombreDeRol(rol)],
                    ["Cómo se le nombra", nombreDeGenero(usuario.hombre), nombreDeGenero(genero === "hombre")],
                ),
                asciende && "NIP nuevo: ••••",
            ];
        },
        guardar({ nombre, rol = usuario.rol, genero, nip }) {
            const hombre = genero === "hombre";
            return [
                (nombre !== usuario.nombre || rol !== usuario.rol) && guardarUsuario(usuario, { nombre, rol, nip }),
                hombre !== usuario.hombre && admOp("usuario_genero", { id: usuario.id, hombre }),
            ];
        },
    }));
}

/** @param {AdminUser} elegido */
function hojaCambiarNip(elegido) {
    hojaSobre(elegido, releerUsuario, (usuario) => ({
        titulo: `Cambiar NIP de ${usuario.nombre}`,
        confirmar: "Cambiar NIP",
        motivo: "opcional",
        campos: camposDeNip(),
        revisar(valores) {
            exigirNip(valores, usuario.rol);
            return [`${usuario.nombre} entrará con su NIP nuevo: ••••`];
        },
        guardar: ({ nip }, motivo) => guardarUsuario(usuario, { nip }, motivo),
    }));
}

/** @param {AdminUser} elegido */
function hojaActivarUsuario(elegido) {
    hojaSobre(elegido, releerUsuario, (usuario) => {
        const { nombre, activo } = usuario;
        return sinDatos({
            titulo: activo ? "Desactivar" : "Volver a activar",
            explicacion: [
                activo
                    ? `${nombre} ya no podrá entrar a la caja ni a esta app. Su historial se conserva.`
                    : `${nombre} podrá entrar otra vez con su NIP.`,
            ],
            resumen: `Se ${activo ? "desactiva" : "activa"} a ${nombre}.`,
            motivo: "obligatorio",
            guardar: (motivo) => guardarUsuario(usuario, { activo: !activo }, motivo),
        });
    });
}

/** @param {AdminUser} elegido */
function hojaBorrarUsuario(elegido) {
    hojaSobre(elegido, releerUsuario, ({ id, nombre }) =>
        borrado({
            titulo: "Borrar usuario",
            operacion: "usuario_borrar",
            id,
            que: `a ${nombre}`,
            explicacion: [
                `Si ${nombre} nunca usó la caja, se borra y queda en la papelera de la caja. Si ya tiene historial, solo se desactiva para no perder nada.`,
            ],
            ir: "#/adm/usuarios",
        }),
    );
}
