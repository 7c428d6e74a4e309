/*
 * Puts the till into prepared states, each switched on by a named scene setting. Scenes that need
 * figures take them from the open shift and do nothing without one. The order of the steps
 * matters, because a later scene can undo what an earlier one has put on screen.
 */
#include "servicios/escenas.h"

#include "caja/pantalla.h"
#include "comun/texto.h"
#include "estado/caja.h"
#include "muestra/surtido.h"
#include "servicios/turno.h"

namespace tendora {

namespace {

constexpr Cents peso = 100;

// Gives nothing when no shift is open or its sums cannot be read, and both callers then leave the
// state as it is.
std::optional<Cents> cash_in_drawer(App& app)
{
    if (!app.shift)
        return std::nullopt;
    const auto summary = get_shift_summary(app.db, app.shift->id);
    return summary ? std::optional(expected_cash(*summary)) : std::nullopt;
}

/// The count falls $120.00 short.
void count_too_little(App& app)
{
    const std::optional<Cents> expected = cash_in_drawer(app);
    if (!expected)
        return;
    const Cents counted = *expected - 120 * peso;
    CashCutForm& cut = app.cash.cut;
    cut.started = true;
    cut.counted = format_cents_plain(counted);
    cut.fondo = "500";
    // The mismatch keeps the count and `expected` the amount it is compared with, so the panel
    // works out −$120.00 from the pair.
    cut.mismatch = counted;
    cut.expected = *expected;
    cut.has_grown = true;
    if (scene_wanted("TENDORA_NOCUADRA_PERMISO"))
        cut.pending_action = CashCutAction::Recount;
}

void make_cash_cut(App& app)
{
    const std::optional<Cents> expected = cash_in_drawer(app);
    if (!expected || !app.user)
        return;
    // In pesos, 50 when the value is not a number. A negative value makes the count exceed what is
    // expected.
    const Cents missing = multiply_money(peso, parse_signed_int(scene_value("TENDORA_CORTE_FALTA")).value_or(50));
    const CashCut cut{.shift_id = app.shift->id,
                      .counted = subtract_money(*expected, missing),
                      .fondo = 500 * peso,
                      .recounts = {*expected - 150 * peso}};
    // The id has to be taken before the reload below, which may leave no open shift to take it
    // from.
    if (close_shift(app.db, *app.user, sample_staff.front().pin, cut))
        app.cash.cut.closed_shift_to_show = app.shift->id;
    reload_shift(app);
}

} // namespace

void stage_cash_scenes(App& app)
{
    app.cash.cut.started = scene_wanted("TENDORA_CONTANDO");
    if (scene_wanted("TENDORA_NOCUADRA"))
        count_too_little(app);
    if (scene_wanted("TENDORA_CORTE"))
        make_cash_cut(app);
    if (scene_wanted("TENDORA_FONDO")) {
        app.cash.cut.closed_shift_to_show.reset();
        // Prompts for a new shift only where none is open, after the card of a closed one has been
        // taken away.
        app.shift_prompt = !app.shift;
    }
}

} // namespace tendora
