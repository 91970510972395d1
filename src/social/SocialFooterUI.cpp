#include "social/SocialFooterUI.h"

#include "profile/AccountRecoveryUI.h"
#include "profile/ChatPhoneAccess.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatRoomManager.h"
#include "ui_kit/TabBar.h"

namespace social {

void SocialFooterUI::OnCreate() {
  Instance = *this;
  Listen(globalTab->onTap, [this] { OpenGlobalChat(); });
  Listen(backToChat->onTap, [this] { OpenGlobalChat(); });
  Listen(friendsTab->onTap, [this] { OpenFriends(); });
  Listen(openVoice->onTap, [this] { OpenVoice(); });
  Listen(registerPhoneButton->onTap, [] {
    if (auto& phone = profile::AccountRecoveryUI::Instance) phone->OpenRegistration();
  });
  SelectPage(false, false);
}

void SocialFooterUI::OnStart() {
  if (ChatRoomManager::Instance) globalChat->Show(ChatRoomManager::Instance->globalRoomId);
}

// --- Pages

bool SocialFooterUI::IsInFront() {
  return !TabBar::Current || TabBar::Current->CurrentTab() == TabBar::kSocial;
}

void SocialFooterUI::Reveal() {
  if (!IsInFront()) TabBar::Current->OpenTab(TabBar::kSocial);
}

void SocialFooterUI::OpenGlobalChat() {
  Reveal();
  SelectPage(false, false);
}

void SocialFooterUI::OpenFriends() {
  Reveal();
  SelectPage(true, false);
}

void SocialFooterUI::OpenVoice() {
  Reveal();
  SelectPage(false, true);
  voiceLobby->OpenMenu();
}

void SocialFooterUI::SelectPage(bool friends, bool voice) {
  if (!voice && voicePage->IsActive()) voiceLobby->CloseMenu();
  globalPage->SetActive(!friends && !voice);
  friendsPage->SetActive(friends);
  voicePage->SetActive(voice);
  bar->SetActive(!voice);
  globalTabShade->SetActive(friends);
  friendsTabShade->SetActive(!friends);
}

// --- The global room is wanted while its page is seen

void SocialFooterUI::OnFrame() {
  UpdatePhoneGate();
  auto& chats = ChatRoomUI::Instance;
  bool isSeen = globalPage->IsVisible() && IsInFront() && !(chats && chats->IsAnyOpen());
  if (isSeen && ChatRoomManager::Instance) ChatRoomManager::Instance->JoinGlobalChat();
}

void SocialFooterUI::UpdatePhoneGate() {
  bool isMissing = profile::ChatPhoneAccess::RequiresPhoneRegistration();
  phoneValidationPanel->SetActive(isMissing);
  globalChat->node.SetActive(!isMissing);
}

}  // namespace social
