/// Everything the program remembers between pictures. The window's thread owns it; nobody else touches it.
#pragma once

#include "comun/fechas.h"
#include "db/base/ajustes.h"
#include "db/base/db.h"
#include "db/base/tipos.h"
#include "db/caja/caja.h"
#include "estado/caja.h"
#include "estado/dialogos.h"
#include "estado/inventario.h"
#include "estado/pantallas.h"
#include "estado/sesion.h"
#include "gui/geometry.h"
#include "printer/trabajos.h"
#include "widgets/calculadora.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

enum class Mode {
    Till,
    FirstRun,   ///< nothing was ever stored here: what is this computer?
    Screenshot, ///< an invented shop in memory, for pictures
};

struct StatusLine {
    std::string text;
    bool is_error = false;
    std::optional<double> shown_since; ///< on the window's clock; absent: counts from the next picture
};

/// What did not reach the printer, kept so that it can be sent again.
struct PrintFailure {
    std::string what;
    std::string message;
    PrinterBytes bytes;
};

struct CalculatorWindow {
    bool open = false;
    Calculator calculator;
    Vec position;                ///< whoever opens it says where
    bool above_position = false; ///< `position` is its lower left corner; else its upper right one
};

struct App {
    explicit App(Db store) : db(std::move(store)) {}

    Db db;
    Mode mode = Mode::Till;
    std::filesystem::path data_dir;
    std::optional<std::string> db_error; ///< the store could not be opened: only this is shown
    GeneralSettings settings;

    // Who is there
    std::optional<User> user;
    std::optional<TempAuthorization> temp_auth;
    bool locked = false;
    std::optional<double> last_activity; ///< on the window's clock; absent: counts from the next picture
    std::string install_error;           ///< the choice of the first start could not be kept
    LoginForm login;
    FirstRunForm first_run;
    LockForm lock;

    // The shift
    std::optional<Shift> shift; ///< as last read
    bool shift_prompt = false;  ///< "Iniciar turno" is wanted
    ShiftStartForm shift_start;

    // Windows over the screen
    Screen screen = Screen::Cobrar;
    Modal modal;
    std::optional<std::string> drawer_confirm; ///< "¿Abrir el cajón?", and what for
    std::optional<std::string> drawer_reason;  ///< "Abrir cajón", and the reason being typed
    CalculatorWindow calculator;
    std::optional<StatusLine> status;
    std::vector<PrintJob> print_jobs;
    std::optional<PrintFailure> print_failure;

    std::optional<double> picture;  ///< the window's clock when the last picture was begun
    bool focus_price_entry = false; ///< the sale screen takes the keyboard in the next picture
    bool closing = false;           ///< the window may close without asking about the cut

    // The screens
    InventoryState inventory;
    CashState cash;
};

} // namespace tendora
