// Users: who may log in, as what, and with which PIN.

const ROLES = { empleada: "Empleado de caja", admin: "Administración" };
const GENEROS = { mujer: "Femenino (Empleada, Administradora)", hombre: "Masculino (Empleado, Administrador)" };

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
    return [
        dosCampos(campoNip("nip", "NIP", 12), campoNip("repetido", "Repite el NIP", 12)),
        nota("Administración usa un NIP de 6 a 12 números; un empleado, de 4 a 12. Compártelo en persona."),
    ];
}

/** @param {Valores} valores @param {string} rol */
function exigirNip({ nip, repetido }, rol) {
    exigir(/^\d{4,12}$/.test(nip), "El NIP lleva de 4 a 12 números.");
    exigir(nip === repetido, "Los dos NIP no coinciden.");
    exigir(rol !== "admin" || nip.length >= 6, "Para administración el NIP lleva al menos 6 números.");
}

function hojaNuevoUsuario() {
    /** Confirming again after the second request failed must not create the user twice. @type {{mensaje: string, id?: number} | null} */
    let creado = null;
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
        async guardar({ nombre, nip, rol, genero }) {
            const { id, mensaje } = (creado ??= await admOp("usuario_crear", { nombre, nip, rol }));
            if (genero === "hombre") await admOp("usuario_genero", { id, hombre: true });
            return { mensaje, ir: `#/adm/usuarios/${id}` };
        },
    });
}

/** @param {AdminUser} usuario @param {object} cambios */
function guardarUsuario({ id, nombre, rol, activo }, cambios, motivo = "") {
    return admOp("usuario_guardar", { id, nombre, rol, activo, ...cambios }, motivo);
}

/** @param {AdminUser} usuario @param {boolean} soyYo */
function hojaEditarUsuario(usuario, soyYo) {
    hojaAdmin({
        titulo: `Editar a ${usuario.nombre}`,
        campos: camposDeUsuario(usuario, soyYo),
        revisar({ nombre, rol = usuario.rol, genero }) {
            exigir(nombre, "Escribe el nombre.");
            return cambiosEntre(
                ["Nombre", usuario.nombre, nombre],
                ["Tipo", nombreDeRol(usuario.rol), nombreDeRol(rol)],
                ["Cómo se le nombra", nombreDeGenero(usuario.hombre), nombreDeGenero(genero === "hombre")],
            );
        },
        async guardar({ nombre, rol = usuario.rol, genero }) {
            const hombre = genero === "hombre";
            const guardado =
                nombre !== usuario.nombre || rol !== usuario.rol
                    ? await guardarUsuario(usuario, { nombre, rol })
                    : null;
            if (hombre !== usuario.hombre) await admOp("usuario_genero", { id: usuario.id, hombre });
            return guardado ?? { mensaje: "Guardado." };
        },
    });
}

/** @param {AdminUser} usuario */
function hojaCambiarNip(usuario) {
    hojaAdmin({
        titulo: `Cambiar NIP de ${usuario.nombre}`,
        confirmar: "Cambiar NIP",
        motivo: "opcional",
        campos: camposDeNip(),
        revisar(valores) {
            exigirNip(valores, usuario.rol);
            return [`${usuario.nombre} entrará con su NIP nuevo: ••••`];
        },
        guardar: ({ nip }, motivo) => guardarUsuario(usuario, { nip }, motivo),
    });
}

/** @param {AdminUser} usuario */
function hojaActivarUsuario(usuario) {
    const { nombre, activo } = usuario;
    hojaSinDatos({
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
}

/** @param {AdminUser} usuario */
function hojaBorrarUsuario({ id, nombre }) {
    hojaDeBorrar({
        titulo: "Borrar usuario",
        operacion: "usuario_borrar",
        id,
        que: `a ${nombre}`,
        explicacion: [
            `Si ${nombre} nunca usó la caja, se borra y queda en la papelera de la caja. Si ya tiene historial, solo se desactiva para no perder nada.`,
        ],
        ir: "#/adm/usuarios",
    });
}
