#include "social/ChatStickerCatalog.h"

#include <algorithm>
#include <charconv>

#include "social/QuickChatManager.h"
#include "social/StickerDatabase.h"

namespace social {
namespace {

constexpr std::string_view kPrefix = "[STICKER]:", kPlaceholder = "[STICKER]:placeholder";
constexpr size_t kMostDigits = 9;

}  // namespace

std::string ChatStickerMessage::Create(int id) { return std::string(kPrefix) + std::to_string(id); }

int ChatStickerMessage::TryParse(std::string_view body) {
  if (!body.starts_with(kPrefix)) return 0;
  std::string_view digits = body.substr(kPrefix.size());
  if (digits.empty() || digits.size() > kMostDigits) return 0;
  if (!std::ranges::all_of(digits, [](char c) { return c >= '0' && c <= '9'; })) return 0;
  int id = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), id);
  return id;
}

bool ChatStickerMessage::IsSticker(std::string_view body) {
  return TryParse(body) > 0 || body == kPlaceholder;
}

platform::Picture ChatStickerCatalog::PictureOf(std::string_view body) {
  if (body == kPlaceholder) return platform::Picture::Load("Icons/Smile");
  return StickerDatabase::PictureOf(ChatStickerMessage::TryParse(body));
}

bool ChatStickerCatalog::CanSend(int id) {
  return StickerDatabase::IsStaticSticker(id) && QuickChatManager::IsPackActive(*StickerDatabase::PackOf(id));
}

bool ChatStickerCatalog::CanSend(std::string_view body) {
  return CanSend(ChatStickerMessage::TryParse(body));
}

}  // namespace social
