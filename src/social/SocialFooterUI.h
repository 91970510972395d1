// The menu's social tab: the global chat, friends, and the way to the voice rooms.
#pragma once

#include "social/ChatRoomUI.h"
#include "social/FriendsPanelUI.h"
#include "social/VoiceLobbyMenu.h"

namespace social {

class SocialFooterUI : public Component {
 public:
  static inline Ref<SocialFooterUI> Instance;

  Ref<ChatView> globalChat;
  Ref<VoiceLobbyMenu> voiceLobby;
  Ref<Button> globalTab, friendsTab, openVoice, backToChat;
  Ref<Node> globalPage, voicePage, friendsPage;
  Ref<Node> bar;  // voice rooms have their own in its place
  Ref<Node> globalTabShade, friendsTabShade;
  Ref<Node> phoneValidationPanel;  // in place of the chat, while a number is missing
  Ref<Button> registerPhoneButton;

  // Each brings the tab to the front.
  void OpenGlobalChat();
  void OpenFriends();
  void OpenVoice();

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  void Reveal();
  void SelectPage(bool friends, bool voice);
  void UpdatePhoneGate();
};

SocialFooterUI& SocialTabLayout(Node& place);

}  // namespace social
