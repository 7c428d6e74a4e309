#include "app/instalacion.h"

#include "actualizacion/actualizacion.h"
#include "actualizacion/relevo.h"
#include "app/pagina.h"
#include "comun/archivos.h"
#include "plataforma/carpeta_datos.h"
#include "plataforma/reinicio.h"
#include "widgets/kit.h"

namespace tendora {

namespace {

void start_as_till(App& app)
{
    if (app.mode == Mode::Screenshot)
        return;
    const Result<void> chosen = choose_till(app);
    if (chosen && app.update.on_trial) // else the new start would take the trial for dead
        leave_trial(app.update.running, false);
    const AppError error = chosen ? restart_program() : chosen.error();
    app.install_error = "No se pudo guardar: " + display_app_error(error);
}

} // namespace

Result<void> choose_till(const App& app)
{
    return write_file(app.data_dir / till_marker, "caja");
}

void draw_install_choice(App& app, Ui& ui)
{
    draw_page(ui, 50, [&](Ui& page) {
        label(page, "Tendora", {.pt = 46, .semi = true, .color = color::primary});
        page.space(16);
        label(page, "¿Dónde se está instalando?", {.pt = 26, .semi = true});
        page.space(16);
        page_card(page, 440, [&](Ui& card) {
            section_heading(card, "En la caja del negocio");
            label_wrapped(
                card, "Aquí se guardan todos los datos: ventas, inventario, cortes y pagos. Solo debe haber una.",
                {.color = color::muted});
            card.space(8);
            if (action_button(card, "Es la caja del negocio", look::primary, 0, 52).clicked)
                start_as_till(app);
            error_text(card, app.install_error);
        });
    });
}

} // namespace tendora
