/// The toolkit knows no characters above U+FFFF (🔔, 📱). Others stand in for them while they are drawn and edited.
#pragma once

#include <string>
#include <string_view>

namespace tendora {

/// The text as the toolkit can show and edit it. Returns `text` itself when nothing needs changing, else a view of
/// `buffer`.
std::string_view to_stand_ins(std::string_view text, std::string& buffer);
/// The opposite, for a text that was edited.
std::string from_stand_ins(std::string_view text);

/// The character that stands for one above U+FFFF; 0 for any other, which needs none.
char32_t stand_in(char32_t character);

} // namespace tendora
