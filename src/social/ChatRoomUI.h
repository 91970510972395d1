// The chats: the global one, private ones, that of a match, and the menu of a message.
#pragma once

#include "social/ChatComposerView.h"
#include "social/ChatScrollerController.h"

namespace social {

class SocialGlobalChatPanelView : public Component {
 public:
  Ref<ChatComposerView> Composer;
  Ref<ChatScrollerController> Adapter;
  Ref<Label> Typing;
};

class ChatRoomUI : public Component {
 public:
  // On the social tab.
  Ref<Node> globalChatPanel;
  Ref<ChatScrollerController> globalAdapter;
  Ref<TextField> globalMessageInput;
  Ref<Button> globalSendButton;
  Ref<Label> embeddedTyping;
  // Over the friendly room.
  Ref<Node> globalChatMenuUI;
  Ref<ChatScrollerController> globalOverlayAdapter;
  Ref<TextField> globalOverlayInput;
  Ref<Button> globalOverlaySendButton, closeGlobalBtn;
  // With one other player.
  Ref<Node> privateChatPanel;
  Ref<ChatScrollerController> privateAdapter;
  Ref<Label> privateHeaderTitle, privateHeaderUsername;
  Ref<Image> privateHeaderAvatar;
  Ref<TextField> privateMessageInput;
  Ref<Button> privateSendButton, closePrivateBtn;
  // After a match.
  Ref<Node> matchChatPanel, matchFooterPanel;
  Ref<ChatScrollerController> matchAdapter;
  Ref<TextField> matchMessageInput;
  Ref<Button> matchSendButton, closeMatchBtn;
};

SocialGlobalChatPanelView& GlobalChatLayout(Node& page);
ChatRoomUI& MenuChatsLayout(Node& screen);  // private chats, and the global one over a friendly room
ChatRoomUI& MatchChatLayout(Node& screen);

}  // namespace social
