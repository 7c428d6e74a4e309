/// What the inventory screen remembers.
#pragma once

#include "comun/dinero.h"
#include "comun/fechas.h"
#include "db/inventario/inventario.h"
#include "widgets/tabla.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct CategoryForm {
    Id id = 0; ///< 0: a new category
    std::string name;
    std::string price;
    std::string stock = "0";
    std::string min_stock = "0";
    std::string barcode;
    bool active = true;
    Category stored; ///< as last read; an untouched stock stays what it is when the form is saved
    std::string opened_on = today_text();
    std::optional<std::int64_t> pieces_moved; ///< since then, as last read; only while another stock is typed
    bool confirm_delete = false;
    bool just_opened = true; ///< its first line is brought into sight; a new category begins with its name
    std::string error;

    static constexpr std::string_view new_one = "la nueva categoría";

    bool has_unsaved() const
    {
        return name != stored.name || parse_optional_money(price) != stored.price ||
               parse_signed_int(stock) != stored.stock ||
               parse_signed_int(min_stock).value_or(0) != stored.min_stock || barcode != stored.barcode ||
               active != stored.active;
    }
};

struct InventoryState {
    SortState table_sort;
    bool show_inactive = false;
    std::optional<CategoryForm> editor;

    // Goods received
    std::optional<Id> entry_category;
    std::string entry_pieces;
    std::string entry_cost;
    std::string entry_lot;
    std::string entry_note;
    std::string entry_error;

    /// The category and the lot stay: a bale mostly holds more than one kind of clothes.
    void clear_goods()
    {
        for (std::string* text : {&entry_pieces, &entry_cost, &entry_note, &entry_error})
            text->clear();
    }

    void clear_at_logout() {} // it all waits for whoever comes next
};

} // namespace tendora
