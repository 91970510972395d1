// The menu's social tab: the global chat, friends, and the way to the voice rooms.
#pragma once

#include "social/ChatRoomUI.h"
#include "social/FriendsPanelUI.h"
#include "social/VoiceLobbyMenu.h"

namespace social {

class SocialFooterUI : public Component {
 public:
  Ref<VoiceLobbyMenu> voiceLobby;
  Ref<Button> globalTab, friendsTab, openVoice, backToChat, requestsButton;
  Ref<Node> globalPage, voicePage, friendsPage, requestsPanel;
  Ref<Node> bar;  // voice rooms have their own in its place
  Ref<Node> globalTabShade, friendsTabShade;
  Ref<Label> requestsCount;
  Ref<TextField> friendSearchInput, globalMessageInput;
  Ref<Node> phoneValidationPanel;
  Ref<Button> registerPhoneButton;

  void SelectPage(bool friends, bool voice);
};

SocialFooterUI& SocialTabLayout(Node& place);

}  // namespace social
