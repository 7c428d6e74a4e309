/// What the screens remember stands for rows of the store. When other data takes the store's place, none of it
/// does.
#pragma once

namespace tendora {

struct App;

/// Every screen as if the program had just begun: no form, choice or work under way outlives it.
void make_screens_anew(App& app);

} // namespace tendora
