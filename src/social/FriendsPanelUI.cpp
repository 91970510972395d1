#include "social/FriendsPanelUI.h"

#include "economy/ProgressManager.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "profile/ProfilePanelUI.h"
#include "social/ChatRoomManager.h"
#include "social/ChatRoomUI.h"
#include "social/SocialFooterUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Doors.h"
#include "ui_kit/Players.h"

namespace social {

void PlayerItemUI::ShowPlayer(const QuarnServer::AccountInfo& info) {
  accountId = info.AccountId;
  nameText->SetText(info.Nickname);
  avatarImage->SetPicture(AvatarOf(info.Avatar));
  levelText->SetText(
      std::to_string(economy::ProgressManager::GetLevelFromTotalXP(info.Avatar["Stats"]["XP"].asInt())));
  openProfileButton->SetTap(Bind(this, [this] { profile::OpenProfile(accountId); }));
}

// --- A friend

void FriendItemUI::OnCreate() {
  Listen(removeButton->onTap, [this] { Remove(); });
  Listen(inviteButton->onTap, [this] { Invite(); });
  Listen(chatButton->onTap, [this] {
    if (auto& chat = ChatRoomUI::Instance)
      chat->OpenPrivateChat(accountId, nameText->Text(), avatarImage->Shown());
  });
  if (Ref<ChatRoomManager> manager = ChatRoomManager::Instance) {
    Listen(manager->OnUnreadPrivateMessage, [this](const std::string& sender) {
      if (sender == accountId) unreadDotIndicator->SetActive(true);
    });
    Listen(manager->OnRead, [this](const std::string& sender) {
      if (sender == accountId) unreadDotIndicator->SetActive(false);
    });
  }
}

void FriendItemUI::OnEnable() { inviteButton->node.SetActive(FriendsButtonUI::IsInviteModeActive()); }

void FriendItemUI::Setup(const Friends::Friend& newFriend) {
  ShowPlayer(newFriend.Info);
  onlineIndicator->SetActive(newFriend.Info.IsOnline);
  removeButton->SetInteractable(true);
  auto& manager = ChatRoomManager::Instance;
  unreadDotIndicator->SetActive(manager && manager->UnreadSenders.contains(accountId));
}

void FriendItemUI::Invite() {
  auto* rooms = Scenes::Find<FriendlyRooms>();
  std::string code = rooms ? rooms->RoomCode() : "";
  auto& chat = ChatRoomUI::Instance;
  if (code.empty() || !chat) return;
  chat->OpenPrivateChatWithInvite(accountId, nameText->Text(), avatarImage->Shown(), code);
}

// By the time the server answers, the row may show somebody else.
void FriendItemUI::Remove() {
  removeButton->SetInteractable(false);
  Friends::RemoveFriend(accountId, Bind(this, [this, id = accountId](const Friends::Result& result) {
                          if (result.status == Friends::Result::Status::Successful)
                            node.GetInParents<FriendsTabUI>()->Removed(id);
                          else if (id == accountId)
                            removeButton->SetInteractable(true);
                        }));
}

// --- All of them

void FriendsTabUI::OnCreate() {
  friendsList->SetSource(*this);
  auto refresh = [this](auto&) {
    if (node.IsVisible()) RefreshFriendsList();
  };
  Listen(Friends::OnAddFriend(), refresh);
  Listen(Friends::OnRemoveFriend(), refresh);
  Listen(Friends::OnUpdateFriend(), refresh);
}

void FriendsTabUI::Show(std::vector<Friends::Friend> newFriends) {
  friends = std::move(newFriends);
  emptyMessageText->SetText("هنوز دوستی ندارید");
  emptyMessageText->node.SetActive(friends.empty());
  friendsList->Reload();
}

void FriendsTabUI::Removed(const std::string& accountId) {
  std::vector<Friends::Friend> left = friends;
  std::erase_if(left, [&](auto& other) { return other.Info.AccountId == accountId; });
  Show(std::move(left));
}

// --- The panel

void FriendsPanelUI::OnCreate() {
  Listen(friendsTabBtn->onTap, [this] { SwitchTab(0); });
  Listen(requestsTabBtn->onTap, [this] { SwitchTab(1); });
  Listen(searchTabBtn->onTap, [this] { SwitchTab(2); });
  Listen(Friends::OnFriendRequest(), [this](auto&) { UpdateBadge(); });
  Listen(FriendsButtonUI::OnForceUpdateBadges(), [this] { UpdateBadge(); });
}

void FriendsPanelUI::OnEnable() {
  SwitchTab(0);
  UpdateBadge();
}

void FriendsPanelUI::SwitchTab(int index) {
  Ref<Node> tabs[] = {friendsTab, requestsTab, searchTab};
  Ref<Button> buttons[] = {friendsTabBtn, requestsTabBtn, searchTabBtn};
  for (int i = 0; i < 3; ++i) {
    tabs[i]->SetActive(i == index);
    buttons[i]->node.SetActive(i != index);
  }
}

void FriendsPanelUI::UpdateBadge() { ShowCount(*requestsBadgeText, Friends::InBoxFriendRequestCount()); }

void ShowCount(Label& badge, int count) {
  badge.SetText(count < 100 ? std::to_string(count) : "99+");
  badge.node.SetActive(count > 0);
}

// --- The ways there

namespace {

struct Ways {
  bool isInviting = false;
};
Global<Ways> ways;

}  // namespace

bool& FriendsButtonUI::IsInviteModeActive() { return ways->isInviting; }
Event<>& FriendsButtonUI::OnForceUpdateBadges() { return profile::ProfilePanelUI::OnRequestAnswered(); }

void FriendsButtonUI::OnFriendsButtonClicked(bool isInviteMode) {
  if (!isInviteMode) {
    if (auto& social = SocialFooterUI::Instance) social->OpenFriends();
    return;
  }
  ways->isInviting = true;
  AutoPanelAnimator::OpenPopup(FriendsButtonUI::Popup);
}

}  // namespace social
