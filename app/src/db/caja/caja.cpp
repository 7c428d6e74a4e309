/*
 * Reads shifts and opens new ones. The functions that return whole shifts build their query with
 * `shifts_where` and turn each row into a `Shift` with `read_shift`, so a column added to one must
 * be added to the other at the same place. `open_shift` makes its check, the shift and the audit
 * row one transaction, while `check_shift_open` is for others to call inside theirs.
 */
#include "db/caja/caja.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"

#include <fmt/format.h>

namespace tendora {
namespace {

std::vector<Cents> parse_recounts(std::string_view text)
{
    std::vector<Cents> recounts;
    // A piece that is not a number is dropped and the rest is kept, so damaged text cannot keep a
    // shift from being read: `12000,,x,-5` gives 12000 and -5.
    for (const std::string& piece : split(text, ','))
        if (const auto amount = parse_signed_int(piece))
            recounts.push_back(*amount);
    return recounts;
}

Shift read_shift(const Row& row)
{
    return {
        .id = row.integer(0),
        .opener = row.text(1),
        .opened_at = row.text(2),
        .opening_cash = row.integer(3),
        .closed_at = row.maybe_text(4),
        .closer = row.maybe_text(5),
        .counted_cash = row.maybe_integer(6),
        .expected_cash = row.maybe_integer(7),
        .notes = row.text(8),
        .fondo_left = row.integer(9),
        .recounts = parse_recounts(row.text(10)),
    };
}

std::string shifts_where(std::string_view rest)
{
    // `rest` goes into the statement as it stands, so it must be text of the code, with values
    // bound as parameters. The closer comes from a subquery because an open shift has none; a join
    // like the opener's would drop that shift.
    return fmt::format("SELECT s.id, u.name, s.opened_at, s.opening_cash, s.closed_at,"
                       " (SELECT name FROM users WHERE id=s.closed_by), s.counted_cash, s.expected_cash, s.notes,"
                       " s.fondo_left, s.recounts FROM shifts s JOIN users u ON u.id=s.user_id WHERE {}",
                       rest);
}

} // namespace

Result<std::optional<Shift>> get_open_shift(Db& db)
{
    return db.maybe_row(shifts_where("s.closed_at IS NULL ORDER BY s.id DESC LIMIT 1"), read_shift);
}

Result<std::optional<Shift>> get_shift(Db& db, Id id)
{
    return db.maybe_row(shifts_where("s.id=?1"), read_shift, id);
}

Result<std::vector<Shift>> list_closed_shifts(Db& db, std::int64_t limit)
{
    return db.rows(shifts_where("s.closed_at IS NOT NULL ORDER BY s.id DESC LIMIT ?1"), read_shift, limit);
}

Result<std::int64_t> count_closed_shifts(Db& db)
{
    return db.value<std::int64_t>("SELECT COUNT(*) FROM shifts WHERE closed_at IS NOT NULL");
}

Result<std::optional<Cents>> last_fondo(Db& db)
{
    // Only the newest shift counts. While it is open the answer is 0, which becomes none below, so
    // an older cut's money is not offered again.
    const auto left = TRY(db.maybe_value<Cents>(
        "SELECT CASE WHEN closed_at IS NULL THEN 0 ELSE fondo_left END FROM shifts ORDER BY id DESC LIMIT 1"));
    return left && *left > 0 ? left : std::nullopt;
}

Result<void> check_shift_open(Db& db, Id id)
{
    // A number that belongs to no shift gives no row and is treated like a closed shift.
    const auto open = TRY(db.maybe_value<bool>("SELECT closed_at IS NULL FROM shifts WHERE id=?1", id));
    if (!open.value_or(false))
        return invalid("El turno ya se cerró. Registra el dinero inicial para abrir uno nuevo.");
    return {};
}

Result<Id> open_shift(Db& db, const User& user, Cents opening_cash)
{
    if (opening_cash < 0 || opening_cash > highest_amount)
        return invalid("El dinero inicial no es válido.");
    // Begun before the question about an open shift, so that the answer still holds when the new
    // row is written, even with another process opening at the same moment.
    auto tx = TRY(Transaction::begin(db));
    if (TRY(get_open_shift(db)))
        return invalid("Ya hay un turno abierto.");
    TRY(db.run("INSERT INTO shifts(user_id,opened_at,opening_cash,notes) VALUES(?1,?2,?3,'')", user.id,
               now_timestamp(), opening_cash));
    // Taken before the audit row is written, since that insert would change the last id.
    const Id id = db.last_insert_id();
    TRY(write_audit(db, user.id, "inicio_turno", fmt::format("Turno {} con {}", id, format_money(opening_cash))));
    TRY(tx.commit());
    return id;
}

} // namespace tendora
