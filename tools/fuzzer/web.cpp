/// Feeds the readers of requests and of JSON with damaged ones. Started by tools/fuzz, which names the target in
/// TENDORA_FUZZ.
#include "tools/fuzzer/exigir.h"
#include "web/acciones/pedidos.h"
#include "web/rutas/entradas.h"
#include "web/rutas/peticion.h"
#include "web/servidor/protocolo.h"

#include <deque>

namespace {

using namespace tendora;
using namespace tendora::web;

const std::string target = std::getenv("TENDORA_FUZZ");

/// Small, so that short inputs reach them.
constexpr Limits limits{
    .head_bytes = 600, .body_bytes = 300, .own_bytes = 700, .shared_bytes = 700, .requests_at_once = 3};

/// What was read is written and read again as the same; what is no JSON is never taken for it.
template <class Record>
void read_record(std::string_view text)
{
    const auto record = read_json<Record>(text);
    require(parse_json(text) || (!record && record.error().malformed), "damaged JSON passed for well formed");
    if (!record)
        return;
    const std::string written = write_json(*record);
    const auto again = read_json<Record>(written);
    require(again && write_json(*again) == written, "not read back: " + written);
}

void read_records(std::string_view text)
{
    read_record<Entrada>(text);
    read_record<Suscripcion>(text);
    read_record<Pedido>(text);
    read_record<PedidoCobro>(text);
    read_record<PedidoAdmin>(text);
}

std::unique_ptr<OutgoingAnswer> answer_to(Request request)
{
    require(request.body.size() <= limits.body_bytes, "a body beyond the limit was kept");
    request.peer = "127.0.0.1";
    (void)client_ip(request);
    (void)read_cookie(request, session_cookie);
    (void)read_input<PeriodQuery>(request);

    const auto outlet = request.path.ends_with('o') ? std::make_shared<Outlet>(100, [] {}) : nullptr;
    if (outlet)
        outlet->send(request.body + request.query);
    return std::make_unique<OutgoingAnswer>(Answer{.body = percent_decode(request.path)}, request.method == "HEAD",
                                            outlet);
}

/// The length of the input also chooses the size of the pieces in which it arrives.
void serve(std::string_view bytes)
{
    const Accounts accounts;
    std::deque<std::pair<RequestId, IncomingRequest>> waiting;
    const auto speak = target == "http2" ? speak_http2 : speak_http1;
    auto protocol = speak(limits, accounts, [&](RequestId id, IncomingRequest incoming) {
        waiting.emplace_back(id, std::move(incoming));
        require(waiting.size() <= limits.requests_at_once, "handlers pile up");
    });
    const auto answer_all = [&] {
        std::string output;
        do {
            for (; !waiting.empty(); waiting.pop_front())
                protocol->answer(waiting.front().first, answer_to(waiting.front().second.request));
            output.clear();
            protocol->produce(output, 100);
        } while (!output.empty() || !waiting.empty());
    };

    const std::size_t piece = std::size_t{1} << bytes.size() % 13;
    for (std::size_t at = 0; at < bytes.size() && protocol->phase() != Protocol::Phase::Broken; at += piece) {
        protocol->receive(bytes.substr(at, piece));
        answer_all();
    }
    protocol->wind_down();
    answer_all();
    protocol.reset();
    require(*accounts.own == 0 && *accounts.shared == 0, "memory is still charged");
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    if (target == "json")
        read_records(bytes);
    else
        serve(bytes);
    return 0;
}
