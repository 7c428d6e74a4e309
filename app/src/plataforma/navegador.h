/// The desktop's web browser.
#pragma once

#include <functional>
#include <string>

namespace tendora {

/// Does not wait, and does not learn whether the page was shown. The address is one argument of `xdg-open`.
void open_in_browser(const std::string& address);

/// Gets the addresses instead, until the next call with nothing.
void set_browser_for_tests(std::function<void(const std::string&)> stand_in);

} // namespace tendora
