/// A route: method, path, guards, handler. Each subject keeps its routes at the end of its own file.
///
///     ApiResult<Ticket> handle_ticket(const Call& call);
///     ApiResult<Ok> handle_nip_again(const Call& call, const NipOtraVez& body);
///
///     {"GET", "/api/ticket/{id}", session, handle_ticket},
///
/// A handler runs on the pool. Its second argument is the query of a GET or the body of a POST (`read_input`). It
/// gives whatever `write_json` takes, or a whole `Answer`.
#pragma once

#include "web/avisos/estado.h"
#include "web/datos/usuarios.h"
#include "web/rutas/peticion.h"

namespace tendora::web {

class LivePages;

struct SessionUser : ActiveUser {
    std::string token;
    bool automatic = false; ///< the page asked by itself: that keeps neither the session nor the PIN alive
};

/// What a handler is given.
struct Call {
    WebState& state;
    LivePages& live;
    const Request& request;
    std::string ip;

    std::int64_t id = 0; ///< the path's {id}
    std::string segment; ///< its {op} or {*ruta}, decoded

    // Only behind the guard `session`.
    SessionUser user;
    TillReader* reader = nullptr;
    TillReader& till() const { return *reader; }
};

/// In the order in which they run; path, query and body are read between the first two.
namespace guard {
inline constexpr unsigned session = 1 << 0;
inline constexpr unsigned origin = 1 << 1;
inline constexpr unsigned admin = 1 << 2;
inline constexpr unsigned recent_pin = 1 << 3;
/// For every route that may check a PIN. One address's requests run one after another, so that guesses sent at
/// once cannot outrun the lock-out.
inline constexpr unsigned in_turn = 1 << 4;
/// It touches no file and waits for nothing, so it needs no thread of the pool.
inline constexpr unsigned at_once = 1 << 5;
} // namespace guard

/// Runs the guards that follow the inputs.
ApiResult<void> check_later_guards(const Call& call, unsigned guards);

class Handler {
public:
    template <class Output>
    Handler(ApiResult<Output> (*handle)(const Call&))
        : m_run([handle](const Call& call, unsigned guards) -> ApiResult<Answer> {
              TRY(check_later_guards(call, guards));
              return to_answer(handle(call));
          })
    {
    }

    template <class Output, class Input>
    Handler(ApiResult<Output> (*handle)(const Call&, const Input&))
        : m_run([handle](const Call& call, unsigned guards) -> ApiResult<Answer> {
              TRY(check_input<Input>(call.request));
              TRY(check_later_guards(call, guards));
              const Input input = TRY(read_input<Input>(call.request));
              return to_answer(handle(call, input));
          })
    {
    }

    ApiResult<Answer> operator()(const Call& call, unsigned guards) const { return m_run(call, guards); }

private:
    static ApiResult<Answer> to_answer(ApiResult<Answer> answer) { return answer; }

    template <class Output>
    static ApiResult<Answer> to_answer(ApiResult<Output> output)
    {
        if (!output)
            return std::unexpected(std::move(output).error());
        return json_answer(write_json(*output));
    }

    std::function<ApiResult<Answer>(const Call&, unsigned guards)> m_run;
};

struct Route {
    std::string_view method;
    std::string_view path; ///< may hold one of {id} (an integer), {op} (a segment), {*ruta} (all the rest)
    unsigned guards;
    Handler handler;
    std::string_view failure = something_failed; ///< the text of the 500, should the handler throw
};

using Routes = std::vector<Route>;

Routes file_routes();    ///< archivos.cpp: the web app itself
Routes session_routes(); ///< sesion.cpp: in, out, the PIN again, who I am
Routes live_routes();    ///< vivo.cpp
Routes page_routes();    ///< paginas.cpp: what the phones read
Routes change_routes();  ///< cambios.cpp: what they change
Routes notice_routes();  ///< avisos.cpp: notices, permission requests, push
Routes mirror_routes();  ///< espejo.cpp: the second computer

Routes all_routes();

} // namespace tendora::web
