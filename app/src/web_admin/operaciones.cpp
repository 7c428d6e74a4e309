#include "comun/json.h"
#include "web_admin/backend.h"

namespace tendora {

BackendResult<bool> TillBackend::check_pin(Id, std::string_view)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<void> TillBackend::cancel_ticket(Id, Id, Id, std::string_view)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<std::optional<std::int64_t>> TillBackend::category_stock(Id)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<void> TillBackend::set_category_stock(Id, Id, std::int64_t)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<void> TillBackend::close_shift_from_web(Id, std::string_view, Id, Cents, std::string_view)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<void> TillBackend::pay_layaway(Id, Id, Id, Cents, std::string_view)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<void> TillBackend::cancel_layaway_from_web(Id, Id, Id, bool)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<web::ChargeResult> TillBackend::register_page_sale(Id, Id, const web::VentaTarjeta&)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<web::PayrollPage> TillBackend::payroll_overview(Id, int, int)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<Json> TillBackend::run_admin_operation(Id, std::string_view, const Json&)
{
    return web::refused("Esa operación no existe.");
}

BackendResult<std::vector<std::string>> TillBackend::apply_remote_changes(Id, std::string_view)
{
    return web::refused("Esa operación no existe.");
}

} // namespace tendora
