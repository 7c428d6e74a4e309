/*
 * Lists the recycle bin, moves tickets and layaways into it and restores what it holds. The
 * handlers call the database layer and answer with a confirmation; TRY returns a refusal before
 * that text is built. The id in a request to restore is that of the recycle bin's entry, whereas
 * the two deletions take the id of the ticket or the layaway.
 */
#include "db/papelera/papelera.h"

#include "db/apartados/apartados.h"
#include "db/papelera/restaurar.h"
#include "db/ventas/cancelacion.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

namespace tendora::web_admin {
namespace {

// Applies when the request gives no count of its own; it doesn't limit a larger count that was
// requested.
constexpr std::int64_t most_entries = 300;

Json recycle_bin_rows(std::span<const TrashEntry> entries)
{
    Json rows = Json::array();
    for (const TrashEntry& entry : entries)
        rows.push_back({
            {"id", entry.id},
            {"fecha", entry.created_at},
            {"quien", entry.deleted_by},
            {"tipo", entry.kind},
            {"que", entry.label},
            {"recuperado", text_or_null(entry.restored_at)},
            {"recupero", entry.restored_by},
            {"nota", entry.restored_note},
        });
    return rows;
}

} // namespace

Answer show_recycle_bin(Db& db, const User&, const Json& body)
{
    // The count is the one part of the body's stretch that is used here.
    const auto entries = TRY(list_trash(db, read_stretch(body).cuantos.value_or(most_entries)));
    return Json{{"papelera", recycle_bin_rows(entries)}};
}

Answer remove_ticket(Db& db, const User& user, const SoloId& body)
{
    TRY(delete_ticket(db, user, body.id));
    return done(fmt::format("Ticket {} borrado. Puedes recuperarlo desde la papelera.", body.id));
}

Answer remove_layaway(Db& db, const User& user, const SoloId& body)
{
    TRY(delete_layaway(db, user, body.id));
    return done(fmt::format("Apartado A-{} borrado. Puedes recuperarlo desde la papelera.", body.id));
}

Answer recover_entry(Db& db, const User& user, const SoloId& body)
{
    // Restoring may return a remark, which then replaces the plain confirmation so that the user
    // gets to read it.
    const std::string note = TRY(restore_from_trash(db, user, body.id));
    return done(note.empty() ? "Recuperado." : note);
}

} // namespace tendora::web_admin
