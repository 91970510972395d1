// Links to web pages that servers and texts name.
#pragma once

#include <string_view>

namespace ui_kit {

// A public name of the messenger opens in its app, however it is written: "t.me/name", "https://t.me/name/".
// Every other link is opened as it is; an empty one does nothing.
void OpenUrl(std::string_view url);

}  // namespace ui_kit
