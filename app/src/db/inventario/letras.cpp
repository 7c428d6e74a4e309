/*
 * Normalizes the letter of a category and stores it together with the category in one transaction.
 * The letter is checked before the category is written, and an audit entry is added only when the
 * letter really changes.
 */
#include "db/inventario/letras.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// Inactive categories still hold their letter; automatic ones are not considered. An empty letter
// matches no owner, so it can be given to many.
Result<void> check_letter_is_free(Db& db, Id category, std::string_view letter)
{
    const auto owner = TRY(db.maybe_value<std::string>(
        "SELECT name FROM categories WHERE letter=?1 AND letter<>'' AND id<>?2 AND auto=0", letter, category));
    if (owner)
        return invalid(fmt::format("La letra «{}» ya es de {}.", letter, *owner));
    return {};
}

} // namespace

Result<std::string> normalize_letter(std::string_view typed)
{
    std::string letter = to_lower(trim(typed));
    // The size is in bytes, so an accented letter fails here too.
    const bool usable = letter.size() == 1 && letter[0] >= 'a' && letter[0] <= 'z' && letter[0] != 'x';
    if (!letter.empty() && !usable)
        return invalid("Cada letra debe ser una sola letra de la a a la z (la x se usa para cantidades).");
    return letter;
}

Result<Id> save_lettered_category(Db& db, const User& user, const Category& category,
                                  std::optional<std::string_view> typed, bool keep_stock)
{
    auto tx = TRY(Transaction::begin(db));
    // A category not stored yet has no row and counts as having no letter.
    const auto stored = TRY(db.maybe_value<std::string>("SELECT letter FROM categories WHERE id=?1", category.id));
    const std::string present = stored.value_or("");
    const std::string letter = TRY(typed ? normalize_letter(*typed) : present);
    if (letter != present)
        TRY(check_letter_is_free(db, category.id, letter));
    const Id id = TRY(write_category(db, user, category, keep_stock));
    if (letter != present) {
        // Uses the returned `id`, because a new category gets its own only when it is written.
        TRY(db.run("UPDATE categories SET letter=?2 WHERE id=?1", id, letter));
        TRY(write_audit(db, user.id, "letras", "Letras del precio libre"));
    }
    TRY(tx.commit());
    return id;
}

} // namespace tendora
