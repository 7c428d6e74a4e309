#include "inventario/editor.h"

#include "inventario/formulario.h"
#include "servicios/aspecto.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/kit.h"

#include <utility>

namespace tendora {

namespace {

void draw_name_field(Ui& ui, CategoryForm& form, float width)
{
    const Response field = text_field(ui, form.name, {.width = width, .name = "Nombre"});
    if (!std::exchange(form.just_opened, false))
        return;
    ui.context.reveal(field.id);
    if (form.id == 0)
        ui.context.request_focus(field.id);
}

void draw_min_stock_field(Ui& ui, CategoryForm& form, float width)
{
    const TextStyle style{.pt = 15, .color = color::muted};
    const float first_line = ui.measure("piezas o menos ", style).x;
    constexpr float field_width = 80;
    const auto draw = [&](Ui& area) {
        integer_field(area, form.min_stock, 5, {.width = field_width, .name = "Avisar con"});
        label_wrapped(area, "piezas o menos (0 = sin aviso)",
                      {.pt = style.pt, .color = style.color, .fit = first_line});
    };
    if (field_width + ui.gap.x + first_line <= width)
        ui.row(draw);
    else
        ui.column(draw);
}

void draw_category_fields(Ui& ui, CategoryForm& form)
{
    const FormLayout layout = form_layout(ui);
    const float width = layout.field_width;
    ui.table(2, layout.table, [&](Ui& table) {
        const auto line = [&](std::string_view caption, Draw draw) {
            form_row(table, caption, layout.caption, draw);
        };
        line("Nombre:", [&](Ui& cell) { draw_name_field(cell, form, width); });
        line("Precio:",
             [&](Ui& cell) { money_field(cell, form.price, {.width = std::min(width, 140.f), .name = "Precio"}); });
        line("Existencia:",
             [&](Ui& cell) { integer_field(cell, form.stock, 6, {.width = 100, .name = "Existencia"}); });
        line("Avisar con:", [&](Ui& cell) { draw_min_stock_field(cell, form, width); });
        line("Código de barras:",
             [&](Ui& cell) { text_field(cell, form.barcode, {.width = width, .name = "Código de barras"}); });
        line("Activa:", [&](Ui& cell) { check_box(cell, "Aparece en Cobrar", form.active); });
    });
}

EditorAction save_close_buttons(Ui& ui)
{
    EditorAction action = EditorAction::None;
    ui.row([&](Ui& row) {
        if (action_button(row, "Guardar", look::primary, 140).clicked)
            action = EditorAction::Save;
        if (action_button(row, "Cerrar", look::secondary, 110).clicked)
            action = EditorAction::Close;
    });
    return action;
}

/// Deleting takes two clicks. Returns whether the second one was made.
bool confirm_delete_buttons(Ui& ui, bool& confirm_delete)
{
    if (!confirm_delete) {
        confirm_delete = action_button(ui, "Borrar categoría", look::danger, 200).clicked;
        return false;
    }
    caution_text(ui, "¿Borrar esta categoría? Si ya tiene ventas o apartados, solo se desactiva para no perder el "
                     "historial.");
    bool confirmed = false;
    ui.row([&](Ui& row) {
        confirmed = action_button(row, "Sí, borrar", look::danger, 140).clicked;
        if (action_button(row, "No", look::secondary, 90).clicked)
            confirm_delete = false;
    });
    return confirmed;
}

Result<Id> save_form(App& app, const CategoryForm& form)
{
    const std::optional<Cents> price = parse_money(form.price);
    if (!price)
        return invalid("Escribe el precio.");
    const std::optional<std::int64_t> stock = parse_signed_int(form.stock);
    if (!stock)
        return invalid("Escribe la existencia (puede ser 0).");
    const Category category{.id = form.id,
                            .name = form.name,
                            .price = *price,
                            .stock = *stock,
                            .min_stock = parse_signed_int(form.min_stock).value_or(0),
                            .active = form.active,
                            .barcode = form.barcode};
    return save_category(app.db, get_acting_user(app), category, form.stock == form.stock_at_opening);
}

void save_editor(App& app, CategoryForm& form)
{
    const Result<Id> saved = save_form(app, form);
    if (!saved) {
        form.error = display_app_error(saved.error());
        return;
    }
    form.id = *saved;
    form.stock_at_opening = form.stock;
    form.error.clear();
    set_status(app, "Categoría guardada.");
}

void delete_edited(App& app, CategoryForm& form)
{
    const Result<bool> deleted = delete_category(app.db, get_acting_user(app), form.id);
    if (!deleted) {
        form.error = display_app_error(deleted.error());
        form.confirm_delete = false;
        return;
    }
    app.inventory.editor.reset();
    set_status(app, *deleted ? "Categoría borrada."
                             : "La categoría tenía ventas: se desactivó y ya no aparece en Cobrar.");
}

} // namespace

EditorAction draw_category_editor(Ui& ui, CategoryForm& form)
{
    EditorAction action = EditorAction::None;
    show_card(ui, [&](Ui& card) {
        card.fill_width();
        label(card, form.id == 0 ? "Nueva categoría" : "Editar categoría", {.pt = 22, .semi = true});
        draw_category_fields(card, form);
        error_text(card, form.error);
        action = save_close_buttons(card);
        if (form.id == 0)
            return;
        separator(card);
        if (confirm_delete_buttons(card, form.confirm_delete))
            action = EditorAction::Delete;
    });
    return action;
}

void apply_category_editor(App& app, EditorAction action)
{
    std::optional<CategoryForm>& editor = app.inventory.editor;
    if (!editor)
        return;
    switch (action) {
    case EditorAction::None:
        break;
    case EditorAction::Save:
        save_editor(app, *editor);
        break;
    case EditorAction::Close:
        editor.reset();
        break;
    case EditorAction::Delete:
        delete_edited(app, *editor);
        break;
    }
}

void follow_stock(CategoryForm& form, std::span<const Category> categories)
{
    const auto category = std::ranges::find(categories, form.id, &Category::id);
    if (category != categories.end() && form.stock == form.stock_at_opening)
        form.stock = form.stock_at_opening = std::to_string(category->stock);
}

} // namespace tendora
