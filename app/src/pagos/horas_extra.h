/// Overtime: the form in a person's card, and the list of what was noted.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void open_overtime_form(App& app, Id user_id); ///< for an hour of today

/// Nothing unless the form is open for this person.
void draw_overtime_form(App& app, Ui& ui, const User& person);

void draw_overtime_list(App& app, Ui& ui, std::string_view since);

} // namespace tendora
