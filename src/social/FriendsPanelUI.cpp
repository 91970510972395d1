#include "social/FriendsPanelUI.h"

#include "economy/ProgressManager.h"
#include "profile/Friendship.h"
#include "profile/ProfilePanelUI.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Lobby.h"
#include "social/ChatRoomManager.h"
#include "social/ChatRoomUI.h"
#include "social/SocialFooterUI.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Doors.h"
#include "ui_kit/Players.h"

namespace social {

void PlayerItemUI::OnCreate() {
  Listen(openProfileButton->onTap, [this] { profile::OpenProfile(accountId); });
  Follow(*this, News::People, [this] { ShowPlayer(); });
}

void PlayerItemUI::SetPlayer(const QuarnServer::AccountInfo& info) {
  accountId = info.AccountId;
  record = QuarnServer::Person(info);
  ShowPlayer();
}

void PlayerItemUI::ShowPlayer() {
  QuarnServer::Person now = QuarnServer::People::Now(accountId, record);
  nameText->SetText(now.Nickname);
  avatarImage->SetPicture(AvatarOf(now));
  levelText->SetText(std::to_string(economy::ProgressManager::GetLevelFromTotalXP(now.XP.value_or(0))));
  ShowPresence(now.IsOnline.value_or(false));
}

// --- A friend

void FriendItemUI::OnCreate() {
  PlayerItemUI::OnCreate();
  if (removeButton) Listen(removeButton->onTap, [this] { Remove(); });
  if (inviteButton) Listen(inviteButton->onTap, [this] { Invite(); });
  Listen(chatButton->onTap, [this] {
    if (auto& chat = ChatRoomUI::Instance) chat->OpenPrivateChat(accountId, record);
  });
  Follow(*this, News::Chats, [this] { ShowUnread(); });
}

// Nobody is invited to the table at which they sit.
void FriendItemUI::OnFrame() {
  if (!inviteButton) return;
  auto isThis = [this](auto& member) { return member.AccountInfo.AccountId == accountId; };
  const QuarnServer::LobbyRef& lobby = QuarnServer::CurrentLobby();
  inviteButton->node.SetActive(!lobby || std::ranges::none_of(lobby->Members, isThis));
}

void FriendItemUI::Setup(const Friends::Friend& newFriend) {
  SetPlayer(newFriend.Info);
  if (removeButton) removeButton->SetInteractable(true);
  ShowUnread();
}

void FriendItemUI::ShowUnread() {
  auto& manager = ChatRoomManager::Instance;
  unreadDotIndicator->SetActive(manager && manager->UnreadSenders.contains(accountId));
}

// Into the friendly room that the player is in.
void FriendItemUI::Invite() {
  auto* rooms = Scenes::Find<FriendlyRooms>();
  std::string code = rooms ? rooms->RoomCode() : "";
  auto& chat = ChatRoomUI::Instance;
  if (chat && !code.empty()) chat->OpenPrivateChatWithInvite(accountId, record, code);
}

// By the time the server answers, the row may show somebody else.
void FriendItemUI::Remove() {
  removeButton->SetInteractable(false);
  profile::Change(profile::Friendship::End, accountId, Bind(this, [this, id = accountId](bool isDone) {
                    if (!isDone && id == accountId) removeButton->SetInteractable(true);
                  }));
}

// --- All of them

void FriendsTabUI::OnCreate() {
  friendsList->SetSource(*this);
  Follow(*this, News::Friends, [this] { RefreshFriendsList(); });
}

void FriendsTabUI::OnEnable() {
  friends.clear();  // all are put in order anew
  RefreshFriendsList();
  friendsList->SetPosition(0);
}

// All pages of the menu are active at once, so the tab bar tells when the player comes back.
void FriendsTabUI::OnFrame() {
  bool wasInFront = std::exchange(isInFront, SocialFooterUI::IsInFront());
  if (isInFront && !wasInFront) OnEnable();
}

void FriendsTabUI::Show(std::vector<Friends::Friend> newFriends) {
  if (newFriends.size() < friends.size()) HoldTouches(friendsList->node, kRowGone);
  friends = std::move(newFriends);
  emptyMessageText->SetText("هنوز دوستی ندارید");
  emptyMessageText->node.SetActive(friends.empty());
  friendsList->Reload();
}

// First those who have written, then those who are online. While the page is open they stay where they are,
// under the player's finger, and new friends come last. Whoever was removed goes at once, not only when the
// server sends the new list.
void FriendsTabUI::RefreshFriendsList() {
  std::vector<Friends::Friend> members = Friends::Members();
  std::erase_if(members, [](auto& member) {
    return Friends::StateOf(member.Info.AccountId) != QuarnServer::FriendState::Accepted;
  });
  std::map<std::string, size_t> places;
  for (auto& known : friends) places.emplace(known.Info.AccountId, places.size());
  auto rank = [&](const Friends::Friend& member) {
    auto& chats = ChatRoomManager::Instance;
    const std::string& id = member.Info.AccountId;
    if (auto place = places.find(id); place != places.end()) return place->second;
    if (chats && chats->UnreadSenders.contains(id)) return places.size();
    bool isOnline = QuarnServer::People::Now(id, QuarnServer::Person(member.Info)).IsOnline.value_or(false);
    return places.size() + (isOnline ? 1 : 2);
  };
  std::ranges::stable_sort(members, {}, rank);
  Show(std::move(members));
}

// --- The panel

void FriendsPanelUI::OnCreate() {
  Listen(friendsTabBtn->onTap, [this] { SwitchTab(0); });
  Listen(requestsTabBtn->onTap, [this] { SwitchTab(1); });
  Listen(searchTabBtn->onTap, [this] { SwitchTab(2); });
  Follow(*this, News::FriendRequests, [this] { UpdateBadge(); });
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
  Follow(*this, News::Friends | News::FriendRequests | News::Chats, [this] { Count(); });
}

void PeopleWaiting::Count() {
  auto& manager = ChatRoomManager::Instance;
  ShowCount(*badge, Friends::InBoxFriendRequestCount());
  dot->SetActive(manager && manager->HasUnreadFriend());
}

// --- The ways there

void FriendsButtonUI::OnFriendsButtonClicked(bool isInviteMode) {
  if (isInviteMode) return AutoPanelAnimator::OpenPopup(Popup);
  if (auto& social = SocialFooterUI::Instance) return social->OpenFriends();
  bool isShown = friendsPanel && friendsPanel->IsActive();
  isShown ? AutoPanelAnimator::ClosePopup(friendsPanel) : AutoPanelAnimator::OpenPopup(friendsPanel);
}

}  // namespace social
