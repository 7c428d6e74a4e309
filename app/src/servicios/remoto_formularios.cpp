/*
 * Keeps open forms truthful when what they saved is refused, is in doubt or meets a fresh copy.
 * The rows behind the forms are read twice, as they are and as they were before the logged
 * changes, and the differences are kept in FormsBefore. Offering them again sets a form's stored
 * side back, so that the typed text counts as unsaved. Rows have to be looked at while the change
 * log is still filled, and forms are offered again before their ids are moved to those of another
 * store.
 */
#include "servicios/remoto_formularios.h"

#include "db/cambios/numeros.h"
#include "db/cambios/registro.h"
#include "db/inventario/movidas.h"
#include "estado/clientes.h"
#include "estado/config.h"
#include "estado/inventario.h"

#include <algorithm>

namespace tendora {
namespace {

// What the store holds for the open forms. A closed form leaves its member empty in both readings,
// so a difference in customer or category implies that its form is open.
struct FormRows {
    Customer customer;
    Category category;
    std::int64_t pieces_moved = 0;
    SettingTexts settings;
    std::map<Id, std::string> letters;
};

std::map<Id, std::string> read_letters(Db& db)
{
    std::map<Id, std::string> letters;
    for (const Category& category : list_categories(db, true).value_or(std::vector<Category>()))
        letters[category.id] = category.letter;
    return letters;
}

// An empty Category stands for a failed look-up and for an id that is not there, such as the 0 of
// a new one.
Category find_category(Db& db, Id id)
{
    const auto categories = list_categories(db, true).value_or(std::vector<Category>());
    const auto found = std::ranges::find(categories, id, &Category::id);
    return found == categories.end() ? Category{} : *found;
}

FormRows read_form_rows(App& app)
{
    FormRows rows;
    if (const auto& form = app.customers.customer_form)
        rows.customer = get_customer(app.db, form->id).value_or(std::nullopt).value_or(Customer{});
    if (const auto& editor = app.inventory.editor) {
        rows.category = find_category(app.db, editor->id);
        rows.pieces_moved = count_pieces_moved(app.db, editor->id, editor->opened_on).value_or(0);
    }
    if (app.config.form.loaded)
        rows.settings = load_setting_texts(app.db, (app.data_dir / "respaldos").string()).value_or(SettingTexts());
    rows.letters = read_letters(app.db);
    return rows;
}

// Takes the logged changes back inside of a transaction that is not committed, so they and their
// log are in force again on return. If none can be begun, the present rows are returned and no
// difference is found.
FormRows read_rows_before_changes(App& app)
{
    if (const auto rolled_back = Transaction::begin(app.db)) {
        (void)take_back_logged_changes(app.db);
        return read_form_rows(app);
    }
    return read_form_rows(app);
}

} // namespace

FormsBefore look_at_forms_before(App& app, const FormsBefore& in_doubt)
{
    const FormRows now = read_form_rows(app);
    FormRows before = read_rows_before_changes(app);
    // Starts from the earlier doubt. For a form that is in it already the older row stays, because
    // the newer "before" may itself be unconfirmed.
    FormsBefore forms = in_doubt;
    const auto is_of = [](const auto& row, const auto& form) { return row && row->form == form->id; };
    if (now.customer != before.customer && !is_of(forms.customer, app.customers.customer_form))
        forms.customer = {app.customers.customer_form->id, std::move(before.customer)};
    // Goods received are another form's change, and go from this one's stock again.
    if (now.category != before.category && now.pieces_moved == before.pieces_moved &&
        !is_of(forms.category, app.inventory.editor))
        forms.category = {app.inventory.editor->id, std::move(before.category), now.pieces_moved};
    if (!forms.settings && now.settings != before.settings)
        forms.settings = std::move(before.settings);
    // Unlike the forms, this keeps the new letter and not the former one: if category 3 went from
    // "A" to "B", "B" is kept. Categories missing from either reading are passed over.
    for (const auto& [id, letter] : now.letters)
        if (const auto former = before.letters.find(id); former != before.letters.end() && former->second != letter)
            forms.letters[id] = letter;
    return forms;
}

void offer_again(App& app, Db& fresh, const FormsBefore& before)
{
    if (std::optional<CustomerForm>& form = app.customers.customer_form;
        form && before.customer && before.customer->form == form->id)
        form->stored = before.customer->stored;
    if (std::optional<CategoryForm>& editor = app.inventory.editor;
        editor && before.category && before.category->form == editor->id) {
        // The typed text is left alone; against the older stored row it shows as a change that can
        // be saved again.
        editor->stored = before.category->stored;
        editor->pieces_moved = before.category->pieces_moved;
    }
    if (app.config.form.loaded && before.settings)
        app.config.form.stored = *before.settings;
    // If the fresh store still has "A" where "B" was saved, "B" goes back into its field; if it
    // has "B", nothing is to be done. try_emplace spares a letter typed since.
    const auto stored = read_letters(fresh);
    for (const auto& [id, letter] : before.letters)
        if (const auto now = stored.find(id); now != stored.end() && now->second != letter)
            app.config.letters.typed.try_emplace(id, letter);
}

void follow_open_forms(App& app, Db& fresh)
{
    // What was new and is not there is new again.
    const auto otherwise = [](const auto& form) { return form.stored.id == 0 ? 0 : form.id; };
    // A form opened for a new row has stored.id 0 and goes back to id 0 if no row can be followed;
    // one for an existing row keeps its id.
    if (std::optional<CustomerForm>& form = app.customers.customer_form)
        form->id = follow_customer(app.db, fresh, form->id).value_or(otherwise(*form));
    if (std::optional<CategoryForm>& editor = app.inventory.editor)
        editor->id = follow_category(app.db, fresh, editor->id).value_or(otherwise(*editor));
    std::optional<Id>& received = app.inventory.entry_category;
    if (received)
        received = follow_category(app.db, fresh, *received).value_or(*received);
    // An id of 0 names no category, so the choice is emptied.
    if (received == 0)
        received.reset();
}

} // namespace tendora
