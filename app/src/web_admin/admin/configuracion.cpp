/*
 * Shows and changes the settings that phones may touch, searches the audit log and makes backups
 * on demand. Showing and editing go by the same mark on each setting's rule, so a phone can change
 * just the keys it can see. Typed values pass through text form and the store's check before they
 * are saved. The settings page and the backup find their folder through one helper, so the folder
 * shown is the one a backup is written to.
 */
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/base/reglas_ajustes.h"
#include "db/respaldos/copias.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

namespace tendora::web_admin {
namespace {

constexpr std::int64_t most_audit_rows = 300;

// Applies the pairs one after the other: "clienta_unir" becomes "clienta unir", then "cliente
// unir". The search goes on behind each replacement, so replaced text is not looked at again.
std::string readable_action(std::string action)
{
    static constexpr std::pair<std::string_view, std::string_view> words[]{
        {"_", " "}, {"clienta", "cliente"}, {"usuaria", "usuario"}};
    for (const auto& [stored, shown] : words)
        for (auto at = action.find(stored); at != action.npos; at = action.find(stored, at + shown.size()))
            action.replace(at, stored.size(), shown);
    return action;
}

/// By what is shown of an entry.
Result<Json> search_log(Db& db, const Tramo& wanted)
{
    // Search text and entry go through the same to_search_form, and the entry's action is made
    // readable first. So "cliente" finds an entry that is stored with "clienta".
    const std::string sought = to_search_form(trim(wanted.buscar));
    const auto is_sought = [&](const AuditRow& entry) {
        return sought.empty() ||
               to_search_form(fmt::format("{} {} {}", entry.user, readable_action(entry.action), entry.detail))
                   .contains(sought);
    };
    const auto entries = TRY(search_audit(db, wanted.cuantos.value_or(most_audit_rows), is_sought));
    Json rows = Json::array();
    for (const AuditRow& entry : entries)
        rows.push_back({
            {"fecha", entry.at},
            {"quien", entry.user},
            {"accion", readable_action(entry.action)},
            {"detalle", entry.detail},
        });
    return rows;
}

// The "respaldos" folder beside the data is offered as the default, or an empty text if no data
// folder is recorded. None comes back when the settings name no folder, as with " ; ".
Result<std::optional<std::string>> first_backup_folder(Db& db)
{
    const auto data_folder = recorded_data_folder();
    const GeneralSettings settings =
        TRY(load_general_settings(db, data_folder ? (*data_folder / "respaldos").string() : ""));
    if (settings.backup_dirs.empty())
        return std::nullopt;
    return settings.backup_dirs.front();
}

// Settings are stored as text, so true becomes "1" and false "0". Null, lists and objects are
// refused.
BackendResult<std::string> to_setting_text(const Json& value)
{
    if (value.is_string())
        return value.get<std::string>();
    if (value.is_boolean())
        return value.get<bool>() ? "1" : "0";
    if (value.is_number())
        return format_json(value);
    return web::refused("Un ajuste no es válido.");
}

} // namespace

Answer show_settings(Db& db, const User&, const Json& body)
{
    Json settings = Json::object();
    for (const SettingRule& rule : list_setting_rules())
        if (rule.editor == SettingRule::TillAndPhones) {
            const std::string text = TRY(get_setting(db, rule.key));
            settings[std::string(rule.key)] = text;
        }
    const auto folder = TRY(first_backup_folder(db));
    const Json audit = TRY(search_log(db, read_stretch(body)));
    return Json{{"ajustes", settings}, {"respaldo_en", text_or_null(folder)}, {"bitacora", audit}};
}

Answer edit_settings(Db& db, const User& user, const Json& body)
{
    if (!body.is_object())
        return web::refused("Faltan datos.");
    // Collected in full before anything is saved, so one forbidden key or invalid value refuses
    // the whole request, including the good pairs ahead of it.
    SettingPairs typed;
    for (const auto& [key, value] : body.items()) {
        const SettingRule* rule = find_setting_rule(key);
        if (!rule || rule->editor != SettingRule::TillAndPhones)
            return web::refused("Ese ajuste no se puede cambiar desde la app.");
        std::string text = TRY(to_setting_text(value));
        typed.emplace_back(key, std::move(text));
    }
    // What is saved is the checked form, not the typed one: "1,500.5" is stored as "1500.50".
    const SettingPairs checked = TRY(check_settings(db, typed));
    TRY(save_settings(db, user, checked));
    return done("Configuración guardada. La caja ya usa los valores nuevos.");
}

Answer make_backup(Db& db, const User& user, const Json&)
{
    const auto folder = TRY(first_backup_folder(db));
    if (!folder)
        return web::refused("No hay carpeta de respaldo. Configúrala en la caja.");
    const std::filesystem::path copy = TRY(back_up_now(db, *folder));
    (void)write_audit(db, user.id, "respaldo", "Respaldo desde la app: " + copy.string()); // the copy stands
    return done(fmt::format("Respaldo guardado en {}.", copy.string()));
}

} // namespace tendora::web_admin
