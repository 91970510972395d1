#include "social/SocialFooterUI.h"

#include "profile/AccountRecoveryUI.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Friends.h"
#include "shell/menu/FooterMenu.h"
#include "social/ChatPhoneAccess.h"
#include "social/ChatRoomManager.h"

namespace social {

using shell::FooterMenu;

void SocialFooterUI::OnCreate() {
  Instance = *this;
  Listen(globalTab->onTap, [this] { OpenGlobalChat(); });
  Listen(backToChat->onTap, [this] { OpenGlobalChat(); });
  Listen(friendsTab->onTap, [this] { OpenFriends(); });
  Listen(openVoice->onTap, [this] { OpenVoice(); });
  Listen(registerPhoneButton->onTap, [] {
    if (auto& phone = profile::AccountRecoveryUI::Instance) phone->OpenRegistration();
  });
  Listen(Friends::OnFriendRequest(), [this](auto&) { UpdateBadge(); });
  Listen(FriendsButtonUI::OnForceUpdateBadges(), [this] { UpdateBadge(); });
  SelectPage(false, false);
}

void SocialFooterUI::OnStart() {
  if (ChatRoomManager::Instance) globalChat->Show(ChatRoomManager::Instance->globalRoomId);
}

void SocialFooterUI::UpdateBadge() { ShowCount(*requestsCount, Friends::InBoxFriendRequestCount()); }

// --- Pages

void SocialFooterUI::Reveal() {
  auto& footer = FooterMenu::Instance;
  if (footer && footer->CurrentTab() != FooterMenu::kSocial) footer->OpenTab(FooterMenu::kSocial);
}

void SocialFooterUI::OpenGlobalChat() {
  Reveal();
  SelectPage(false, false);
}

void SocialFooterUI::OpenFriends() {
  Reveal();
  FriendsButtonUI::IsInviteModeActive() = false;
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
  auto& footer = FooterMenu::Instance;
  auto& chats = ChatRoomUI::Instance;
  bool isSeen = globalPage->IsVisible() && (!footer || footer->CurrentTab() == FooterMenu::kSocial) &&
                !(chats && chats->IsAnyOpen());
  if (isSeen && ChatRoomManager::Instance) ChatRoomManager::Instance->JoinGlobalChat();
}

void SocialFooterUI::UpdatePhoneGate() {
  bool isMissing = ChatPhoneAccess::RequiresPhoneRegistration();
  phoneValidationPanel->SetActive(isMissing);
  globalChat->node.SetActive(!isMissing);
}

}  // namespace social
