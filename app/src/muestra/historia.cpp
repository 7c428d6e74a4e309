/*
 * Writes days of trading straight into the tables, oldest first, so that ids and times rise
 * together. write() counts the shifts, opens the shop and runs one or two shifts a day; each shift
 * opens the drawer, restocks, carries out a shuffled plan of events at sorted times and usually
 * closes with a count. The time set by set_time() stamps the rows written after it, and stock and
 * drawer are carried in memory along the way. Chance comes from one sequence of dice, so an added,
 * dropped or moved roll changes what follows it.
 */
#include "muestra/historia.h"

#include "comun/codigos.h"
#include "muestra/surtido.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace tendora {

namespace {

/// One day in so many has a single shift: five years make 3,600.
constexpr std::int64_t single_shift_every = 35;

} // namespace

// -- the days

/// Today lasts until now, whatever the hour.
History::Hours History::opening_hours(bool is_today)
{
    // In seconds since midnight.
    constexpr Hours usual{9 * 3600, 21 * 3600};
    if (!is_today)
        return usual;
    const DateTime now = local_now();
    const std::int64_t until = std::min<std::int64_t>(usual.to, now.hour * 3600 + now.minute * 60 + now.second);
    // Opening moves forward when half of the time passed today is earlier than nine, so that the
    // day has some length even in the small hours: at 6:00 it runs from 3:00 to 6:00.
    return {std::min(usual.from, until / 2), until};
}

Result<void> History::write()
{
    const std::int64_t today = days_from_epoch(local_today());
    // Two shifts a day less one for each single-shift day, so 35 days have 69. The loop below must
    // use the same rule, or the shares that are spread over the shifts would not add up.
    m_shift_count = 2 * m_options.days - m_options.days / single_shift_every;
    // A shop of many years is older than the audit log.
    m_first_logged_shift = m_options.days > 3 * 365 ? m_shift_count / 4 : 0;
    // The first day has to be set before the shop opens, because the first deliveries are stamped
    // with it. The count includes today: with 10 days it starts 9 days ago.
    m_day = date_from_days(today - m_options.days + 1);
    TRY(open_shop());

    for (std::int64_t day = 1; day <= m_options.days; ++day) {
        const bool is_today = day == m_options.days;
        // Only the last shift of today can stay open.
        const bool closes = !is_today || !m_options.shift_open;
        const Hours open = opening_hours(is_today);
        // Halfway through the opening hours, 15:00 on a usual day.
        const std::int64_t noon = (open.from + open.to) / 2;
        m_day = date_from_days(today - m_options.days + day);
        if (day % single_shift_every == 0) {
            TRY(work_shift(open, closes));
            continue;
        }
        TRY(work_shift({open.from, noon}, true));
        TRY(work_shift({noon, open.to}, closes));
    }

    // The stock was counted in memory throughout and reaches the table here. The place in the list
    // plus 1 is the id.
    for (std::size_t i = 0; i < m_stock.size(); ++i)
        TRY(m_db.run("UPDATE categories SET stock=?2 WHERE id=?1", i + 1, m_stock[i]));
    return {};
}

Result<void> History::open_shop()
{
    set_time(8 * 3600);
    m_left_in_drawer = usual_float;
    // Starts at zero; the first delivery of each garment adds its pieces.
    m_stock.resize(m_options.categories);
    for (std::size_t i = 0; i < m_options.categories; ++i) {
        const Garment& garment = sample_garments.at(i);
        // The garments go in before any other category, in order, so that they get the ids 1, 2, 3
        // and so on, which the rest of the code derives from their places.
        TRY(m_db.run("INSERT INTO categories(name,price,min_stock,sort,letter) VALUES(?1,?2,?3,?4,?5)",
                     garment.name, garment.pesos * peso, garment.min_stock, i + 1, garment.letter));
        TRY(receive(i, garment.pieces));
    }
    return {};
}

Result<void> History::work_shift(Hours hours, bool closes)
{
    set_time(hours.from);
    TRY(open_shift());
    // A fifth of the customers know the shop from its first day.
    TRY(welcome_customers(m_options.customers / 5 + share(m_options.customers * 4 / 5)));
    TRY(restock());

    const std::vector<Event> events = plan_shift();
    std::vector<std::int64_t> seconds(events.size());
    // Draws a second after opening and before closing. The lower limit of 1 keeps the dice from
    // dividing by zero when today has hardly begun.
    for (std::int64_t& second : seconds)
        second = hours.from + 1 + m_dice.below(std::max<std::int64_t>(1, hours.to - hours.from - 1));
    // The events are already shuffled; sorting the times lets them be written in the order in
    // which they happen.
    std::ranges::sort(seconds);
    for (std::size_t i = 0; i < events.size(); ++i) {
        set_time(seconds[i]);
        TRY(happen(events[i]));
    }

    if (closes) {
        set_time(hours.to);
        TRY(close_shift());
    }
    // Moves on after closing, since the closing entries still belong to this shift.
    ++m_shift_number;
    return {};
}

/// How many of `total` things have happened by the end of this shift.
std::int64_t History::share(std::int64_t total) const
{
    // Rounded down, but exactly `total` in the last shift, so nothing is lost on the way.
    return total * (m_shift_number + 1) / m_shift_count;
}

auto History::plan_shift() -> std::vector<Event>
{
    std::vector<Event> events;
    const auto plan = [&](Event event, std::size_t times) { events.insert(events.end(), times, event); };
    const auto plan_share = [&](Event event, std::int64_t in_all) {
        // What is due by the end of this shift less what was due before it. Ten layaways over four
        // shifts come to 2, 5, 7 and 10 in all, which plans 2, 3, 2 and 3.
        const std::int64_t before = in_all * m_shift_number / m_shift_count;
        plan(event, static_cast<std::size_t>(share(in_all) - before));
    };
    constexpr std::int64_t two_weeks = 28; // shifts
    plan_share(Event::Sale, m_options.sales);
    // Happens once, 28 shifts before the end. A history with fewer shifts has no such sale.
    plan(Event::Wholesale, m_shift_number == m_shift_count - two_weeks ? 1 : 0);
    plan_share(Event::NewLayaway, m_options.layaways);
    plan_share(Event::Withdrawal, m_shift_count * 2);
    plan_share(Event::Deposit, m_shift_count / 8);
    plan_share(Event::Cancellation, m_options.sales / 150);
    // Whoever owes something comes by every week or two.
    plan(Event::CreditPayment, (m_debtors.size() + 11) / 12);
    plan(Event::LayawayPayment, (m_layaways.size() + 14) / 15);
    // Shuffled by hand with the own dice, because the result of std::shuffle may differ between
    // libraries.
    for (std::size_t i = events.size(); i > 1; --i)
        std::swap(events[i - 1], events[static_cast<std::size_t>(m_dice.below(static_cast<std::int64_t>(i)))]);
    return events;
}

Result<void> History::happen(Event event)
{
    switch (event) {
    case Event::Sale:
        return sell();
    case Event::Wholesale:
        return sell_wholesale();
    case Event::CreditPayment:
        return pay_on_credit();
    case Event::LayawayPayment:
        return pay_layaway();
    case Event::NewLayaway:
        return lay_away();
    case Event::Withdrawal:
        return withdraw();
    case Event::Deposit:
        return deposit();
    case Event::Cancellation:
        return cancel_last_sale();
    }
    return {};
}

void History::set_time(std::int64_t second)
{
    // Takes one part of the time out of the seconds: 55,805 gives 15 hours, 30 minutes and 5
    // seconds.
    const auto part = [&](std::int64_t size, std::int64_t most) { return static_cast<int>(second / size % most); };
    m_now = to_stored_timestamp({m_day, part(3600, 24), part(60, 60), part(1, 60)});
}

Result<void> History::log(Id user, std::string_view action, std::string_view detail)
{
    // Entries from before the log began are left out without an error.
    if (m_shift_number < m_first_logged_shift)
        return {};
    return m_db.run("INSERT INTO audit(at,user_id,action,detail) VALUES(?1,?2,?3,?4)", m_now, user, action, detail);
}

// -- the drawer

Result<void> History::open_shift()
{
    // The two employees, users 2 and 3, take turns.
    m_cashier = 2 + m_shift_number % 2;
    m_drawer = {.opening_cash = m_left_in_drawer};
    // A shift begins without a last sale, so the one remembered from the shift before is not
    // carried over.
    m_last_sale.reset();
    TRY(m_db.run("INSERT INTO shifts(user_id,opened_at,opening_cash) VALUES(?1,?2,?3)", m_cashier, m_now,
                 m_left_in_drawer));
    // Must be read before log() inserts a row of its own.
    m_shift = m_db.last_insert_id();
    return log(m_cashier, "inicio_turno", fmt::format("Turno {} con {}", m_shift, format_money(m_left_in_drawer)));
}

Result<void> History::close_shift()
{
    // Five of the eight outcomes are an exact count; the others are 5 pesos too many, or 3 or 25
    // missing.
    constexpr std::array<Cents, 8> mistakes{0, 0, 0, 0, 0, 5 * peso, -3 * peso, -25 * peso};
    const Cents expected = expected_cash(m_drawer);
    const Cents counted = std::max<Cents>(0, expected + m_dice.pick(mistakes));
    const Cents difference = counted - expected;
    // A shortfall was counted twice, the first time with 10 pesos less. If 1,000 were expected and
    // 975 are there, the earlier count was 965.
    const std::string recounts = difference < 0 ? std::to_string(counted - 10 * peso) : "";
    // At most the usual float stays, and the next shift opens with it.
    m_left_in_drawer = std::min(counted, usual_float);

    TRY(m_db.run("UPDATE shifts SET closed_at=?2, closed_by=?3, counted_cash=?4, expected_cash=?5, card_total=?6, "
                 "transfer_total=?7, fondo_left=?8, recounts=?9 WHERE id=?1",
                 m_shift, m_now, m_cashier, counted, expected, card_total(m_drawer), transfer_total(m_drawer),
                 m_left_in_drawer, recounts));
    TRY(log(m_cashier, "corte",
            fmt::format("Turno {}: esperado {} · contado {} · diferencia {}", m_shift, format_money(expected),
                        format_money(counted), format_money(difference))));
    // Any difference is part of the entry above; a shortfall beyond the tolerance gets one of its
    // own.
    if (difference < -cut_tolerance)
        TRY(log(m_cashier, "corte_faltante",
                fmt::format("Turno {}: faltan {}", m_shift, format_money(-difference))));
    return {};
}

Result<void> History::withdraw()
{
    // Half of what lies above the float, in whole hundreds: 730 pesos above it give 300. With less
    // than 200 above it the planned withdrawal does not take place.
    const Cents hundreds = (expected_cash(m_drawer) - usual_float) / 2 / (100 * peso);
    if (hundreds < 1)
        return {};
    const Cents amount = hundreds * 100 * peso;
    const std::string_view reason = sample_reason(m_dice.below(100));
    TRY(move_money(MovementKind::withdrawal, PaymentMethod::cash, amount, {}, {}, reason));
    return log(m_cashier, "retiro", fmt::format("{}: {}", format_money(amount), reason));
}

Result<void> History::deposit()
{
    // From 100 to 500 pesos, with the administrator as the one who authorized it.
    const Cents amount = (1 + m_dice.below(5)) * 100 * peso;
    TRY(move_money(MovementKind::deposit, PaymentMethod::cash, amount, {}, {}, "Cambio", admin));
    return log(m_cashier, "ingreso", fmt::format("{}: Cambio", format_money(amount)));
}

Result<void> History::move_money(std::string_view kind, std::string_view method, Cents amount,
                                 std::optional<Id> customer, std::optional<Id> ref, std::string_view note,
                                 std::optional<Id> authorizer)
{
    if (amount == 0)
        return {};
    // The drawer in memory and the table change together, since the expected cash at closing is
    // worked out from the drawer. An amount of zero touches neither.
    add_movements(m_drawer, kind, method, amount);
    return m_db.run("INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,customer_id,ref_id,note,"
                    "authorized_by) VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9,?10)",
                    m_shift, m_cashier, m_now, kind, method, amount, customer, ref, note, authorizer);
}

// -- the clothes

Result<void> History::receive(std::size_t category, std::int64_t pieces)
{
    const Cents cost = sample_garments.at(category).pesos * 2 / 5 * peso;
    m_stock[category] += pieces;
    // The lot changes every 14 shifts: shifts 0 to 13 receive from Paca 1, the next 14 from Paca
    // 2.
    TRY(m_db.run("INSERT INTO stock_entries(created_at,user_id,category_id,pieces,unit_cost,lot) "
                 "VALUES(?1,?2,?3,?4,?5,?6)",
                 m_now, admin, category + 1, pieces, cost, fmt::format("Paca {}", 1 + m_shift_number / 14)));
    return log(admin, "entrada",
               fmt::format("Categoría {}: {} piezas a {}", category + 1, pieces, format_money(cost)));
}

Result<void> History::restock()
{
    for (std::size_t i = 0; i < m_stock.size(); ++i)
        if (m_stock[i] <= 0)
            TRY(receive(i, 60 + 10 * m_dice.below(12)));
    return {};
}

std::vector<SaleItem> History::choose_pieces()
{
    constexpr std::array<int, 12> line_counts{1, 1, 1, 2, 2, 2, 2, 3, 3, 4, 5, 6}; // 2.67 in the middle
    constexpr std::array<std::string_view, 8> typed{
        "Prenda", "Prenda", "Prenda",  "Prenda",
        "Prenda", "Cobija", "Juguete", "Chamarra de mezclilla con borrega, talla XL"};
    std::vector<SaleItem> items(static_cast<std::size_t>(m_dice.pick(line_counts)));
    for (SaleItem& item : items) {
        // About one line in eight has two or three pieces.
        item.qty = m_dice.chance(12) ? 2 + m_dice.below(2) : 1;
        // A quarter of the lines are typed at the till: they have no category and cost between 20
        // and 265 pesos in steps of 5.
        if (m_dice.chance(25)) {
            item.description = m_dice.pick(typed);
            item.price = (4 + m_dice.below(50)) * 5 * peso;
            continue;
        }
        const auto category = static_cast<std::size_t>(m_dice.below(static_cast<std::int64_t>(m_stock.size())));
        item.category_id = static_cast<Id>(category) + 1;
        item.description = sample_garments.at(category).name;
        item.price = sample_garments.at(category).pesos * peso;
    }
    return items;
}

Result<void> History::write_items(Id sale, std::span<const SaleItem> items)
{
    for (const SaleItem& item : items) {
        // May insert a category, so it has to be settled before the line is written. The sale's id
        // is handed in for the same reason, as last_insert_id() may have changed.
        const Id category = TRY(category_of(item));
        TRY(m_db.run("INSERT INTO sale_items(sale_id,category_id,description,qty,price,discount) "
                     "VALUES(?1,?2,?3,?4,?5,?6)",
                     sale, category, item.description, item.qty, item.price, item.discount));
    }
    return {};
}

/// The till files a piece at a free price under a hidden category.
Result<Id> History::category_of(const SaleItem& item)
{
    if (item.category_id)
        return *item.category_id;
    // Plain "Prenda" takes its price into the name, so each price has a category of its own. Other
    // texts keep their name, but the same text at another price still makes a new category.
    const std::string name =
        item.description == "Prenda" ? "Prenda " + format_money_short(item.price) : item.description;
    // A new key starts with 0, which means that the category has yet to be inserted. Later sales
    // with the same name and price find its id here.
    Id& id = m_automatic[{name, item.price}];
    if (id == 0) {
        TRY(m_db.run("INSERT INTO categories(name,price,stock,min_stock,active,sort,auto) "
                     "VALUES(?1,?2,0,0,0,9999,1)",
                     name, item.price));
        id = m_db.last_insert_id();
    }
    return id;
}

// A sign of -1 takes the pieces out and +1 puts them back. Lines at a free price have no category
// here and move nothing.
void History::move_stock(std::span<const SaleItem> items, std::int64_t sign)
{
    for (const SaleItem& item : items)
        if (item.category_id)
            m_stock[static_cast<std::size_t>(*item.category_id - 1)] += sign * item.qty;
}

} // namespace tendora
