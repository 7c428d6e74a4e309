/// Everything the program remembers between pictures. The window's thread owns it; nobody else touches it.
///
/// Nearly every source includes this header. So the records are only declared here and held by reference: whoever
/// looks into one includes its header, and a change to it concerns nobody else.
#pragma once

#include "db/base/ajustes.h"
#include "db/base/db.h"
#include "db/base/tipos.h"
#include "estado/dialogos.h"
#include "estado/pantallas.h"
#include "estado/sesion.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

namespace web {
struct NoticeHub; // web/avisos/central.h
}

struct Shift;            // db/caja/caja.h
struct CalculatorWindow; // estado/calculadora.h
struct PrintJob;         // estado/impresion.h
struct PrintFailure;
struct PrinterDoor;
struct BackupState; // estado/respaldo.h
struct UpdateState; // actualizacion/actualizacion.h
struct RemoteState; // estado/remoto.h

struct SaleState;      // estado/venta.h
struct AlertsState;    // estado/avisos.h
struct TicketsState;   // estado/tickets.h
struct LayawaysState;  // estado/apartados.h
struct CreditsState;   // estado/creditos.h
struct CustomersState; // estado/clientes.h
struct CashState;      // estado/caja.h
struct InventoryState; // estado/inventario.h
struct ReportsState;   // estado/reportes.h
struct PaymentsState;  // estado/pagos.h
struct UsersState;     // estado/usuarios.h
struct SettingsState;  // estado/config.h
struct TrashState;     // estado/papelera.h

enum class Mode {
    Till,
    SecondComputer, ///< works on copies of the till's data, see `App::remote`
    FirstRun,       ///< nothing was ever stored here: what is this computer?
    Screenshot,     ///< an invented shop in memory, for pictures
};

struct StatusLine {
    std::string text;
    bool is_error = false;
    std::optional<double> shown_since; ///< on the window's clock; absent: counts from the next picture
};

struct App {
    explicit App(Db store);
    ~App();

    /// Each screen's record drops what the next person is not to find.
    void clear_screens_at_logout();

    /// Every screen as if the program had just begun: what they remember stands for rows of the store, and when
    /// other data takes its place, no form, choice or work under way outlives it.
    void make_screens_anew();

    Db db;

private:
    struct Records;
    std::unique_ptr<Records> m_records; // after `db`: what they have under way ends before the store closes

public:
    Mode mode = Mode::Till;
    std::filesystem::path data_dir;
    std::optional<std::string> db_error; ///< the store could not be opened: only this is shown
    GeneralSettings settings;

    // Who is there
    std::optional<User> user;
    std::optional<TempAuthorization> temp_auth;
    bool locked = false;
    bool must_change_pin = false;        ///< nothing else can be done until then
    bool logging_out = false;            ///< the session ends with this pass of the picture
    std::optional<double> last_activity; ///< on the window's clock; absent: counts from the next picture
    InstallForm install;
    LoginForm login;
    FirstRunForm first_run;
    LockForm lock;

    // The shift
    std::optional<Shift>& shift; ///< as last read
    bool shift_prompt = false;   ///< "Iniciar turno" is wanted
    ShiftStartForm shift_start;

    // Windows over the screen
    Screen screen = Screen::Cobrar;
    Modal modal;
    std::optional<std::string> drawer_confirm; ///< "¿Abrir el cajón?", and what for
    std::optional<Id> drawer_opener;           ///< who is being asked, if not whoever acts on the screen
    std::optional<std::string> drawer_reason;  ///< "Abrir cajón", and the reason being typed
    CalculatorWindow& calculator;
    std::optional<StatusLine> status;

    // Printing
    PrinterDoor& printer_door;
    std::vector<PrintJob>& print_jobs;
    std::optional<PrintFailure>& print_failure;

    BackupState& backups;
    UpdateState& update;
    std::optional<RemoteState>& remote; ///< absent at the till

    // The phones' page
    std::shared_ptr<web::NoticeHub> notice_hub; ///< null where no web part was started
    std::optional<std::string> page_url_shown;
    double page_url_since = 0; ///< on the window's clock
    bool page_url_hovered = false;

    std::optional<double> picture;  ///< the window's clock when the last picture was begun
    bool focus_price_entry = false; ///< the sale screen takes the keyboard in the next picture
    bool closing = false;           ///< the window may close without asking about the cut

    // The screens
    SaleState& sale;
    AlertsState& alerts;
    TicketsState& tickets;
    LayawaysState& layaways;
    CreditsState& credits;
    CustomersState& customers;
    CashState& cash;
    InventoryState& inventory;
    ReportsState& reports;
    PaymentsState& payments;
    UsersState& users;
    SettingsState& config;
    TrashState& trash;
};

} // namespace tendora
