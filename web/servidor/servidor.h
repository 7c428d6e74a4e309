/// The HTTPS server: TLS, HTTP/1.1 and HTTP/2 on two threads of its own. It knows nothing of shops.
#pragma once

#include "comun/error.h"
#include "web/servidor/certificado.h"
#include "web/servidor/http.h"
#include "web/servidor/limites.h"

#include <cstdint>
#include <memory>
#include <string>

namespace tendora::web {

struct ServerOptions {
    std::string address = "0.0.0.0";
    std::uint16_t port = 0; ///< 0: any that is free
    Certificate certificate;
    Headers refusal_headers; ///< for what the server answers by itself: a broken request, a head too large
    Limits limits;
};

class Server {
public:
    /// Listens when it returns. A port that cannot be had is "No se pudo abrir el puerto 8443" with the code
    /// EADDRINUSE. A `service` that throws, or drops its `Respond` uncalled, answers 500.
    static Result<std::unique_ptr<Server>> start(ServerOptions options, Service service);

    /// Frees the port at once, ends the streams, lets the requests under way finish, and returns within 3 s
    /// whatever they do. The service is not called afterwards; a late `Respond` does nothing. Not from the service.
    virtual ~Server() = default;

    virtual std::uint16_t port() const = 0;
};

} // namespace tendora::web
