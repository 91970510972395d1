// What other features bring to the match's screen. They fill it in at the app's start; each may be absent.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/objects/Global.h"
#include "social/ChatBubbleUI.h"

namespace table {

class DoviUIManager;

struct TableParts {
  // Each builds something over the table: chat, voice, dialogs.
  std::vector<std::function<void(Node& screen, DoviUIManager& table)>> overlays;
  // What a player says with one tap: a phrase or a sticker.
  std::function<void(social::ChatBubbleUI& bubble, int messageId)> showQuickChat;
  std::function<void(const std::string& accountId)> openProfile;
  // Lets the players of a match that is over talk on.
  std::function<void(const std::string& chatRoomId)> setupMatchVoice;
};
inline Global<TableParts> Parts;

}  // namespace table
