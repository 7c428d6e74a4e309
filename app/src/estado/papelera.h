/// What the screen "Papelera" remembers.
#pragma once

namespace tendora {

struct TrashState {};

} // namespace tendora
