// Friends, those who want to be, and the search for more.
#pragma once

#include "platform/ui/TextField.h"
#include "server_client/services/Friends.h"
#include "ui_kit/Lists.h"

namespace social {

namespace Friends = server_client::QuarnServer::Friends;

// A row about a player, whose profile opens with a tap on it.
class PlayerItemUI : public Component {
 public:
  Ref<Image> avatarImage;
  Ref<Label> nameText, levelText;
  Ref<Button> openProfileButton;

 protected:
  void ShowPlayer(const QuarnServer::AccountInfo& info);
  std::string accountId;
};

class FriendItemUI : public PlayerItemUI {
 public:
  Ref<Node> onlineIndicator, unreadDotIndicator;
  Ref<Button> removeButton, chatButton, inviteButton;

  void Setup(const Friends::Friend& newFriend);
  void UpdateOnlineStatus(bool isOnline) { onlineIndicator->SetActive(isOnline); }
  const std::string& AccountId() const { return accountId; }

  void OnCreate() override;
  void OnEnable() override;

 private:
  void Invite();
  void Remove();
};

class FriendsTabUI : public Component {
 public:
  Ref<Node> friendsContainer;
  Template<FriendItemUI> row;
  Ref<Label> emptyMessageText;

  void RefreshFriendsList();
  void OnCreate() override;
  void OnEnable() override { RefreshFriendsList(); }
};

class RequestItemUI : public PlayerItemUI {
 public:
  Ref<Button> acceptButton, rejectButton;

  void Setup(const Friends::SearchResult::Row& request) { ShowPlayer(request.Info); }
  void OnCreate() override;

 private:
  void Answer(bool accept);
};

class RequestsTabUI : public Component {
 public:
  Ref<Node> requestsContainer;
  Template<RequestItemUI> row;
  Ref<Label> emptyMessageText;

  void RefreshRequestsList();
  void OnCreate() override;
  void OnEnable() override { RefreshRequestsList(); }
  void OnDisable() override { ++refreshVersion; }

 private:
  void Show(const Friends::SearchResult& result);
  int refreshVersion = 0;  // an answer to an older one is dropped
};

class SearchResultItemUI : public PlayerItemUI {
 public:
  Ref<Label> statusText, uniqueIdText;
  Ref<Button> addButton;

  void Setup(const Friends::SearchResult::Row& result);
  void OnCreate() override;

 private:
  void ShowState(QuarnServer::FriendState newState);
  QuarnServer::FriendState state{};
};

class SearchTabUI : public Component {
 public:
  Ref<TextField> searchInput;
  Ref<Button> searchButton;
  Ref<Node> friendsList, resultsPanel;  // the friends stand there until something is looked for
  Ref<Node> resultsContainer;
  Template<SearchResultItemUI> row;
  Ref<Label> messageText;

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

// The ways to the friends: the page of the social tab, or a popup in which each can be invited into the
// friendly room that the player is in.
struct FriendsButtonUI {
  static bool& IsInviteModeActive();
  static void OnFriendsButtonClicked(bool isInviteMode);
  static Event<>& OnForceUpdateBadges();  // a request has been answered, wherever that was
};
// On a badge, which is hidden where there is nothing to count.
void ShowCount(Label& badge, int count);

FriendsPanelUI& FriendsPanelLayout(Node& place);
FriendsPanelUI& FriendsPopupLayout(Node& screen);

}  // namespace social
