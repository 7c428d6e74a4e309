/// The desktop's web browser.
#pragma once

#include "comun/tarea.h"

#include <functional>
#include <string>

namespace tendora {

/// Does not wait: the task tells, within seconds, whether a browser took the address, which is one argument of
/// `xdg-open`. `wake` is called then.
Task<bool> open_in_browser(const std::string& address, std::function<void()> wake = {});

/// Gets the addresses instead, until the next call with nothing, and says whether it takes them.
void set_browser_for_tests(std::function<bool(const std::string&)> stand_in);

} // namespace tendora
