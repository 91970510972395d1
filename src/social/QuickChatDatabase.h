// The phrases for the table. Phrases and stickers share one range of ids: a match sends only the id, and each
// device looks up the phrase or picture.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace social {

// Premium packs can be used with the golden pass, or for a month after buying them.
struct QuickChatPack {
  std::string packId, packName;
  bool isPremium = false;
  int costCoins = 0, costCash = 0;
};

struct ChatMessage {
  int id = 0;
  std::string text;
};
struct ChatPack : QuickChatPack {
  std::vector<ChatMessage> messages;
};

namespace QuickChatDatabase {

const std::vector<ChatPack>& packs();
const ChatPack* PackOf(int messageId);      // none if the id is no phrase
std::string GetMessageText(int messageId);  // "..." if the id is no phrase

}  // namespace QuickChatDatabase
}  // namespace social
