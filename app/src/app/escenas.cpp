#include "app/escenas.h"

#include "app/arranque.h"
#include "comun/texto.h"
#include "db/base/abrir.h"
#include "db/caja/caja.h"
#include "db/inventario/inventario.h"
#include "db/usuarios/usuarios.h"
#include "muestra/demo.h"
#include "muestra/surtido.h"
#include "printer/recibos.h"
#include "servicios/comprobante.h"
#include "servicios/sesion.h"
#include "servicios/turno.h"

#include <cstdlib>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

namespace {

constexpr Cents peso = 100;

bool is_wanted(const char* scene)
{
    return std::getenv(scene) != nullptr;
}

void log_in_admin(App& app)
{
    const auto admins = list_active_admins(app.db);
    if (admins && !admins->empty())
        app.user = admins->front();
}

std::vector<SaleItem> sample_pieces(Db& db)
{
    std::vector<SaleItem> items;
    for (const Category& category : list_categories(db, false).value_or(std::vector<Category>{}))
        if (items.size() < 2)
            items.push_back({.category_id = category.id, .description = category.name, .price = category.price});
    return items;
}

void show_sold_ticket(App& app)
{
    constexpr Id ticket = 128;
    const std::vector<SaleItem> items = sample_pieces(app.db);
    show_post_sale_dialog(app, {.title = "Venta registrada",
                                .lines = {"Ticket 128 · Total $290.00"},
                                .highlight = std::pair(std::string("Cambio: $210.00"), color::green),
                                .receipt = new_sale_ticket_doc(app.settings, app.user ? app.user->name : "",
                                                               "VENTA", ticket, items, 0)});
}

std::optional<Cents> cash_in_drawer(App& app)
{
    if (!app.shift)
        return std::nullopt;
    const auto summary = get_shift_summary(app.db, app.shift->id);
    return summary ? std::optional(expected_cash(*summary)) : std::nullopt;
}

/// The count falls $120.00 short.
void count_too_little(App& app)
{
    const std::optional<Cents> expected = cash_in_drawer(app);
    if (!expected)
        return;
    const Cents counted = *expected - 120 * peso;
    CashCutForm& cut = app.cash.cut;
    cut.started = true;
    cut.counted = format_cents_plain(counted);
    cut.fondo = "500";
    cut.mismatch = counted;
    if (is_wanted("TENDORA_NOCUADRA_PERMISO"))
        cut.pending_action = CashCutAction::Recount;
}

void make_cash_cut(App& app)
{
    const std::optional<Cents> expected = cash_in_drawer(app);
    if (!expected || !app.user)
        return;
    const char* wanted = std::getenv("TENDORA_CORTE_FALTA");
    const Cents missing = parse_signed_int(wanted ? wanted : "").value_or(50) * peso;
    const CashCut cut{.shift_id = app.shift->id,
                      .counted = *expected - missing,
                      .fondo = 500 * peso,
                      .recounts = {*expected - 150 * peso}};
    if (close_shift(app.db, *app.user, sample_staff.front().pin, cut))
        app.cash.cut.closed_shift_to_show = app.shift->id;
    reload_shift(app);
}

/// The first screen, in the order of the navigation, whose name contains the text.
std::optional<Screen> find_screen(std::string_view text)
{
    using enum Screen;
    for (const Screen screen : {Cobrar, Avisos, Tickets, Apartados, Creditos, Clientes, Caja, Inventario, Reportes,
                                Pagos, Usuarios, Configuracion, Papelera})
        if (to_lower(screen_name(screen)).contains(text))
            return screen;
    return std::nullopt;
}

void stage_screen(App& app, const std::string& wanted)
{
    app.screen = find_screen(wanted).value_or(app.screen);
    if (wanted == "retiro" || wanted == "ingreso")
        app.modal = CashMovementDialog{.is_deposit = wanted == "ingreso"};
    else if (wanted == "entrar")
        app.user.reset();
    else if (wanted == "bloqueo")
        app.locked = true;
}

} // namespace

Result<std::unique_ptr<App>> open_demo_shop()
{
    OpenedStore store{.db = TRY(open_memory_database()),
                      .mode = Mode::Screenshot,
                      .data_dir = std::filesystem::temp_directory_path()};
    TRY(seed_demo_data(store.db));
    std::unique_ptr<App> app = init_app(std::move(store));
    log_in_admin(*app);
    return app;
}

void stage_screenshot_scene(App& app)
{
    if (is_wanted("TENDORA_CAJON"))
        app.drawer_reason = "";
    if (is_wanted("TENDORA_PERMISO"))
        app.modal = AuthorizationDialog{.target = Screen::Reportes};
    if (is_wanted("TENDORA_WHATSAPP"))
        show_sold_ticket(app);
    app.calculator = {.open = is_wanted("TENDORA_CALCULADORA"), .position = {1174, 60}};
    app.cash.cut.started = is_wanted("TENDORA_CONTANDO");
    if (is_wanted("TENDORA_NOCUADRA"))
        count_too_little(app);
    if (is_wanted("TENDORA_CORTE"))
        make_cash_cut(app);
    if (is_wanted("TENDORA_CAJON"))
        app.drawer_confirm = "Para contar el dinero del corte.";
    if (is_wanted("TENDORA_FONDO")) {
        app.cash.cut.closed_shift_to_show.reset();
        app.shift_prompt = !app.shift;
    }
    if (is_wanted("TENDORA_ELEGIR"))
        app.mode = Mode::FirstRun;
    if (const char* wanted = std::getenv("TENDORA_PANTALLA"))
        stage_screen(app, to_lower(wanted));
}

} // namespace tendora
