/*
 * Answers the web app's pages, scripts and images straight from memory. Whichever of the four
 * routes matches, its handler passes a file name to one function, which finds the bytes by binary
 * search, picks the content type from the name's ending and gives 404 for a name that is not
 * there.
 */
#include "web/rutas/archivos.h"

#include "web/rutas/ruta.h"

#include <algorithm>

namespace tendora::web {
namespace {

std::string_view content_type_of(std::string_view name)
{
    constexpr std::pair<std::string_view, std::string_view> types[]{
        {".html", "text/html"},    {".js", "text/javascript"}, {".css", "text/css"},
        {".svg", "image/svg+xml"}, {".png", "image/png"},      {".webmanifest", "application/manifest+json"}};
    for (const auto& [ending, type] : types)
        if (name.ends_with(ending))
            return type;
    return "application/octet-stream";
}

std::optional<std::string_view> find_embedded_asset(std::string_view name)
{
    const auto assets = embedded_assets();
    // The binary search needs the list sorted by name. It yields the first name not less than the
    // wanted one, so "app.j" can land on "app.js"; the comparison below turns that into a miss.
    const auto found = std::ranges::lower_bound(assets, name, {}, &EmbeddedAsset::name);
    if (found == assets.end() || found->name != name)
        return std::nullopt;
    return found->bytes;
}

ApiResult<Answer> serve_embedded_asset(std::string_view name)
{
    const auto bytes = find_embedded_asset(name);
    if (!bytes)
        return plain_error(404, "No existe");
    // `no-cache` still lets a browser keep its copy, but it must ask again before using it.
    return Answer{.headers = {{"content-type", std::string(content_type_of(name))}, {"cache-control", "no-cache"}},
                  .embedded_body = *bytes};
}

ApiResult<Answer> handle_index_page(const Call&)
{
    return serve_embedded_asset("index.html");
}

ApiResult<Answer> handle_asset(const Call& call)
{
    return serve_embedded_asset(call.segment);
}

ApiResult<Answer> handle_service_worker(const Call&)
{
    Answer answer = TRY(serve_embedded_asset("sw.js"));
    set_header(answer, "content-type", "text/javascript; charset=utf-8");
    return answer;
}

ApiResult<Answer> handle_manifest(const Call&)
{
    return serve_embedded_asset("manifest.webmanifest");
}

} // namespace

Routes file_routes()
{
    using namespace guard;
    return {
        {"GET", "/", at_once, handle_index_page},
        {"GET", "/a/{*ruta}", at_once, handle_asset},
        {"GET", "/sw.js", at_once, handle_service_worker},
        {"GET", "/manifest.webmanifest", at_once, handle_manifest},
    };
}

} // namespace tendora::web
