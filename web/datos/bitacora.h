/// The web part's own database: what phones changed, the notices, and the phones that get them. Every call opens
/// the file for itself, so any thread may call.
#pragma once

#include "comun/sqlite.h"
#include "web/base/aviso.h"
#include "web/base/error.h"

#include <filesystem>
#include <map>
#include <set>
#include <span>

namespace tendora::web {

/// Makes the folder, the file (for its owner alone) and the tables where they are missing. In the place of a
/// damaged file it begins a new one.
WebResult<Connection> open_bitacora(const std::filesystem::path& path);

/// Looks through the file, and sets it aside under another name if SQLite calls it damaged. The phones'
/// registrations for notices go with it, which a notice in the new one tells. False when a damaged file had to
/// stay.
bool replace_damaged_bitacora(const std::filesystem::path& path);

// -- changes from phones

struct NewActionEntry {
    std::int64_t usuario_id = 0;
    std::string usuario;
    std::string ip;
    std::string accion;
    std::string objeto;
    std::string antes;
    std::string despues;
    std::string motivo;
    std::optional<std::int64_t> turno_original; ///< the closed shift that the change adjusts
    std::optional<std::int64_t> turno_aplicado;
};

struct ActionLogRow {
    std::int64_t id = 0;
    std::string fecha;
    std::string hora;
    std::string usuario;
    std::string accion;
    std::string objeto;
    std::string antes;
    std::string despues;
    std::string motivo;
    std::string resultado; ///< as shown
    bool hecho = false;
    std::optional<std::int64_t> turno_original;

    JSON_FIELDS(id, fecha, hora, usuario, accion, objeto, antes, despues, motivo, resultado, hecho, turno_original)
};

/// The row is 'pendiente' until `set_action_result` gives it "hecho" or the failure's text.
WebResult<std::int64_t> insert_action_entry(const std::filesystem::path& path, const NewActionEntry& entry);
void set_action_result(const std::filesystem::path& path, std::int64_t id, std::string_view result);

/// `clause` is constant text that follows the table's name.
WebResult<std::vector<ActionLogRow>> list_action_entries(const std::filesystem::path& path, std::string_view clause,
                                                         std::span<const SqlValue> parameters = {});
/// When each shift was last adjusted. One that was deleted since may have left its number to another.
std::map<std::int64_t, std::string> list_shift_adjustments(const std::filesystem::path& path);

// -- notices

inline constexpr std::int64_t alert_sender_id = -1;

WebResult<std::int64_t> insert_notice(const std::filesystem::path& path, std::int64_t de_id, std::string_view de,
                                      std::string_view texto);

enum class Seen { First, Again }; ///< `Again` also when there is no such notice
WebResult<Seen> mark_notice_seen(const std::filesystem::path& path, std::int64_t notice, std::int64_t user,
                                 std::string_view name);

/// Today's and all unseen ones, newest first, at most 50.
WebResult<std::vector<Notice>> list_recent_notices(const std::filesystem::path& path);
std::set<std::int64_t> list_seen_notice_ids(const std::filesystem::path& path, std::int64_t user);

// -- administrators who hide from the till

WebResult<void> set_admin_hidden(const std::filesystem::path& path, std::int64_t user, bool hidden);
std::set<std::int64_t> list_hidden_admin_ids(const std::filesystem::path& path);

} // namespace tendora::web
