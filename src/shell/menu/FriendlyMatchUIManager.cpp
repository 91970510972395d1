#include "shell/menu/FriendlyMatchUIManager.h"

#include "ui_kit/AutoPanelAnimator.h"

namespace shell {

void FriendlyMatchUIManager::JoinFromInvite(const std::string&) {}

void FriendlyMatchUIManager::CreateRoomFromChat(Callback<const std::string&>, Callback<> completed) {
  completed();
}

void FriendlyMatchUIManager::ShowChatActionNotice(std::string_view message) {
  lockedStatusText->SetText(message);
  AutoPanelAnimator::OpenPopup(lockedWarningPanel);
}

void FriendlyMatchUIManager::SyncHandsUI(int hands) {
  for (auto& [count, toggle] : {std::pair{1, toggle1Hands}, {3, toggle3Hands}, {5, toggle5Hands}, {7, toggle7Hands}})
    if (count == hands) toggle->SetOn(true);
}

}  // namespace shell
