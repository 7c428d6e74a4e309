/// The bodies and queries of the routes that change nothing of the till's; the others are in acciones/pedidos.h.
#pragma once

#include "comun/json_registro.h"

namespace tendora::web {

// -- bodies

struct Entrada {
    std::string nombre;
    std::string nip;

    JSON_FIELDS(nombre, nip)
};

struct NipOtraVez {
    std::string nip;

    JSON_FIELDS(nip)
};

struct RespuestaPermiso {
    bool aceptar = false;
    std::string nip;

    JSON_FIELDS(aceptar, nip)
    JSON_MAY_LACK(nip)
};

struct PedidoOculto {
    bool oculto = false;

    JSON_FIELDS(oculto)
};

struct SoloEndpoint {
    std::string endpoint;

    JSON_FIELDS(endpoint)
};

struct Llaves {
    std::string p256dh;
    std::string auth;

    JSON_FIELDS(p256dh, auth)
};

struct Suscripcion {
    std::string endpoint;
    Llaves keys;

    JSON_FIELDS(endpoint, keys)
};

struct TokenApp {
    std::string token;

    JSON_FIELDS(token)
};

// -- queries: every value is a text. `cuantos` says how many rows of a long list are wanted

struct PhoneQuery {
    std::string tel;

    JSON_FIELDS(tel)
};

struct MonthQuery {
    std::optional<std::string> mes;

    JSON_FIELDS(mes)
};

struct PeriodQuery {
    std::string periodo;
    std::optional<std::string> desde;
    std::optional<std::string> hasta;

    JSON_FIELDS(periodo, desde, hasta)
    JSON_MAY_LACK(periodo)
};

struct PeriodListQuery : PeriodQuery {
    std::string cuantos;

    JSON_FIELDS(periodo, desde, hasta, cuantos)
    JSON_MAY_LACK(periodo, cuantos)
};

struct LayawayListQuery {
    std::string filtro;
    std::string q;
    std::string cuantos;

    JSON_FIELDS(filtro, q, cuantos)
    JSON_MAY_LACK(filtro, q, cuantos)
};

struct SearchQuery {
    std::string q;
    std::string cuantos;

    JSON_FIELDS(q, cuantos)
    JSON_MAY_LACK(q, cuantos)
};

struct ListQuery {
    std::string cuantos;

    JSON_FIELDS(cuantos)
    JSON_MAY_LACK(cuantos)
};

using TokenQuery = TokenApp;

} // namespace tendora::web
