/*
 * Fills one scrolling page with cards of sample controls. Each card is drawn by a function that
 * gets the same Gallery, where choices are stored for the next drawing and button clicks are
 * merely counted. Some cards share a value, so a change in one shows in another: `role`, `pieces`,
 * `payment`, `empty` and `date` each serve two controls. draw_gallery sets the header and the
 * bottom bar and spreads the cards over two or three columns in the room that remains.
 */
#include "widgets/galeria.h"

#include "widgets/abono.h"
#include "widgets/ajustes.h"
#include "widgets/calendario.h"
#include "widgets/campos.h"
#include "widgets/cantidad.h"
#include "widgets/dialogo.h"
#include "widgets/fichas.h"
#include "widgets/formulario.h"
#include "widgets/graficas.h"
#include "widgets/kit.h"
#include "widgets/lista.h"
#include "widgets/origen_dinero.h"

#include <array>

namespace tendora {

namespace {

void draw_buttons(Ui& ui, Gallery& state)
{
    struct Shown {
        std::string_view label;
        ButtonLook look;
    };
    static constexpr std::array<Shown, 6> shown{{{"Guardar", look::primary},
                                                 {"Regresar (Esc)", look::secondary},
                                                 {"Cerrar turno", look::danger},
                                                 {"Borrar (Supr/Ctrl+Z)", look::light_danger},
                                                 {"Hacer un retiro", look::notice},
                                                 {"Pagar (efectivo)", look::secondary}}};
    section_heading(ui, "Botones");
    // The same buttons stand in both columns; `column == 0` is true on the left and false on the
    // right, which shows each in both states.
    ui.columns(2, [&](int column, Ui& side) {
        // `clicked` adds 1 or 0 to the count, here and in the other cards.
        for (const Shown& button : shown)
            state.clicks += action_button(side, button.label, button.look, 0, 44, column == 0).clicked;
        state.clicks += action_button(side, "Cobrar (F12)", look::primary, 0, 60, column == 0).clicked;
    });
    // A dark bar of its own, so that the icon buttons are seen on the ground they are drawn for.
    const FrameStyle bar{.fill = color::navy, .line = color::clear, .radius = 8, .pad = {10, 8}};
    ui.row([&](Ui& row) {
        framed(row, bar, [&](Ui& dark) {
            dark.row([&](Ui& icons) {
                state.clicks += icon_button(icons, icon::calculator, "Calculadora", true).clicked;
                state.clicks += icon_button(icons, icon::unlock, "Abrir cajón", false).clicked;
            });
        });
        state.clicks += small_icon_button(row, icon::trash, "Quitar", color::red).clicked;
        state.clicks += small_icon_button(row, icon::edit, "Cambiar").clicked;
        state.clicks += link(row, "Ver el ticket").clicked;
    });
}

void draw_selectors(Ui& ui, Gallery& state)
{
    static constexpr std::array<std::string_view, 3> filters{"Hoy", "Ayer", "Todos"};
    static constexpr std::array<std::string_view, 2> roles{"Administradora", "Empleada"};
    section_heading(ui, "Elegir");
    payment_method_selector(ui, state.payment);
    // There is an index only in the drawing in which a tab was clicked; otherwise the filter stays
    // as it is.
    if (const std::optional<int> clicked = tab_selector(ui, state.filter, filters, 64))
        state.filter = *clicked;
    // draw_settings stores its choice in `role` too. Both lists have two entries, so an index from
    // one is valid in the other; a third entry in only one of them would break that.
    if (const std::optional<int> clicked = radio_buttons(ui, state.role, roles))
        state.role = *clicked;
    money_source_selector(ui, state.money_source);
    check_box(ui, "Imprimir el ticket de cada venta", state.prints);
    check_box(ui, "Abrir el cajón al cobrar", state.opens_drawer);
    // The stepper returns a difference and not the new quantity: 2 and a returned -1 make 1.
    state.quantity += draw_quantity_stepper_row(ui, state.quantity);
}

void draw_fields(Ui& ui, Gallery& state)
{
    // Static, so the names are built once and not at every drawing.
    static const std::array<std::string, 4> categories{"Pantalón mezclilla", "Playera niño", "Suéter", "Vestido"};
    constexpr float width = 240;
    section_heading(ui, "Campos");
    form_row(ui, "Nombre", [&](Ui& cell) { text_field(cell, state.name, {.width = width}); });
    form_row(ui, "Teléfono", [&](Ui& cell) { phone_field(cell, state.phone, {.width = width}); });
    form_row(ui, "Precio", [&](Ui& cell) { money_field(cell, state.price, {.width = width}); });
    form_row(ui, "Piezas", {.note = "0 = sin aviso"},
             [&](Ui& cell) { integer_field(cell, state.pieces, 5, {.width = 80}); });
    form_row(ui, "NIP", [&](Ui& cell) { pin_field(cell, state.pin, {.width = width}); });
    form_row(ui, "Fondo", [&](Ui& cell) { money_field(cell, state.empty, {.width = width, .hint = "$0.00"}); });
    form_row(ui, "Categoría", [&](Ui& cell) {
        if (const std::optional<int> choice = combo_box(cell, state.category, categories, width))
            state.category = *choice;
    });
    // Uses the same list as the row above, but its index starts at -1, so the text "Elige uno"
    // stands in for a choice.
    form_row(ui, "Proveedor", [&](Ui& cell) {
        if (const std::optional<int> choice = combo_box(cell, state.no_category, categories, width, "Elige uno"))
            state.no_category = *choice;
    });
    // The two pickers differ in their keys, in the last argument and in having a date or none.
    form_row(ui, "Desde", [&](Ui& cell) { date_picker_button(cell, "desde", state.date, width, true); });
    form_row(ui, "Hasta", [&](Ui& cell) { date_picker_button(cell, "hasta", state.no_date, width); });
    form_row(ui, "Notas", [&](Ui& cell) { text_field(cell, state.notes, {.width = width, .rows = 2}); });
    error_text(ui, "Escribe el precio.");
    // Either button counts as one click, because only Answer::None means that neither was used.
    state.clicks += form_buttons(ui, "Guardar paca", 170, "Cancelar", 120) != Answer::None;
}

void draw_amounts(Ui& ui, Gallery& state)
{
    section_heading(ui, "Importes");
    ui.row({.gap = Vec{24, 8}}, [&](Ui& row) {
        // Amounts are in cents: 1'234'550 is $12,345.50.
        stat_tile(row, "Ventas", 1'234'550);
        stat_tile(row, "Monedero", 45'000, color::green);
        stat_tile(row, "Saldo", -9'900, color::red);
    });
    muted_label(ui, "Efectivo $1,500.00 · cambio $203.00");
    draw_calc_display(ui, state.calculator);
}

void draw_list(Ui& ui, Gallery& state)
{
    struct Row {
        std::string_view name;
        std::int64_t stock;
        Cents price;
    };
    static constexpr TableColumn columns[]{
        {"Categoría"}, {"Piezas", TableColumn::amount}, {"Precio", TableColumn::amount}, {"", TableColumn::amount}};
    // The samples cover the awkward cases: accents and a small initial for sorting, a name too
    // long for its column, and a stock of 0. The rows are built anew for each drawing, so an index
    // means nothing beyond it.
    std::vector<Row> rows{{"Árbol", 12, 12'000},
                          {"Ñandú de peluche con moño, tamaño grande", 3, 34'900},
                          {"Abrigo", 120, 1'058'000},
                          {"zapato", 0, 9'950}};
    // Sorting has to come before data_table, which asks for rows by index. At first the prices
    // descend: Abrigo, Ñandú, Árbol, zapato.
    sort_rows(rows, state.sort, [](const Row& row, int column) -> SortKey {
        if (column == 0)
            return sort_text_key(row.name);
        // Columns other than the first two sort by price, the one without a heading included.
        return column == 1 ? row.stock : row.price;
    });
    section_heading(ui, "Lista");
    search_row(ui, state.search, 200);
    data_table(ui, {.columns = columns, .rows = rows.size(), .sort = &state.sort}, [&](Ui& line, std::size_t i) {
        const Row& row = rows[i];
        // A row is recognised by its stock, as its place changes with the order. This works
        // because the four stocks differ; two equal ones would be chosen together.
        if (selectable_row(line, row.name, row.stock == state.chosen_stock).clicked)
            state.chosen_stock = row.stock;
        if (row.stock == 0)
            two_line_cell(line, row.name, "Agotado");
        else
            name_cell(line, row.name);
        label(line, std::to_string(row.stock));
        label(line, format_money(row.price), {.semi = true});
        state.clicks += small_button(line, "Ver").clicked;
    });
    // With no rows the table shows its `empty` text, and the function for rows has nothing to
    // draw.
    data_table(ui, {.columns = columns, .empty = "No hay categorías todavía."}, [](Ui&, std::size_t) {});
}

void draw_detail(Ui& ui, Gallery& state)
{
    section_heading(ui, "Detalle");
    ui.row([&](Ui& row) {
        state.clicks += choice_button(row, "A-12 · resta $80", true).clicked;
        state.clicks += choice_button(row, "A-15 · resta $420", false).clicked;
    });
    value_line(ui, "2 × Playera niño", "$240.00");
    value_line(ui, "Total", "$240.00", {.pt = 20, .semi = true}, {.pt = 20, .semi = true});
    // Here the last two digits are set apart as the cents. Paid 820 and left 420 make up the total
    // of 1240.
    stat_tiles(ui, {{"Total", 1'240'00}, {"Pagado", 820'00, color::green}, {"Resta", 420'00, color::red}});
    const Debt debt{420'00, "Todo lo que resta", "El abono es mayor a lo que resta.", "A-12 · Marta Ríos"};
    // Types into the same text as the field "Fondo" and shares the payment method with
    // draw_selectors. A returned value counts as a click.
    state.clicks += instalment_form(ui, debt, state.empty, state.payment).has_value();
    nothing_chosen(ui, icon::tag);
    // The line of the item is 26 characters long, with ñ counted as one, and so is the dashed
    // rule; that is the width given.
    paper_preview(ui, "     Novedades Lupita\n--------------------------\n2 x Playera niño   $240.00\n", 26);
    state.clicks += delete_button(ui, "Borrar ticket", "¿Borrar este ticket?", state.asking, look::light_danger);
}

void draw_settings(Ui& ui, Gallery& state)
{
    static constexpr std::array<std::string_view, 2> policies{"Libres", "Con tope"};
    section_heading(ui, "Ajustes");
    // Edits the same text as "Piezas" in draw_fields, but passes 3 where that one passes 5.
    setting_row(ui, "Días para liquidar un apartado",
                [&](Ui& end) { integer_field(end, state.pieces, 3, {.width = setting_field_width}); });
    if (const std::optional<int> clicked = radio_list(ui, state.role, policies))
        state.role = *clicked;
    drop_zone(ui, [](Ui& zone) { muted_label(zone, "Arrastra aquí el archivo"); });
    busy_note(ui, "Leyendo el archivo…");
}

void draw_charts(Ui& ui, Gallery&)
{
    const Figure figures[]{{"Vendido", "$48,210.00", color::primary}, {"Tickets", "214"}, {"Retiros", "$900.00"}};
    // "Domingo" sells nothing, to show the shortest bar, and "Sábado" is marked as the best.
    const Bar bars[]{{"Viernes", 8'450'00, "$8,450.00 (31)"},
                     {"Sábado", 14'120'00, "$14,120.00 (58)", true},
                     {"Domingo", 0, "$0.00 (0)"}};
    section_heading(ui, "Gráficas");
    figure_cards(ui, figures);
    // `highest` is an index: bar 1, "Sábado", has the largest value and so sets the scale. It must
    // be changed along with the samples.
    bar_chart(ui, {.bars = std::size(bars), .highest = 1, .name_width = 70},
              [&](std::size_t i) { return bars[i]; });
    // 3 of 4 in a width of 200 gives a bar of 150.
    bar_cell(ui, 3, 4, 200);
}

void draw_counter(Ui& ui, Gallery& state)
{
    ui.row([](Ui& row) {
        section_heading(row, "Mostrador");
        key_badge(row, "F2");
    });
    ui.row([&](Ui& row) {
        state.clicks += draw_category_tile(row, {120, 92}, 18, "Pantalón de vestir", "$280").clicked;
        state.clicks += draw_amount_tile(row, {120, 92}, 18, "$85").clicked;
    });
    state.clicks += pick_row(ui, "Marta Ríos", "614 555 0142", "saldo $120.00").clicked;
    large_amount(ui, 1'297'00, 48);
    verdict_line(ui, "Revisa las cantidades.");
}

void draw_calendar(Ui& ui, Gallery& state)
{
    section_heading(ui, "Calendario");
    // The date is the one of the field "Desde", so a day picked here appears there as well.
    ui.column({.width = calendar_width}, [&](Ui& side) { calendar_popup(side, state.month, state.date, true); });
}

} // namespace

void draw_gallery(Ui& ui, Gallery& state)
{
    using DrawCard = void (*)(Ui&, Gallery&);
    // The order decides the column. With two columns the left one gets the cards 0, 2, 4, 6 and 8,
    // with three the first gets 0, 3, 6 and 9. A new card needs the size raised.
    static constexpr std::array<DrawCard, 10> cards{draw_buttons, draw_fields,  draw_selectors, draw_amounts,
                                                    draw_list,    draw_detail,  draw_calendar,  draw_counter,
                                                    draw_charts,  draw_settings};
    ui.panel(Ui::Side::left, ui.avail().x, {.pad = {16, 12}}, [&](Ui& page) {
        list_header(page, "Galería", "Todos los controles, en todos sus estados",
                    [&](Ui& end) { state.clicks += action_button(end, "Exportar", look::secondary, 120).clicked; });
        bottom_bar(page, [](Ui& bar) { muted_label(bar, "Esta barra queda a la vista."); });
        // At exactly 1200 there are still two columns.
        const int columns = page.avail().x > 1200 ? 3 : 2;
        const auto draw_column = [&](int column, Ui& side) {
            side.gap.y = 12;
            for (auto i = static_cast<std::size_t>(column); i < cards.size();
                 i += static_cast<std::size_t>(columns))
                wide_card(side, [&](Ui& card) { cards[i](card, state); });
        };
        // Comes last because it takes whatever height the header and the bottom bar have left.
        page.scroll(page.avail().y, [&](Ui& view) { view.columns(columns, draw_column, 12); });
    });
}

} // namespace tendora
