// Friends, those who want to be, and the search for more.
#pragma once

#include <map>

#include "platform/ui/RecycledList.h"
#include "platform/ui/TextField.h"
#include "server_client/services/Friends.h"
#include "server_client/services/People.h"
#include "ui_kit/Lists.h"

namespace social {

namespace Friends = server_client::QuarnServer::Friends;

// A row about a player, whose profile opens with a tap on it.
class PlayerItemUI : public Component {
 public:
  Ref<Image> avatarImage;
  Ref<Label> nameText, levelText;
  Ref<Button> openProfileButton;

  void OnCreate() override;

 protected:
  void SetPlayer(const QuarnServer::AccountInfo& info);
  virtual void ShowPresence(bool) {}
  std::string accountId;
  QuarnServer::Person record;  // as it came with the list

 private:
  void ShowPlayer();
};

class FriendItemUI : public PlayerItemUI {
 public:
  Ref<Node> onlineIndicator, unreadDotIndicator;
  Ref<Button> chatButton;
  Ref<Button> removeButton, inviteButton;  // one of them: the second where friends are invited

  void Setup(const Friends::Friend& newFriend);

  void OnCreate() override;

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
  void OnEnable() override { RefreshFriendsList(); }

 private:
  const Friends::Friend& At(int index) const { return friends[static_cast<size_t>(index)]; }
  std::vector<Friends::Friend> friends;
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
  Ref<Node> lostState;  // in its place, where no answer came
  Ref<Button> retryButton;

  void RefreshRequestsList();
  void OnCreate() override;
  void OnEnable() override { RefreshRequestsList(); }
  void OnDisable() override { ++refreshVersion; }

 private:
  void Show(const Friends::SearchResult& result);
  std::map<std::string, Ref<RequestItemUI>> items;  // by player
  int refreshVersion = 0;                           // an answer to an older one is dropped
};

class SearchResultItemUI : public PlayerItemUI {
 public:
  Ref<Label> statusText, uniqueIdText;
  Ref<Button> addButton;

  void Setup(const Friends::SearchResult::Row& result);
  void OnCreate() override;

 private:
  void ShowPresence(bool isOnline) override;
  void ShowState();
};

class SearchTabUI : public Component {
 public:
  Ref<TextField> searchInput;
  Ref<Button> searchButton;
  Ref<Node> friendsList, resultsPanel;  // the friends stand there until something is looked for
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
  int searchVersion = 0;  // the same
  bool wasLeftSearching = false;  // for another page
};

// The ways to the friends: the page of the social tab, or a popup in which each can be invited into the
// friendly room that the player is in.
struct FriendsButtonUI {
  static inline Ref<Node> Popup;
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

// Who waits for an answer: how many want to be friends, and whether a friend has written.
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

// On a badge, which is hidden where there is nothing to count.
void ShowCount(Label& badge, int count);

FriendsPanelUI& FriendsPanelLayout(Node& place, bool invites = false);
FriendsPanelUI& FriendsPopupLayout(Node& screen);

}  // namespace social
