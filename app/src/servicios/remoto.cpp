#include "servicios/remoto.h"

#include "comun/copia.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/abrir.h"
#include "db/cambios/numeros.h"
#include "db/cambios/registro.h"
#include "db/usuarios/usuarios.h"
#include "estado/clientes.h"
#include "estado/config.h"
#include "estado/inventario.h"
#include "estado/remoto.h"
#include "estado/renovar.h"
#include "gui/window.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

using Failure = RemoteError::Kind;

constexpr double seconds_between_copies = 240; // less than the till remembers a NIP
constexpr int most_idle_minutes = 30;
constexpr double seconds_between_looks = 5;

double now_of(const App& app)
{
    return app.picture.value_or(0);
}

/// The window stands still until the till has answered.
void begin_waiting(App& app)
{
    show_wait_cursor();
    app.remote->waited_in = now_of(app);
}

/// The wait counts on the window's clock, and would use up the few seconds of the message that it ended with.
void give_the_status_its_time(App& app)
{
    std::optional<double>& waited_in = app.remote->waited_in;
    if (!waited_in || waited_in == app.picture)
        return;
    waited_in.reset();
    if (app.status)
        app.status->shown_since.reset();
}

/// For the login page. Whoever is no administrator any more need not try again.
std::string explain_end(const RemoteError& error, std::string_view loss = "")
{
    const bool may_return = error.text != only_for_administration;
    return fmt::format("{}{}{}", error.text, loss, may_return ? " Vuelve a entrar." : "");
}

void log_out_at_the_till(RemoteState& remote)
{
    remote.download.reset();
    if (const std::optional<std::string> cookie = std::exchange(remote.cookie, std::nullopt))
        start_thread([config = remote.config, cookie,
                      stop = remote.logouts.get_token()] { post_logout(config, *cookie, stop); },
                     AtExit::Wait);
}

void use_store(App& app, Db store)
{
    app.db = std::move(store);
    reload_settings(app);
    reload_shift(app);
}

/// A form stays open on what it has just saved, and must not turn into that of whoever has its id at the till.
void follow_open_forms(App& app, Db& fresh)
{
    if (std::optional<CustomerForm>& form = app.customers.customer_form)
        form->id = follow_customer(app.db, fresh, form->id);
    if (std::optional<CategoryForm>& editor = app.inventory.editor)
        editor->id = follow_category(app.db, fresh, editor->id);
    std::optional<Id>& received = app.inventory.entry_category;
    if (received)
        received = follow_category(app.db, fresh, *received);
    if (received == 0)
        received.reset();
}

RemoteResult<ReceivedCopy> receive_copy(const RemoteConfig& config, std::string_view cookie,
                                        std::stop_token stop = {})
{
    RemoteResult<Mirror> mirror = download_mirror(config, cookie, std::move(stop));
    if (!mirror)
        return std::unexpected(mirror.error());
    return ReceivedCopy{open_received_copy(std::move(mirror->bytes), install_change_log), mirror->user_id};
}

/// Returns whether the copy was put in place.
bool apply_mirror(App& app, ReceivedCopy mirror, bool first)
{
    RemoteState& remote = *app.remote;
    if (!first && has_pending_changes(app.db))
        return false;
    Result<Db>& copy = mirror.db;
    if (!copy) {
        remote.login_message = remote.status = display_app_error(copy.error());
        return false;
    }
    const std::optional<User> user = find_user(*copy, mirror.user_id).value_or(std::nullopt);
    if (!user || !user->is_admin() || !user->active) {
        remote.login_message = "Solo administración puede ver los datos desde otra computadora.";
        if (!first)
            reset_session(app);
        return false;
    }
    follow_open_forms(app, *copy);
    use_store(app, std::move(*copy));
    remote.data_time = time_of_day(now_timestamp());
    remote.last_sync = now_of(app);
    remote.status.clear();
    remote.login_message.clear();
    remote.needs_pin = false;
    app.user = user;
    if (first) {
        go_to_screen(app, Screen::Reportes);
        app.last_activity = now_of(app);
    }
    return true;
}

/// On a screen that would go on saying that it was saved, the refusal takes that place.
void show_refusal(App& app, std::string text)
{
    app.modal.close(); // "Retiro registrado"
    if (ImportForm& import = app.config.import; import.importing.running()) {
        import.importing = {};
        import.error = text;
    }
    set_status_error(app, std::move(text));
}

RemoteResult<void> post_change_log(App& app)
{
    Result<std::string> list = export_change_log(app.db);
    if (!list)
        return std::unexpected(RemoteError{.text = display_app_error(list.error())});
    return post_changes(app.remote->config, *app.remote->cookie, std::move(*list));
}

void send_changes(App& app)
{
    RemoteState& remote = *app.remote;
    begin_waiting(app);
    const RemoteResult<void> sent = post_change_log(app);
    if (sent) {
        remote.status.clear();
    } else if (sent.error().kind == Failure::NeedPin) {
        remote.needs_pin = true;
        remote.status = "Escribe tu NIP para guardar el cambio en la caja del negocio.";
        app.status.reset(); // the screen has already said that it was saved
        return;
    } else if (sent.error().kind == Failure::SessionEnded) {
        return end_remote_session(app, explain_end(sent.error(), " El último cambio no se guardó."));
    } else {
        (void)undo_logged_changes(app.db); // the fresh copy that would take them away may not come either
        follow_open_forms(app, app.db);    // one whose new row was refused is a new one again
        reload_settings(app);
        show_refusal(app, "No se guardó en la caja del negocio. " + sent.error().text);
    }
    (void)clear_change_log(app.db);
    start_mirror_sync(app);
}

void take_download(App& app)
{
    RemoteState& remote = *app.remote;
    auto arrived = remote.download ? remote.download->task.poll() : std::nullopt;
    if (!arrived)
        return;
    remote.download.reset();
    if (*arrived)
        apply_mirror(app, std::move(**arrived), false);
    else if (const RemoteError& error = arrived->error(); error.kind == Failure::NeedPin)
        remote.needs_pin = true;
    else if (error.kind == Failure::SessionEnded)
        end_remote_session(app, explain_end(error));
    else
        remote.status = error.text;
}

/// A key that was typed but not saved holds too, unless half of it is missing.
void adopt_typed_key(App& app)
{
    RemoteState& remote = *app.remote;
    RemoteConfig typed{remote.config.url, clean_key_value(remote.key_id_input),
                       clean_key_value(remote.key_secret_input)};
    if (typed == remote.config || typed.cf_id.empty() != typed.cf_secret.empty())
        return;
    remote.config = std::move(typed);
    (void)write_remote_config(app.data_dir, remote.config); // it still serves for this time
}

void fetch_first_copy(App& app, std::string cookie)
{
    RemoteState& remote = *app.remote;
    RemoteResult<ReceivedCopy> mirror = receive_copy(remote.config, cookie);
    if (!mirror) {
        post_logout(remote.config, cookie);
        remote.login_message = remote_error_text(mirror.error());
        return;
    }
    log_out_at_the_till(remote); // of a session whose copy could not be used
    remote.cookie = std::move(cookie);
    remote.last_sync = now_of(app);
    if (apply_mirror(app, std::move(*mirror), true))
        set_status(app, "Conectada al negocio. Los cambios se guardan en la caja.");
}

} // namespace

void run_remote_session(App& app, Ui& ui)
{
    RemoteState& remote = *app.remote;
    give_the_status_its_time(app);
    if (has_changes_to_send(app))
        send_changes(app);
    if (!remote.cookie || app.logging_out)
        return;
    const double now = now_of(app);
    const double idle = count_idle_time(app, ui.context);
    take_download(app);
    if (app.logging_out)
        return;
    if (idle > 60. * most_idle_minutes) {
        ui.context.drop_input();
        return end_remote_session(
            app, fmt::format("Se cerró la sesión porque no se usó en {} minutos.", most_idle_minutes));
    }
    const bool is_stale = !remote.last_sync || now - *remote.last_sync >= seconds_between_copies;
    if (is_stale && !remote.download && !remote.needs_pin)
        start_mirror_sync(app);
    ui.context.repaint_after(seconds_between_looks);
}

bool has_changes_to_send(App& app)
{
    return app.remote->cookie && !app.remote->needs_pin && has_pending_changes(app.db);
}

void start_mirror_sync(App& app)
{
    RemoteState& remote = *app.remote;
    if (!remote.cookie)
        return;
    MirrorDownload& download = remote.download.emplace();
    const auto fetch = [config = remote.config, cookie = *remote.cookie, stop = download.stopper.get_token()] {
        return receive_copy(config, cookie, stop);
    };
    auto task = Task<RemoteResult<ReceivedCopy>>::start(fetch, wake, AtExit::Wait);
    download.task = task ? std::move(*task) : Task<RemoteResult<ReceivedCopy>>::finished(fetch());
    remote.last_sync = now_of(app);
}

void remote_login_action(App& app)
{
    RemoteState& remote = *app.remote;
    const std::string_view name = trim(remote.name_input);
    const std::string pin(trim(remote.pin_input));
    if (name.empty() || pin.empty()) {
        remote.login_message = "Escribe tu nombre y tu NIP.";
        return;
    }
    adopt_typed_key(app);
    remote.pin_input.clear();
    begin_waiting(app);
    if (RemoteResult<std::string> cookie = remote_login(remote.config, name, pin))
        fetch_first_copy(app, std::move(*cookie));
    else
        remote.login_message = remote_error_text(cookie.error());
}

void save_key_action(App& app)
{
    RemoteState& remote = *app.remote;
    RemoteConfig typed{remote.config.url, std::string(trim(remote.key_id_input)),
                       std::string(trim(remote.key_secret_input))};
    if (const Result<void> written = write_remote_config(app.data_dir, typed); !written) {
        remote.login_message = "No se pudo guardar la llave: " + display_app_error(written.error());
        return;
    }
    remote.config = std::move(typed);
    remote.show_key_fields = false;
    remote.login_message.clear();
}

void send_pin_action(App& app)
{
    RemoteState& remote = *app.remote;
    const std::string pin = std::exchange(remote.pin_input, {});
    begin_waiting(app);
    const RemoteResult<void> accepted = post_pin(remote.config, remote.cookie.value_or(""), trim(pin));
    if (accepted) {
        remote.needs_pin = false;
        remote.status.clear();
        if (!has_pending_changes(app.db))
            start_mirror_sync(app);
    } else if (accepted.error().kind == Failure::SessionEnded) {
        end_remote_session(app, explain_end(accepted.error()));
    } else {
        remote.status = remote_error_text(accepted.error());
    }
}

void end_remote_session(App& app, std::string message)
{
    app.remote->login_message = std::move(message);
    reset_session(app);
}

void leave_the_till(App& app)
{
    RemoteState& remote = *app.remote;
    log_out_at_the_till(remote);
    remote.data_time.clear();
    remote.pin_input.clear();
    remote.needs_pin = false;
    make_screens_anew(app); // a form would take its row for a new one
    if (Result<Db> empty = open_memory_database())
        use_store(app, std::move(*empty));
}

} // namespace tendora
