/*
 * Builds the program's state and empties its screens. The records live in one block on the heap,
 * and `App` holds references into it, so the block must stay where it is as long as the `App`
 * lives. Logging out lets each screen choose what it drops, while a change of data replaces them
 * all.
 */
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
#include "estado/reportes.h"
#include "estado/respaldo.h"
#include "estado/tickets.h"
#include "estado/usuarios.h"
#include "estado/venta.h"

#include <tuple>

namespace tendora {

/// `App` takes its references from here, so none can be left out; each says in `clear_at_logout()` what the next
/// person is not to find.
using ScreenRecords =
    std::tuple<SaleState, AlertsState, TicketsState, LayawaysState, CreditsState, CustomersState, CashState,
               InventoryState, ReportsState, PaymentsState, UsersState, SettingsState, TrashState>;

struct App::Records {
    // Of no screen. A logout changes only what `complete_logout` (app/salida.cpp) names.
    std::optional<Shift> shift;
    CalculatorWindow calculator;
    PrinterDoor printer_door;
    std::vector<PrintJob> print_jobs;
    std::optional<PrintFailure> print_failure;
    BackupState backups;
    UpdateState update;
    std::optional<RemoteState> remote;

    ScreenRecords screens;
};

// `db` and `m_records` are declared before the references, so the records exist when these are
// bound. std::get by type compiles only while each type stands once in the tuple.
App::App(Db store)
    : db(std::move(store)), m_records(std::make_unique<Records>()), shift(m_records->shift),
      calculator(m_records->calculator), printer_door(m_records->printer_door), print_jobs(m_records->print_jobs),
      print_failure(m_records->print_failure), backups(m_records->backups), update(m_records->update),
      remote(m_records->remote), sale(std::get<SaleState>(m_records->screens)),
      alerts(std::get<AlertsState>(m_records->screens)), tickets(std::get<TicketsState>(m_records->screens)),
      layaways(std::get<LayawaysState>(m_records->screens)), credits(std::get<CreditsState>(m_records->screens)),
      customers(std::get<CustomersState>(m_records->screens)), cash(std::get<CashState>(m_records->screens)),
      inventory(std::get<InventoryState>(m_records->screens)), reports(std::get<ReportsState>(m_records->screens)),
      payments(std::get<PaymentsState>(m_records->screens)), users(std::get<UsersState>(m_records->screens)),
      config(std::get<SettingsState>(m_records->screens)), trash(std::get<TrashState>(m_records->screens))
{
}

// Defined here because the unique_ptr can delete `Records` only where that type is complete.
App::~App() = default;

void App::clear_screens_at_logout()
{
    std::apply([](auto&... records) { (records.clear_at_logout(), ...); }, m_records->screens);
}

void App::make_screens_anew()
{
    // Assigns into the existing tuple, so the references in `App` stay valid; a new `Records`
    // would leave them dangling. The shift, print jobs and other records outside the tuple are
    // untouched.
    m_records->screens = ScreenRecords();
}

} // namespace tendora
