/*
 * Withdraws the request from the hub when its last holder goes.
 */
#include "estado/permiso.h"

#include "web/avisos/permisos.h"

namespace tendora {

FiledRequest::~FiledRequest()
{
    web::remove_permission_request(*hub, id);
}

} // namespace tendora
