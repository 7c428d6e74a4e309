/*
 * Draws the windows that lie over the screen: the dialog held in app.modal, then the drawer's
 * windows and the print failure. The dialog is taken out of app.modal for the time it is drawn,
 * DrawDialog picks the body by its type, and the body's answer decides whether it is put back.
 * dialog_open reads the same App state without drawing anything.
 */
#include "app/dialogos.h"

#include "servicios/autorizacion.h"
#include "servicios/cajon.h"
#include "servicios/cambio_nip.h"
#include "servicios/comprobante.h"
#include "servicios/efectivo.h"
#include "servicios/impresion.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"

#include <utility>
#include <variant>

namespace tendora {

namespace {

/// "Falta hacer el corte". Returns whether it stays open.
bool draw_cut_missing(const CutMissingDialog& dialog, App& app, Ui& ui)
{
    label_wrapped(ui, "Todavía no se ha hecho el corte de caja de este turno.",
                  {.pt = 20, .semi = true, .color = color::caution});
    label_wrapped(ui, dialog.closing_app ? "¿Seguro que quieres cerrar la aplicación sin hacer el corte?"
                                         : "¿Seguro que quieres cerrar sesión sin hacer el corte?");
    ui.space(4);
    // The order is that of the columns from left to right, because a column's number is stored as
    // the choice.
    enum Choice { go_to_cut, leave, stay };
    std::optional<int> choice;
    ui.columns(3, [&](int column, Ui& side) {
        const std::string_view leaving = dialog.closing_app ? "Cerrar la aplicación" : "Cerrar sesión";
        const Response button = column == go_to_cut ? action_button(side, "Ir a Caja y corte", look::primary)
                                : column == leave   ? action_button(side, leaving, look::danger)
                                                    : action_button(side, "Regresar (Esc)", look::secondary);
        if (button.clicked)
            choice = column;
    });
    if (choice == go_to_cut)
        go_to_screen(app, Screen::Caja);
    else if (choice == leave && dialog.closing_app)
        app.closing = true;
    else if (choice == leave)
        reset_session(app);
    // Going back needs no branch above: any choice, like Esc, closes the dialog.
    return !choice && !ui.key(Key::esc);
}

/// Draws the open dialog and says whether it stays open.
struct DrawDialog {
    App& app;
    Ui& ui;

    template <class Body>
    bool in_window(std::string_view title, float width, Body draw_body) const
    {
        // Carries the body's answer out of the callback. It starts as true, so a body that was not
        // drawn would not close the dialog.
        bool open = true;
        modal(ui, title, width, [&](Ui& body) { open = draw_body(body); });
        return open;
    }

    bool operator()(CashMovementDialog& dialog) const
    {
        return in_window(dialog.is_deposit ? "Meter dinero a la caja" : "Retiro de efectivo", 576,
                         [&](Ui& body) { return draw_cash_dialog_body(dialog, app, body); });
    }
    bool operator()(ChangePinDialog& dialog) const
    {
        return in_window("Cambiar mi NIP", 496, [&](Ui& body) { return draw_change_pin(dialog, app, body); });
    }
    bool operator()(AuthorizationDialog& dialog) const
    {
        return in_window("Autorización de administración", 496,
                         [&](Ui& body) { return draw_admin_authorization(dialog, app, body); });
    }
    bool operator()(PostSaleDialog& dialog) const
    {
        // A copy, as the body receives the dialog itself and may change it while the window is
        // being drawn.
        const std::string title = dialog.title;
        return in_window(title, 516, [&](Ui& body) { return draw_post_sale_dialog(dialog, app, body); });
    }
    bool operator()(CutMissingDialog& dialog) const
    {
        return in_window("Falta hacer el corte", 640,
                         [&](Ui& body) { return draw_cut_missing(dialog, app, body); });
    }
    /// The sale's own dialogs come with its screen.
    template <class Other>
    bool operator()(Other&) const
    {
        // Also takes NoDialog. A dialog that lands here is not put back by draw_modal_dialog, so a
        // new type that should stay open needs its own overload above.
        return false;
    }
};

/// A dialog may open the next one while it is drawn: that one then takes its place.
void draw_modal_dialog(App& app, Ui& ui)
{
    // Leaves app.modal empty, so that anything found there after drawing was opened by the body.
    // Holding the dialog in a local also keeps it alive if the body sets app.modal.
    Modal dialog = std::exchange(app.modal, NoDialog{});
    const bool stays_open = std::visit(DrawDialog{app, ui}, dialog);
    // Put back only if nothing took its place. When a real dialog has closed or been replaced,
    // another frame is requested, as this one still shows the old window.
    if (stays_open && std::holds_alternative<NoDialog>(app.modal))
        app.modal = std::move(dialog);
    else if (!std::holds_alternative<NoDialog>(dialog))
        ui.context.draw_again();
}

} // namespace

void draw_dialogs(App& app, Ui& ui)
{
    draw_modal_dialog(app, ui);
    draw_drawer_windows(app, ui);
    draw_print_failure_dialog(app, ui);
}

bool dialog_open(const App& app)
{
    return !std::holds_alternative<NoDialog>(app.modal) || app.drawer_confirm || app.drawer_reason ||
           app.print_failure;
}

} // namespace tendora
