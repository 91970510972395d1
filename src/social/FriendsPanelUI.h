// Friends, those who want to be, and the search for more.
#pragma once

#include "platform/ui/TextField.h"
#include "profile/ProfilePanelUI.h"

namespace social {

class FriendItemUI : public Component {
 public:
  Ref<Image> avatarImage;
  Ref<Label> nameText, levelText;
  Ref<Node> onlineIndicator, unreadDotIndicator;
  Ref<Button> removeButton, chatButton, inviteButton, openProfileButton;
};

class FriendsTabUI : public Component {
 public:
  Ref<Node> friendsContainer;
  Template<FriendItemUI> row;
  Ref<Label> emptyMessageText;
};

class RequestItemUI : public Component {
 public:
  Ref<Image> avatarImage;
  Ref<Label> nameText, levelText;
  Ref<Button> acceptButton, rejectButton;
  Ref<profile::ProfileButton> profileButton;
};

class RequestsTabUI : public Component {
 public:
  Ref<Node> requestsContainer;
  Template<RequestItemUI> row;
  Ref<Label> emptyMessageText, badgeText;
};

class SearchResultItemUI : public Component {
 public:
  Ref<Image> avatarImage;
  Ref<Label> nameText, statusText, uniqueIdText, levelText;
  Ref<Button> addButton;
  Ref<profile::ProfileButton> profileButton;
};

class SearchTabUI : public Component {
 public:
  Ref<TextField> searchInput;
  Ref<Button> searchButton;
  Ref<Node> resultsContainer, resultsPanel, friendsList;
  Template<SearchResultItemUI> row;
  Ref<Label> messageText;
};

class FriendsPanelUI : public Component {
 public:
  Ref<Button> friendsTabBtn, requestsTabBtn, searchTabBtn, closeBtn;
  Ref<Node> friendsTab, requestsTab, searchTab, requestsBadge;
  Ref<Label> requestsBadgeText;

  void SwitchTab(int index);
};

// On a page of the social tab, or in a popup over the friendly room.
FriendsPanelUI& FriendsPanelLayout(Node& place);
FriendsPanelUI& FriendsPopupLayout(Node& screen);

}  // namespace social
