/// A pay period as the phones' pages get it, by itself and within the overview.
#pragma once

#include "comun/json_registro.h"
#include "db/pagos/pendientes.h"

namespace tendora::web_admin {

Json period_pay_json(const PeriodPay& pay);

} // namespace tendora::web_admin
