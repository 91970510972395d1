// Stickers in chats: messages with the body "[STICKER]:" and a sticker's id.
#pragma once

#include <string>
#include <string_view>

#include "platform/draw/Picture.h"

namespace social {

namespace ChatStickerMessage {

std::string Create(int id);
int TryParse(std::string_view body);  // the sticker's id, 0 for other texts; it may be unknown
bool IsSticker(std::string_view body);

}  // namespace ChatStickerMessage

namespace ChatStickerCatalog {

// None for texts and unknown stickers.
platform::Picture PictureOf(std::string_view body);
bool CanSend(int id);  // whether it is known and the player may use its pack
bool CanSend(std::string_view body);

}  // namespace ChatStickerCatalog
}  // namespace social
