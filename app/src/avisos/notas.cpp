/*
 * Sends the till's notices through the notice hub and follows them by comparing the hub's list, in
 * each picture, with the ids remembered in AlertsState. track_till_notices turns the differences
 * into status messages and keeps the name of whoever saw one last, which the banner shows once
 * nothing is waiting. The button and the banner only set flags in AlertsState; draw_notice_dialog
 * draws the dialog for as long as its flag stands. Because the memory is all in AlertsState,
 * clearing that starts the tracking anew.
 */
#include "avisos/notas.h"

#include "comun/texto.h"
#include "estado/avisos.h"
#include "servicios/sesion.h"
#include "web/avisos/notas.h"
#include "widgets/barra.h"
#include "widgets/dialogo.h"
#include "widgets/lista.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <ranges>

namespace tendora {
namespace {

using web::Notice;

// Compared with ui.context.now(), not with the time of day that the notices carry.
constexpr double seconds_shown_as_seen = 180;
constexpr double seconds_between_pictures = 20; // so that the minutes advance

std::vector<Notice> unseen_notices_of_today(std::vector<Notice> notices)
{
    // Works on a copy, so the caller keeps the full list; announce_seen_notices needs the seen
    // ones as well.
    std::erase_if(notices, [](const Notice& notice) { return notice.visto_por || !is_notice_from_today(notice); });
    return notices;
}

void open_notice_dialog(AlertsState& state)
{
    // The text is left alone, so what was typed and not sent is there again. Only the old error
    // goes.
    state.notice_dialog_open = true;
    state.notice_focus_request = true;
    state.notice_error_text.clear();
}

// -- the reminders

/// For one line.
std::string shorten_text(std::string text)
{
    // The limit is in characters and not in bytes, so that an accented letter isn't cut in two. A
    // text of 40 stays whole; one of 41 becomes its first 40 and "…".
    constexpr std::size_t most = 40;
    std::ranges::replace(text, '\n', ' ');
    return count_characters(text) <= most ? text : first_characters(text, most) + "…";
}

/// What was overdue before the program started is no news.
void start_tracking(AlertsState& state, const std::vector<Notice>& notices)
{
    // Set even when the list is empty. Otherwise the first notice to appear overdue later would be
    // taken for an old one and pass without a warning.
    state.notice_tracking_started = true;
    for (const Notice& notice : notices)
        if (is_notice_overdue(notice))
            state.warned_notice_ids.insert(notice.id);
}

void announce_seen_notices(App& app, const std::vector<Notice>& notices, double now)
{
    AlertsState& state = app.alerts;
    for (const Notice& notice : notices) {
        // A notice is announced only when it goes from unseen to seen: an earlier picture must
        // have put its id in the set, and erase takes it out, so it is told once. One that is
        // already seen when it first appears says nothing.
        if (!notice.visto_por) {
            state.unseen_notice_ids.insert(notice.id);
        } else if (state.unseen_notice_ids.erase(notice.id) > 0) {
            set_status(app, fmt::format("{} vio el aviso de {}.", *notice.visto_por, notice.de));
            state.last_seen_by = notice.visto_por;
            state.last_seen_at = now;
        }
    }
}

void warn_of_overdue_notices(App& app, const std::vector<Notice>& waiting)
{
    for (const Notice& notice : waiting)
        if (is_notice_overdue(notice) && app.alerts.warned_notice_ids.insert(notice.id).second)
            set_status_error(
                app, fmt::format("Administración todavía no ve el aviso de las {} (\"{}\"). Ya pasaron {} minutos.",
                                 notice.hora, shorten_text(notice.texto), web::overdue_minutes));
}

// -- the banner

struct Reminder {
    std::string text;
    ButtonLook look;

    bool operator==(const Reminder&) const = default;
};

std::optional<Reminder> choose_reminder(const AlertsState& state, const std::vector<Notice>& waiting)
{
    // Thanks are shown only when no notice is waiting. Without a name either, the result is empty
    // and there is no banner.
    if (waiting.empty())
        return state.last_seen_by.transform([](const std::string& name) {
            return Reminder{fmt::format("✔ {} ya vio tu aviso.", name), {color::green, color::white}};
        });
    // The list has at least one notice here, so there is a maximum to dereference. The longest
    // wait sets both the minutes and the look: with waits of 3 and 12 minutes the banner says 12,
    // whatever their order.
    const Notice& oldest = *std::ranges::max_element(waiting, {}, web::notice_age_minutes);
    const std::int64_t minutes = notice_age_minutes(oldest);
    const std::string title = waiting.size() == 1
                                  ? "Administración todavía no ve tu aviso"
                                  : fmt::format("Administración no ha visto {} avisos", waiting.size());
    if (is_notice_overdue(oldest))
        return Reminder{fmt::format("⚠ {} (hace {} min). Si es urgente, llama por teléfono.", title, minutes),
                        look::danger};
    return Reminder{fmt::format("⏳ {} (hace {} min).", title, minutes), look::notice};
}

// -- the dialog

void draw_notice_status(Ui& ui, const Notice& notice)
{
    const auto line = [&](const std::string& text, Color ink) { label(ui, text, {.pt = 14, .color = ink}); };
    const std::int64_t minutes = notice_age_minutes(notice);
    // Seen comes before overdue, so a notice that was seen late no longer asks for a phone call.
    // The hour can be missing although the name is there, hence the second case.
    if (notice.visto_por && notice.visto_hora)
        line(fmt::format("✔ {} lo vio a las {}", *notice.visto_por, *notice.visto_hora), color::green);
    else if (notice.visto_por)
        line(fmt::format("✔ {} lo vio", *notice.visto_por), color::green);
    else if (is_notice_overdue(notice))
        line(fmt::format("⚠ Nadie lo ha visto ({} min). Si es urgente, llama por teléfono.", minutes), color::red);
    else
        line(fmt::format("Todavía no lo ven ({} min)", minutes), color::caution);
}

void draw_notices_of_today(Ui& ui, std::vector<Notice> notices)
{
    constexpr std::size_t most_shown = 10;
    // Only the day matters here; notices already seen stay in the list, with the name of who saw
    // them.
    std::erase_if(notices, std::not_fn(web::is_notice_from_today));
    if (notices.empty())
        return;
    separator(ui, 12);
    label(ui, "Avisos de hoy", {.semi = true});
    ui.scroll(220, [&](Ui& list) {
        list.gap.y = 2;
        for (const Notice& notice : notices | std::views::take(most_shown)) {
            label_wrapped(list, fmt::format("{} · {}: {}", notice.hora, notice.de, notice.texto));
            draw_notice_status(list, notice);
            list.space(6);
        }
        // Gets the full count, not that of the rows drawn, so that it can tell when the list was
        // cut at ten.
        cut_note(list, most_shown, notices.size());
    });
}

void draw_receivers(Ui& ui, const std::vector<std::string>& receivers)
{
    if (receivers.empty())
        label_wrapped(ui,
                      "Ahora no hay nadie de administración que pueda recibir el aviso (ni con la página abierta "
                      "ni con los avisos en su celular). Intenta más tarde.",
                      {.color = color::muted});
    else
        label_wrapped(ui, fmt::format("Le llega al instante a: {}", join(receivers, ", ")), {.pt = 18});
}

/// Returns whether the text has a length that can be sent.
bool draw_notice_field(Ui& ui, AlertsState& state)
{
    const Response field = text_field(ui, state.notice_text,
                                      {.width = 0,
                                       .pt = 20,
                                       .rows = 3,
                                       .focus = true,
                                       .hint = "Escribe el aviso. Por ejemplo: se acabaron las bolsas.",
                                       .name = "Aviso"});
    // Reads the flag and clears it in one go. If it stayed set, the field would take the focus
    // back in every picture.
    if (std::exchange(state.notice_focus_request, false))
        ui.context.request_focus(field.id);
    const std::size_t length = count_characters(state.notice_text);
    // A longer text is not cut while typing: 301 letters stay in the field with the count in red,
    // and the button is off until it is shortened.
    const bool fits = length <= web::longest_notice;
    label(ui, fmt::format("{} de {} letras", length, web::longest_notice),
          {.pt = 14, .color = fits ? color::muted : color::red});
    return fits && length > 0;
}

/// Returns whether it is on its way.
bool send_notice(App& app)
{
    AlertsState& state = app.alerts;
    const User user = get_acting_user(app);
    // A refusal keeps the text, so that it can be corrected and sent again, and asks for the focus
    // because the click on the button took it away. The field is emptied only after success.
    if (const auto sent = web::send_till_notice(*app.notice_hub, user.id, user.name, state.notice_text); !sent) {
        state.notice_error_text = display_app_error(sent.error());
        state.notice_focus_request = true;
        return false;
    }
    state.notice_text.clear();
    state.notice_error_text.clear();
    set_status(app, "Aviso enviado a administración.");
    return true;
}

/// Returns whether the dialog stays open.
bool draw_notice_form(App& app, Ui& ui)
{
    web::NoticeHub& hub = *app.notice_hub;
    const std::vector<std::string> receivers = web::list_notice_receivers(hub);
    const bool sending = web::is_notice_sending(hub);
    draw_receivers(ui, receivers);
    ui.space(4);
    // draw_notice_field must stand first: the call also draws the field, and behind a false
    // condition && would skip it and the field would vanish.
    const bool can_send = draw_notice_field(ui, app.alerts) && !receivers.empty() && !sending;
    error_text(ui, app.alerts.notice_error_text);
    const Answer answer = answer_buttons(ui, sending ? "Enviando…" : "Enviar aviso", "Cerrar", can_send);
    draw_notices_of_today(ui, web::list_till_notices(hub));
    // Acted on after the list is drawn, so the picture is complete. A sent notice closes the
    // dialog; a refused one keeps it open, and the error shows in the next picture.
    if (answer == Answer::Yes)
        return !send_notice(app);
    return answer == Answer::None && !ui.key(Key::esc);
}

} // namespace

void track_till_notices(App& app, Ui& ui)
{
    if (!app.notice_hub)
        return;
    AlertsState& state = app.alerts;
    // Goes to both places, since the dialog may be closed when the error arrives.
    if (const auto error = web::take_notice_error(*app.notice_hub)) {
        state.notice_error_text = *error;
        set_status_error(app, *error);
    }
    const std::vector<Notice> notices = web::list_till_notices(*app.notice_hub);
    const std::vector<Notice> waiting = unseen_notices_of_today(notices);
    // Has to come before warn_of_overdue_notices, which skips the ids that this puts among the
    // warned ones.
    if (!state.notice_tracking_started)
        start_tracking(state, notices);
    announce_seen_notices(app, notices, ui.context.now());
    warn_of_overdue_notices(app, waiting);
    if (ui.context.now() - state.last_seen_at > seconds_shown_as_seen)
        state.last_seen_by.reset();
    // Ages and the end of the thanks are worked out only when a picture is drawn. Without this
    // request an idle till would go on showing old minutes; with nothing waiting and nobody to
    // thank, none is needed.
    if (!waiting.empty() || state.last_seen_by)
        ui.context.repaint_after(seconds_between_pictures);
}

void draw_notify_admin_button(App& app, Ui& ui)
{
    if (!app.notice_hub)
        return;
    const std::vector<std::string> receivers = web::list_notice_receivers(*app.notice_hub);
    const Response button =
        bar_button(ui, "🔔 Avisar", {.look = look::notice, .enabled = !receivers.empty(), .min_width = 130});
    // The button is off in this case, so the hover text is what explains why.
    if (receivers.empty())
        hover_text(ui, button.rect,
                   "No hay nadie de administración con la página del celular abierta ni con los avisos con sonido "
                   "activados.");
    else
        ui.hint(button, fmt::format("Mandar un aviso a administración. Le llega a: {}", join(receivers, ", ")));
    if (button.clicked)
        open_notice_dialog(app.alerts);
}

void draw_notice_banner(App& app, Ui& ui)
{
    if (!app.notice_hub)
        return;
    // What hold_still returns decides, not what was just chosen: it can keep the earlier banner
    // for a moment, so that the buttons below don't move under the pointer. That is why it is
    // called even when there is no reminder.
    const auto& reminder = hold_still(
        ui, choose_reminder(app.alerts, unseen_notices_of_today(web::list_till_notices(*app.notice_hub))));
    if (reminder && banner(ui, reminder->text, reminder->look, "Ver avisos"))
        open_notice_dialog(app.alerts);
}

void draw_notice_dialog(App& app, Ui& ui)
{
    bool& open = app.alerts.notice_dialog_open;
    if (!open)
        return;
    // open refers to the flag in AlertsState, so the result of the form is what closes the dialog.
    // Without a hub the flag goes down and the form, which dereferences the hub, is not run.
    open = app.notice_hub &&
           dialog_window(ui, "Avisar a administración", 596, [&](Ui& body) { return draw_notice_form(app, body); });
}

} // namespace tendora
