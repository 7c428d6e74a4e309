/// What an administrator can see and do from a phone, by the file that holds it. Each operation hands its body to
/// the store and words the answer; the rules and the transactions are the store's. operaciones.cpp names them.
#pragma once

#include "comun/fechas.h"
#include "comun/json.h"
#include "web_admin/admin/cuerpos.h"
#include "web_admin/backend.h"

#include <span>

namespace tendora::web_admin {

using Answer = BackendResult<Json>;

struct Operation {
    std::string_view name;
    bool changes;
    Answer (*run)(Db& db, const User& user, const Json& body);
};

std::span<const Operation> list_operations();

// -- clientes.cpp
Answer show_customers(Db& db, const User& user, const std::optional<Busqueda>& body);
Answer show_customer(Db& db, const User& user, const SoloId& body);
Answer edit_customer(Db& db, const User& user, const ClienteDatos& body);
Answer change_credit_limit(Db& db, const User& user, const Limite& body);
Answer join_customers(Db& db, const User& user, const Unir& body);
Answer remove_customer(Db& db, const User& user, const SoloId& body);
Answer take_credit_payment(Db& db, const User& user, const Abono& body);
Answer correct_wallet(Db& db, const User& user, const Monedero& body);

// -- categorias.cpp
Answer show_categories(Db& db, const User& user, const Json& ignored);
Answer show_category_entries(Db& db, const User& user, const SoloId& body);
Answer edit_category(Db& db, const User& user, const CategoriaDatos& body);
Answer remove_category(Db& db, const User& user, const SoloId& body);
Answer receive_goods(Db& db, const User& user, const Entrada& body);
Answer promote_category(Db& db, const User& user, const SoloId& body);

// -- usuarios.cpp
Answer show_users(Db& db, const User& user, const Json& ignored);
Answer add_user(Db& db, const User& user, const UsuarioNuevo& body);
Answer edit_user(Db& db, const User& user, const UsuarioDatos& body);
Answer remove_user(Db& db, const User& user, const SoloId& body);
Answer change_wording(Db& db, const User& user, const Genero& body);

// -- caja.cpp
Answer show_drawer(Db& db, const User& user, const Json& ignored);
Answer add_withdrawal(Db& db, const User& user, const Efectivo& body);
Answer check_payment_from_drawer(Db& db, const User& user, const Salida& body);
Answer add_deposit(Db& db, const User& user, const Efectivo& body);
Answer remove_cash_movement(Db& db, const User& user, const SoloId& body);
BackendResult<Id> require_open_shift(Db& db);

// -- resumen.cpp
Answer show_payments(Db& db, const User& user, const std::optional<Mes>& body);

// -- sueldos.cpp
Answer show_period_pay(Db& db, const User& user, const PreviewQ& body);
Answer edit_wage(Db& db, const User& user, const SueldoD& body);
Answer add_payment(Db& db, const User& user, const PagoD& body);
Answer change_regime(Db& db, const User& user, const RegimenD& body);

// -- asistencia.cpp
Answer show_attendance(Db& db, const User& user, const Dia& body);
Answer edit_attendance(Db& db, const User& user, const AsistenciaD& body);
Answer show_overtime_quote(Db& db, const User& user, const ExtraQ& body);
Answer record_overtime(Db& db, const User& user, const ExtraD& body);
Answer remove_overtime(Db& db, const User& user, const SoloId& body);

// -- pacas.cpp
Answer add_pack(Db& db, const User& user, const PacaD& body);
Answer add_pack_instalment(Db& db, const User& user, const AbonoPaca& body);
Answer remove_pack(Db& db, const User& user, const SoloId& body);

// -- configuracion.cpp
Answer show_settings(Db& db, const User& user, const Json& body);
Answer edit_settings(Db& db, const User& user, const Json& body);
Answer make_backup(Db& db, const User& user, const Json& ignored);

// -- papelera.cpp
Answer show_recycle_bin(Db& db, const User& user, const Json& body);
Answer remove_ticket(Db& db, const User& user, const SoloId& body);
Answer remove_layaway(Db& db, const User& user, const SoloId& body);
Answer recover_entry(Db& db, const User& user, const SoloId& body);

// -- what they share

/// The answer of a change: a sentence for the phone to show, and perhaps some more members.
Json done(std::string_view message, Json more = Json::object());

/// Which rows of a long list a page wants. One that doesn't say may send anything.
Tramo read_stretch(const Json& body);

Json text_or_null(const std::optional<std::string>& text);
Result<Date> parse_day(std::string_view typed);

} // namespace tendora::web_admin
