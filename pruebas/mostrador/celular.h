/// For tests of what goes between the till and the phones: Ana is at the till, and Rosa has the page open. Her
/// answers go straight into the hub.
#pragma once

#include "comun/tarea.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "web/avisos/estado.h"
#include "web/avisos/notas.h"

namespace tendora {

class TillWithPhonesTest : public TillTest {
protected:
    TillWithPhonesTest()
    {
        web::attach_web_notifier(*server);
        web::set_page_viewers(*hub, {"Rosa"});
        app.notice_hub = hub;
        begin_shift();
        log_in(ana);
    }

    ~TillWithPhonesTest() override
    {
        wait_for_tasks();
        web::set_page_stopped(*hub);
    }

    TestFolder folder;
    web::Instant hubs_time;
    std::shared_ptr<web::NoticeHub> hub = web::new_notice_hub([this] { return hubs_time; });
    std::shared_ptr<web::WebState> server = web::new_web_state({.ruta_bitacora = folder / "bitacora.db"}, {}, hub);
};

} // namespace tendora
