/// What the administrative operations are sent. Reading checks only the types; the values are the store's to judge.
#pragma once

#include "comun/json_registro.h"
#include "db/base/tipos.h"

namespace tendora::web_admin {

// The body of the operations that need nothing but an id, whatever kind of thing it belongs to. It
// can be sent as {"id":3} or as [3].
struct SoloId {
    Id id = 0;

    JSON_FIELDS(id)
};

/// Of a long list.
struct Tramo {
    std::string buscar;
    // None leaves the number to the reader; the audit log then takes 300.
    std::optional<std::int64_t> cuantos;

    JSON_FIELDS(buscar, cuantos)
    JSON_MAY_LACK(buscar, cuantos)
};

// -- customers

struct Busqueda {
    std::string buscar;
    bool solo_deuda = false;
    // Can be combined with solo_deuda, and then a customer has to pass both filters.
    bool solo_monedero = false;
    std::optional<std::int64_t> cuantos; ///< rows at most; with it, the answer tells how many there are in all

    JSON_FIELDS(buscar, solo_deuda, solo_monedero, cuantos)
    JSON_MAY_LACK(buscar, solo_deuda, solo_monedero, cuantos)
};

struct ClienteDatos {
    Id id = 0; ///< 0: a new one
    std::string nombre;
    std::string telefono;
    std::string direccion;
    std::string notas;
    std::optional<Cents> limite; ///< none: as it is

    // The order of the names is also the order of the list form: [0,"Eva","","","",500] sets
    // limite to 500. An object may leave limite out because it is optional, but a list that stops
    // after notas is refused.
    JSON_FIELDS(id, nombre, telefono, direccion, notas, limite)
    JSON_MAY_LACK(id, telefono, direccion, notas)
};

struct Limite {
    Id id = 0;
    // In cents, like each amount here: 70000 is 700.00.
    Cents limite = 0;

    JSON_FIELDS(id, limite)
};

struct Unir {
    Id conservar = 0;
    Id otro = 0;

    JSON_FIELDS(conservar, otro)
};

struct Abono {
    Id cliente = 0;
    Cents monto = 0;
    std::string forma;

    JSON_FIELDS(cliente, monto, forma)
};

struct Monedero {
    Id cliente = 0;
    // What is added to the balance, not the new balance; negative to take some away.
    Cents monto = 0;
    std::string nota;

    JSON_FIELDS(cliente, monto, nota)
};

// -- the catalogue

struct CategoriaDatos {
    Id id = 0; ///< 0: a new one
    std::string nombre;
    Cents precio = 0;
    std::optional<std::int64_t> existencia; ///< counts only for a new one
    std::int64_t minimo = 0;
    bool activa = true;
    std::optional<std::string> letra; ///< none: as it is
    std::string codigo;

    JSON_FIELDS(id, nombre, precio, existencia, minimo, activa, letra, codigo)
    JSON_MAY_LACK(id, minimo, activa, codigo)
};

struct Entrada {
    Id id = 0;
    std::int64_t piezas = 0;
    Cents costo = 0;
    std::string lote;
    std::string nota;

    JSON_FIELDS(id, piezas, costo, lote, nota)
    JSON_MAY_LACK(costo, lote, nota)
};

// -- users

struct UsuarioNuevo {
    std::string nombre;
    std::string nip;
    std::string rol;

    JSON_FIELDS(nombre, nip, rol)
};

struct UsuarioDatos {
    Id id = 0;
    std::string nombre;
    std::string nip; ///< blank: as it is
    std::string rol;
    bool activo = true;

    JSON_FIELDS(id, nombre, nip, rol, activo)
    JSON_MAY_LACK(nip)
};

struct Genero {
    Id id = 0;
    bool hombre = false;

    JSON_FIELDS(id, hombre)
};

// -- cash, wages and bales

struct Efectivo {
    Cents monto = 0;
    std::string motivo;

    JSON_FIELDS(monto, motivo)
};

struct Salida {
    // Only asked about, to learn whether the drawer can pay it. Nothing is registered.
    Cents monto = 0;

    JSON_FIELDS(monto)
};

struct Mes {
    std::string mes; ///< "2026-03"; without a "-", the present one

    JSON_FIELDS(mes)
    JSON_MAY_LACK(mes)
};

struct PreviewQ {
    Id usuario = 0;
    std::string dia;

    JSON_FIELDS(usuario, dia)
};

struct SueldoD {
    Id usuario = 0;
    Cents semanal = 0;
    std::int64_t horas = 0;
    std::string frecuencia;
    // A day beyond the last one is brought back into range: 9 is stored as 6.
    std::uint32_t dia_pago = 0;
    bool imss = false;
    std::string inicio;

    JSON_FIELDS(usuario, semanal, horas, frecuencia, dia_pago, imss, inicio)
    JSON_MAY_LACK(inicio)
};

// What is paid is base + extra + otros - descuentos: 50000 + 4000 + 300 - 20 makes 54280, or
// $542.80.
struct PagoD {
    Id usuario = 0;
    std::string tipo;
    std::string desde;
    std::string hasta;
    Cents base = 0;
    // Minutes, kept beside the amount in extra; they don't enter the sum.
    std::int64_t extra_min = 0;
    Cents extra = 0;
    Cents otros = 0;
    Cents descuentos = 0;
    std::string origen;
    std::string nota;

    JSON_FIELDS(usuario, tipo, desde, hasta, base, extra_min, extra, otros, descuentos, origen, nota)
    JSON_MAY_LACK(extra_min, extra, otros, descuentos, nota)
};

struct RegimenD {
    std::string regimen;

    JSON_FIELDS(regimen)
};

struct Dia {
    std::string dia;

    JSON_FIELDS(dia)
};

// One person's day. Within filas a row may be a list or an object, such as [2,true,32000] or
// {"usuario":1,"trabajo":false}.
struct FilaAsistencia {
    Id usuario = 0;
    bool trabajo = true;
    std::optional<Cents> pago;

    JSON_FIELDS(usuario, trabajo, pago)
};

// The rows stand or fall together: one unknown person refuses the whole day.
struct AsistenciaD {
    std::string dia;
    std::vector<FilaAsistencia> filas;
    std::string origen; ///< empty: the drawer

    JSON_FIELDS(dia, filas, origen)
    JSON_MAY_LACK(origen)
};

// Asks what overtime would be worth, while ExtraD records it. That is why this one carries neither
// an amount nor a note.
struct ExtraQ {
    Id usuario = 0;
    std::string dia;
    std::int64_t minutos = 0;

    JSON_FIELDS(usuario, dia, minutos)
};

struct ExtraD {
    Id usuario = 0;
    std::string dia;
    std::int64_t minutos = 0;
    Cents pago = 0;
    std::string nota;

    JSON_FIELDS(usuario, dia, minutos, pago, nota)
    JSON_MAY_LACK(pago, nota)
};

// A purchase may be paid in part: a total of 90000 with 1000 in pagado leaves the rest to later
// instalments, which come as AbonoPaca. Unlike in AsistenciaD, origen has to be sent.
struct PacaD {
    std::string dia;
    Cents total = 0;
    Cents pagado = 0;
    std::string nota;
    std::string proveedor;
    std::int64_t piezas = 0;
    std::string origen;

    JSON_FIELDS(dia, total, pagado, nota, proveedor, piezas, origen)
    JSON_MAY_LACK(nota, proveedor, piezas)
};

struct AbonoPaca {
    Id id = 0;
    Cents monto = 0;
    std::string origen;

    JSON_FIELDS(id, monto, origen)
};

} // namespace tendora::web_admin
