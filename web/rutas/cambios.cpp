/*
 * Takes the phones' orders that change the till's data, and serves the pages read to prepare them.
 * Handlers build an action context from the call, hand the work to the action functions and turn
 * their errors into HTTP answers. Confirmed actions and administrative changes pass through
 * `change_once`, which remembers the answer under the request's idempotency key, so that a repeat
 * is not carried out twice; the card sale brings a key of its own in the body. After a change the
 * till is asked to repaint.
 */
#include "web/rutas/cambios.h"

#include "comun/fechas.h"
#include "comun/nip.h"
#include "comun/telefono.h"
#include "comun/texto.h"
#include "web/acciones/acciones.h"
#include "web/acciones/administracion.h"
#include "web/acciones/cobro.h"
#include "web/acciones/pedidos.h"
#include "web/base/registro.h"
#include "web/datos/catalogo.h"
#include "web/datos/clientes.h"
#include "web/rutas/entradas.h"
#include "web/rutas/guardias.h"

#include <limits>

namespace tendora::web {
namespace {

using Kind = BackendError::Kind;

constexpr std::size_t longest_key = 64;
constexpr std::string_view nothing_changed = "Algo falló. No se hizo ningún cambio.";

/// For routes whose path names no record: there, 404 would say that the page does not exist.
std::unexpected<ApiError> refuse_without_404(const BackendError& error)
{
    return error.kind == Kind::NotFound ? status_error(422, error.text) : std::unexpected(ApiError(error));
}

// -- the five actions

std::unexpected<ApiError> count_wrong_cut_pin(const Call& call)
{
    log_failed_attempt("NIP incorrecto al hacer el corte: {} desde {}", call.user.name, call.ip);
    // The wrong PIN counts as a failed login under the normalized name and the address. When that
    // brings a lockout, the phone is told of it instead of getting the 403.
    if (const auto lock = call.state.auth.record_failed_login(normalize_login_name(call.user.name), call.ip))
        return lockout_error(*lock);
    return status_error(403, "Tu NIP no es correcto; el corte no se hizo.");
}

std::unexpected<ApiError> refuse_action(const Call& call, const BackendError& error)
{
    if (error.kind == Kind::WrongPin)
        return count_wrong_cut_pin(call);
    if (error.kind == Kind::Changed)
        return status_error(409, "Esto cambió en la caja mientras lo veías. Ya se cargó otra vez con los datos "
                                 "nuevos: revísalo y vuelve a intentar.");
    return std::unexpected(ApiError(error));
}

ApiResult<std::string> run_action(const Call& call, const Pedido& body)
{
    const ActionOutcome outcome = run_phone_action(new_action_context(call), body);
    if (!outcome)
        return refuse_action(call, outcome.error());
    return std::visit([](const auto& answer) { return write_json(answer); }, *outcome);
}

ApiResult<Answer> handle_action(const Call& call, const Pedido& body)
{
    // Unconfirmed, the same action gives a preview: nothing is remembered under the key and no
    // repaint is asked for.
    if (!body.confirmar) {
        std::string preview = TRY(run_action(call, body));
        return json_answer(std::move(preview));
    }
    return change_once(call, [&]() -> ApiResult<std::string> {
        if (body.tipo == "corte")
            TRY(check_not_locked(call, call.user.name));
        std::string answer = TRY(run_action(call, body));
        call.state.auth.clear_failed_logins(normalize_login_name(call.user.name), call.ip);
        return answer;
    });
}

// -- the card sale

struct ChargeCustomer {
    std::optional<std::string> nombre;

    JSON_FIELDS(nombre)
};

ApiResult<ChargePage> handle_charge_items(const Call& call)
{
    const auto shift = TRY(find_open_shift_id(call.till()));
    auto items = TRY(list_active_categories(call.till()));
    return ChargePage{shift.has_value(), std::move(items)};
}

ApiResult<ChargeCustomer> handle_charge_customer(const Call& call, const PhoneQuery& query)
{
    ChargeCustomer customer;
    // Anything but a full number is answered without a name and without asking the till, so an
    // unfinished one is no error.
    if (const std::string digits = keep_digits(query.tel); digits.size() == phone_digits)
        customer.nombre = TRY(find_customer_name_by_phone(call.till(), digits));
    return customer;
}

ApiResult<Answer> handle_charge(const Call& call, const PedidoCobro& body)
{
    VentaTarjeta order = body;
    // Shortened before both uses, so the claim and the sale go by the same key. The claim's prefix
    // "cobro " keeps sales apart from the keys of `change_once`, which begin with a user's number.
    order.clave = first_characters(body.clave, longest_key);
    // The store itself remembers the sale. One that is still on its way there is waited for.
    const RememberedAnswers::Claim claim(call.state.answers, order.clave.empty() ? "" : "cobro " + order.clave);
    const auto sale = charge_card_sale(new_action_context(call), std::move(order));
    if (!sale && sale.error().kind == Kind::Changed)
        return status_error(409,
                            "Un precio cambió en la caja. Ya se cargaron los precios nuevos: revisa el total y "
                            "vuelve a cobrar.");
    if (!sale)
        return refuse_without_404(sale.error());
    request_repaint(*call.state.notices);
    return json_answer(write_json(*sale));
}

// -- administration

ApiResult<Answer> handle_admin_operation(const Call& call, const PedidoAdmin& body)
{
    // Kept as a function so that a change can run inside `change_once`, or further inside
    // `change_pin`, while a reading is neither remembered nor followed by a repaint.
    const auto run = [&]() -> ApiResult<std::string> {
        const Json answer =
            TRY(forward_admin_operation(new_action_context(call), call.segment, body.datos, trim(body.motivo)));
        return write_json(answer);
    };
    if (is_reading_operation(call.segment)) {
        std::string page = TRY(run());
        return json_answer(std::move(page));
    }
    return change_once(call, [&]() -> ApiResult<std::string> {
        const std::string new_pin = typed_pin(call.segment, body.datos);
        std::string answer = TRY(new_pin.empty() ? run() : change_pin(call, new_pin, run));
        // Reached only by a change really made: a failure has returned above, and a repeated
        // request is answered without running this.
        log_info("{} hizo «{}» desde la app ({}).", call.user.name, call.segment, call.ip);
        return answer;
    });
}

/// Digits, perhaps after a "+", that fit the type.
template <class Number>
ApiResult<std::int64_t> read_month_part(std::string_view text)
{
    if (text.starts_with('+'))
        text.remove_prefix(1);
    // A minus makes the text differ from its digits, so the second part of "2024--5" ends in 400.
    // Month 13 passes, for only the number's size is checked here.
    const auto number = keep_digits(text) == text ? parse_signed_int(text) : std::nullopt;
    if (!number || *number > std::numeric_limits<Number>::max())
        return status_error(400, "Mes no válido.");
    return *number;
}

ApiResult<PayrollPage> handle_payroll_page(const Call& call, const MonthQuery& query)
{
    const Date today = local_today();
    std::int64_t year = today.year;
    std::int64_t month = today.month;
    // No month, or a text without a dash, means the current month; "2024-05" gives 2024 and 5. A
    // missing value has no dash either, so `query.mes->` is reached only when there is one.
    if (const std::size_t dash = query.mes.value_or("").find('-'); dash != std::string::npos) {
        year = TRY(read_month_part<std::int32_t>(query.mes->substr(0, dash)));
        month = TRY(read_month_part<std::uint32_t>(query.mes->substr(dash + 1)));
    }
    auto page = load_payroll_page(new_action_context(call), year, month);
    if (!page)
        return refuse_without_404(page.error());
    return std::move(*page);
}

} // namespace

ApiResult<Answer> change_once(const Call& call, const std::function<ApiResult<std::string>()>& change)
{
    const std::string_view key = trim(call.request.header("idempotency-key").value_or(""));
    // User 7 with key "abc" claims "7 abc", so two people's keys cannot meet.
    RememberedAnswers::Claim claim(call.state.answers, key.empty() ? "" : fmt::format("{} {}", call.user.id, key));
    // Path and body are compared as a hash, so the same key with other contents is told apart from
    // a plain repeat and refused.
    const std::string request = sha256_hex(call.request.path + '\n' + call.request.body);
    if (auto earlier = claim.earlier()) {
        if (earlier->request == request)
            return json_answer(std::move(earlier->answer));
        return std::unexpected(ApiError(BackendError(
            Kind::AlreadyStored, "Lo que enviaste la primera vez sí se guardó, y esta corrección no. Revisa cómo "
                                 "quedó antes de cambiarlo otra vez.")));
    }
    // A failed change leaves here before its answer is remembered, so the phone may try again with
    // the same key.
    std::string answer = TRY(change());
    claim.remember({request, answer});
    request_repaint(*call.state.notices);
    return json_answer(std::move(answer));
}

ActionContext new_action_context(const Call& call)
{
    // Filled by position: the order must be that of the fields in `ActionContext`.
    return {call.user.id,        call.user.name, call.ip, call.state.till_db_path, call.state.bitacora_path,
            call.state.backends, call.till()};
}

Routes change_routes()
{
    using namespace guard;
    return {
        {"POST", "/api/accion", session | origin | admin | in_turn, handle_action, nothing_changed},
        {"GET", "/api/cobrar", session | admin, handle_charge_items},
        {"GET", "/api/cobrar/cliente", session | admin, handle_charge_customer},
        {"POST", "/api/cobrar", session | origin | admin, handle_charge, "Algo falló. No se cobró nada."},
        {"POST", "/api/admin/{op}", session | origin | admin | recent_pin, handle_admin_operation, nothing_changed},
        {"GET", "/api/pagos", session | admin | recent_pin, handle_payroll_page, "Algo falló."},
    };
}

} // namespace tendora::web
