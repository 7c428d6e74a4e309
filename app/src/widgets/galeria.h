/// One page that shows every widget in every state: to look at when the kit changes, and to measure.
#pragma once

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "gui/ui.h"
#include "widgets/calculadora.h"
#include "widgets/tabla.h"

#include <optional>
#include <string>

namespace tendora {

// What the page keeps from one drawing to the next. The starting values decide which states are
// seen at first, so a filled and an empty value often stand side by side.
struct Gallery {
    std::string name = "Begoña Ibáñez Núñez";
    std::string notes = "Prefiere tallas M.\nAvisar por teléfono.";
    std::string phone = "8112345678";
    std::string price = "1,250.50";
    std::string pieces = "12";
    std::string pin = "4821";
    // Shared by the field "Fondo" and the instalment form.
    std::string empty;
    std::optional<Date> date = Date{2026, 12, 26};
    std::optional<Date> no_date;
    Date month{2026, 12, 1};
    int category = 1;
    int no_category = -1;
    int filter = 0;
    int role = 1;
    std::string payment = PaymentMethod::card;
    std::string money_source;
    bool prints = true;
    bool opens_drawer = false;
    // Column 2 is the price in the sample table.
    SortState sort{.column = 2, .descending = true};
    Calculator calculator{.display = "1250.5", .accumulator = 3, .pending = '*'};
    std::string search;
    // The stock of "Árbol", by which the table finds the chosen row.
    std::int64_t chosen_stock = 12;
    bool asking = true;
    std::int64_t quantity = 2;
    int clicks = 0;
};

void draw_gallery(Ui& ui, Gallery& state);

} // namespace tendora
