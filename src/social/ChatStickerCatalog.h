// Stickers in chats: a message whose body names one.
#pragma once

#include <string>
#include <string_view>

#include "platform/draw/Picture.h"

namespace social {

namespace ChatStickerMessage {

std::string Create(int id);
int TryParse(std::string_view body);  // 0 unless the body names a sticker, known or not
bool IsSticker(std::string_view body);

}  // namespace ChatStickerMessage

namespace ChatStickerCatalog {

// None where the body names no known sticker; an empty one where it names none at all.
platform::Picture PictureOf(std::string_view body);
bool CanSend(int id);  // known, and its pack is open to the player
bool CanSend(std::string_view body);

}  // namespace ChatStickerCatalog
}  // namespace social
