// Web pages and pictures that servers and texts name.
#pragma once

#include <string_view>

#include "platform/draw/Picture.h"
#include "platform/objects/Callback.h"

namespace ui_kit {

// A public name of the messenger opens in its app, however it is written: "t.me/name", "https://t.me/name/".
// Every other link is opened as it is; an empty one does nothing.
void OpenUrl(std::string_view url);

// None where it doesn't arrive, or is no picture.
void DownloadPicture(const std::string& url, Callback<const Picture&> completed);

}  // namespace ui_kit
