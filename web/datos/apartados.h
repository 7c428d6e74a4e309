/// Layaways: what is left to pay, and how near the last day is.
#pragma once

#include "comun/dinero.h"
#include "comun/fechas.h"
#include "comun/json_registro.h"
#include "web/datos/usuarios.h"

namespace tendora::web {

struct LayawayView {
    std::int64_t id = 0;
    std::string cliente;
    std::string telefono;
    std::string registro; ///< who made it
    std::string prendas;
    std::string total_texto;
    std::string abonado_texto;
    Cents saldo = 0; ///< never below 0
    std::string saldo_texto;
    std::string creado;
    std::string limite;
    std::string estado;
    std::string estado_texto;
    std::int64_t dias = 0;
    std::string estado_base; ///< as stored
    std::string huella; ///< a phone sends it back with a change, which is refused when it is no longer the same

    // These are not sent.
    Cents paid = 0; ///< a refund is never taken off
    std::int64_t user_id = 0;

    JSON_FIELDS(id, cliente, telefono, registro, prendas, total_texto, abonado_texto, saldo, saldo_texto, creado,
                limite, estado, estado_texto, dias, estado_base, huella)
};

struct DueLayawayCounts {
    std::int64_t vencidos = 0;
    std::int64_t por_vencer = 0;
    std::int64_t dias = 0;

    JSON_FIELDS(vencidos, por_vencer, dias)
};

struct LayawaysPage {
    bool solo_mios = false;
    DueLayawayCounts avisos;
    std::vector<LayawayView> lista;

    JSON_FIELDS(solo_mios, avisos, lista)
};

struct LayawayPaymentRow {
    std::string fecha;
    std::string hora;
    std::string quien;
    std::string tipo;
    std::string forma;
    std::string monto_texto;

    JSON_FIELDS(fecha, hora, quien, tipo, forma, monto_texto)
};

using LayawayLine = std::tuple<std::string, std::int64_t, std::string>; ///< description, pieces, the line's total

struct LayawayDetail {
    LayawayView apartado;
    std::vector<LayawayLine> renglones;
    std::vector<LayawayPaymentRow> abonos; ///< with the refund, oldest first
    std::optional<std::string> importado_texto;

    JSON_FIELDS(apartado, renglones, abonos, importado_texto)
};

/// A layaway is due soon from today to `dias_por_vencer` days ahead.
struct DueWindow {
    Date today = local_today();
    std::int64_t dias_por_vencer = 0;
};

struct DueState {
    std::string code; ///< "activo", "por_vencer", "vencido", "liquidado" or "cancelado"
    std::string text;
    std::int64_t days = 0; ///< until the due date; 0 when that is no date
};
DueState layaway_status_text(std::string_view status, std::string_view due_date, const DueWindow& window);

ReadResult<std::optional<LayawayDetail>> load_layaway_detail(TillReader& till, std::int64_t id,
                                                             const DueWindow& window = {});

/// With `only_user`, among the layaways that she made.
ReadResult<DueLayawayCounts> count_due_layaways(TillReader& till, std::optional<std::int64_t> only_user,
                                                const DueWindow& window);

// An employee sees only the layaways that she made, of whatever shift.
ReadResult<std::optional<LayawayDetail>> load_layaway_page(TillReader& till, const ActiveUser& user,
                                                           std::int64_t id, const DueWindow& window);
/// `filtro` is "todos", "avisos", "liquidados" or "cancelados"; any other gives the active ones. Those and the ones
/// of "avisos" are all listed, of the others the newest `most`.
ReadResult<LayawaysPage> load_layaways_page(TillReader& till, const ActiveUser& user, std::string_view filtro,
                                            std::string_view search, const DueWindow& window, std::int64_t most);

} // namespace tendora::web
