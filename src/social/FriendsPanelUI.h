// The friends panel with its three tabs: friends, friend requests, search.
#pragma once

#include <map>

#include "platform/ui/RecycledList.h"
#include "platform/ui/TextField.h"
#include "server_client/services/Friends.h"
#include "server_client/services/People.h"
#include "ui_kit/Lists.h"

namespace social {

namespace Friends = server_client::QuarnServer::Friends;

// A row for a player. A tap on it opens the profile.
class PlayerItemUI : public Component {
 public:
  Ref<Image> avatarImage;
  Ref<Label> nameText, levelText;
  Ref<Button> openProfileButton;

  void OnCreate() override;

 protected:
  void SetPlayer(const QuarnServer::AccountInfo& info);
  void ShowPlayer();
  virtual void ShowPresence(bool) {}
  std::string accountId;
  QuarnServer::Person record;  // from the list, for players that People doesn't know
};

class FriendItemUI : public PlayerItemUI {
 public:
  Ref<Node> onlineIndicator, unreadDotIndicator;
  Ref<Button> chatButton;
  Ref<Button> removeButton, inviteButton;  // only one exists: invite in the popup, remove elsewhere

  void Setup(const Friends::Friend& newFriend);

  void OnCreate() override;
  void OnFrame() override;

 private:
  void ShowPresence(bool isOnline) override { onlineIndicator->SetActive(isOnline); }
  void ShowUnread();
  void Invite();
  void Remove();
};

class FriendsTabUI : public Component, public RowSource {
 public:
  Ref<RecycledList> friendsList;
  Template<FriendItemUI> row;
  Ref<Label> emptyMessageText;

  void RefreshFriendsList();
  void Show(std::vector<Friends::Friend> newFriends);

  int RowCount() override { return static_cast<int>(friends.size()); }
  uint64_t RowId(int index) override { return std::hash<std::string>{}(At(index).Info.AccountId); }
  Node& MakeRow(Node& parent, int) override { return row(parent).node; }
  void FillRow(Node& place, int index) override { place.Get<FriendItemUI>()->Setup(At(index)); }

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;

 private:
  const Friends::Friend& At(int index) const { return friends[static_cast<size_t>(index)]; }
  std::vector<Friends::Friend> friends;
  bool isInFront = false;
};

class RequestItemUI : public PlayerItemUI {
 public:
  Ref<Button> acceptButton, rejectButton;

  void Setup(const Friends::SearchResult::Row& request) { SetPlayer(request.Info); }
  void OnCreate() override;

 private:
  void Answer(bool accept);
};

class RequestsTabUI : public Component {
 public:
  Ref<Node> requestsContainer;
  Template<RequestItemUI> row;
  Ref<Label> emptyMessageText;
  Ref<Node> lostState;  // shown if the requests couldn't be loaded
  Ref<Button> retryButton;

  void RefreshRequestsList();
  void OnCreate() override;
  void OnEnable() override { RefreshRequestsList(); }
  void OnDisable() override { ++refreshVersion; }

 private:
  void Show(const Friends::SearchResult& result);
  std::map<std::string, Ref<RequestItemUI>> items;  // by account id
  int refreshVersion = 0;                           // number of the latest refresh; older answers are dropped
};

class SearchResultItemUI : public PlayerItemUI {
 public:
  Ref<Label> statusText, uniqueIdText;
  Ref<Button> addButton;

  void Setup(const Friends::SearchResult::Row& result);
  void OnCreate() override;
  void OnEnable() override;

 private:
  void ShowPresence(bool isOnline) override;
  void ShowState();
};

class SearchTabUI : public Component {
 public:
  Ref<TextField> searchInput;
  Ref<Button> searchButton;
  Ref<Node> friendsList, resultsPanel;  // friendsList is shown as long as the field is empty
  Ref<Node> resultsContainer;
  Template<SearchResultItemUI> row;
  Ref<Label> messageText, nobodyText;

  void OnSearchClicked();
  void OnQueryChanged(const std::string& value);
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void ShowResults(bool show);
  void Show(const std::string& text, const Friends::SearchResult& result);
  void ShowMessage(std::string_view message, bool isError);
  int searchVersion = 0;          // number of the latest search; older answers are dropped
  bool wasLeftSearching = false;  // hidden while a search was running: it is repeated when shown again
};

// Opens the friends page of the social tab or, in invite mode, the popup that invites friends into the
// player's friendly room. Without a social tab it opens and closes `friendsPanel`, another popup.
struct FriendsButtonUI {
  static inline Ref<Node> Popup, friendsPanel;
  static void OnFriendsButtonClicked(bool isInviteMode);
};

class FriendsPanelUI : public Component {
 public:
  Ref<Button> friendsTabBtn, requestsTabBtn, searchTabBtn;
  Ref<Node> friendsTab, requestsTab, searchTab;
  Ref<Label> requestsBadgeText;

  void SwitchTab(int index);
  void UpdateBadge();

  void OnCreate() override;
  void OnEnable() override;
};

// The badge with the number of friend requests, and the red dot for unread messages of friends.
class PeopleWaiting : public Component {
 public:
  Ref<Label> badge;
  Ref<Node> dot;
  void OnCreate() override;
  void OnEnable() override { Count(); }

 private:
  void Count();
};
PeopleWaiting& AddPeopleWaiting(Node& place);

// At most "99+". Hides the badge for 0.
void ShowCount(Label& badge, int count);

FriendsPanelUI& FriendsPanelLayout(Node& place, bool invites = false);
FriendsPanelUI& FriendsPopupLayout(Node& screen);

}  // namespace social
