/// What the web part only hands on to the till's own code.
#pragma once

#include "web/acciones/cambio.h"

namespace tendora::web {

bool is_reading_operation(std::string_view name); ///< "ver_…"

/// The PIN that an operation gives to a user, empty when it gives none.
std::string typed_pin(std::string_view name, const Json& datos);

/// An operation that changes something is written to the change log first, without any PIN in `datos`.
BackendResult<Json> forward_admin_operation(const ActionContext& context, std::string_view name, const Json& datos,
                                            std::string_view motivo);

BackendResult<PayrollPage> load_payroll_page(const ActionContext& context, std::int64_t year, std::int64_t month);

/// A second computer's changes leave their own audit row, and none in the change log.
BackendResult<std::vector<std::string>> forward_remote_changes(const ActionContext& context,
                                                               std::string_view changes);

} // namespace tendora::web
