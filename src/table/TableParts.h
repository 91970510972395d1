// What other features bring to the match's screen. They fill it in at the app's start; each may be absent.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/objects/Global.h"
#include "platform/objects/Node.h"

namespace table {

class DoviUIManager;

struct TableParts {
  // Each builds something over the table: chat, voice, dialogs.
  std::vector<std::function<void(Node& screen, DoviUIManager& table)>> overlays;
  std::function<void(const std::string& accountId)> openProfile;
  // Lets the players of a match that is over talk on.
  std::function<void(const std::string& chatRoomId)> setupMatchVoice;
};
inline Global<TableParts> Parts;

}  // namespace table
