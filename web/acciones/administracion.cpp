/*
 * Passes administrative operations, the payroll page and a second computer's changes on to a
 * backend opened for the request. forward_admin_operation runs a reading operation directly and
 * any other through run_logged_change, with an entry made by find_label and describe_data. Since
 * the data may hold a PIN, find_pin_place gives its position in an array to two users:
 * describe_data, which drops it from the log text, and typed_pin, which reads it.
 */
#include "web/acciones/administracion.h"

#include "comun/json.h"
#include "comun/texto.h"

#include <algorithm>

namespace tendora::web {
namespace {

constexpr std::size_t longest_name = 40;
constexpr std::size_t longest_logged_data = 600;

constexpr std::pair<std::string_view, std::string_view> labels[]{
    {"cliente_guardar", "Datos de cliente"},
    {"cliente_limite", "Límite de crédito"},
    {"cliente_unir", "Clientes unidos"},
    {"cliente_desactivar", "Cliente desactivado"},
    {"credito_abono", "Abono a crédito"},
    {"monedero_ajustar", "Ajuste de monedero"},
    {"categoria_guardar", "Categoría"},
    {"categoria_borrar", "Categoría borrada"},
    {"categoria_entrada", "Entrada de mercancía"},
    {"categoria_promover", "Categoría al inventario"},
    {"usuario_crear", "Usuario nuevo"},
    {"usuario_guardar", "Usuario"},
    {"usuario_genero", "Trato de usuario"},
    {"usuario_borrar", "Usuario borrado"},
    {"retiro_agregar", "Retiro de efectivo"},
    {"ingreso_agregar", "Ingreso de efectivo"},
    {"movimiento_borrar", "Retiro o ingreso borrado"},
    {"sueldo_guardar", "Sueldo"},
    {"pago_registrar", "Pago de personal"},
    {"regimen_guardar", "Régimen fiscal"},
    {"asistencia_guardar", "Asistencia"},
    {"extra_agregar", "Horas extra"},
    {"extra_borrar", "Horas extra borradas"},
    {"paca_agregar", "Paca"},
    {"paca_abonar", "Abono de paca"},
    {"paca_borrar", "Paca borrada"},
    {"config_guardar", "Configuración"},
    {"respaldo_ahora", "Respaldo"},
    {"papelera_recuperar", "Recuperado de la papelera"},
    {"ticket_borrar", "Ticket borrado"},
    {"apartado_borrar", "Apartado borrado"},
};

bool is_well_formed(std::string_view name)
{
    // Allows 1 to 40 signs from a to z and the underscore. "cliente_unir" passes; capitals, digits
    // and accented letters don't.
    return !name.empty() && name.size() <= longest_name &&
           std::ranges::all_of(name, [](char sign) { return (sign >= 'a' && sign <= 'z') || sign == '_'; });
}

std::string_view find_label(std::string_view name)
{
    for (const auto& [operation, label] : labels)
        if (operation == name)
            return label;
    // An operation without a label is logged under its own name, so a new one still leaves a
    // recognizable entry.
    return name;
}

/// Where `nip` stands when the fields come as an array.
std::optional<std::size_t> find_pin_place(std::string_view name)
{
    if (name == "usuario_crear")
        return 1;
    if (name == "usuario_guardar")
        return 2;
    return std::nullopt;
}

std::string describe_data(std::string_view name, Json datos)
{
    // `datos` is a copy, so the backend still receives the PIN that is removed here. As an array,
    // ["Ana", "1111"] for usuario_crear is logged as ["Ana"]. The size is checked first because
    // erasing beyond the end would throw.
    if (datos.is_object())
        datos.erase("nip");
    else if (const auto place = find_pin_place(name); place && datos.is_array() && *place < datos.size())
        datos.erase(*place);
    const std::string text = format_json(datos);
    // The cut comes after the PIN is gone. A longer text keeps its first 600 characters and gains
    // the "…" as a sign that something is left out.
    return count_characters(text) > longest_logged_data ? first_characters(text, longest_logged_data) + "…" : text;
}

} // namespace

bool is_reading_operation(std::string_view name)
{
    return name.starts_with("ver_");
}

std::string typed_pin(std::string_view name, const Json& datos)
{
    if (datos.is_object())
        return text_member(datos, "nip").value_or("");
    const auto place = find_pin_place(name);
    // A short array or a value that isn't a string counts as no PIN; without these checks the
    // access or the conversion could fail.
    return place && datos.is_array() && *place < datos.size() && datos[*place].is_string()
               ? datos[*place].get<std::string>()
               : "";
}

BackendResult<Json> forward_admin_operation(const ActionContext& context, std::string_view name, const Json& datos,
                                            std::string_view motivo)
{
    // Checked before a backend is opened, so a malformed name reaches neither the till's code nor
    // the change log.
    if (!is_well_formed(name))
        return std::unexpected(BackendError(BackendError::Kind::NotFound, "Esa operación no existe."));
    const auto backend = TRY(open_backend_for_action(context));
    const auto run = [&] { return backend->run_admin_operation(context.usuario_id, name, datos); };
    // Returns before an entry is built, so reading leaves nothing in the change log.
    if (is_reading_operation(name))
        return run();
    const NewActionEntry entry = new_action_entry(context, "administración", std::string(find_label(name)), "",
                                                  describe_data(name, datos), std::string(motivo));
    return run_logged_change(context.bitacora_path, entry, run);
}

BackendResult<PayrollPage> load_payroll_page(const ActionContext& context, std::int64_t year, std::int64_t month)
{
    // Checked while the numbers still have 64 bits. Narrowed first, a year of 4294969322 would
    // typically turn into 2026 and pass.
    if (year < 2000 || year > 2100 || month < 1 || month > 12)
        return refused("Mes no válido.");
    const auto backend = TRY(open_backend_for_action(context));
    return backend->payroll_overview(context.usuario_id, static_cast<int>(year), static_cast<int>(month));
}

BackendResult<std::vector<std::string>> forward_remote_changes(const ActionContext& context,
                                                               std::string_view changes)
{
    const auto backend = TRY(open_backend_for_action(context));
    return backend->apply_remote_changes(context.usuario_id, changes);
}

} // namespace tendora::web
