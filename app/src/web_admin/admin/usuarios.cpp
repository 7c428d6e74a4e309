/*
 * Lists and edits the users from the phones' pages. Role texts go through one check before a user
 * is created or updated, and the answers carry the message the page shows. When somebody stops
 * being active, the message passes through name_unpaid_wages, whether that came from an edit or
 * from a deletion that could only deactivate.
 */
#include "comun/texto.h"
#include "db/pagos/pendientes.h"
#include "web/base/textos.h"
#include "web_admin/admin/operaciones.h"

namespace tendora::web_admin {
namespace {

Json collect_user_rows(std::span<const User> users)
{
    Json rows = Json::array();
    for (const User& user : users)
        rows.push_back({
            {"id", user.id},
            {"nombre", user.name},
            {"rol", user.role},
            {"activo", user.active},
            {"hombre", user.male},
            {"tipo", web::role_text(user.role, user.male)},
        });
    return rows;
}

// Hands back the same text once it is one of the two stored roles. "empleada" serves for men too:
// the male flag goes to role_text apart from the role.
BackendResult<std::string> parse_user_role(const std::string& text)
{
    if (text != "admin" && text != "empleada")
        return web::refused("El tipo de usuario no es válido.");
    return text;
}

} // namespace

Answer show_users(Db& db, const User& user, const Json&)
{
    const auto users = TRY(list_users(db));
    return Json{{"usuarios", collect_user_rows(users)}, {"yo", user.id}};
}

Answer add_user(Db& db, const User& user, const UsuarioNuevo& body)
{
    const std::string role = TRY(parse_user_role(body.rol));
    const Id id = TRY(create_user(db, user, body.nombre, trim(body.nip), role));
    return done("Usuario creado.", {{"id", id}});
}

Answer edit_user(Db& db, const User& user, const UsuarioDatos& body)
{
    const std::string role = TRY(parse_user_role(body.rol));
    UserChanges changes{.name = body.nombre, .role = role, .active = body.activo};
    // A blank PIN leaves new_pin unset, so the other data can be saved without typing one.
    if (const std::string_view pin = trim(body.nip); !pin.empty())
        changes.new_pin = pin;
    // Read before the update, which would hide the old state. Active before and inactive now
    // counts as leaving; already inactive, or not found, does not.
    const auto before = TRY(find_user(db, body.id));
    TRY(update_user(db, user, body.id, changes));
    const bool leaves = before && before->active && !changes.active;
    return done(leaves ? name_unpaid_wages(db, body.id, "Usuario guardado.") : "Usuario guardado.");
}

Answer remove_user(Db& db, const User& user, const SoloId& body)
{
    const bool deleted = TRY(delete_user(db, user, body.id));
    return done(deleted
                    ? "Usuario borrado. Puedes recuperarlo desde la papelera de la caja."
                    : name_unpaid_wages(db, body.id,
                                        "El usuario tiene movimientos registrados, así que se desactivó en lugar "
                                        "de borrarse."),
                {{"borrado", deleted}});
}

Answer change_wording(Db& db, const User& user, const Genero& body)
{
    TRY(set_user_male(db, user, body.id, body.hombre));
    return done("Guardado.");
}

} // namespace tendora::web_admin
