/// The table of categories.
#pragma once

#include "estado/app.h"
#include "estado/inventario.h"
#include "gui/ui.h"

#include <span>
#include <string>
#include <vector>

namespace tendora {

struct CatalogueRow {
    std::string key;             ///< that picks it at the till
    std::int64_t key_place = -1; ///< counted from 1; inactive categories have none
    const Category* category = nullptr;
};

/// In the categories' order. Inactive ones never move the keys of the others.
std::vector<CatalogueRow> list_catalogue_rows(std::span<const Category> categories, bool show_inactive);

void sort_catalogue_rows(std::vector<CatalogueRow>& rows, const SortState& state);

/// Takes a good half of what is left of the region. A click on a row opens its category in the editor.
void draw_catalogue_card(App& app, Ui& ui, std::span<const Category> categories);

} // namespace tendora
