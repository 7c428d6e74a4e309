/// Cash cuts: of the open shift as it stands, of a closed one with what the till stored at the cut.
#pragma once

#include "comun/dinero.h"
#include "web/datos/bitacora.h"
#include "web/datos/usuarios.h"

namespace tendora::web {

struct CutLine {
    std::string etiqueta;
    std::string valor; ///< never negated
    std::string signo; ///< "+", "-" or empty

    JSON_FIELDS(etiqueta, valor, signo)
};

struct WithdrawalRow {
    std::string fecha;
    std::string hora;
    std::string quien;
    std::string monto_texto;
    std::string motivo;
    std::string autorizo;

    JSON_FIELDS(fecha, hora, quien, monto_texto, motivo, autorizo)
};

struct CashCut {
    std::int64_t id = 0;
    bool abierto = false;
    std::string abrio;
    std::string apertura;
    std::optional<std::string> cierre;
    std::optional<std::string> cerro;
    Cents esperado = 0; ///< of a closed shift, as stored; the lines are always summed afresh
    std::string esperado_texto;
    std::string tarjeta_texto;
    std::string transferencia_texto;
    std::optional<std::string> contado_texto;
    std::optional<Cents> diferencia;
    std::optional<std::string> diferencia_texto;
    std::string notas;
    std::vector<CutLine> efectivo;
    std::vector<CutLine> otros;
    std::int64_t ventas = 0;
    std::string ventas_texto;
    std::int64_t cancelaciones = 0;
    std::vector<WithdrawalRow> retiros;

    std::string closed_at; ///< as stored; not sent

    JSON_FIELDS(id, abierto, abrio, apertura, cierre, cerro, esperado, esperado_texto, tarjeta_texto,
                transferencia_texto, contado_texto, diferencia, diferencia_texto, notas, efectivo, otros, ventas,
                ventas_texto, cancelaciones, retiros)
};

struct CashCutPage : CashCut {
    std::vector<ActionLogRow> ajustes; ///< what phones changed in this shift after its cut

    JSON_FIELDS(id, abierto, abrio, apertura, cierre, cerro, esperado, esperado_texto, tarjeta_texto,
                transferencia_texto, contado_texto, diferencia, diferencia_texto, notas, efectivo, otros, ventas,
                ventas_texto, cancelaciones, retiros, ajustes)
};

/// A closed shift. An amount that the cut did not store counts as 0.
struct ShiftRow {
    std::int64_t id = 0;
    std::string abrio;
    std::string apertura;
    std::string cierre;
    std::string cerro;
    std::string esperado_texto;
    std::string contado_texto;
    Cents diferencia = 0;
    std::string diferencia_texto;
    bool con_ajustes = false;

    std::string closed_at; ///< as stored; not sent

    JSON_FIELDS(id, abrio, apertura, cierre, cerro, esperado_texto, contado_texto, diferencia, diferencia_texto,
                con_ajustes)
};

struct CashCutsPage {
    std::optional<CashCut> en_curso;
    bool hay_turno_abierto = false;
    std::vector<ShiftRow> cerrados;
    std::string nota;

    JSON_FIELDS(en_curso, hay_turno_abierto, cerrados, nota)
};

ReadResult<std::optional<CashCut>> build_cash_cut_detail(TillReader& till, std::int64_t shift);

// An employee sees only the cut of her last closed shift. A change log that cannot be read fails neither page.
ReadResult<CashCutsPage> load_cash_cuts_page(TillReader& till, const ActiveUser& user,
                                             const std::filesystem::path& bitacora, std::int64_t most);
ReadResult<std::optional<CashCutPage>> load_cash_cut_page(TillReader& till, const ActiveUser& user,
                                                          const std::filesystem::path& bitacora,
                                                          std::int64_t shift);

std::string difference_text(Cents difference); ///< "Cuadró exacto", "Faltaron $25.00"

} // namespace tendora::web
