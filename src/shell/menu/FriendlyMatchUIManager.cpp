#include "shell/menu/FriendlyMatchUIManager.h"

namespace shell {

void FriendlyMatchUIManager::SyncHandsUI(int hands) {
  for (auto& [count, toggle] : {std::pair{1, toggle1Hands}, {3, toggle3Hands}, {5, toggle5Hands}, {7, toggle7Hands}})
    if (count == hands) toggle->SetOn(true);
}

}  // namespace shell
