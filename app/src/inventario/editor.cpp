/*
 * Draws the form of one category and carries out what its buttons ask. Drawing edits the form and
 * returns an action; applying it writes to the database, reports the result and may close the
 * editor. Before it is drawn, the form can be brought up to date from the stored categories, field
 * by field against `form.stored`, the values last seen in the store. Saving renews `form.stored`,
 * so the next comparison starts from what was written.
 */
#include "inventario/editor.h"

#include "db/inventario/movidas.h"
#include "estado/seguir.h"
#include "inventario/formulario.h"
#include "servicios/lectura.h"
#include "servicios/remoto.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {

namespace {

void draw_name_field(Ui& ui, CategoryForm& form)
{
    const Response field = text_field(ui, form.name, {.width = 0, .name = "Nombre"});
    // True in the first picture only: the field is revealed once, and for a new category it also
    // gets the focus.
    if (!std::exchange(form.just_opened, false))
        return;
    ui.context.reveal(field.id);
    if (form.id == 0)
        ui.context.request_focus(field.id);
}

void draw_category_fields(Ui& ui, CategoryForm& form)
{
    const FormRow row = inventory_form_row(ui);
    FormRow with_note = row;
    with_note.note = "piezas o menos (0 = sin aviso)";
    form_row(ui, "Nombre:", row, [&](Ui& cell) { draw_name_field(cell, form); });
    form_row(ui, "Precio:", row,
             [&](Ui& cell) { money_field(cell, form.price, {.width = 140, .name = "Precio"}); });
    form_row(ui, "Existencia:", row, [&](Ui& cell) {
        integer_field(cell, form.stock, 6, {.width = 100, .select_all = true, .name = "Existencia"});
    });
    form_row(ui, "Avisar con:", with_note, [&](Ui& cell) {
        integer_field(cell, form.min_stock, 5, {.width = 80, .select_all = true, .name = "Avisar con"});
    });
    form_row(ui, "Código de barras:", row,
             [&](Ui& cell) { text_field(cell, form.barcode, {.width = 0, .name = "Código de barras"}); });
    form_row(ui, "Activa:", row, [&](Ui& cell) { check_box(cell, "Aparece en Cobrar", form.active); });
}

std::string describe_other_count(std::int64_t stock)
{
    return fmt::format("Otra persona cambió la existencia mientras tanto: ahora es {}.", stock);
}

/// A count that is typed is true at that moment: pieces that are sold or received before it is saved change it too.
/// What somebody else has counted is no such change, and is told.
void follow_stock(App& app, CategoryForm& form, std::int64_t now)
{
    const std::int64_t before = form.stored.stock;
    const std::optional<std::int64_t> typed = parse_signed_int(form.stock);
    // The message is recognised by its own text, so other errors stay. It is cleared here and
    // written again below if the typed count still differs from the store.
    const bool is_told = form.error == describe_other_count(before);
    if (is_told)
        form.error.clear();
    // The field holds the old count, so it simply follows; the total is forgotten and taken afresh
    // once something else is typed.
    if (typed == before) {
        form.pieces_moved.reset();
        return follow_number(form.stock, before, now);
    }
    const std::int64_t* moved = try_look_up(app, count_pieces_moved, form.id, form.opened_on);
    // With both totals known, only their difference is added: typed 12, stored 10 to 8 through a
    // sale of 2, gives 12 - 2 = 10. Without them the whole change of the stored count is taken as
    // pieces moved.
    const std::int64_t change = moved && form.pieces_moved ? *moved - *form.pieces_moved : now - before;
    if (moved)
        form.pieces_moved = *moved;
    if (typed && change != 0)
        form.stock = std::to_string(*typed + change);
    // The part that no movement explains is somebody's count: stored 10 to 20 with an unchanged
    // total gives change 0, so a typed 12 stays and the message tells of the 20.
    const bool was_counted = now - before != change;
    if ((was_counted || is_told) && parse_signed_int(form.stock) != now)
        form.error = describe_other_count(now);
}

Result<void> save_form(App& app, CategoryForm& form)
{
    const std::optional<Cents> price = parse_money(form.price);
    if (!price)
        return invalid("Escribe el precio.");
    const std::optional<std::int64_t> stock = parse_signed_int(form.stock);
    if (!stock)
        return invalid("Escribe la existencia (puede ser 0).");
    // A minimum that cannot be read is saved as 0, which means no warning; price and stock have to
    // be readable.
    Category typed{.id = form.id,
                   .name = form.name,
                   .price = *price,
                   .stock = *stock,
                   .min_stock = parse_signed_int(form.min_stock).value_or(0),
                   .active = form.active,
                   .barcode = form.barcode};
    // The last argument says whether the count is still the stored one. A failure returns here
    // with `stored` untouched; a success gives a new form its id, so saving again changes the same
    // category.
    form.id = TRY(save_category(app.db, get_acting_user(app), typed, *stock == form.stored.stock));
    form.stored = std::move(typed); // from here on the form follows the store again
    return {};
}

void save_editor(App& app, CategoryForm& form)
{
    const Result<void> saved = save_form(app, form);
    if (!saved) {
        form.error = display_app_error(saved.error());
        app.status.reset(); // "guardada", of an earlier time
        return;
    }
    form.error.clear();
    report_saved(app, "Categoría guardada.");
}

void delete_edited(App& app, CategoryForm& form)
{
    const Result<bool> deleted = delete_category(app.db, get_acting_user(app), form.id);
    if (!deleted) {
        form.error = display_app_error(deleted.error());
        form.confirm_delete = false;
        return;
    }
    // This destroys what `form` refers to, so only the local result may be read afterwards.
    app.inventory.editor.reset();
    set_status(app, *deleted ? "Categoría borrada."
                             : "La categoría tenía ventas: se desactivó y ya no aparece en Cobrar.");
}

} // namespace

EditorAction draw_category_editor(Ui& ui, CategoryForm& form)
{
    EditorAction action = EditorAction::None;
    wide_card(ui, [&](Ui& card) {
        label(card, form.id == 0 ? "Nueva categoría" : "Editar categoría", {.pt = 22, .semi = true});
        draw_category_fields(card, form);
        error_text(card, form.error);
        if (const Answer answer = save_close_buttons(card); answer != Answer::None)
            action = answer == Answer::Yes ? EditorAction::Save : EditorAction::Close;
        if (form.id == 0)
            return;
        separator(card);
        if (delete_button(card, "Borrar categoría",
                          "¿Borrar esta categoría? Si ya tiene ventas o apartados, solo se desactiva para no "
                          "perder el historial.",
                          form.confirm_delete))
            action = EditorAction::Delete;
    });
    return action;
}

// Has to run after the card is drawn, as Close and Delete destroy the form that the card draws.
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

void follow_stored_category(App& app, CategoryForm& form, std::span<const Category> categories)
{
    // An id that is not in the list leaves the form as typed.
    const auto now = std::ranges::find(categories, form.id, &Category::id);
    if (now == categories.end())
        return;
    follow_row(form.name, form.stored.name, now->name);
    follow_amount(form.price, form.stored.price, now->price);
    follow_stock(app, form, now->stock);
    follow_number(form.min_stock, form.stored.min_stock, now->min_stock);
    follow_row(form.barcode, form.stored.barcode, now->barcode);
    follow_row(form.active, form.stored.active, now->active);
    // Last, because the steps above need the former values to see what changed.
    form.stored = *now;
}

} // namespace tendora
