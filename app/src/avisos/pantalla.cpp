/*
 * Draws the cards of what needs attention, from late layaways to low stock, out of one summary
 * that look_up_alerts hands over. Each picture first settles the reminders whose browser was being
 * opened, then takes the summary and draws a card for each kind, with two more for administrators.
 * Most links and buttons lead to the place where the matter is dealt with. The wallet reminder is
 * different: its click starts a task kept in app.alerts.reminders, and a later picture marks the
 * customer as notified once the browser has opened.
 */
#include "avisos/pantalla.h"

#include "avisos/resumen.h"
#include "comun/fechas.h"
#include "comun/telefono.h"
#include "comun/texto.h"
#include "estado/avisos.h"
#include "servicios/categoria.h"
#include "servicios/efectivo.h"
#include "servicios/enlaces.h"
#include "servicios/lectura.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"
#include "servicios/whatsapp.h"
#include "widgets/kit.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace tendora {
namespace {

// The rows themselves come from the callback passed beside it. count must be their number, since
// it decides between the list and the text for an empty one.
struct AlertCard {
    std::string title;
    std::size_t count;
    Color color; ///< of the heading, when there is something
    std::string empty = "Ninguno.";
};

void alert_card(Ui& ui, const AlertSummary& summary, const AlertCard& alert, Draw draw_list,
                std::source_location at = std::source_location::current())
{
    // After a failed read an empty list may only mean that it wasn't read, so the card is left out
    // instead of saying "Ninguno.". Cards that did get rows are still drawn.
    if (alert.count == 0 && summary.failure)
        return;
    const auto draw = [&](Ui& card) {
        label_wrapped(card, fmt::format("{} ({})", alert.title, alert.count),
                      {.pt = 20, .semi = true, .color = alert.count > 0 ? alert.color : color::dark});
        if (alert.count > 0)
            draw_list(card);
        else
            muted_label(card, alert.empty);
    };
    // at is the place of the caller. Without passing it on, wide_card would get this same line for
    // every card and could not tell them apart by it.
    wide_card(ui, draw, at);
}

/// A longer list scrolls by itself, so that a hundred late layaways don't hide the other cards.
float highest_list(const Ui& ui, std::size_t rows)
{
    constexpr std::size_t short_list = 15;
    // Up to 15 rows the table takes all the height it needs. From 16 on it gets half the screen,
    // rounded down: a height of 901 gives 450.
    return rows > short_list ? std::floor(ui.context.screen().y / 2) : all_rows;
}

void draw_cash_card(App& app, Ui& ui)
{
    wide_card(ui, [&](Ui& card) {
        if (link(card, "Hay mucho efectivo en la caja. Se recomienda hacer un retiro.",
                 {.pt = 20, .semi = true, .color = color::caution})
                .clicked)
            open_screen(app, Screen::Caja);
        if (action_button(card, "Hacer retiro (F8)", look::primary, 220).clicked)
            open_withdrawal_dialog(app);
    });
}

void draw_layaways(App& app, Ui& card, const std::vector<Layaway>& layaways)
{
    static constexpr TableColumn columns[]{{"Apartado", TableColumn::whole}, {"Cliente", TableColumn::stretch},
                                           {"Teléfono", TableColumn::whole}, {"Vence", TableColumn::whole},
                                           {"Resta", TableColumn::amount},   {"Lugar", TableColumn::whole}};
    const DataTable table{
        .columns = columns, .rows = layaways.size(), .max_height = highest_list(card, layaways.size())};
    data_table(card, table, [&](Ui& row, std::size_t i) {
        const Layaway& layaway = layaways[i];
        // Both links are drawn before either click is looked at. Joined in one condition with ||,
        // the name would be missing from the picture in which the number is clicked.
        const bool by_number = link(row, fmt::format("A-{}", layaway.id)).clicked;
        const bool by_name = link(row, layaway.customer_name).clicked;
        label(row, layaway.customer_phone);
        label(row, day_text_to_display(layaway.due_date));
        label(row, format_money(layaway.remaining()), {.semi = true});
        label(row, classify_customer_zone(layaway.customer_name));
        if (by_number || by_name)
            open_layaway(app, layaway.customer_id, layaway.id, LayawayFilter::Active);
    });
}

void draw_debtors(App& app, Ui& card, const AlertSummary& summary)
{
    static constexpr TableColumn columns[]{{"Cliente", TableColumn::stretch},
                                           {"Teléfono", TableColumn::whole},
                                           {"Saldo", TableColumn::amount},
                                           {"Deuda desde", TableColumn::whole},
                                           {"Días", TableColumn::whole}};
    const DataTable table{.columns = columns,
                          .rows = summary.debtors.size(),
                          .max_height = highest_list(card, summary.debtors.size())};
    data_table(card, table, [&](Ui& row, std::size_t i) {
        const auto& [customer, days] = summary.debtors[i];
        if (link(row, customer.name).clicked)
            open_credit_account(app, customer.id);
        label(row, customer.phone);
        label(row, format_money(customer.balance), {.semi = true});
        label(row, day_text_to_display(customer.debt_since.value_or("")));
        // The term ends on the day when nothing is left. With 30 days of credit, a debt of 27 days
        // says "faltan 3", and one of 30 leaves 0 and says "ya cumplió".
        if (const std::int64_t left = summary.credit.credit_days - days; left > 0)
            label(row, fmt::format("{} (faltan {})", days, left), {.color = color::caution});
        else
            label(row, fmt::format("{} (ya cumplió)", days), {.color = color::red});
    });
}

void remind_of_wallet(App& app, const WalletReminder& customer)
{
    auto browser =
        send_wallet_reminder(app.settings, {customer.name, customer.phone, customer.customer_id, customer.balance});
    // Nothing is marked yet, as the browser may still fail to open. The acting user is kept with
    // the reminder because somebody else may be at the till when the answer comes.
    app.alerts.reminders.push_back({customer.customer_id, customer.name, get_acting_user(app), std::move(browser)});
}

/// Whoever has not been written to stays on the list.
void mark_reminded_customers(App& app)
{
    for (ReminderUnderWay& reminder : app.alerts.reminders)
        if (const std::optional<bool> has_opened = reminder.browser.poll()) {
            if (!*has_opened)
                set_status_error(
                    app, fmt::format("No se abrió el navegador. El aviso a {} sigue pendiente.", reminder.name));
            else if (const auto marked = mark_wallet_notified(app.db, reminder.sender, reminder.customer_id);
                     !marked)
                set_status_error(app, display_app_error(marked.error()));
        }
    // Ended reminders go whatever their result, which turns the button on again for a customer
    // whose browser failed. They are erased after the loop because erasing inside it would
    // invalidate the references it walks with.
    std::erase_if(app.alerts.reminders, [](const auto& reminder) { return !reminder.browser.running(); });
}

void draw_wallet_reminders(App& app, Ui& card, const std::vector<WalletReminder>& customers)
{
    static constexpr TableColumn columns[]{{"Cliente", TableColumn::stretch},
                                           {"Teléfono", TableColumn::whole},
                                           {"Monedero", TableColumn::amount},
                                           {"", TableColumn::amount}};
    const DataTable table{
        .columns = columns, .rows = customers.size(), .max_height = highest_list(card, customers.size())};
    data_table(card, table, [&](Ui& row, std::size_t i) {
        const WalletReminder& customer = customers[i];
        // The row is tied to the customer and not to its position, since the rows below move up
        // when somebody leaves the list.
        row.begin_row(static_cast<std::uint64_t>(customer.customer_id));
        label(row, customer.name);
        label(row, format_phone(customer.phone));
        label(row, format_money(customer.balance), {.semi = true});
        // The button is off when WhatsApp can't use the phone, and also while a reminder to this
        // customer is under way, so that a second click doesn't open the browser again.
        const bool reachable =
            whatsapp_phone(customer.phone).has_value() &&
            std::ranges::count(app.alerts.reminders, customer.customer_id, &ReminderUnderWay::customer_id) == 0;
        if (small_button(row, "Avisar por WhatsApp", look::secondary, 200, reachable).clicked)
            remind_of_wallet(app, customer);
    });
    muted_label(card, "Al darle a WhatsApp se quita de la lista hasta que junte más.");
}

void draw_shared_phones(App& app, Ui& card, const std::vector<SharedPhoneGroup>& groups)
{
    label_wrapped(card,
                  "Estos clientes tienen el mismo teléfono. Abre uno: si es la misma persona, únelos; si no, "
                  "cambia el teléfono.",
                  {.color = color::muted});
    // A group is one row that wraps, with the phone once and a link for each customer who has it.
    for (const SharedPhoneGroup& group : groups)
        card.row({.wrap = true, .gap = Vec{20, 4}}, [&](Ui& row) {
            label(row, format_phone(group.phone), {.semi = true});
            for (const CustomerName& customer : group.members)
                if (link(row, customer.name).clicked)
                    open_customer_profile(app, customer.id);
        });
}

void draw_low_stock(App& app, Ui& card, const std::vector<Category>& categories)
{
    for (const Category& category : categories)
        if (link(card, fmt::format("{} {}: quedan {} (aviso con {})", category.name,
                                   format_money_short(category.price), category.stock, category.min_stock))
                .clicked)
            open_category_editor(app, category);
}

void draw_admin_cards(App& app, Ui& ui, const AlertSummary& summary)
{
    // With the wallet on, this card is drawn even when nobody is in it, and then names the amount
    // that has to be reached. With it off there is no card at all.
    if (summary.wallet.on)
        alert_card(ui, summary,
                   {"Avisar a clientes de su monedero", summary.wallet_reminders.size(), color::green,
                    fmt::format("Nadie llegó a {} desde su último aviso.", format_money(summary.wallet.notice))},
                   [&](Ui& card) { draw_wallet_reminders(app, card, summary.wallet_reminders); });
    // Unlike the others, this card appears only when there is a group, so its text for an empty
    // list is not used.
    if (!summary.shared_phones.empty())
        alert_card(ui, summary, {"Teléfonos repetidos", summary.shared_phones.size(), color::caution},
                   [&](Ui& card) { draw_shared_phones(app, card, summary.shared_phones); });
}

void draw_cards(App& app, Ui& ui, const AlertSummary& summary)
{
    if (summary.too_much_cash)
        draw_cash_card(app, ui);
    alert_card(ui, summary, {"Apartados vencidos", summary.overdue_layaways.size(), color::red},
               [&](Ui& card) { draw_layaways(app, card, summary.overdue_layaways); });
    alert_card(ui, summary,
               {fmt::format("Apartados que vencen en los próximos {} días", summary.alert_days),
                summary.due_soon_layaways.size(), color::caution},
               [&](Ui& card) { draw_layaways(app, card, summary.due_soon_layaways); });
    // One list holds both those past the term and those close to it; the heading gives the two
    // limits, and the colour in the last column tells them apart.
    alert_card(ui, summary,
               {fmt::format("Créditos con {} días de deuda o más, o que les faltan {} días o menos",
                            summary.credit.credit_days, summary.credit.credit_warn_days),
                summary.debtors.size(), color::red},
               [&](Ui& card) { draw_debtors(app, card, summary); });
    // Asked in each picture, so the two cards come and go with a change of user.
    if (get_acting_user(app).is_admin())
        draw_admin_cards(app, ui, summary);
    alert_card(ui, summary, {"Existencia baja", summary.low_stock.size(), color::caution, "Todo en orden."},
               [&](Ui& card) { draw_low_stock(app, card, summary.low_stock); });
}

} // namespace

void draw_alerts_screen(App& app, Ui& ui)
{
    // Comes before the summary is taken, so that a customer marked just now can already be missing
    // from it. It also stands before the early return, or finished reminders would wait whenever
    // there is no summary.
    mark_reminded_customers(app);
    page_title(ui, screen_name(Screen::Avisos));
    const AlertSummary* const summary = look_up_alerts(app);
    if (!summary)
        return;
    // The failure is reported and the cards are drawn all the same, since other lists may have
    // been read. alert_card leaves out the empty ones.
    if (summary->failure)
        report_failed_read(app, *summary->failure);
    ui.scroll(ui.avail().y, [&](Ui& page) { draw_cards(app, page, *summary); });
}

} // namespace tendora
