#include "pruebas/web/web.h"

#include "comun/tarea.h"
#include "web/avisos/notas.h"
#include "web/base/registro.h"
#include "web/rutas/enrutador.h"
#include "web/rutas/pulso.h"
#include "web_admin/backend.h"

#include <future>

namespace tendora::web {

bool HeardStream::send(std::string bytes)
{
    const std::lock_guard lock(m_mutex);
    if (m_open)
        m_heard += bytes;
    return m_open;
}

std::string HeardStream::take()
{
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_heard, "");
}

Json Reply::json() const
{
    return parse_json(body).value_or(Json());
}

std::string Reply::error() const
{
    return text_member(json(), "error").value_or("");
}

std::string Reply::header(std::string_view name) const
{
    return std::string(Request{.headers = headers}.header(name).value_or(""));
}

Reply Phone::get(std::string_view target)
{
    return send(request("GET", target));
}

Reply Phone::post(std::string_view path, const Json& body)
{
    return post_text(path, format_json(body));
}

Reply Phone::post_text(std::string_view path, std::string body)
{
    return send(request("POST", path, std::move(body)));
}

Reply Phone::log_in(std::string_view name, std::string_view pin)
{
    return post("/api/entrar", {{"nombre", name}, {"nip", pin}});
}

Phone Phone::with(std::string_view header, std::optional<std::string> value) const
{
    Phone other = *this;
    std::erase_if(other.headers, [&](const auto& field) { return field.first == header; });
    if (value)
        other.headers.emplace_back(header, *value);
    return other;
}

Request Phone::request(std::string_view method, std::string_view target, std::string body) const
{
    const std::size_t mark = std::min(target.find('?'), target.size());
    Request made{.method = std::string(method),
                 .path = std::string(target.substr(0, mark)),
                 .query = std::string(target.substr(std::min(mark + 1, target.size()))),
                 .headers = headers,
                 .body = std::move(body),
                 .peer = address};
    if (!token.empty())
        made.headers.emplace_back("cookie", "tnw_sesion=" + token);
    return made;
}

Reply Phone::send(Request request)
{
    const auto promised = std::make_shared<std::promise<Answer>>();
    service(std::move(request), [promised](Answer answer) { promised->set_value(std::move(answer)); });
    const Answer answer = promised->get_future().get();

    Reply reply{answer.status, answer.headers, answer.body + std::string(answer.embedded_body)};
    if (answer.large_body)
        reply.body = *answer.large_body;
    if (answer.on_stream) {
        reply.stream = std::make_shared<HeardStream>();
        answer.on_stream(reply.stream);
    }
    if (const std::string cookie = reply.header("set-cookie"); !cookie.empty())
        token = cookie.substr(0, cookie.find(';')).substr(cookie.find('=') + 1);
    return reply;
}

WebTest::WebTest()
    : db(open_database(folder / "tendora.db").value()), config{.folder = folder / "web",
                                                               .ruta_base = folder / "tendora.db",
                                                               .ruta_bitacora = folder / "web/bitacora.db"},
      backends(new_backend_factory())
{
    hub = new_notice_hub([elapsed = m_elapsed] { return Instant(std::chrono::milliseconds(*elapsed)); });
    EXPECT_TRUE(db.run("PRAGMA synchronous=OFF"));
    add_staff(db);
    set_log_for_tests([this](std::string text) {
        const std::lock_guard lock(m_log_mutex);
        m_log.push_back(std::move(text));
    });
    restart();
}

WebTest::~WebTest()
{
    set_page_stopped(*hub);
    wait_for_tasks();
    set_log_for_tests({});
}

void WebTest::restart()
{
    set_page_stopped(*hub);
    state = new_web_state(config, backends, hub);
    live = LivePages::watch(state);
    attach_web_notifier(*state);
    m_service = build_router(state, live, m_pool);
    m_ticks = 0;
    admin = phone_of(rosa);
    employee = phone_of(ana);
}

Phone WebTest::phone_of(const User& user) const
{
    TillReader till = open_till_reader(config.ruta_base).value();
    return {.service = m_service,
            .token = state->auth.create_session(user.id, load_active_user(till, user.id).value().value().pin_hash)};
}

void WebTest::tick()
{
    run_web_ticker(*state, *live, m_ticks++);
}

std::vector<std::string> WebTest::logged(std::string_view part) const
{
    const std::lock_guard lock(m_log_mutex);
    std::vector<std::string> entries = m_log;
    std::erase_if(entries, [&](const std::string& entry) { return !entry.contains(part); });
    return entries;
}

} // namespace tendora::web
