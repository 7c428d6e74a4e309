/*
 * Finds an administrative operation by its name and runs it for a user who is an active
 * administrator. A table ties each name to a handler and to whether it changes anything. Most
 * handlers want a typed body, so a template wrapper reads the JSON first and refuses what doesn't
 * fit before the handler sees it. Readings run inside one read transaction; changes run without
 * it, as the store opens its own. The small helpers for answers, dates and list bodies serve the
 * handlers in the other files.
 */
#include "web_admin/admin/operaciones.h"

#include "comun/texto.h"

#include <algorithm>

namespace tendora::web_admin {
namespace {

// Takes the handler as an argument so that Body is deduced from its signature and the table
// needn't name it.
template <class Body>
Answer read_and_run(Answer (*run)(Db&, const User&, const Body&), Db& db, const User& user, const Json& data)
{
    const auto body = read_json_value<Body>(data);
    if (!body)
        return web::refused("Faltan datos o no son válidos.");
    return run(db, user, *body);
}

// With the handler as a template argument, each use becomes a plain function of the type that
// Operation::run holds. A lambda that captured the handler couldn't be stored there.
template <auto run>
Answer with_body(Db& db, const User& user, const Json& data)
{
    return read_and_run(run, db, user, data);
}

// Names for the table's second column, which would otherwise be bare false and true.
constexpr bool reads = false;
constexpr bool changes = true;

// Handlers listed without with_body take the JSON as it is, either to ignore it or to read it
// themselves. The flag has to be right: an operation marked as reading runs inside a read
// transaction. Names of readings start with "ver_", and the tests hold the table to that.
constexpr Operation operations[]{
    {"ver_clientes", reads, with_body<show_customers>},
    {"ver_cliente", reads, with_body<show_customer>},
    {"cliente_guardar", changes, with_body<edit_customer>},
    {"cliente_limite", changes, with_body<change_credit_limit>},
    {"cliente_unir", changes, with_body<join_customers>},
    {"cliente_desactivar", changes, with_body<remove_customer>},
    {"credito_abono", changes, with_body<take_credit_payment>},
    {"monedero_ajustar", changes, with_body<correct_wallet>},

    {"ver_categorias", reads, show_categories},
    {"ver_entradas", reads, with_body<show_category_entries>},
    {"categoria_guardar", changes, with_body<edit_category>},
    {"categoria_borrar", changes, with_body<remove_category>},
    {"categoria_entrada", changes, with_body<receive_goods>},
    {"categoria_promover", changes, with_body<promote_category>},

    {"ver_usuarios", reads, show_users},
    {"usuario_crear", changes, with_body<add_user>},
    {"usuario_guardar", changes, with_body<edit_user>},
    {"usuario_borrar", changes, with_body<remove_user>},
    {"usuario_genero", changes, with_body<change_wording>},

    {"ver_caja", reads, show_drawer},
    {"ver_salida", reads, with_body<check_payment_from_drawer>},
    {"retiro_agregar", changes, with_body<add_withdrawal>},
    {"ingreso_agregar", changes, with_body<add_deposit>},
    {"movimiento_borrar", changes, with_body<remove_cash_movement>},

    {"ver_pagos", reads, with_body<show_payments>},
    {"ver_preview", reads, with_body<show_period_pay>},
    {"sueldo_guardar", changes, with_body<edit_wage>},
    {"pago_registrar", changes, with_body<add_payment>},
    {"regimen_guardar", changes, with_body<change_regime>},

    {"ver_asistencia", reads, with_body<show_attendance>},
    {"asistencia_guardar", changes, with_body<edit_attendance>},
    {"ver_extra_sugerido", reads, with_body<show_overtime_quote>},
    {"extra_agregar", changes, with_body<record_overtime>},
    {"extra_borrar", changes, with_body<remove_overtime>},

    {"paca_agregar", changes, with_body<add_pack>},
    {"paca_abonar", changes, with_body<add_pack_instalment>},
    {"paca_borrar", changes, with_body<remove_pack>},

    {"ver_config", reads, show_settings},
    {"config_guardar", changes, edit_settings},
    {"respaldo_ahora", changes, make_backup},

    {"ver_papelera", reads, show_recycle_bin},
    {"ticket_borrar", changes, with_body<remove_ticket>},
    {"apartado_borrar", changes, with_body<remove_layaway>},
    {"papelera_recuperar", changes, with_body<recover_entry>},
};

} // namespace

std::span<const Operation> list_operations()
{
    return operations;
}

// The extra members have to be an object, as the sentence is added to them under a key.
Json done(std::string_view message, Json more)
{
    more["mensaje"] = message;
    return more;
}

// A body that can't be read counts as an empty one, so the page still opens, without a search and
// with the default number of rows.
Tramo read_stretch(const Json& body)
{
    return read_json_value<Tramo>(body).value_or(Tramo{});
}

Json text_or_null(const std::optional<std::string>& text)
{
    return text ? Json(*text) : Json();
}

// Blanks around the day are dropped first, so " 2026-03-04 " is accepted.
Result<Date> parse_day(std::string_view typed)
{
    return require_stored_day(trim(typed));
}

} // namespace tendora::web_admin

namespace tendora {

BackendResult<Json> TillBackend::run_admin_operation(Id user, std::string_view name, const Json& data)
{
    // Comes before the name is looked up, so somebody who isn't an administrator gets the same
    // refusal for a real name and an invented one.
    const User admin = TRY(require_active_admin(m_db, user));
    const auto operations = web_admin::list_operations();
    // Names must match exactly, capitals included: "Ver_caja" is not found.
    const auto operation = std::ranges::find(operations, name, &web_admin::Operation::name);
    if (operation == operations.end())
        return std::unexpected(
            BackendError(BackendError::Kind::NotFound, "Esa operación no existe en esta versión de la caja."));
    if (operation->changes)
        return operation->run(m_db, admin, data);

    // The figures of one page agree with each other, whatever the till does meanwhile.
    const auto reading = TRY(ReadTransaction::begin(m_db));
    // The transaction lasts as long as the variable above, so that has to keep its name and scope
    // until the handler has returned.
    return operation->run(m_db, admin, data);
}

} // namespace tendora
