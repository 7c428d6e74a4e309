// Amounts (always whole cents), dates and words.

const MESES = "enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre".split(" ");

/** @param {number} numero */
function dosCifras(numero) {
    return String(numero).padStart(2, "0");
}

/** As an amount is typed: "1250.50". @param {number} centavos */
function sinSigno(centavos) {
    const valor = Math.abs(centavos);
    return `${Math.floor(valor / 100)}.${dosCifras(valor % 100)}`;
}

/** "$1,250.50", "−$40.00". @param {number} centavos */
function pesos(centavos) {
    return `${centavos < 0 ? "−" : ""}$${sinSigno(centavos).replace(/\B(?=(\d{3})+\.)/g, ",")}`;
}

/** As in "12,50". @param {string} texto */
function terminaEnComa(texto) {
    return /,\d{1,2}$/.test(texto.replace(/[\s$]/g, ""));
}

/** NaN when the text is no amount. @param {string} texto */
function aCentavos(texto) {
    if (terminaEnComa(texto)) return NaN;
    const partes = /^(\d{1,13})(?:\.(\d{1,2}))?$/.exec(texto.replace(/[\s$,]/g, ""));
    return partes ? Number(partes[1]) * 100 + Number((partes[2] ?? "").padEnd(2, "0")) : NaN;
}

/** NaN when the text is no whole number from 0. @param {string} texto */
function aEntero(texto) {
    return /^\d{1,15}$/.test(texto) ? Number(texto) : NaN;
}

/** @param {number} cuantos @param {string} uno */
function plural(cuantos, uno, varios = `${uno}s`) {
    return cuantos === 1 ? uno : varios;
}

/** "1 pieza", "2 piezas". @param {number} cuantos @param {string} uno @param {string} [varios] */
function contar(cuantos, uno, varios) {
    return `${cuantos} ${plural(cuantos, uno, varios)}`;
}

/** The parts that say something, with dots between them. @param {(string | false | null | undefined)[]} partes */
function conPuntos(...partes) {
    return partes.filter(Boolean).join(" · ");
}

const TELEFONO_INCOMPLETO = "El teléfono debe tener 10 números, o déjalo vacío.";

/** The digits, without the "52" or "521" of Mexico before a whole number, which begins with 2 to 9. @param {string} telefono */
function numerosDeTelefono(telefono) {
    return telefono.replace(/\D/g, "").replace(/^521?(?=[2-9]\d{9}$)/, "");
}

/** For searches: lower case, without accents and quotes. @param {string} texto */
function sinAcentos(texto) {
    return texto
        .toLowerCase()
        .normalize("NFD")
        .replace(/[\u0300-\u036f'"`´ʼ‘’‚‛“”„‟«»‹›′″]/g, "");
}

/** The local day as "2026-03-05". */
function diaLocal(diasAtras = 0) {
    const dia = new Date();
    dia.setDate(dia.getDate() - diasAtras);
    return `${dia.getFullYear()}-${dosCifras(dia.getMonth() + 1)}-${dosCifras(dia.getDate())}`;
}

/** "5 mar 2026, 14:30"; a text that is no date stays as it is. @param {string} texto */
function fechaCorta(texto) {
    const partes = /^(\d{4})-(0[1-9]|1[0-2])-(\d\d)(?:[ T](\d\d:\d\d))?/.exec(texto);
    if (!partes) return texto;
    const [, año, mes, dia, hora] = partes;
    return `${Number(dia)} ${MESES[Number(mes) - 1].slice(0, 3)} ${año}${hora ? `, ${hora}` : ""}`;
}

/** "5 de marzo". @param {string} dia */
function diaYMes(dia) {
    const [, mes, numero] = dia.split("-").map(Number);
    return MESES[mes - 1] ? `${numero} de ${MESES[mes - 1]}` : dia;
}

/** "marzo 2026" of "2026-03". @param {string} mes */
function nombreDelMes(mes) {
    const [año, numero] = mes.split("-").map(Number);
    return `${MESES[numero - 1]} ${año}`;
}

/** @param {string} mes @param {number} pasos */
function moverMes(mes, pasos) {
    const [año, numero] = mes.split("-").map(Number);
    const meses = año * 12 + numero - 1 + pasos;
    return `${Math.floor(meses / 12)}-${dosCifras((meses % 12) + 1)}`;
}

/** "45 min", "2 h", "2 h 30 min". @param {number} minutos */
function duracion(minutos) {
    if (minutos < 60) return `${minutos} min`;
    return `${Math.floor(minutos / 60)} h${minutos % 60 ? ` ${minutos % 60} min` : ""}`;
}

/** "1.5 %" of 15. @param {number} milesimas */
function porcentaje(milesimas) {
    return `${(milesimas / 10).toFixed(1)} %`;
}
