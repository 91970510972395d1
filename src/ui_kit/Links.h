// Web pages and pictures that servers and texts name.
#pragma once

#include <string_view>

#include "platform/draw/Picture.h"
#include "platform/objects/Callback.h"

namespace ui_kit {

// Opens a link in the browser; "t.me/name" and "https://t.me/name/" open in the messenger's app. An empty
// link does nothing.
void OpenUrl(std::string_view url);

// Calls back with none where the download fails or is no picture.
void DownloadPicture(const std::string& url, Callback<const Picture&> completed);

}  // namespace ui_kit
