/*
 * Keeps a local copy of the till's store in step with the till over a logged-in session. A change
 * made on the copy lands in its change log; the next pass posts that log, clears it and starts a
 * background download, whose result then replaces app.db. RemoteState carries what the steps
 * share: the cookie, the running download, the need for a NIP and whatever is in doubt. A logged
 * change blocks a later copy from being put in place, so the log has to be sent, undone or cleared
 * first. Failures branch by their kind into asking for the NIP, ending the session, undoing the
 * change or leaving it in doubt.
 */
#include "servicios/remoto.h"

#include "comun/cifrado.h"
#include "comun/copia.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/abrir.h"
#include "db/cambios/registro.h"
#include "db/usuarios/usuarios.h"
#include "estado/config.h"
#include "estado/remoto.h"
#include "gui/window.h"
#include "servicios/remoto_formularios.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

using namespace std::chrono;
using Failure = RemoteError::Kind;

constexpr double seconds_between_copies = 240; // less than the till remembers a NIP
constexpr int most_idle_minutes = 30;
constexpr double seconds_between_looks = 5;

// The time of the current pass in seconds, or 0 as long as there has been no pass.
double now_of(const App& app)
{
    return app.picture.value_or(0);
}

/// The window stands still until the till has answered.
void begin_waiting(App& app)
{
    show_wait_cursor();
    // Marks the pass that was held up, so that give_the_status_its_time can act in the one after
    // it.
    app.remote->waited_in = now_of(app);
}

/// The wait counts on the window's clock, and would use up the few seconds of the message that it ended with.
void give_the_status_its_time(App& app)
{
    std::optional<double>& waited_in = app.remote->waited_in;
    // In the pass that waited both times are still equal; a later pass has a new one, and then the
    // message starts its time afresh.
    if (!waited_in || waited_in == app.picture)
        return;
    waited_in.reset();
    if (app.status)
        app.status->shown_since.reset();
}

// The exchange empties the cookie, so a second call posts nothing. The thread gets its own copies
// of config and cookie, because the session's state may change while it is still posting.
void log_out_at_the_till(RemoteState& remote)
{
    remote.download.reset();
    if (const std::optional<std::string> cookie = std::exchange(remote.cookie, std::nullopt))
        start_thread([config = remote.config, cookie,
                      stop = remote.logouts.get_token()] { post_logout(config, *cookie, stop); },
                     AtExit::Wait);
}

// Settings and shift are read from the store, so they have to be loaded again whenever it is
// replaced.
void use_store(App& app, Db store)
{
    app.db = std::move(store);
    reload_settings(app);
    reload_shift(app);
}

// Touches no App, so it can run on another thread. The outer error is a failed download; a copy
// that arrived but can't be opened is an error inside of ReceivedCopy. The change log is installed
// on opening, as send_changes depends on it.
RemoteResult<ReceivedCopy> receive_copy(const RemoteConfig& config, std::string_view cookie,
                                        std::stop_token stop = {})
{
    RemoteResult<Mirror> mirror = download_mirror(config, cookie, std::move(stop));
    if (!mirror)
        return std::unexpected(mirror.error());
    return ReceivedCopy{open_received_copy(std::move(mirror->bytes), install_change_log), mirror->user_id};
}

/// "Guardada" has been said of them already.
void tell_of_settings_not_taken(App& app)
{
    // Compares what was sent with app.db, which must already be the fresh copy. A setting that
    // can't be read counts as unchanged, so it raises no warning.
    const auto sent = std::exchange(app.remote->sent_settings, {});
    if (std::ranges::any_of(sent, [&](const auto& setting) {
            return get_setting(app.db, setting.first, "").value_or(setting.second) != setting.second;
        }))
        set_status_error(app,
                         "La configuración cambió también en la caja del negocio, y vale la de allá. Revísala.");
}

/// Returns whether the copy was put in place.
bool apply_mirror(App& app, ReceivedCopy mirror, bool first)
{
    RemoteState& remote = *app.remote;
    // Replacing the store now would lose changes that still wait, for example for the NIP. The
    // copy is dropped instead; once they are sent, send_changes fetches another.
    if (!first && has_pending_changes(app.db))
        return false;
    Result<Db>& copy = mirror.db;
    if (!copy) {
        remote.login_message = remote.status = display_app_error(copy.error());
        return false;
    }
    // The user is looked up in the new copy, so somebody who was switched off at the till, or is
    // no longer an administrator, is out as soon as it arrives. A failed look-up counts as no
    // user.
    const std::optional<User> user = find_user(*copy, mirror.user_id).value_or(std::nullopt);
    if (!user || !user->is_admin() || !user->active) {
        remote.login_message = "Solo administración puede ver los datos desde otra computadora.";
        if (!first)
            begin_logout(app);
        return false;
    }
    // The order matters: offer_again matches forms by the ids they have now, follow_open_forms
    // then changes these ids and needs the old store beside the new one, and use_store gives the
    // old one up.
    if (const auto before = std::exchange(remote.before_doubt, std::nullopt))
        offer_again(app, *copy, *before);
    follow_open_forms(app, *copy);
    use_store(app, std::move(*copy));
    tell_of_settings_not_taken(app);
    remote.data_time = time_of_day(now_timestamp());
    remote.last_sync = now_of(app);
    remote.status.clear();
    remote.login_message.clear();
    remote.needs_pin = false;
    // Taken from each copy that is put in place, so a changed name or right counts at once.
    app.user = user;
    // A later copy must neither move the user to another screen nor count as activity, or the
    // session would not end for idleness.
    if (first) {
        go_to_screen(app, Screen::Reportes);
        app.last_activity = now_of(app);
    }
    return true;
}

/// On a screen that would go on saying that it was saved, the refusal takes that place.
void withdraw_success(App& app, const std::string& text)
{
    app.modal.close(); // "Retiro registrado"
    if (ImportForm& import = app.config.import; import.importing.running()) {
        import.importing = {};
        import.error = text;
    }
    app.status.reset();
}

/// The till may have the changes or not: they are neither sent again nor taken back before a fresh copy has told.
void leave_in_doubt(App& app, const RemoteError& error, const std::string& changed_at)
{
    RemoteState& remote = *app.remote;
    // Read before the log is cleared below. If the list fails, "audit" stands in; describe_doubt
    // has no place for it and then speaks of the same screen.
    for (std::string& table : list_changed_tables(app.db).value_or(std::vector<std::string>{"audit"}))
        remote.in_doubt.emplace(changed_at, std::move(table));
    // Needs the log as well, since the former rows are found by taking the logged changes back.
    // Passing on an earlier doubt keeps the oldest known state of a form.
    remote.before_doubt = look_at_forms_before(app, remote.before_doubt.value_or(FormsBefore()));
    remote.download.reset(); // it may have been on its way already
    (void)clear_change_log(app.db);
    const std::string doubt = describe_doubt(remote);
    withdraw_success(app, doubt);
    if (error.kind == Failure::SessionEnded)
        return end_remote_session(app, fmt::format("{} {}", doubt, error.text));
    // Without the NIP no download is started here; send_pin_action does so once it is accepted.
    if (error.kind == Failure::NeedPin)
        remote.needs_pin = true;
    else
        start_mirror_sync(app);
}

void take_back_refused(App& app, const RemoteError& error)
{
    // Has to come before the undo, after which the former and the present rows could no longer be
    // told apart.
    const FormsBefore before = look_at_forms_before(app);
    (void)undo_logged_changes(app.db); // the fresh copy that would take them away may not come either
    offer_again(app, app.db, before);
    follow_open_forms(app, app.db);
    reload_settings(app);
    const std::string text = "No se guardó en la caja del negocio. " + error.text;
    // It clears the status line, so the error is set after it.
    withdraw_success(app, text);
    set_status_error(app, text);
}

/// An answer that is lost is asked for once more, under the same key. Returns the last one, and whether an earlier
/// one was lost. The window stands still for both: a till that hangs does not get another minute.
std::pair<RemoteResult<void>, bool> post_change_log(App& app)
{
    const RemoteState& remote = *app.remote;
    const Result<std::string> list = export_change_log(app.db);
    // One key for both attempts, drawn outside of the lambda, marks the second as a repetition of
    // the first.
    const Result<std::string> key = draw_random_bytes(16);
    // Nothing has left this computer yet, so no answer can have been lost.
    if (!list || !key)
        return {std::unexpected(RemoteError{.text = display_app_error(list ? key.error() : list.error())}), false};
    const auto give_up = steady_clock::now() + 60s;
    const auto post = [&] {
        // Both attempts share 60 seconds, but each gets at least 10. If the first gives up after
        // 45 seconds, the second has 15; if after 58, it has 10 and not 2.
        const auto time = std::max(10'000ms, ceil<milliseconds>(give_up - steady_clock::now()));
        return post_changes(remote.config, *remote.cookie, *list, encode_base64url(*key), time);
    };
    RemoteResult<void> sent = post();
    // Any other error is an answer of some kind and is final; silence alone is worth a second
    // attempt.
    if (sent || sent.error().kind != Failure::Unanswered)
        return {std::move(sent), false};
    return {post(), true};
}

void send_changes(App& app)
{
    RemoteState& remote = *app.remote;
    begin_waiting(app);
    // Taken before the post, which may last a minute: describe_doubt names this time to the user.
    const std::string changed_at(time_of_day(now_timestamp()));
    const auto [sent, was_lost] = post_change_log(app);
    if (sent) {
        remote.status.clear();
        // Kept until a copy is put in place, which shows whether the till took them. When a
        // setting is sent twice before that, the later value counts. It reads the log, so it comes
        // before the clearing.
        for (auto& [key, value] : list_changed_settings(app.db).value_or(SettingPairs()))
            remote.sent_settings.insert_or_assign(std::move(key), std::move(value));
    } else if (was_lost && sent.error().kind != Failure::Refused) {
        // After a lost answer a clear refusal still settles the matter and goes on to
        // take_back_refused. A demand for the NIP or an ended session does not tell what became of
        // the first attempt.
        return leave_in_doubt(app, sent.error(), changed_at);
    } else if (sent.error().kind == Failure::NeedPin) {
        remote.needs_pin = true;
        remote.status = "Escribe tu NIP para guardar el cambio en la caja del negocio.";
        app.status.reset(); // the screen has already said that it was saved
        // Returns with the log intact: has_changes_to_send holds it back while the NIP is missing,
        // and the pass after send_pin_action sends it.
        return;
    } else if (sent.error().kind == Failure::SessionEnded) {
        // The log is still full here, which makes end_remote_session add that the last change was
        // not saved.
        return end_remote_session(app, sent.error().text);
    } else {
        take_back_refused(app, sent.error());
    }
    (void)clear_change_log(app.db);
    // Fetched after a refusal too. The log is empty by now, so apply_mirror will accept the copy.
    start_mirror_sync(app);
}

void take_download(App& app)
{
    RemoteState& remote = *app.remote;
    auto arrived = remote.download ? remote.download->task.poll() : std::nullopt;
    if (!arrived)
        return;
    // The result has been moved into arrived, so the slot can be freed first; what follows may log
    // out, which resets it as well.
    remote.download.reset();
    if (*arrived)
        apply_mirror(app, std::move(**arrived), false);
    else if (const RemoteError& error = arrived->error(); error.kind == Failure::NeedPin)
        remote.needs_pin = true;
    else if (error.kind == Failure::SessionEnded)
        end_remote_session(app, error.text);
    else
        remote.status = error.text;
}

/// A key that was typed but not saved holds too, unless half of it is missing.
void adopt_typed_key(App& app)
{
    RemoteState& remote = *app.remote;
    RemoteConfig typed{remote.config.url, clean_key_value(remote.key_id_input),
                       clean_key_value(remote.key_secret_input)};
    // An id without a secret, or the reverse, leaves the old key in use. Two empty fields are a
    // complete entry and replace a stored key by none.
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
        // The till has already opened a session for this cookie, and nothing here would use it.
        post_logout(remote.config, cookie);
        remote.login_message = remote_error_text(mirror.error());
        return;
    }
    // Must come before the new cookie is stored, since it logs out whichever one it finds.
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
    // Comes before take_download: sending starts a new download in place of an older one, which
    // might lack the change just made.
    if (has_changes_to_send(app))
        send_changes(app);
    if (!remote.cookie || app.logging_out)
        return;
    const double now = now_of(app);
    const double idle = count_idle_time(app, ui.context);
    take_download(app);
    // The copy may have ended the session, for instance because the user is no longer an
    // administrator.
    if (app.logging_out)
        return;
    if (idle > 60. * most_idle_minutes) {
        ui.context.drop_input();
        return end_remote_session(
            app, fmt::format("Se cerró la sesión porque no se usó en {} minutos.", most_idle_minutes));
    }
    // last_sync is set when a download starts, so one that fails is tried again after 240 seconds
    // and not in the next pass.
    const bool is_stale = !remote.last_sync || now - *remote.last_sync >= seconds_between_copies;
    if (is_stale && !remote.download && !remote.needs_pin)
        start_mirror_sync(app);
    // Without input no pass would come by itself, and neither the idle limit nor the next copy
    // would be noticed.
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
    // Emplacing replaces a download that still runs; its result is not looked at any more.
    MirrorDownload& download = remote.download.emplace();
    const auto fetch = [config = remote.config, cookie = *remote.cookie, stop = download.stopper.get_token()] {
        return receive_copy(config, cookie, stop);
    };
    auto task = Task<RemoteResult<ReceivedCopy>>::start(fetch, wake, AtExit::Wait);
    // If no thread can be started, the fetch runs right here and the window waits for it. The
    // result is wrapped as a finished task, so take_download sees no difference.
    download.task = task ? std::move(*task) : Task<RemoteResult<ReceivedCopy>>::finished(fetch());
    remote.last_sync = now_of(app);
}

// Places are named once and in the order of this table: changes to "payroll", "packs" and
// "customers" give "Clientes, Pagos".
std::string describe_doubt(const RemoteState& remote)
{
    constexpr std::pair<std::string_view, std::string_view> places[] = {{"customers", "Clientes"},
                                                                        {"categories", "Inventario"},
                                                                        {"stock_entries", "Inventario"},
                                                                        {"settings", "Configuración"},
                                                                        {"attendance", "Pagos"},
                                                                        {"overtime", "Pagos"},
                                                                        {"packs", "Pagos"},
                                                                        {"pack_payments", "Pagos"},
                                                                        {"pay_profiles", "Pagos"},
                                                                        {"payroll", "Pagos"},
                                                                        {"movements", "Caja y corte"}};
    if (remote.in_doubt.empty())
        return "";
    std::set<std::string> times; // others may have been saved since
    std::set<std::string_view> tables;
    for (const auto& [time, table] : remote.in_doubt) {
        times.insert(time);
        tables.insert(table);
    }
    std::vector<std::string> names;
    for (const auto& [table, place] : places)
        if (tables.contains(table) && std::ranges::count(names, place) == 0)
            names.emplace_back(place);
    return fmt::format("Se cortó la conexión y no se sabe si se guardó en la caja lo que cambiaste a las {}. "
                       "Revísalo en {} antes de repetirlo.",
                       fmt::join(times, ", "), names.empty() ? "la misma pantalla" : join(names, ", "));
}

void report_saved(App& app, std::string text)
{
    // With a change pending, this save altered the copy and will get its own answer. With none,
    // the text equals what the copy holds, and that is just what is in doubt.
    if (app.remote && app.remote->before_doubt && !has_pending_changes(app.db))
        return set_status_error(app, "Todavía no se sabe si se guardó en la caja del negocio.");
    set_status(app, std::move(text));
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
    // Before the login, which already needs the key.
    adopt_typed_key(app);
    // The login uses its own copy of the NIP; the name is still a view into name_input, which must
    // stay as it is until then.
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
    // The file comes first: if it can't be written, the key in use and the open fields stay.
    // adopt_typed_key goes on with the typed key even then.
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
    // Takes the NIP out of its field, also when the till then turns it down.
    const std::string pin = std::exchange(remote.pin_input, {});
    begin_waiting(app);
    const RemoteResult<void> accepted = post_pin(remote.config, remote.cookie.value_or(""), trim(pin));
    if (accepted) {
        remote.needs_pin = false;
        remote.status.clear();
        // Changes that waited are sent in the next pass, and that fetches a copy afterwards.
        if (!has_pending_changes(app.db))
            start_mirror_sync(app);
    } else if (accepted.error().kind == Failure::SessionEnded) {
        end_remote_session(app, accepted.error().text);
    } else {
        remote.status = remote_error_text(accepted.error());
    }
}

void end_remote_session(App& app, std::string message)
{
    // Asked before the logout, which drops the store together with its log.
    if (has_pending_changes(app.db)) // they waited for the NIP
        message = fmt::format("El último cambio no se guardó. {}", message);
    app.remote->login_message = std::string(trim(message));
    begin_logout(app);
}

void leave_the_till(App& app)
{
    RemoteState& remote = *app.remote;
    log_out_at_the_till(remote);
    remote.data_time.clear();
    remote.pin_input.clear();
    remote.needs_pin = false;
    remote.before_doubt.reset();
    remote.sent_settings.clear();
    app.make_screens_anew(); // a form would take its row for a new one
    // An empty store in memory takes the place of the copy, so that app.db stays usable on the
    // login page.
    if (Result<Db> empty = open_memory_database())
        use_store(app, std::move(*empty));
}

} // namespace tendora
