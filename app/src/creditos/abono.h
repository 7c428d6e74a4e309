/// What "Abonar" does on a credit account.
#pragma once

#include "db/clientes/clientes.h"
#include "estado/app.h"

namespace tendora {

/// By the method chosen on the screen; `balance` is the one shown there. Prints the receipt and opens the post-sale
/// dialog. A refusal goes to the status line.
void take_credit_payment(App& app, const Customer& customer, Cents balance, Cents amount);

} // namespace tendora
