/*
 * Takes a request to the first route that fits its method and path, runs the handler and sends
 * back the answer. `serve` either runs the route on the spot or hands it to the pool; both ways go
 * through `run_safely`, which turns an exception into a 500, and `run`, which opens the session,
 * reads the path's parameter and calls the handler. Whatever comes of it, 404 and 503 included,
 * leaves through `finish`, which adds the headers. `all_routes` gathers the table that the router
 * searches in order.
 */
#include "web/rutas/enrutador.h"

#include "comun/dinero.h"
#include "comun/texto.h"
#include "web/base/registro.h"
#include "web/rutas/guardias.h"

namespace tendora::web {
namespace {

/// What stands in the place of the pattern's parameter; none when the path is not the pattern's.
std::optional<std::string_view> match_path(std::string_view pattern, std::string_view path)
{
    // A pattern without a parameter must equal the path. The empty text then means "matched",
    // unlike `nullopt`.
    const std::size_t start = pattern.find('{');
    if (start == pattern.npos)
        return pattern == path ? std::optional<std::string_view>("") : std::nullopt;
    // For `/api/uno/{id}/mas` and the path `/api/uno/7/mas`, `before` is `/api/uno/`, `after` is
    // `/mas`, and "7" is left over.
    const std::string_view before = pattern.substr(0, start);
    const std::string_view after = pattern.substr(pattern.find('}') + 1);
    // `<=` refuses an empty parameter and keeps the two ends from overlapping, which would make
    // the length below wrap around.
    if (path.size() <= before.size() + after.size() || !path.starts_with(before) || !path.ends_with(after))
        return std::nullopt;
    const std::string_view parameter = path.substr(before.size(), path.size() - before.size() - after.size());
    // Only a `{*...}` parameter may span several segments. The path is still encoded here, so a
    // `%2F` does not count as a slash.
    if (parameter.contains('/') && pattern[start + 1] != '*')
        return std::nullopt;
    return parameter;
}

// Decodes after the route was chosen on the raw path, so no escape can change which route is
// taken. On a route without a parameter the segment is empty.
ApiResult<void> read_path_parameter(Call& call, const Route& route)
{
    call.segment = percent_decode(match_path(route.path, call.request.path).value_or(""));
    if (!is_valid_utf8(call.segment))
        return plain_error(400, "Invalid URL: invalid UTF-8");
    if (route.path.contains("{id}")) {
        const auto id = parse_signed_int(call.segment);
        // The comparison with `trim` refuses blanks around the number: `%207` decodes to " 7" and
        // gets a 400.
        if (!id || trim(call.segment) != call.segment)
            return plain_error(400, "Invalid URL: the id is not an integer");
        call.id = *id;
    }
    return {};
}

// Shared, because work waiting in the pool holds on to it. `m_routes` never changes, so a `Route*`
// from `find_route` stays good as long as the router lives.
class Router : public std::enable_shared_from_this<Router> {
public:
    Router(std::shared_ptr<WebState> state, std::shared_ptr<LivePages> live, Pool& pool, Routes routes)
        : m_state(std::move(state)), m_live(std::move(live)), m_pool(pool), m_routes(std::move(routes))
    {
    }

    void serve(Request request, Respond respond) const
    {
        const Route* route = find_route(request);
        if (!route)
            return respond(finish(request, handle_not_found(request)));
        // These run on the caller's thread and never wait for a place in the pool.
        if (route->guards & guard::at_once)
            return respond(finish(request, run_safely(*route, request)));

        // The work and the 503 below both need the request, so it is shared, and `respond` is
        // copied into the work rather than moved.
        const auto kept = std::make_shared<const Request>(std::move(request));
        const auto work = [self = shared_from_this(), route, kept, respond] {
            respond(finish(*kept, self->run_safely(*route, *kept)));
        };
        if (!hand_to_pool(*route, *kept, work))
            respond(finish(*kept, status_error(503, "La caja está muy ocupada. Intenta de nuevo en un momento.")));
    }

private:
    /// Pages give way to the till. Changes don't: the till may be waiting for the store that one of them holds.
    bool hand_to_pool(const Route& route, const Request& request, const Pool::Work& work) const
    {
        // The client's address decides which line the work joins. `in_turn` is looked at first, so
        // it holds for a GET too.
        const std::string line = counted_address(client_ip(request));
        if (route.guards & guard::in_turn)
            return m_pool.run_in_turn(line, work);
        return route.method == "GET" ? m_pool.run_giving_way(line, work) : m_pool.run(line, work);
    }

    const Route* find_route(const Request& request) const
    {
        // HEAD finds the GET route and is handled as one.
        const std::string_view method = request.method == "HEAD" ? "GET" : std::string_view(request.method);
        for (const Route& route : m_routes)
            if (route.method == method && match_path(route.path, request.path))
                return &route;
        return nullptr;
    }

    // A path known under other methods gets a 405 that names them; a path that fits no pattern
    // gets a 404.
    ApiResult<Answer> handle_not_found(const Request& request) const
    {
        std::vector<std::string> methods;
        for (const Route& route : m_routes)
            if (match_path(route.path, request.path))
                methods.emplace_back(route.method);
        if (methods.empty())
            return not_found_error("Esa página no existe.");
        return Answer{.status = 405, .headers = {{"allow", join(methods, ", ")}}};
    }

    ApiResult<Answer> run(const Route& route, const Request& request) const
    {
        Call call{.state = *m_state, .live = *m_live, .request = request, .ip = client_ip(request)};
        // Declared outside the `if`, because `call.reader` points into it until the handler has
        // returned.
        std::optional<TillReader> till;
        if (route.guards & guard::session) {
            TillReader opened = TRY(extract_session_user(call));
            call.reader = &till.emplace(std::move(opened));
        }
        // Comes after the session, so a stranger with a bad id gets the 401 and not the 400. The
        // remaining guards go to the handler along with the call.
        TRY(read_path_parameter(call, route));
        return route.handler(call, route.guards);
    }

    ApiResult<Answer> run_safely(const Route& route, const Request& request) const
    {
        try {
            return run(route, request);
        } catch (...) { // what it says may quote the request, and that may hold a PIN
            // `route.path` is the pattern, such as `/api/corte/{id}`, so nothing of the request
            // gets into the log.
            log_error("Falló {} {}", route.method, route.path);
            return status_error(500, std::string(route.failure));
        }
    }

    static Answer finish(const Request& request, ApiResult<Answer> result)
    {
        Answer answer = result ? std::move(*result) : json_error_response(result.error());
        add_security_headers(answer, request.path.starts_with("/api/"));
        return answer;
    }

    const std::shared_ptr<WebState> m_state;
    const std::shared_ptr<LivePages> m_live;
    Pool& m_pool;
    const Routes m_routes;
};

} // namespace

Routes all_routes()
{
    // The order of the subjects is the order of the search: where two patterns fit, the earlier
    // one wins.
    Routes all;
    for (const auto subject :
         {file_routes, session_routes, live_routes, page_routes, change_routes, notice_routes, mirror_routes})
        for (Route& route : subject())
            all.push_back(std::move(route));
    return all;
}

Service build_router(std::shared_ptr<WebState> state, std::shared_ptr<LivePages> live, Pool& pool, Routes routes)
{
    // Must be a `shared_ptr`, since `serve` calls `shared_from_this`. The returned closure keeps
    // the router alive.
    const auto router = std::make_shared<Router>(std::move(state), std::move(live), pool, std::move(routes));
    return [router](Request request, Respond respond) { router->serve(std::move(request), std::move(respond)); };
}

} // namespace tendora::web
