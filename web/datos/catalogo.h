/// The active categories, without the automatic ones, in the till's order.
#pragma once

#include "comun/dinero.h"
#include "comun/json_registro.h"
#include "web/datos/lector.h"

namespace tendora::web {

struct InventoryRow {
    std::int64_t id = 0;
    std::string nombre;
    std::string codigo;
    std::string precio_texto;
    std::int64_t existencia = 0;
    std::int64_t minimo = 0; ///< its own; 0 for none
    // Set when the stock is at or below `minimo`, or the caller's default where that is 0.
    bool bajo = false;

    JSON_FIELDS(id, nombre, codigo, precio_texto, existencia, minimo, bajo)
};

struct ChargeItem {
    std::int64_t id = 0;
    std::string nombre;
    // In cents, for reckoning; `precio_texto` is the same amount for display.
    Cents precio = 0;
    std::string precio_texto;
    std::int64_t existencia = 0;

    JSON_FIELDS(id, nombre, precio, precio_texto, existencia)
};

struct ChargePage {
    // Not filled by `list_active_categories`, which gives only the articles.
    bool turno_abierto = false;
    std::vector<ChargeItem> articulos;

    JSON_FIELDS(turno_abierto, articulos)
};

// `default_minimum` applies to categories without a minimum of their own.
ReadResult<std::vector<InventoryRow>> list_inventory(TillReader& till, std::int64_t default_minimum);
ReadResult<std::vector<ChargeItem>> list_active_categories(TillReader& till);

} // namespace tendora::web
