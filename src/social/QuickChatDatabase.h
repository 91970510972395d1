// What can be said at the table with one tap. Phrases and stickers share one space of ids: a match sends
// nothing else, and every device turns the id back into what it stands for.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace social {

// Free, or open to those who have bought a month of it and to everybody with the golden pass.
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
const ChatPack* PackOf(int messageId);      // none where the id is no phrase
std::string GetMessageText(int messageId);  // "..." then

}  // namespace QuickChatDatabase
}  // namespace social
