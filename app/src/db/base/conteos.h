/// The line that a screen shows above its list. What cannot be read counts as 0: there is always a line.
#pragma once

#include "db/base/db.h"

#include <string>
#include <vector>

namespace tendora {

struct CustomerRow; // db/clientes/clientes.h

std::string describe_user_counts(Db& db);     ///< "3 activos · 1 de administración"
std::string describe_ticket_counts(Db& db);   ///< "1,234 tickets · 12 hoy · 1 cancelado"
std::string describe_layaway_counts(Db& db);  ///< "4 activos · 1 vencido · 20 entregados · 26 en total"
std::string describe_customer_counts(Db& db); ///< "80 clientes · 31 con compras registradas · 5 con monedero"
std::string describe_stock_counts(Db& db);    ///< "12 categorías · 1,204 piezas en existencia"

/// "1 cliente con saldo · deben $270.00 en total · 1 venta a crédito". Takes `list_open_accounts`, which is
/// slow and which the screen needs anyway.
std::string describe_credit_counts(Db& db, const std::vector<CustomerRow>& accounts);

} // namespace tendora
