// The menu's social tab with its three pages: global chat, friends, voice rooms.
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
  Ref<Node> bar;  // hidden on the voice page, which has its own
  Ref<Node> globalTabShade, friendsTabShade;
  Ref<Node> phoneValidationPanel;  // shown in place of the chat while a phone number is required
  Ref<Button> registerPhoneButton;

  static bool IsInFront();  // whether this is the menu's current tab; always where there is no menu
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
