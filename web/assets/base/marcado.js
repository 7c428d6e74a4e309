// The one way to make markup, and the one way to put it on the page.

/** @typedef {Marcado | string | number | false | null | undefined} Pieza */
/** @typedef {Pieza | Pieza[] | Pieza[][]} Contenido */
/** @typedef {Partial<Record<"click" | "input" | "change" | "submit" | "focusin", (elemento: any) => unknown>>} Oyentes */

/** Text that is safe as HTML, with the listeners of its elements. Only `html` and `al` make one. */
class Marcado {
    texto = "";
    /** @type {[number, Oyentes][]} */
    oyentes = [];

    /** @param {Contenido} valor */
    agregar(valor) {
        if (valor instanceof Marcado) {
            this.texto += valor.texto;
            for (const par of valor.oyentes) this.oyentes.push(par);
        } else if (Array.isArray(valor)) {
            for (const pieza of valor) this.agregar(pieza);
        } else if (valor || valor === 0) {
            this.texto += String(valor).replace(/[&<>"']/g, (signo) => `&#${signo.charCodeAt(0)};`);
        }
    }
}

/**
 * Escapes every value that is not markup itself; false and null leave nothing. Attributes must stand in quotes.
 * @param {TemplateStringsArray} partes @param {Contenido[]} valores
 */
function html(partes, ...valores) {
    const marcado = new Marcado();
    partes.forEach((parte, i) => {
        marcado.texto += parte;
        marcado.agregar(valores[i]);
    });
    return marcado;
}

/** What is left of it in a plain text. @param {Contenido} contenido */
function textoDe(contenido) {
    const molde = document.createElement("template");
    molde.innerHTML = html`${contenido}`.texto;
    return molde.content.textContent ?? "";
}

let ultimoOyente = 0;

/** Among an element's attributes: what it does, as in `<input ${al({ input: buscar })}>`. @param {Oyentes} oyentes */
function al(oyentes) {
    const marcado = html`data-al="${++ultimoOyente}"`;
    marcado.oyentes.push([ultimoOyente, oyentes]);
    return marcado;
}

/** @type {WeakMap<Node, Oyentes | undefined>} */
const oyentesDe = new WeakMap();
/** Buttons whose work is under way, and how each will look afterwards. @type {WeakMap<Node, Node>} */
const ocupados = new WeakMap();

/**
 * Makes an element show some content, touching only what differs: scroll, focus and what is being typed stay.
 * Children that may move among their siblings carry an `id` or a `data-llave`.
 * @param {Element} destino @param {Contenido} contenido
 */
function pintar(destino, contenido) {
    const marcado = html`${contenido}`;
    const molde = document.createElement("template");
    molde.innerHTML = marcado.texto;
    const oyentes = new Map(marcado.oyentes);
    for (const elemento of molde.content.querySelectorAll("[data-al]")) {
        oyentesDe.set(elemento, oyentes.get(Number(elemento.getAttribute("data-al"))));
        elemento.removeAttribute("data-al");
    }
    igualarHijos(destino, molde.content);
}

/** @param {Node} nodo */
function llaveDe(nodo) {
    const llave = nodo instanceof Element && (nodo.id || nodo.getAttribute("data-llave"));
    return `${nodo.nodeName} ${llave || ""}`;
}

/** @param {Node} padre @param {Node} modelo */
function igualarHijos(padre, modelo) {
    /** @type {Map<string, ChildNode[]>} */
    const libres = new Map();
    for (let hijo = padre.firstChild; hijo; hijo = hijo.nextSibling) {
        const llave = llaveDe(hijo);
        libres.get(llave)?.push(hijo) ?? libres.set(llave, [hijo]);
    }
    const pares = Array.from(modelo.childNodes, (nuevo) => ({ nuevo, viejo: libres.get(llaveDe(nuevo))?.shift() }));
    for (const sobrantes of libres.values()) for (const sobrante of sobrantes) sobrante.remove();

    // Moving an element takes its focus away, so the others move around the one that has it.
    let lugar = padre.firstChild;
    for (const { nuevo, viejo } of pares) {
        if (viejo && (viejo === lugar || viejo.contains(document.activeElement))) lugar = viejo.nextSibling;
        else padre.insertBefore(viejo ?? nuevo, lugar);
        if (viejo) igualar(viejo, nuevo);
    }
}

/** @param {Node} viejo @param {Node} nuevo */
function igualar(viejo, nuevo) {
    if (ocupados.has(viejo)) {
        ocupados.set(viejo, nuevo);
    } else if (viejo instanceof Element && nuevo instanceof Element) {
        oyentesDe.set(viejo, oyentesDe.get(nuevo));
        igualarAtributos(viejo, nuevo);
        igualarHijos(viejo, nuevo);
    } else if (viejo.nodeValue !== nuevo.nodeValue) {
        viejo.nodeValue = nuevo.nodeValue;
    }
}

/** @param {Element} viejo @param {Element} nuevo */
function igualarAtributos(viejo, nuevo) {
    for (const nombre of viejo.getAttributeNames()) {
        if (nombre !== "open" && !nuevo.hasAttribute(nombre)) viejo.removeAttribute(nombre);
    }
    for (const nombre of nuevo.getAttributeNames()) {
        const valor = nuevo.getAttribute(nombre) ?? "";
        if (viejo.getAttribute(nombre) === valor) continue;
        viejo.setAttribute(nombre, valor);
        if (nombre === "value" && viejo instanceof HTMLInputElement && viejo !== document.activeElement)
            viejo.value = valor;
    }
}

/**
 * While the work lasts the button is disabled and shows its `data-ocupado`: a double tap sends once.
 * @param {HTMLButtonElement} boton @param {Promise<unknown>} trabajo
 */
async function ocupar(boton, trabajo) {
    const reposo = boton.cloneNode(true);
    const teniaFoco = document.activeElement === boton;
    oyentesDe.set(reposo, oyentesDe.get(boton));
    ocupados.set(boton, reposo);
    boton.disabled = true;
    if (boton.dataset.ocupado) boton.textContent = boton.dataset.ocupado;
    try {
        await trabajo;
    } finally {
        const modelo = ocupados.get(boton) ?? reposo;
        ocupados.delete(boton);
        igualar(boton, modelo);
        if (teniaFoco && document.activeElement === document.body) boton.focus({ preventScroll: true });
    }
}

for (const tipo of /** @type {const} */ (["click", "input", "change", "submit", "focusin"])) {
    document.addEventListener(tipo, (evento) => {
        if (tipo === "submit") evento.preventDefault();
        const elemento = /** @type {Element[]} */ (evento.composedPath()).find((nodo) => oyentesDe.get(nodo)?.[tipo]);
        if (!elemento) return;
        const boton = tipo === "submit" ? elemento.querySelector("[type=submit]") : elemento;
        if (boton && ocupados.has(boton)) return;
        const trabajo = oyentesDe.get(elemento)?.[tipo]?.(elemento);
        if (trabajo instanceof Promise && boton instanceof HTMLButtonElement) ocupar(boton, trabajo);
    });
}

/** @param {string} id @param {Contenido} contenido */
function pintarEn(id, contenido) {
    const destino = document.getElementById(id);
    if (destino) pintar(destino, contenido);
}

/** A layer above the screens, made at its first use. @param {string} id */
function capa(id) {
    return (
        document.getElementById(id) ?? document.body.appendChild(Object.assign(document.createElement("div"), { id }))
    );
}
