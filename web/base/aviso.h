/// What the till tells the administrators' phones, and what it asks of them.
#pragma once

#include "comun/json_registro.h"
#include "web/base/reloj.h"

namespace tendora::web {

/// A notice typed at the till, or an alert.
struct Notice {
    std::int64_t id = 0;
    std::string fecha;
    std::string hora;
    std::string de;
    std::string texto;
    std::optional<std::string> visto_por; ///< the first who saw it
    std::optional<std::string> visto_hora;
    bool alerta = false;
    std::string en;        ///< the stored time
    bool vencida = false;  ///< when it was read
    bool yo_visto = false; ///< set for each administrator who asks

    JSON_FIELDS(id, fecha, hora, de, texto, visto_por, visto_hora, alerta, en, vencida, yo_visto)
};

inline constexpr std::int64_t overdue_minutes = 10;

bool is_notice_overdue(const Notice& notice); ///< no alert, and unseen for ten minutes
std::int64_t notice_age_minutes(const Notice& notice);
bool is_notice_from_today(const Notice& notice);

struct PermissionStatus {
    enum class Kind { Granted, Refused, Expired };

    Kind kind = Kind::Expired;
    std::string name;         ///< of the administrator who answered
    std::int64_t user_id = 0; ///< of the one who granted it

    bool operator==(const PermissionStatus&) const = default;
};

struct PermissionRequest {
    std::uint64_t id = 0;
    std::string de;
    std::string que;
    std::string hora;
    bool activo = false;  ///< the till is using it
    std::string autorizo; ///< empty until then
    std::optional<std::string> withdrawn_by;
    std::optional<PermissionStatus> answer;
    Instant created;

    JSON_FIELDS(id, de, que, hora, activo, autorizo)
};

} // namespace tendora::web
