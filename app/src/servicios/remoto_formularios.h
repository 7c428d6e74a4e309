/// The forms that stay open on a second computer while what they have saved is on its way to the till. A change
/// that is not stored there is offered again as it was typed: taking it back on the copy is nobody else's doing.
#pragma once

#include "estado/app.h"
#include "estado/remoto.h"

namespace tendora {

/// As of before the logged changes, which stay; for a form that was in doubt already, as of before that.
FormsBefore look_at_forms_before(App& app, const FormsBefore& in_doubt = {});

/// From then on, what was typed differs from the store again, unless the fresh copy holds it.
void offer_again(App& app, Db& fresh, const FormsBefore& before);

/// A form must not turn into that of whoever has its id in the fresh copy.
void follow_open_forms(App& app, Db& fresh);

} // namespace tendora
