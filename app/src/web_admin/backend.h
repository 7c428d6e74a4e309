/// The till's side of the phones' changes: the store's own rules, on a connection of their own.
#pragma once

#include "db/base/db.h"
#include "db/usuarios/usuarios.h"
#include "web/acciones/backend.h"

#include <atomic>

namespace tendora {

using web::BackendError;
using web::BackendResult;

/// Its connection has no alert sink: changes from a phone raise no alerts.
class TillBackend : public web::Backend {
public:
    explicit TillBackend(Db db) : m_db(std::move(db)) {}

    void only_rehearse() override { m_rehearsing = true; }
    bool is_admin(Id user) override;
    BackendResult<bool> check_pin(Id user, std::string_view pin) override;
    BackendResult<void> cancel_ticket(Id user, Id shift, Id ticket, std::string_view reason) override;
    BackendResult<void> set_category_stock(Id user, Id category, std::int64_t seen, std::int64_t stock) override;
    BackendResult<void> close_shift_from_web(Id user, std::string_view pin, Id shift, Cents seen, Cents counted,
                                             std::string_view note) override;
    BackendResult<void> pay_layaway(Id user, Id shift, Id layaway, Cents seen, Cents amount,
                                    std::string_view method) override;
    BackendResult<void> cancel_layaway_from_web(Id user, Id shift, Id layaway, Cents seen, bool refund) override;
    BackendResult<std::optional<web::ChargeResult>> find_page_sale(const web::VentaTarjeta& sale) override;
    BackendResult<web::ChargeResult> register_page_sale(Id user, Id shift, const web::VentaTarjeta& sale) override;
    BackendResult<web::PayrollPage> payroll_overview(Id user, int year, int month) override;
    BackendResult<Json> run_admin_operation(Id user, std::string_view name, const Json& data) override;
    BackendResult<std::vector<std::string>> apply_remote_changes(Id user, std::string_view changes) override;

private:
    BackendResult<void> finish(Transaction changes);

    Db m_db;
    bool m_rehearsing = false;
};

std::shared_ptr<web::BackendFactory> new_backend_factory();

/// The user on whose behalf an operation acts.
BackendResult<User> require_active_admin(Db& db, Id user);

/// Set once a phone has closed a shift; the till takes it back and makes the day's backup again.
inline std::atomic<bool> shift_closed = false;

/// Where the operations find their default backup folder. The first one recorded stays for the process's life.
void record_data_folder(const std::filesystem::path& folder);
std::optional<std::filesystem::path> recorded_data_folder();

} // namespace tendora
