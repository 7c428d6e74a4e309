/// The only way in which the web part changes the till's data. The till implements it, with its own rules.
#pragma once

#include "comun/dinero.h"
#include "comun/json_registro.h"
#include "web/base/error.h"

#include <filesystem>
#include <memory>

namespace tendora::web {

struct BackendError {
    /// `AlreadyStored`: not this change, but the one that was first sent under the same key.
    enum class Kind { Refused, Changed, WrongPin, NotFound, Unavailable, AlreadyStored };

    BackendError(Kind of_kind, std::string sentence = "") : kind(of_kind), text(std::move(sentence)) {}
    BackendError(const AppError& error); ///< so that TRY hands on the store's errors
    BackendError(const Unavailable& error) : kind(Kind::Unavailable), text(error.text) {}

    bool operator==(const BackendError&) const = default;

    Kind kind;
    std::string text; ///< a whole sentence; `Changed` and `WrongPin` have none
};

template <class T>
using BackendResult = std::expected<T, BackendError>;

/// The value to return: `return refused("Mes no válido.");`
std::unexpected<BackendError> refused(std::string text);
std::unexpected<BackendError> missing(std::string thing); ///< "ese ticket"
std::unexpected<BackendError> changed_meanwhile();

/// The open shift's id, or the refusal for a change that needs one.
BackendResult<std::int64_t> require_open_shift(std::optional<std::int64_t> shift);

inline constexpr std::string_view only_for_admins = "Solo administración puede hacer esto.";

struct LineaVenta {
    std::optional<std::int64_t> categoria; ///< none for a free price
    std::int64_t piezas = 0;
    Cents precio = 0;

    JSON_FIELDS(categoria, piezas, precio)
    JSON_MAY_LACK(precio)
};

/// A sale as the phone showed it.
struct VentaTarjeta {
    std::vector<LineaVenta> lineas;
    std::string telefono;
    std::string nombre; ///< of a new customer for that phone
    Cents total = 0;
    std::string clave; ///< the same in a repeated request for the same sale; may be empty
    bool pagada =
        false; ///< the card has been passed for what the phone showed: that is booked, whatever changed since
};

struct ChargeResult {
    std::int64_t ticket = 0;
    Cents total = 0;
    std::optional<std::string> cliente;

    JSON_FIELDS(ticket, total, cliente)
};

struct PendingPayLine {
    std::string nombre;
    std::string dia;
    Cents total = 0;
    bool atrasado = false;

    JSON_FIELDS(nombre, dia, total, atrasado)
};

struct OvertimeWeekLine {
    std::string nombre;
    std::int64_t extra_semana = 0; ///< minutes
    std::int64_t tope = 0;

    JSON_FIELDS(nombre, extra_semana, tope)
};

struct PayrollPage {
    Cents vendido = 0;
    Cents tarjeta_transferencia = 0;
    Cents pacas = 0;
    std::int64_t pacas_n = 0;
    Cents sueldos = 0;
    Cents imss = 0;
    Cents isn = 0;
    Cents iva = 0;
    std::optional<Cents> isr; ///< none where the accountant works it out
    std::int64_t tasa_isr_milesimas = 0;
    std::string regimen;
    Cents apartar = 0;
    Cents queda = 0;
    std::vector<PendingPayLine> pendientes;
    std::vector<OvertimeWeekLine> empleadas;

    JSON_FIELDS(vendido, tarjeta_transferencia, pacas, pacas_n, sueldos, imss, isn, iva, isr, tasa_isr_milesimas,
                regimen, apartar, queda, pendientes, empleadas)
};

/// One connection to the till's file, for one action on one thread. What succeeded has been committed. Whatever
/// acts for `user` refuses unless that is an active administrator.
class Backend {
public:
    using Id = std::int64_t;

    virtual ~Backend() = default;

    /// From now on every change is refused or made as ever, and then undone. Not for those that need a PIN.
    virtual void only_rehearse() = 0;

    virtual bool is_admin(Id user) = 0; ///< false also when it cannot be told
    virtual BackendResult<bool> check_pin(Id user, std::string_view pin) = 0;
    virtual BackendResult<void> cancel_ticket(Id user, Id shift, Id ticket, std::string_view reason) = 0;
    /// `Changed` unless the stock is still the one `seen`; no sale comes between that look and the write.
    virtual BackendResult<void> set_category_stock(Id user, Id category, std::int64_t seen, std::int64_t stock) = 0;
    /// `Changed` unless the expected cash is still the one `seen`.
    virtual BackendResult<void> close_shift_from_web(Id user, std::string_view pin, Id shift, Cents seen,
                                                     Cents counted, std::string_view note) = 0;
    // `Changed` unless the layaway is still active and what has been paid is still what was `seen`.
    virtual BackendResult<void> pay_layaway(Id user, Id shift, Id layaway, Cents seen, Cents amount,
                                            std::string_view method) = 0;
    virtual BackendResult<void> cancel_layaway_from_web(Id user, Id shift, Id layaway, Cents seen, bool refund) = 0;
    /// What this order was answered before, if it was. `AlreadyStored` when its key is another order's.
    virtual BackendResult<std::optional<ChargeResult>> find_page_sale(const VentaTarjeta& sale) = 0;
    virtual BackendResult<ChargeResult> register_page_sale(Id user, Id shift, const VentaTarjeta& sale) = 0;
    virtual BackendResult<PayrollPage> payroll_overview(Id user, int year, int month) = 0;
    virtual BackendResult<Json> run_admin_operation(Id user, std::string_view name, const Json& data) = 0;
    /// Gives the names of the tables that changed, sorted.
    virtual BackendResult<std::vector<std::string>> apply_remote_changes(Id user, std::string_view changes) = 0;
};

/// Any thread may call it.
class BackendFactory {
public:
    virtual ~BackendFactory() = default;

    virtual std::int64_t schema_version() = 0; ///< that this program writes; 0 when it is not known
    virtual BackendResult<std::unique_ptr<Backend>> open_backend(const std::filesystem::path& till_db) = 0;
};

} // namespace tendora::web
