/// Putting a backup in place of the shop's data.
#pragma once

#include "estado/app.h"

namespace tendora {

/// Checks the file, says what it holds, and asks for the administrator's PIN.
void open_restore_dialog(App& app, const std::filesystem::path& file, std::string name);

/// Another window on this data folder, or its phones' part, may have restored a backup. Then this window begins
/// with that data too, and the session is the caller's to end. Call it once a picture.
bool begin_anew_if_restored_elsewhere(App& app);

/// From the PIN until the user has read how it ended. Meanwhile the frame draws `draw_restore_window` and nothing
/// else: whatever was written now would be lost.
bool is_restoring(const App& app);
void draw_restore_window(App& app, Ui& ui);

} // namespace tendora
