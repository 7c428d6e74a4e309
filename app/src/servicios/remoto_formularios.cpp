#include "servicios/remoto_formularios.h"

#include "db/cambios/numeros.h"
#include "estado/clientes.h"
#include "estado/config.h"
#include "estado/inventario.h"

namespace tendora {
namespace {

std::map<Id, std::string> read_letters(Db& db)
{
    std::map<Id, std::string> letters;
    for (const Category& category : list_categories(db, true).value_or(std::vector<Category>()))
        letters[category.id] = category.letter;
    return letters;
}

} // namespace

void offer_again(App& app, Db& fresh, const FormsBefore& before)
{
    if (std::optional<CustomerForm>& form = app.customers.customer_form;
        form && before.customers.contains(form->id))
        form->stored = before.customers.at(form->id);
    if (std::optional<CategoryForm>& editor = app.inventory.editor;
        editor && before.categories.contains(editor->id)) {
        const CategoryForm& former = before.categories.at(editor->id);
        editor->stored = former.stored;
        editor->pieces_moved = former.pieces_moved;
    }
    if (app.config.form.loaded && before.settings)
        app.config.form.stored = *before.settings;
    const auto stored = read_letters(fresh);
    for (const auto& [id, letter] : before.letters)
        if (const auto now = stored.find(id); now != stored.end() && now->second != letter)
            app.config.letters.typed.try_emplace(id, letter);
}

void follow_open_forms(App& app, Db& fresh)
{
    // What was new and is not there is new again.
    const auto otherwise = [](const auto& form) { return form.stored.id == 0 ? 0 : form.id; };
    if (std::optional<CustomerForm>& form = app.customers.customer_form)
        form->id = follow_customer(app.db, fresh, form->id).value_or(otherwise(*form));
    if (std::optional<CategoryForm>& editor = app.inventory.editor)
        editor->id = follow_category(app.db, fresh, editor->id).value_or(otherwise(*editor));
    std::optional<Id>& received = app.inventory.entry_category;
    if (received)
        received = follow_category(app.db, fresh, *received).value_or(*received);
    if (received == 0)
        received.reset();
}

} // namespace tendora
