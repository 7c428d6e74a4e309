/*
 * Keeps the users table: it lists, creates, changes and deletes users and checks their PINs.
 * Edits, PIN changes and deactivations all pass through change_user, which holds the rules on
 * roles, on PINs and on the last administrator, and which expects its caller to have opened the
 * transaction. PINs are hashed before that transaction starts, because hashing is slow and would
 * hold up other writers. Users named in the books are kept as inactive, and only the others leave
 * the table.
 */
#include "db/usuarios/usuarios.h"

#include "comun/copia.h"
#include "comun/nip.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/papelera/papelera.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// Reads by position, so each query that uses it must select id, name, role, active and male in
// this order.
User read_user(const Row& row)
{
    return {
        .id = row.integer(0),
        .name = row.text(1),
        .role = row.text(2),
        .active = row.integer(3) == 1,
        .male = row.integer(4) == 1,
    };
}

Result<void> check_name_and_role(std::string_view name, std::string_view role)
{
    if (trim(name).empty())
        return invalid("Escribe el nombre.");
    // Compared exactly: "Admin" with a capital is refused.
    if (role != "admin" && role != "empleada")
        return invalid("Tipo de usuario no válido.");
    return {};
}

Result<void> check_may_create(Db& db, const std::optional<User>& actor, std::string_view role)
{
    if (actor)
        return require_permission(db, *actor, Permission::Users);
    // Deactivated users count too, so once the table holds anyone, creating a user needs an actor.
    if (role != "admin" || TRY(count_users(db)) > 0)
        return forbidden("administrar usuarios");
    return {};
}

Result<std::int64_t> count_active_admins(Db& db)
{
    return db.value<std::int64_t>("SELECT COUNT(*) FROM users WHERE role='admin' AND active=1");
}

Result<void> check_an_admin_remains(Db& db, const User& leaving)
{
    // Runs before the write, so a count of 1 is the leaving user themselves. An employee or an
    // inactive administrator may leave whatever the count is.
    if (leaving.is_admin() && leaving.active && TRY(count_active_admins(db)) <= 1)
        return invalid("Debe quedar al menos un administrador activo.");
    return {};
}

/// Without `new_hash` the PIN stays. In the caller's transaction.
Result<void> change_user(Db& db, const User& actor, Id id, UserChanges changes,
                         const std::optional<std::string>& new_hash)
{
    const bool own = id == actor.id;
    if (!own)
        TRY(require_permission(db, actor, Permission::Users));
    const auto found = TRY(find_user(db, id));
    if (!found)
        return not_found("el usuario");
    const User& stored = *found;
    // What an employee asks for beyond the PIN is overwritten instead of refused, and before the
    // checks below. A request for role "admin" and active=false thus goes through as a plain PIN
    // change.
    if (own && !actor.is_admin()) {
        changes.name = stored.name;
        changes.role = stored.role;
        changes.active = stored.active;
    }

    TRY(check_name_and_role(changes.name, changes.role));
    // Looks at the stored user, since what matters is the role being given up. It comes before the
    // check on one's own user, so a sole administrator who deactivates themselves is told that one
    // must remain.
    if (changes.role != "admin" || !changes.active)
        TRY(check_an_admin_remains(db, stored));
    if (own && !changes.active)
        return invalid("No puedes desactivar tu propio usuario.");
    // An employee's PIN may be shorter than an administrator's: 1234 will do for the one, while
    // the other needs at least 6 digits. The stored hash doesn't reveal the length, so a promotion
    // has to bring a new PIN.
    if (changes.role == "admin" && !stored.is_admin() && !changes.new_pin)
        return invalid(
            fmt::format("Para darle permisos de administración, escribe un NIP nuevo de {} números o más.",
                        pin_length(changes.role).fewest));
    // Judged by the role the user will have, not by the one they had.
    if (changes.new_pin)
        TRY(check_pin_rules(changes.role, *changes.new_pin));

    // Compared in its stored form, so retyping "rosa  maría" for "Rosa María" is no change and
    // leaves no audit entry. A new PIN is always written, even if it equals the old one.
    const std::string name = proper_case_name(changes.name);
    if (!new_hash && name == stored.name && changes.role == stored.role && changes.active == stored.active)
        return {};
    // Without a new hash ?5 is NULL, and COALESCE then keeps the stored one.
    TRY(db.run("UPDATE users SET name=?2, role=?3, active=?4, pin_hash=COALESCE(?5,pin_hash) WHERE id=?1", id, name,
               changes.role, changes.active, new_hash));
    return write_audit(db, actor.id, "usuario",
                       fmt::format("Cambios a {}{}", trim(changes.name), new_hash ? " (NIP nuevo)" : ""));
}

/// Whether sales, money, goods or the payroll name this user, also in what may come back from the recycle bin.
Result<bool> has_history(Db& db, Id id)
{
    // Columns such as cancelled_by may be NULL, which matches no id. Trash rows count only while
    // their entry has not been restored; after that the ordinary tables answer for them.
    return db.value<bool>("SELECT EXISTS(SELECT 1 FROM sales WHERE ?1 IN (user_id, cancelled_by))"
                          " OR EXISTS(SELECT 1 FROM movements WHERE ?1 IN (user_id, authorized_by))"
                          " OR EXISTS(SELECT 1 FROM shifts WHERE ?1 IN (user_id, closed_by))"
                          " OR EXISTS(SELECT 1 FROM layaways WHERE user_id=?1)"
                          " OR EXISTS(SELECT 1 FROM stock_entries WHERE user_id=?1)"
                          " OR EXISTS(SELECT 1 FROM payroll WHERE ?1 IN (user_id, paid_by))"
                          " OR EXISTS(SELECT 1 FROM attendance WHERE ?1 IN (user_id, created_by))"
                          " OR EXISTS(SELECT 1 FROM overtime WHERE ?1 IN (user_id, created_by))"
                          " OR EXISTS(SELECT 1 FROM trash_rows"
                          "  WHERE trash_id IN (SELECT id FROM trash WHERE restored_at IS NULL) AND val=?1"
                          "  AND col IN ('user_id','cancelled_by','authorized_by','closed_by'))",
                          id);
}

Result<void> move_user_to_trash(Db& db, const User& actor, const User& user)
{
    TRY(check_an_admin_remains(db, user));
    const Id trash = TRY(create_trash_entry(db, actor, "usuario", "Usuario " + user.name));
    // The copy must be made before the DELETE, while the row is still there.
    TRY(snapshot_rows_to_trash(db, trash, "users", "id=?1", user.id));
    TRY(db.run("DELETE FROM users WHERE id=?1", user.id));
    return write_audit(db, actor.id, "borrar_usuario", user.name);
}

} // namespace

Result<std::vector<User>> list_users(Db& db)
{
    return db.rows("SELECT id,name,role,active,male FROM users ORDER BY role, name", read_user);
}

Result<std::vector<User>> list_active_staff(Db& db)
{
    return db.rows("SELECT id,name,role,active,male FROM users WHERE active=1 ORDER BY role, name", read_user);
}

Result<std::vector<User>> list_active_admins(Db& db)
{
    return db.rows("SELECT id,name,role,active,male FROM users WHERE active=1 AND role='admin' ORDER BY name",
                   read_user);
}

Result<std::int64_t> count_users(Db& db)
{
    return db.value<std::int64_t>("SELECT COUNT(*) FROM users");
}

Result<std::optional<User>> find_user(Db& db, Id id)
{
    return db.maybe_row("SELECT id,name,role,active,male FROM users WHERE id=?1", read_user, id);
}

Result<Id> create_user(Db& db, const std::optional<User>& actor, std::string_view name, std::string_view pin,
                       std::string_view role)
{
    // Checked before the hash is made, so that a refusal comes at once.
    TRY(check_may_create(db, actor, role));
    TRY(check_name_and_role(name, role));
    TRY(check_pin_rules(role, pin));
    // Takes tens of milliseconds: too long to keep others from writing.
    const std::string hash = TRY(hash_pin(pin));

    auto tx = TRY(Transaction::begin(db));
    TRY(check_may_create(db, actor, role)); // meanwhile, the first administrator may have been made elsewhere
    const Id id = TRY(next_unused_id(db, "users", "usuario")); // the audit log still names deleted users by theirs
    const std::string proper_name = proper_case_name(name);
    TRY(db.run("INSERT INTO users(id,name,pin_hash,role,active) VALUES(?1,?2,?3,?4,1)", id, proper_name, hash,
               role));
    // The very first administrator has no actor and is entered as their own creator.
    TRY(write_audit(db, actor ? actor->id : id, "usuario", fmt::format("Alta de {} ({})", proper_name, role)));
    TRY(tx.commit());
    return id;
}

Result<void> update_user(Db& db, const User& actor, Id id, const UserChanges& changes)
{
    // The PIN rules wait for change_user, because they depend on the role, which for an employee
    // comes from the stored row.
    std::optional<std::string> new_hash;
    if (changes.new_pin) {
        const std::string hash = TRY(hash_pin(*changes.new_pin)); // before the transaction: it takes long
        new_hash = hash;
    }
    auto tx = TRY(Transaction::begin(db));
    TRY(change_user(db, actor, id, changes, new_hash));
    return tx.commit();
}

Result<void> change_own_pin(Db& db, Id id, std::string_view pin)
{
    const std::string hash = TRY(hash_pin(pin)); // before the transaction: it takes long
    auto tx = TRY(Transaction::begin(db));
    const auto user = TRY(find_user(db, id));
    if (!user || !user->active)
        return not_found("el usuario");
    // The user is their own actor here, so no permission is needed. `active` keeps its default of
    // true, which fits because inactive users were turned away above.
    TRY(change_user(db, *user, id, {.name = user->name, .new_pin = std::string(pin), .role = user->role}, hash));
    return tx.commit();
}

Result<void> set_user_male(Db& db, const User& actor, Id id, bool male)
{
    if (id != actor.id)
        TRY(require_permission(db, actor, Permission::Users));
    // An unchanged value matches no row, so nothing is rewritten.
    return db.run("UPDATE users SET male=?2 WHERE id=?1 AND male<>?2", id, male);
}

Result<bool> delete_user(Db& db, const User& actor, Id id)
{
    TRY(require_permission(db, actor, Permission::Users));
    if (id == actor.id)
        return invalid("No puedes borrar tu propio usuario.");
    auto tx = TRY(Transaction::begin(db));
    const auto user = TRY(find_user(db, id));
    if (!user)
        return not_found("el usuario");
    // Asked in the same transaction as the deletion, so that both act on the same state of the
    // books.
    const bool stays = TRY(has_history(db, id));
    // Both branches check that an administrator remains. If the user was already inactive,
    // change_user writes nothing and the answer is still false.
    if (stays)
        TRY(change_user(db, actor, id, {.name = user->name, .role = user->role, .active = false}, std::nullopt));
    else
        TRY(move_user_to_trash(db, actor, *user));
    TRY(tx.commit());
    return !stays;
}

Result<std::optional<User>> verify_pin(Db& db, Id id, std::string_view pin)
{
    if (db.is_remote()) // a copy holds no hashes: every NIP would be called wrong
        return invalid(std::string(only_at_the_till));
    const auto stored = TRY(db.maybe_value<std::string>("SELECT pin_hash FROM users WHERE id=?1 AND active=1", id));
    if (!stored)
        return std::nullopt;
    const PinMatch match = match_pin(*stored, pin);
    if (match == PinMatch::No)
        return std::nullopt;
    // An old hash can only be renewed now, while the right PIN is at hand. The condition on
    // pin_hash leaves the row alone if the PIN was changed since it was read.
    if (match == PinMatch::YesButOld) {
        const std::string hash = TRY(hash_pin(pin));
        TRY(db.run("UPDATE users SET pin_hash=?2 WHERE id=?1 AND pin_hash=?3", id, hash, *stored));
    }
    return find_user(db, id);
}

Result<User> authorize_admin_pin(Db& db, Id id, std::string_view pin)
{
    const auto user = TRY(verify_pin(db, id, pin));
    // A wrong PIN, an unknown or inactive user and an employee all get the same message, so it
    // doesn't tell which of them it was.
    if (!user || !user->is_admin())
        return invalid("El NIP de autorización no es correcto.");
    return *user;
}

} // namespace tendora
