// Joining a customer with another one, who is looked for among all.

const PARA_UNIR_POR_VEZ = 8;

/** @typedef {{id: number, nombre: string, telefono?: string}} Repetido */

/** @param {AdminCustomer} elegido */
function hojaUnir(elegido) {
    const { mismo_telefono: suyos } = elegido;
    let buscado = "";
    let hayMas = false;
    /** @type {Repetido[]} */
    let encontrados = suyos;
    /** @type {Repetido | undefined} */
    let otro;

    const esDeLosSuyos = (/** @type {Repetido} */ { id }) => suyos.some((suyo) => suyo.id === id);
    const nombrar = (/** @type {Repetido} */ quien) =>
        esDeLosSuyos(quien) ? `${quien.nombre} (mismo teléfono)` : conPuntos(quien.nombre, quien.telefono);

    /** Whoever was chosen stays in sight, whatever is searched next. */
    function opciones() {
        const lista = otro && !encontrados.some(({ id }) => id === otro?.id) ? [otro, ...encontrados] : encontrados;
        const opcion = (/** @type {Repetido} */ quien) => html`
            <label class="opcion" data-llave="${quien.id}">
                <input type="radio" name="otro" value="${quien.id}" ${al({ change: () => void (otro = quien) })}>${nombrar(quien)}
            </label>`;
        return html`
            ${lista.length > 0 && html`<fieldset class="campo"><legend>Cliente repetido</legend><div class="opciones en-lista">${lista.map(opcion)}</div></fieldset>`}
            ${!encontrados.length && nota("Nadie coincide con esa búsqueda.")}
            ${hayMas && nota("Hay más clientes. Escribe para buscarlos.")}`;
    }
    const buscar = cargador(
        () => admLeer("ver_clientes", { buscar: buscado, cuantos: PARA_UNIR_POR_VEZ + suyos.length + 1 }),
        (/** @type {AdminCustomers} */ { clientes, total }) => {
            const demas = clientes.filter(
                (quien) => quien.id !== elegido.id && (buscado.trim() || !esDeLosSuyos(quien)),
            );
            encontrados = [...(buscado.trim() ? [] : suyos), ...demas.slice(0, PARA_UNIR_POR_VEZ)];
            hayMas = total > clientes.length || demas.length > PARA_UNIR_POR_VEZ;
            pintarNovedad("para-unir", opciones(), "ventana");
        },
        (mensaje) => pintarEn("para-unir", aviso("error", mensaje)),
    );

    const releer = async () => ({
        cliente: await releerCliente(elegido),
        repetido: otro && (await releerCliente(otro)),
    });
    /** @param {{cliente: AdminCustomer, repetido?: Repetido}} quienes @returns {Hoja} */
    const union = ({ cliente, repetido }) => ({
        titulo: "Unir con otro cliente",
        confirmar: "Unir clientes",
        motivo: "obligatorio",
        peligro: true,
        campos: () => [
            html`<p>Se conserva a <b>${cliente.nombre}</b>.</p>`,
            buscador(
                "Buscar por nombre o teléfono",
                buscado,
                (texto) => (buscado = texto),
                () => buscar(false),
                350,
            ),
            html`<div id="para-unir" class="pila">${opciones()}</div>`,
        ],
        revisar() {
            exigir(otro, "Elige el cliente repetido.");
            return {
                texto: [
                    html`Las compras, el crédito, los abonos, los apartados y el monedero de <b>${nombrar(repetido ?? otro)}</b> pasan a <b>${cliente.nombre}</b>.`,
                    "Se juntan sus notas, se conserva el límite de crédito más alto y el otro cliente se desactiva.",
                ],
                avisos: ["Esto no se puede deshacer desde la app."],
            };
        },
        guardar: (_, motivo) => admOp("cliente_unir", { conservar: cliente.id, otro: otro?.id }, motivo),
    });
    hojaSobre({ cliente: elegido }, releer, union);
    buscar(false);
}
