/// What the screen "Pagos" remembers.
#pragma once

namespace tendora {

struct PaymentsState {};

} // namespace tendora
