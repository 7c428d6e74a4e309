#include "estado/app.h"

#include "actualizacion/actualizacion.h"
#include "db/caja/caja.h"
#include "estado/apartados.h"
#include "estado/avisos.h"
#include "estado/caja.h"
#include "estado/calculadora.h"
#include "estado/clientes.h"
#include "estado/config.h"
#include "estado/creditos.h"
#include "estado/impresion.h"
#include "estado/inventario.h"
#include "estado/pagos.h"
#include "estado/papelera.h"
#include "estado/remoto.h"
#include "estado/renovar.h"
#include "estado/reportes.h"
#include "estado/respaldo.h"
#include "estado/tickets.h"
#include "estado/usuarios.h"
#include "estado/venta.h"

namespace tendora {

namespace {

void for_each_screen(App& app, auto action)
{
    const auto act_on_all = [&](auto&... records) { (action(records), ...); };
    act_on_all(app.sale, app.alerts, app.tickets, app.layaways, app.credits, app.customers, app.cash, app.inventory,
               app.reports, app.payments, app.users, app.config, app.trash);
}

} // namespace

struct App::Records {
    std::optional<Shift> shift;
    CalculatorWindow calculator;
    PrinterDoor printer_door;
    std::vector<PrintJob> print_jobs;
    std::optional<PrintFailure> print_failure;
    BackupState backups;
    UpdateState update;
    std::optional<RemoteState> remote;
    SaleState sale;
    AlertsState alerts;
    TicketsState tickets;
    LayawaysState layaways;
    CreditsState credits;
    CustomersState customers;
    CashState cash;
    InventoryState inventory;
    ReportsState reports;
    PaymentsState payments;
    UsersState users;
    SettingsState config;
    TrashState trash;
};

App::App(Db store)
    : db(std::move(store)), m_records(std::make_unique<Records>()), shift(m_records->shift),
      calculator(m_records->calculator), printer_door(m_records->printer_door), print_jobs(m_records->print_jobs),
      print_failure(m_records->print_failure), backups(m_records->backups), update(m_records->update),
      remote(m_records->remote), sale(m_records->sale), alerts(m_records->alerts), tickets(m_records->tickets),
      layaways(m_records->layaways), credits(m_records->credits), customers(m_records->customers),
      cash(m_records->cash), inventory(m_records->inventory), reports(m_records->reports),
      payments(m_records->payments), users(m_records->users), config(m_records->config), trash(m_records->trash)
{
}

App::~App() = default;

void clear_screens_at_logout(App& app)
{
    for_each_screen(app, [](auto& record) {
        if constexpr (requires { record.clear_at_logout(); })
            record.clear_at_logout();
    });
}

void make_screens_anew(App& app)
{
    for_each_screen(app, []<class Record>(Record& record) { record = Record(); });
}

} // namespace tendora
