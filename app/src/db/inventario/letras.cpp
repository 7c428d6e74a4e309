#include "db/inventario/letras.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

namespace tendora {

Result<std::string> normalize_letter(std::string_view typed)
{
    std::string letter = to_lower(trim(typed));
    const bool usable = letter.size() == 1 && letter[0] >= 'a' && letter[0] <= 'z' && letter[0] != 'x';
    if (!letter.empty() && !usable)
        return invalid("Cada letra debe ser una sola letra de la a a la z (la x se usa para cantidades).");
    return letter;
}

Result<void> check_letter_is_free(Db& db, Id category, std::string_view typed)
{
    const std::string letter = TRY(normalize_letter(typed));
    const auto owner = TRY(db.maybe_value<std::string>(
        "SELECT name FROM categories WHERE letter=?1 AND letter<>'' AND id<>?2 AND auto=0", letter, category));
    if (owner)
        return invalid(fmt::format("La letra «{}» ya es de {}.", letter, *owner));
    return {};
}

Result<void> set_category_letter(Db& db, const User& user, Id category, std::string_view typed)
{
    TRY(require_permission(db, user, Permission::Inventory));
    const std::string letter = TRY(normalize_letter(typed));
    auto tx = TRY(Transaction::begin(db));
    TRY(check_letter_is_free(db, category, letter));
    TRY(db.run("UPDATE categories SET letter=?2 WHERE id=?1", category, letter));
    TRY(write_audit(db, user.id, "letras", "Letras del precio libre"));
    return tx.commit();
}

} // namespace tendora
