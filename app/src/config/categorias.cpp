/*
 * Lets the shop give its categories letters and add new categories. The table shows the stored
 * letters with unsaved edits laid over them, and the edits are kept by category id in
 * app.config.letters until they are saved together. The card beside it creates a category from
 * fields of its own. Each side keeps its own error, so a failure in one doesn't show up in the
 * other.
 */
#include "config/categorias.h"

#include "db/inventario/inventario.h"
#include "db/inventario/letras.h"
#include "estado/config.h"
#include "servicios/lectura.h"
#include "servicios/remoto.h"
#include "servicios/sesion.h"
#include "widgets/ajustes.h"
#include "widgets/campos.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"
#include "widgets/lista.h"
#include "widgets/tabla.h"

namespace tendora {
namespace {

using Letters = std::vector<std::pair<Id, std::string>>;

/// A deactivated category is listed as long as it holds a letter, so that the letter can be freed.
Result<std::vector<Category>> list_lettered_categories(Db& db)
{
    // Fetches the deactivated ones as well and then drops those without a letter. An active
    // category stays even if it has none, since it may still get one.
    std::vector<Category> categories = TRY(list_categories(db, true));
    std::erase_if(categories, [](const Category& one) { return !one.active && one.letter.empty(); });
    return categories;
}

// An edit wins over the stored letter even when it is empty. That is how a letter is freed: an
// emptied field must not fall back to the old one.
std::string shown_letter(const LettersForm& form, const Category& category)
{
    const auto typed = form.typed.find(category.id);
    return typed == form.typed.end() ? category.letter : typed->second;
}

// Passes the letters of all listed categories in one call, changed or not. If that fails the edits
// are kept, so the user can correct them without typing them again.
void save_letters(App& app, std::span<const Category> categories)
{
    LettersForm& form = app.config.letters;
    Letters letters;
    for (const Category& category : categories)
        letters.emplace_back(category.id, shown_letter(form, category));
    const Result<void> saved = set_category_letters(app.db, get_acting_user(app), letters);
    form.error = saved ? "" : display_app_error(saved.error());
    if (!saved)
        return;
    // From here on the fields show the stored letters again. Edits left behind would hide later
    // changes in the store and keep the note about unsaved changes on screen.
    form.typed.clear();
    report_saved(app, "Letras guardadas.");
}

// Stores a category from the fields of the card. An unreadable price or a failed save returns
// before the fields are cleared, so the input is still there to be corrected.
Result<void> create_category(App& app, LettersForm& form)
{
    const std::optional<Cents> price = parse_money(form.new_price);
    if (!price)
        return invalid("Escribe el precio.");
    const Category category{.name = form.new_name, .price = *price};
    TRY(save_lettered_category(app.db, get_acting_user(app), category, form.new_letter));
    form.new_name.clear();
    form.new_price.clear();
    form.new_letter.clear();
    set_status(app, "Categoría guardada.");
    return {};
}

Response letter_field(Ui& ui, std::string& letter, std::string_view name)
{
    // Only one character fits, so the old letter is selected on entry and typing replaces it.
    return text_field(ui, letter, {.width = 56, .pt = 20, .max_length = 1, .select_all = true, .name = name});
}

void draw_letter_row(Ui& row, LettersForm& form, const Category& category)
{
    label(row, category.active ? category.name : category.name + " (desactivada)",
          {.color = category.active ? color::dark : color::muted});
    label(row, format_money(category.price), {.semi = true});
    // The key ties the field to the category and not to its place in the table, so it keeps its
    // identity when rows are added or drop out.
    row.row({.key = static_cast<std::uint64_t>(category.id)}, [&](Ui& cell) {
        // The field works on a copy, and only a change is recorded. Rows nobody touched therefore
        // keep following the store.
        if (std::string letter = shown_letter(form, category); letter_field(cell, letter, category.name).changed)
            form.typed[category.id] = letter;
    });
}

void draw_letters(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{
        {"Categoría", TableColumn::stretch}, {"Precio", TableColumn::amount}, {"Letra", TableColumn::amount}};
    LettersForm& form = app.config.letters;
    const std::vector<Category>& categories = look_up(app, list_lettered_categories);
    bottom_bar(ui, [&](Ui& row) {
        // Saving happens before the messages are chosen, so its outcome shows in the same drawing.
        // An error takes precedence over the note about unsaved changes.
        if (action_button(row, "Guardar letras", look::primary, 170, 44, !categories.empty()).clicked)
            save_letters(app, categories);
        if (!form.error.empty())
            label_wrapped(row, form.error, {.semi = true, .color = color::red});
        else if (!form.typed.empty())
            label(row, "Hay cambios sin guardar.", {.color = color::caution});
    });
    table_card(
        ui, {.columns = columns, .rows = categories.size(), .empty = "No hay categorías todavía.", .roomy = true},
        [&](Ui& row, std::size_t i) { draw_letter_row(row, form, categories[i]); });
}

void draw_new_category(App& app, Ui& ui)
{
    LettersForm& form = app.config.letters;
    wide_card(ui, "Nueva categoría", [&](Ui& card) {
        // Remembered while the fields are drawn, so that the focus can go back to the name after a
        // category is created and the next one can be typed at once.
        WidgetId first_field = 0;
        form_row(card, "Nombre", [&](Ui& cell) {
            first_field = text_field(cell, form.new_name, {.width = 0, .name = "Nombre"}).id;
        });
        form_row(card, "Precio",
                 [&](Ui& cell) { money_field(cell, form.new_price, {.width = 140, .name = "Precio"}); });
        form_row(card, "Letra", {.note = "opcional"},
                 [&](Ui& cell) { letter_field(cell, form.new_letter, "Letra"); });
        error_text(card, form.new_error);
        // Without a click the last error is left alone, so it stays readable until the next
        // attempt.
        if (!action_button(card, "Crear categoría", look::primary, 180).clicked)
            return;
        const Result<void> created = create_category(app, form);
        form.new_error = created ? "" : display_app_error(created.error());
        if (created)
            card.context.request_focus(first_field);
    });
    wide_card(ui, [](Ui& card) {
        label_wrapped(card,
                      "En Cobrar, la letra va junto al precio y dice de qué categoría es la pieza: 150b. "
                      "La x no se puede usar, porque es para cantidades.",
                      {.pt = 15, .color = color::muted});
    });
}

} // namespace

void draw_categories_tab(App& app, Ui& ui)
{
    list_and_detail(
        ui, {.width = 700}, [&](Ui& list) { draw_letters(app, list); },
        [&](Ui& side) { draw_new_category(app, side); });
}

} // namespace tendora
