/*
 * Keeps one table of the screens and answers from it: the navigation's order, a screen's name and
 * the key that leads there. take_function_key only finds out which key was pressed and
 * follow_function_key acts on it, so a caller such as sells_on can clear its windows in between.
 */
#include "servicios/pantallas.h"

#include "plataforma/fuentes.h"
#include "servicios/efectivo.h"
#include "servicios/sesion.h"

#include <algorithm>

namespace tendora {

namespace {

constexpr ScreenRow screens[] = {
    {Screen::Cobrar, "Cobrar", icon::cart, Key::f1},
    {Screen::Avisos, "Avisos", icon::bell},
    {Screen::Tickets, "Tickets", icon::ticket, Key::f3},
    {Screen::Apartados, "Apartados", icon::tag, Key::f4},
    {Screen::Creditos, "Créditos", icon::card, Key::f5},
    {Screen::Clientes, "Clientes", icon::people, Key::f6},
    {Screen::Caja, "Caja y corte", icon::calculator, Key::f7},
    {Screen::Inventario, "Inventario", icon::inventory, Key::none, Permission::Inventory},
    {Screen::Reportes, "Reportes", icon::chart, Key::none, Permission::Reports},
    {Screen::Pagos, "Pagos", icon::money, Key::none, Permission::Users},
    {Screen::Usuarios, "Usuarios", icon::person, Key::none, Permission::Users},
    {Screen::Configuracion, "Configuración", icon::gear}, // checks its own rights
    {Screen::Papelera, "Papelera", icon::trash},
};

} // namespace

std::span<const ScreenRow> list_screens()
{
    return screens;
}

const ScreenRow& screen_row(Screen screen)
{
    // Every screen needs a row in the table, since the find result is used without a check.
    return *std::ranges::find(screens, screen, &ScreenRow::screen);
}

std::string_view screen_name(Screen screen)
{
    return screen_row(screen).name;
}

Key take_function_key(Ui& ui)
{
    // Rows without a key are passed over. F8 has no row because it opens a withdrawal instead of a
    // screen.
    for (const ScreenRow& row : screens)
        if (row.key != Key::none && ui.key(row.key))
            return row.key;
    return ui.key(Key::f8) ? Key::f8 : Key::none;
}

void follow_function_key(App& app, Key key)
{
    // Any key other than F8 and none must belong to a row, as those from take_function_key do.
    if (key == Key::f8)
        open_withdrawal_dialog(app);
    else if (key != Key::none)
        go_to_screen(app, std::ranges::find(screens, key, &ScreenRow::key)->screen);
}

} // namespace tendora
