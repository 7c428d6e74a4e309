/// Customers and their wallets.
#pragma once

#include "comun/dinero.h"
#include "comun/json_registro.h"
#include "web/datos/lector.h"

namespace tendora::web {

struct CustomerWalletRow {
    std::int64_t id = 0;
    std::string nombre;
    std::string telefono;
    Cents monedero = 0;
    std::string monedero_texto;
    std::string comprado_texto;
    std::int64_t compras = 0;

    JSON_FIELDS(id, nombre, telefono, monedero, monedero_texto, comprado_texto, compras)
};

struct CustomerWalletPage {
    std::vector<CustomerWalletRow> lista; ///< the highest balances among those found
    std::int64_t total = 0;               ///< these two count all active customers
    std::int64_t con_monedero = 0;
    std::string regla; ///< empty while nothing is earned

    JSON_FIELDS(lista, total, con_monedero, regla)
};

struct CustomerSaleRow {
    std::int64_t id = 0;
    std::string fecha;
    std::string tipo;
    std::string total_texto;
    std::string monedero_texto;
    bool cancelada = false;

    JSON_FIELDS(id, fecha, tipo, total_texto, monedero_texto, cancelada)
};

struct WalletMovementRow {
    std::string fecha;
    std::string que;
    std::string cantidad_texto;
    bool suma = false;

    JSON_FIELDS(fecha, que, cantidad_texto, suma)
};

struct CustomerDetail {
    std::int64_t id = 0;
    std::string nombre;
    std::string telefono;
    std::string monedero_texto;
    std::string comprado_texto;
    std::string falta;                    ///< empty while nothing is earned
    std::vector<CustomerSaleRow> compras; ///< of both lists, the newest
    std::vector<WalletMovementRow> movimientos;

    JSON_FIELDS(id, nombre, telefono, monedero_texto, comprado_texto, falta, compras, movimientos)
};

/// At most `most` rows of each list.
ReadResult<CustomerWalletPage> list_customers_with_wallet(TillReader& till, std::string_view search,
                                                          std::int64_t most);
ReadResult<std::optional<CustomerDetail>> load_customer_detail(TillReader& till, std::int64_t id,
                                                               std::int64_t most); ///< also a removed one

/// Of the oldest active customer whose stored phone is, or ends in, these ten digits.
ReadResult<std::optional<std::string>> find_customer_name_by_phone(TillReader& till, std::string_view phone);

} // namespace tendora::web
