#include "social/FriendsPanelUI.h"

#include <map>

#include "economy/ProgressManager.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Global.h"
#include "platform/text/TextBlock.h"
#include "profile/ProfilePanelUI.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatRoomManager.h"
#include "social/ChatRoomUI.h"
#include "social/SocialFooterUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Doors.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"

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
  if (removeButton) Listen(removeButton->onTap, [this] { Remove(); });
  if (inviteButton) Listen(inviteButton->onTap, [this] { Invite(); });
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

void FriendItemUI::Setup(const Friends::Friend& newFriend) {
  ShowPlayer(newFriend.Info);
  onlineIndicator->SetActive(newFriend.Info.IsOnline);
  if (removeButton) removeButton->SetInteractable(true);
  if (inviteButton) ShowInvitation();
  auto& manager = ChatRoomManager::Instance;
  unreadDotIndicator->SetActive(manager && manager->UnreadSenders.contains(accountId));
}

// --- Inviting into the friendly room that the player is in

namespace {

enum class Invitation { None, OnItsWay, Sent };
struct Invited {
  std::string code;
  std::map<std::string, Invitation> players;
};
Global<Invited> invited;

std::string RoomCode() {
  auto* rooms = Scenes::Find<FriendlyRooms>();
  return rooms ? rooms->RoomCode() : "";
}

}  // namespace

void FriendItemUI::Invite() {
  std::string code = RoomCode();
  Ref<ChatRoomManager> manager = ChatRoomManager::Instance;
  if (code.empty() || !manager) return;
  if (invited->code != code) *invited = {code, {}};
  invited->players[accountId] = Invitation::OnItsWay;
  ShowInvitation();
  manager->Post(ChatRoomManager::PrivateRoomId(QuarnServer::AccountId(), accountId),
                std::string(ChatMessageUI::kInvite) + code,
                Bind(invited, [self = Ref(this), code, id = accountId](bool ok) {
                  if (invited->code == code) invited->players[id] = ok ? Invitation::Sent : Invitation::None;
                  if (self) self->ShowInvitation();
                }));
}

void FriendItemUI::ShowInvitation() {
  auto player = invited->players.find(accountId);
  bool isAsked = invited->code == RoomCode() && player != invited->players.end();
  Invitation state = isAsked ? player->second : Invitation::None;
  TextOf(*inviteButton)
      .SetText(state == Invitation::Sent       ? "دعوت شد"
               : state == Invitation::OnItsWay ? "می‌رود…"
                                               : "دعوت");
  SetAvailable(*inviteButton, state == Invitation::None);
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

// --- Who waits for an answer

void PeopleWaiting::OnCreate() {
  auto count = [this](auto&...) { Count(); };
  if (Ref<ChatRoomManager> manager = ChatRoomManager::Instance) {
    Listen(manager->OnUnreadPrivateMessage, count);
    Listen(manager->OnRead, count);
  }
  for (auto* change : {&Friends::OnAddFriend(), &Friends::OnRemoveFriend(), &Friends::OnFriendRequest()})
    Listen(*change, count);
  Listen(FriendsButtonUI::OnForceUpdateBadges(), count);
  Listen(QuarnServer::OnLoginToServer(), count);
}

void PeopleWaiting::Count() {
  auto& manager = ChatRoomManager::Instance;
  ShowCount(*badge, (manager ? manager->UnreadFriends() : 0) + Friends::InBoxFriendRequestCount());
}

void FriendNews::OnCreate() {
  for (auto* change : {&Friends::OnAddFriend(), &Friends::OnRemoveFriend()})
    Listen(*change, [this](const Friends::Friend&) { Compare(); });
}

void FriendNews::Compare() {
  std::string key = "Friends_Known." + QuarnServer::AccountId(), all = ",", names;
  std::string known = Preferences::GetText(key);
  for (const Friends::Friend& member : Friends::Members()) {
    const std::string& id = member.Info.AccountId;
    all += id + ",";
    if (!known.empty() && known.find("," + id + ",") == known.npos)
      names += (names.empty() ? "" : "، ") + IsolateName(member.Info.Nickname);
  }
  if (all != known) Preferences::SetText(key, all);
  if (names.empty()) return;
  toast->node.Parent()->BringToFront();
  ShowToast(*toast, "حالا با " + names + " دوست هستید", 4);
}

// --- The ways there

Event<>& FriendsButtonUI::OnForceUpdateBadges() { return profile::ProfilePanelUI::OnRequestAnswered(); }

void FriendsButtonUI::OnFriendsButtonClicked(bool isInviteMode) {
  if (!isInviteMode) {
    if (auto& social = SocialFooterUI::Instance) social->OpenFriends();
    return;
  }
  AutoPanelAnimator::OpenPopup(FriendsButtonUI::Popup);
}

}  // namespace social
