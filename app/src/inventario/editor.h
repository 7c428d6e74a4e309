/// The card in which a category is made, changed or deleted.
#pragma once

#include "estado/app.h"
#include "estado/inventario.h"
#include "gui/ui.h"

#include <span>

namespace tendora {

enum class EditorAction { None, Save, Close, Delete };

/// What the user asked for with a button.
EditorAction draw_category_editor(Ui& ui, CategoryForm& form);

/// Does it. The editor closes, or says in red what is missing.
void apply_category_editor(App& app, EditorAction action);

/// Sales and the phones go on while the editor is open.
void follow_stored_category(App& app, CategoryForm& form, std::span<const Category> categories);

} // namespace tendora
