/// What the buttons of the open profile do.
#pragma once

#include "estado/app.h"
#include "estado/clientes.h"

namespace tendora {

/// Takes over what a merge or somebody else has changed, except where something was typed.
void follow_stored_customer(CustomerForm& form, const Customer& stored);

/// A refusal goes into the form.
void save_profile(App& app);

// A refusal goes to the status line.
void delete_profile(App& app);
void merge_into_profile(App& app, const CustomerName& other);
void correct_wallet(App& app, Cents amount);

} // namespace tendora
