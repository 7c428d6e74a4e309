/*
 * Asks for an administrator's approval through the phone page and brings the answer back to the
 * till. PhoneRequestState carries the question from one picture to the next: pending_action is set
 * while it is out, `filed` holds its hub and id, and `message` says why it came to nothing.
 * request_phone_permission polls first and then draws either the wait or the button.
 * follow_phone_permission covers the time afterwards and ends an authorization that a phone has
 * withdrawn.
 */
#include "servicios/permiso.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"
#include "estado/avisos.h"
#include "servicios/pantallas.h"
#include "servicios/sesion.h"
#include "web/avisos/permisos.h"
#include "widgets/kit.h"

#include <fmt/format.h>

namespace tendora {
namespace {

/// The administrator, or why the answer does not count.
Result<User> judge_answer(Db& db, const web::PermissionStatus& answer, bool data_changed)
{
    using enum web::PermissionStatus::Kind;
    if (answer.kind == Refused)
        return invalid(fmt::format("{} no lo autorizó.", answer.name));
    if (answer.kind == Expired)
        return invalid("Nadie respondió a tiempo. Puedes pedirlo otra vez o escribir el NIP aquí.");
    // Looked up when the answer arrives, so somebody deactivated since the question was sent is
    // turned down. A failed read counts as no user and ends the same way.
    const std::optional<User> user = find_user(db, answer.user_id).value_or(std::nullopt);
    if (user && data_changed)
        return invalid("Cambiaste los datos después de pedir el permiso. Pídelo otra vez.");
    if (!user || !user->active || !user->is_admin())
        return invalid("Quien respondió ya no es de administración.");
    return *user;
}

std::optional<User> take_answer(App& app, PhoneRequestState& phone, std::string_view action)
{
    // Needs `filed`, which draw_phone_button sets together with pending_action; the caller comes
    // here only while the latter is set.
    const auto answer = web::poll_permission_request(*phone.filed->hub, phone.filed->id);
    if (!answer)
        return std::nullopt;
    // Compares what was asked with what is on the screen now: asked for $100.00 and since changed
    // to $400.00, the grant does not count.
    const Result<User> admin = judge_answer(app.db, *answer, phone.pending_action != action);
    if (!admin) {
        // Replaces the whole state, so the question is dropped and the button comes back with the
        // reason below it.
        phone = {.message = admin.error().text};
        return std::nullopt;
    }
    // Clearing it makes the grant count once: the next picture no longer polls. `filed` stays as
    // it is.
    phone.pending_action.reset();
    (void)audit_phone_approval(app.db, get_logged_in_user(app), *admin, action); // no reason to hold the work up
    return *admin;
}

void draw_phone_wait(Ui& ui, PhoneRequestState& phone)
{
    ui.context.repaint_after(1); // an answer wakes the window; running out of time does not
    ui.row([&](Ui& row) {
        row.right_side([&](Ui& end) {
            if (action_button(end, "Cancelar", look::secondary, 110).clicked)
                phone = {};
        });
        label_wrapped(row, "Esperando la respuesta de administración en el celular…",
                      {.pt = 15, .color = color::primary});
    });
}

void draw_phone_button(App& app, Ui& ui, PhoneRequestState& phone, std::string_view action, bool enabled)
{
    // With nobody on the phone page the question would reach no one, so there is no button.
    const std::vector<std::string> viewers = web::get_page_viewers(*app.notice_hub);
    if (viewers.empty())
        return;
    const Response button = action_button(ui, "Pedir permiso al celular", look::secondary, 260, 44, enabled);
    if (phone.message.empty()) // the pointer still rests here, and the hint would cover the answer
        ui.hint(button, fmt::format("Le llega a {} para que lo autorice con su NIP.", join(viewers, ", ")));
    if (!button.clicked)
        return;
    // The new state also starts with an empty message, which removes the reason left by an earlier
    // try.
    if (const auto id = web::request_permission(*app.notice_hub, get_logged_in_user(app).name, action))
        phone = {std::make_shared<FiledRequest>(app.notice_hub, *id), std::string(action)};
    else
        phone = {.message = "La página del celular no está disponible en este momento."};
}

} // namespace

std::optional<User> request_phone_permission(App& app, Ui& ui, std::string_view typed_pin, PhoneRequestState& phone,
                                             std::string_view action, bool enabled)
{
    if (!app.notice_hub)
        return std::nullopt;
    // While part of a NIP is typed, the answer is not even polled; it is picked up once the field
    // is empty again.
    const bool may_close = phone.pending_action && typed_pin.empty();
    const std::optional<User> admin = may_close ? take_answer(app, phone, action) : std::nullopt;
    if (admin)
        ui.context.draw_again();
    // Read after take_answer, which may have just cleared it, so a refusal brings the button back
    // in the same picture.
    if (phone.pending_action)
        draw_phone_wait(ui, phone);
    else
        draw_phone_button(app, ui, phone, action, enabled);
    if (!phone.message.empty())
        caution_text(ui, phone.message);
    return admin;
}

bool follow_phone_permission(App& app)
{
    std::shared_ptr<FiledRequest>& request = app.alerts.permission_request;
    // When the authorization has ended at the till, letting go of its request takes it off the
    // phones.
    if (!app.temp_auth)
        request.reset();
    const auto withdrawer = request ? web::get_permission_withdrawer(*request->hub, request->id) : std::nullopt;
    if (!withdrawer)
        return false;
    // temp_auth is set here, because without it the request was dropped above and there is no
    // withdrawer. It is emptied before get_acting_user is asked for the log entry, so that no
    // longer sees the authorization.
    const TempAuthorization ended = *std::exchange(app.temp_auth, std::nullopt);
    request.reset();
    (void)audit_permission_revoked(app.db, get_acting_user(app), *withdrawer, screen_name(ended.screen),
                                   ended.admin.name);
    go_to_screen(app, Screen::Cobrar);
    set_status_error(app, fmt::format("{} quitó el permiso desde el celular.", *withdrawer));
    return true;
}

} // namespace tendora
