/*
 * Closes a shift: holds the counted cash against what the movements say should be there, stores
 * both with the card and transfer totals, and writes the audit. Both ways of closing go through
 * `make_cut`; one of them also passes the amount that the count was held against.
 * `recompute_closed_shift` later refreshes the stored totals when a movement of a closed shift has
 * been corrected.
 */
#include "db/caja/corte.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

namespace tendora {
namespace {

/// As the shift keeps them: cents, separated by commas.
std::string to_stored_counts(std::span<const Cents> counts)
{
    std::vector<std::string> texts;
    // {150000, 149000} becomes "150000,149000", in the order of counting.
    for (const Cents count : counts)
        texts.push_back(std::to_string(count));
    return join(texts, ",");
}

// Writes up to four rows in the caller's transaction: the cut itself, then recounts, float and
// shortage where they apply. The difference is counted minus expected, so missing cash is
// negative: 148000 - 150000 = -2000.
Result<void> audit_cut(Db& db, const User& user, const CashCut& cut, Cents expected)
{
    const Cents difference = subtract_money(cut.counted, expected);
    const std::string counted = format_money(cut.counted);
    TRY(write_audit(db, user.id, "corte",
                    fmt::format("Turno {}: esperado {} · contado {} · diferencia {}", cut.shift_id,
                                format_money(expected), counted, format_money(difference))));
    if (!cut.recounts.empty())
        TRY(write_audit(db, user.id, "corte_reconteo",
                        fmt::format("Turno {}: se volvió a contar. Conteos anteriores: {} · final {}", cut.shift_id,
                                    join_money(cut.recounts), counted)));
    if (cut.fondo > 0)
        TRY(write_audit(db, user.id, "corte_fondo",
                        fmt::format("Turno {}: se dejó {} de fondo en caja; se entrega {}", cut.shift_id,
                                    format_money(cut.fondo), format_money(cut.counted - cut.fondo))));
    // A shortage of exactly the tolerance still passes; a surplus gets no row of its own.
    if (difference < -cut_tolerance)
        TRY(write_audit(
            db, user.id, "corte_faltante",
            fmt::format("Turno {}: faltan {}", cut.shift_id, format_money(subtract_money(expected, cut.counted)))));
    return {};
}

// True when the shift was closed, false when `seen` is no longer the expected amount. Other
// refusals are errors.
Result<bool> make_cut(Db& db, const User& user, std::string_view pin, const CashCut& cut, std::optional<Cents> seen)
{
    // Turns away a negative count too: with a float of 0, 0 > -1 holds.
    if (cut.fondo < 0 || cut.fondo > cut.counted)
        return invalid("El fondo que se deja no puede ser más que el efectivo contado.");
    if (!TRY(verify_pin(db, user.id, pin)))
        return invalid("Tu NIP no es correcto; el corte no se hizo.");
    if (cut.counted > highest_amount)
        return invalid("El efectivo contado no es válido.");

    // The check, the sum and the UPDATE share one transaction, so the stored totals belong to the
    // shift as it was closed.
    auto tx = TRY(Transaction::begin(db));
    TRY(check_shift_open(db, cut.shift_id));
    const CashSummary summary = TRY(get_shift_summary(db, cut.shift_id));
    const Cents expected = expected_cash(summary);
    // Leaves before the first write and without a commit.
    if (seen && *seen != expected)
        return false;
    TRY(db.run("UPDATE shifts SET closed_at=?2, closed_by=?3, counted_cash=?4, expected_cash=?5, card_total=?6,"
               " notes=?7, transfer_total=?8, fondo_left=?9, recounts=?10 WHERE id=?1",
               cut.shift_id, now_timestamp(), user.id, cut.counted, expected, card_total(summary), trim(cut.notes),
               transfer_total(summary), cut.fondo, to_stored_counts(cut.recounts)));
    TRY(audit_cut(db, user, cut, expected));
    TRY(tx.commit());
    return true;
}

} // namespace

// Without a `seen` amount `make_cut` cannot answer false, so its answer can be dropped.
Result<void> close_shift(Db& db, const User& user, std::string_view pin, const CashCut& cut)
{
    TRY(make_cut(db, user, pin, cut, std::nullopt));
    return {};
}

Result<bool> close_shift_as_seen(Db& db, const User& user, std::string_view pin, const CashCut& cut, Cents seen)
{
    return make_cut(db, user, pin, cut, seen);
}

// Runs in the caller's transaction. The count, the float and the notes keep their values, and an
// open shift is passed over by the WHERE.
Result<void> recompute_closed_shift(Db& db, std::span<const Id> shift_ids)
{
    for (const Id id : shift_ids) {
        const CashSummary summary = TRY(get_shift_summary(db, id));
        TRY(db.run("UPDATE shifts SET expected_cash=?2, card_total=?3, transfer_total=?4"
                   " WHERE id=?1 AND closed_at IS NOT NULL",
                   id, expected_cash(summary), card_total(summary), transfer_total(summary)));
    }
    return {};
}

} // namespace tendora
